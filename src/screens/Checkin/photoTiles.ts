import { reviewUploadPhoto } from '@/api/community'
import { errorText, ToldError } from '@/lib/errorText'
import { textOf } from '@/lib/shape'
import { stillSame } from '@/lib/stillSame'
import { createStore } from '@/lib/store'
import { createTimers } from '@/lib/timers'
import type { Picture } from '@/platform/contract'
import { dialogs } from '@/platform/dialogs'
import { files } from '@/platform/files'
import { pictures } from '@/platform/pictures'
import { identityNow, isSessionInvalid } from '@/services/account/auth'

export const MOST_PHOTOS = 6

const UPLOADING = '上传中…'
const NOT_PICKED = '照片没选上，再试一次'
const LONGEST_BASE64 = 7_500_000
const FAILURE_SHOWN_MS = 2500
/** Some pickers never answer, as when Android has made the app's window anew behind them. */
const PICKER_LOST_MS = 180_000
const SOURCES = ['camera', 'library'] as const

export interface PhotoTile {
  key: string
  /** The picked file on the phone. */
  local: string
  /** Its width over its height. */
  aspect: number
  /** What is written over it: that it uploads, or why that failed. Empty once it is uploaded. */
  state: string
  id?: string
  thumb?: string
}

export interface Tiles {
  tiles: PhotoTile[]
  /** Pictures that were picked, and get their tiles when those before them are through. */
  waiting: number
  /** A picker is open or still hands over what was chosen in it, which may take long after it has closed. */
  picking: boolean
}

/** Photos are on their way. */
export const isUploading = ({ tiles, waiting, picking }: Tiles) =>
  picking || waiting > 0 || tiles.some(({ state }) => state === UPLOADING)

export const uploadedOf = ({ tiles }: Tiles) => tiles.filter((tile): tile is PhotoTile & { id: string } => !!tile.id)

let picked = 0

async function upload(base64: string) {
  if (base64.length > LONGEST_BASE64) throw new ToldError('这张太大，换一张')
  const reply = await reviewUploadPhoto(base64)
  const id = textOf(reply.id)
  if (!id) throw new Error('a photo without an id')
  return { id, thumb: textOf(reply.thumb) }
}

export type PhotoTiles = ReturnType<typeof createPhotoTiles>

/** The photos of the review that is being written. `tell` sets the form's message line. Nothing rejects. */
export function createPhotoTiles(tell: (message: string, error?: unknown) => void) {
  const state = createStore<Tiles>({ tiles: [], waiting: 0, picking: false })
  const now = state.getSnapshot
  const timers = createTimers()

  const room = () => MOST_PHOTOS - now().tiles.length - now().waiting
  const setTiles = (tiles: PhotoTile[]) => state.set({ ...now(), tiles })
  const remove = (key: string) => setTiles(now().tiles.filter((tile) => tile.key !== key))
  const change = (key: string, part: Partial<PhotoTile>) =>
    setTiles(now().tiles.map((tile) => (tile.key === key ? { ...tile, ...part } : tile)))

  async function add({ uri, width, height, base64 }: Picture) {
    const key = `p${++picked}`
    const tile = { key, local: uri, aspect: width && height ? width / height : 1, state: UPLOADING }
    state.set({ ...now(), tiles: [...now().tiles, tile], waiting: now().waiting - 1 })
    const image = base64 || (await files.readBase64(uri).catch(() => ''))
    if (!image) {
      remove(key)
      return tell(NOT_PICKED)
    }
    try {
      change(key, { ...(await upload(image)), state: '' })
    } catch (error) {
      const why = errorText(error, '没传上')
      change(key, { state: why })
      // A new sign-in helps, and the tile soon takes its words along.
      if (isSessionInvalid(error)) tell(why, error)
      timers.after(FAILURE_SHOWN_MS, () => remove(key))
    }
  }

  async function pick(source: 'camera' | 'library'): Promise<Picture[]> {
    if (source === 'camera' && !(await pictures.requestCameraPermission()).granted) {
      throw new ToldError('相机没授权，从相册选吧')
    }
    if (room() <= 0) return []
    const options = { quality: 0.5, base64: true }
    return source === 'camera' ? pictures.take(options) : pictures.choose({ ...options, limit: room() })
  }

  async function grab(source: 'camera' | 'library'): Promise<void> {
    const samePerson = stillSame(identityNow)
    const setPicking = (picking: boolean) => state.set({ ...now(), picking })
    setPicking(true)
    const stopTimer = timers.after(PICKER_LOST_MS, () => setPicking(false))
    const chosen = await pick(source).catch((error) => {
      tell(errorText(error, NOT_PICKED))
      return []
    })
    stopTimer()
    setPicking(false)
    // Not every picker keeps to the number that it is given.
    const taken = chosen.slice(0, room())
    if (!taken.length || !samePerson()) return
    tell('')
    state.set({ ...now(), waiting: now().waiting + taken.length })
    for (const picture of taken) {
      if (samePerson()) await add(picture)
      else state.set({ ...now(), waiting: now().waiting - 1 })
    }
  }

  return {
    getSnapshot: now,
    subscribe: state.subscribe,
    grab,
    remove,

    async addPhoto(): Promise<void> {
      const answer = await dialogs.show({
        title: '加照片',
        message: '拍你自己吃的，随手拍就行',
        buttons: [{ text: '拍一张' }, { text: '从相册选' }, { text: '取消', style: 'cancel' }],
      })
      const source = SOURCES[answer]
      if (source) await grab(source)
    },
  }
}
