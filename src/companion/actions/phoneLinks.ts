import { encode } from '@/api/request'
import { isPhoneTool, type PhoneTool, type ReceiptBody } from '@/companion/honesty/receipts'
import { appLabel, OTHER_APPS, OTHER_HOSTS } from '@/constants/otherApps'
import { digitsOf } from '@/lib/mobileNumber'
import { type Fields, textOf } from '@/lib/shape'
import { links } from '@/platform/links'

// The companion never sends, dials, buys or navigates. It opens the right screen with the content
// filled in, and the user finishes there.

type Os = 'android' | 'ios'

/** Rejects when nothing on the phone handles the address. */
export type Opener = (address: string) => Promise<void>

type Content = Pick<ReceiptBody, 'app' | 'place' | 'query' | 'to' | 'name' | 'body'>

export type PhoneActionResult =
  /** `content` is what the address was made from, and so what the user may be told. */
  { ok: true; opened: string; line: null; content: Content } | { ok: false; opened: null; line: string }

const encoded = (text: string) => encode(text.trim())

export function smsUrl(to: string, body: string, os: Os = 'android'): string | null {
  const digits = digitsOf(to)
  return digits ? `sms:${digits}${os === 'ios' ? '&' : '?'}body=${encoded(body)}` : null
}

function telUrl(to: string): string | null {
  const digits = digitsOf(to)
  return digits ? `tel:${digits}` : null
}

/** Only three shops can be searched from outside; the first stands in for any other. */
const shopFor = (app: string) => (['jd', 'taobao', 'pdd'].includes(app) ? app : 'jd')

/** The app's own search first, then its web page. */
function shopUrls(query: string, app: string): string[] {
  const q = encoded(query)
  if (!q) return []
  if (app === 'taobao')
    return ['taobao', 'https'].map((scheme) => `${scheme}://${OTHER_HOSTS.taobaoSearch}/search?q=${q}`)
  if (app === 'pdd') {
    const search = `search_result.html?search_key=${q}`
    return [`pinduoduo://${OTHER_HOSTS.pddPackage}/${search}`, `https://${OTHER_HOSTS.pddMobile}/${search}`]
  }
  const params = JSON.stringify({ category: 'jump', des: 'productList', keyWord: query.trim(), from: 'search' })
  return [
    `openapp.jdmobile://virtual?params=${encode(params)}`,
    `https://${OTHER_HOSTS.jdSearch}/ware/search.action?keyword=${q}`,
  ]
}

function mapUrlsFor(address: string, name = '', os: Os = 'android'): string[] {
  const q = encoded(`${name} ${address}`)
  if (!q) return []
  return [os === 'ios' ? `maps://?q=${q}` : `geo:0,0?q=${q}`, `https://${OTHER_HOSTS.amapUri}/search?keyword=${q}`]
}

export function navUrls(place: string, os: Os = 'android'): string[] {
  const q = encoded(place)
  if (!q) return []
  const route = os === 'ios' ? 'iosamap://path' : 'androidamap://route/plan/'
  return [`${route}?dname=${q}&dev=0&t=0`, ...mapUrlsFor(place, '', os)]
}

export function appUrls(id: string, os: Os = 'android'): string[] {
  const app = OTHER_APPS.get(id)
  if (!app) return []
  const scheme = (os === 'ios' && app.iosScheme) || app.scheme
  return app.site ? [scheme, `https://${app.site}/`] : [scheme]
}

/**
 * Opens the first address that works, and gives it; null when none does. It does not ask the system first,
 * which says of apps that it merely hides from us that it can't open them.
 */
async function openFirst(addresses: string[], open: Opener = links.open): Promise<string | null> {
  for (const address of addresses) {
    try {
      await open(address)
      return address
    } catch {
      // Nothing handles this one.
    }
  }
  return null
}

export const openStoreMap = (store: { address?: string | null; name?: string | null }): Promise<string | null> =>
  openFirst(mapUrlsFor(store.address ?? '', store.name ?? ''))

interface PhoneAction {
  addresses: (string | null)[]
  /** Repeats the content, so that the user can finish by hand. */
  byHand: string
  /** The app that opens, where it may be another than the one named. */
  app?: string
}

const PHONE_ACTIONS: Record<PhoneTool, (field: (name: string) => string) => PhoneAction> = {
  phone_sms: (field) => ({
    addresses: [smsUrl(field('to'), field('body'))],
    byHand: `短信 App 没拉起来，内容我给你写在这：${field('body')}`,
  }),
  phone_call: (field) => ({ addresses: [telUrl(field('to'))], byHand: `拨号没拉起来，号码是 ${field('to')}` }),
  shop_search: (field) => ({
    addresses: shopUrls(field('query'), shopFor(field('app'))),
    app: shopFor(field('app')),
    byHand: `${appLabel(field('app') || 'jd')}没装也打不开网页，你手动搜「${field('query')}」`,
  }),
  navigate_to: (field) => ({ addresses: navUrls(field('place')), byHand: `地图没拉起来，地址是 ${field('place')}` }),
  open_app: (field) => ({ addresses: appUrls(field('app')), byHand: `${appLabel(field('app'))}好像没装` }),
}

/** Never rejects. Where both give a field, the server's `result` wins over the model's `args`. */
export async function runPhoneAction(
  tool: string,
  args: Fields,
  result: Fields,
  open: Opener = links.open,
): Promise<PhoneActionResult> {
  if (!isPhoneTool(tool)) return { ok: false, opened: null, line: '这个手机动作我还不会' }
  const field = (name: string) => textOf(result[name] ?? args[name])
  const { addresses, byHand, app = field('app') } = PHONE_ACTIONS[tool](field)
  const opened = await openFirst(
    addresses.filter((address) => address !== null),
    open,
  )
  if (!opened) return { ok: false, opened: null, line: `手机这边没打开，${byHand}` }
  const content = Object.fromEntries(
    ['place', 'query', 'to', 'name', 'body'].map((name) => [name, field(name) || null]),
  )
  return { ok: true, opened, line: null, content: { app: app || null, ...content } }
}
