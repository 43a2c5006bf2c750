import { useImperativeHandle, useLayoutEffect, useRef } from 'react'
import type { PageViewProps } from './contract'

// A frame. The browser lets the app into it only while its page has the app's own origin, and has no way to run
// a script before the page's own. So a page asks for that in its first line:
//
//     frameElement?.dispatchEvent(new Event('pagestart'))
//
// One that does not gets everything when it has loaded.

type Page = Window & typeof globalThis & { ReactNativeWebView?: unknown }

/** Made inside the page, so that the page is the sender. It speaks to no other origin than its own. */
const CHANNEL =
  'window.ReactNativeWebView = { postMessage: (text) => window.parent.postMessage(text, location.origin) }'

/** null while the frame shows another site, or the browser's own error page. */
const pageIn = (frame: HTMLIFrameElement | null) => (frame?.contentDocument?.defaultView ?? null) as Page | null

function isErrorReply(page: Page): boolean {
  const [arrival] = page.performance.getEntriesByType('navigation') as PerformanceNavigationTiming[]
  return (arrival?.responseStatus ?? 0) >= 400
}

/** Hears where the page wants to go. Not every browser tells of a script's wish; all tell of a link's. */
function onLeaving(page: Page, leave: (url: string, event: Event) => void) {
  page.addEventListener('click', (event) => {
    const link = (event.target as Element).closest?.<HTMLAnchorElement>('a[href]:not([download])')
    if (link && !event.defaultPrevented) leave(link.href, event)
  })
  page.navigation?.addEventListener('navigate', (event) => {
    if (!event.destination.sameDocument && !event.formData) leave(event.destination.url, event)
  })
}

export function PageView({ ref, ...props }: PageViewProps) {
  const frame = useRef<HTMLIFrameElement>(null)
  const latest = useRef(props)
  latest.current = props
  useImperativeHandle(ref, () => ({ run: (script) => pageIn(frame.current)?.eval(script) }), [])

  const { url, title } = props
  useLayoutEffect(() => {
    const element = frame.current
    if (!element) return
    /** The address that the frame was last sent to, until it has loaded. */
    let awaited: string | null = url

    function start() {
      const page = pageIn(element)
      if (!page || page.ReactNativeWebView) return
      page.eval(CHANNEL)
      page.eval(latest.current.before)
      onLeaving(page, (to, event) => {
        if (to === awaited) return
        event.preventDefault()
        if (!latest.current.mayLoad(to)) return
        awaited = to
        // A new entry in the history would take the next back press away from the app.
        page.location.replace(to)
      })
      page.addEventListener('hashchange', () => {
        awaited = null
      })
      // The app can't hear a key that is pressed in the frame.
      page.addEventListener('keydown', ({ key, repeat, isComposing }) => {
        if (key === 'Escape' && !repeat && !isComposing) history.back()
      })
    }

    function loaded() {
      const page = pageIn(element)
      const wantedOwn = awaited?.startsWith(`${location.origin}/`)
      awaited = null
      if (page ? isErrorReply(page) : wantedOwn) return latest.current.onFailed()
      start()
      page?.eval(latest.current.after)
      latest.current.onLoaded()
    }

    function heard({ source, origin, data }: MessageEvent) {
      const { trusts, onMessage } = latest.current
      if (source === element?.contentWindow && trusts(origin) && typeof data === 'string') onMessage(data)
    }

    const listening = new AbortController()
    const { signal } = listening
    element.addEventListener('pagestart', start, { signal })
    element.addEventListener('pagefailed', () => latest.current.onFailed(), { signal })
    element.addEventListener('load', loaded, { signal })
    window.addEventListener('message', heard, { signal })
    return () => listening.abort()
  }, [url])

  const own = new URL(url).origin
  return (
    <iframe
      key={url}
      ref={frame}
      data-page-view=""
      src={url}
      title={title}
      allow={`camera ${own}; microphone ${own}; autoplay *`}
      style={{ flex: 1, width: '100%', border: 0 }}
    />
  )
}
