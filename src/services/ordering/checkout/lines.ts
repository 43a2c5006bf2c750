// What the guest is told while an order is made.

/** Why nothing can be ordered just now. */
export const BLOCKED = {
  lookupFailed:
    '查不到上一单有没有下成。先到「我的订单」看看最近有没有这单；要是没有，等会儿再回来下，我不会重复下单。',
  broken: '上一单的记录坏了，我不知道刚才那单有没有下成。先到「我的订单」看看最近订单，再回来下。',
  unreadable: '手机这会儿读不到上一单的记录，我不知道刚才那单有没有下成，不能再下一单。等会儿再进购物车试一次。',
  cantWrite: '手机连着两次存不住订单记录，我不能再下单——存不住的话下成了我也认不回来。等会儿再试。',
}

export const notNow = (message: string) => ({ title: '先不下单', message })

export const STILL_LOOKING = { title: '稍等', message: '我在核对上一单有没有下成，马上好。' }

const NOT_NOTED = {
  title: '先等一下',
  message: '没记住上一单，先查一下再下。手机这会儿存不进东西，等会儿再按一次「下单」——还是同一把钥匙，不会重复下单。',
}

/** `failures`: how many times in a row the phone has refused to store the order. */
export function notNoted(failures: number) {
  if (failures > 2) return notNow(BLOCKED.cantWrite)
  return failures === 2 ? { ...NOT_NOTED, message: BLOCKED.cantWrite } : NOT_NOTED
}

/** Why a price may have risen since an unpaid order was passed over for a new one. */
export const HELD_BY_LAST = '刚才那单没付款，它用的优惠和积分要等它自动取消才退回来'

export const BASKET_CHANGED = {
  title: '篮子变了',
  message: '刚才那单没确认到，篮子又改了。我不会拿旧单重发；等会儿再按一次「下单」就按现在的篮子下。',
}

export const NO_ANSWER = {
  title: '我还没拿到结果',
  message: '网络打了个盹，没确认到这单有没有下成。篮子我留着，等会儿再按一次「下单」——还是同一把钥匙，不会重复下单。',
}

export const BASKET_KEPT = {
  title: '这单下成了',
  message: '不过你刚又改了篮子（或者我分不清篮子动没动过），篮子里现在的东西我没动。',
}

const landed = (howToGoOn: string) => ({
  title: '上一单其实下成了',
  message: `刚才没确认到的那单，服务器说已经下成了。篮子里现在的东西我没动——要是你又想买一份，${howToGoOn}`,
})
export const LANDED_AT_PRESS = landed('再按一次「下单」就按现在的篮子新下一单。')
export const LANDED_AT_VISIT = landed('直接按「下单」；不要了就自己删掉。')
