import { blockSocialUser, type ReportTarget, reportSocialTarget } from '@/api/community'
import { ApiError } from '@/api/request'
import { writingComment, writingDeletePost, writingLike } from '@/api/writing'
import { createChain } from '@/lib/chain'
import { INCOMPLETE, ToldError } from '@/lib/errorText'
import { numberOf } from '@/lib/shape'
import { createStore } from '@/lib/store'
import type { Timers } from '@/lib/timers'
import { toggled } from '@/lib/toggled'
import { dialogs } from '@/platform/dialogs'
import { attempt, confirmed, tell } from '@/services/asking'
import { shareInvite } from '@/services/share'
import { commentOf, eachOnce, type Post, type Remark } from './post'

const RELOAD_AFTER_MS = 300

interface State {
  /** True until the drawer has slid out of sight. */
  open: boolean
  draft: string
  sending: boolean
  /** How many comments there were when it was last opened. */
  seen: number
}

export interface DiscussionEffects {
  /** "" for a guest. */
  userId(): string
  signIn(): void
  leave(): void
}

interface Surroundings extends DiscussionEffects {
  post(): Post | null
  change(how: (post: Post) => Partial<Post>): void
  /** As the server has it now. Rejects without changing anything on the screen. */
  ask(): Promise<Post>
  reload(): void
  after: Timers['after']
}

export type Discussion = ReturnType<typeof createDiscussion>

/** "讨论 3（AI 2）" */
export function discussionTitle(comments: Remark[]): string {
  const byAi = comments.filter(({ is_ai }) => is_ai).length
  return `讨论 ${comments.length}${byAi > 0 ? `（AI ${byAi}）` : ''}`
}

/** The comments that answer an id, in the list's order; those that answer none are under "". */
export function repliesIn(comments: Remark[]): (id: string) => Remark[] {
  const answers = new Map<string, Remark[]>()
  for (const comment of comments) {
    if (!answers.has(comment.parent_id)) answers.set(comment.parent_id, [])
    answers.get(comment.parent_id)?.push(comment)
  }
  return (id) => answers.get(id) ?? []
}

export const hasMenu = ({ is_ai, author }: Remark, userId: string): boolean =>
  Boolean(userId && author.id) && !is_ai && author.id !== userId

/** The next letter must not be opened under someone's hands. */
export const inUse = ({ open, draft }: Pick<State, 'open' | 'draft'>): boolean => open || draft.trim() !== ''

export const isGone = (error: unknown) => error instanceof ApiError && error.status === 404

const CANCEL = { text: '取消', style: 'cancel' } as const

async function report(targetType: ReportTarget, targetId: string, thanks = '') {
  const sent = await attempt('没提交成', () => reportSocialTarget({ targetType, targetId, reason: 'other' }))
  if (sent) tell('已收到', thanks)
}

/** The drawer under a post, and all that can be done in it. */
export function createDiscussion(
  id: string,
  { post, change, ask, reload, after, userId, signIn, leave }: Surroundings,
) {
  const state = createStore<State>({ open: false, draft: '', sending: false, seen: 0 })
  const set = (part: Partial<State>) => state.update((now) => ({ ...now, ...part }))
  // A like toggles: two that overtook each other would leave the wrong heart.
  const inTurn = createChain()

  /** A post that is gone was deleted by an earlier try, or by this one. */
  const remove = () =>
    writingDeletePost(id).catch(async (error) => {
      if (!isGone(error) && !(await ask().then(() => false, isGone))) throw error
    })

  /** The last comment that got no answer, with the ids of those that stood there before. */
  let unanswered: { body: string; known: string[] } | null = null

  async function hasArrived({ body, known }: NonNullable<typeof unanswered>): Promise<boolean> {
    const { comments } = await ask()
    change(() => ({ comments }))
    return comments.some((one) => one.author.id === userId() && one.body === body && !known.includes(one.id))
  }

  /** Sends a comment, unless an earlier try has arrived and only its answer was lost. */
  async function bringOut(body: string) {
    if (unanswered?.body === body) {
      if (await hasArrived(unanswered)) return
    } else unanswered = { body, known: (post()?.comments ?? []).map((one) => one.id) }
    try {
      const { comment } = await writingComment(id, body)
      if (!comment) throw new ToldError(INCOMPLETE)
      change(({ comments }) => ({ comments: eachOnce([...comments, commentOf(comment)]) }))
    } catch (error) {
      if (!(await hasArrived(unanswered).catch(() => false))) throw error
    }
  }

  return {
    getSnapshot: state.getSnapshot,
    subscribe: state.subscribe,
    open: () => set({ open: true, seen: post()?.comments.length ?? 0 }),
    close: () => set({ open: false }),
    type: (draft: string) => set({ draft }),
    signIn,

    async like() {
      if (!userId()) return signIn()
      const toggle = async () => {
        const wasOn = Boolean(post()?.liked)
        const { liked, likes } = await toggled({ id, field: 'liked', wasOn, press: writingLike, look: ask })
        change((now) => ({ liked: Boolean(liked), likes: numberOf(likes) ?? now.likes }))
      }
      await attempt('没点上', () => inTurn(toggle))
    },

    async share() {
      const shown = post()
      if (!shown) return
      const { title, excerpt, share_url: url } = shown
      const text = `${title}\n\n${excerpt}…\n\n在岚禾读全文和 AI 讨论：${url}`
      await attempt('分享失败', () => shareInvite({ title, url, text }))
    },

    async reportPost() {
      const buttons = [{ text: '举报' }, CANCEL]
      const pressed = await dialogs.show({ title: '举报这篇', message: '平台会尽快处理。', buttons })
      if (pressed === 0) await report('writing_post', id)
    },

    async removeMine() {
      if (!(await confirmed('删掉这篇？', '删了以后别人就看不到了，分享出去的链接也会失效。', '删掉'))) return
      if (await attempt('没删成', remove)) leave()
    },

    async onCommentLongPress(comment: Remark) {
      if (!hasMenu(comment, userId())) return
      const pressed = await dialogs.show({
        title: '这条评论',
        message: comment.author.name,
        buttons: [{ text: '举报' }, { text: '拉黑这个人', style: 'destructive' }, CANCEL],
      })
      if (pressed === 0) await report('writing_comment', comment.id, '我们会尽快处理。')
      if (pressed === 1 && (await attempt('没拉黑成', () => blockSocialUser(comment.author.id)))) reload()
    },

    /** True when the comment went out. */
    async send(): Promise<boolean> {
      const { draft, sending } = state.getSnapshot()
      if (!draft.trim() || sending) return false
      if (!userId()) {
        signIn()
        return false
      }
      set({ sending: true })
      const sent = await attempt('评论没发出去', async () => {
        await bringOut(draft.trim())
        unanswered = null
        // What was typed while it was on its way belongs to the next comment.
        const typed = state.getSnapshot().draft
        set({ draft: typed.startsWith(draft) ? typed.slice(draft.length) : typed })
        after(RELOAD_AFTER_MS, reload)
      })
      set({ sending: false })
      return sent
    },
  }
}
