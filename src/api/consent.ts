import { ToldError } from '@/lib/errorText'
import { succeeds } from '@/lib/succeeds'
import { storage } from '@/platform/storage'

// Nothing that the user says or types reaches the AI services before the user has agreed to it.
// This keeps the answer, refuses AI requests without it, and asks for it; the window that asks
// follows `subscribeAiConsent`.

const KEY = 'lanhe_ai_consent_v1'

/** null until the stored answer has been read. */
export type AiConsentState = 'yes' | 'no' | null

export interface AiConsentStatus {
  state: AiConsentState
  /** Whether the window that asks should be open. */
  asking: boolean
}

export class AiConsentError extends ToldError {
  readonly code = 'AI_CONSENT_REQUIRED'
  constructor() {
    super('需要先同意把内容交给 AI 处理')
  }
}

let state: AiConsentState = null
let asking = false
let loading: Promise<AiConsentState> | undefined
const listeners = new Set<(status: AiConsentStatus) => void>()

function tellListeners() {
  for (const listener of [...listeners]) {
    try {
      listener({ state, asking })
    } catch {
      // One listener's fault must not keep the others from knowing.
    }
  }
}

/**
 * Reads the stored answer, once. Never asked counts as agreed. An answer that can't be read counts
 * as "no" for this run and stays as it is: it may be a refusal.
 */
export function loadAiConsent(): Promise<AiConsentState> {
  loading ??= storage
    .get(KEY)
    .then((stored) => (stored === 'no' ? 'no' : 'yes'))
    .catch(() => 'no' as const)
    .then((answer) => {
      // An answer given while the old one was being read is the newer one.
      state ??= answer
      tellListeners()
      return state
    })
  return loading
}

export const aiConsentLoaded = () => state !== null
export const aiAllowed = () => state === 'yes'
export const aiConsentState = () => state

/**
 * The answer holds for this run in any case. Rejects when a "no" could not be stored: the next start would not know of
 * it. A "yes" that is lost is only asked for again.
 */
export async function setAiConsent(agree: boolean): Promise<void> {
  state = agree ? 'yes' : 'no'
  asking = false
  const stored = await succeeds(storage.set(KEY, state))
  tellListeners()
  if (!stored && !agree) throw new ToldError('手机没存住，再试一次')
}

function setAsking(next: boolean) {
  if (asking === next) return
  asking = next
  tellListeners()
}

export const askAiConsent = () => setAsking(true)
export const closeAiConsent = () => setAsking(false)

/** The listener hears the present status at once, then every change. */
export function subscribeAiConsent(listener: (status: AiConsentStatus) => void): () => void {
  listeners.add(listener)
  listener({ state, asking })
  return () => listeners.delete(listener)
}

const AI_PATHS = new RegExp(
  `^/api/(?:${[
    'chat',
    'voice-chat',
    'transcribe',
    'doujuan/',
    'camel/chat',
    'ranch/animal-chat',
    'live/chat',
    'me/doujuan-tuning/rewrite',
    'writing/avatar/generate',
    'writing/agent',
    'writing/organize',
    'writing/drafts/[^/]+/(?:organize|polish|ai|append-audio)',
    'writing/drafts/[^/]+/photos$',
    'checkin/beautify',
  ].join('|')})`,
)

export const isAiPath = (path: string) => AI_PATHS.test(path.split('?', 1)[0] ?? '')

/** Throws before an AI request leaves the phone without consent, and asks for it. */
export function guardAi(path: string): void {
  if (aiAllowed() || !isAiPath(path)) return
  askAiConsent()
  throw new AiConsentError()
}
