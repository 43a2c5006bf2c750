import type { TuningVersion, VersionHistory } from '@/api/tuning'

// What a user has earned by rewriting the companion. It is all counted from the server's history.

type History = VersionHistory | null | undefined

export interface BadgeStats {
  applies: number
  uiApplies: number
  /** Rewrites that changed a habit and the look at once. */
  bothInOne: number
  rollbacks: number
}

const atLeast = (count: number, of: keyof BadgeStats) => (stats: BadgeStats) => stats[of] >= count

/** One without a test is closed: nobody can earn it yet. */
export const BADGES = Object.freeze([
  { id: 'first', name: '第一次改豆卷', icon: 'hammer-wrench', hint: '说一段话改它一次', test: atLeast(1, 'applies') },
  {
    id: 'ui',
    name: '界面设计师',
    icon: 'palette-outline',
    hint: '改一次首页或面对面的样子',
    test: atLeast(1, 'uiApplies'),
  },
  {
    id: 'both',
    name: '全栈主人',
    icon: 'layers-triple-outline',
    hint: '一段话同时改了行为和界面',
    test: atLeast(1, 'bothInOne'),
  },
  { id: 'undo', name: '时光机', icon: 'history', hint: '撤回到一个历史版本', test: atLeast(1, 'rollbacks') },
  { id: 'five', name: '改了 5 次', icon: 'numeric-5-circle-outline', hint: '改够 5 版', test: atLeast(5, 'applies') },
  { id: 'ten', name: '改了 10 次', icon: 'trophy-outline', hint: '改够 10 版', test: atLeast(10, 'applies') },
  { id: 'copied', name: '被别人抄作业', icon: 'content-copy', hint: '分享广场审核开放后才能拿', test: null },
] as const)

export interface BadgeState extends Omit<(typeof BADGES)[number], 'test'> {
  closed: boolean
  earned: boolean
}

/** The server may tell one event twice. An item that nothing identifies can't be a repeat. */
function withoutRepeats(items: TuningVersion[]): TuningVersion[] {
  const told = new Set<string>()
  return items.filter(({ kind, version, event_id, task_id, id, at }) => {
    const event = event_id || task_id || id || at || ''
    if (version === undefined && !event) return true
    const key = `${kind}|${version ?? ''}|${event}`
    if (told.has(key)) return false
    told.add(key)
    return true
  })
}

export function statsOf(history: History): BadgeStats {
  const items = withoutRepeats(history?.items ?? [])
  const applies = items.filter(({ kind }) => kind === 'apply')
  const ofLook = applies.filter(({ ui }) => ui)
  return {
    applies: applies.length,
    uiApplies: ofLook.length,
    bothInOne: ofLook.filter(({ fields }) => fields?.some((field) => !field.startsWith('ui.'))).length,
    rollbacks: items.filter(({ kind }) => kind === 'rollback').length,
  }
}

export function badgesOf(history: History): BadgeState[] {
  const stats = statsOf(history)
  return BADGES.map(({ test, ...badge }) => ({ ...badge, closed: !test, earned: test?.(stats) ?? false }))
}

export const newlyEarned = (history: History, seen: readonly string[] = []): BadgeState[] =>
  badgesOf(history).filter(({ id, earned }) => earned && !seen.includes(id))
