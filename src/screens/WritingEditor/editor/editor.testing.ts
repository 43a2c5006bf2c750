import type { SimulatedPhone } from '@testing/simulatedPhone'
import type { PickedDocument } from '@/platform/contract'
import type { Recorder } from '@/platform/sound/contract'
import { openDesk } from '@/services/writing/outbox/outbox.testing'
import { pngOf } from '../../../../server/media/picture'
import { paceOf } from '../../../../server/routes/writing/drafts'
import { writerOf } from '../../../../server/writing/writers'
import type { Editor, EditorParams } from './editor'

// A writer at a simulated phone: the real editor, outbox, recorder queue and sign-in, before the stand-in server.

const PHOTO = Buffer.from(pngOf(4, 3, () => [1, 2, 3])).toString('base64')

export async function seatWriter(phone: SimulatedPhone) {
  const desk = await openDesk(phone)
  // The phone's clock stands still while the server works.
  paceOf(desk.world).polishMs = 0
  const room = {
    /** What the microphone has caught since it last began to record; null while it is off. */
    tape: null as string | null,
    /** A phone call has paused the recorder. */
    ringing: false,
    recordingMode: false,
    readyAfterMs: 50,
    micWorks: true,
    /** How long a photo takes out of the picker. */
    pickerMs: 0,
    picked: null as PickedDocument | null,
    /** The beginning of the button that the writer presses in any dialog. */
    answer: '',
    dialogs: [] as string[],
    /** Hears of each deletion as it begins, with the text that was on the desk. */
    onDelete: (_draftKey: string, _body: string, _done: Promise<void>) => {},
    /** What 豆卷 said, and where the editor gave up its place. */
    happened: [] as string[],
    sent: [] as string[],
  }

  function createRecorder(): Recorder {
    const recorder = {
      uri: null as string | null,
      get recording() {
        return room.tape !== null && !room.ringing
      },
      async prepare() {
        await phone.wait(room.readyAfterMs)
        recorder.uri = null
        if (!room.micWorks) throw new Error('no microphone')
      },
      record: () => void Object.assign(room, { tape: '' }),
      async stop() {
        // The server hears nothing in a file of one blank.
        if (room.tape !== null) recorder.uri = desk.fileOf(room.tape || ' ')
        room.tape = null
        await phone.reach(0)
      },
      level: () => -30,
      remove() {},
    }
    return recorder
  }

  async function launch() {
    const app = await desk.start()
    void app.loadAiConsent()
    Object.assign(room, { tape: null, recordingMode: false })
    Object.assign((await import('@/platform/sound/microphone')).microphone, {
      createRecorder,
      permission: async () => ({ granted: true }),
    })
    ;(await import('@/platform/sound/audio')).audio.setMode = async ({ recording }) => {
      room.recordingMode = recording
    }
    return {
      ...app,
      ...(await import('@/api/server')),
      ...(await import('@/platform/files')),
      ...(await import('@/services/listening/micQueue')),
      ...(await import('./editor')),
    }
  }

  let app = await launch()
  /** The screens of the editor that lie on one another, the top one last. */
  const screens: { editor: Editor; leave(): void }[] = []
  let editor: Editor

  async function choose() {
    await phone.wait(room.pickerMs)
    return [{ uri: desk.fileOf(''), base64: PHOTO, width: 4, height: 3, mimeType: 'image/png' }]
  }
  const allowed = async () => ({ granted: true, canAskAgain: true })

  /** Opens an editor above those that are there. As in the app, the one below is told last. */
  function openAbove(params: EditorParams = {}) {
    const below = screens.at(-1)
    const { outbox } = app
    const deleteDraft = (key: string) => {
      const done = outbox.deleteDraft(key)
      room.onDelete(key, opened.getSnapshot().body, done)
      return done
    }
    const opened: Editor = app.createEditor(
      {
        outbox: { ...outbox, deleteDraft },
        files: app.files,
        mic: app.createMicQueue(),
        documents: { pick: async () => room.picked },
        pictures: { choose, take: choose, cameraPermission: allowed, requestCameraPermission: allowed },
        ask: async ({ title, buttons = [] }) => {
          room.dialogs.push([title, ...buttons.map(({ text }) => text)].join('|'))
          return buttons.findIndex(({ text }) => text.startsWith(room.answer))
        },
        say: (line) => room.happened.push(line),
        hush() {},
        signIn: () => room.happened.push('sign-in'),
        toAvatarMaker: (_nickname, then) => room.happened.push(`avatar maker, then ${then?.kind}`),
        toPublished: () => room.happened.push('published'),
      },
      params,
    )
    const follow = () => opened.follow(app.auth.getSnapshot().user, params)
    const stops = [opened.open(), app.auth.subscribe(follow)]
    follow()
    opened.setActive(true)
    below?.editor.setActive(false)
    editor = opened
    screens.push({
      editor,
      leave: () => {
        for (const stop of stops) stop()
      },
    })
  }

  /** Leaves the top editor for the one below it, if there is one. */
  function goBack() {
    screens.pop()?.leave()
    const below = screens.at(-1)
    if (!below) return
    editor = below.editor
    editor.setActive(true)
  }

  function close() {
    for (const { leave } of screens.splice(0).reverse()) leave()
  }

  function open(params?: EditorParams) {
    close()
    openAbove(params)
  }

  const writer = {
    ...desk,
    phone,
    room,
    open,
    openAbove,
    goBack,
    close,
    depth: () => screens.length,
    app: () => app,
    editor: () => editor,
    state: () => editor.getSnapshot(),

    goOnline() {
      phone.trouble.network = 0
      phone.connect(desk.server, ({ method, path }) => {
        if (path.startsWith('/api/writing/drafts'))
          room.sent.push(`${method} ${path.split('/').slice(5).join('/')}`.trim())
      })
    },
    goOffline: () => phone.connect({ inject: async () => ({ statusCode: null }) } as never),

    async signIn(id: string, { withProfile = true } = {}) {
      const answer = desk.registration(id)
      if (withProfile) writerOf(desk.world.members.get(id)!).avatarUrl = '/avatar.png'
      await Promise.all([app.auth.loginDone(answer), phone.pass(100)])
    },

    async kill() {
      screens.length = 0
      // The sign-in's own troubles have their own tests.
      const { network } = phone.trouble
      phone.trouble.network = 0
      app = await launch()
      while (!app.auth.getSnapshot().ready) await phone.pass(200)
      phone.trouble.network = network
    },

    type: (words: string) => editor.write({ body: editor.getSnapshot().body + words }),
    /** Gives whether the microphone was on. */
    say(words: string): boolean {
      if (room.tape !== null) room.tape += words
      return room.tape !== null
    },
    async touch(ms: number, words = '') {
      void editor.dictation.pressIn()
      await phone.pass(ms)
      const heard = writer.say(words)
      void editor.dictation.pressOut()
      return heard
    },
    pick(name: string, text: string, size = text.length) {
      room.picked = { uri: desk.fileOf(text), name, size }
      void editor.pickFile()
    },

    /** The texts of a member's unpublished drafts, newest first, with a bar between chapters. */
    texts: (id = '1') =>
      desk.draftsOf(id).flatMap(({ post, chapters }) => (post ? [] : chapters.map(({ body }) => body).join('|'))),
  }

  writer.goOnline()
  await phone.pass(100)
  return writer
}
