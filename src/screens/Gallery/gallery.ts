import { mediaUrl } from '@/api/addresses'
import { fetchGallery, type GalleryItem } from '@/api/gallery'
import { fetchMenu, type MenuItem } from '@/api/menu'
import { errorText, ToldError } from '@/lib/errorText'
import { createStore } from '@/lib/store'
import { files } from '@/platform/files'
import { attempt } from '@/services/asking'
import { shareLocalMedia } from '@/services/share'

export interface GalleryState {
  /** null until the server has answered. */
  items: GalleryItem[] | null
  failed: boolean
  dishes: ReadonlyMap<string, MenuItem>
  /** Shown over the whole screen. */
  selected: GalleryItem | null
  /** The one whose share is being prepared. */
  sharing: GalleryItem | null
}

/** The staff's trial uploads. The caption decides when there is one. */
export const isTrial = ({ title, file }: Pick<GalleryItem, 'title' | 'file'>): boolean =>
  /测试|test/i.test(title || file)

/** The server chooses the file's name but must not choose a folder, which a name of dots alone would do. */
export const cacheNameOf = (file: string): string =>
  file.replace(/[^\w.\u4e00-\u9fa5-]/g, '_').replace(/^\.{0,2}$/, '_')

export const addressOf = ({ url }: GalleryItem): string => mediaUrl(url) ?? ''

/** `inFront` tells whether the user is still on the screen. Nothing rejects. */
export function createGallery(inFront: () => boolean) {
  const state = createStore<GalleryState>({
    items: null,
    failed: false,
    dishes: new Map(),
    selected: null,
    sharing: null,
  })
  const change = (part: Partial<GalleryState>) => state.update((now) => ({ ...now, ...part }))

  async function handOver(item: GalleryItem) {
    const uri = files.cacheDir + cacheNameOf(item.file)
    await files.download(addressOf(item), uri)
    // On a slow line the share sheet would rise over whatever the user has gone on to.
    if (!inFront() || state.getSnapshot().selected !== item) return
    await shareLocalMedia({ uri, mimeType: item.type === 'video' ? 'video/mp4' : 'image/jpeg' }).catch((error) => {
      throw new ToldError(errorText(error, '系统分享没打开'))
    })
  }

  return {
    getSnapshot: state.getSnapshot,
    subscribe: state.subscribe,

    load(): void {
      change({ failed: false })
      fetchGallery().then(
        (items) => change({ items: items.filter((item) => !isTrial(item)) }),
        () => change({ failed: true }),
      )
      fetchMenu().then(
        ({ items = [] }) => change({ dishes: new Map(items.map((dish) => [dish.id, dish])) }),
        () => {},
      )
    },

    select: (selected: GalleryItem | null) => change({ selected }),

    async share(item: GalleryItem): Promise<void> {
      if (state.getSnapshot().sharing === item) return
      change({ sharing: item })
      await attempt('没分享成', () => handOver(item))
      if (state.getSnapshot().sharing === item) change({ sharing: null })
    },
  }
}
