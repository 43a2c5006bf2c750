import { randomUUID } from 'node:crypto'
import { bjDate } from '@/lib/bjDate'
import { textOf } from '@/lib/shape'
import { cutText } from '@/lib/text'
import { Refusal } from '../http'
import { measure, type Picture } from '../media/picture'
import { keptFor, type World } from '../world'

// Photos clipped to a draft. This server can't see what they show: its caption names the day.

const MOST_PHOTOS = 3
export const PHOTO_PATH = '/api/writing/photos'

const CAPTION_LENGTH = 30
const CAPTION_AFTER_MS = 3000
export const TILTS = [-2, 1.5, -1]

export interface Photo extends Picture {
  id: string
  bytes: Buffer
  /** The writer's own; empty leaves it to the server. */
  caption: string
  captionedAt: number
  tilt: number
}

/** By id, as readers fetch them. */
export const photosOf = keptFor<World, Map<string, Photo>>(() => new Map())

export function setCaption(world: World, photo: Photo, caption: unknown) {
  photo.caption = cutText(textOf(caption).trim(), CAPTION_LENGTH)
  photo.captionedAt = world.now()
}

export function clipPhoto(world: World, photos: Photo[], base64: unknown, caption: unknown): Photo {
  if (photos.length >= MOST_PHOTOS) throw new Refusal(400, `一封信最多夹 ${MOST_PHOTOS} 张照片`, 'TOO_MANY_PHOTOS')
  const bytes = Buffer.from(textOf(base64), 'base64')
  const picture = measure(bytes)
  if (!picture) throw new Refusal(400, '只收 JPG 和 PNG 照片', 'BAD_PHOTO')
  const tilt = TILTS[photos.length] ?? 0
  const photo = { ...picture, id: randomUUID(), bytes, caption: '', captionedAt: 0, tilt }
  setCaption(world, photo, caption)
  photos.push(photo)
  photosOf(world).set(photo.id, photo)
  return photo
}

function ownCaption({ captionedAt }: Photo): string {
  const [, month, day] = bjDate(captionedAt).split('-').map(Number)
  return `${month} 月 ${day} 日，夹在信里的一眼`
}

export function showPhoto(world: World, photo: Photo) {
  const { id, width, height, tilt } = photo
  const caption = photo.caption || (world.now() - photo.captionedAt >= CAPTION_AFTER_MS ? ownCaption(photo) : '')
  return { id, url: `${PHOTO_PATH}/${id}`, caption, width, height, tilt }
}

export type ShownPhoto = ReturnType<typeof showPhoto>
