import { fetch } from 'expo/fetch'
import type { Http } from './contract'

// The framework's own fetch resolves only when the whole reply is there.
export const http: Http = {
  fetch: (url, request) => fetch(url, request),
}
