import { type SkillRecipe, skillsAdopt, skillsLike, skillsReport, skillsShare, skillsSquare } from '@/api/skills'
import { keepAdopted, NOT_KEPT } from '@/companion/skills/learn'
import { awardXp, type Skill } from '@/companion/skills/skillsStore'
import { createChanges } from '@/lib/changes'
import { errorText, INCOMPLETE, ToldError } from '@/lib/errorText'
import { type Fields, fieldsOf, isFields, listOf, numberOf, textOf } from '@/lib/shape'
import { createStore } from '@/lib/store'
import { succeeds } from '@/lib/succeeds'
import { toggled } from '@/lib/toggled'
import type { Dialogs } from '@/platform/contract'
import { GUEST, type Identity } from '@/services/account/identity'
import { SaveFailed } from '@/services/account/perIdentity'

// The skills that people have shared, and what one can do there.

export type Sort = 'hot' | 'new'

export interface SquareEntry {
  id: string
  name: string
  /** A stranger's, of any shape. */
  recipe: unknown
  author: string
  likes: number
  liked: boolean
  adopts: number
  mine: boolean
}

type Deed = 'share' | 'adopt' | 'like'

export interface SquareState {
  sort: Sort
  loading: boolean
  entries: SquareEntry[]
  error: string
  /** The requests on their way; ask with `isRunning`. */
  running: string[]
}

export interface SquareEffects {
  identity(): Identity
  cheer(text: string): void
  signIn(): void
  show: Dialogs['show']
}

const FAILED: Record<Deed, string> = { share: '没分享成', adopt: '没学成', like: '没点上' }

export const isRunning = ({ running }: SquareState, deed: Deed, id: string): boolean =>
  running.includes(`${deed}:${id}`)

const entryOf = (sent: Fields): SquareEntry => ({
  id: textOf(sent.id),
  name: textOf(sent.name),
  recipe: sent.recipe,
  author: textOf(fieldsOf(sent.author).name),
  likes: numberOf(sent.likes) ?? 0,
  liked: Boolean(sent.liked),
  adopts: numberOf(sent.adopts) ?? 0,
  mine: Boolean(sent.mine),
})

const ask = async (sort: Sort): Promise<SquareEntry[]> =>
  listOf((await skillsSquare(sort)).skills)
    .filter(isFields)
    .map(entryOf)

export type Square = ReturnType<typeof createSquare>

export function createSquare({ identity, cheer, signIn, show }: SquareEffects) {
  const state = createStore<SquareState>({ sort: 'hot', loading: false, entries: [], error: '', running: [] })
  const change = (part: Partial<SquareState>) => state.update((now) => ({ ...now, ...part }))
  const changes = createChanges<SquareEntry[]>()
  function changeEntry(id: string, part: Partial<SquareEntry>) {
    const changed = changes.note((entries) => entries.map((one) => (one.id === id ? { ...one, ...part } : one)))
    change({ entries: changed(state.getSnapshot().entries) })
  }

  let loads = 0

  /** Only the newest load counts: a late 热门 must not stand under 最新. */
  async function load(sort = state.getSnapshot().sort) {
    const mine = ++loads
    change({ sort, loading: true, error: '' })
    const result = await changes.madeTo(ask(sort)).then(
      (entries) => ({ entries }),
      (error) => ({ entries: [], error: errorText(error) }),
    )
    if (mine === loads) change({ ...result, loading: false })
  }

  /** A second tap does nothing while the first one's request runs. */
  async function once(deed: Deed, id: string, steps: () => Promise<void>) {
    if (isRunning(state.getSnapshot(), deed, id)) return
    const key = `${deed}:${id}`
    change({ running: [...state.getSnapshot().running, key] })
    try {
      await steps()
    } catch (error) {
      void show({ title: FAILED[deed], message: error instanceof SaveFailed ? NOT_KEPT : errorText(error) })
    } finally {
      change({ running: state.getSnapshot().running.filter((other) => other !== key) })
    }
  }

  const forMembers =
    <Target>(act: (target: Target) => Promise<void>) =>
    async (target: Target) =>
      identity() === GUEST ? signIn() : act(target)

  const share = ({ id, recipe }: Skill) =>
    once('share', id, async () => {
      const who = identity()
      await skillsShare(recipe)
      await succeeds(awardXp('share_skill', who))
      cheer('分享出去啦，别的豆卷也能学了！')
    })

  const adopt = ({ id, adopts }: SquareEntry) =>
    once('adopt', id, async () => {
      const who = identity()
      const { recipe } = fieldsOf(await skillsAdopt(id))
      if (!isFields(recipe)) throw new ToldError(INCOMPLETE)
      cheer(await keepAdopted(recipe as SkillRecipe, id, who))
      changeEntry(id, { adopts: adopts + 1 })
    })

  const like = ({ id, liked: wasOn, likes: before }: SquareEntry) =>
    once('like', id, async () => {
      const look = async () => (await ask(state.getSnapshot().sort)).find((one) => one.id === id)
      const { liked, likes } = await toggled({ id, field: 'liked', wasOn, press: skillsLike, look })
      changeEntry(id, { liked: Boolean(liked), likes: numberOf(likes) ?? before })
    })

  async function report({ id, name }: SquareEntry) {
    const buttons = [{ text: '举报' }, { text: '取消', style: 'cancel' as const }]
    if ((await show({ title: '举报这个本事', message: name, buttons })) !== 0) return
    await skillsReport(id).then(
      () => show({ title: '收到了', message: '我们会尽快看。' }),
      (error) => show({ title: '没提交成', message: errorText(error) }),
    )
  }

  return {
    getSnapshot: state.getSnapshot,
    subscribe: state.subscribe,
    load,
    adopt,
    share: forMembers(share),
    like: forMembers(like),
    report: forMembers(report),
  }
}
