import { expect, test } from 'vitest'
import { noPraiseOf, smallWinFrom, smallWinLine } from './smallWin'

test.each([
  ['log_meal', { what: '牛肉面 200克' }, '记上了，牛肉面。吃饱了就好。'],
  ['log_meal', { what: '300g' }, '这顿记上了。'],
  ['remember_note', { person: { name: '妈妈' }, title: '别的' }, '记下了：妈妈的日子。'],
  ['remember_note', { title: '长'.repeat(17) }, `记下了：${'长'.repeat(16)}…。`],
  ['remember_note', {}, null],
  ['mark_workout_done', { undo: true }, null],
  ['set_alarm', {}, null],
])('the line for %s with %o', (tool, result, line) => {
  expect(smallWinLine(tool, {}, result, true)).toBe(line)
})

test('only what its own receipt confirms is praised', () => {
  const meal = (what: string) => ({ type: 'companion.exec', payload: { tool: 'log_meal', args: { what } } })
  const actions = [{ type: 'notice', payload: {} }, meal('包子'), meal('面')]
  const receipts = [false, true].map((ok) => ({ tool: 'log_meal', ok }))
  expect(smallWinFrom(actions, receipts)).toEqual({ tool: 'log_meal', line: '记上了，面。吃饱了就好。' })
  expect(smallWinFrom(actions)).toBeNull()
})

test('a wish for no praise counts only outside quote marks', () => {
  expect(['记下就行，别夸我', '他说“别夸我”'].map(noPraiseOf)).toEqual([true, false])
})
