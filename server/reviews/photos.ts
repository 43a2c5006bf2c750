import { randomUUID } from 'node:crypto'
import { textOf } from '@/lib/shape'
import { Refusal } from '../http'
import { measure, type Picture } from '../media/picture'
import type { Review } from '../seed/reviews'
import { keptFor, type Member, type World } from '../world'

// The photos that members upload. This server can't scale them: the small picture is the full one.

export const UPLOAD_PATH = '/media/reviews'

const MOST_PHOTOS = 6

interface Upload extends Picture {
  bytes: Buffer
  memberId: string
}

const uploadsOf = keptFor<World, Map<string, Upload>>(() => new Map())

export function keepUpload(world: World, member: Member, base64: unknown) {
  const bytes = Buffer.from(textOf(base64), 'base64')
  const picture = measure(bytes)
  if (!picture) throw new Refusal(400, '只收 JPG 和 PNG 照片', 'BAD_PHOTO')
  const id = randomUUID()
  uploadsOf(world).set(id, { ...picture, bytes, memberId: member.id })
  return { id, thumb: `${UPLOAD_PATH}/${id}` }
}

/** A photo goes with its member's account. */
export function findUpload(world: World, id: string): Upload | undefined {
  const upload = uploadsOf(world).get(id)
  return upload && world.members.has(upload.memberId) ? upload : undefined
}

export function photosFor(world: World, member: Member, ids: string[]): Review['photos'] {
  if (ids.length > MOST_PHOTOS) throw new Refusal(400, `最多 ${MOST_PHOTOS} 张照片`, 'TOO_MANY_PHOTOS')
  return [...new Set(ids)].map((id) => {
    const upload = findUpload(world, id)
    if (upload?.memberId !== member.id) throw new Refusal(400, '有张照片找不到了，删掉重传一下', 'NO_SUCH_PHOTO')
    const address = `${UPLOAD_PATH}/${id}`
    return { thumb: address, url: address, w: upload.width, h: upload.height }
  })
}
