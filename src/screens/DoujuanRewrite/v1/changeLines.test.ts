import { expect, test } from 'vitest'
import { shareTextOf, zhDiffLine } from './changeLines'

test.each([
  ['wake_style: lively', '叫醒风格：热闹点'],
  ['bedtime: quiet', '睡前：什么都别说，陪着就好'],
  ['bedtime: default', '睡前：默认'],
  ['catchphrase: (无)', '口头禅：没有'],
  ['call: constructor', '称呼：constructor'],
  ['rule: when "累" -> letter', '反应规则：你说「累」→ 念一封信'],
  ['rule: when "晚安" -> sing "早点睡"', '反应规则：你说「晚安」→ sing：早点睡'],
  ['rule: 随便', '反应规则：随便'],
  ['theme: dark', 'theme: dark'],
  [undefined, ''],
])('%s reads %s', (line, words) => expect(zhDiffLine(line)).toBe(words))

test('the shared text has the changes and leaves out what stayed', () => {
  const text = shareTextOf({
    changed: [{ line: '怎么叫你：老沈' }],
    diff: [
      { op: '+', line: 'call: 老沈' },
      { op: ' ', line: 'bedtime: default' },
    ],
  })
  expect(text).toBe('我的豆卷是我调教的 ✓\n怎么叫你：老沈\n\n+ 称呼：老沈\n\n—— 岚禾 App · 前 N 位主人共创')
})
