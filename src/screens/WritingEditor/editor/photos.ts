import { type WritingDraft, writingDeletePhoto, writingGetDraft, writingUploadPhoto } from '@/api/drafts'
import { errorText } from '@/lib/errorText'
import { pause } from '@/lib/pause'
import { stillSame } from '@/lib/stillSame'
import type { Picture } from '@/platform/contract'
import { isRetryable } from '@/services/writing/outbox/outbox'
import type { Desk } from './desk'
import type { Dictation } from './dictation'
import { confirmed, type Effects } from './effects'
import { draftIn, isOccupied, isOffline, withUnsent } from './rules'
import type { Saving } from './saving'

// Photos clipped to the paper. They go straight to the server, so they need a network.

export const MAX_PHOTOS = 3
/** When to look for the caption that the server writes a little after the upload. */
const LOOK_AFTER_MS = [5000, 12_000]
/** Shorter than anyone takes to press a button of the preview that has just opened. */
const FREE_AGAIN_MS = 100

const NOT_CLIPPED = '照片没夹上'
const TOO_LATE = '它过来得晚，那一篇已经发出去或者收起来了。'

const notClipped = (reason: string) => `这张没夹上（${reason}）。`

export function createPhotos(desk: Desk, saving: Saving, dictation: Dictation, { ask, pictures, files }: Effects) {
  const timers: ReturnType<typeof setTimeout>[] = []

  function show(photos: WritingDraft['photos']) {
    const { photos: own, preview } = desk.get()
    desk.set({
      photos: withUnsent(photos, own),
      preview: preview && { ...preview, draft: { ...preview.draft, photos } },
    })
    saving.remember()
  }

  async function refetch(id: string, same: () => boolean) {
    if (!same()) return
    // An answer from before the writer's own change would bring back an old caption or a photo taken out.
    const untouched = stillSame(() => desk.get().photos)
    const { photos } = draftIn(await writingGetDraft(id))
    if (same() && untouched()) show(photos)
  }

  function upload(picture: Picture) {
    const steps = async (same: () => boolean) => {
      const id = await saving.serverId()
      const base64 = picture.base64 ?? (await files.readBase64(picture.uri))
      if (!same()) return
      const lookLater = () => {
        for (const ms of LOOK_AFTER_MS) timers.push(setTimeout(() => refetch(id, same).catch(() => {}), ms))
      }
      const reply = await writingUploadPhoto(id, base64).catch((error) => {
        // The photo may have arrived all the same, and would then be published unseen.
        if (isRetryable(error)) lookLater()
        throw error
      })
      if (!same()) return
      show(draftIn(reply).photos)
      if (reply.photo?.caption) return desk.set({ info: '照片夹好了。' })
      desk.set({ info: '照片夹好了，图注可以自己写，空着豆卷帮你起一句。' })
      lookLater()
    }
    return desk.work('photo', steps, (error) =>
      isOffline(error) ? '夹照片要联网。字都存在手机里了，联网再夹。' : notClipped(errorText(error)),
    )
  }

  async function grabPhoto(camera: boolean) {
    const same = desk.mark()
    void dictation.stop()
    if (camera && !(await pictures.requestCameraPermission()).granted) {
      return desk.set({ hint: '相机没授权，那就从相册选吧。' })
    }
    const [picture] = await (camera ? pictures.take : pictures.choose)({ quality: 0.9, base64: true })
    if (!picture) return
    // A large photo is on its way out of the picker for seconds, in which 整理并发布 can be pressed.
    while (same() && isOccupied(desk.get())) await pause(FREE_AGAIN_MS)
    if (same()) await upload(picture)
    else void ask({ title: NOT_CLIPPED, message: TOO_LATE })
    await files.remove(picture.uri).catch(() => {})
  }

  return {
    async pickPhoto() {
      const { busy, photos } = desk.get()
      if (busy) return
      if (photos.length >= MAX_PHOTOS) return desk.set({ hint: `一封信最多夹 ${MAX_PHOTOS} 张照片。` })
      const same = desk.mark()
      const pressed = await ask({
        title: '夹一张照片',
        message: '拍一张，还是从相册里选？',
        buttons: [{ text: '拍一张' }, { text: '从相册选' }, { text: '不夹了', style: 'cancel' }],
      })
      if ((pressed !== 0 && pressed !== 1) || !same()) return
      await grabPhoto(pressed === 0).catch(() => same() && desk.set({ hint: notClipped('照片打不开') }))
      const { preview, hint } = desk.get()
      // The preview hides the hint, and the letter would go out without the photo.
      if (same() && preview && hint) void ask({ title: NOT_CLIPPED, message: hint })
    },

    typeCaption(photoId: string, caption: string) {
      const typed = { caption, unsent: true }
      desk.set({ photos: desk.get().photos.map((photo) => (photo.id === photoId ? { ...photo, ...typed } : photo)) })
    },

    async finishCaption() {
      const same = desk.mark()
      await saving.sendCaptions().catch((error) => same() && desk.set({ hint: errorText(error) }))
    },

    async removePhoto(photoId: string) {
      const same = desk.mark()
      if (!(await confirmed(ask, { title: '拿掉这张照片？', yes: '拿掉' })) || !same()) return
      const { draft } = desk.get()
      if (!draft) return
      try {
        const { photos } = draftIn(await writingDeletePhoto(draft.id, photoId))
        if (same()) show(photos)
      } catch (error) {
        // The server may have taken it out all the same, now or at an earlier try.
        await refetch(draft.id, same).catch(() => {})
        if (same() && desk.get().photos.some(({ id }) => id === photoId)) desk.set({ hint: errorText(error) })
      }
    },

    close() {
      for (const timer of timers.splice(0)) clearTimeout(timer)
    },
  }
}
