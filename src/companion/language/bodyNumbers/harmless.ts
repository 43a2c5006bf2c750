import { CLAUSE_MARKS } from '../clauses'
import { anyOf } from '../patterns'
import { AMOUNT, everywhere, MEASURE_WORDS, NUMERAL, WEIGHT_UNITS } from './numberWords'

// Numbers that are set aside before a text is searched for body numbers: ten 斤 of rice is not a weigh-in,
// and the 一 of 称一下 is not a number at all.

const GOODS = [
  '大米|小米|糯米|炒米|面粉|面条|挂面|食用油|花生油|油|狗粮|猫粮|粮食',
  '苹果|水果|橙子|梨|香蕉|葡萄|西瓜|红枣|大枣|核桃|坚果|零食|土豆|白菜|蔬菜',
  '[牛羊猪鸡]肉|[牛羊][排腿]|全?羊|手[把抓]肉|羊蝎子|牛骨髓|鸡蛋|牛奶|奶豆腐|奶粉|白糖|红糖|食盐',
  '饮用水|矿泉水|饮料|啤酒|白酒|茶叶|咖啡豆',
  '充电线|数据线|网线|电线|绳子|水管|窗帘|桌布|地毯|洗衣液|洗衣粉|卫生纸|纸巾|木板|钢管|快递箱|纸箱',
].join('|')
/** How goods may be prepared: 炭烤羊排, 风干牛肉. */
const PREPARED = '[炭烤清炖红烧风干卤酱新鲜生熟]{0,3}'

/** Asked of the text behind a number: 两斤羊肉 is bought or eaten, and nobody's own weight. */
export const STARTS_WITH_GOODS = anyOf(`^${PREPARED}(?:${GOODS})`)
/** 来, 点, 要 or 买 before a quantity orders it; the 来 of 原来 and the 点 of 有点 do not. */
const ORDER_VERB = /(?:(?<![原本后下起出回])来|(?<!有)点|[要加买])[个只]?$/
const SHOPPING_WORD = /[买购搜囤]|下单|京东|淘宝|拼多多|天猫|订[一两几个些]/
/** Beside these words even a bought quantity is suspect. 〔体重〕 is none: masking twice must leave 来两斤羊肉 whole. */
const SHOPPING_FOR_THE_BODY =
  /(?<!〔)(?:体重|身高|体脂)|腰围|[胖瘦穿鞋]|减肥|长肉|掉秤|称了|上秤|尺码|衣服|裤子|外套|身材|个子/
const ABOUT_ONESELF = /(?<![帮给替])我|[俺是有才都了]|本人|自己/
/** Nobody weighs 两斤, so it is an order (再加一斤), unless somebody gained or lost it (吃羊肉长了两斤). */
const A_PORTION = anyOf(`^[半一二两三四五六七八九\\d]\\s*(?:${WEIGHT_UNITS})`)
const GAINED = /[长涨增掉降甩轻重减]|[多少]了/

const QUANTITY = `(?:${AMOUNT}|半)(?:${WEIGHT_UNITS}|米)(?:半|[\\d一二三四五六七八九]两)?[装长宽]?的?`

/** A lone numeral in an everyday word, as 二甲双胍, a limit (1米2以下免票), or what counts days and things. 三个点 are per cent. */
const EVERYDAY = [
  String.raw`(?<!${NUMERAL}|[米尺])(?<!(?:\d|${NUMERAL})[点.．])(?:`,
  String.raw`一(?!${NUMERAL}|点(?:\d|${NUMERAL})|[斤公厘米尺%％kc]|[大千]?[克卡]|个)|`,
  String.raw`二(?=甲双胍|维码|[胡手])|[\d一两]米\d{0,2}(?=以[上下内]|[远宽深])|`,
  `[一两三四五六七八九](?=[天周次倍]|(?!个点)${MEASURE_WORDS}))`,
].join('')

const MARK = '⟦货⟧'
// A mark that the user typed is set aside too, so that `restore` puts each number back in its own place.
const CANDIDATE = everywhere(`${MARK}|${EVERYDAY}|(${QUANTITY})`)

const CLAUSE = everywhere(`[^${CLAUSE_MARKS}]+`)

/** `rest` has a mark in place of each harmless number; `restore` puts them back into what became of it. */
export function setAsideHarmless(text: string): { rest: string; restore(changed: string): string } {
  const shops = SHOPPING_WORD.test(text)
  const aside: string[] = []
  const rest = text.replace(CLAUSE, (clause) => {
    const forTheBody = SHOPPING_FOR_THE_BODY.test(clause)
    return clause.replace(CANDIDATE, (words: string, quantity: string | undefined, at: number) => {
      const before = clause.slice(Math.max(0, at - 4), at)
      const end = at + words.length
      const isPortion = quantity && A_PORTION.test(quantity)
      const isHarmless =
        !quantity ||
        (isPortion && (ORDER_VERB.test(before) || !(forTheBody || GAINED.test(before)))) ||
        (STARTS_WITH_GOODS.test(clause.slice(end, end + 6)) &&
          (isPortion || (!forTheBody && (ORDER_VERB.test(before) || (shops && !ABOUT_ONESELF.test(before))))))
      if (!isHarmless) return words
      aside.push(words)
      return MARK
    })
  })

  function restore(changed: string): string {
    let next = 0
    return changed.replaceAll(MARK, () => aside[next++] ?? MARK)
  }
  return { rest, restore }
}
