// The frame of every page that the app shows in its web view.

export interface Page {
  title: string
  /** HTML. */
  body: string
  /** Laid over the frame's own. */
  style?: string
  script?: string
}

/** In a browser the app shows a page in a frame, and can prepare it only when told that it begins. */
const FIRST_LINE = "if (window.frameElement) frameElement.dispatchEvent(new Event('pagestart'))"

/** For the pages' scripts. A missing and an empty token both mean that nobody is signed in. */
const TOOLS = `
  const $ = (id) => document.getElementById(id)
  const tell = (message) => window.ReactNativeWebView && ReactNativeWebView.postMessage(JSON.stringify(message))
  let token = localStorage.getItem('lanhe_token')
  async function ask(path, given) {
    const headers = Object.assign({ 'Content-Type': 'application/json' }, token && { 'x-token': token })
    const body = given && JSON.stringify(given)
    // What was written arrives although its page is left at once. A browser refuses to go on with more than 64 KB.
    const keepalive = Boolean(body) && body.length < 16000
    const reply = await fetch(path, { method: body ? 'POST' : 'GET', headers, body, keepalive })
    const answer = await reply.json()
    if (!reply.ok) throw new Error(answer.error)
    return answer
  }
  if (window.LANHE_APP_FULL) document.body.classList.add('full')
`

const STYLE = `
  * { box-sizing: border-box }
  [hidden] { display: none !important }
  body { margin: 0; padding: 20px 16px; font: 15px/1.7 system-ui, sans-serif; color: #1B241E; background: #F4F6F3 }
  body.full { padding-top: max(44px, env(safe-area-inset-top)) }
  h1 { margin: 0 0 8px; font-size: 22px; line-height: 1.4 }
  h2 { margin: 0; font-size: 16px }
  p { margin: 6px 0 }
  a { color: #7A5A2B }
  small { color: #75827A; font-size: 13px }
  .card { display: block; margin: 10px 0; padding: 14px 16px; border-radius: 16px; background: #FFF; color: inherit; text-decoration: none }
  .row { display: flex; flex-wrap: wrap; align-items: center; gap: 8px; margin: 10px 0 }
  .row > h1 { flex: 1; margin: 0 }
  button { min-height: 44px; padding: 0 16px; border: 0; border-radius: 22px; background: #DCC7A6; color: inherit; font: inherit; font-weight: 700 }
  button:active, button[aria-pressed=true] { background: #0F3D2E; color: #F2F2ED }
  .pantry { display: grid; grid-template-columns: repeat(3, 1fr); gap: 8px }
  .pantry button { min-height: 64px; padding: 0; border-radius: 12px; background: #FFF }
  .pantry button:active { background: #0F3D2E }
`

export const html = ({ title, body, style = '', script }: Page): string =>
  `<!doctype html><html lang="zh-CN"><script>${FIRST_LINE}</script>` +
  '<meta name="viewport" content="width=device-width,initial-scale=1,viewport-fit=cover">' +
  `<title>${title}</title><link rel="icon" href="data:,"><style>${STYLE}${style}</style>` +
  `<body>${body}${script ? `<script>${TOOLS}${script}</script>` : ''}`
