import { trimMarksEnd } from '@/companion/language/clauses'
import { LONGEST_TRIGGER, triggersOf } from './recipe'

// What the phone can tell of an utterance by itself: that it teaches a skill, answers the question that
// follows, or says a trigger. Only the server makes a recipe of a sentence.

const TEACHING = /^(?:以后|往后|下次|每次)?(?:只要)?我一?说.{1,14}(?:的时候|时)?[，,\s]*(?:你|就|豆卷)/

export const looksLikeTeach = (text: string): boolean => TEACHING.test(text.trim())

const MARKS = /[\s，。！？!?,.~～、『』「」"“”']/g
const MASCOT_NAME = /^(?:豆卷|卷卷)/

const normalForm = (text: string) => text.replace(MARKS, '').replace(MASCOT_NAME, '')

// A skill acts unasked, so these lists are wider than those of `language/stance`.
const REPORTED = /(?:他|她|它|朋友|同事|老婆|老公|我妈|我爸|别人|有人|客服)\s*(?:说|讲|问|让我|叫我|要我)/
const QUESTION_OR_PAST = /(?:[吗嘛么呢没？?]|没有|不了)$|了没|算了|不用了|先不|取消|撤回|昨天|上次|那次|刚才|记得/
const NEGATED = /(?:别|不要|不用|不许|不能|不是|没|不想|甭|不)$/
const CLOSING_MARKS = '。.！!~～…，,'

/** How many characters may stand around a trigger, as in 我要出门啦. */
const SLACK = 3

const soundsLikeNoCommand = (text: string) =>
  REPORTED.test(text) || QUESTION_OR_PAST.test(trimMarksEnd(text, CLOSING_MARKS))

function isSaid(trigger: string, said: string): boolean {
  const at = said.indexOf(trigger)
  return at >= 0 && said.length - trigger.length <= SLACK && !NEGATED.test(said.slice(0, at))
}

/** The skill with the longest trigger that the text says; of equals, the first. */
export function matchSkill<Skill extends { recipe?: unknown }>(
  text: string,
  skills: readonly Skill[] = [],
): Skill | null {
  const said = normalForm(text)
  if (!said || said.length > LONGEST_TRIGGER) return null
  const doubtful = soundsLikeNoCommand(text)
  let best: Skill | null = null
  let longest = 0
  for (const skill of skills) {
    for (const written of triggersOf(skill.recipe)) {
      const trigger = normalForm(written)
      // A trigger may itself be a question (在吗): then exactly that question says it.
      const fits = doubtful ? trigger === said && soundsLikeNoCommand(written) : isSaid(trigger, said)
      if (fits && trigger.length > longest) [best, longest] = [skill, trigger.length]
    }
  }
  return best
}

const YES = /^(?:对|对的|对啊|对呀|是|是的|嗯|嗯嗯|没错|好|好的|好啊|行|可以|就这样|对头|中)$/
const NO = /^(?:不对|不是|错了|不行|不要|算了|重来|再来|不用|不用了)$/
const PARTICLES = '了啦呢哈吧呀'

/** The answer to "did I get that right?", or null when the text is about something else. */
export function confirmAnswer(text: string): 'yes' | 'no' | null {
  const plain = normalForm(text)
  const short = trimMarksEnd(plain, PARTICLES)
  if (NO.test(plain) || NO.test(short)) return 'no'
  return YES.test(plain) || YES.test(short) ? 'yes' : null
}
