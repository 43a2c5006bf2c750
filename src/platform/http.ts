import { fetch } from 'expo/fetch'
import { streamText } from '@/lib/streamText'
import type { Http } from './contract'

// The framework's own fetch resolves only when the whole reply is there.
export const http: Http = {
  fetch: async (url, request) => {
    // The body is taken at once: a stream made after the connection broke would never hear of it.
    const { ok, status, headers, body } = await fetch(url, request)
    // When the connection breaks after the head, the library's own `text()` gives a cut text on Android
    // and never settles on Apple devices. Only the stream reports the error.
    return { ok, status, headers, body, text: async () => (body ? streamText(body) : '') }
  },
}
