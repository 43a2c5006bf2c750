import { isOrderTalk } from '@/companion/language/orderTalk'
import { petText } from '@/companion/mascot/activity'
import { fixedLine, type WrittenOut } from '@/lib/fixedLine'
import type { Scene } from './scene'

// When ordering by talk does not work, the user is taken to where one orders by hand.

const FAILURES_BEFORE_MENU = 2
const NO_TIME_FOR_A_MENU = /心情|难过|睡不着|陪我|念|信|别提吃/

export function offerMenu<Line extends string>({ state, voice, talk, go }: Scene, line: Line & WrittenOut<Line>): void {
  const text = petText(fixedLine<Line>(line))
  talk.failCount = 0
  state.change({ cards: [], caption: text })
  state.pose({ phase: 'speaking', face: 'shy' })
  voice.speakText({ text, captionShown: () => true }, () => go({ route: 'Home' }))
}

/** Counts a failed reply. True when it is one too many, and the menu is being offered. */
export function noteFail(scene: Scene): boolean {
  const { talk } = scene
  const said = talk.lastUserText
  if (++talk.failCount < FAILURES_BEFORE_MENU || !isOrderTalk(said) || NO_TIME_FOR_A_MENU.test(said)) return false
  offerMenu(scene, '要不我把店里的菜单给你打开，点着点就行。')
  return true
}
