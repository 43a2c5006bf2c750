import type { DraftScope, WritingDraft } from '@/api/drafts'
import type { WritingPhoto } from '@/api/writing'
import { stillSame } from '@/lib/stillSame'
import { createStore } from '@/lib/store'
import type { OutboxSnapshot } from '@/services/writing/outbox/outbox'

// What all parts of the editor share: what is shown, and which draft lies on the desk.

export type Kind = 'letter' | 'book'
export type Mode = 'talk' | 'type' | 'upload'
/**
 * The one long action in progress. "open": the draft that was asked for is not there yet. "outline": a book waits to
 * hear how its chapters are numbered.
 */
export type Busy = '' | 'open' | 'asr' | 'import' | 'photo' | 'chapter' | 'outline' | 'polish' | 'publish' | 'delete'

export interface HeldPhoto extends WritingPhoto {
  /** The caption was typed here, and the server has not taken it yet. */
  unsent?: boolean
}

export interface HeldDraft extends WritingDraft {
  photos?: HeldPhoto[]
  /** The server may have renumbered the chapters since. It is kept with the last draft, so it outlasts the screen. */
  outdated?: boolean
  /** In the copy that the phone keeps: the `known` of the sheet's `base`. */
  known?: string[]
  /** In the same copy: what the writer has made of the preview. It is on no server before it is published. */
  changed?: Pick<Preview, 'scope' | 'title' | 'body'> | null
}

export interface Preview {
  /** The polish's own answer. Later answers about the draft touch only its photos. */
  draft: WritingDraft
  /** null for a letter. */
  scope: DraftScope | null
  title: string
  body: string
  edited: boolean
  /** The server is being told that it will not be published. */
  givingUp: boolean
}

export interface EditorState {
  /** As last received; null while the server does not have it. */
  draft: HeldDraft | null
  draftCount: number
  kind: Kind
  /**
   * The chapter that the body field holds; null for a letter. Not read from `draft`: an answer that names
   * another chapter would send this text over that one.
   */
  chapter: number | null
  title: string
  body: string
  lang: string
  photos: HeldPhoto[]
  mode: Mode
  busy: Busy
  /** What went wrong, and a few prompts. */
  hint: string
  info: string
  /** Ids of this draft's recordings that have not become text yet. */
  pendingAudio: string[]
  outboxView: OutboxSnapshot
  drawerOpen: boolean
  preview: Preview | null
}

/** One draft's stay on the desk. A slow step holds on to its sheet, so its words never land in the next draft. */
export interface Sheet {
  owner: string | null
  /** A local key or the server's id; null until there is something to keep. */
  draftKey: string | null
  /** The running creation of the draft: every step that needs its key waits for this one. */
  creating: Promise<string> | null
  /**
   * The server's copy whose text is all in the fields. A save names its `rev`, and the server puts back what was
   * dictated or imported since, but for the texts in `known`: those have come into the field all the same,
   * and may have been corrected there. `body` is null where it is not known.
   */
  base: { rev: number; body: string | null; known: string[] }
  /** The next send of captions, until it begins: on a network that hangs, a row of them would hold up the polish. */
  captions: Promise<void> | null
  /** There is text that the outbox has not been given. */
  dirty: boolean
  /** Saves on their way into the outbox. */
  handing: number
  /** Why the server would not take the text, until it is tried again. */
  refusal: string | null
  /** The writer asked for this new draft, so it stays even while it is empty. */
  chosen: boolean
  /** The editor's state when this sheet left the desk. */
  last: EditorState | null
}

export const NO_BASE: Sheet['base'] = { rev: 0, body: null, known: [] }

const newSheet = (owner: string | null): Sheet => ({
  owner,
  draftKey: null,
  creating: null,
  base: NO_BASE,
  captions: null,
  dirty: false,
  handing: 0,
  refusal: null,
  chosen: false,
  last: null,
})

const blank = (kind: Kind) =>
  ({
    draft: null,
    kind,
    chapter: kind === 'book' ? 1 : null,
    title: '',
    body: '',
    photos: [],
    busy: '',
    hint: '',
    info: '',
    pendingAudio: [],
    drawerOpen: false,
    preview: null,
  }) satisfies Partial<EditorState>

export type Desk = ReturnType<typeof createDesk>

export function createDesk(start: Pick<EditorState, 'kind' | 'mode' | 'outboxView'>) {
  const state = createStore<EditorState>({ ...blank(start.kind), ...start, draftCount: 0, lang: 'zh' })
  const set = (part: Partial<EditorState>) => state.update((now) => ({ ...now, ...part }))
  let sheet = newSheet(null)
  let closed = false

  /** Tells later whether the same draft still lies on the desk of an open screen. */
  function mark() {
    const sameSheet = stillSame(() => sheet)
    return () => !closed && sameSheet()
  }

  return {
    get: state.getSnapshot,
    subscribe: state.subscribe,
    set,
    mark,
    sheet: () => sheet,
    stateOf: (one: Sheet) => one.last ?? state.getSnapshot(),
    isClosed: () => closed,
    setClosed(now: boolean) {
      closed = now
    },

    /** Lays an empty sheet on the desk. Whatever still runs for the old one shows nothing any more. */
    turn(kind: Kind, owner = sheet.owner): Sheet {
      sheet.last = state.getSnapshot()
      sheet = newSheet(owner)
      set(blank(kind))
      return sheet
    },

    /** Runs a long action. `steps` asks `same` after each wait; a failure shows as the hint that `told` makes of it. */
    async work(busy: Busy, steps: (same: () => boolean) => Promise<void>, told: (error: unknown) => string) {
      const same = mark()
      set({ busy, hint: '' })
      try {
        await steps(same)
      } catch (error) {
        if (same()) set({ hint: told(error) })
      }
      if (same()) set({ busy: '' })
    },
  }
}
