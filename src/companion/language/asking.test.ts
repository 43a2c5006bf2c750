import { expect, test } from 'vitest'
import { askedIn, isQuestion, spokenClauses } from './asking'

test.each([
  ['来碗羊汤，我妈住院了，大车能停门口不', ['来碗羊汤', '大车能停门口不']],
  ['早饭吃得晚 晚上给我换成沙拉', ['晚上给我换成沙拉']],
  ['我今天七点起床，两点提醒我开会', ['两点提醒我开会']],
  ['手把肉两份 教练说我还能长', ['手把肉两份']],
  ['念叨一路了，谢谢你提醒我，什么都行', []],
  ['把灯关了，往后说话大点声', ['把灯关了', '往后说话大点声']],
  ['一百五十五斤了，别问我是谁', []],
])('%s asks for %j', (text, asked) => expect(askedIn(text)).toEqual(asked))

test.each([
  ['下雪了没', true],
  ['莜面咋蒸才不粘', true],
  ['你们几点关门', true],
  ['好不好', false],
  ['谁也别说', false],
  ['高考没考上', false],
  ['三千块还没还', false],
  ['爱咋咋地', false],
  ['有啥吃啥', false],
  ['外卖还没到呢', true],
  ['怀孕还没到三个月', false],
])('%s is a question: %s', (clause, asks) => expect(isQuestion(clause)).toBe(asks))

test.each([
  ['这碗打碎了给我来份薯条', ['这碗打碎了', '给我来份薯条']],
  ['冰奶茶少糖我没去补课', ['冰奶茶少糖', '我没去补课']],
  ['半小时后叫我我在仓库睡觉呢', ['半小时后叫我', '我在仓库睡觉呢']],
  ['手把肉给我来一份', ['手把肉给我来一份']],
  ['别给我上羊肉串', ['别给我上羊肉串']],
  ['记一下我对花生过敏', ['记一下我对花生过敏']],
])('%s has the clauses %j', (text, clauses) => expect(spokenClauses(text)).toEqual(clauses))
