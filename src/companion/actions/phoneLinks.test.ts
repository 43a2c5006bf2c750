import { expect, test, vi } from 'vitest'
import { links } from '@/platform/links'
import { appUrls, navUrls, openStoreMap, runPhoneAction, smsUrl } from './phoneLinks'

const TEA = encodeURIComponent('奶茶&x')

test.each([
  ['phone_call', { to: '138-0013 8000;' }, ['tel:13800138000'], '拨号没拉起来，号码是 138-0013 8000;'],
  ['phone_call', { to: '妈妈' }, [], '拨号没拉起来，号码是 妈妈'],
  ['phone_sms', { to: 10086 }, ['sms:10086?body='], '短信 App 没拉起来，内容我给你写在这：'],
  ['phone_sms', { to: '1', body: '\ud83d' }, ['sms:1?body=%EF%BF%BD'], '短信 App 没拉起来，内容我给你写在这：\ud83d'],
  [
    'shop_search',
    { app: 'taobao', query: '奶茶&x' },
    [`taobao://s.taobao.com/search?q=${TEA}`, `https://s.taobao.com/search?q=${TEA}`],
    '淘宝没装也打不开网页，你手动搜「奶茶&x」',
  ],
  [
    'shop_search',
    { query: '奶茶&x' },
    [
      `openapp.jdmobile://virtual?params=${encodeURIComponent('{"category":"jump","des":"productList","keyWord":"奶茶&x","from":"search"}')}`,
      `https://so.m.jd.com/ware/search.action?keyword=${TEA}`,
    ],
    '京东没装也打不开网页，你手动搜「奶茶&x」',
  ],
  [
    'navigate_to',
    { place: '奶茶&x' },
    [
      `androidamap://route/plan/?dname=${TEA}&dev=0&t=0`,
      `geo:0,0?q=${TEA}`,
      `https://uri.amap.com/search?keyword=${TEA}`,
    ],
    '地图没拉起来，地址是 奶茶&x',
  ],
  ['open_app', { app: 'wechat' }, ['weixin://'], '微信好像没装'],
  ['open_app', { app: 'constructor' }, [], 'constructor好像没装'],
])('%s %j tries its addresses in order, then says how to do it by hand', async (tool, args, addresses, byHand) => {
  const open = vi.fn((_address: string) => Promise.reject(new Error('no app')))
  expect(await runPhoneAction(tool, args, {}, open)).toEqual({
    ok: false,
    opened: null,
    line: `手机这边没打开，${byHand}`,
  })
  expect(open.mock.calls.flat()).toEqual(addresses)
})

test('the server’s value wins, and the first address that opens is the last one tried', async () => {
  const open = vi.fn(async (_address: string) => {})
  expect(await runPhoneAction('open_app', { app: '淘宝' }, { app: 'taobao' }, open)).toMatchObject({
    opened: 'taobao://',
  })
  expect(open).toHaveBeenCalledOnce()
})

test('the store is searched by what is known of it, on the web where there is no map', async () => {
  vi.spyOn(links, 'open').mockRejectedValueOnce(new Error('no app')).mockResolvedValue()
  expect(await openStoreMap({ name: 'Lanhe' })).toBe('https://uri.amap.com/search?keyword=Lanhe')
  expect(await openStoreMap({})).toBeNull()
})

test('Apple devices have their own forms', () => {
  expect([smsUrl('1', 'a', 'ios'), ...appUrls('amap', 'ios'), ...navUrls('a', 'ios').slice(0, 2)]).toEqual([
    'sms:1&body=a',
    'iosamap://',
    'iosamap://path?dname=a&dev=0&t=0',
    'maps://?q=a',
  ])
})
