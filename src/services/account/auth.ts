import { type ReactNode, useEffect } from 'react'
import { fetchMe, logoutSession, type Registration, type User } from '@/api/account'
import { perksOf } from '@/api/menu'
import { getToken, loadToken, resetClientId, setToken } from '@/api/server'
import { INCOMPLETE, ToldError } from '@/lib/errorText'
import { fieldsOf, numberOf, reshaped, textOf } from '@/lib/shape'
import { stillSame } from '@/lib/stillSame'
import { createStore, type Readable, useStore } from '@/lib/store'
import { succeeds } from '@/lib/succeeds'
import { appStates } from '@/platform/appStates'
import type { Unsubscribe } from '@/platform/contract'
import { files } from '@/platform/files'
import { secureStorage } from '@/platform/secureStorage'
import { storage } from '@/platform/storage'
import { readRecord, writeRecord } from '@/services/storage/record'
import { markedForDeletion, unmarkForDeletion } from './deletionMark'
import { deletedAccounts, GUEST, type Identity, identityOf } from './identity'

// The one place that knows who is signed in. The server decides; a copy kept on the phone stands in
// while it can't be reached.

export type { User }

export interface AuthState {
  /** False until the stored sign-in has been looked at. */
  ready: boolean
  /** The privacy notice was accepted on this phone. */
  privacyOk: boolean
  /** null when signed out. */
  user: User | null
}

const PRIVACY_KEY = 'lanhe_privacy_ok'
const CACHE_KEY = 'lanhe_me_cache_v1'

const LAPSED_KEY = 'lanhe_sign_in_lapsed_v1'

const ASK_AGAIN_MS = 10_000

/** Left on the phone by the first versions of the app; nobody else knows of them any more. */
const WIPED = ['lanhe_orders', 'lanhe_name']

// A member's pictures and texts in the cache: the folder of the phone's picker, and how the app's own file names begin.
const PICKED = 'ImagePicker/'
const MADE = ['beautified_', 'capture_', 'lanhe_aigc_', 'lanhe-review-', 'lanhe-text-']

const USER_FIELDS = {
  name: textOf,
  phone: textOf,
  phone_full: textOf,
  points: numberOf,
  member_discount_rate: numberOf,
  opening: perksOf,
  writer_avatar_url: textOf,
}

const userOf = (record: object) => reshaped(fieldsOf(record), USER_FIELDS) as unknown as User

const INVALID_CODES = ['UNAUTHORIZED', 'AUTH_REQUIRED', 'SESSION_EXPIRED']

/** The server no longer knows this sign-in; no other failure says so. */
export function isSessionInvalid(error: unknown): boolean {
  const { status, code } = fieldsOf(error)
  return status === 401 || status === 403 || INVALID_CODES.includes(String(code))
}

/**
 * Asks whom the token belongs to. `stale`, on the answer and on the error, says that the token changed
 * while the server was asked: then neither says anything about the present sign-in.
 */
export async function fetchMeBound(): Promise<{ me: User; stale: boolean }> {
  const same = stillSame(getToken)
  try {
    const me = userOf(await fetchMe())
    // The sign-in page of a public network answers everything with "200" too.
    if (!textOf(me.id)) throw new Error('not a member record')
    return { me, stale: !same() }
  } catch (error) {
    throw Object.assign(error instanceof Error ? error : new Error(String(error)), { stale: !same() })
  }
}

/** A member and the token that is known to be theirs. */
export interface Session {
  userId: string
  token: string
}

export interface Auth extends Readable<AuthState> {
  /** Changes before `user` does, and is null while the token changes. */
  session: Readable<Session | null>
  /** Restores the stored sign-in, unless that has begun. The returned function cancels what is still planned. */
  start(): () => void
  acceptPrivacy(): Promise<void>
  /** Takes the answer to a registration as a sign-in. */
  loginDone(answer: Registration): Promise<void>
  /** Rejects when the server could not be told. `true` also removes the account's data on this phone. */
  logout(wipe?: boolean): Promise<void>
  /** Asks the server for the member record again. Never rejects. */
  refreshMe(): Promise<void>
}

const signOutListeners = new Set<(identity: Identity) => void>()

/** Called once a sign-out is sure to go on, for what must not outlast it in memory. */
export function onSignOut(listener: (identity: Identity) => void): Unsubscribe {
  signOutListeners.add(listener)
  return () => signOutListeners.delete(listener)
}

/** Whether the last sign-in has run out, and nobody ended it on purpose. */
export const hasLapsed = async (): Promise<boolean> => (await secureStorage.get(LAPSED_KEY)) !== null
const forgetLapse = () => secureStorage.remove(LAPSED_KEY).catch(() => {})

const deletionListeners = new Set<(identity: Identity) => Promise<unknown>>()

/** For modules that keep an account's data on the phone. The sign-out waits for the listener, and fails if it fails. */
export function onAccountDeleted(listener: (identity: Identity) => Promise<unknown>): Unsubscribe {
  deletionListeners.add(listener)
  return () => deletionListeners.delete(listener)
}

async function removePictures() {
  const namesIn = (folder: string) => files.list(files.cacheDir + folder).catch(() => [])
  const made = (await namesIn('')).filter((name) => MADE.some((start) => name.startsWith(start)))
  const picked = (await namesIn(PICKED)).map((name) => PICKED + name)
  await Promise.allSettled([...made, ...picked].map((name) => files.remove(files.cacheDir + name)))
}

async function wipe(identity: Identity) {
  await Promise.all([storage.remove(...WIPED), ...[...deletionListeners].map(async (forget) => forget(identity))])
  await resetClientId()
  await removePictures()
  await unmarkForDeletion(identity)
}

/** Run when a sign-in is over, and at the next start: finishes a deletion that was cut short. */
async function finishDeletion() {
  const identity = await markedForDeletion()
  if (!identity) return
  deletedAccounts.add(identity)
  await wipe(identity).catch(() => {})
}

/**
 * Tells tokens apart without giving one away. Token and member are stored one after the other, so a
 * kill or a failed write can leave one member's record beside another's token.
 */
const tokenMark = () => [...(getToken() ?? '')].reduce((sum, char) => (sum * 131 + char.charCodeAt(0)) % 999_983, 0)

export function createAuth(): Auth {
  const state = createStore<AuthState>({ ready: false, privacyOk: false, user: null })
  const change = (part: Partial<AuthState>) => state.update((now) => ({ ...now, ...part }))

  const session = createStore<Session | null>(null)

  const changeToken = (token: string | null) => {
    session.set(null)
    return setToken(token)
  }
  const show = (user: User) => {
    const token = getToken()
    session.set(token ? { userId: String(user.id), token } : null)
    change({ user })
  }
  /** Shows the app signed out, unless the next member has signed in while the storage was busy. */
  const showNobody = () => {
    if (!session.getSnapshot()) change({ user: null })
  }
  const take = (user: User) => {
    void writeRecord(CACHE_KEY, { ...user, token_mark: tokenMark() }).catch(() => {})
    show(user)
  }
  const forget = () => void storage.remove(CACHE_KEY).catch(() => {})

  const showKept = async () => {
    const same = stillSame(getToken)
    const kept = await readRecord(CACHE_KEY, (value) => {
      const { token_mark = tokenMark(), ...user } = fieldsOf(value)
      return textOf(user.id) && token_mark === tokenMark() ? userOf(user) : null
    })
    if (kept.state === 'value' && same()) show(kept.value)
  }

  /** Gives false when the server could not say who the member is. */
  const askServer = async (): Promise<boolean> => {
    try {
      const { me, stale } = await fetchMeBound()
      if (!stale) take(me)
      void unmarkForDeletion(identityOf(me))
    } catch (error) {
      if (fieldsOf(error).stale) return true
      if (!isSessionInvalid(error)) return false
      forget()
      await Promise.allSettled([changeToken(null), secureStorage.set(LAPSED_KEY, '1')])
      showNobody()
      void finishDeletion()
    }
    return true
  }

  const refreshMe = async () => {
    if (!getToken()) return
    try {
      const { me, stale } = await fetchMeBound()
      if (!stale) take(me)
    } catch {
      // The record that is shown stays.
    }
  }

  let stop: (() => void) | null = null

  const start = () => {
    if (stop) return stop
    let again: ReturnType<typeof setTimeout> | undefined
    let stopped = false

    const restore = async () => {
      if (await askServer()) return
      await showKept()
      if (stopped) return
      const same = stillSame(getToken)
      again = setTimeout(() => same() && void askServer(), ASK_AGAIN_MS)
    }

    /** A locked iPhone keeps the token to itself: it is read again when someone looks at the app. */
    const readLater = () => {
      const stopWaiting = appStates.onChange(async (now) => {
        if (now !== 'active') return
        stopWaiting()
        if (!getToken()) await goOn(await succeeds(loadToken()))
      })
    }

    const goOn = async (tokenRead: boolean) => {
      if (getToken()) await restore()
      else if (tokenRead) void finishDeletion()
      else readLater()
    }

    const run = async () => {
      const [privacy, token] = await Promise.allSettled([storage.get(PRIVACY_KEY), loadToken()])
      change({ privacyOk: privacy.status === 'fulfilled' && privacy.value === '1' })
      await goOn(token.status === 'fulfilled')
      change({ ready: true })
    }
    void run()

    stop = () => {
      stop = null
      stopped = true
      clearTimeout(again)
    }
    return stop
  }

  return {
    getSnapshot: state.getSnapshot,
    subscribe: state.subscribe,
    session,
    start,

    acceptPrivacy: async () => {
      await storage.set(PRIVACY_KEY, '1')
      change({ privacyOk: true })
    },

    loginDone: async (answer) => {
      if (!answer.token || !answer.id) throw new ToldError(INCOMPLETE)
      // A phone that can't store the token is signed in until the app ends: the code is used up already.
      await Promise.allSettled([changeToken(answer.token), forgetLapse()])
      if (getToken() !== answer.token) return
      deletedAccounts.delete(identityOf(answer))
      void unmarkForDeletion(identityOf(answer))
      const { id, name, phone, phone_full, points, member_discount_rate, opening = null } = answer
      take(userOf({ id, name, phone, phone_full, points, member_discount_rate, opening }))
      // The answer lacks what only the whole record has: the picture.
      void refreshMe()
    },

    logout: async (wiping = false) => {
      const identity = identityOf(state.getSnapshot().user)
      if (wiping === true && identity !== GUEST) deletedAccounts.add(identity)
      if (wiping !== true) {
        try {
          await logoutSession()
          await unmarkForDeletion(identity)
        } catch (error) {
          if (!isSessionInvalid(error)) throw error
        }
      }
      for (const listener of [...signOutListeners]) {
        try {
          listener(identity)
        } catch {
          // One listener's fault must not keep the others, or the sign-out, from going on.
        }
      }
      await changeToken(null)
      // An answer that came while the server ended the session looked like a lapse.
      await forgetLapse()
      forget()
      if (wiping === true) await wipe(identity)
      else void finishDeletion()
      showNobody()
    },

    refreshMe,
  }
}

export const auth = createAuth()

export const identityNow = (): Identity => identityOf(auth.getSnapshot().user)

export function useAuth(): AuthState
export function useAuth<P>(pick: (state: AuthState) => P): P
export function useAuth(pick: (state: AuthState) => unknown = (state) => state) {
  return useStore(auth, pick)
}

/** Keeps the sign-in state running while it is mounted. */
export function AuthProvider({ children }: { children: ReactNode }) {
  useEffect(() => auth.start(), [])
  return children
}
