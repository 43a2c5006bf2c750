import { PAIRED_QUOTES, replaceQuoted } from '@/companion/language/quotes'
import { parseWhen } from '@/companion/language/times/when'
import { parseWake } from '@/companion/language/wakePlan/wakePlan'
import { PAGE_NAMES, type SkillPage, type SkillStep } from '@/companion/skills/recipe'
import { fmtClock } from '@/lib/clock'
import { cutText } from '@/lib/text'

// One thing that 豆卷 is asked to do, as one step of a recipe.

const LONGEST_WORDS = 60

/** Times are read as if they were said at this midnight: a recipe runs on any day, so none may count as past. */
const MIDNIGHT = new Date(2026, 0, 5)
const FROM_NOW = /(?:分钟|小时)[之以]?后/

const REFUSING = /^(?:别|不要|不用|不许)/

const OTHER_PAGE_WORDS: [string, SkillPage][] = [
  ['菜单', 'Menu'],
  ['购物车', 'Cart'],
  ['管家', 'DoujuanButler'],
  ['闹钟', 'DoujuanAlarm'],
  ['取餐', 'Pickup'],
  ['本事', 'DoujuanSkills'],
]
/** 我的 is looked for last: 打开我的会员卡 means the card. */
const PAGE_WORDS = [
  ...Object.entries(PAGE_NAMES).map(([page, name]) => [name, page] as const),
  ...OTHER_PAGE_WORDS,
].sort(([, a], [, b]) => Number(a === 'Profile') - Number(b === 'Profile'))

export const unquoted = (text: string): string => replaceQuoted(text, PAIRED_QUOTES, ({ inner }) => inner).trim()

const wordsOf = (text = '') => cutText(unquoted(text.replace(/^[：:]/, '')), LONGEST_WORDS)

function remind(clause: string): SkillStep | null {
  const { at, rest } = parseWhen(clause, MIDNIGHT)
  const title = wordsOf(rest.replace(/提醒我?(?:一下)?/, '').replace(/每天|\s/g, ''))
  if (!title) return null
  if (!at) return { do: 'remind', title }
  return FROM_NOW.test(clause)
    ? { do: 'remind', title, in_minutes: Math.round((at.getTime() - MIDNIGHT.getTime()) / 60_000) }
    : { do: 'remind', title, at: fmtClock(at.getHours(), at.getMinutes()) }
}

function wake(clause: string): SkillStep | null {
  const plan = FROM_NOW.test(clause) ? null : parseWake(clause)
  return plan && !plan.off && plan.hour !== null ? { do: 'set_wake', hour: plan.hour, minute: plan.minute ?? 0 } : null
}

function openPage(clause: string): SkillStep | null {
  const page = PAGE_WORDS.find(([word]) => clause.includes(word))?.[1]
  return page ? { do: 'open_page', page } : null
}

const memo = (title: string): SkillStep | null => (title ? { do: 'memo', title } : null)
const say = (text: string): SkillStep | null => (text ? { do: 'say', text } : null)
const weather = (clause: string): SkillStep => ({ do: 'weather', day: clause.includes('明') ? 'tomorrow' : 'today' })

const SAYS = '^(?:[跟对和]我)?(?:说一?[句声]?|回我?一?句|回答?我?|告诉我)'

/** The first row that makes a step counts. A row is given the clause, and the words that its pattern took. */
const READERS: [RegExp, (clause: string, words: string) => SkillStep | null][] = [
  [new RegExp(`${SAYS}[：:]?([${PAIRED_QUOTES.open}].+)`), (_, words) => say(words)],
  [/^记(?:一笔|一下|下来?|上)(.+)/, (_, words) => memo(words)],
  [/提醒/, remind],
  [/[叫喊](?:醒|我)|闹钟/, wake],
  [/天气(?:预报|怎么样)?$|下不下雨|冷不冷/, weather],
  [/[念读].{0,6}(?:信|故事|文章)|讲.{0,4}故事/, () => ({ do: 'read_article' })],
  [/打开|带我去|翻开|看看/, openPage],
  [/点.{0,2}(?:吃的|喝的|餐|菜|单)|问我.{0,2}吃/, () => ({ do: 'voice_order' })],
  [new RegExp(`${SAYS}(.+)`), (_, words) => say(words)],
]

/** null for what 豆卷 can't do. */
export function stepOf(clause: string): SkillStep | null {
  if (REFUSING.test(clause)) return null
  for (const [pattern, read] of READERS) {
    const found = pattern.exec(clause)
    const step = found && read(clause, wordsOf(found[1]))
    if (step) return step
  }
  return null
}
