import { type Fields, fieldsOf } from '@/lib/shape'
import type { HttpRequest } from '@/platform/contract'
import { http } from '@/platform/http'
import { refuseWebPage } from './request'
import { BASE_URL } from './server'

// What is open to everyone is asked for without the app's headers, without a token and without a time limit.

/** The reply's text. Any status but 2xx rejects with its number. */
export async function plainRequest(path: string, request: HttpRequest = {}): Promise<string> {
  const reply = await http.fetch(BASE_URL + path, request)
  if (!reply.ok) throw new Error(String(reply.status))
  const text = await reply.text()
  refuseWebPage(text)
  return text
}

export const getJson = async (path: string): Promise<Fields> => fieldsOf(JSON.parse(await plainRequest(path)))
