import { onPhones, type SimulatedPhone } from '@testing/simulatedPhone'
import { test } from 'vitest'
import { decoded, FOLDER } from '@/services/writing/outbox/outbox.testing'
import { seatWriter } from './editor.testing'
import { isFrozen, isLocked } from './rules'

// Two members share a phone on a bad network. They type, dictate and import into letters and books, correct
// words, publish, delete, go from draft to draft, open one editor above another, leave the screen and kill the app.
// Half of them have a draft open in a browser as well, and write on there in whatever copy it shows.

/** Longer than everything that can be under way takes. */
const REST_MS = 6 * 60_000

interface Word {
  word: string
  owner: string
  /** "perhaps lost": a crash came before the phone had stored it, or its correction. */
  state: 'written' | 'corrected' | 'deleted' | 'perhaps lost'
  /** The word that this one corrects. */
  wrong?: Word
  /** The draft that it was in when the writer had that deleted. Without an answer, only the server knows the outcome. */
  deletedIn?: string
}

/** The draft as a browser has it open. */
interface Shown {
  owner: string
  id: string
  rev: number
  body: string
  current_chapter?: number
  chapters?: unknown[]
}

async function writeOnABadDay(phone: SimulatedPhone) {
  const { below, pick, note, fault } = phone
  const w = await seatWriter(phone)
  const words: Word[] = []
  let owner = '1'
  let crashed = false
  await w.signIn(owner)
  w.open()

  const nextWord = (way: string) => `<${way}${words.length}>`
  /** Drafts that were to be deleted. A late request still takes along what was written since it was given up. */
  const doomedDrafts = new Set<string>()
  const owe = (word: string, wrong?: Word) => {
    note(word)
    const id = w.state().draft?.id ?? ''
    words.push({ word, owner, state: 'written', wrong, deletedIn: doomedDrafts.has(id) ? id : undefined })
  }

  const hasBrowser = phone.chance(0.5)
  let shown: Shown | null = null

  async function askInBrowser(method: 'GET' | 'PATCH' | 'POST', path = '', payload?: object) {
    const token = `browser of ${owner}`
    w.world.sessions.set(token, owner)
    const headers = { 'x-token': token }
    return (await w.server.inject({ method, url: `/api/writing/drafts${path}`, payload, headers })).json()
  }

  /** Leaves out drafts whose creation is unanswered: the phone can tell them only by the text that they began with. */
  async function openInBrowser() {
    const { drafts } = await askInBrowser('GET')
    const known = Object.values(w.stored().idMap ?? {})
    const answered = drafts.filter(({ id }: Shown) => known.includes(id))
    shown = answered.length ? { ...pick<Shown>(answered), owner } : null
    note(`the browser shows ${shown?.id} ${shown?.body}`)
  }

  /** A browser that shows another member's draft, or one that is over, opens the next. */
  async function writeInBrowser() {
    if (shown?.owner !== owner) return openInBrowser()
    const { id, rev, current_chapter, body } = shown
    const word = nextWord('browser')
    const text = { body: `${body}\n\n${word}`, base_rev: rev, chapter_idx: current_chapter }
    const { draft } = await askInBrowser('PATCH', `/${id}`, text)
    shown = draft ? { ...draft, owner } : null
    if (!draft) return
    note(`${word} from the browser`)
    words.push({ word, owner, state: 'written', deletedIn: id })
  }

  /** Opens another chapter of a book, or puts the last one first. */
  async function arrangeInBrowser() {
    const count = shown?.chapters?.length ?? 0
    if (shown?.owner !== owner || count < 2) return
    const order = [count, ...Array.from({ length: count - 1 }, (_, index) => index + 1)]
    const calls = [['current', { chapter_idx: 1 + below(count) }] as const, ['chapters/reorder', { order }] as const]
    const [path, payload] = pick(calls)
    const { draft } = await askInBrowser('POST', `/${shown.id}/${path}`, payload)
    note(`the browser shows ${draft?.id} ${draft?.current_chapter} ${draft?.body}`)
    shown = draft ? { ...draft, owner } : null
  }

  const mayType = () => !isFrozen(w.state()) && !isLocked(w.state())

  function type() {
    if (!mayType()) return
    w.type(nextWord('typed'))
    owe(nextWord('typed'))
  }

  function correct() {
    const { body } = w.state()
    const known = words.filter(({ word }) => body.includes(word))
    if (!mayType() || !known.length) return
    const wrong = pick(known)
    wrong.state = 'corrected'
    note(`instead of ${wrong.word}`)
    w.editor().write({ body: body.replace(wrong.word, nextWord('right')) })
    owe(nextWord('right'), wrong)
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

  function polish() {
    w.room.answer = pick(['连载', '整本发'])
    void w.editor().publishing.polish()
  }

  /** Drafts whose publish got no answer. What is written on there becomes a letter, with all that was there before. */
  const perhapsPublished = new Set<string>()
  let publishing = ''

  function publish() {
    publishing = w.state().preview?.draft.id ?? ''
    perhapsPublished.add(publishing)
    void w.editor().publishing.publish()
  }

  /** The writer's own page takes the editor's place, and leads to another draft. */
  function showPublished() {
    perhapsPublished.delete(publishing)
    w.goBack()
    if (!w.depth()) w.open()
  }

  function publishOrGoBack() {
    const { backToEdit, giveUp } = w.editor().publishing
    void pick([publish, publish, backToEdit, giveUp])()
  }

  /**
   * The phone has a moment in the background before anything else happens to it. Nobody closes an editor that
   * says that it could not store the words yet.
   */
  async function putAway() {
    w.editor().setActive(false)
    phone.trouble.storage = 0
    do await phone.pass(1000)
    while (w.state().outboxView.unstored)
    if (w.room.tape !== null || w.room.recordingMode) fault('the microphone is on in the background')
  }

  /** What waits in the stored queue for a draft, or for any. */
  const waiting = (draftKey?: string) => {
    const { resolveId } = w.app().outbox
    const ops = (w.stored().ops ?? []).filter(
      (op) => op.type !== 'delete' && (!draftKey || resolveId(op.draftKey) === resolveId(draftKey)),
    )
    return ops.map((op) => ('body' in op ? op.body : 'uri' in op ? decoded(w.files.get(op.uri)) : '')).join()
  }

  w.room.onDelete = (draftKey, body, done) => {
    const id = w.app().outbox.resolveId(draftKey)
    const chapters = w.draftsOf(owner).find((draft) => draft.id === id)?.chapters ?? []
    const text = [body, waiting(draftKey), ...chapters.map((chapter) => chapter.body)].join()
    const doomed = words.filter(({ word }) => text.includes(word))
    note(`deletes ${id}: ${doomed.map(({ word }) => word)}`)
    for (const word of doomed) {
      word.deletedIn = id
      // It came back after an earlier deletion, and this one may fail.
      if (word.state === 'deleted') word.state = 'written'
    }
    doomedDrafts.add(id)
    done.then(
      () => {
        note(`deleted ${id}`)
        for (const word of doomed) word.state = 'deleted'
      },
      () => note(`could not delete ${id}`),
    )
  }

  async function remove() {
    // Only where the stored queue is up to date can it tell what the draft holds.
    if (refusals) return
    w.room.answer = '删掉'
    const asked = w.room.dialogs.length
    const editor = w.editor()
    const { body } = editor.getSnapshot()
    void editor.removeDraft().then(() => {
      // Words that are no draft yet are cleared without a question.
      if (editor.getSnapshot().body || w.room.dialogs.length > asked) return
      for (const word of words) if (body.includes(word.word)) word.state = 'deleted'
    })
    // Nobody does anything else before the question is there.
    await phone.pass(200)
  }

  const reopen = () => w.open()
  const listed = () => w.draftsOf(owner).filter(({ post }) => !post)

  function openFromList() {
    if (listed().length) w.open({ draftId: pick(listed()).id })
  }

  function openAbove() {
    if (w.depth() < 3) w.openAbove(pick([{}, {}, { kind: 'book' }, { draftId: listed()[0]?.id }]))
  }

  const goBack = () => w.depth() > 1 && w.goBack()

  async function lookAway() {
    await putAway()
    w.editor().setActive(true)
    phone.trouble.storage = refusals
  }

  /** The phone could not read its own id, so until the next start the server took it for another device. */
  let wasStranger = false
  async function startAgain() {
    await w.kill()
    wasStranger ||= w.app().getClientId() !== phone.disk.get('lanhe_client_id')
  }

  async function restart() {
    await putAway()
    phone.trouble.storage = refusals
    await startAgain()
    // The sign-in, too, may have been unreadable.
    if (!w.app().auth.getSnapshot().user) await w.signIn(owner)
    w.open()
  }

  /** The app dies in the middle of it all, and the list of drafts may not come at the next start. */
  async function crash() {
    if (refusals) return
    crashed = true
    const kept = [waiting(), ...w.draftsOf(owner).flatMap(({ chapters }) => chapters.map(({ body }) => body))].join()
    for (const word of words) {
      if (word.owner !== owner || kept.includes(word.word)) continue
      for (let one: Word | undefined = word; one && one.state !== 'deleted'; one = one.wrong) one.state = 'perhaps lost'
    }
    if (phone.chance(0.5)) w.goOffline()
    await startAgain()
    w.open()
  }

  async function changeUser() {
    await putAway()
    owner = pick(['1', '2'])
    await w.signIn(owner)
    w.editor().setActive(true)
    await phone.pass(100)
    phone.trouble.storage = refusals
  }

  const trouble = pick([0.1, 0.3, 0.5])
  const refusals = pick([0, 0, 0.1, 0.4])
  function changeNetwork() {
    w.goOnline()
    phone.trouble.network = trouble
    if (phone.chance(0.3)) w.goOffline()
    w.toFront()
  }

  const writing = [type, type, type, type, hold, hold, talkOn, importFile]
  const steps = [...writing, ...writing, tap, startNew, changeChapter, changeChapter, polish, polish]
  steps.push(correct, correct, correct, openFromList, openFromList, openAbove, openAbove, goBack, goBack)
  steps.push(reopen, reopen, restart, crash, remove, remove, changeUser, changeNetwork, changeNetwork)
  const inBrowser = [openInBrowser, openInBrowser, writeInBrowser, writeInBrowser, writeInBrowser, arrangeInBrowser]
  if (hasBrowser) steps.push(...inBrowser, lookAway, lookAway)
  Object.assign(phone.trouble, { network: trouble, storage: refusals })
  for (let turn = 0; turn < 60; turn++) {
    const step = w.state().preview ? publishOrGoBack : pick(steps)
    note(step.name)
    await step()
    await phone.pass(below(pick([30, 300, 1500, 5000, 30_000])))
    if (w.room.happened.splice(0).includes('published')) showPublished()
  }

  await putAway()
  w.goOnline()
  // A phone that could not read the consent took it for a refusal, and kept the recordings.
  void w.app().setAiConsent(true)
  await phone.pass(REST_MS)
  const { busy, pendingAudio } = w.state()
  if (busy || pendingAudio.length) fault(`the editor still waits: ${busy} ${pendingAudio}`)
  for (const id of ['1', '2']) {
    await w.signIn(id)
    await phone.pass(REST_MS)
  }

  const count = (chapters: { body: string }[], word: string) =>
    chapters.map(({ body }) => body.split(word).length - 1).reduce((sum, times) => sum + times, 0)
  for (const id of ['1', '2']) {
    const chapters = w.draftsOf(id).flatMap((draft) => draft.chapters.map((one) => ({ ...one, draft: draft.id })))
    const sentUnknown = chapters.filter(({ post, draft }) => post && perhapsPublished.has(draft))
    const others = chapters.filter((chapter) => !sentUnknown.includes(chapter))
    for (const { word, owner, state, deletedIn } of words) {
      const wasDeleted = deletedIn && !w.draftsOf(owner).some((draft) => draft.id === deletedIn)
      const isUnknown = state === 'perhaps lost' || wasDeleted
      // A deleted letter may come back when its creation got no answer, with a word that was corrected since.
      const mayReturn = deletedIn && w.app().isLocalId(w.app().outbox.resolveId(deletedIn))
      const most = id === owner && (mayReturn || (state !== 'corrected' && state !== 'deleted')) ? 1 : 0
      const [times, sent] = [count(others, word), count(sentUnknown, word)]
      // Where two devices have changed one paragraph, both versions stay.
      if ((hasBrowser || wasStranger) && id === owner && times + sent > most) continue
      if (hasBrowser && id === owner && state !== 'written') continue
      if (times === most || (id === owner && times === 0 && (sent === 1 || isUnknown))) continue
      const all = chapters.map(({ body, post }) => (post ? `(${body})` : body)).join('|')
      fault(`${word} of member ${owner} is ${times} and ${sent} times with ${id}: ${all}`)
    }
  }
  // What a crash leaves in the cache is the system's to clear away.
  const left = [...w.files.keys()].filter((uri) => uri.startsWith(FOLDER) || !crashed)
  if (!refusals && left.length) fault(`files are left: ${left}`)
  await w.server.close()
}

test(
  'every word ends up once in its writer’s drafts, at least once if two devices wrote, and no file is left',
  { timeout: 1_800_000 },
  () => onPhones(20, writeOnABadDay),
)
