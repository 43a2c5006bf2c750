import { menuOf } from '../ordering/menu'
import type { World } from '../world'

// What the companion offers at a letter's last page: an ear after a heavy one, else a dish that it names.

const HEAVY_WORDS = /去世|不在了|葬礼|撑不住|难过|哭了|失眠|被裁|分手|住院|不想活|活不下去/

/** In minutes of the reader's day. */
const LATE_FROM = 22 * 60 + 30
const LATE_UNTIL = 5 * 60

export const isHeavy = (text: string) => HEAVY_WORDS.test(text)
export const isLate = (minute: number) => minute >= LATE_FROM || minute < LATE_UNTIL

/** The dish with the longest name in the text. Names of one character don't count: they are part of many words. */
function dishIn(world: World, text: string) {
  const [named] = menuOf(world)
    .dishes.filter(({ available, stock_left }) => available !== false && stock_left !== 0)
    .flatMap((dish) => [dish.name, ...dish.aliases].map((word) => ({ dish, word })))
    .filter(({ word }) => word.length > 1 && text.includes(word))
    .sort((one, other) => other.word.length - one.word.length)
  return named
}

export function careAfter(world: World, text: string, minute: number) {
  if (isHeavy(text)) {
    return {
      kind: 'care',
      line: isLate(minute) ? '这么晚读到这一封，主人心里还好吗？' : '这封信有点沉。主人要是也有心事，我在呢。',
      action: { label: '跟豆卷说说', say: '刚读了一封信，心里有点难受' },
    }
  }
  const named = dishIn(world, text)
  if (!named) return null
  const { portion, aliases, contains, modes, ...item } = named.dish
  return {
    kind: 'food',
    line: `信里写到${named.word}，${isLate(minute) ? '主人先好好睡，明天再馋。' : '主人是不是也有点想了？'}`,
    item,
    action: { label: `看看${item.name}` },
  }
}
