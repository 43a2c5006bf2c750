import type { AccentKey, UiLook } from '@/constants/uiSpec'
import { UI } from './lookRules'

/** The occurrence that starts last. */
const lastOf = (text: string, words: RegExp) => [...text.matchAll(words)].at(-1)?.[0]

/** 方 in these words says nothing about corners. */
const OTHER_SQUARES = /地方|对方|方便|方向|方式|方法|方案|方面/g

// "天气别藏起来" asks to show it, "别显示天气" to fold it away.
const NOT_HIDDEN = /(?:别|不要|不用|甭)((?:再|把|给我|首页|的|天气)*)(?:藏|收)(?:起来|起)?/g
const NOT_SHOWN = /(?:别|不要|不用|甭)((?:再|把|给我|首页|的|天气)*)(?:显示|放出来)/g
const FOLDED = /(?:藏(?!青)|收起|别放|不要)[^，,。]{0,3}天气/
const FOLDED_AFTER = /天气[^，,。]{0,3}(?:藏起|收起)/

const NEW_TEXT =
  /(?:文字|字样|按钮字|按钮上的字|字)[^，,。！!？?]{0,3}(?:写成|写|改成|换成|改为)[「“"]?([^，,。！!？?」”"\s]{1,10}?)[」”"]?(?:$|[，,。]|两处|这两|都要|别)/
const UNCLEAR_TEXT = /(?:按钮|说话键)[^，,。]{0,3}的?文?字|文字[写改]/

const BEHAVIOUR = /叫我|叫俺|称呼|口头禅|叫醒|睡前/

const ACCENTS = new Map<string | undefined, AccentKey>([
  ['苔藓绿', 'moss'],
  ['松针绿', 'pine'],
  ['藏青', 'navy'],
  ['青色', 'teal'],
])

type Test = (look: UiLook) => boolean

/** What a wish asks of the look; null when it asks for a button text that can't be told. */
function testsOf(wish: string): Test[] | null {
  const tests: Test[] = []

  if (/按钮|说话键|按键/.test(wish)) {
    const shape = lastOf(wish.replace(OTHER_SQUARES, ''), /[圆方]/g)
    if (shape) tests.push(({ theme }) => theme.talk_shape === (shape === '圆' ? 'round' : 'square'))
  }

  if (/底色|背景|奶白|黑钛|深色/.test(wish)) {
    const base = lastOf(wish, /奶白|纸|黑钛|深色/g)
    if (base) tests.push(({ theme }) => theme.base === (/奶白|纸/.test(base) ? 'paper' : 'dark'))
  }

  const weather = wish.replace(NOT_HIDDEN, '$1显示').replace(NOT_SHOWN, '$1收起')
  const first = /最上|前头|第一/.test(weather)
  if (weather.includes('天气') && (first || /放出来|显示/.test(weather)) && !FOLDED.test(weather)) {
    tests.push(({ home }) => !home.hidden.includes('weather') && (!first || home.order[0] === 'weather'))
  }
  if (FOLDED.test(weather) || FOLDED_AFTER.test(weather)) tests.push(({ home }) => home.hidden.includes('weather'))

  const text = NEW_TEXT.exec(wish)?.[1]
  if (text) tests.push(({ home, face }) => home.talk_label === text || face.talk_label === text)
  else if (UNCLEAR_TEXT.test(wish)) return null

  if (/(?:豆卷|你)[^，,。]{0,3}(?:放大|大一点|变大)/.test(wish)) tests.push(({ face }) => face.pet_size === 'l')
  else if (/(?:豆卷|你)[^，,。]{0,3}(?:缩小|小一点|变小)/.test(wish)) tests.push(({ face }) => face.pet_size === 's')

  if (/靠右|右边|放右/.test(wish)) tests.push(({ face }) => face.pet_position === 'right')
  else if (/靠左|左边|放左/.test(wish)) tests.push(({ face }) => face.pet_position === 'left')

  const accent = ACCENTS.get(lastOf(wish, /苔藓绿|松针绿|藏青|青色/g))
  if (accent) tests.push(({ theme }) => theme.accent === accent)
  return tests
}

/**
 * Whether a look fulfils a spoken wish; null when the look alone can't tell, as for a wish that also
 * asks for another behaviour.
 */
export function intentMet(wish: string, value: unknown): boolean | null {
  const look = UI.normalize(value)
  const tests = testsOf(wish)
  if (!tests) return null
  if (tests.some((test) => !test(look))) return false
  return tests.length && !BEHAVIOUR.test(wish) ? true : null
}
