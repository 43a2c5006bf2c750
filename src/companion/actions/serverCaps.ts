import { BASE_URL } from '@/api/server'
import { setServerJudge } from '@/companion/safety/safetyGate/safetyGate'
import { fieldsOf, parseJson } from '@/lib/shape'
import { http } from '@/platform/http'

// The companion's server exists in two generations. What is known of it lasts for one launch.

const PROBE_TIMEOUT_MS = 4000

/** null: not known yet. */
let newer: boolean | null = null
let probing: Promise<boolean | null> | null = null
let coaching = false

export const isServerV3 = (): boolean => newer === true

export const serverKnown = (): boolean => newer !== null

/** Only the newer server names in its end event the path that a turn took. */
export function markServer(endEvent: unknown): void {
  newer = typeof fieldsOf(endEvent).path === 'string'
}

async function askHealth(timeoutMs: number) {
  const abort = new AbortController()
  const timer = setTimeout(() => abort.abort(), timeoutMs)
  const reply = await http
    .fetch(`${BASE_URL}/api/ai-health`, { signal: abort.signal })
    .finally(() => clearTimeout(timer))
  if (!reply.ok) return
  const health = fieldsOf(parseJson(await reply.text()))
  newer = health.doujuan === 'v3'
  setServerJudge(newer && health.fact_judge === true)
}

/** Asks the server unless its generation is known. Never rejects: after a failure the next call asks again. */
export function probeServerCaps({ timeoutMs = PROBE_TIMEOUT_MS } = {}): Promise<boolean | null> {
  if (newer !== null) return Promise.resolve(newer)
  probing ??= askHealth(timeoutMs)
    .catch(() => {})
    .then(() => {
      probing = null
      return newer
    })
  return probing
}

/** A request about the body, by an adult who allowed body data, was prepared. It stays open until the app ends. */
export function openCoachingSession(): void {
  coaching = true
}

export const coachingOpen = (): boolean => coaching
