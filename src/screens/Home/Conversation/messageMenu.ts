import type { Chat, ChatMessage } from '@/companion/turn/chat/chat'
import { clipboard } from '@/platform/clipboard'
import { dialogs } from '@/platform/dialogs'

const DELETE = { text: '删除', style: 'destructive' } as const
const CANCEL = { text: '取消', style: 'cancel' } as const

async function copyMessageText(text: string) {
  try {
    await clipboard.copy(text)
  } catch {
    return
  }
  await dialogs.show({ title: '已复制', message: '这条消息已经复制，可以到输入框或其他应用里粘贴。' })
}

const confirmsDeleting = async () =>
  (await dialogs.show({
    title: '删除这条消息？',
    message: '只会从当前聊天页面删除，不会影响购物车和已经提交的订单。',
    buttons: [CANCEL, DELETE],
  })) === 1

/** What a long press on a message's text offers. */
export async function offerMessageMenu(chat: Chat, message: ChatMessage): Promise<void> {
  chat.interrupt()
  const { text } = message.getSnapshot()
  const choice = await dialogs.show({ title: '这条消息', buttons: [{ text: '复制整条' }, DELETE, CANCEL] })
  if (choice === 0) await copyMessageText(text)
  else if (choice === 1 && (await confirmsDeleting())) chat.messages.remove(message.id)
}
