import { onPhones, type SentRequest, type SimulatedPhone } from '@testing/simulatedPhone'
import { test } from 'vitest'
import { fieldsOf, parseJson } from '@/lib/shape'
import { decoded, FOLDER, openDesk, QUEUE_KEY } from './outbox.testing'

// The real outbox and sign-in against the stand-in server. Members share a phone: they type, speak, import,
// delete, sign in and out and kill the app, on a network and a storage that fail now and then.

/** Longer than everything that can be under way takes. */
const REST_MS = 6 * 60_000

/** Every word names its letter, and so its member. A typed text is its version's number. */
interface Letter {
  name: string
  owner: string
  key: string
  typed: number
  /** The oldest version that may end up on the server; 0 when even the letter may be lost. */
  atLeast: number
  /** Spoken and imported words in their order; one that a kill caught before it was stored is not owed. */
  added: { word: string; owed: boolean; op_id?: string }[]
  state: 'open' | 'closed' | 'deleted' | 'perhaps deleted'
  /** One of its ops left while the storage was failing, so a kill makes the phone forget that it did. */
  leftUnstored?: boolean
  /** The kill came: that op may now arrive at any time. */
  unordered?: boolean
}

const versionIn = (text = '') => Number(text.match(/\/typed(\d+);/)?.[1] ?? 0)

async function shareAPhone(phone: SimulatedPhone) {
  const { chance, below, pick, note, fault, trouble } = phone
  const desk = await openDesk(phone)
  const members = ['1', '2']
  const letters: Letter[] = []
  const isSound = chance(0.6)

  const onServer = ({ owner, name }: Letter) => desk.draftsOf(owner).filter(({ title }) => title === name)
  const bodyOf = (letter: Letter) => onServer(letter)[0]?.current.body ?? ''
  const onDisk = (text: string) => phone.disk.get(QUEUE_KEY)?.includes(text) ?? false

  phone.connect(desk.server, ({ path, headers, body }: SentRequest) => {
    if (!path.startsWith('/api/writing')) return
    const fields = fieldsOf(parseJson(body))
    const words = body + decoded(fields.audio) + decoded(fields.contentBase64)
    const letter = letters.find(({ name }) => words.includes(name))
    if (!letter) return
    if (desk.holders.get(headers['x-token'] ?? '') !== letter.owner) fault(`${letter.name} left with another's token`)
    if (fields.audio && !app.aiAllowed()) fault('a recording left without consent')
    if (onDisk(String(fields.op_id))) return
    letter.leftUnstored = true
    if (isSound) fault('an op left before it was stored')
  })

  let app = await desk.start()
  const shownUser = () => app.auth.getSnapshot().user?.id

  function newLetter(owner: string) {
    const name = `<${letters.length}>`
    const letter: Letter = {
      name,
      owner,
      key: '',
      typed: 1,
      atLeast: 1,
      added: [],
      state: 'closed',
    }
    letters.push(letter)
    void app.outbox.createDraft({ title: name, body: `${name}/typed1;` }).then((key) => {
      if (letter.state === 'closed') Object.assign(letter, { key, state: 'open' })
    })
  }

  /** A step of the editor, on a letter of the one who is signed in. */
  const onLetter = (name: string, step: (letter: Letter, draftKey: string) => void) =>
    Object.defineProperty(
      () => {
        const owner = app.outbox.currentOwner()
        if (!owner) return
        if (owner !== shownUser()) fault('the outbox has another owner than the screens show')
        const open = letters.filter((letter) => letter.owner === owner && letter.state === 'open')
        if (!open.length || chance(0.1)) return newLetter(owner)
        const letter = pick(open.slice(-2))
        step(letter, chance(0.5) ? letter.key : app.outbox.resolveId(letter.key))
      },
      'name',
      { value: name },
    )

  // Always on revision 0: the server puts back all that was spoken and imported.
  const type = onLetter('type', (letter, draftKey) => {
    letter.atLeast = ++letter.typed
    const body = `${letter.name}/typed${letter.typed};`
    void app.outbox.saveText({ draftKey, title: letter.name, body, lang: 'zh', base_rev: 0 }).then(() => {
      if (isSound && Math.max(storedVersion(letter), versionIn(bodyOf(letter))) < versionIn(body)) {
        if (letter.state === 'open') fault(`${body} was taken and not stored`)
      }
    })
  })

  const add = onLetter('speak or import', (letter, draftKey) => {
    const added: Letter['added'][number] = { word: `${letter.name}/added${letter.added.length};`, owed: true }
    letter.added.push(added)
    const uri = desk.fileOf(added.word)
    const queued = chance(0.7)
      ? app.outbox.addAudio({ draftKey, uri })
      : app.outbox.addImport({ draftKey, uri, name: 'a.txt' })
    void queued.then((op_id) => {
      added.op_id = op_id
      if (isSound && desk.files.has(uri)) fault('the cache keeps a file that was copied')
    })
  })

  const remove = onLetter('delete', (letter, draftKey) => {
    // While the queue is unread, no editor can be showing an earlier run's local key.
    if (app.isLocalId(app.outbox.resolveId(draftKey)) && !app.outbox.localSnapshot(draftKey)) return
    letter.state = 'perhaps deleted'
    app.outbox.deleteDraft(draftKey).then(
      () => Object.assign(letter, { state: 'deleted' }),
      () => {},
    )
  })

  function storedVersion({ name }: Letter) {
    const texts = (desk.stored().ops ?? []).flatMap((op) => ('body' in op && op.title === name ? [op.body] : []))
    return versionIn(texts.at(-1))
  }

  async function restart() {
    await phone.pass(0)
    for (const letter of letters) {
      letter.atLeast = Math.min(letter.atLeast, storedVersion(letter) || versionIn(bodyOf(letter)))
      letter.unordered ||= letter.leftUnstored
      for (const added of letter.added) {
        added.owed &&= bodyOf(letter).includes(added.word) || onDisk(added.op_id ?? '?')
        if (isSound && added.op_id && !added.owed && letter.state === 'open') fault(`${added.word} was not stored`)
      }
      // The editor would not find it again.
      if (letter.state === 'open' && !onDisk(letter.key)) letter.state = 'closed'
      if (letter.state === 'deleted' && !isSound) letter.state = 'perhaps deleted'
    }
    app = await desk.start()
  }

  const signIn = () => app.auth.getSnapshot().ready && void app.auth.loginDone(desk.registration(pick(members)))
  const signOut = () => void app.auth.logout().catch(() => {})
  const expire = () => desk.world.sessions.clear()
  const consent = () => void app.setAiConsent(chance(0.6)).catch(() => {})
  const toFront = () => desk.toFront()

  async function deleteAccount() {
    const id = app.outbox.currentOwner()
    if (!id || !isSound) return
    desk.world.members.delete(id)
    members[members.indexOf(id)] = `${id}0`
    for (const letter of letters) if (letter.owner === id) letter.state = 'deleted'
    await Promise.all([app.auth.logout(true), phone.pass(5000)])
    if (onDisk(`"owner":"${id}"`)) fault('a deleted account has left ops behind')
  }

  const writing = [type, type, type, type, type, type, add, add, add, add]
  const steps = [...writing, ...writing, remove, restart, restart, restart, signIn, signIn, signOut, expire]
  steps.push(consent, toFront, ...(chance(0.3) ? [deleteAccount] : []))
  Object.assign(trouble, { network: pick([0.1, 0.3, 0.6]), storage: isSound ? 0 : pick([0.05, 0.3]) })
  for (let turn = 0; turn < 70; turn++) {
    const step = !app.outbox.currentOwner() && chance(0.4) ? signIn : pick(steps)
    note(step.name)
    await step()
    await phone.pass(below(pick([30, 30, 1000, 5000, 30_000])))
  }

  // All is well again, and each member comes by once. Nobody opens the editor.
  Object.assign(trouble, { network: 0, storage: 0 })
  void app.setAiConsent(true)
  await phone.pass(REST_MS)
  for (const id of members) {
    void app.auth.loginDone(desk.registration(id))
    await phone.pass(REST_MS)
  }
  app = await desk.start()
  await phone.pass(REST_MS)

  if (desk.stored().ops?.length) fault(`the queue holds ${JSON.stringify(desk.stored().ops)}`)
  if ([...desk.files.keys()].some((uri) => uri.startsWith(FOLDER))) fault('a file is left')
  for (const id of members)
    if (desk.draftsOf(id).some(({ title, current }) => !title && !current.body)) fault('an empty draft was made')
  for (const letter of letters) {
    const { name, state, added } = letter
    const [copies, body] = [onServer(letter).length, bodyOf(letter)]
    // Where the creation got no answer, the phone could not say what to delete.
    const isNamed = !app.isLocalId(app.outbox.resolveId(letter.key))
    if (copies > (state === 'deleted' && isNamed ? 0 : 1)) fault(`${name} (${state}) is on the server ${copies} times`)
    if (state.endsWith('deleted')) continue
    if (!letter.unordered && versionIn(body) < letter.atLeast) fault(`${name} lost typed words: ${body}`)
    const arrived: string[] = body.match(/<\d+>\/added\d+;/g) ?? []
    const due = added.filter(({ word, owed }) => owed || arrived.includes(word)).map(({ word }) => word)
    if (letter.unordered) for (const words of [arrived, due]) words.sort()
    if (String(arrived) !== String(due)) fault(`${name} has ${arrived} for ${due}`)
  }
  await desk.server.close()
}

test('all arrives, in order, once and in the right account, and no file is left', { timeout: 1_800_000 }, () =>
  onPhones(25, shareAPhone),
)
