/*
 * Runs whole sentences through `teach` and checks what is learned, as triggers and described
 * steps, or which hint explains a refusal.
 */
import { expect, test } from 'vitest'
import { describeRecipe } from '@/companion/skills/recipe'
import { teach } from './teach'

// In the row with 晚安 the steps swap places: reading a letter opens another screen, so it goes
// after the alarm.
test.each([
  ['以后我说『出门』，你就告诉我天气、提醒我带钥匙。', '出门', '报今天天气 → 提醒带钥匙'],
  ['以后我说出门的时候告诉我明天的天气', '出门', '报明天天气'],
  ['以后我说我一说晚安就念一封信，再把闹钟定到六点半', '晚安', '叫醒定到06:30 → 念一封信'],
  ['我说『饿了』或者『开饭』陪我点吃的', '饿了,开饭', '陪你点吃的'],
  ['我说你好你就说「你好，今天天气」然后记一笔打过招呼', '你好', '说「你好，今天天气」 → 记下「打过招呼」'],
  ['我说拜拜，你就说再见', '拜拜', '说「再见」'],
  ['每次我说泡面，你就三分钟后提醒我揭盖，晚上八点提醒我洗碗', '泡面', '3分钟后提醒揭盖 → 20:00提醒洗碗'],
  ['我说查账，豆卷就打开我的会员卡', '查账', '打开会员卡'],
  ['我说改时间，你就打开闹钟', '改时间', '打开豆卷闹钟'],
])('%s', (sentence, triggers, steps) => {
  const { recipe } = teach(sentence)
  expect([recipe?.triggers.join(), describeRecipe(recipe)]).toEqual([triggers, steps])
})

// One clause that isn't understood refuses the whole sentence, even when the weather before it
// was.
test.each([
  ['我说晚安你就告诉我天气，放首歌', '「放首歌」我还不会'],
  ['我说睡了你就别提醒我喝水', '我还不会'],
  ['以后我说随便', '没听出口令'],
  ['我说一二三四五六七八九十一二三，你就说好', '口令太长'],
  ['我说走，你就打开篮子，念一封信', '一个地方'],
])('%s is not learned', (sentence, hint) =>
  expect(teach(sentence)).toEqual({ ok: false, hint: expect.stringContaining(hint) }),
)
