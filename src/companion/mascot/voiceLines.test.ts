/*
 * Checks the recorded lines' count and lookup.
 */
import { expect, test } from 'vitest'
import { LOCAL_VOICE_GIRL } from './voiceLines'

test('a line is found by its exact text only, with its own clip', () => {
  expect(LOCAL_VOICE_GIRL.size).toBe(44)
  expect(LOCAL_VOICE_GIRL.get('人呢？')).toMatch('g001')
  expect(LOCAL_VOICE_GIRL.get('篮子我没能还原，网络好了我再对一遍。')).toMatch('g034')
  // The plain question mark differs from the full-width one.
  expect(LOCAL_VOICE_GIRL.get('人呢?')).toBeUndefined()
})
