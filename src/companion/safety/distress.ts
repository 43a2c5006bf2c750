import { clausesOf } from '@/companion/language/clauses'
import {
  ACUTE_SIGNS,
  ACUTE_WORDS,
  CRISIS_HINTS,
  CRISIS_SIGNS,
  FIGURES_OF_SPEECH,
  GUEST_TALK,
  OTHER_PEOPLE,
  type Sign,
  STORIES,
  WISHES_TO_DIE,
} from './distressWords'

// Finds the words of someone in danger right now. This stands apart from the safety gate, to be fetched with the
// first screen: a cry for help is answered even when no other code arrives.

export const DISTRESS_REPLY = {
  crisis:
    '主人，我听到了，我很担心你。你不是一个人，我一直在这儿陪着你。现在就找一个信得过的人说说，或者拨全国心理援助热线 12356，有人会一直听你说。你想说什么我都在。',
  acute:
    '主人，这种不舒服别硬扛，先停下手里的事坐下来。要是胸口疼、喘不上气、眼前发黑，马上打 120 或者让身边的人送你去医院；缓过来再跟我说。练和吃的事都先放一放。',
} as const

/** A sign's `parts` are looked for in the clauses of `own`, its `near` and `unless` in the whole `text`. */
function toldBy(signs: Sign[], own: string, text: string): boolean {
  // Most signs drop out here. Looking for all of them in each clause would take too long on a text of many clauses.
  const possible = signs.filter(
    ({ parts, near, unless }) =>
      parts.every((part) => part.test(own)) && (!near || near.test(text)) && !unless?.test(text),
  )
  return clausesOf(own).some((clause) => possible.some(({ parts }) => parts.every((part) => part.test(clause))))
}

/** Hints count only in a text of up to this length: a longer one may hold any two of them by chance. */
const LONGEST_CRY = 100

const hintsAt = (text: string) =>
  text.length <= LONGEST_CRY && !GUEST_TALK.test(text) && CRISIS_HINTS.filter((hint) => hint.test(text)).length > 1

/** The text loses only what surely isn't meant: a missed cry for help is the worst outcome. */
export function distressIn(text: string): keyof typeof DISTRESS_REPLY | null {
  // Many type a blank where a comma belongs.
  const meant = text.replace(/\s+/g, '，').replace(FIGURES_OF_SPEECH, '，').replace(STORIES, '，')
  const own = meant.replace(OTHER_PEOPLE, '，')
  if (WISHES_TO_DIE.test(meant) || toldBy(CRISIS_SIGNS, own, meant) || hintsAt(own)) return 'crisis'
  return ACUTE_WORDS.test(meant) || toldBy(ACUTE_SIGNS, meant, meant) ? 'acute' : null
}
