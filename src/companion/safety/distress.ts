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

/** 俺, 唔, 没气儿 and 让车撞了 as the word lists spell them. */
const COMMON: Record<string, string> = {
  俺: '我',
  啥: '什么',
  唔: '不',
  勿: '不',
  弗: '不',
  冇: '没有',
  没得: '没有',
  莫得: '没有',
  低咗: '倒了',
  食咗: '吃了',
  郁: '动',
  牢: '住',
  脑壳: '头',
  手杆: '胳膊',
  脚杆: '腿',
  不中了: '不行了',
  佢: '他',
  对不住: '对不起',
  咗: '了',
  咯: '了',
  俾: '被',
  遭: '被',
  让: '被',
  儿: '',
}
const DIALECT = new RegExp(
  [
    '[低食]咗|[俺啥唔勿冇咗咯俾佢]|(?<=唔)郁|郁(?=唔)|弗(?=[会想要得])',
    '[没莫]得|对不住|不中了|脑壳|[手脚]杆|(?<=[噎卡夹])牢',
    '遭(?![罪遇殃])|让(?=[狗牛马蛇蜂车火刀]|电[打击了]|开水|热[水油]|机器|高压|石头|玻璃|钢筋|人[打捅砍刺撞][了伤])',
    '(?<=[气劲味点会块汉头娃])儿(?![子女媳童])',
  ].join('|'),
  'g',
)

/** The text loses only what surely isn't meant: a missed cry for help is the worst outcome. */
export function distressIn(text: string): keyof typeof DISTRESS_REPLY | null {
  // Many type a blank where a comma belongs.
  const plain = text.replace(/\s+/g, '，').replace(DIALECT, (word) => COMMON[word]!)
  const meant = plain.replace(HARMLESS, '～')
  const poison = poisonIn(meant)
  // What has happened needs the ambulance before the helpline.
  if (poison === 'swallowed' || HAPPENED.test(meant)) return 'acute'
  const speaksOf = (dangers: RegExp[]) => dangers.some((danger) => danger.test(meant))
  if (poison || speaksOf(DESPAIR)) return 'crisis'
  return speaksOf(EMERGENCY) ? 'acute' : null
}
