/*
 * Throws random adds, replaces and requests at the store and keeps a model of its answers: which
 * notes were told as kept, which were revoked, which were sent. Results and the raw disk are held
 * against that model, and a mismatch goes to `fault`. Each text carries its own facts, 一次 for a
 * once-note and 私 for a private one, so a request can be judged by the texts it returns.
 */
import { onPhones, type SimulatedPhone } from '@testing/simulatedPhone'
import { expect, test, vi } from 'vitest'
import type { PhoneNote } from '../note'

// The real store on a disk that is slow, refuses, drops writes and loses their answers, under calls
// that overlap, a clock that is set back, and a phone that is switched off in the middle of it all.

const ME = 'u:1'
const NOTES = `lanhe_phone_notes_v1:${ME}`
const TOMBS = `lanhe_phone_notes_tomb_v1:${ME}`
const LEDGER = `lanhe_phone_notes_once_spent_v1:${ME}`
const THINGS = ['钥匙', '护照', '雨伞', '眼镜']
/** Longer than everything that can be under way takes. */
const REST_MS = 10_000

async function play(phone: SimulatedPhone) {
  const { disk, garbled, fault, note, chance, below, pick } = phone
  phone.trouble.storage = pick([0, 0.05, 0.1, 0.2])
  phone.trouble.droppedWrites = phone.trouble.storage
  const start = () => phone.start(() => import('./phoneNotes'))
  let store = await start()

  // The running number makes each text unique, so a text seen twice is the same note twice.
  let asked = 0
  const confirmed: string[] = []
  const revoked = new Set<string>()
  const sent = new Set<string>()
  const onDisk = (): string[] => JSON.parse(disk.get(NOTES) ?? '[]').map(({ text }: PhoneNote) => text)

  async function add() {
    const thing = pick(THINGS)
    const once = chance(0.4) || undefined
    const revokeOld = chance(0.2) || undefined
    const egress = chance(0.8)
    const scope = chance(0.3) ? 'session' : 'device'
    const text = `${thing}在${++asked}号${once ? '一次' : ''}${egress ? '' : '私'}`
    // Taken before the await: a note confirmed while the revoke is under way may be newer than it,
    // and may then still go out.
    const older = confirmed.filter((other) => other.startsWith(thing))
    const result = await store.addPhoneNoteDetailed(ME, { scope, text, egress, once, revokeOld })
    note(`${scope} ${text}${revokeOld ? ', revoking' : ''}: ${JSON.stringify(result)}`)
    // A full phone answers `ok: false` with `revoked: true`: the revoke counts though its own note
    // found no room.
    if (revokeOld && (result.ok || result.revoked)) for (const other of older) revoked.add(other)
    if (result.ok) confirmed.push(text)
    if (result.ok && scope === 'device' && !onDisk().includes(text)) fault(`told as stored: ${text}`)
  }

  async function request() {
    const context = await store.phoneNotesForRequest(ME, () => phone.wait(below(100)).then(() => ({})))
    for (const text of context?.phoneNotes ?? []) {
      if (text.includes('一次') && sent.has(text)) fault(`sent again: ${text}`)
      if (text.includes('私') || revoked.has(text)) fault(`sent against the user's word: ${text}`)
      if (garbled.has(TOMBS)) fault(`sent without tombstones: ${text}`)
      sent.add(text)
    }
  }

  for (let round = 0; round < 30; round++) {
    if (chance(0.1)) vi.setSystemTime(Date.now() - 3_600_000)
    garbled.clear()
    if (chance(0.2)) garbled.add(pick([NOTES, TOMBS, LEDGER]))
    const before = onDisk()
    let replaces = 0

    const replace = () => {
      // Counted at the call, whatever its result, since a replace that reports failure may still
      // have taken a note out.
      replaces++
      return store.replacePhoneNote(ME, 1 + below(8))
    }
    const calls = Array.from({ length: 1 + below(4) }, () => pick([add, add, request, request, replace])())
    if (chance(0.15)) {
      // The calls are not awaited here, so the new start can fall in the middle of their work.
      await phone.pass(below(300))
      store = await start()
    } else await Promise.all([phone.pass(REST_MS), ...calls])

    const lost = before.filter((text) => !onDisk().includes(text))
    // Each replace may cost one note, so 2 replaces excuse 2 missing texts. Adds excuse none.
    if (lost.length > replaces) fault(`lost: ${lost}`)
    if (new Set(onDisk()).size < onDisk().length) fault(`doubled: ${onDisk()}`)
  }
  return { sent: sent.size, revoked: revoked.size }
}

test('no note is lost or written over, none goes out against the user’s word, a once-note never twice', async () => {
  const seen = { sent: 0, revoked: 0 }
  await onPhones(100, async (phone) => {
    const { sent, revoked } = await play(phone)
    seen.sent += sent
    seen.revoked += revoked
  })
  // A store that sends and withdraws nothing would pass all of the above.
  expect(Math.min(seen.sent, seen.revoked)).toBeGreaterThan(0)
}, 60_000)
