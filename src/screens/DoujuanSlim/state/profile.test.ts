import { expect, test } from 'vitest'
import { emptyRecord, type SlimProfile } from '@/companion/coach/rules/record'
import { stateOf } from '@/companion/coach/rules/weights'
import { judgeProfile, type ProfileFields } from './profile'

const NOW = 1_800_000_000_000

const stateWith = (profile: SlimProfile, kg: number) =>
  stateOf({ ...emptyRecord(), profile, weights: [{ t: NOW, v: kg }] })

test.each<[string, SlimProfile, number, ProfileFields, SlimProfile, RegExp?]>([
  ['a pause refuses no goal, and stays', { paused: true }, 80, { goal: 'keep' }, { goal: 'keep' }],
  ['a slip put right', { age: 3, paused: true }, 80, { age: 30, goal: 'cut' }, { age: 30, goal: 'cut', paused: false }],
  ['the card’s own height', {}, 45, { heightCm: 170, goal: 'cut' }, { heightCm: 170, bmiRefusedAt: NOW }, /再瘦我不陪/],
  [
    'a height after the goal',
    { goal: 'cut' },
    45,
    { heightCm: 170 },
    { heightCm: 170, bmiRefusedAt: NOW, goal: null },
    /再瘦/,
  ],
  ['a refusal that holds', { bmiRefusedAt: NOW - 1000 }, 70, { goal: 'lean' }, {}, /刚才说过啦/],
])('%s', (_, profile, kg, asked, fields, refusal) => {
  expect(judgeProfile(stateWith(profile, kg), asked, null, NOW)).toEqual({
    fields,
    refusal: refusal && expect.stringMatching(refusal),
  })
})
