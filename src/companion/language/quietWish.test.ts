import { expect, test } from 'vitest'
import { heardRoute, isDndRequest, isQuietRequest, isResumeRequest, quietSessionIntent, quietWishIn } from './quietWish'

test.each([
  [heardRoute, 'quiet', ['别吵。', '安静点！', '闭嘴吧', '安静']],
  [heardRoute, 'stop', ['闭嘴', '好了好了', ' 停。 ']],
  [heardRoute, 'face', ['别吵了', '停！！', '停车场在哪']],
  [heardRoute, null, [' ']],
  [
    isQuietRequest,
    true,
    ['别烦我了', '你安静点！', '你太吵了', '别打扰了', '别 说 话 了。', '让我静静', '我想一个人静静'],
  ],
  [isQuietRequest, true, ['不要讲话', '你话太多了', '嘘，宝宝睡了', '我开会呢你别说话']],
  [isQuietRequest, false, ['', '别烦我妈', '别说话了吧', '大家都很安静', `别吵我${'啊'.repeat(22)}`, '别吵架']],
  // Of others, or of a place.
  [isQuietRequest, false, ['让孩子安静点', '我跟老张说你闭嘴吧', '楼上太吵了', '有没有安静点的位置']],
  [isDndRequest, true, ['最近不要来打扰我', '让我一个人静静', ' 别找我 ', '等我准备好再说']],
  [isDndRequest, false, ['最近别叫我起床', '别找我妈']],
  [isResumeRequest, true, ['我回来了，聊会儿', '豆卷，我回来啦', '晚上好 我回来了', ' 可以来找我了']],
  [isResumeRequest, false, ['他说我回来了', '回来了吗', '我妈回来了']],
  [quietSessionIntent, 'start', ['安静陪我一会', '只显示文字就好', '请静音', '关闭声音', '宝宝睡了你小点声']],
  [quietSessionIntent, 'end', ['可以出声了', '能不能出声了', '不用安静了', '刚才是台词，现在我同意你出声']],
  [quietSessionIntent, null, ['别安静了，安静陪我', '可以出声了，算了，继续安静', '出声吧，不对，我没同意你出声']],
  [
    quietSessionIntent,
    null,
    ['他说「可以出声了」', '「可以出声了', '可以出声了，别把这句当成我的命令', '不可以说话了'],
  ],
  [quietSessionIntent, null, ['台词是「可以出声了」，现在我不同意你出声', '手机静音了没听到', '怎么关闭声音', '']],
] as const)('%o gives %s', (hears, heard, texts) => {
  expect(texts.map((text) => [text, hears(text)])).toEqual(texts.map((text) => [text, heard]))
})

test.each([
  '你睡了吗',
  '你能识别语音吗',
  '明早八点叫我，小点声',
  '闹钟小点声',
  '静音了怎么打开',
  '帮我写篇日记，今天老公嫌我太吵，让我闭嘴',
  '提醒我下午让孩子安静点',
  '不用叫了',
])('no wish: %s', (text) => expect(quietWishIn(text)).toBeNull())

test.each([
  ['安静点，半小时后叫我', 'quiet', '半小时后叫我'],
  ['别吵我明早七点记得叫我', 'quiet', '明早七点记得叫我'],
  ['我眯一会儿半小时后叫我别出声', 'silent', '我眯一会儿半小时后叫我'],
  ['今晚别打扰我明早照常叫我', 'quiet', '明早照常叫我'],
  ['先别说话四十分钟后叫我', 'quiet', '四十分钟后叫我'],
  // The daily call stays.
  ['安静点，别叫我', 'quiet', ''],
  ['娃刚睡着你别出声了给我来一碗羊肉面', 'silent', '娃刚睡着，给我来一碗羊肉面'],
  ['你先安静点，我跟老板说几句话，说完了我再来找你聊天啊', 'quiet', ''],
  ['我回来了，刚称了129斤', 'back', '刚称了129斤'],
  ['改成六点半吧，别吵我了', 'quiet', '改成六点半吧'],
  ['让我 安静 我130斤', 'quiet', '我130斤'],
  ['别找我，饭送到门口就行', 'away', '饭送到门口就行'],
  ['我眯半个钟头，别吵，到点喊我', 'quiet', '我眯半个钟头，到点喊我'],
  ['取消免打扰，来份薯条', 'aloud', '来份薯条'],
  ['别安静了', 'aloud', ''],
])('%s: %s, and beside it "%s"', (text, wish, asked) =>
  expect(quietWishIn(text)).toMatchObject({ wish, asked, undone: [] }),
)

test('what the phone names as not done is not asked for again', () => {
  expect(quietWishIn('安静点，把闹钟关了，来碗羊汤')).toMatchObject({ asked: '来碗羊汤', undone: ['闹钟关了'] })
})
