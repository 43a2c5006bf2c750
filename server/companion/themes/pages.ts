import { anyOf } from '@/companion/language/patterns'
import type { QuietWish } from '@/companion/language/quietWish'
import { negatedIn } from '@/companion/language/stance'
import type { RouteName } from '@/services/navigation'
import { hasOpenOrder } from '../../ordering/orders'
import { lastScreen, screenSettled } from '../../whereabouts'
import { type Answer, type Asked, action, type Intent, say, when } from '../reply'

// The pages of the app, by the words that ask for them. The first pattern that fits counts.

type Page = [words: RegExp, route: RouteName, line: string, params?: object]
type OwnPage = [words: RegExp, route: RouteName, name: string]

/** Where the meal is, and when it comes. 外卖几点送到花园街 and 早餐几点到几点 ask something else. */
const MY_ORDER = anyOf(
  '取餐|我的单|好了没|到哪了|[要还]等?多久|(?:[餐菜饭]|订单)(?:都|准备|做)*好了|(?:订[单购]|[餐菜饭])怎么?样了|我的(?:外卖|食物|[餐菜饭])在哪',
  '(?:(?:外卖|订单|[餐菜饭]).{0,2}(?:什么时候|几点).{0,2}[到好]|^我们?(?:什么时候|几点)能吃饭?)[啊呀呢吗？?]*$',
)

/** Of a guest's orders only their phone knows. */
const noOrder = when(
  MY_ORDER,
  ({ world, member }) => member && !hasOpenOrder(world, member) && say('page', ['你现在没有在做的餐。']),
)

/** A card can offer these. */
const OFFERED_PAGES: Page[] = [
  [/面对面|(想|让我)(看看|见见)你/, 'DoujuanFace', '来，面对面说。'],
  [/储值协议/, 'StoredValueAgreement', '协议在这儿。'],
  [/会员卡|充值|储值|余额/, 'MemberCard', '会员卡在这儿。'],
  [MY_ORDER, 'Pickup', '带你去看取餐进度。'],
  [/(看|打开|翻).{0,3}(菜单|菜谱)|看图点|菜单在哪|^(菜单|点餐|点菜)$/, 'Menu', '菜单给你翻开了。'],
  [/海报|邀请|转发给/, 'SharePoster', '海报在这儿，发给朋友就行。'],
  [/晒单|晒一张|(写|要|去).?评价/, 'Checkin', '吃得好就晒一张。'],
  [/直播|看看店里|后厨/, 'Live', '走，看看店里。'],
  [/图库|官方(图|照片|视频)/, 'Gallery', '图都在这儿，看上哪张随便发。'],
  [/拉黑|黑名单/, 'BlockedUsers', '拉黑的人都在这儿。'],
  [/我的(文字|草稿|文章)|草稿箱/, 'WritingMine', '你写的都在这儿。'],
  [/头像|网名|做一个我/, 'WritingAvatar', '来，做一个你。'],
  [/别人的(故事|信)|写作广场|夜里的信/, 'WritingHome', '走，听听别人的故事。'],
  [/我的订单|会员与订单|^(打开)?设置$|退出登录|注销/, 'Profile', '都在「会员与订单」里。'],
  [/关于岚禾|版本号/, 'About', '都写在这一页。'],
  [/隐私政策/, 'Legal', '都写在这一页。', { title: '隐私政策', path: '/privacy' }],
  [/用户协议/, 'Legal', '都写在这一页。', { title: '用户协议', path: '/terms' }],
  [/人工(?!智能)|客服|投诉/, 'Legal', '找店里的人，看这一页。', { title: '客服与支持', path: '/support' }],
  [
    /^(我[想要]|陪我|打开)?玩?[个会]?游戏/,
    'Legal',
    '走，帮我备菜去。',
    { title: '苇溪庄街坊', path: '/j/prep?src=app' },
  ],
]

const OTHER_PAGES: Page[] = [
  [/吃过的人|评价|口碑/, 'ReviewWall', '听听吃过的人怎么说。'],
  [/抖音.?券|团购券/, 'DouyinRedeem', '把券码贴进来就行。'],
  [/大家在写|^(打开|去|逛逛?)广场/, 'WritingSquare', '看看大家在写什么。'],
]

/** The home chat can't open these; the face screen and the butler can. Each has the name that asks for it. */
const OWN_PAGES: OwnPage[] = [
  [/管家/, 'DoujuanButler', '豆卷管家'],
  [/本事|技能|教你/, 'DoujuanSkills', '豆卷的本事'],
  [/版本史|[改换变]回(来|去|原)|恢复(原|默认|成?以前)|还原/, 'DoujuanVersions', '版本史'],
  [
    /改.{0,4}豆卷|改改你|改造你|[换改].{0,3}(颜色|背景|皮肤|主题|外观|界面|样子)|(颜色|背景|皮肤|界面).{0,3}[换改]|(深色|夜间)模式/,
    'DoujuanRewrite',
    '改我的豆卷',
  ],
  [/(打开|看看?).{0,2}闹钟|闹钟(页|设置)/, 'DoujuanAlarm', '豆卷闹钟'],
  [/(打开|看看?).{0,2}陪练|看详细/, 'DoujuanSlim', '陪练'],
  [/早安|早报/, 'DoujuanMorning', '早安页'],
  [/我的主页/, 'WritingMe', '我的主页'],
]

/** Who only asks the way is offered the page, not taken there. */
const ASKS_THE_WAY = /在哪|哪[里儿]?(看|找)/

/** The face screen opens and takes the words as the user's own. */
const onFace = ({ world }: Asked, line: string, words: string): Answer =>
  say('page', [line], { nav: { route: 'DoujuanFace', params: { say: words, at: world.now() } } })

const offer = (asked: Asked, [, route, , params]: Page) =>
  say('page', ['从这儿进。'], { actions: [action(asked, 'navigation.open', { route, params })] })

/** A new screen would cover the numbers that someone in danger has to read. */
function lead(asked: Asked, page: Page): Answer {
  const [, route, line, params] = page
  return asked.mayBeInDanger ? offer(asked, page) : say('page', [line], { nav: params ? { route, params } : route })
}

const openOwn =
  ([words, route, name]: OwnPage): Intent =>
  (asked) => {
    const passedOn = `带我去「${name}」`
    const isPassedOn = asked.text.endsWith(passedOn)
    if (!isPassedOn && !words.test(asked.text)) return null
    // Right after the face screen was left, the last screen told is still that one.
    const knowsScreen = !screenSettled(asked.world)
    const canOpen =
      isPassedOn || (knowsScreen && /^(Doujuan(Face|Butler|Morning)|Writing)/.test(lastScreen(asked.world)))
    return canOpen ? say('page', ['到啦。'], { nav: route }) : onFace(asked, '跟我来。', `豆卷，${passedOn}`)
  }

const MENU_WORDS = /菜单|菜谱|[点订]餐|[点订]菜|点单|\b(menu|order|food|eat|hungry)\b/i

/** Finds 菜单 anywhere in a sentence, so it comes after the intents that want more exact words. */
export const openMenu = when(
  MENU_WORDS,
  (asked) => !negatedIn(asked.text, MENU_WORDS) && lead(asked, [MENU_WORDS, 'Menu', '菜单给你翻开了。']),
)

const register: Intent = ({ member }) =>
  member ? say('page', ['你已经是会员啦。']) : say('page', ['留个手机号就行。'], { nav: 'Register' })

export const PAGES: Intent[] = [
  ...OWN_PAGES.map(openOwn),
  noOrder,
  ...OFFERED_PAGES.map((page) =>
    when(page[0], (asked) => (ASKS_THE_WAY.test(asked.text) ? offer(asked, page) : lead(asked, page))),
  ),
  ...OTHER_PAGES.map((page) => when(page[0], (asked) => lead(asked, page))),
  when(/登录|注册|办.?会员/, register),
]

// What only the face screen does. It takes these sentences without the server, so they never come back from there.

/** 以后我说开饭，你就打开菜单 opens nothing now: a lesson goes before the intents that would obey its words. */
export const lesson = when(/^以后我说.{1,14}你就/, (asked) => onFace(asked, '这个得当面学。', asked.text))

export const FACE_ONLY: Intent[] = [
  when(/^再?(给我|你)?(跳一?[个支段]|来段)舞/, (asked) => onFace(asked, '这儿太挤，换个地方跳。', '跳个舞')),
]

/** What the face screen is told, so that it keeps quiet or comes back. */
const ON_FACE: Record<Exclude<QuietWish, 'aloud'>, [line: string, words: string]> = {
  silent: ['嘘，听见啦。', '你打字给我看'],
  quiet: ['嘘，听见啦。', '豆卷安静点'],
  away: ['好，当面跟你说一声。', '最近别找我'],
  back: ['快让我看看你。', '我回来了'],
}

export const keepQuiet = (asked: Asked, wish: QuietWish): Answer =>
  wish === 'aloud' ? say('talk', ['好，陪你说话。']) : onFace(asked, ...ON_FACE[wish])
