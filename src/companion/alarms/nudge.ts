import { CARE_CHANNEL, type KIND_STORIES, type KIND_WEATHER } from '@/constants/notificationKinds'
import { createChain } from '@/lib/chain'
import { fieldsOf, textOf } from '@/lib/shape'
import { succeeds } from '@/lib/succeeds'
import { remindersOf, withdrawAll } from '@/services/reminders/byKind'
import { readFailed, readRecord, valueOr, writeRecord } from '@/services/storage/record'

// The notifications that 豆卷 sends unasked. Of each kind the phone holds at most one.

const IDS_KEY = 'lanhe_doujuan_nudge_ids_v1'

const inTurn = createChain()

export function nudgeOf(kind: typeof KIND_WEATHER | typeof KIND_STORIES) {
  const reminders = remindersOf(kind, CARE_CHANNEL)

  /** Cancels the old notification, then runs `place`. It looks for the stored id and the kind: either may be lost. */
  const replaceBy = (place: (resisting?: string) => Promise<string | undefined>) =>
    inTurn(async () => {
      const stored = await readRecord(IDS_KEY, fieldsOf)
      const ids = fieldsOf(valueOr(stored, null))
      const listed = (await reminders.list().catch(() => [])).map(({ id }) => id)
      const [resisting] = await withdrawAll(new Set([textOf(ids[kind]), ...listed].filter(Boolean)))
      const id = await place(resisting)
      if (!readFailed(stored) && id !== ids[kind]) await succeeds(writeRecord(IDS_KEY, { ...ids, [kind]: id }))
      return id !== undefined
    })

  return {
    /** Never asks for the permission. */
    ready: async () => (await reminders.ready({ ask: false })) === 'ready',
    cancel: async () => void (await replaceBy(async () => undefined)),
    /** Cancels what is due at any other moment. */
    keepOnlyAt: (at: Date) =>
      inTurn(async () => {
        const listed = await reminders.list().catch(() => [])
        const others = listed.filter(({ trigger }) => trigger.type === 'date' && trigger.at !== at.getTime())
        await withdrawAll(others.map(({ id }) => id))
      }),
    /** False when the phone refuses. An old one that resists cancelling is replaced under its own id. */
    place: (content: { title: string; body: string }, at: Date): Promise<boolean> =>
      replaceBy((resisting) =>
        reminders.schedule(content, { type: 'date', at: at.getTime() }, resisting).catch(() => undefined),
      ),
  }
}
