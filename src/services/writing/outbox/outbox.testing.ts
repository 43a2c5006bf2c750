import type { SimulatedPhone } from '@testing/simulatedPhone'
import type { AppStateName, Files } from '@/platform/contract'
import { createApp } from '../../../../server/app'
import { hearingOf } from '../../../../server/hearing'
import { bodyOf } from '../../../../server/http'
import { deskOf } from '../../../../server/writing/drafts'
import type { OutboxState } from './ops'

// A simulated phone with files and a sign-in, before a server that hears in a recording the text that it is made of.

export const QUEUE_KEY = 'lanhe_writing_outbox_v1'
export const FOLDER = 'file://documents/writing-outbox/'

export const decoded = (base64: unknown) => Buffer.from(String(base64 ?? ''), 'base64').toString()

function createFiles({ reach, disk, fault }: SimulatedPhone, kept: Map<string, string>): Partial<Files> {
  async function readBase64(uri: string) {
    await reach()
    return kept.get(uri) ?? Promise.reject(new Error(`no file at ${uri}`))
  }
  return {
    readBase64,
    copy: async (from, to) => {
      kept.set(to, await readBase64(from))
      await reach()
    },
    remove: async (uri) => {
      await reach()
      if (disk.get(QUEUE_KEY)?.includes(`"${uri}"`)) fault(`deleted ${uri}, which the stored queue still names`)
      kept.delete(uri)
    },
    exists: (uri) => reach().then(() => kept.has(uri)),
    list: async (dir) => {
      await reach()
      return [...kept.keys()].filter((uri) => uri.startsWith(dir)).map((uri) => uri.slice(dir.length))
    },
  }
}

export async function openDesk(phone: SimulatedPhone) {
  const { app: server, world } = await createApp()
  server.addHook('preHandler', async (request) => {
    hearingOf(world).text = decoded(bodyOf(request).audio)
  })
  await server.ready()
  const files = new Map<string, string>()
  /** Whom each token was given to, also after it has expired. */
  const holders = new Map<string, string>()
  let toFront = () => {}
  let count = 0

  async function load() {
    const { storage } = await import('@/platform/storage')
    Object.assign((await import('@/platform/secureStorage')).secureStorage, storage)
    Object.assign((await import('@/platform/files')).files, createFiles(phone, files))
    ;(await import('@/platform/tabs')).tabs.alone = (_name, step) => step()
    const listeners = new Set<(state: AppStateName) => void>()
    ;(await import('@/platform/appStates')).appStates.onChange = (listener) => {
      listeners.add(listener)
      return () => void listeners.delete(listener)
    }
    toFront = () => {
      for (const listener of [...listeners]) listener('active')
    }
    const app = {
      ...(await import('@/api/consent')),
      ...(await import('@/services/account/auth')),
      ...(await import('./outbox')),
    }
    app.onAccountDeleted(app.forgetDraftsOf)
    void app.loadAiConsent()
    app.startOutbox()
    app.auth.start()
    return app
  }

  return {
    server,
    world,
    files,
    holders,
    start: () => phone.start(load),
    toFront: () => toFront(),
    stored: (): Partial<OutboxState> => JSON.parse(phone.disk.get(QUEUE_KEY) ?? '{}'),

    /** What the server answers to a member who has entered their code. */
    registration(id: string) {
      const member = world.members.get(id) ?? { id, name: '牧民', phone: '13800138000', points: 0, extra: {} }
      const token = `token${++count}`
      world.members.set(id, member)
      world.sessions.set(token, id)
      holders.set(token, id)
      return { ...member, token }
    },

    /** A recording or a picked file, as it lies in the cache. */
    fileOf(text: string) {
      const uri = `file://cache/${++count}`
      files.set(uri, Buffer.from(text).toString('base64'))
      return uri
    },

    /** A member's drafts on the server. */
    draftsOf(id: string) {
      const member = world.members.get(id)
      return member ? deskOf(member).drafts : []
    },
  }
}
