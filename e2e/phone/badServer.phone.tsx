/*
 * Opens every route of the phone app while the server is gone, answers with errors or rubbish, or
 * sends fields of the wrong kind, and checks that each screen says so in plain words and that
 * nothing stored on the phone is lost. All requests pass through the variable server, which each
 * group of tests sets before it begins. The app is started once, after the records that must
 * survive have been stored, and every test goes on from where the last one left it. The tables
 * hold the line expected of each route.
 */
import { beforeAll, describe, expect, jest, test } from '@jest/globals'
import { StackActions } from '@react-navigation/native'
import { screen } from '@testing-library/react-native/pure'
import { ActivityIndicator, Share } from 'react-native'
import { INCOMPLETE } from '@/lib/errorText'
import { isFields } from '@/lib/shape'
import { files } from '@/platform/files'
import { storage } from '@/platform/storage'
import { auth } from '@/services/account/auth'
import { navigator, type RouteName } from '@/services/navigation'
import { cart } from '@/services/ordering/cart'
import { PARAMS, ROUTES } from './everyRoute'
import { outside } from './native/outside'
import { dialog, secrets } from './native/system'
import { answer, layOutLists, press, see, shownRoute, start, textsOnScreen, type, until } from './phone'

// One run of the app against a server that fails in every way. Whatever throws or warns fails a test by itself.

type Server = (ask: () => Promise<Response>) => Promise<Response>

/**
 * Builds a new Response for each request, since a body can be read only once.
 */
const fixed =
  (text: string, status = 200): Server =>
  async () =>
    new Response(text, { status })

/** The real reply with every plain value but the ids replaced, and with strangers in its lists. */
function spoiled(value: unknown, by: () => unknown): unknown {
  // With null as the value, [38] becomes [null, 7, null]: two strangers first, then the spoiled
  // entry.
  if (Array.isArray(value)) return [null, 7, ...value.map((entry) => spoiled(entry, by))]
  if (!isFields(value)) return by()
  // {"id": "1", "price": 38} becomes {"id": "1", "price": null}. The ids stay, so records can
  // still be told apart.
  return Object.fromEntries(Object.entries(value).map(([key, part]) => [key, key === 'id' ? part : spoiled(part, by)]))
}

/**
 * Asks the real server first and keeps its status, so only the contents are wrong.
 */
const fieldsAs =
  (by: () => unknown): Server =>
  async (ask) => {
    const reply = await ask()
    return new Response(JSON.stringify(spoiled(await reply.json(), by)), { status: reply.status })
  }

const GONE: Server = () => Promise.reject(new TypeError('Network request failed'))
/**
 * A page sent with status 200, as a Wi-Fi login does. The app must treat it like a missing
 * connection, not as an answer.
 */
const WEB_PAGE = fixed('<!doctype html><title>Wi-Fi</title>')
const EMPTY = fixed('{}')
const OFFLINE = '网络连不上'

/** What a route shows when its requests fail ("%" is the reason), and when the replies hold nothing, if that differs. */
type Lines = [failed: string, empty?: string]

/**
 * The lines are used as regular expressions, so "|" allows either text and "." stands for one
 * character.
 */
const ASKING: Partial<Record<RouteName, Lines>> = {
  WritingHome: ['大家在写'],
  WritingEditor: ['整理并发布', '做一个你'],
  WritingPost: ['%', INCOMPLETE],
  WritingMine: ['没拉到', '还没发过'],
  WritingAuthor: ['%', INCOMPLETE],
  WritingAgent: ['%', INCOMPLETE],
  WritingAvatar: ['让豆卷照这些画出来'],
  WritingMe: ['没拉到，下拉再试|%', INCOMPLETE],
  Menu: ['连不上门店后厨.%', '还没有上架菜品'],
  DishDetail: ['这道菜还没有人评价'],
  Cart: ['豆卷的篮子还空着呢'],
  Live: ['现在没在直播'],
  Gallery: ['图库没加载出来', '图库还空着'],
  Checkin: ['没查到，再试一次|%', '没有能晒的单'],
  ReviewWall: ['晒单没加载出来', '第一批晒图的人'],
  Pickup: ['你的取餐号'],
  Profile: ['订单暂时拉不到', '还没有订单'],
  DoujuanSkills: ['教本事这个功能还没开放'],
  DoujuanRewrite: ['重写我的豆卷'],
  DoujuanVersions: ['没拉到版本史|%', '还没改过'],
  BlockedUsers: ['加载失败', '还没有拉黑任何用户'],
  MemberCard: ['加载失败：%', `加载失败：${INCOMPLETE}`],
}

/** These look the same whatever the server does. */
const OTHERS: Partial<Record<RouteName, string>> = {
  WritingSquare: '按住说 · 写一篇',
  WritingRead: '按住说 · 评这篇',
  Delivery: '就送这儿',
  DouyinRedeem: '兑换，马上出餐',
  SharePoster: '我的取餐号',
  DoujuanAlarm: '起床时间',
  DoujuanButler: '按住说吧',
  DoujuanMorning: '早饭老样子',
  DoujuanSlim: '手动记',
  Register: '帮你办会员',
  Legal: '',
  InfoList: '',
  About: '运营主体',
  DoujuanFace: '说给豆卷听',
  StoredValueAgreement: '线上储值暂未开通',
}

/**
 * Used ahead of the other tables when nobody is logged in.
 */
const FOR_GUESTS: Partial<Record<RouteName, string>> = {
  WritingEditor: '先起个网名',
  WritingMine: '帮你办会员',
  WritingMe: '还没登录',
  Checkin: '先用下单的手机号登录',
  Profile: '还没注册',
  BlockedUsers: '登录后管理拉黑名单',
  MemberCard: '登录',
}

/**
 * The second entry of the queue below points to this file, which must survive together with it.
 */
const RECORDING = `${files.documentDir}writing-outbox/op_2.bin`
const queued = { draftKey: 'local_1', owner: '1' }

/** No failure may take these away: each is stored before the start, and must keep its mark. */
const KEPT: [key: string, mark: string, record: unknown][] = [
  ['lanhe_me_cache_v1', '"id":"1"', { id: '1', name: '牧民8000' }],
  ['lanhe_pending_order:u:1', 'ord-lost', { key: 'ord-lost', state: 'unknown', payload: { items: [] } }],
  ['lanhe_active_order:u:1', '"o1"', { id: 'o1', pickup_no: '101', status: 'making', created_at: Date.now() }],
  ['lanhe_addr_book:u:1', '幸福路', [{ contact: '巴图', phone: '13800138000', address: '幸福路8号', ts: 1 }]],
  ['lanhe:doujuan-alarm:v1', '"wakeMinute":41', { wakeOn: true, wakeHour: 6, wakeMinute: 41 }],
  [
    'lanhe_writing_outbox_v1',
    '给妈妈的信',
    {
      ops: [
        { ...queued, type: 'create', op_id: 'op_1', body: '给妈妈的信' },
        { ...queued, type: 'import', op_id: 'op_2', uri: RECORDING, name: 'a.txt' },
      ],
    },
  ],
]

/**
 * The app starts without a server, and the first table is run in that state.
 */
let server = GONE
/**
 * Requests that have no reply yet. A screen is judged only when this is back at 0.
 */
let underWay = 0
let count = 0
const realFetch = outside.fetch

// The real request is handed over as a function, so a server that is gone or has a fixed reply
// never makes it.
outside.fetch = async (url, request) => {
  underWay++
  try {
    // The await matters: without it the count would fall at once, while the reply is still on its
    // way.
    return await server(() => realFetch(url, request))
  } finally {
    underWay--
  }
}

/**
 * A failure may be told in a dialog instead of on the screen, so its title is counted in.
 */
const shown = () => `${textsOnScreen()} | ${dialog?.title ?? ''}`

async function open(name: RouteName) {
  // Goes back to Home first, so that each route is mounted afresh. A dialog left open is closed as
  // well, or its title would be taken for the next screen's.
  if (navigator.canGoBack()) navigator.dispatch(StackActions.popToTop())
  await until(() => expect(shownRoute()).toBe('Home'))
  dialog?.dismiss()
  navigator.dispatch(StackActions.push(name, PARAMS[name]))
  await until(() => expect(shownRoute()).not.toBe('Home'))
}

async function expectToShow(name: RouteName, line: string) {
  await open(name)
  // Everything has to hold at the same moment: no open request, no spinner and the expected line.
  // The line alone might be there before a late reply changes the screen.
  await until(() => {
    expect({ underWay, spinners: screen.UNSAFE_queryAllByType(ActivityIndicator).length }).toEqual({
      underWay: 0,
      spinners: 0,
    })
    expect(shown()).toMatch(new RegExp(line))
  })
  layOutLists()
  // Words that give away a raw value or an untranslated error. Where the expected line is empty,
  // which matches any text, this is the check that counts.
  expect(shown()).not.toMatch(/undefined|null|NaN|object|Invalid|failed|web page|这一页没打开/)
}

async function expectNothingLost() {
  expect([secrets.get('lanhe_token'), auth.getSnapshot().user?.id]).toEqual(['phone-token', '1'])
  // Only the mark is looked for, since the app may write the record again in a form of its own.
  for (const [key, mark] of KEPT) expect(await storage.get(key)).toContain(mark)
  expect(await files.exists(RECORDING)).toBe(true)
}

const asking = Object.entries(ASKING) as [RouteName, Lines][]

// The records must be there before the start, because the app reads them then.
beforeAll(async () => {
  for (const [key, , record] of KEPT) await storage.set(key, JSON.stringify(record))
  await files.writeBase64(RECORDING, btoa('snow'))
  await start({ member: true })
})

// A new route without a line in the tables fails here, so none is left out of the runs below.
test('every route is in one of the tables', () =>
  expect(Object.keys({ ...ASKING, ...OTHERS }).sort()).toEqual([...ROUTES].sort()))

test.each(Object.entries(OTHERS) as [RouteName, string][])('%s opens without a server', expectToShow)

// With a reason, the first line of a route applies and the reason takes the place of "%": a 500
// makes the member card say 加载失败：请求失败 500. Without one, the reply arrived but held nothing, and
// the second line applies, or the first if there is no second.
describe.each<[string, Server, reason: string | null]>([
  ['the server gone', GONE, OFFLINE],
  ['a 500', fixed('<h1>Internal Server Error</h1>', 500), '请求失败 500'],
  ['a web page', WEB_PAGE, OFFLINE],
  ['{}', EMPTY, null],
  ['a list', fixed('[1,"a",{}]'), null],
])('with %s', (what, bad, reason) => {
  beforeAll(() => {
    server = bad
  })

  test.each(asking)('%s says so', (name, [failed, empty = failed]) =>
    expectToShow(name, reason ? failed.replace('%', reason) : empty),
  )

  test('the chat says so', async () => {
    const say = `在吗 ${what}`
    // The words differ from group to group and the number from call to call, so each message is a
    // new one.
    navigator.dispatch(StackActions.popTo('Home', { say, at: ++count }))
    await see(say)
    // The newest bubble comes first.
    await until(() => expect(shown().split(say)[0]).toContain('联系不上厨房'))
  })

  test('nothing is lost', expectNothingLost)
})

describe('what did not happen is not told as done', () => {
  test('a web page deletes no account', async () => {
    // The deletion is confirmed, but the reply is only a web page. Its status of 200 must not
    // count as success, so the member stays logged in.
    server = WEB_PAGE
    await open('Profile')
    await press('账号注销')
    await answer('永久注销账号', '确定注销')
    await answer('注销失败')
    await expectNothingLost()
  })

  test('an empty reply is no export', async () => {
    server = EMPTY
    const share = jest.spyOn(Share, 'share')
    await open('WritingMine')
    await press(/^导出我全部的/)
    await answer('导出失败')
    expect(share).not.toHaveBeenCalled()
  })

  test('nor a new name and picture', async () => {
    // The screen and its pictures need a working server. Only the saving of the name gets the
    // empty reply.
    server = (ask) => ask()
    await open('WritingAvatar')
    await press('现成的头像 1')
    server = EMPTY
    await type('网名', '雪里人')
    await press('好了，去写')
    await answer('这个网名不行')
  })
})

describe.each<[string, () => unknown]>([
  ['a record', () => ({ a: 1 })],
  ['null', () => null],
  ['a number', () => ++count],
])('with every field %s', (_what, by) => {
  // The member is fetched again, so the spoiled fields are in the app before the first route
  // opens.
  beforeAll(() => {
    server = fieldsAs(by)
    // Every screen draws the member, and the chat beneath them does.
    return auth.refreshMe()
  })

  // No particular line is expected: the screen only has to come to rest without an error or a raw
  // value in its text.
  test.each(asking)('%s is drawn', (name) => expectToShow(name, ''))
})

test('a basket whose prices and points are no numbers is drawn', async () => {
  const items = [{ id: 'shouba', name: '手把肉', qty: 1, price: '时价' }]
  server = fixed(JSON.stringify({ id: '1', items, points: 20, points_value: { point_cents: {}, cap_ratio: '半' } }))
  await cart.hydrate()
  await expectToShow('Cart', '积分抵钱')
  // Empties the basket again, since the guest's run below expects an empty one.
  cart.replace([])
})

test('an announcement, a new version and the age question with fields of the wrong kind are drawn', async () => {
  const odd = { a: 1 }
  const item = { id: 'a1', title: '今天歇业', body: odd, cta: { label: odd, path: 7 } }
  const update = { has_update: true, latest: '9.0.0', title: odd, notes: '更快', gift_text: odd }
  // Without this the age question could still be put off by an earlier skip.
  await storage.remove('lanhe_age_skip_until')
  // One reply serves all requests: the announcement, the version and the age question each find
  // their own fields in it.
  server = fixed(JSON.stringify({ item, ...update, need_age: true, ranges: [null, { key: 'a', label: odd }] }))
  // All three are asked for anew for another member.
  await auth.loginDone({ id: '2', token: 'another' })
  // One at a time, in the order in which they arrive.
  const waiting = new Set(['以后再说', '知道了', '先跳过'])
  // Takes whichever of the three is on the screen, presses it and strikes it off, so their order
  // does not matter. One that never appears makes until fail.
  while (waiting.size) {
    const [label = ''] = await until(() => {
      const there = [...waiting].filter((words) => screen.queryByText(words))
      expect(there).not.toEqual([])
      return there
    })
    await press(label)
    waiting.delete(label)
  }
})

describe('for a guest without a server', () => {
  beforeAll(async () => {
    server = EMPTY
    await auth.logout()
    server = GONE
  })

  // The guest's own line comes first, then the fixed one, then the one for a failed request. As ??
  // passes over only missing entries, an empty line such as that of Legal is kept.
  test.each(ROUTES)('%s opens', (name) =>
    expectToShow(name, FOR_GUESTS[name] ?? OTHERS[name] ?? ASKING[name]?.[0].replace('%', OFFLINE) ?? ''),
  )
})
