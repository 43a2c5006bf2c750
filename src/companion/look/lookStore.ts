import { useEffect } from 'react'
import { type RewriteResult, tuningGet } from '@/api/tuning'
import type { UiLook } from '@/constants/uiSpec'
import { createChain } from '@/lib/chain'
import { isFields } from '@/lib/shape'
import { createStore, useStore } from '@/lib/store'
import { storage } from '@/platform/storage'
import { deletedAccounts, type Identity, identityOf, type Someone } from '@/services/account/identity'
import { readRecord } from '@/services/storage/record'
import { type CallChange, takeCall } from './callChange'
import { BEHAVIOUR_ONLY, type ClientVerifyResult, clientVerify, effectOf, withWaiting } from './checks'
import { UI } from './lookRules'

// Each identity's look lies on the phone and follows the one that the server keeps for the user.
// Nothing else writes these keys.

const PREFIX = 'lanhe_ui_spec_v15:'

interface Entry {
  /** Raised by every sync, and by every save outside a sync: whatever began before that is out of date. */
  generation: number
  /** The server's version of the last save that had one. */
  version?: number
  /** What the last save wrote. */
  text?: string
  /** Reads and writes of one key go one after another, so storage ends with the newest. */
  inOrder: ReturnType<typeof createChain>
}

const entries = new Map<string, Entry>()
const live = createStore<UiLook | null>(null)
/** Whose look is live. */
let current: string | null = null

const keyOf = (user: Someone) => PREFIX + identityOf(user)

function entryOf(key: string): Entry {
  const entry = entries.get(key) ?? { generation: 0, inOrder: createChain() }
  entries.set(key, entry)
  return entry
}

/** The live look, at once. */
export const getUiSpec = (): UiLook | null => live.getSnapshot()

/**
 * Stores a look and shows it; null when it was refused, not kept, or is not the present user's.
 * Only a look in canonical form is taken.
 */
export async function setUiSpec(
  user: Someone,
  look: unknown,
  { gen, version }: { gen?: number; version?: number } = {},
): Promise<UiLook | null> {
  if (!UI.validate(look).ok || deletedAccounts.has(identityOf(user))) return null
  const next = UI.normalize(look)
  const text = JSON.stringify(next)
  const key = keyOf(user)
  const entry = entryOf(key)
  const generation = gen ?? ++entry.generation

  return entry.inOrder(async () => {
    if (entry.generation !== generation) return null
    if (version !== undefined && entry.version !== undefined && version < entry.version) return null
    try {
      await storage.set(key, text)
    } catch {
      return null
    }
    if (entry.generation !== generation) {
      if (entry.text !== undefined && entry.text !== text) await storage.set(key, entry.text).catch(() => {})
      return null
    }
    entry.text = text
    entry.version = version ?? entry.version
    current ??= key
    if (current !== key) return null
    if (JSON.stringify(live.getSnapshot()) !== text) live.set(next)
    return next
  })
}

/** Exactly what is stored, not normalized, so that a check compares the real thing. */
export async function readBackUiSpec(user: Someone): Promise<unknown> {
  const stored = await readRecord(keyOf(user), (value) => (isFields(value) ? value : null))
  return stored.state === 'value' ? stored.value : null
}

export async function clearUiSpec(user: Someone, { gen }: { gen?: number } = {}): Promise<void> {
  const key = keyOf(user)
  const entry = entryOf(key)
  await entry.inOrder(async () => {
    if (gen !== undefined && gen !== entry.generation) return
    await storage.remove(key).catch(() => {})
    entry.version = undefined
    entry.text = undefined
    if (current === null || current === key) live.set(null)
  })
}

/** For a deleted account. Unlike `clearUiSpec`, it rejects when the look could not be removed. */
export async function forgetUiSpec(user: Someone): Promise<void> {
  await clearUiSpec(user)
  await storage.remove(keyOf(user))
}

/**
 * Makes a user's stored look the live one. Run on every change of user from a place that is always
 * there: otherwise one user would see another's titles.
 */
export async function showStoredUiSpec(user: Someone): Promise<void> {
  const key = keyOf(user)
  if (current === key) return
  current = key
  live.set(null)
  await entryOf(key).inOrder(async () => {
    const stored = await readBackUiSpec(user)
    if (stored && current === key) live.set(UI.normalize(stored))
  })
}

/** Shows the stored look, then takes over what the server keeps. */
export async function syncUiSpec(user: Someone): Promise<UiLook | null> {
  const key = keyOf(user)
  const gen = ++entryOf(key).generation
  const isCurrent = () => current === key
  await showStoredUiSpec(user)
  // The server answers for whoever is signed in when it is asked.
  if (user?.id && isCurrent()) {
    try {
      const { v15, ui, version } = await tuningGet()
      if (isCurrent() && v15 !== true) await clearUiSpec(user, { gen })
      else if (isCurrent() && ui) await setUiSpec(user, ui, { gen, version })
    } catch {
      // The look on the phone stays.
    }
  }
  return isCurrent() ? live.getSnapshot() : null
}

export interface RewriteApplyResult {
  /** The look was stored and is live. */
  applied: boolean
  verified: boolean
  client: ClientVerifyResult | null
  /** What to tell the user. */
  line: string | null
  /** The new form of address and the old one, for the undo. */
  call?: CallChange
}

/** Puts a rewrite's look on the phone; it counts as done only after it was read back equal. */
export async function applyRewriteResult(
  user: Someone,
  result: RewriteResult,
  { identity }: { identity?: Identity } = {},
): Promise<RewriteApplyResult> {
  const nothing = (line: string | null = null) => ({ applied: false, verified: false, client: null, line })
  const { v15, ok, ui, ui_changed, version } = result
  if (v15 !== true) return nothing()
  if (identity && identity !== identityOf(user)) return nothing('刚才那次改动是另一个账号的，没放到现在这只上。')
  if (ok !== true) return nothing()
  const verified = (applied: boolean, check: ClientVerifyResult): RewriteApplyResult => {
    const call = takeCall(result.diff)
    const client = withWaiting(check, result, call)
    return { applied, verified: true, client, line: `${effectOf(client)}。`, call }
  }
  if (!ui || ui_changed !== true) return verified(false, BEHAVIOUR_ONLY)
  const kept = entryOf(keyOf(user)).version
  if (version !== undefined && kept !== undefined && kept >= version) {
    return nothing('这版手机上已经有更新的了，没再覆盖。')
  }
  const applied = (await setUiSpec(user, ui, { version })) !== null
  const client = clientVerify(ui, await readBackUiSpec(user))
  if (applied && client.ok) return verified(applied, client)
  return {
    applied,
    verified: false,
    client,
    line: '服务端改好了，但手机这边还没核实，回首页看一眼；不对就再说一次。',
  }
}

/** The live look in a view that shows it; asks the server for it whenever the view opens or the user changes. */
export function useUiSpec(user: Someone): UiLook | null {
  const id = user?.id
  useEffect(() => {
    void syncUiSpec({ id })
  }, [id])
  return useStore(live)
}
