/*
 * Feeds hand-made room events to the subtitle rules and compares the line that each side would
 * show. Text cleaning is checked alone, merging on a state that lives through one list of events,
 * and the hold-back of early events through `createSubtitles`, which keeps its state to itself.
 */
import { expect, test } from 'vitest'
import type { Fields } from '@/lib/shape'
import { cleanRtcSubtitleText, createRtcSubtitleState, createSubtitles, mergeRtcSubtitle } from './subtitles'

/**
 * One character more than a tag may hold: the pattern takes 1 to 80 between the bars, so these 81
 * must survive the cleaning.
 */
const LONG_TAG = `<|${'x'.repeat(81)}|>`

test.each([
  ['<|zh|>\ufeff你\u0007好', '你好'],
  [' one\r\n  two\rthree\u3000\u3000four\tfive ', 'one two three four\tfive'],
  [LONG_TAG, LONG_TAG],
])('%j is cleaned', (text, cleaned) => {
  expect(cleanRtcSubtitleText(text)).toBe(cleaned)
})

/**
 * The id is a number here while the merge gets '7' as text, so the speaker must be compared as
 * text.
 */
const agent = (text: string, more: Fields = {}) => ({ userId: 7, text, ...more })
/**
 * Has no `userId`, so the speaker is found through the fallback to `senderUserId`; whoever is not
 * the agent counts as the user.
 */
const user = (text: string, more: Fields = {}) => ({ senderUserId: 'me', text, ...more })

// biome-ignore format: one case a line
test.each<[string, Fields[], (string | undefined)[]]>([
  ['the agent’s sentences take their places', [agent('world', { sequence: 1 }), agent('Hello', { sequence: -2 }), agent('你好', { sequence: 2 })], ['world', 'Hello world', 'Hello world你好']],
  ['the user’s replace each other', [user('一', { sequence: 2 }), user('二', { sequence: 3 }), user('一啊', { sequence: 2 })], ['一', '二', undefined]],
  ['only a later round clears a side', [agent('一', { roundId: 4, sequence: 3 }), agent('二', { roundId: 3 }), user('三'), agent('四', { roundId: '5' })], ['一', undefined, '三', '四']],
  ['less progress counts only when it is final', [user('一', { lastCharPos: 8 }), user('二', { lastCharPos: 5 }), user('三', { lastCharPos: 5, definite: true })], ['一', undefined, '三']],
  ['progress is the length unless it is told', [agent('一二'), agent('一'), agent('一二三', { lastCharPos: null })], ['一二', undefined, undefined]],
  ['no words or no speaker', [user('  '), { text: '一' }], [undefined, undefined]],
])('%s', (_name, events, shown) => {
  const state = createRtcSubtitleState()
  // An undefined stands for an event that was dropped. In the first row sequence -2 is raised to 0
  // and so sorts before 1, which gives 'Hello world'.
  expect(events.map((event) => mergeRtcSubtitle(state, event, '7')?.text)).toEqual(shown)
})

test('the last 32 events wait until the agent is known', () => {
  const shown: string[] = []
  const subtitles = createSubtitles(({ role, text }) => shown.push(`${role} ${text}`))
  for (let roundId = 0; roundId < 40; roundId++) subtitles.apply(agent(String(roundId), { roundId }))
  expect(shown).toEqual([])
  // Meeting the agent replays what was held, in order. Of rounds 0 to 39 the last 32 remain, so
  // the first one shown is 8.
  subtitles.meetAgent('7')
  expect([shown.length, shown[0], shown.at(-1)]).toEqual([32, 'assistant 8', 'assistant 39'])
})
