import { type ReportTarget, reportSocialTarget } from '@/api/community'
import type { DialogButton } from '@/platform/contract'
import { dialogs } from '@/platform/dialogs'
import { attempt, tell } from '@/services/asking'
import type { ChatMessage, LiveChat } from './liveChat'

const CANCEL: DialogButton = { text: '取消', style: 'cancel' }

const REASONS = [
  { reason: 'abuse', text: '辱骂 / 色情 / 暴力' },
  { reason: 'other', text: '诈骗 / 隐私 / 其他' },
]

/** The choice that was pressed; none for "取消". Android's dialog has room for two beside that. */
async function choose<Choice extends DialogButton>(title: string, message: string, choices: Choice[]) {
  return choices[await dialogs.show({ title, message, buttons: [...choices, CANCEL] })]
}

async function report({ id, authorId }: ChatMessage) {
  const targets: { text: string; targetType: ReportTarget; targetId: string }[] = [
    { text: '举报这条内容', targetType: 'live_message', targetId: id },
    { text: '举报这个用户', targetType: 'user', targetId: authorId },
  ]
  const target = await choose('举报对象', '可以举报这条内容，也可以举报发布用户。', targets)
  if (!target) return
  const why = await choose('选择举报原因', '举报会留存到总部内容安全后台。', REASONS)
  if (!why) return
  if (await attempt('举报失败', () => reportSocialTarget({ ...target, reason: why.reason }))) {
    tell('举报已提交', '总部后台已经收到，我们会尽快处理。')
  }
}

async function block({ name, authorId }: ChatMessage, chat: LiveChat) {
  const answer = await dialogs.show({
    title: '拉黑用户',
    message: `拉黑 ${name} 后，你们将互相看不到直播咨询和牧场好友状态，也不能串门或偷取。可在“我的 → 已拉黑用户”解除。`,
    buttons: [CANCEL, { text: '确认拉黑', style: 'destructive' }],
  })
  if (answer === 1) await chat.block(authorId)
}

/** Asks what is to be done about another member's message, and does it. */
export async function moderate(message: ChatMessage, chat: LiveChat): Promise<void> {
  const action = await choose(message.name, '选择要执行的内容安全操作。', [
    { text: '举报', run: report },
    { text: '拉黑这个用户', style: 'destructive', run: block },
  ])
  await action?.run(message, chat)
}
