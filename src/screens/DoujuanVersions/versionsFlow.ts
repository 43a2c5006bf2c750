import { wasRefused } from '@/api/request'
import type { RollbackReply, TuningState, TuningVersion, VersionHistory } from '@/api/tuning'
import { UNDO_FAIL_TEXT46, type UndoFailure, undoCheck46 } from '@/companion/look/checks'
import { labelOf } from '@/companion/persona/records'
import { adoptLook, isStill, type Tuner } from '@/companion/persona/tuner'
import { errorText } from '@/lib/errorText'
import { isFields } from '@/lib/shape'
import { stillSame } from '@/lib/stillSame'
import { createStore } from '@/lib/store'
import type { Dialogs } from '@/platform/contract'
import type { Identity } from '@/services/account/identity'

// The versions that the server keeps of a user's companion, and the way back to any of them.

export interface VersionsEffects {
  tuner(): Tuner
  /** Gives the ids of the badges that were not seen before. */
  markBadgesSeen(identity: Identity, history: VersionHistory): Promise<string[]>
  ask: Dialogs['show']
}

interface VersionsState {
  history: VersionHistory | null
  error: string
  newBadges: string[]
  /** The version being rolled back to. */
  busy: number | null
}

interface Told {
  title: string
  message: string
}

const GO_BACK = 1

const notDone = (message: string): Told => ({ title: '没撤成', message })
const unconfirmed = (reason: UndoFailure): Told => ({ title: '还没确认撤好', message: UNDO_FAIL_TEXT46[reason] })

function verdictOf(entry: TuningVersion, reply: RollbackReply, record: TuningState | null, saved: boolean): Told {
  const { ui, ui_spec, ui_changed } = entry
  const target = [ui_spec, ui].find(isFields)
  const check = undoCheck46({ d: record, target, uiChanged: ui_changed ?? Boolean(ui), saved, requireTarget: true })
  if (!check.ok) return unconfirmed(check.reason)
  const now = labelOf({ label: record?.label, version: reply.version })
  return { title: '撤回好了', message: `现在是 ${now}，内容和 ${labelOf(entry)} 一样。` }
}

export function createVersionsFlow(effects: VersionsEffects) {
  const state = createStore<VersionsState>({ history: null, error: '', newBadges: [], busy: null })
  const change = (part: Partial<VersionsState>) => state.update((now) => ({ ...now, ...part }))
  let open = false
  let loads = 0

  async function load() {
    loads++
    const isNewest = stillSame(() => loads)
    const tuner = effects.tuner()
    change({ error: '' })
    try {
      const history = await tuner.history()
      // A badge counts as seen only on a screen that is there.
      if (!open || !isNewest()) return
      change({ history })
      change({ newBadges: await effects.markBadgesSeen(tuner.identity, history) })
    } catch (error) {
      if (isNewest()) change({ error: errorText(error, '没拉到版本史') })
    }
  }

  async function carryOut(entry: TuningVersion, version: number): Promise<Told> {
    const tuner = effects.tuner()
    const start = state.getSnapshot().history?.items?.[0]?.version
    const readBack = () => tuner.read().catch(() => null)
    /** Takes over the server's present look and history, whatever the user is told afterwards. */
    const catchUp = async (record: TuningState | null) => {
      const saved = !record?.ui || (await adoptLook(tuner, record))
      await load()
      return saved
    }

    let reply: RollbackReply
    try {
      reply = await tuner.rollBack(version)
    } catch (error) {
      const unchanged = notDone(`${errorText(error)}。豆卷还是原来那一版。`)
      if (wasRefused(error)) return unchanged
      const record = await readBack()
      if (isStill(start, record)) return unchanged
      await catchUp(record)
      return unconfirmed('no_readback')
    }
    if (!reply.ok) return notDone(reply.reply || '服务端没确认，豆卷还是原来那一版。')
    const record = await readBack()
    const saved = await catchUp(record)
    const versions = state.getSnapshot().history?.items ?? []
    if (versions[0]?.version === reply.version) tuner.followCall(versions)
    return verdictOf(entry, reply, record, saved)
  }

  return {
    getSnapshot: state.getSnapshot,
    subscribe: state.subscribe,

    /** The screen is in front until the returned function is called. */
    show: () => {
      open = true
      void load()
      return () => {
        open = false
      }
    },

    rollBackTo: async (entry: TuningVersion) => {
      const { version } = entry
      if (version === undefined) return
      const answer = await effects.ask({
        title: `撤回到 ${labelOf(entry)}？`,
        message: '会生成新的一版（内容和那一版一样），以后还能再撤回来。',
        buttons: [{ text: '先不', style: 'cancel' }, { text: '撤回' }],
      })
      if (answer !== GO_BACK || state.getSnapshot().busy !== null) return
      change({ busy: version })
      const told = await carryOut(entry, version).finally(() => change({ busy: null }))
      await effects.ask(told)
    },
  }
}
