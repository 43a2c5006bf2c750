import type { DineMode } from '@/constants/dineMode'
import { type Cart, type CartLine, clearCart, linesOf, setQty } from '../carts'
import { Refusal } from '../http'
import { orderRecord, placeOrder, priceOf } from '../orders'
import { kitchenOf } from '../routes/menu'
import type { Dish } from '../seed/menu'
import { asksForTuning, rewrite } from '../tuning/tuning'
import type { Member, World } from '../world'
import { MODES, NO_IDEA, PAGES, SMALL_TALK } from './talk'
import { countText, numberOf, readWishes, type Wish } from './wishes'

// What the companion makes of a sentence. It changes the basket at once and says only what it did.

export interface Line {
  text: string
  /** Bridges a wait. */
  filler?: boolean
  /** About something that the phone has yet to do. */
  pending?: boolean
  tools?: string[]
}

export interface Action {
  protocol: 'lanhe.actions.v1'
  action_id: string
  type: string
  payload: object
}

export interface Answer {
  /** The road that the answer took; its presence tells the app the server's generation. */
  path: string
  lines: Line[]
  actions?: Action[]
  nav?: string
  fulfillment_mode?: DineMode
  order?: object
  react?: string
}

/** Who asked what, and with which basket. */
interface Asked {
  world: World
  cart: Cart
  text: string
  member: Member | null
}

const say = (path: string, texts: (string | Line)[], more: Partial<Answer> = {}): Answer => ({
  path,
  lines: texts.map((text) => (typeof text === 'string' ? { text } : text)),
  ...more,
})

const action = (world: World, type: string, payload: object): Action => ({
  protocol: 'lanhe.actions.v1',
  action_id: world.newId('act-'),
  type,
  payload,
})

const yuan = (amount: number) => `${Math.round(amount * 100) / 100} 块`
const totalOf = (lines: CartLine[]) => lines.reduce((sum, line) => sum + (line.price ?? 0) * line.qty, 0)

/** What this guest would pay for the basket as it is. */
function tellTotal({ world, cart, member }: Asked): string {
  const priced = linesOf(world, cart).map((line) => ({ ...line, price: line.price ?? 0 }))
  return `${member ? '会员价' : '现在'}一共 ${yuan(priceOf(world, member, priced, 'dine_in', false).cents / 100)}。`
}

function basketCard({ world, cart }: Asked, type = 'cart.updated'): Action {
  const items = linesOf(world, cart)
  return action(world, type, { items, total: totalOf(items) })
}

const choicesCard = (world: World, title: string, dishes: Dish[], more: object = {}): Action =>
  action(world, 'catalog.show_choices', {
    title,
    items: dishes.map(({ id, name, emoji, price, story, images }) => ({
      id,
      name,
      emoji,
      price,
      description: story,
      image: images?.[0],
    })),
    ...more,
  })

export function answer(asked: Asked): Answer {
  const { world, cart, text } = asked
  const has = (pattern: RegExp) => pattern.test(text)
  if (!text.trim()) return say('unheard', ['没听清，再说一遍？'])

  const wake = wakeUp(asked)
  if (wake) return wake
  if (asksForTuning(text)) return retune(asked)

  if (has(/清空|(全|都|统统)(部)?(不要|删|去掉)/)) {
    if (!cart.quantities.size) return say('cart', ['篮子本来就是空的。'])
    clearCart(cart)
    return say('cart', ['篮子清空了。', '想好了再叫我。'])
  }

  const wishes = readWishes(text, kitchenOf(world).dishes)
  const changes = wishes.filter(({ kind }) => kind !== 'ask' && kind !== 'name')
  if (changes.length) return changeBasket(asked, changes)
  if (wishes.length) return tellOf(asked, wishes)

  if (has(/(确认|确定|直接|帮我)下单/)) return order(asked)
  if (has(/买单|结账|付钱|付款|下单/)) return checkout(asked)
  if (has(/篮子|购物车|点了(啥|什么|哪些)/)) return tellBasket(asked)

  for (const [pattern, mode, line] of MODES) if (has(pattern)) return say('mode', [line], { fulfillment_mode: mode })
  for (const [pattern, nav, line] of PAGES) if (has(pattern)) return say('page', [line], { nav })

  if (has(/推荐|好吃|[吃喝]点?(啥|什么)|饿|招牌|有(啥|什么)/)) return recommend(asked)
  if (has(/上网|查一下|查查|搜一下/)) {
    return say('search', [{ text: '我上网查查。', filler: true }, '没查着，这会儿连不上外面。'])
  }
  return say('talk', SMALL_TALK.find(([pattern]) => has(pattern))?.[1] ?? NO_IDEA)
}

/** The phone shows what was changed, and says so once the new look is in place. */
function retune({ world, member, text }: Asked): Answer {
  if (!member) return say('tuning', ['登录了我才记得住。'], { actions: [action(world, 'auth.required', {})] })
  const result = rewrite(world, member, text)
  return say('tuning', [result.reply], { actions: [action(world, 'tuning.rewrite', result)] })
}

function changeBasket(asked: Asked, changes: Wish[]): Answer {
  const { world, cart, text } = asked
  const lines: string[] = []
  let added = false
  for (const { dish, kind, count } of changes) {
    const had = cart.quantities.get(dish.id) ?? 0
    const less = kind === 'less' || kind === 'remove'
    if (less && !had) {
      lines.push(`篮子里没有${dish.name}。`)
      continue
    }
    const qty = kind === 'set' ? count : kind === 'remove' ? 0 : kind === 'less' ? had - count : had + count
    try {
      setQty(world, cart, dish.id, qty)
    } catch (error) {
      if (!(error instanceof Refusal)) throw error
      lines.push(`${error.message}。`)
      continue
    }
    const now = cart.quantities.get(dish.id) ?? 0
    added ||= now > had
    if (!now) lines.push(`${dish.name}拿出来了。`)
    else if (now > had) lines.push(`${countText(now - had)}份${dish.name}，放篮子里。`)
    else lines.push(`${dish.name}留${countText(now)}份。`)
  }
  if (/(不要|别|少|多)(放|加)?点?(辣|香菜|盐|葱|孜然|糖|冰)/.test(text)) {
    lines.push('口味写在下单的备注里，厨房看得到。')
  }
  const items = linesOf(world, cart)
  if (!items.length) return say('order', lines)
  return say('order', [...lines, tellTotal(asked)], {
    actions: [basketCard(asked)],
    react: added ? 'happy' : undefined,
  })
}

function tellOf({ world }: Asked, wishes: Wish[]): Answer {
  const dishes = wishes.map(({ dish }) => dish)
  const lines = dishes.flatMap((dish) => {
    const price = dish.price === null ? `${dish.name}的价钱要问店里。` : `${dish.name}，${yuan(dish.price)}。`
    return [price, dish.available === false ? `现在点不了：${dish.unavailable_text ?? '卖完了'}。` : dish.story]
  })
  const onSale = dishes.filter((dish) => dish.available !== false)
  return say('dish', lines, { actions: onSale.length ? [choicesCard(world, '来一份？', onSale)] : [] })
}

function checkout(asked: Asked): Answer {
  const items = linesOf(asked.world, asked.cart)
  if (!items.length) return say('checkout', ['篮子还空着，先挑点啥？'], { nav: 'Menu' })
  return say('checkout', [tellTotal(asked), '你核对一下，没错就去付。'], {
    actions: [basketCard(asked, 'checkout.open')],
  })
}

/** Payment stays with the guest, on the pickup screen. */
function order(asked: Asked): Answer {
  const { world, cart, member } = asked
  const items = linesOf(world, cart)
  if (!items.length) return checkout(asked)
  try {
    const placed = placeOrder(world, member, world.newId('chat-'), { items, payment_method: 'wechat' })
    clearCart(cart)
    const record = orderRecord(placed)
    return say('placed', [`取餐号 ${placed.pickup_no}。`, '你去付一下，厨房就动手。'], {
      order: record,
      actions: [action(world, 'order.created', { order: record, total: placed.amount_cents / 100 })],
      react: 'happy',
    })
  } catch (error) {
    if (!(error instanceof Refusal)) throw error
    const signIn = error.code === 'AUTH_REQUIRED'
    return say('refused', [`${error.message}。`], { actions: signIn ? [action(world, 'auth.required', {})] : [] })
  }
}

function tellBasket(asked: Asked): Answer {
  const items = linesOf(asked.world, asked.cart)
  if (!items.length) return say('cart', ['篮子是空的。'])
  const listed = items.map(({ name, qty }) => `${countText(qty)}份${name}`).join('、')
  return say('cart', [`篮子里有${listed}。`, tellTotal(asked)], { actions: [basketCard(asked)] })
}

/** Four dishes of the menu; others every hour. */
function recommend({ world, text }: Asked): Answer {
  const noMilk = /(奶|乳).{0,4}(过敏|不耐)|过敏.{0,6}(奶|乳)/.test(text)
  const fit = kitchenOf(world).dishes.filter(
    (dish) => dish.available !== false && dish.price !== null && !(noMilk && dish.contains.includes('奶')),
  )
  const start = Math.floor(world.now() / 3_600_000) % Math.max(1, fit.length - 3)
  const found = fit.slice(start, start + 4)
  const [first] = found
  if (!first) return say('recommend', ['今天都卖完了。'])
  return say('recommend', [{ text: '我翻翻今天的菜单。', filler: true }, `${first.name}不错。`, first.story], {
    actions: [choicesCard(world, '今天吃这个', found, noMilk ? { allergyGuard: 'dairy' } : {})],
  })
}

const WAKE =
  /((?:明天|明早|后天|每天|早上|早晨|上午|中午|下午|晚上)*)(\d{1,2}|[一二两三四五六七八九]|十[一二]?)点(半|一刻|\d{1,2}分?)?[^，。]{0,3}[叫喊](?:我|醒)/

/** The phone rings, not the server: the sentence stays pending until the phone has set its alarm. */
function wakeUp({ world, text }: Asked): Answer | null {
  const found = text.match(WAKE)
  if (!found) return null
  const [, day = '', hourText = '', rest = ''] = found
  const hour = numberOf(hourText) + (/下午|晚上/.test(day) && numberOf(hourText) < 12 ? 12 : 0)
  const minute = rest === '半' ? 30 : rest === '一刻' ? 15 : Number.parseInt(rest, 10) || 0
  const time = [hour, minute].map((part) => String(part).padStart(2, '0')).join(':')
  const wanted = { kind: 'wake', time }
  return say('alarm', [{ text: `${day}${hourText}点${rest}叫你。`, pending: true, tools: ['set_alarm'] }], {
    actions: [action(world, 'companion.exec', { tool: 'set_alarm', args: wanted, result: wanted })],
  })
}
