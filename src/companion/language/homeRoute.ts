// Sorting an utterance on the home stage by fixed families of phrases.

export type LegacyHeardRoute = 'bedtime' | 'read' | 'slim' | 'order' | 'face' | 'letter'

const BEDTIME_TALK = /睡不着|哄我?睡|陪我睡|讲个故事|念一?封|念[个信]|给我念|读封信|读一封|睡前听|失眠了|陪我待?一会/
const READ_LETTER = /念一?封|念个|给我念|读一封|[念读].{0,3}信/
const SLEEPY_WORDS = /睡|困|晚安|哄|失眠|催眠|助眠|陪我|讲个故事/

const BODY_TALK =
  /成绩单|这周怎么样|体重|称了|上秤|减[肥脂]|瘦了|变瘦|胖了|健身|锻炼|练完|骑[了完]|卡路里|热量|\d{2,3}(?:\.\d+)?\s*(?:公斤|斤|kg|KG|千克)/
const ATE = /[吃喝]了/
const WANTS_TO_ORDER = /[想要][吃喝]|来[一个份杯]|给我[来点整]|帮我点/
const ORDER_TALK =
  /饿|想吃|吃[点啥]|吃什么|点[个一份餐]|来[一个份杯碗两几]|我要[一个份杯碗两几]|给我[来整拿点]|外卖|打包|买单|结账|篮子|购物车|老样子|菜单|汉堡|薯条|奶茶|咖啡|可乐|套餐|早[餐点]|[午晚]饭|夜宵|送餐/
const BUTLER_TALK = /提醒|闹钟|叫醒|叫我起|天气|下[雨雪]|冷不冷|穿什么|带伞|记一下|记住|帮我记|几点了|日程|安排一下/

const LETTER_REQUEST = /写下来|写封?信|[记写]日记|写篇文章|发到广场/
const LETTER_REFUSALS = [
  /没答应|没同意|没让你|是你[提说]的|写成信/,
  /(?:不[要想用]?|别)写|(?:别|不要)[开跳]|不用跳/,
  /没[要叫]你写|不是[要让叫]你写|(?:别|不要|不用|甭)[替帮给][俺我]写/,
  // Writing a letter was only a figure of speech.
  /[拿用把]写信来?[打做作]?(?:比方|比喻|例子)|写信(?:[只就]是)?打?个?比方/,
]

/** In a longer text, food or weather is what someone tells of, not what they ask for. */
const isShort = (said: string) => said.length <= 40

/** The first rule that holds decides. */
const LEGACY_RULES: [LegacyHeardRoute, (said: string) => boolean][] = [
  ['read', (said) => BEDTIME_TALK.test(said) && READ_LETTER.test(said) && !SLEEPY_WORDS.test(said)],
  ['bedtime', (said) => BEDTIME_TALK.test(said)],
  ['slim', (said) => isShort(said) && ATE.test(said) && !WANTS_TO_ORDER.test(said)],
  ['slim', (said) => isShort(said) && BODY_TALK.test(said)],
  ['order', (said) => isShort(said) && ORDER_TALK.test(said)],
  ['face', (said) => isShort(said) && BUTLER_TALK.test(said)],
  ['face', (said) => LETTER_REFUSALS.some((refusal) => refusal.test(said))],
  ['letter', (said) => LETTER_REQUEST.test(said)],
]

/** For servers whose companion can't route an utterance by itself. */
export function legacyHeardRoute(text: string): LegacyHeardRoute | null {
  const said = text.trim()
  if (!said) return null
  return LEGACY_RULES.find(([, holds]) => holds(said))?.[0] ?? 'face'
}

const BODY_TURN_WORDS = /[吃喝]了|练什么|跟我练|瘦|肌肉|薄肌|称一下|体脂|周报|(?:身材|训练)目标/
const PASSES_A_BODY_QUESTION = /^(?:跳过|不想说|不知道)$/

/** Whether this turn is about the body, so that body data may go with the request. */
export const bodyTurn = (text: string): boolean =>
  BODY_TALK.test(text) || BODY_TURN_WORDS.test(text) || PASSES_A_BODY_QUESTION.test(text.trim())
