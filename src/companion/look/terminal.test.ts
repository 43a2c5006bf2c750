/*
 * Checks the script that `terminalScript` builds: one full result is compared line by line, and a
 * malformed one must still yield its command line.
 */
import { expect, test } from 'vitest'
import type { RewriteResult } from '@/api/tuning'
import { terminalScript } from './terminal'

const RESULT: RewriteResult = {
  ok: true,
  from_label: 'v1.3',
  to_label: 'v1.4',
  steps: [
    { name: '读懂', ok: true, ms: 420, note: '两件事' },
    { name: '核对', ok: false, lines: ['✗ 改价格 —— 锁着'] },
  ],
  diff: [
    { op: '-', line: '"call": ""' },
    { op: '+', line: '"call": "阿墨"' },
  ],
  changed: [{ line: '怎么叫你：阿墨' }],
  refused: [{ text: '改价格', reason: '锁着', locked: true }],
}

test('tells the work, each thing once, and that it took effect only when the phone agrees', () => {
  const client = { ok: true, lines: ['✓ 读回一致'] }
  // 420 ms reads as 0.4s, and a step without a time shows none. The refusal is not listed again,
  // because a step line already starts with ✗.
  expect(terminalScript(RESULT, { client }).map(({ k, t }) => `${k}: ${t}`)).toEqual([
    'cmd: $ doujuan rewrite --from v1.3',
    'step: ▸ 读懂  0.4s',
    'info: 两件事',
    'stepbad: ▸ 核对',
    'bad: ✗ 改价格 —— 锁着',
    'minus: - "call": ""',
    'plus: + "call": "阿墨"',
    'ok: ✓ 怎么叫你：阿墨',
    'step: ▸ 手机端核实',
    'ok: ✓ 读回一致',
    'ship: v1.3 → v1.4 已生效',
  ])
  // With no client lines, the failed check's heading comes last and no closing line follows.
  expect(terminalScript(RESULT, { client: { ok: false, lines: [] } }).at(-1)?.k).toBe('stepbad')
})

test('a result with holes still gives a script', () => {
  // Without `from_label` the start version comes from the `from` option.
  const odd = { ok: false, steps: [null, { lines: 'x' }], diff: 7, refused: [{}] } as unknown as RewriteResult
  expect(terminalScript(odd, { from: 'v1.0' })[0]?.t).toBe('$ doujuan rewrite --from v1.0')
})
