import { textOf } from '@/lib/shape'
import { storage } from '@/platform/storage'
import type { RouteParams } from '@/services/navigation'
import { accountChanged } from '@/services/writing/lastDraft'
import type { OutboxSubscriber } from '@/services/writing/outbox/outbox'
import { cachedWriterProfile, loadWriterProfile } from '@/services/writing/writerProfile'
import { createChapters } from './chapters'
import { createDesk, type Mode } from './desk'
import { createDictation } from './dictation'
import { createDrafts } from './drafts'
import type { Effects } from './effects'
import { createFileImport } from './fileImport'
import { createPhotos } from './photos'
import { createPublishing } from './publishing'
import { createResults } from './results'
import { kindOf } from './rules'
import { createSaving } from './saving'

// The editor of letters and books, without its screen: its parts around one desk, and what sets them going.

export type { EditorState, Mode, Preview } from './desk'
export type { Effects } from './effects'
export { MAX_PHOTOS } from './photos'
export {
  chapterLine,
  chapterName,
  chaptersIn,
  isBlank,
  isFrozen,
  isLocked,
  isOccupied,
  isPublished,
  mayStartNew,
  mayTalk,
  statusLine,
  truthful,
} from './rules'

export type EditorParams = NonNullable<RouteParams['WritingEditor']>
export type Editor = ReturnType<typeof createEditor>

const PHOTO_HINT_KEY = 'lanhe_writing_photo_hint_v1'

export function createEditor(effects: Effects, first: EditorParams = {}) {
  const { outbox } = effects
  const mode = first.mode === 'type' || first.mode === 'upload' ? first.mode : 'talk'
  const desk = createDesk({ kind: kindOf(first.kind), mode, outboxView: outbox.snapshot() })
  const saving = createSaving(desk, effects)
  const applyResult = createResults(desk, saving)
  const dictation = createDictation(desk, saving, effects)
  const { awaitOutline, ...chapters } = createChapters(desk, saving, dictation, effects)
  const drafts = createDrafts(desk, saving, dictation, awaitOutline, effects)
  const photos = createPhotos(desk, saving, dictation, effects)
  const fileImport = createFileImport(desk, saving, effects)
  const publishing = createPublishing(desk, saving, dictation, effects)

  let params = first
  let lastUser: object | null = null
  let lastSeedKey = 0
  let guestDraft: { seed: string; key: Promise<string> } | null = null

  const hear: OutboxSubscriber = (outboxView, event) => {
    const { draftKey } = desk.sheet()
    const mine = Boolean(event?.op && draftKey && outbox.resolveId(event.op.draftKey) === outbox.resolveId(draftKey))
    desk.set({ outboxView })
    saving.takeQueued()
    if (event && mine) applyResult(event)
    dictation.hear(outboxView, event, mine)
    fileImport.hear(outboxView, event, mine)
  }

  /** Who has no writer profile makes one first, unless a letter of theirs is waiting to be written. */
  async function checkProfile(uid: string) {
    if (params.seed || cachedWriterProfile()?.has_profile) return
    const profile = await loadWriterProfile()
    const stillHere = !desk.isClosed() && desk.sheet().owner === uid
    if (profile && !profile.has_profile && stillHere) effects.toAvatarMaker(textOf(profile.nickname), params)
  }

  const guestLetters = () => outbox.unclaimedOps().filter((op) => op.type === 'create')

  /** A guest's words wait in the outbox for the sign-in: the guest may go back from it, or the phone end the app. */
  async function keepForGuest(seed: string) {
    await outbox.load()
    const waiting = guestLetters().find(({ body }) => body === seed)
    return waiting?.draftKey ?? outbox.createDraft({ body: seed, asOwner: null })
  }

  async function claimed(key: Promise<string>) {
    await key
    await outbox.claimUnowned()
    return key
  }

  async function tellOfPhotosOnce() {
    if ((await storage.get(PHOTO_HINT_KEY)) !== null || desk.isClosed() || desk.get().info) return
    desk.set({ info: '豆卷：说完想夹张照片，点下面那个回形针。' })
    await storage.set(PHOTO_HINT_KEY, '1')
  }

  function changeAccount(uid: string | null) {
    dictation.abort()
    // The sheet knows its owner, so the last words go to the one who typed them.
    saving.saveNow()
    desk.turn(desk.get().kind, uid)
    desk.set({ draftCount: 0 })
    if (uid === null) return
    void checkProfile(uid)
    void tellOfPhotosOnce().catch(() => {})
  }

  return {
    getSnapshot: desk.get,
    subscribe: desk.subscribe,
    write: saving.write,
    /** The cursor has left a field, perhaps for another browser window with the same draft, which has to know of it. */
    leaveField: saving.saveNow,
    setLang: saving.setLang,
    askNew: drafts.askNew,
    removeDraft: drafts.removeDraft,
    pickFile: fileImport.pickFile,
    dictation,
    chapters,
    photos,
    publishing: { ...publishing, publish: () => publishing.publish(textOf(params.topic)) },

    /** The screen is there. Gives the function that closes it; what is in the outbox goes on being sent. */
    open() {
      desk.setClosed(false)
      drafts.enter()
      const unsubscribe = outbox.subscribe(hear)
      return () => {
        desk.setClosed(true)
        unsubscribe()
        saving.saveNow()
        drafts.leave()
        void dictation.stop().then(effects.mic.free)
        photos.close()
        effects.hush()
      }
    },

    /** Who is signed in and what the route asks for: at the start, and whenever either changes. */
    follow(user: { id: string | number } | null, now: EditorParams = {}) {
      const uid = user && String(user.id)
      const isOther = accountChanged(desk.sheet().owner, uid)
      const asksAnew = isOther || now.draftId !== params.draftId || now.kind !== params.kind
      const isRefreshed = user !== lastUser
      const [draftId, seed] = [textOf(now.draftId), textOf(now.seed)]
      params = now
      lastUser = user
      if (isOther) changeAccount(uid)
      const isNewSeed = seed !== '' && (now.at || 1) !== lastSeedKey
      if (uid === null) {
        // A member who has signed out leaves no words to the next.
        if (isNewSeed && guestDraft?.seed !== seed) guestDraft = { seed, key: keepForGuest(seed) }
        else void outbox.load()
        return
      }
      if (asksAnew) void drafts.load({ draftId, kind: now.kind, seed })
      // The route names the first draft. Since then the editor may have had another, and want that one back.
      else if (isRefreshed) void drafts.load()
      if (!isNewSeed) return
      lastSeedKey = now.at || 1
      drafts.startNew('letter')
      if (guestDraft?.seed === seed) desk.sheet().creating = claimed(guestDraft.key)
      // These words were kept before the avatar maker opened.
      else if (draftId) desk.sheet().creating = Promise.resolve(draftId)
      guestDraft = null
      void publishing.polishSeed(seed, now.seedKind)
    },

    /** What a guest wants to make a letter of: from the route, or left from an earlier try. */
    guestWords: (): string => textOf(params.seed) || (guestLetters().at(-1)?.body ?? ''),

    /** Whether the app is in front with this screen on top. If not, the text is saved: the phone may end the app. */
    setActive(active: boolean) {
      if (active) drafts.enter()
      else saving.saveNow()
      dictation.setActive(active)
    },

    setMode(mode: Mode) {
      if (mode !== 'talk') void dictation.stop()
      desk.set({ mode, hint: '' })
    },

    /** The cursor was put into the text. */
    focusBody() {
      void dictation.stop()
      desk.set({ mode: 'type' })
    },
  }
}
