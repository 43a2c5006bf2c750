/*
 * Checks the touch lines against the recorded ones, and how repeats are avoided.
 */
import { expect, test } from 'vitest'
import { createTouchAnswers, HOLD_REACTION, TOUCH_REACTIONS } from './touchZones'
import { LOCAL_VOICE_GIRL } from './voiceLines'

test('every line is a recorded one, so a touch is answered without the network', () => {
  const lines = [...Object.values(TOUCH_REACTIONS), HOLD_REACTION].flatMap((reaction) => reaction.lines)
  expect(lines.filter((line) => !LOCAL_VOICE_GIRL.has(line))).toEqual([])
})

test('each part remembers its own last line, and all hugs share one', () => {
  // Random 0 takes the first line left after dropping the last one. Hugs on nose and belly share a
  // memory, so the second hug moves on.
  const answer = createTouchAnswers(() => 0)
  const lines = [answer('nose'), answer('nose', true), answer('belly', true), answer('nose')].map(({ line }) => line)
  expect(lines).toEqual([
    '哎哟，鼻子疼！轻点儿。',
    '嗯……抱着挺好的。',
    '你要抱多久？我也不着急。',
    '别捏鼻子，我呼吸不了啦。',
  ])
})
