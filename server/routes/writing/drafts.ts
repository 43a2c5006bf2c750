import type { FastifyInstance, FastifyRequest } from 'fastify'
import { pause } from '@/lib/pause'
import { type Fields, fieldsOf, numberOf, textOf } from '@/lib/shape'
import { hear } from '../../hearing'
import { bodyOf, paramsOf, queryOf, Refusal, signedIn } from '../../http'
import { keptFor, type World } from '../../world'
import { addChapter, openChapter, removeChapter, renameChapter, reorderChapters } from '../../writing/chapters'
import {
  append,
  chapterAt,
  type Draft,
  deskOf,
  newDraft,
  openDraftsOf,
  save,
  showDraft,
  touch,
  writable,
} from '../../writing/drafts'
import { textOfFile } from '../../writing/importFile'
import { clipPhoto, PHOTO_PATH, photosOf, setCaption, showPhoto } from '../../writing/photos'
import { summaryOf } from '../../writing/postViews'
import { chaptersIn, editPolished, giveUpPolish, polishDraft, publish } from '../../writing/publishing'

const DRAFTS = '/api/writing/drafts'
const DRAFT = `${DRAFTS}/:id`

/** `POST /control/writing {"polishMs": 0}` spares a journey the wait. */
export const paceOf = keptFor<World, { polishMs: number }>(() => ({ polishMs: 3000 }))

/** An older app doesn't name its install, but nobody else has its token. */
const deviceOf = (request: FastifyRequest) => textOf(bodyOf(request).cid) || textOf(request.headers['x-token'])

export function addDrafts(app: FastifyInstance, world: World) {
  function anyDraftOf(request: FastifyRequest): Draft {
    const draft = deskOf(signedIn(world, request)).drafts.find(({ id }) => id === paramsOf(request).id)
    if (!draft) throw new Refusal(404, '这篇草稿不在了', 'NO_DRAFT')
    return draft
  }

  function draftOf(request: FastifyRequest): Draft {
    const draft = anyDraftOf(request)
    if (draft.post) throw new Refusal(409, '这篇已经发出去了', 'PUBLISHED')
    return draft
  }

  function photoOf(request: FastifyRequest) {
    const photo = draftOf(request).photos.find(({ id }) => id === paramsOf(request).photo)
    if (!photo) throw new Refusal(404, '这张照片不在了', 'NO_PHOTO')
    return photo
  }

  /**
   * Changes a draft, once for each `op_id`, and answers with it. What the step gives is added to the
   * answer, and its `draft` to the draft.
   */
  function changed(request: FastifyRequest, step: (draft: Draft, body: Fields) => unknown, find = draftOf) {
    const member = signedIn(world, request)
    const { ops } = deskOf(member)
    const opId = textOf(bodyOf(request).op_id)
    const known = ops.get(opId)
    if (known) return { draft: showDraft(world, known), duplicate: true }
    const draft = find(request)
    const more = fieldsOf(step(draft, bodyOf(request)))
    touch(world, member, draft)
    if (opId) ops.set(opId, draft)
    return { ...more, draft: { ...showDraft(world, draft), ...fieldsOf(more.draft) } }
  }

  const changing = (step: Parameters<typeof changed>[1]) => async (request: FastifyRequest) => changed(request, step)

  app.post('/control/writing', async (request) => {
    paceOf(world).polishMs = numberOf(bodyOf(request).polishMs) ?? paceOf(world).polishMs
    return { ok: true }
  })

  app.get(DRAFTS, async (request) => ({
    drafts: openDraftsOf(signedIn(world, request)).map((draft) => showDraft(world, draft)),
  }))
  app.post(DRAFTS, async (request) =>
    changed(
      request,
      () => {},
      () => newDraft(bodyOf(request), world.newId('d')),
    ),
  )
  app.get(DRAFT, async (request) => ({ draft: showDraft(world, draftOf(request)) }))
  app.patch(DRAFT, async (request) =>
    changed(request, (draft, body) => ({ draft: { merged: save(draft, body, deviceOf(request)) } })),
  )
  app.delete(DRAFT, async (request) => {
    const draft = anyDraftOf(request)
    const desk = deskOf(signedIn(world, request))
    desk.drafts = desk.drafts.filter((other) => other !== draft)
    if (!draft.post) for (const { id } of draft.photos) photosOf(world).delete(id)
    return { ok: true }
  })

  app.post(
    `${DRAFT}/append-audio`,
    changing((draft, { audio, chapter_idx }) => {
      if (!audio) throw new Refusal(400, '没有录音')
      const chapter = writable(chapterAt(draft, chapter_idx))
      const asr = hear(world, 'WritingEditor')
      if (asr) append(draft, chapter, asr)
      draft.lastSpokenAt = world.now()
      return { asr }
    }),
  )
  app.post(`${DRAFT}/import`, async (request) => {
    signedIn(world, request)
    const { filename, contentBase64, chapter_idx } = bodyOf(request)
    const text = await textOfFile(textOf(filename), textOf(contentBase64))
    return changed(request, (draft) => {
      append(draft, chapterAt(draft, chapter_idx), text)
      return { appended_chars: text.length, filename }
    })
  })

  app.post(`${DRAFT}/photos`, async (request) =>
    changed(request, ({ photos }) => ({
      photo: showPhoto(world, clipPhoto(world, photos, request.body, queryOf(request).caption)),
    })),
  )
  app.patch(`${DRAFT}/photos/:photo`, async (request) => {
    const photo = photoOf(request)
    setCaption(world, photo, bodyOf(request).caption)
    return { photo: showPhoto(world, photo) }
  })
  app.delete(`${DRAFT}/photos/:photo`, async (request) =>
    changed(request, ({ photos }) => {
      const photo = photoOf(request)
      photos.splice(photos.indexOf(photo), 1)
      photosOf(world).delete(photo.id)
    }),
  )
  // A picture is loaded without the token: its address is all that guards it.
  app.get(`${PHOTO_PATH}/:photo`, async (request, reply) => {
    const photo = photosOf(world).get(paramsOf(request).photo ?? '')
    if (!photo) throw new Refusal(404, '这张照片不在了', 'NO_PHOTO')
    return reply.type(photo.type).header('cache-control', 'private, max-age=3600').send(photo.bytes)
  })

  app.post(
    `${DRAFT}/chapters`,
    changing((draft, { title }) => addChapter(draft, title)),
  )
  app.post(
    `${DRAFT}/chapters/reorder`,
    changing((draft, { order }) => reorderChapters(draft, order)),
  )
  app.patch(`${DRAFT}/chapters/:idx`, async (request) =>
    changed(request, (draft, { title }) => renameChapter(draft, paramsOf(request).idx, title)),
  )
  app.delete(`${DRAFT}/chapters/:idx`, async (request) =>
    changed(request, (draft) => removeChapter(draft, paramsOf(request).idx, queryOf(request).base_rev)),
  )
  app.post(
    `${DRAFT}/current`,
    changing((draft, { chapter_idx }) => openChapter(draft, chapter_idx)),
  )

  app.post(`${DRAFT}/polish`, async (request) => {
    chaptersIn(draftOf(request), bodyOf(request).scope)
    if (paceOf(world).polishMs) await pause(paceOf(world).polishMs)
    return changed(request, (draft, { scope }) => ({ draft: { review: polishDraft(draft, scope) } }))
  })
  app.patch(`${DRAFT}/polished`, changing(editPolished))
  app.post(
    `${DRAFT}/reject`,
    changing((draft, { scope }) => giveUpPolish(draft, scope)),
  )
  app.post(`${DRAFT}/publish`, async (request) => {
    const member = signedIn(world, request)
    return { post: summaryOf(world, publish(world, member, anyDraftOf(request), bodyOf(request).scope), member) }
  })
}
