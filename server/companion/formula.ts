import { cnCount } from '@/companion/language/numerals'
import { RELATIVE } from '@/companion/language/relatives'
import type { DineMode } from '@/constants/dineMode'
import type { Dish } from '../seed/menu'

// Rewrites what a guest says of the basket as a formula: one sign for each dish, amount and verb, and nothing for
// fillers. 麻烦来两份手把肉 becomes +②手. A word without a sign stays, and shows that the clause wasn't understood.
//
//   +  add           =  exactly so much     %  each, all      °  a taste
//   &  add more      ~  instead             ^  all others     $  tell the sum
//   -  take out      _  no longer wanted    \  all but        •  what was spoken of last
//   @  for each person                      #  only               /  somebody else
//
// Each dish, amount and way of dining has a letter from the range that no language uses.

/** Patterns of these letters. */
export const DISH = '[\ue000-\ue1ff]'
export const AMOUNT = '[\ue200-\ue5ff]'
export const MODE = '[\ue600-\ue603]'
const letter = (pattern: string, index: number) => String.fromCharCode(pattern.charCodeAt(1) + index)
const indexOf = (pattern: string, sign: string) => sign.charCodeAt(0) - pattern.charCodeAt(1)

const DIGIT = '一二两俩三四五六七八九'
export const COUNT = `(?:(?<!\\d)\\d{1,2}(?!\\d)|[${DIGIT}]?十[${DIGIT}]?|[${DIGIT}])`
/** Each can be a piece of a portion; the others all mean a portion. */
const PIECES = ['串', '根', '斤']
/** 一半 is of what is in the basket. */
export const HALF = '半'
export const MEASURE = `[大中小]?(?:[份个杯碗张瓶盘块锅只套条包袋听罐壶盒扎笼碟盆缸${PIECES.join('')}](?!子))`

/** 两份 or 份, as it is said. */
export const PORTIONS = `${COUNT}?${MEASURE}`

const PART = '(?:辣椒?|香菜|[大洋]?葱花?|[盐姜蒜醋糖油酱]|孜然|芝士|番茄酱?|黄瓜|冰(?!牛?奶))'
/** How someone wants it cooked. 哪些菜不辣 asks for dishes instead. */
const TASTES = [
  // Whatever is put in is no dish. 别放在门口 and 不放心 put nothing in.
  `(?:不要|不用|别|少|多|不(?=[放加]))[太多放加要给]*一?点?(?:${PART}(?:[和跟、]${PART})*|(?<=放)(?![在到门心着]|${COUNT})[^的]{1,3})`,
  `${PART}[都就也]?(?:不要|[别不][放加]|去掉)`,
  '[冰凉](?=奶茶)|(?:不要|别)太[咸淡甜辣油腻烫老硬]|[微中特]辣|[瘦肥嫩老脆辣咸淡甜热烫](?:一?点儿?|乎乎?)的|放?[软硬熟烂嫩老脆辣咸淡甜烫凉]一?点儿?(?=就|$)',
].join('|')
export const TASTE = new RegExp(TASTES)
const COOKS = '(?:[切炸烤炖煮烙蒸焖煎装盛撒搁]|放(?![学假心牛羊])|加(?![班油]))'
const MANNER = '(?:[多少别不软硬脆烂老嫩焦热开]|单独|分开)'
/** 拿个空碗 orders no dish. */
export const TABLEWARE = '筷子|勺子|叉子|吸管|[空小]碗|餐具|纸巾'
/** What the kitchen is to do, among words that are not understood: 醋多搁点, 酱单独放, 叉子也给拿三把, 挑肥的. */
export const FOR_KITCHEN = new RegExp(
  `${MANNER}.{0,3}${COOKS}|${COOKS}.{0,3}${MANNER}|[多少]给|(?<!我)拿(?=[个把双张副两三])|卧个|轻点|(?:给|拿|放|要|多).{0,4}(?:${TABLEWARE})|[要挑][肥瘦嫩热烫冰凉脆软硬咸淡甜辣]的`,
)

const PLACE = '(?:我们?)?(?:家里?|公司|单位|办公室|学校|宿舍|酒店|楼下|门口|这[儿里]?)'

/** Where to eat, the words for it, and what the companion says to it. */
const MODES: [mode: DineMode, words: string, line: string][] = [
  [
    'dine_in',
    '(?:不用?|不要|别)(?:打包|外卖|带走|外带|送了)|(?:打包|外卖)不[要用]|[在坐]?(?:你们)?(?:店里?|这[儿里]?)(?:吃(?:完再走)?|用餐)|过[来去]吃|堂食',
    '好，店里吃，热乎。',
  ],
  [
    'takeout',
    `打个?包(?:[带拿]?(?:走|回${PLACE}))?|(?:[等待一]会儿?)?(?:装(?:起来|[盒好]))?我?带走吃?|[带拿]回去吃?|我(?:自己)?拿走|外带|带[到回去上](?:路上|车上?|${PLACE})去?吃?|路上吃|(?:到店)?自取|(?:[等一]?[会下]儿?)?我?(?:自己|[过下]?[去来])+[拿取]`,
    '好，给你打包。',
  ],
  [
    'delivery',
    `(?:[点叫送]个?)?外[卖送](?:送?到|送)?${PLACE}?|送上门|配送|送(?:[过上下]?来|过去|上楼)(?![的了晚])`,
    '那就送过去，地址在下单时填。',
  ],
  [
    'shipping',
    `次日达|(?:邮?寄|快递)[到给回][^了吗多几]{1,5}$|寄(?=${COUNT})|(?:走|发)快递|(?:顺丰|快递)?邮?寄(?:走|出去)?$`,
    '能寄的都是真空包装，第二天到。',
  ],
]

const SOME = '(?:点儿?|些)?'
/** These add only before an amount: 盛碗羊肉汤, 开瓶啤酒. */
const KITCHEN = '整烤盛煮炖炸煎炒蒸拌打称续买开端倒装留熬烙热温捎走得'
const COOK = `安排|(?:准?备|(?<=[帮给替]我们?)做)(?=${COUNT}${MEASURE})|(?:[${KITCHEN}]上?|(?<![我己])带)(?=${COUNT}?${MEASURE}|[点俩仨])|下(?=${COUNT}[份碗])|(?<=^我?)[吃喝](?!.*[了过完]|${COUNT}|${MEASURE})`
const ADD = `(?:[想要就][吃喝买]|想?(?:来|要(?!不|是)|点[餐菜]?(?!半|钟)|外?加|(?<![得桌])上(?![次回周个面班海午网])|${COOK}|[配搭添拿弄搞订]|尝尝?))${SOME}(?![了过完的])`

/** Finds how many eat: 我们四个人. */
export const PEOPLE = new RegExp(
  `(?<=[我你他她咱们])[俩仨]|${COUNT}(?=[个口位](?:人|小?朋友|孩子)|口)|(?<=[一总]共)${COUNT}(?=个$)`,
)

/** The words for the bill. 结算, 支付 and 账单 may be of anything, unless they are all that is said. */
export const BILL =
  '[买埋](?:个|一?下)?单|结(?:个|一?下)?[账帐]|[账帐]结一?下?|付(?:一?下)?[钱款]|(?<=^(?:[帮给]我)?)(?:结算|支付|[账帐]单)(?=一?下?[吧啊呀]?$)'

/** 两块馅饼 are two. */
const PRICE = `(?:[\\d${DIGIT}十百]{2,}块钱?|[\\d${DIGIT}十百]+(?:块钱|元))`

const SOMEBODY = `(?:[老小]?(?:${RELATIVE})|老[婆师]|[老大]人|[小女男]?朋友|同[事学]|闺蜜|室友|[他她]们?)`
const OTHERS = '别的|其[他它余]的?|剩下的?'

/** At one place the first that fits counts. */
const WORDS: [sign: string, words: string][] = [
  // 馅饼十六块 tells a price, and 来份十六块的馅饼 a dish by it.
  ['价', `${PRICE}$`],
  ['', `\\d{2,3}的|${PRICE}的?|(?<=[袋包份盒])半斤装?的|[好行](?:吗|不[好行]|不$)|可以吗`],
  ['整', '整[块个只](?=的)'],
  // 厨房热得像蒸笼, 家里就一个炒锅
  ['锅', '[蒸炒煮炖煎烤](?:笼|锅|盘)(?=$|[里上都])'],
  ['对吧', '对不对'],
  // 一份我和同桌的
  ['', '我[和跟].{1,4}的$'],
  ['@', '每个?人[都各]?|一人|人手'],
  [
    '',
    `(?<=[我你他她咱们哥姐娘爷])[俩仨]|(?:${COUNT}|仨)[个口位]?(?:[大老客]?人|[小女男]孩|${SOMEBODY}|师傅|徒弟|司机|工友|学生)|(?<=[来要点])个(?=${COUNT})|${COUNT}${MEASURE}给[我你他她](?![送来拿端打做上带装])`,
  ],
  ['$', `(?:确认|确定|直接|可以|[帮给]我)?下单(?!了)|提交订单|就这[些俩仨几]|${BILL}`],
  ['%-', '清(?:空|掉|一下|了(?=吧?$))'],
  ['\\', '除了?'],
  ['^-', `不[要用](?:${OTHERS})|(?:${OTHERS})都?不用`],
  ['^', OTHERS],
  ['=•', `(?:就?[要来点选]|就)(?:它|[这那]${COUNT}?[个份样])了?`],
  ['•', '一样的'],
  ['#', `(?<!菜)[只光单][要留来点](?![了过]|${COUNT})`],
  [
    '=',
    `(?<!菜)[只光单][要留来点](?![了过])|留[下着]?|一共要?|[加减改增降少凑]+到|[加减凑]成|得了|就够|够了|^我?就[来要点]|就(?:[行好]了?|可以)`,
  ],
  ['-', `少(?:[来要拿点])?(?=${COUNT})|减[掉少去]?|退(?=${COUNT})`],
  [
    '~',
    `太[多少]|[多少]了(?!${COUNT}|${MEASURE})|看错了?|(?:不对|[说讲听点弄搞][错多少快串]了?)(?:(?:应该)?是(?!不))?|[改变]成?|换成?(?!${COUNT}${MEASURE}$)|^[哦呃啊噢哎诶嗯]?不+是?$|还是[吃喝]?|^(?:应该|其实)?是(?!不)|说的?是|要的是|(?<=^我)说(?=${COUNT}${MEASURE})`,
  ],
  ['~_', '算了'],
  ['', '要不(?!要)'],
  // In 手把肉不要了吃不完 nothing is left out of the dish, as in 焖面不要豆角.
  ['-;', '不要了'],
  ['-', `不要|(?<=[那这]个|它)(?:取消|删[除掉]?了?)|(?<=[全都])退$|[去拿退撤划]掉|拿走|拿出来|作废`],
  ['_', `不用了|取消掉?|删[除掉]?|[去退划撤拿]了|(?:别|不用?|不想)再?(?:给我)?[来上加点要吃喝做](?=.{0,12}了)`],
  [
    '&',
    `(?:再|还要?|(?<!不)[在多]|也)(?:[给帮]我)?${ADD}|再(?=${COUNT}${MEASURE})|[加添]${SOME}(?=${COUNT}|${MEASURE})`,
  ],
  ['+', ADD],
  // 奖励自己一杯
  ['+', `(?:奖励|犒[劳赏])(?:[我他她]|自己|${SOMEBODY}){0,3}(?=${COUNT}?${MEASURE})`],
  ['%', '(?:[两俩三仨]个?)?都(?=[来要点上不])|全部?|(?:什么|啥)都(?=不)|[各都]|统统|[每两三几]样|所有'],
  [',', '[和跟、]|以及|还有'],
  // 我老婆要莜面 is a wish, but 我老婆帮我下单 and 我老公清空了 are none, and 我老婆想吃莜面 only names a dish.
  ['/', `${SOMEBODY}(?:想[吃喝要])?|(?<=[他她们]|${RELATIVE})说(?=[他她]?[再也还]?[来要](?:${COUNT}|${MEASURE}))`],
  [
    '',
    `[你您]好|哈喽|打扰|请问?|麻烦|谢|多谢|不好意思|辛苦|劳驾|拜托|小?豆卷|老板|服务员|(?<!不)[好行]|[嗯哎唉诶欸呃额哇哦噢啊嘿嗨喂]|对了|(?:没?有|可以|不.)的话|没有(?=就)|有(?=我?就|${COUNT}${MEASURE})|其实|一下[子儿]?|下(?=吧?$)|同样|跟?一样|重[新来]|照原样|必须|赶[紧快]|快点|刚才?(?:[点要说加](?!错)|(?!又?来))|直接|一起|趁热|端[上过]来|算我请?的?|里[头面边](?=${COUNT}${MEASURE})|前面(?:[点要说加](?!错))?|先?这样|其中|试试|个菜|` +
      `带(?=.{1,4}的)|现在|今天|先|[那这][个份些种回次儿里]?|然后|另外|顺便|[也又就再还想]|篮子里?|购物车里?|东西|` +
      '自己|[我你您咱它们帮给把将吧呗啊呀哦噢啦哈嘛了的]',
  ],
]

/** 能来一份吗 is a polite wish, while 能喝奶茶吗 asks. */
const POLITE = /(?:能不能|可不可以|可以|能)((?:[给帮]我们?|再|先)*[来加换送打把].*?)[吗不]?$/

/** 最有名 in 来份你们最有名的手把肉. */
const PRAISE = new RegExp(`(?<=[+&]${AMOUNT})[^不没几多怎什啥哪吗\\P{L}]{1,8}(?=${DISH})`, 'gu')
/** 来一碗出出汗, and 一碗羊汤暖暖身子 */
const PURPOSE = new RegExp(`(?<=${DISH}|${AMOUNT})([^妈爸爷奶哥弟姐妹宝\\P{L}])\\1\\p{L}{0,2}$`, 'u')
/** 要冰的, and 牛奶要冰的 */
const VARIANT = new RegExp(`^(${DISH}?)\\+?(${DISH})$`)
/** 一份焖面不要豆角 */
const WITHOUT = new RegExp(`(?<=${DISH}|${AMOUNT})-(?=\\p{L})`, 'gu')
/** 不要清空 takes nothing out. */
const NOT_THAT = new RegExp(`(?<!${DISH}%*)-(?:\\$|(?=[-+&%]))`, 'g')
/** 手把肉配沙拉，各一份, but not 不要羊肉串要牛肉串 */
const BESIDE = new RegExp(`(?<=(?<!-)${DISH})\\+(?=${DISH})`, 'g')
/** 两手把肉 */
const BARE_COUNT = new RegExp(`${COUNT}(?=${DISH})|(?<=${DISH})\\d+$`, 'g')

export interface Amount {
  count: number
  /** 串 and its like, where pieces of a portion were counted. */
  measure?: string
}

export const countOf = (said: string) => cnCount(said.replace('俩', '两').replace('仨', '三'))

export function modeOf(sign: string) {
  const [mode = 'dine_in', , line = ''] = MODES[indexOf(MODE, sign)] ?? []
  return { mode, line }
}

/** 羊排, of 羊排（大份） */
export const plainName = ({ name }: Pick<Dish, 'name'>) => name.replace(/（.*）$/, '')
const namesOf = (dish: Dish) => [plainName(dish), ...dish.aliases]
export const isCalled = (dish: Dish, word: string) => namesOf(dish).some((name) => name.endsWith(word))

interface Name {
  word: string
  dish: Dish
  /** Only behind an amount. */
  isCounted?: boolean
}

/** Words that name a dish only after it was spoken of. */
export const KINDS = ['汤', '面', '饭', '堡', '酒']
const kindsOf = (dish: Dish) => KINDS.filter((word) => isCalled(dish, word)).map((word) => ({ word, dish }))
/** There is only one 汤, so 来碗汤 names it. 汤洒了 doesn't. */
const onlyOnes = (dishes: Dish[]) =>
  dishes
    .flatMap(kindsOf)
    .filter(({ word, dish }) => !dishes.some((other) => other !== dish && isCalled(other, word)))
    .map((name) => ({ ...name, isCounted: true }))
/** 热的 and 冰的, where 冰奶 was spoken of; 牛肉的 and 羊肉的, where 羊肉串 was. */
const variantsOf = (known: Dish, dishes: Dish[]) =>
  dishes.flatMap((dish) =>
    namesOf(dish).flatMap((name) =>
      [1, 2]
        .filter((shared) => name.length >= 2 * shared && isCalled(known, name.slice(-shared)))
        .map((shared) => ({ word: `${name.slice(0, -shared)}的`, dish })),
    ),
  )

/** Rewrites clauses, and tells what the letters of dishes and amounts stand for. `known` were spoken of before. */
export function formulas(dishes: Dish[], known: Dish[] = []) {
  const all: Name[] = dishes.flatMap((dish) => namesOf(dish).map((word) => ({ word, dish })))
  all.push(...onlyOnes(dishes), ...known.flatMap((dish) => [...kindsOf(dish), ...variantsOf(dish, dishes)]))
  // Of several dishes that a word may mean, the one spoken of last counts.
  const names = [...new Map(all.map((name) => [name.word, name])).values()]
  names.sort((one, other) => other.word.length - one.word.length)
  const nameWords = names.map(({ word, isCounted }) => {
    if (word.length > 1) return [...word].join('的?')
    // 酒店 is no 酒.
    const alone = `${word}(?![店馆精试门])`
    if (isCounted) return `(?<=${PORTIONS})${alone}|${word}(?=也[来要]${PORTIONS})`
    return `(?<=^|[${DIGIT}半份个碗杯瓶张块把的那吃喝点和跟加来要有换留、])${alone}`
  })
  const signOf = (said: string | Dish) =>
    letter(
      DISH,
      names.findIndex(({ word, dish }) => word === said || dish === said),
    )

  const amounts: Amount[] = []
  function amountSign(said: string): string {
    const number = countOf(said.replace('双', '两').replace(/[^\d十半一二两俩仨三四五六七八九]/g, '') || '一')
    const count = said.endsWith('打') ? 12 * number : number
    return letter(
      AMOUNT,
      amounts.push({ count, measure: [...PIECES, '个', HALF].find((piece) => said.endsWith(piece)) }) - 1,
    )
  }

  const rules: [sign: string | ((said: string) => string), words: string][] = [
    ['°', TASTES],
    // 你们给我一份羊排太咸了 tells.
    ['+', `(?<![们刚才])给(?:[我他她]们?)?(?=${PORTIONS}的?(?:${nameWords.join('|')})|${nameWords.join('|')})`],
    ['', `^那?就(?=${nameWords.join('|')})`],
    // 我羊肉饭，她的是沙拉
    ['+', `^(?:我|我?${SOMEBODY})(?:的是|也)?(?=(?:${nameWords.join('|')})$)`],
    // 菠萝的饼 is a 菠萝饼.
    [(said) => signOf(said.replace(/的(?!$)/g, '')), nameWords.join('|')],
    ['°', dishes.flatMap(({ options = [] }) => options.flatMap(({ choices }) => choices)).join('|')],
    ['°', `(?:冰镇?|[热凉]|常温)的|[大中小]份(?=${COUNT}|的?$)|(?<=要)[大中小][杯碗](?=的?$)`],
    ...MODES.map(([, words], index): [string, string] => [letter(MODE, index), words]),
    ...WORDS,
    [
      amountSign,
      `(?:${COUNT}|双)${MEASURE}|[俩仨]|一半|半斤|[半${DIGIT}]打|(?<=[来要点加上换配搭添拿弄搞订排开带吃喝${KITCHEN}]|给[我他她]?)${MEASURE}|(?<=[吃喝来])口(?![味渴感])`,
    ],
  ]
  const dish = `(?:${PORTIONS})?的?(?:${nameWords.join('|')})`
  const anyWord = new RegExp(rules.map(([, words]) => `(${words})`).join('|'), 'g')
  return {
    /** Finds a dish, with the amount before it, in words that are not rewritten yet. */
    dish,
    rewrite: (clause: string) =>
      clause
        .replace(/[^\p{L}\p{N}、]/gu, '')
        .replace(POLITE, '$1')
        .replace(/(?<!原)味的|的那[个种]|那[个种](?=[堡饼串汤面饭])/g, '的')
        .replace(/[x×](?=\d)/gi, '')
        .replace(/用(.{1,9})换掉(.+)/, '$2换成$1')
        .replace(/([送寄])(.{1,20})(过来|到)/, '来$2$1$3')
        .replace(anyWord, (said, ...groups) => {
          const sign = rules[groups.indexOf(said)]?.[0] ?? said
          return typeof sign === 'string' ? sign : sign(said)
        })
        .replace(WITHOUT, '°')
        .replace(NOT_THAT, '不要')
        .replace(BARE_COUNT, amountSign)
        .replace(PRAISE, '')
        .replace(PURPOSE, '')
        .replace(VARIANT, (found, dish, sign) => {
          const [old, fresh] = [dish, sign].map((one) => names[indexOf(DISH, one)])
          if (!fresh?.word.endsWith('的')) return found
          // 啤酒要冰的 asks for no cold milk.
          return old && !variantsOf(old.dish, [fresh.dish]).length ? `${dish}°` : `${dish}~${sign}`
        })
        .replace(BESIDE, ','),
    nameOf: (sign: string) => names[indexOf(DISH, sign)],
    signOf,
    amountOf: (sign: string) => amounts[indexOf(AMOUNT, sign)],
  }
}
