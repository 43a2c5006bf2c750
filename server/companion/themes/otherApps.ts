import { partsOf } from '@/companion/language/errands/errands'
import { negatedIn } from '@/companion/language/stance'
import { OTHER_APPS as APPS } from '@/constants/otherApps'
import { type Answer, type Asked, claim, exec, type Intent, say } from '../reply'

// Other apps on the phone. The phone opens them with everything filled in, and says so in its own words.

const NUMBER = /\d[\d -]{1,16}\d/
const SHOPS = ['jd', 'taobao', 'pdd']

const appIn = (text: string) =>
  [...APPS].find(([, { label }]) => text.includes(label.replace(/^高德地图$/, '高德')))?.[0]

const open = (asked: Asked, tool: string, fields: object, done: string): Answer =>
  say('phone', ['好嘞。', claim(tool, done)], { actions: [exec(asked, tool, fields)] })

/** `rest` is what follows the words. 提醒我给妈妈打电话 is a note, and 别打电话 no request. */
const upon =
  (words: RegExp, reply: (asked: Asked, rest: string) => Answer | null): Intent =>
  (asked) => {
    const found = words.exec(asked.text)
    const isOfErrand = partsOf(asked.text, asked.phone.now).some(({ text, errand }) => errand && words.test(text))
    if (!found || isOfErrand || negatedIn(asked.text, words)) return null
    const rest = asked.text.slice(found.index + found[0].length)
    return reply(asked, rest.replace(/^[\s，,：:]|[\s。！!吧]$/g, ''))
  }

const askNumber = (question: string) => say('phone', [question, '连号码一起告诉我，我翻不了你的通讯录。'])

function writeMessage(asked: Asked): Answer {
  const [, head = asked.text, body = ''] = /^(.*?)(?:说[：:，,]?|[：:])(.*)$/s.exec(asked.text) ?? []
  const to = NUMBER.exec(head)?.[0]
  return to ? open(asked, 'phone_sms', { to, body }, '短信填好了。') : askNumber('发给谁？')
}

function dial(asked: Asked): Answer {
  const to = NUMBER.exec(asked.text)?.[0]
  return to ? open(asked, 'phone_call', { to }, '拨号界面开好了。') : askNumber('打给谁？')
}

function search(asked: Asked, query: string): Answer {
  const app = appIn(asked.text)
  if (!query) return say('phone', ['想找什么？'])
  return open(asked, 'shop_search', { app: SHOPS.find((shop) => shop === app), query }, '给你搜好了。')
}

const navigate = (asked: Asked, place: string): Answer =>
  place ? open(asked, 'navigate_to', { place }, '导航开好了。') : say('phone', ['去哪儿？', '连着说一遍。'])

function openApp(asked: Asked, name: string): Answer | null {
  const app = appIn(name)
  // 抖音券 is a page of our own.
  return app && !name.includes('券') ? open(asked, 'open_app', { app }, `${APPS.get(app)?.label}打开了。`) : null
}

/** All that is said behind it belongs to the message: 发短信给10086说七点叫我. */
export const sendMessage = upon(/发[个条]?短信/, writeMessage)

export const OTHER_APPS: Intent[] = [
  // 送到花园街23号，到了打电话 is for the rider, and 儿子打电话说不回来了 tells.
  upon(/(?<!送[到过去].*|[^帮给替]我先?)打个?电话(?![说来过了呢]|[叫喊给]?我)|打给(?!我)|拨打/, dial),
  upon(/(京东|淘宝|拼多多)[上里]?(帮我|给我)?(搜索?|找|买)(一下|搜|找|一?个|点)?/, search),
  upon(/导航(一下)?[去到]?/, navigate),
  upon(/打开|开一下/, openApp),
]
