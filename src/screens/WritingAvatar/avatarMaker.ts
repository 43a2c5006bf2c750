import { getToken } from '@/api/server'
import {
  type AvatarCandidate,
  type AvatarTags,
  type WriterProfile,
  writingAvatarChoose,
  writingAvatarGenerate,
  writingAvatarPresets,
  writingAvatarTags,
} from '@/api/writing'
import { DEFAULT_AVATAR_STYLE, DEFAULT_AVATAR_TAGS, MAX_HOBBIES } from '@/constants/avatarTags'
import { errorText, INCOMPLETE, ToldError } from '@/lib/errorText'
import { numberOf } from '@/lib/shape'
import { stillSame } from '@/lib/stillSame'
import { createStore } from '@/lib/store'
import { cutText } from '@/lib/text'
import type { Dialogs, Files, Pictures } from '@/platform/contract'
import { candidatesOf, tagsOf } from './replies'

// From a few tags, or a ready-made picture, to the avatar and the nickname that readers see.

export const PHOTO_NOTE = '照片只用来画头像，画完就删，不会保存'
export const MAX_PHOTO_BASE64_CHARS = 2 ** 22
const SHORTEST_NAME = 2
const LONGEST_NAME = 16

interface State {
  step: 'tags' | 'drawing' | 'pick' | 'name'
  tags: AvatarTags
  gender: string
  era: string
  hobbies: string[]
  style: string
  photo: { uri: string; base64: string } | null
  /** null until it is known whether there are any. */
  presets: AvatarCandidate[] | null
  candidates: AvatarCandidate[]
  /** null while the server has not said. */
  leftToday: number | null
  chosen: (AvatarCandidate & { preset: boolean }) | null
  nickname: string
  busy: boolean
}

interface Effects {
  ask: Dialogs['show']
  choosePicture: Pictures['choose']
  removeFile: Files['remove']
  /** The server took the choice. Also called when the screen has closed meanwhile. */
  onMade(profile: WriterProfile): void
}

export type AvatarMaker = ReturnType<typeof createAvatarMaker>

export function createAvatarMaker({ ask, choosePicture, removeFile, onMade }: Effects, nickname = '') {
  const state = createStore<State>({
    step: 'tags',
    tags: DEFAULT_AVATAR_TAGS,
    gender: '',
    era: '',
    hobbies: [],
    style: DEFAULT_AVATAR_STYLE,
    photo: null,
    presets: null,
    candidates: [],
    leftToday: null,
    chosen: null,
    nickname,
    busy: false,
  })
  const get = state.getSnapshot
  const set = (part: Partial<State>) => state.update((now) => ({ ...now, ...part }))
  let closed = false

  function tell(title: string, message: string) {
    if (!closed) void ask({ title, message })
  }

  const discard = (uri: string) => void removeFile(uri).catch(() => {})

  /** The cut photo is a file of the app's own, and the user was promised that it isn't kept. */
  function dropPhoto() {
    const { photo } = get()
    set({ photo: null })
    if (photo) discard(photo.uri)
  }

  async function takeFromLibrary() {
    const [picture] = await choosePicture({ editing: true, aspect: [1, 1], quality: 0.5, base64: true })
    if (!picture) return
    const { uri, base64 = '' } = picture
    const tooLarge = base64.length > MAX_PHOTO_BASE64_CHARS
    if (tooLarge) tell('照片太大', '选一张小一点的，或者不传')
    if (tooLarge || !base64 || closed) return discard(uri)
    dropPhoto()
    set({ photo: { uri, base64 } })
  }

  return {
    getSnapshot: get,
    subscribe: state.subscribe,
    dropPhoto,

    /** The returned function closes the maker. */
    open(): () => void {
      closed = false
      // Both are extras: the built-in tags draw an avatar too.
      void Promise.allSettled([
        writingAvatarPresets().then(
          ({ presets }) => set({ presets: candidatesOf(presets) }),
          () => set({ presets: [] }),
        ),
        writingAvatarTags().then(({ tags }) => set({ tags: tagsOf(tags) })),
      ])
      return () => {
        closed = true
        dropPhoto()
      }
    },

    tapTag(group: keyof AvatarTags, tag: string) {
      const { hobbies } = get()
      if (group !== 'hobbies') set({ [group]: tag })
      else if (hobbies.includes(tag)) set({ hobbies: hobbies.filter((other) => other !== tag) })
      else if (hobbies.length < MAX_HOBBIES) set({ hobbies: [...hobbies, tag] })
    },

    async pickPhoto() {
      const pressed = await ask({
        title: '传一张喜欢的照片',
        message: `${PHOTO_NOTE}。豆卷只从里面挑颜色、物件和感觉，不画你的长相。`,
        buttons: [{ text: '算了', style: 'cancel' }, { text: '去相册选' }],
      })
      if (pressed === 1) await takeFromLibrary().catch((error) => tell('没选成', errorText(error, '照片打不开')))
    },

    async draw() {
      const { gender, era, hobbies, style, photo, busy } = get()
      if (busy) return
      if (!gender) return tell('先选一下', '男还是女？')
      if (!era) return tell('再选一下', '你是几零后？')
      set({ step: 'drawing', busy: true, chosen: null })
      try {
        const reply = await writingAvatarGenerate({ gender, era, hobbies, style }, photo?.base64)
        dropPhoto()
        set({
          step: 'pick',
          busy: false,
          candidates: candidatesOf(reply.candidates),
          leftToday: numberOf(reply.left_today),
        })
      } catch (error) {
        set({ step: get().candidates.length ? 'pick' : 'tags', busy: false })
        tell('没画成', errorText(error))
      }
    },

    choosePreset: (preset: AvatarCandidate) => set({ step: 'name', chosen: { ...preset, preset: true } }),
    chooseCandidate: (candidate: AvatarCandidate) => set({ chosen: { ...candidate, preset: false } }),
    toTags: () => set({ step: 'tags' }),
    toName: () => set({ step: 'name' }),
    changePicture: () => set({ step: get().chosen?.preset === false ? 'pick' : 'tags' }),
    type: (text: string) => set({ nickname: text }),

    async finish() {
      const { chosen, busy } = get()
      if (!chosen || busy) return
      // Whoever comes with a longer name keeps its end, also when they delete a letter of it.
      const name = cutText(get().nickname.trim(), Math.max(LONGEST_NAME, nickname.length))
      if (name.length < SHORTEST_NAME) return tell('起个网名', '至少两个字，别人就这么叫你')
      const sameSignIn = stillSame(getToken)
      set({ busy: true })
      try {
        const [candidateId, presetId] = chosen.preset ? [null, chosen.id] : [chosen.id, null]
        const profile = await writingAvatarChoose(candidateId, name, presetId)
        if (!profile.has_profile && !profile.nickname) throw new ToldError(INCOMPLETE)
        if (sameSignIn()) onMade(profile)
      } catch (error) {
        tell('这个网名不行', errorText(error))
      }
      set({ busy: false })
    },
  }
}
