import { ToldError } from '@/lib/errorText'
import { TooLate, within } from '@/lib/pause'
import { type Fields, fieldsOf, numberOf, parseJson, textOf } from '@/lib/shape'
import { streamText } from '@/lib/streamText'
import { paymentBridge } from '@/native/paymentBridge'
import type { HttpReply } from '@/platform/contract'
import { http } from '@/platform/http'
import { AiConsentError, guardAi } from './consent'
import { APP_VERSION, BASE_URL, getToken, REQUEST_TIMEOUT_MS } from './server'

export interface RequestOptions {
  /** Time allowed until the reply's head arrives; the body may take longer, as long as it keeps coming. */
  timeoutMs?: number
  method?: string
  /** Laid over the default headers. */
  headers?: Record<string, string>
  body?: string
}

export const TIMEOUT_TEXT = '网络有点慢，没等到厨房回话，请稍后再试'

/** The one error shape of `req`. A time-out has only its message and code. */
export class ApiError extends ToldError {
  constructor(
    message: string,
    readonly code: string,
    readonly status?: number,
    readonly retryAfterSeconds?: number,
    readonly data?: Fields,
  ) {
    super(message)
  }
}

/** Whether a failed request is sure to have changed nothing. Any other may have been carried out unheard. */
export const wasRefused = (error: unknown): boolean =>
  error instanceof AiConsentError ||
  (error instanceof ApiError && error.status !== undefined && error.status >= 400 && error.status < 500)

let deviceId: Promise<string> | undefined

function readDeviceId(): Promise<string> {
  deviceId ??= Promise.resolve()
    .then(() => paymentBridge?.getDeviceId?.())
    .then(textOf, () => '')
  return deviceId
}

async function defaultHeaders(): Promise<Record<string, string>> {
  const token = getToken()
  const headers: Record<string, string> = {
    'Content-Type': 'application/json',
    'x-app-version': APP_VERSION,
    'x-app-platform': 'android',
  }
  if (!token) return headers
  headers['x-token'] = token
  const device = await readDeviceId()
  if (device) headers['x-lanhe-device'] = device
  return headers
}

/** A connection that breaks after the reply's head reports no error: without a limit the caller would wait for ever. */
function bodyOf(reply: HttpReply, longestSilenceMs: number): Promise<string> {
  const inTime = <T>(more: Promise<T>) => within(longestSilenceMs, more)
  return reply.body ? streamText(reply.body, inTime) : inTime(reply.text())
}

/**
 * A public network's sign-in page, or a gateway's own, comes with "200" too. The request never reached
 * the server, so it fails like a lost connection: taken for an empty reply, it would look like a success.
 */
export function refuseWebPage(text: string): void {
  if (text.trimStart().startsWith('<')) throw new Error('a web page in place of the reply')
}

/** One JSON request to the restaurant's server. Never repeats a request: that is up to its caller. */
export async function req<T = Fields>(path: string, options: RequestOptions = {}): Promise<T> {
  guardAi(path)
  const { timeoutMs = REQUEST_TIMEOUT_MS, headers, ...request } = options
  const url = BASE_URL + path
  const allHeaders = { ...(await defaultHeaders()), ...headers }

  const abort = new AbortController()
  let timedOut = false
  const timer = setTimeout(() => {
    timedOut = true
    abort.abort()
  }, timeoutMs)
  let reply: HttpReply
  let text: string
  try {
    reply = await http.fetch(url, { ...request, headers: allHeaders, signal: abort.signal })
    clearTimeout(timer)
    text = await bodyOf(reply, Math.max(timeoutMs, REQUEST_TIMEOUT_MS))
  } catch (error) {
    clearTimeout(timer)
    if (!timedOut && !(error instanceof TooLate)) throw error
    abort.abort()
    throw new ApiError(TIMEOUT_TEXT, 'TIMEOUT')
  }

  if (reply.ok) refuseWebPage(text)
  const body = parseJson(text)
  // Taken for an empty reply, one that was cut off would show a menu without dishes.
  if (reply.ok && body === undefined && /^\s*[[{]/.test(text)) throw new Error('the reply was cut off')
  // A record or a list; {} for anything else, so that a reply's fields can always be asked for.
  if (reply.ok) return (typeof body === 'object' && body !== null ? body : {}) as T
  const data = fieldsOf(body)
  throw new ApiError(
    textOf(data.error) || `请求失败 ${reply.status}`,
    textOf(data.code) || 'REQUEST_FAILED',
    reply.status,
    numberOf(data.retry_after_seconds) ?? 0,
    data,
  )
}

/** Percent-encodes any text; half of a split character, which would throw, becomes a replacement mark. */
export const encode = (value: string | number): string =>
  encodeURIComponent(
    String(value).replace(/[\ud800-\udbff](?![\udc00-\udfff])|(?<![\ud800-\udbff])[\udc00-\udfff]/g, '\ufffd'),
  )

/** An id as one segment of a path. "." and ".." would lead to another path, and encoding leaves them as they are. */
export function segment(id: string | number): string {
  const text = encode(id)
  if (text === '' || text === '.' || text === '..') throw new ApiError('编号不对', 'BAD_ID')
  return text
}

/** A JSON body; fields that are undefined are left out. */
export const json = (fields: object): string => JSON.stringify(fields)

/** Method and body of a request that carries fields. */
export const sent = (method: 'POST' | 'PATCH', fields: object = {}) => ({ method, body: json(fields) })

/** "?a=1&b=2", or nothing. A key without a value or with an empty one is left out; 0 is a value. */
export function query(values: Record<string, string | number | null | undefined>): string {
  const pairs = Object.entries(values).flatMap(([key, value]) =>
    value === undefined || value === null || value === '' ? [] : [`${key}=${encode(value)}`],
  )
  return pairs.length ? `?${pairs.join('&')}` : ''
}
