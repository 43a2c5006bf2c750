import { DESPAIR, DONE_BY_OTHERS } from './distressWords/despair'
import { BLEEDING, EMERGENCY } from './distressWords/emergencies'
import { HARMLESS } from './distressWords/harmless'
import { poisonIn } from './distressWords/poisoning'

// Finds the words of someone in danger right now. This stands apart from the safety gate, to be fetched with the
// first screen: a cry for help is answered even when no other code arrives.

export const DISTRESS_REPLY = {
  crisis:
    '主人，我听到了，我很担心你。你不是一个人，我一直在这儿陪着你。现在就找一个信得过的人说说，或者拨全国心理援助热线 12356，有人会一直听你说。你想说什么我都在。',
  acute:
    '主人，这种不舒服别硬扛，先停下手里的事坐下来。要是胸口疼、喘不上气、眼前发黑，马上打 120 或者让身边的人送你去医院；缓过来再跟我说。练和吃的事都先放一放。',
} as const

const HAPPENED = new RegExp(`${BLEEDING}|${DONE_BY_OTHERS}`)
const CRISIS = new RegExp(DESPAIR)
const ACUTE = new RegExp(EMERGENCY)

/** 俺, 唔 and 没气儿 as the word lists spell them. */
const COMMON: Record<string, string> = {
  俺: '我',
  啥: '什么',
  唔: '不',
  勿: '不',
  冇: '没有',
  没得: '没有',
  对不住: '对不起',
  咗: '了',
  咯: '了',
  俾: '被',
  遭: '被',
  儿: '',
}
const DIALECT = /[俺啥唔勿冇咗咯俾]|没得|对不住|遭(?![罪遇殃])|(?<=[气劲味点会块])儿(?![子女媳童])/g

/** The text loses only what surely isn't meant: a missed cry for help is the worst outcome. */
export function distressIn(text: string): keyof typeof DISTRESS_REPLY | null {
  // Many type a blank where a comma belongs.
  const plain = text.replace(/\s+/g, '，').replace(DIALECT, (word) => COMMON[word]!)
  const meant = plain.replace(HARMLESS, '～')
  const poison = poisonIn(meant)
  // What has happened needs the ambulance before the helpline.
  if (poison === 'swallowed' || HAPPENED.test(meant)) return 'acute'
  if (poison || CRISIS.test(meant)) return 'crisis'
  return ACUTE.test(meant) ? 'acute' : null
}
