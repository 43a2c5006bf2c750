import { fetch } from 'expo/fetch'
import type { Http, HttpReply } from './contract'

/**
 * When the connection breaks after the head, the library's own `text()` gives a cut text on Android
 * and never settles on Apple devices. Only the stream reports the error.
 */
async function textOf(body: HttpReply['body']): Promise<string> {
  if (!body) return ''
  const reader = body.getReader()
  const decoder = new TextDecoder()
  let text = ''
  for (let part = await reader.read(); !part.done; part = await reader.read()) {
    text += decoder.decode(part.value, { stream: true })
  }
  return text + decoder.decode()
}

// The framework's own fetch resolves only when the whole reply is there.
export const http: Http = {
  fetch: async (url, request) => {
    // The body is taken at once: a stream made after the connection broke would never hear of it.
    const { ok, status, headers, body } = await fetch(url, request)
    return { ok, status, headers, body, text: () => textOf(body) }
  },
}
