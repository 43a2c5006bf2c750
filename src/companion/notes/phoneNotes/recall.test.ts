/*
 * Gives `recallFrom` one note at a time: a question about it must bring it back, even in other
 * words, and a similar question that names something else must get null.
 */
import { expect, test } from 'vitest'
import { recallFrom } from './recall'

test.each([
  ['明天要交房租', '我明天有什么事', '明天天气怎么样'],
  ['钥匙搁在鞋柜第二层', '钥匙搁什么位置了', '配钥匙多少钱'],
  ['备用钥匙在鞋柜第三格', '手机里记的备用钥匙在哪', '手机在哪'],
  ['车停在B2层36号', '我今天把车停哪了', '打车去哪便宜'],
  ['护照放在书房第二个抽屉', '护照在哪', '护照过期了怎么补办'],
  ['家里WiFi密码是sunny2020', '家里无线密码是多少', '家里WiFi连不上怎么办'],
  ['老婆爱喝奶茶', '老婆爱喝什么', '今天有奶茶吗'],
  ['欠小李三百块钱', '我欠谁钱来着', '要多少钱'],
  ['下午去小王家拿雨伞', '雨伞在谁家', '下雨吗'],
  ['老婆生日是5月3号', '老婆生日几号', '老婆生日送什么好'],
  ['降压药早上吃一片', '降压药是早上吃还是晚上吃来着', '我还能吃多少'],
  ['今天不出门', '今天有什么安排', '今天几号'],
])('the note %s answers %s, but not %s', (text, question, other) => {
  // Recall does not look at `egress`, so private notes answer too.
  const notes = [{ text, at: 1, egress: false }]
  expect(recallFrom(notes, question)).toBe(`你只在手机记了：${text}`)
  expect(recallFrom(notes, other)).toBeNull()
})
