import { test } from 'vitest'
import { onPhones, type SimulatedPhone } from '../../../../scripts/simulatedPhone'
import { seatWriter } from './editor.testing'
import { isFrozen } from './rules'

// Two members share a phone on a bad network. They type, dictate and import into letters and books, go from
// draft to draft, leave the screen and kill the app. Nobody ever deletes a word.

/** Longer than everything that can be under way takes. */
const REST_MS = 6 * 60_000

async function writeOnABadDay(phone: SimulatedPhone) {
  const { below, pick, note, fault } = phone
  const w = await seatWriter(phone)
  const words: { word: string; owner: string }[] = []
  let owner = '1'
  await w.signIn(owner)
  w.open()

  const nextWord = (way: string) => `<${way}${words.length}>`
  const owe = (word: string) => {
    note(word)
    words.push({ word, owner })
  }

  function type() {
    if (isFrozen(w.state())) return
    w.type(nextWord('typed'))
    owe(nextWord('typed'))
  }

  async function hold() {
    if (await w.touch(500 + below(2000), nextWord('said'))) owe(nextWord('said'))
  }

  const tap = () => w.touch(100)

  function talkOn() {
    if (w.say(nextWord('said'))) owe(nextWord('said'))
  }

  async function importFile() {
    if (w.state().busy) return
    w.pick('a.txt', nextWord('read'))
    owe(nextWord('read'))
    await phone.pass(0)
  }

  function startNew() {
    w.room.answer = pick(['写一封信', '写一本书'])
    void w.editor().askNew()
  }

  function changeChapter() {
    const { chapters } = w.editor()
    const { kind, draft } = w.state()
    w.room.answer = '写成书'
    const idx = 1 + below(draft?.chapters?.length ?? 1)
    if (kind === 'book') void pick([chapters.add, () => chapters.open(idx), () => chapters.moveChapter(idx, -1)])()
    else if (draft) void chapters.turnIntoBook()
  }

  function polishOrGoBack() {
    const { publishing } = w.editor()
    w.room.answer = '连载'
    void (w.state().preview ? pick([publishing.backToEdit, publishing.giveUp]) : publishing.polish)()
  }

  /** The phone has a moment in the background before anything else happens to it. */
  async function putAway() {
    w.editor().setActive(false)
    await phone.pass(1000)
    if (w.room.tape !== null || w.room.recordingMode) fault('the microphone is on in the background')
  }

  const reopen = () => w.open()

  async function restart() {
    await putAway()
    await w.kill()
    w.open()
  }

  async function changeUser() {
    await putAway()
    owner = pick(['1', '2'])
    await w.signIn(owner)
    w.editor().setActive(true)
    await phone.pass(100)
  }

  const trouble = pick([0.1, 0.3, 0.5])
  function changeNetwork() {
    w.goOnline()
    phone.trouble.network = trouble
    if (phone.chance(0.3)) w.goOffline()
    w.toFront()
  }

  const writing = [type, type, type, type, hold, hold, talkOn, importFile]
  const steps = [...writing, ...writing, tap, startNew, changeChapter, changeChapter, polishOrGoBack]
  steps.push(reopen, reopen, restart, changeUser, changeNetwork, changeNetwork)
  phone.trouble.network = trouble
  for (let turn = 0; turn < 60; turn++) {
    const step = w.state().preview ? polishOrGoBack : pick(steps)
    note(step.name)
    await step()
    await phone.pass(below(pick([30, 300, 1500, 5000, 30_000])))
  }

  await putAway()
  w.goOnline()
  await phone.pass(REST_MS)
  const { busy, pendingAudio } = w.state()
  if (busy || pendingAudio.length) fault(`the editor still waits: ${busy} ${pendingAudio}`)
  for (const id of ['1', '2']) {
    await w.signIn(id)
    await phone.pass(REST_MS)
  }

  const all = { '1': w.texts('1').join(), '2': w.texts('2').join() }
  for (const { word, owner } of words) {
    for (const [id, text] of Object.entries(all)) {
      const times = text.split(word).length - 1
      if (times !== (id === owner ? 1 : 0)) fault(`${word} of member ${owner} is ${times} times with ${id}: ${text}`)
    }
  }
  if (w.files.size) fault(`files are left: ${[...w.files.keys()]}`)
  await w.server.close()
}

test('every word ends up once in its writer’s drafts, and no file is left', { timeout: 1_800_000 }, () =>
  onPhones(20, writeOnABadDay),
)
