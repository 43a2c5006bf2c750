/*
 * Checks what a request looks like once it has been through scrubOutgoing, with and without
 * consent, and that the input isn't altered.
 */
import { expect, test } from 'vitest'
import { bodyConsentOf, leakedBodyKeys, scrubOutgoing } from './bodyPrivacy'

/**
 * A new object on every call, so a mutated input shows up against a second copy. The ids and the
 * audio hold "5kg" and "175cm" on purpose.
 */
const request = () => ({
  sessionId: 'c-5kg81x',
  client_msg_id: 'm_175cm_2',
  audio: 'AAAA65KGbmi9',
  text: '我65公斤',
  context: { notes: ['减到120斤'], body: { latestKg: 65, weights14: [66, 65] }, bodyShared: true },
})

test('without consent no body data leaves, and the ids and the recording stay whole', () => {
  const given = request()
  const sent = scrubOutgoing(given, false)
  expect(sent).toEqual({
    ...given,
    text: '我〔体重〕',
    context: { notes: ['减到〔体重〕'], body: null, bodyShared: false },
  })
  expect(leakedBodyKeys(sent)).toEqual([])
  expect(given).toEqual(request())
})

test('with consent the request leaves as it is', () => {
  const sent = scrubOutgoing(request(), true)
  expect(sent).toEqual(request())
  // The request is listed twice, yet each key is reported once.
  expect(leakedBodyKeys([sent, sent])).toEqual(['latestKg', 'weights14'])
})

test('only true is consent', () => {
  const answers = [true, 'true', 1, undefined].map((cloudBodyConsent) => bodyConsentOf({ cloudBodyConsent }))
  expect(answers).toEqual([true, false, false, false])
})
