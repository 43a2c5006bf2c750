/*
 * Drives the rewriting of a companion from plain sentences to changes, refusals, diffs and
 * history. The tests share one member but make their own worlds, so versions and the daily count
 * start afresh in each. Where a test calls `rewrite` several times on one world, the order
 * matters, because each call builds on the version that the last one left.
 */
import { expect, test } from 'vitest'
import { menu } from '../seed/menu'
import { createWorld } from '../world'
import { asksForTuning, historyOf, rewrite, rollBack, tuningOf, tuningsOf } from './tuning'

const member = { id: '7', name: '', phone: '13800138000', points: 0, extra: {} }
/**
 * A new world for each call, so each text is compared with the starting version.
 */
const changesOf = (text: string) => rewrite(createWorld(), member, text).changed.map(({ line }) => line)

// New habits are listed before changes to the look, and questions such as 每天都叫我吗 change nothing.
test.each([
  ['把按钮改成圆的', ['说话按钮形状：圆']],
  ['首页把天气放最上面，按钮改成圆的', ['首页：天气放出来、放到最上面', '说话按钮形状：圆']],
  ['天气别藏起来', ['首页：天气放出来了']],
  ['按钮上的字改成「开麦」', ['首页说话按钮的字改成「开麦」', '面对面说话按钮的字改成「开麦」']],
  ['把豆卷放大一点，靠右，背景换成黑钛深色', ['面对面豆卷大小：大一点', '面对面豆卷位置：右边', '底色：黑钛深色']],
  [
    '把今天计划的小卡叫「今天练啥」，称重卡先藏起来',
    ['今天练什么卡的标题改成「今天练啥」', '称重卡先收起来（说「放出来」就回来）'],
  ],
  ['以后叫我阿墨，睡前讲个小故事', ['怎么叫你：阿墨', '睡前：讲个小故事']],
  ['我想让你以后叫我吃货', ['怎么叫你：吃货']],
  ['对了以后叫我阿墨', ['怎么叫你：阿墨']],
  ['以后叫我阿墨吧', ['怎么叫你：阿墨']],
  ['以后叫我阿墨好吗', ['怎么叫你：阿墨']],
  ['每天都叫我吗', []],
  ['以后都叫我老板吗', []],
  ['我说累了你就说喝口热的', ['一条新反应：你说「累了」，我说「喝口热的」']],
  ['看到我说累，就念一封信……', ['一条新反应：你说「累」，我念一封信']],
  ['是不是只要我说话你就说话', []],
  ['为什么我说累你就念信', []],
])('%s: %o', (text, changed) => expect(changesOf(text)).toEqual(changed))

// `locked` separates what may never be changed from what is only unknown, too long or badly
// worded.
test.each([
  ['背景换成大红色', /品牌色板/, false],
  ['早上叫我时放草原的声音', /只会这几种叫法：温柔点/, false],
  ['把豆卷藏起来', /锁着/, true],
  ['按钮的字改成去支付', /锁着/, true],
  ['把会员价藏起来', /锁着/, true],
  ['以后叫我一二三四五六七八九', /太长/, false],
  ['以后叫我小孩', /安全闸/, true],
  ['口头禅改成加我微信', /联系方式/, false],
  ['我说不要了你就说好', /反着说/, false],
])('%s is refused', (text, reason, locked) => {
  const { ok, refused } = rewrite(createWorld(), member, text)
  expect(ok).toBe(false)
  expect(refused[0]).toMatchObject({ reason: expect.stringMatching(reason), locked })
})

// `ok` alone would also pass when one part is taken and another refused, so `refused` must be
// empty too.
test.each([
  '以后叫我阿墨，睡前讲个小故事',
  '把豆卷放大一点放中间，背景换成黑钛深色',
  '把今天计划的小卡叫「今天练啥」，称重卡先藏起来',
  '以后叫我老沈，早上叫我的时候热闹点，睡前讲个故事，看到我说累就念一封信',
])('the screens’ example %s is taken whole', (text) =>
  expect(rewrite(createWorld(), member, text)).toMatchObject({ ok: true, refused: [] }),
)

test('a rollback makes a new version with the old look', () => {
  const world = createWorld()
  const first = tuningOf(world, member)
  const result = rewrite(world, member, '按钮改成圆的，以后叫我阿墨')
  const { previous_version, version } = result
  expect(result).toMatchObject({ ok: true, ui_changed: true, previous_ui: first.ui })
  expect(rollBack(world, member, previous_version)).toMatchObject({ ok: true, version: version + 1 })
  expect(tuningOf(world, member)).toMatchObject({ version: version + 1, ui: first.ui })
  // The newest comes first. The rollback names the same fields as the change that it undid, and
  // the reset is the version that a member starts with.
  expect(historyOf(world, member).items.map(({ kind, fields }) => [kind, fields])).toEqual([
    ['rollback', ['call', 'ui.theme.talk_shape']],
    ['apply', ['call', 'ui.theme.talk_shape']],
    ['reset', []],
  ])
  // Every plain object inherits a property of this name, so it must not pass for the id of a
  // version.
  expect(rollBack(world, member, 'constructor').ok).toBe(false)
})

test('a wish is compared with the form of address that the phone uses, which is not kept as a version’s', () => {
  const world = createWorld()
  const wish = (text: string, usedCall: string) => rewrite(world, member, text, usedCall)
  // The default form of address counts as none, so this is a change, and the version now holds 阿墨.
  expect(wish('以后叫我阿墨', '主人').ok).toBe(true)
  expect(wish('以后叫我阿墨', '阿墨').ok).toBe(false)
  // The version holds 阿墨 already, but the phone still says 老王, so the wish counts and the diff
  // starts from the phone's word.
  expect(wish('以后叫我阿墨', '老王')).toMatchObject({
    ok: true,
    diff: [
      { op: '-', line: '"call": "老王"' },
      { op: '+', line: '"call": "阿墨"' },
    ],
  })
  // 老王 stands on both sides of this comparison, so it gives no line in the diff.
  expect(wish('按钮改成圆的', '老王').diff.map(({ line }) => line)).toEqual([
    '"ui.theme.talk_shape": "square"',
    '"ui.theme.talk_shape": "round"',
  ])
  // Four versions, newest first: the shape, the wish made over 老王, the first wish, and the start.
  // The third has no fields because the version before it held 阿墨 too, and the refused wish left
  // no version.
  expect(historyOf(world, member).items.map(({ fields }) => fields)).toEqual([
    ['ui.theme.talk_shape'],
    [],
    ['call'],
    [],
  ])
})

test('without v15 only habits change, in the older lines', () => {
  const world = createWorld()
  tuningsOf(world).v15 = false
  const result = rewrite(world, member, '早上叫我的时候热闹点，我说晚安你就说早点睡，按钮改成圆的')
  // Lines that stay the same are kept here, marked with a space; with v15 on, `rewrite` filters
  // them out.
  expect(result.diff.map(({ op, line }) => `${op}${line}`)).toEqual([
    ' call: default',
    ' catchphrase: (无)',
    '-wake_style: default',
    '+wake_style: lively',
    ' bedtime: default',
    '-rule: (无)',
    '+rule: when "晚安" -> say "早点睡"',
  ])
  expect(result.refused).toMatchObject([{ text: '按钮改成圆的' }])
  expect(Object.keys(tuningOf(world, member))).toEqual(['version', 'card'])
})

test('twenty rewrites a day, and more on the next', () => {
  const world = createWorld()
  world.now = () => 0
  // Each name differs from the last, since a wish that changes nothing is turned down before the
  // daily limit is looked at. Indexes 0 to 19 succeed, so the first false is at 20.
  const tries = Array.from({ length: 21 }, (_, index) => rewrite(world, member, `以后叫我老${index}`).ok)
  expect(tries.indexOf(false)).toBe(20)
  world.now = () => 86_400_000
  expect(rewrite(world, member, '以后叫我阿墨').ok).toBe(true)
})

test('an order is no wish about the app', () => {
  const orders = ['外卖放左边门口', '早上来份轻一点的', '来碗奶白的汤', '叫我起床', '少放点盐', '把薯条改成两份']
  // Every dish on the menu is tried as an order too, so a new dish whose name sounds like a wish
  // fails here, and the list shows which.
  expect([...orders, ...menu.map(({ name }) => `来份${name}`)].filter(asksForTuning)).toEqual([])
})
