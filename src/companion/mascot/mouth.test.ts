/*
 * Feeds followVoice its own last result to check opening and closing.
 */
import { expect, test } from 'vitest'
import { followVoice, mouthFrame } from './mouth'

test('the mouth opens at once with a loud sound and closes little by little', () => {
  let open = 0
  const mouths = [1, 0, 0, 0, 0].map((loudness) => {
    open = followVoice(open, loudness)
    return mouthFrame(open)
  })
  // The openings are about 0.7, 0.455, 0.296, 0.192 and 0.125.
  expect(mouths).toEqual(['talk_open', 'talk_half', 'talk_half', 'talk_half', 'talk_closed'])
  expect([0.18, 0.5].map(mouthFrame)).toEqual(['talk_half', 'talk_open'])
})
