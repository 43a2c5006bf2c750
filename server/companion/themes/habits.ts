import { type Answer, type Asked, aside, exec, type Intent, say } from '../reply'
import { tellWeather } from './weather'

// What a member has made of their own companion, as it shows in a conversation.

const LULLABY = ['躺好，闭上眼。', '草原上风停了，羊一只挨一只卧下来。', '小骆驼把下巴搁在沙子上，慢慢地，吸气，呼气。']
const LETTER = ['给你念一封信。', '「见字如面。今天走了很远的路吧？放下包，炉子上的奶茶还热着。」']

/** By the keys of `tuningSpec.bedtime`. */
const AT_BEDTIME: Record<string, string[]> = {
  letter: LETTER,
  story: ['讲个小故事。', '从前有头小骆驼，想把月亮驮回家。', '它走呀走，走困了，低头一看，月亮就睡在水洼里。'],
  quiet: ['我陪着你。'],
  recap: ['先想想今天，哪一会儿最舒坦？', ...LETTER],
}

export const putToBed = (asked: Asked): Answer =>
  say('bedtime', AT_BEDTIME[/故事/.test(asked.text) ? 'story' : asked.habits.bedtime] ?? LULLABY, {
    actions: [exec(asked, 'start_bedtime')],
  })

export const readLetter = (): Answer => say('habit', LETTER)

/** By the keys of `tuningSpec.rule_actions`. */
const REACTIONS: Record<string, (asked: Asked, text: string) => ReturnType<Intent>> = {
  say: (_, text) => say('habit', [`${text}。`]),
  note: (_, text) => say('habit', [`别忘了${text}。`]),
  letter: readLetter,
  weather: (asked) => tellWeather({ ...asked, text: '天气' }),
  bedtime: putToBed,
}

const DENIED = /[不没别].?$/

/** 看到我说累就念一封信: 今天好累 gets the letter, 我不累 doesn't. */
export const react: Intent = (asked) => {
  const rule = asked.habits.rules.find(({ when }) => {
    const at = asked.text.indexOf(when)
    return at >= 0 && !DENIED.test(asked.text.slice(0, at))
  })
  return rule && REACTIONS[rule.action]?.(asked, rule.text ?? '')
}

export const catchphrase = (asked: Asked) => !!asked.habits.catchphrase && aside(asked, `${asked.habits.catchphrase}！`)
