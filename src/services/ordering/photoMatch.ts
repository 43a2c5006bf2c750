import { doujuanPhotoMatch, type PhotoMatchResult } from '@/api/companion'
import { fieldsOf, listOf, textOf } from '@/lib/shape'
import { stillSame } from '@/lib/stillSame'
import { createStore, type Readable } from '@/lib/store'
import { dialogs } from '@/platform/dialogs'
import { pictures } from '@/platform/pictures'
import { cart } from './cart'

// Finds the dish on a photo: the user takes or chooses one, the server says which dishes it may show,
// and the one that is tapped goes into the basket.

export type MatchedDish = NonNullable<PhotoMatchResult['items']>[number]

export interface PhotoMatchState {
  step: 'closed' | 'looking' | 'answered'
  /** What is said of the photo, or why nothing was found. */
  text: string
  /** Best first. */
  dishes: MatchedDish[]
}

export interface PhotoMatchEvents {
  /** The dish is in the cart. */
  onAdded?: (dish: MatchedDish) => void
  /** The user ended it without a dish. */
  onClosed?: () => void
}

export interface PhotoMatch extends Readable<PhotoMatchState> {
  /** Asks where the photo comes from and goes on from there. */
  start(): Promise<void>
  choose(dish: MatchedDish): void
  /** `quietly` for the system's back action and a screen that closes: nobody is told. */
  close(quietly?: boolean): void
}

const CLOSED: PhotoMatchState = { step: 'closed', text: '', dishes: [] }
const SOURCES = [{ text: '拍一张' }, { text: '从相册选' }, { text: '算了', style: 'cancel' as const }]
const CAMERA = 0
const LIBRARY = 1

async function photoFrom(source: number): Promise<string | 'refused' | null> {
  if (source === CAMERA && !(await pictures.requestCameraPermission()).granted) return 'refused'
  const get = source === CAMERA ? pictures.take : pictures.choose
  const [picture] = await get({ quality: 0.5, base64: true })
  return picture?.base64 || null
}

export function createPhotoMatch(events: PhotoMatchEvents): PhotoMatch {
  const store = createStore(CLOSED)
  let asking = false
  /** Counts up with every start and every end, so that an answer to an earlier photo is dropped. */
  let run = 0

  const close = (quietly = false) => {
    run++
    store.set(CLOSED)
    if (!quietly) events.onClosed?.()
  }

  const look = async (image: string, current: () => boolean) => {
    store.set({ step: 'looking', text: '', dishes: [] })
    const answer = await doujuanPhotoMatch(image).then(
      ({ confirm, items }) => ({ text: textOf(confirm), dishes: listOf(items) as MatchedDish[] }),
      (error) => ({
        text:
          fieldsOf(error).status === 429 ? '主人拍得太快啦，歇一下再拍。' : '豆卷没看清，主人再拍一张，或者自己挑？',
        dishes: [],
      }),
    )
    if (current()) store.set({ step: 'answered', ...answer })
  }

  return {
    getSnapshot: store.getSnapshot,
    subscribe: store.subscribe,

    start: async () => {
      if (asking) return
      asking = true
      const source = await dialogs.show({
        title: '拍照找菜',
        message: '拍一张或选一张（菜、海报、截图都行），豆卷帮主人找是哪道。',
        buttons: SOURCES,
      })
      asking = false
      if (source !== CAMERA && source !== LIBRARY) return close()

      run++
      const current = stillSame(() => run)
      const photo = await photoFrom(source).catch(() => null)
      if (!current()) return
      if (photo === 'refused') void dialogs.show({ title: '没拿到相机权限', message: '可以从相册选一张。' })
      else if (photo) await look(photo, current)
      else close()
    },

    choose: (dish) => {
      // The dialog takes taps until it has faded.
      if (store.getSnapshot().step !== 'answered') return
      cart.add(dish)
      close(true)
      events.onAdded?.(dish)
    },

    close,
  }
}
