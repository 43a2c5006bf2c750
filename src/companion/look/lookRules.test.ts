/*
 * Checks the pure rules around a look: what screens draw from it, whether a saved one reads back
 * the same, whether it meets a wish in words, and what an undo check answers. Looks are built from
 * a few parts that `UI.normalize` completes, so each case names only what differs from the
 * default. Nothing is stored and no server is asked.
 */
import { expect, test } from 'vitest'
import type { UiLook } from '@/constants/uiSpec'
import { clientVerify, undoCheck46 } from './checks'
import { cardHidden, cardLabel, homeSlots, petAlign, petScale, talkLabel, talkRadius, themeOf, UI } from './lookRules'
import { intentMet } from './wish'

type Parts = { [Section in keyof UiLook]?: Partial<UiLook[Section]> }

const look = (parts: Parts = {}) => UI.normalize(parts)
const dark = look({ theme: { base: 'dark' } })
const round = look({ theme: { talk_shape: 'round' } })
/**
 * The default look hides the weather block; an empty `hidden` list brings it out.
 */
const shown = look({ home: { hidden: [] } })

test('screens draw the default look for null, and a user’s own', () => {
  expect(homeSlots(null)).toEqual(['pet', 'talk', 'food_link'])
  expect(themeOf(null)).toMatchObject({ base: 'paper', accent: '#4F9E8F', dark: false })
  expect(themeOf(dark)).toMatchObject({ bg: '#1E2321', dark: true })
  // A shape that is not round has a fixed radius of 12. A round one takes half the size: 52 gives
  // 26, and 53 gives 26.5, rounded to 27.
  expect([talkRadius(null), talkRadius(round), talkRadius(round, 53)]).toEqual([12, 26, 27])

  const own = look({
    face: { pet_size: 's', pet_position: 'right', talk_label: '开麦' },
    cards: { labels: { 'body.plan': '练啥' }, hidden: ['body.week'] },
  })
  expect([petScale(own), petAlign(own)]).toEqual([0.8, 'flex-end'])
  // The label was set for the face only, so the home button falls back to the given text.
  expect([talkLabel(own, 'face', '按住'), talkLabel(own, 'home', '按住')]).toEqual(['开麦', '按住'])
  // `constructor` exists on every plain object by inheritance. Only a label's own key may count,
  // or a function would be drawn as a title.
  expect([cardLabel(own, 'body.plan', '计划'), cardLabel(own, 'constructor', '别的')]).toEqual(['练啥', '别的'])
  expect([cardHidden(own, 'body.week'), cardHidden(null, 'body.week')]).toEqual([true, false])
})

test('a saved look counts only when it reads back the same', () => {
  expect(clientVerify(round, JSON.parse(JSON.stringify(round))).ok).toBe(true)
  // The look itself is valid, so the first line passes and only the comparison fails.
  expect(clientVerify(round, dark)).toMatchObject({
    ok: false,
    lines: [/^✓/, /^✗/].map((a) => expect.stringMatching(a)),
  })
  expect(clientVerify(round, null).ok).toBe(false)
  // The values are unchanged and only `theme` has moved to the front. Validation wants the
  // canonical key order, although `sameLook` would call the two equal.
  const { theme, ...rest } = round
  expect(clientVerify({ theme, ...rest }, round).lines[0]).toBe('✗ 手机端 schema 校验（同一份 uiSpec）：有不合法的值')
})

// True means the wish is met, false that it is not, and null that the look alone can't tell. One
// failed part decides: a label that was not written gives false even beside 叫我老板, while a written
// one gives null there, since the form of address is not in the look. Some words are traps: 方便 is
// not a square shape, and 藏青 is a colour, not an order to hide.
test.each<[string, Parts, boolean | null]>([
  ['把按钮改成圆的', { theme: { talk_shape: 'round' } }, true],
  ['把按钮改成方的，不要圆', { theme: { talk_shape: 'round' } }, true],
  ['按钮放个方便的地方，圆一点', { theme: { talk_shape: 'round' } }, true],
  ['按钮放个方便的地方', {}, null],
  ['背景换成黑钛', {}, false],
  ['底色别用深色，换奶白', {}, true],
  ['叫我老板', {}, null],
  ['按钮字写成开麦', { face: { talk_label: '开麦' } }, true],
  ['按钮上的字改成「开麦」，两处都要', { home: { talk_label: '开麦' } }, true],
  ['按钮字写成开麦，叫我老板', { home: { talk_label: '开麦' } }, null],
  ['按钮字写成开麦，叫我老板', {}, false],
  ['按钮的字好看点，靠右', {}, null],
  ['按钮最上面的文字好看点，靠右', {}, null],
  ['把豆卷放大一点，靠右', { face: { pet_size: 'l', pet_position: 'right' } }, true],
  ['把豆卷放大一点，靠右', { face: { pet_size: 'l' } }, false],
  ['换成藏青色', { theme: { accent: 'navy' } }, true],
  ['换成藏青 天气放出来', { home: { hidden: [] }, theme: { accent: 'navy' } }, true],
  ['今天吃什么', {}, null],
])('%s, with %o: %o', (wish, parts, met) => expect(intentMet(wish, look(parts))).toBe(met))

// Hiding words turn around under 别, so 别藏 shows the weather and 别显示 hides it.
test.each([
  ['天气放到最上面', true],
  ['天气别藏起来', true],
  ['别藏天气', true],
  ['别把天气收起来', true],
  ['把天气放出来', true],
  ['把天气藏起来', false],
  ['天气先收起来', false],
  ['不要天气', false],
  ['天气别显示', false],
])('%s: the weather shows: %o', (wish, shows) => {
  expect(intentMet(wish, shown)).toBe(shows)
  // Null stands for the default look, where the weather is hidden, so the answer must be the
  // opposite.
  expect(intentMet(wish, null)).toBe(!shows)
})

// Without `uiChanged`, the presence of `undoneUi` decides whether the look matters. The sixth case
// shows that a look read back must be stored even if the undone version changed only behaviour. In
// the eighth, equality with the undone look is no failure, since that version had left the look
// alone.
test.each([
  [{ d: null }, 'no_readback'],
  [{ d: {}, uiChanged: true }, 'no_ui'],
  [{ d: { ui: dark }, target: round, uiChanged: true, saved: true }, 'third'],
  [{ d: { ui: dark }, undoneUi: dark, saved: true }, 'still_new'],
  [{ d: { ui: dark }, uiChanged: true, saved: true, requireTarget: true }, 'no_target'],
  [{ d: { ui: dark }, uiChanged: false, saved: false }, 'local_not_saved'],
  [{ d: { ui: dark }, target: dark, undoneUi: round, uiChanged: true, saved: true }, 'ui'],
  [{ d: { ui: dark }, undoneUi: dark, uiChanged: false, saved: true }, 'behavior_only'],
  [{ d: {}, saved: 'skip' as const }, 'behavior_only'],
])('an undo with %o: %s', (undo, reason) => expect(undoCheck46(undo).reason).toBe(reason))
