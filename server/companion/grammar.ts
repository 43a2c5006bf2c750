import { AMOUNT as A, DISH as D } from './formula'

// The grammar of formulas. What a guest wishes comes in any order: 薯条两份, 两份薯条, 薯条和沙拉都来一份. Here it becomes a
// verb, and behind it its dishes, each with its amount.

/** • is the dish that was spoken of last, and * all of them; before a minus, all in the basket. */
const ANY = D.replace(']', '•*]')
/** Dishes, each with its amount before it. A semicolon ends a clause, a bar all that was wished before it. */
const LIST = `(?:${A}?${ANY}[,;]*)+`
/** 算了, 算了不喝了 */
export const NEVER_MIND = '~+_+'
/** 来瓶啤酒，哎算了. In 来瓶啤酒，算了，打包 an empty clause follows. */
export const CALLED_OFF = `[-+&=]*(?:${A}?${D}|${A})[,;]*${NEVER_MIND};$`
const NAMELESS = `(?<!${ANY}[-,;]*)`

/** Of several verbs between a dish and its amount, the one that counts. */
const settled = (verbs: string) => (/[~=]/.test(verbs) ? '=' : (verbs.match(/[-+&]/g)?.at(-1) ?? ''))

/** Bring a formula into one order: a verb, and behind it its dishes. The verb # keeps these alone. */
const ORDER: [found: string, order: string | ((...found: string[]) => string)][] = [
  // 沙拉算了, 沙拉还是算了
  [`(?<=(?:^|;)${D})~+_`, '-'],
  [CALLED_OFF, ''],
  // 奶茶不喝了 takes it out. 不喝了 and 取消 alone may be of anything.
  [`_(?=,*${A}?${D})|(?<=${D}%*|%)_`, '-'],
  ['_', ''],
  // 不对，还是
  ['~[~,;]*(?=~)', ''],
  // 还是要吧, 还是留着吧
  ['~[+=]+(?=[,;]*$)', '=•'],
  // 羊肉串，不，牛肉串，还是羊肉串
  [`(~[~+%,;]*)${A}?${D}[,;]+(?=~[~+%,;]*${A}?${D})`, ''],
  // 就这个，来两碗
  [`=•;+(?=[+&]*${A}(?!${ANY}))`, ''],
  // 只要馅饼，别的不要了; 除了薯条都不要了
  [`[=#\\\\],*(${LIST})(?:\\^%*|%+)-`, '#$1'],
  ['\\^%*-', ''],
  // 奶茶换成牛奶，薯条换成沙拉
  [`;(?=${A}?${D}%*~)`, '|'],
  [`((?:${D},*)+)%+~(?=${A}?${D})`, (_, list = '') => (list.match(DISHES)?.[1] ? `-${list};+` : `${list}~`)],
  // 奶茶、薯条，各来一份
  [
    `(?<!${A})((?:${D}[,;]*)+)%+([-+&~=]+)?(${A}?)`,
    (_, list = '', verbs = '', amount = '') => settled(verbs) + list.replace(/[^,;]/g, `${amount}$&`),
  ],
  // 把馅饼加上
  [`(?<!${A})(${D})[+&]{2}(?=[,;]*$)`, '+$1'],
  // 两瓶不要了
  [`(${A})-(?!${A}?${D})`, '-$1'],
  // 薯条改三份沙拉不要了
  [`(?<=${D}[-+&~=]*)${A}(?=${D}%*-)`, '$&;'],
  // 奶茶减掉两杯; 手把肉两份薯条一份; 来手把肉，三份
  [
    `(?<!${A})(?:${D}[-+&~=,;]*${A}=*[,;]*)+(?!${D})`,
    (run = '') =>
      run.replace(
        /([^,;])([-+&~=,;]*)([^,;])(=*)/g,
        (_, dish, verbs, amount, end) => (settled(verbs + end) || '=') + amount + dish,
      ),
  ],
  // 妈妈那份不要了 is of no dish that could be known.
  [`(?<!${D}),%*[-+&]?-(?!${A}?${D})`, ','],
  // 薯条和奶茶不要了
  [`((?:${A}?${D},+)*${A}?${D})%*-(?!${A}?${D})`, '-$1'],
  // 都不要了, 都来一份, 不要了, 再来一份
  [`%([-+&]${A}?|${A})(?!${A}?${D})`, '$1*'],
  [`${A}(?!${ANY})`, '$&•'],
  [`-(?!${A}?${ANY})`, '-•'],
  // 两杯就够了, 还是两份吧, 两份
  [`[+&%]*(${A}${ANY})=+|[~=][~=+%,;]*(${A}•)(?!~)|(?<![-+&=])(${A}•)(?!~)`, '=$1$2$3'],
  // 换成薯条
  [`${NAMELESS}~(?=[~+%,;]*${LIST})`, '•~'],
  // 薯条不要了，就沙拉
  [
    `(-${A}?${ANY}(?:,*${A}?${ANY})*),*;+(?=(${A})?${ANY})`,
    (_, taken = '', amount = '') => `${taken};${amount ? '+' : '='}`,
  ],
  // 薯条，沙拉，再来个奶皮堡
  [`^,*(?:${D}[,;]+)+(?=[+&]${A}?${D})`, '+$&'],
]
const ORDERINGS = ORDER.map(([found, order]) => [new RegExp(found, 'g'), order] as const)
export const inOrder = (formula: string) =>
  ORDERINGS.reduce((now, [found, order]) => now.replace(found, order as string), formula)

/** A verb with its dishes, and what is to take the place of the last of them. */
export const WISH = new RegExp(`([-+&=#]*)[,;]*(${LIST})(?:~[~+&%,;]*(${LIST}))?`, 'g')
export const ITEM = new RegExp(`(${A}?)(${D})`, 'g')
export const DISHES = new RegExp(D, 'g')
const THAT = new RegExp(`(${A}?)([•*])`, 'g')
/** Where nothing was spoken of before, 换成奶茶 only adds tea. */
const NO_OTHER = new RegExp(`${NAMELESS}~`, 'g')

/** What • and * stand for, `at` a place in the `whole` formula. */
type Meant = (found: string, amount: string, which: string, at: number, whole: string) => string

export const ordered = (formula: string, meant: Meant) => inOrder(formula).replace(THAT, meant).replace(NO_OTHER, '+')
