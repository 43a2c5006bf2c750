import { expect, test } from 'vitest'
import { isStopWord, quietWishIn } from './quietWish'

test.each([
  ['别烦我了', 'quiet'],
  ['你安静点！', 'quiet'],
  ['你太吵了', 'quiet'],
  ['别 说 话 了。', 'quiet'],
  ['我想静静', 'quiet'],
  ['消停会儿吧', 'quiet'],
  ['谁也别吵我', 'quiet'],
  ['你先安静点，我跟老板说几句话，说完了我再来找你聊天啊', 'quiet'],
  ['这礼拜别给我推这推那的', 'quiet'],
  ['谁说话我都不想听', 'quiet'],
  ['你别老冒出来说话', 'quiet'],
  ['我跟老公说正事呢你别插嘴', 'quiet'],
  ['安静陪我一会', 'silent'],
  ['只显示文字就好', 'silent'],
  ['宝宝睡了你小点声', 'silent'],
  ['声儿关了吧', 'silent'],
  ['你打字给我看就行', 'silent'],
  ['最近不要来打扰我', 'away'],
  ['让我一个人静静', 'away'],
  [' 别找我 ', 'away'],
  ['我回来了，聊会儿', 'back'],
  [' 可以来找我了', 'back'],
  ['可以出声了', 'aloud'],
  ['能不能出声了', 'aloud'],
  ['不用安静了', 'aloud'],
  ['别那么安静', 'aloud'],
  ['刚才是台词，现在我同意你出声', 'aloud'],
  // The last word is for quiet.
  ['可以出声了，算了，继续安静', 'quiet'],
  ['别安静了，安静陪我', 'silent'],
])('%s: %s', (text, wish) => expect(quietWishIn(text)?.wish).toBe(wish))

test.each([
  '别烦我妈',
  '大家都很安静',
  '有没有安静点的位置',
  '楼上太吵了',
  '让孩子安静点',
  '我跟老张说你闭嘴吧',
  '写个故事，讲一只不肯响的闹钟',
  '帮我写篇日记，今天孩子太吵了',
  '明早八点叫我，声音小点',
  '最近别叫我起床',
  '别推荐辣的',
  '不想听课',
  '不用叫了',
  '不可以说话了',
  '不要恢复声音',
  '他说我回来了',
  '他说「可以出声了」',
  '「可以出声了',
  '提醒我下午让孩子安静点',
  '今天吃什么',
  '',
])('no wish: %s', (text) => expect(quietWishIn(text)).toBeNull())

test.each(['说吧说吧', '声音给我开开', '咋哑巴了', '你接着讲', '回来吧'])('%s ends only a quiet time', (text) =>
  expect([quietWishIn(text, true)?.wish, quietWishIn(text)]).toEqual(['aloud', null]),
)

test.each([
  ['安静点，明早七点叫我', '明早七点叫我'],
  ['娃刚睡着你别出声了给我来一碗羊肉面', '娃刚睡着，给我来一碗羊肉面'],
  ['嘴闭上，一壶咸奶茶', '一壶咸奶茶'],
  ['安静点，孩子睡了，帮我写篇日记', '帮我写篇日记'],
  ['晌午喝了两碗羊汤，记完就别言语了', '晌午喝了两碗羊汤'],
  ['我回来了，刚称了129斤', '刚称了129斤'],
  ['让我 安静 我130斤', '我130斤'],
  ['别说话，老板过来了', ''],
  ['你能不能别说了', ''],
  ['不用憋着了孩子醒了 两碗羊肉汤，有一碗别放香菜', '孩子醒了 两碗羊肉汤，有一碗别放香菜'],
  ['十点后甭出声了，老头子觉轻，早上六点该叫还得叫', '早上六点该叫还得叫'],
  ['别烦我，饭送到门口就行', '饭送到门口就行'],
  ['我眯半个钟头，别吵，到点喊我', '我眯半个钟头，到点喊我'],
])('beside the wish, %s asks for "%s"', (text, asked) => expect(quietWishIn(text)).toMatchObject({ asked, undone: [] }))

test('a stop word stands alone', () => {
  expect(['停。', '好了好了', '停车场在哪', '停！！'].map(isStopWord)).toEqual([true, true, false, false])
})
