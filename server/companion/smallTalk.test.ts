import { expect, test } from 'vitest'
import { createApp } from '../app'
import type { CartLine } from '../ordering/carts'

const REMARKS =
  `晚上好 在不在 我又来了 外面下雪了 饿死了 刚下班 我到楼下了 今天好冷 我赶时间 七点半的电影 六点的火车 四点还有个会
  半小时后开会 昨晚没睡好 上次味道不错 今天我生日 明天要出差 后天考试 周末还要加班 明早还要上班 孩子五点放学 朋友四点到
  我妈六点到 排了十分钟队 我们三个人 看了菜单 早上没吃 晚上有饭局 麻烦快点 谢谢`.split(/\s+/)

const WISHES: [said: string, done: string][] = [
  ['来两份手把肉', 'shouba 2'],
  ['要一碗奶茶，一份薯条', 'milk_tea 1 fries_wuchuan 1'],
  ['给我一份羊排打包', 'lamb_rib 1 takeout'],
  ['来瓶沙棘汁，我十分钟后到', 'shaji 1'],
  ['明早七点叫我', '07:00'],
  ['明天早上六点半叫我起床', '06:30'],
  ['晚上十一点提醒我睡觉', '23:00'],
]

/** In Berlin; in Beijing it is 05:30 on Thursday. */
const ABROAD = { now: '2031-03-05T22:30:00+01:00' }

const TOLD: [said: string, reply: RegExp][] = [
  ['请问几点了？', /^现在 22:30。$/],
  ['上海这会儿几点', /^北京时间 05:30。$/],
  ['里斯本现在几点', /手机上的钟：22:30/],
  ['今儿礼拜几', /3月5日星期三/],
  ['后天是几号呀', /3月7日星期五/],
  ['现在有时间吗', /答不上来/],
  ['你们几点关门', /店里/],
  ['你是机器人吧', /程序/],
  ['你还会些啥', /照着卡片/],
  ['你会修水管吗', /照着卡片/],
  ['来份薯条，你多大了', /放篮子里.*岁数/],
  ['你多大了，帮我订张机票', /岁数.*「帮我订张机票」/],
  // Whoever only tells something is listened to, and nobody else.
  ['我今天升职啦', /听着/],
  ['这汤都凉了，气死我了', /店里的人/],
  ['等了半个钟头，菜还没上', /店里的人/],
  ['三样都不要了，郁闷', /^(?!.*听着)/],
  ['我闺女让我七点喊她，压力好大', /^(?!.*听着)/],
]

test('it answers what is said to it, by the clock of the phone', async () => {
  const { app } = await createApp()
  for (const [text, reply] of TOLD) {
    const payload = { sessionId: text, text, context: ABROAD }
    const answer = (await app.inject({ method: 'POST', url: '/api/chat', payload })).json()
    expect.soft(answer.reply, text).toMatch(reply)
  }
  await app.close()
})

test('whoever wants one more joke hears another, and so does who is not understood', async () => {
  const { app } = await createApp()
  for (const text of ['讲个笑话吧', '量子力学']) {
    const told = new Set<string>()
    for (let turn = 0; turn < 4; turn++) {
      const payload = { sessionId: text, text }
      told.add((await app.inject({ method: 'POST', url: '/api/chat', payload })).json().reply)
    }
    expect(told.size).toBe(4)
  }
  await app.close()
})

test('small talk beside an order or an alarm changes nothing about it', async () => {
  const { app } = await createApp()
  const wrong: string[] = []
  for (const [said, done] of WISHES) {
    for (const [at, remark] of REMARKS.entries()) {
      const text = `${remark}，${said}，${REMARKS.at(at - 1)}`
      const payload = { sessionId: text, text, context: { now: '2031-03-05T15:00:00+08:00' } }
      const {
        cart,
        actions = [],
        fulfillment_mode = '',
      } = (await app.inject({ method: 'POST', url: '/api/chat', payload })).json()
      const dishes = cart.map(({ id, qty }: CartLine) => `${id} ${qty}`)
      const alarms = actions.map(({ payload }: { payload: { args?: { time?: string } } }) => payload.args?.time)
      const is = [...dishes, fulfillment_mode, ...alarms].filter(Boolean).join(' ')
      if (is !== done) wrong.push(`${text}: ${is}`)
    }
  }
  await app.close()
  expect(wrong).toEqual([])
}, 60_000)
