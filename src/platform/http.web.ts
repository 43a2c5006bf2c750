import type { Http } from './contract'

export const http = {
  fetch: (url, request) => fetch(url, request),
} satisfies Http
