/*
 * Runs the whole set of look rules on the app's real spec: bringing any value into canonical form,
 * judging it, editing it, and putting it into words. Most expectations start from the default
 * look, so they also pin down the spec's own slots, cards and limits. Changing a default or a
 * limit there can break tests here without any change in the logic.
 */
import { expect, test } from 'vitest'
import { uiSpec } from '@/constants/uiSpec'
import { makeUiSpec, type UiOp } from './uiSpecCore'

const UI = makeUiSpec(uiSpec)
/**
 * Shared by the tests below, which spread it into new objects or pass it to functions that work on
 * a copy.
 */
const plain = UI.defaults()

test.each([null, 7, {}, [], { home: 'x', cards: { labels: null } }])('%o becomes the default look', (value) => {
  expect(UI.normalize(value)).toEqual(plain)
})

// In the first row the repeated "talk" and the unknown "cart" fall away, and the missing slots
// follow in the order of the spec. Brackets are removed before the locked words are looked for, so
// they can't hide one. The emoji counts as two units, and a cut through it must not leave half.
// The array around "s" is refused, though as a string it would read "s".
test.each([
  ['home', 'order', ['talk', 'talk', 'pet', 'cart'], ['talk', 'pet', 'weather', 'food_link']],
  ['home', 'hidden', ['pet', 'weather', 'weather'], ['weather']],
  ['home', 'hidden', ['pet'], []],
  ['home', 'talk_label', '  ', null],
  ['home', 'talk_label', '「去（支付）」', null],
  ['home', 'talk_label', '看 x.cn', null],
  ['home', 'talk_label', { toString: 1 }, null],
  ['face', 'talk_label', ' 跟我\u3000 聊聊\u0007 ', '跟我 聊聊'],
  ['face', 'talk_label', '一二三四五六七八九🐫', '一二三四五六七八九'],
  ['face', 'pet_size', 'constructor', 'm'],
  ['face', 'pet_size', ['s'], 'm'],
  [
    'cards',
    'labels',
    { 'body.weight': '不行', 'body.plan': '一二三四五六七八九十一二三' },
    { 'body.plan': '一二三四五六七八九十一二' },
  ],
  ['cards', 'hidden', ['body.weight', 'toString', 'body.plan', 'body.week'], ['body.weight', 'body.week']],
  ['theme', 'base', 'toString', 'paper'],
])('%s.%s of %o becomes %o', (section, field, given, kept) => {
  // All other fields are left out of the input, so they must come back with their defaults.
  const look = UI.normalize({ [section]: { [field]: given } })
  expect(look).toEqual({ ...plain, [section]: { ...plain[section as 'home'], [field]: kept } })
})

const { home, face, cards, theme } = plain
/**
 * Lacks one key. `normalize` would add it as null, so the look is not canonical as it stands.
 */
const { talk_label: _, ...shortHome } = home

// The fourth row from the end of the table has every key, but "face" comes before "home". The
// comparison is made on JSON text, so the order counts. An array is an object here, and its
// indexes are reported as surplus keys.
test.each([
  [plain, []],
  [null, ['不是对象']],
  [
    [1, 2],
    ['多余的键 0', '多余的键 1', '缺 home', '缺 face', '缺 cards', '缺 theme'],
  ],
  [{ ...plain, x: 1 }, ['多余的键 x']],
  [{ ...plain, home: { ...home, x: 1 } }, ['多余的键 home.x']],
  [{ ...plain, home: shortHome }, ['有不合法的值']],
  [{ face, home, cards, theme }, ['有不合法的值']],
  [{ ...plain, theme: { ...theme, accent: 'red' } }, ['有不合法的值']],
  // The cut left a space at the end, which the next cleaning takes away.
  [{ ...plain, home: { ...home, talk_label: UI.cleanText('一二三四五六七八九 十十', 10) } }, ['有不合法的值']],
])('%o is judged %o', (look, errors) => expect(UI.validate(look)).toEqual({ ok: !errors.length, errors }))

/** What people are told about one edit of the default look. */
function told(op: unknown) {
  const { applied, dropped } = UI.applyOps(plain, [op])
  // Changes come first and refusals after them, each as one string; a lock marks what nobody may
  // change.
  return [...applied.map(UI.sayApplied), ...dropped.map(({ reason, locked }) => (locked ? `🔒${reason}` : reason))]
}

// Each changed field gives one sentence. Weather is hidden at first but already stands first in
// the order: moving it to the bottom changes two fields, moving it to the top only the hidden
// list. Rows without words ask for what is already so.
test.each<[UiOp, ...string[]]>([
  [{ op: 'move', slot: 'weather', to: 'bottom' }, '首页：天气放出来了', '首页：天气放到最下面'],
  [{ op: 'move', slot: 'weather', to: 'top' }, '首页：天气放出来、放到最上面'],
  [{ op: 'move', slot: 'weather', to: 'middle' }, '首页：天气放出来了', '没说清挪到哪'],
  [{ op: 'move', slot: 'talk', to: 'before:pet' }, '首页：按住说话换了位置'],
  [{ op: 'move', slot: 'pet', to: 'before:pet' }, '没说清挪到哪'],
  [{ op: 'hide', slot: 'weather' }],
  [{ op: 'hide', slot: 'pet' }, '🔒「豆卷」不能收起来（这块是锁着的）'],
  [{ op: 'show', slot: 'cart' }, '🔒这块是锁着的'],
  [{ op: 'show', slot: 'constructor' }, '首页没有这一块'],
  [{ op: 'set', path: 'theme.talk_shape', value: 'round' }, '说话按钮形状：圆'],
  [{ op: 'set', path: 'theme.talk_shape', value: 'square' }],
  [
    { op: 'set', path: 'theme.talk_shape', value: 'oval' },
    '颜色只能从品牌色板里挑（苔藓绿/松针绿/青/藏青；底色奶白/黑钛），不用红橙粉、纯白亮银',
  ],
  [{ op: 'set', path: 'face.pet_size', value: 'constructor' }, '只能是：小一点/正常/大一点'],
  [{ op: 'set', path: 'home.talk_label', value: '「开麦」' }, '首页说话按钮的字改成「开麦」'],
  [
    { op: 'set', path: 'home.talk_label', value: '去买单' },
    '🔒这块是锁着的：按钮和小卡的字不能写成钱、支付、订单、官方或安全相关的',
  ],
  [{ op: 'set', path: 'home.order', value: [] }, '🔒这块是锁着的'],
  [{ op: 'set', path: 'cards.hidden', value: [] }, '这一项不在可改清单里'],
  [{ op: 'set', path: 'toString', value: 's' }, '这一项不在可改清单里'],
  [{ op: 'label', card: 'body.plan', value: '今天练啥' }, '今天练什么卡的标题改成「今天练啥」'],
  [{ op: 'label', card: 'body.weight', value: '秤' }, '「称重卡」的标题不能改'],
  [{ op: 'hide_card', card: 'body.weight' }, '称重卡先收起来（说「放出来」就回来）'],
  [{ op: 'hide_card', card: 'tuning.card' }, '🔒「我的豆卷卡」不能收起来（这块是锁着的）'],
  [{ op: 'show_card', card: 'nothing' }, '没有这张小卡'],
  [{ op: 'pay' }, '🔒这块是锁着的'],
  [{ op: 'zoom', path: 'item_price' }, '🔒这块是锁着的'],
  [{ op: 'zoom' }, '看不懂的改动，丢了'],
])('%o: %s %s', (op, ...words) => expect(told(op)).toEqual(words))

test('edits build on each other, and each entry keeps its own before and after', () => {
  const { next, applied, dropped } = UI.applyOps(
    { cards: { labels: { 'body.plan': '旧' } } },
    [
      { op: 'label', card: 'body.plan', value: '新' },
      { op: 'hide_card', card: 'body.week' },
      { op: 'hide_card', card: 'body.weight' },
      { op: 'set', path: 'face.talk_label', value: '哼' },
      null,
    ],
    { extraTextCheck: (text) => (text === '哼' ? '好好说话' : null) },
  )
  // The hidden cards stand in the order in which they were hidden.
  expect(next.cards).toEqual({ labels: { 'body.plan': '新' }, hidden: ['body.week', 'body.weight'] })
  // The second hiding starts from the list that the first one left, so each `before` equals the
  // `after` of the previous change to that field.
  expect(applied.map(({ path, before, after }) => [path, before, after])).toEqual([
    ['cards.labels.body.plan', '旧', '新'],
    ['cards.hidden', [], ['body.week']],
    ['cards.hidden', ['body.week'], ['body.week', 'body.weight']],
  ])
  // Every dropped entry also carries its edit, which is not compared here. The null in the list
  // has no name at all, so its path is null.
  expect(dropped).toMatchObject([
    { path: 'face.talk_label', reason: '好好说话', locked: false },
    { path: null, reason: '看不懂的改动，丢了', locked: false },
  ])
  expect(UI.validate(next).ok).toBe(true)
})

test('a look in lines and rows', () => {
  expect(UI.lines(null).slice(0, 3)).toEqual([
    '"ui.home.order": ["pet","talk","food_link"]',
    '"ui.home.hidden": ["weather"]',
    '"ui.home.talk_label": null',
  ])
  expect(UI.lines(null)).toHaveLength(11)
  expect(UI.describe(null).map((row) => row.v)).toEqual([
    '豆卷 → 按住说话 → 去点餐入口',
    '正常、中间',
    '奶白纸底 · 青点缀 · 按钮方角（默认）',
  ])
  // Only a part of a look; the sections and fields that it lacks are filled in from the defaults.
  const own = { face: { talk_label: '开麦' }, cards: { labels: { 'body.week': '成绩' }, hidden: ['body.weight'] } }
  expect(UI.describe(own)).toEqual(
    expect.arrayContaining([
      { k: '说话按钮', v: '开麦' },
      { k: '小卡标题', v: '这周成绩单→成绩' },
      { k: '收起的小卡', v: '称重卡' },
    ]),
  )
})

// #E0E0E0 has no saturation and a lightness of 224 / 255, about 0.88, which lies in the range for
// silver.
test.each([
  ['#FFFFFF', ['accent.moss 是纯白']],
  ['#E0E0E0', ['accent.moss 像亮银']],
  ['#C04020', ['accent.moss 是红/橙/粉色相']],
  ['teal', ['accent.moss 不是 #RRGGBB']],
  [uiSpec.palette.accent.moss.hex, []],
])('the colour %s: %o', (hex, problems) => {
  // Only this one accent is replaced, so the expected lists hold only if every other colour of the
  // palette keeps the rules.
  const palette = { ...uiSpec.palette, accent: { ...uiSpec.palette.accent, moss: { zh: '', hex } } }
  expect(makeUiSpec({ ...uiSpec, palette }).colorRuleProblems()).toEqual(problems)
})
