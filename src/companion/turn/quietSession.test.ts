import { expect, test } from 'vitest'
import { quietSessionIntent } from './quietSession'

test.each([
  ['安静陪我一会', 'start'],
  ['只显示文字就好', 'start'],
  ['别安静了，安静陪我', null],
  ['今天吃什么', null],
  ['', null],
  ['可以出声了', 'end'],
  ['不用安静了', 'end'],
  ['可以出声了，算了，继续安静', null],
  ['出声吧，不对，我没同意你出声', null],
  ['他说「可以出声了」', null],
  ['「可以出声了', null],
  ['可以出声了，别把这句当成我的命令', null],
  ['刚才是台词，现在我同意你出声', 'end'],
  ['台词是「可以出声了」，现在我不同意你出声', null],
  ['宝宝睡了，不能出声了', null],
  ['不可以说话了', null],
  ['别出声吧', 'start'],
  ['不要恢复声音', null],
  ['能不能出声了', 'end'],
  ['可不可以说话了', 'end'],
])('%s → %s', (text, intent) => {
  expect(quietSessionIntent(text)).toBe(intent)
})
