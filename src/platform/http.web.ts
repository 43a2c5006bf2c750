import type { Http } from './contract'

export const http: Http = {
  fetch: (url, request) => fetch(url, request),
}
