import { DEFAULT_API_HOST, DEFAULT_FALLBACK_HOST, settings } from '@/constants/settings'
import { randomPart, timePart } from '@/lib/ids'
import { device } from '@/platform/device'
import { http } from '@/platform/http'
import { secureStorage } from '@/platform/secureStorage'
import { storage } from '@/platform/storage'

// What every request needs to know: the server's addresses, who is signed in, and the install's id.

/** The client version told to the server; the package's own version is another. */
export const APP_VERSION = '1.5.8'
export const REQUEST_TIMEOUT_MS = 15_000
export const STREAM_IDLE_TIMEOUT_MS = 25_000

const PROBE_TIMEOUT_MS = 5000
const TOKEN_KEY = 'lanhe_token'
const CLIENT_ID_KEY = 'lanhe_client_id'

/** Read these at every use: they move once, when the default host has answered. */
export let BASE_URL: string
export let WS_URL: string

let token: string | null = null
let clientId: string | null = null

const { pageHost } = device
const apiHost = settings.apiHost ?? pageHost ?? DEFAULT_API_HOST
const fallbackHost = settings.fallbackHost ?? settings.apiHost ?? pageHost ?? DEFAULT_FALLBACK_HOST

/** Only a server on this very machine is spoken to without TLS. */
const isLoopback = (host: string) => /^(localhost|127\.\d+\.\d+\.\d+|\[::1\])(:\d+)?$/.test(host)

const addressOf = (scheme: 'http' | 'ws', host: string) => `${scheme}${isLoopback(host) ? '' : 's'}://${host}`

function moveTo(host: string) {
  BASE_URL = addressOf('http', host)
  WS_URL = `${addressOf('ws', host)}/ws`
}

moveTo(fallbackHost)

/** Asks the default host once whether it is there, and moves to it for good if so. */
export async function chooseServer(): Promise<void> {
  if (apiHost === fallbackHost) return
  const abort = new AbortController()
  const timer = setTimeout(() => abort.abort(), PROBE_TIMEOUT_MS)
  try {
    const reply = await http.fetch(`${addressOf('http', apiHost)}/api/menu`, { signal: abort.signal })
    if (reply.ok) moveTo(apiHost)
  } catch {
    // The fallback address stays.
  } finally {
    clearTimeout(timer)
    // Only the head counts; the menu itself need not come down the line.
    abort.abort()
  }
}

const newClientId = () => `c-${randomPart()}${timePart()}`

async function loadClientId(): Promise<void> {
  let id: string | null = null
  try {
    id = (await storage.get(CLIENT_ID_KEY)) || null
    if (!id) {
      // A new install. An iPhone keeps the secrets of deleted apps, and who deleted this one has left the account.
      if (device.os === 'ios') await secureStorage.remove(TOKEN_KEY)
      id = newClientId()
      await storage.set(CLIENT_ID_KEY, id)
    }
  } catch {
    // Without storage the id lasts for this run only. No two phones may share one: it names the cart.
    id ??= newClientId()
  }
  clientId = id
}

/** Reads the token and the client id; rejects when the token can't be read, with the id loaded all the same. */
export async function loadToken(): Promise<string | null> {
  await loadClientId()
  const stored = await secureStorage.get(TOKEN_KEY)
  // Someone may have signed in meanwhile.
  token ??= stored || null
  return token
}

/** Every request made from now on uses the new token, even before it is stored. */
export async function setToken(next: string | null): Promise<void> {
  token = next || null
  if (token) await secureStorage.set(TOKEN_KEY, token)
  else await secureStorage.remove(TOKEN_KEY)
}

export const getToken = () => token
export const currentToken = getToken

/** The install's name to the server. "c-boot" only until loading has finished. */
export const getClientId = () => clientId ?? 'c-boot'

export async function resetClientId(): Promise<string> {
  const id = newClientId()
  clientId = id
  await storage.set(CLIENT_ID_KEY, id)
  return id
}
