import type { PageMessages } from '@/components/page/messages'
import { WECOM_SITE } from '@/constants/company'
import { errorText } from '@/lib/errorText'
import { textOf } from '@/lib/shape'
import { dialogs } from '@/platform/dialogs'
import { files } from '@/platform/files'
import { links } from '@/platform/links'
import { shareLocalMedia } from '@/services/share'

const TOKEN_PATH = /^\/(?:j|w|g|b|pin\.html|r|wall)(?:[/?]|$)/
const FULL_SCREEN_PATH = /^\/(?:j\/prep|life\.html)(?:\?|$)/

const GLOBALS = ['LANHE_APP_OPEN', 'LANHE_APP_GO', 'LANHE_APP_SHAREIMG']
const MAY_OPEN = ['tel:', 'weixin://', WECOM_SITE]

const BACK_ANSWER_MS = 1000

const ASK_BACK = `
  var handled = false;
  try { handled = !!(window.__lanheBack && window.__lanheBack()) } catch (failed) {}
  window.ReactNativeWebView.postMessage(JSON.stringify({ type: 'back', handled: handled }))`

/** How the page at a path is shown, to someone with this token. */
export function pageAt(given: unknown, token: string | null) {
  // Anything else would become part of the server's name.
  const path = textOf(given).startsWith('/') ? textOf(given) : '/privacy'
  const fullScreen = FULL_SCREEN_PATH.test(path)
  return {
    path,
    fullScreen,
    globals: fullScreen ? [...GLOBALS, 'LANHE_APP_FULL'] : GLOBALS,
    // All pages share one storage: after a sign-out, whichever is opened first clears it.
    token: token === null || TOKEN_PATH.test(path) ? token : undefined,
  }
}

/** Other sites load in the view; the dialler, the mail, the messages and WeChat are other apps. */
export function mayLeaveFor(url: string): boolean {
  if (!/^(?:tel|mailto|sms|weixin):/.test(url)) return true
  links.open(url).catch(() => {})
  return false
}

async function openOut(url: string, fallback: string) {
  if (!MAY_OPEN.some((start) => url.startsWith(start))) return
  await links.open(url).catch(() => (fallback.startsWith(WECOM_SITE) ? links.open(fallback) : undefined))
}

/** What a page may ask of its screen, and the back press that the screen hands to the page. */
export function createBridge({ inject, close }: { inject(script: string): void; close(): void }) {
  let sharing = false
  let unanswered: ReturnType<typeof setTimeout> | undefined

  function stopWaiting() {
    clearTimeout(unanswered)
    unanswered = undefined
  }

  function leave() {
    stopWaiting()
    close()
  }

  async function shareImage(data: string) {
    if (sharing) return
    sharing = true
    try {
      const uri = `${files.cacheDir}lanhe-review-${Date.now()}.jpg`
      await files.writeBase64(uri, data.replace(/^data:image\/\w+;base64,/, ''))
      await shareLocalMedia({ uri, mimeType: 'image/jpeg', title: '发朋友圈' })
    } catch (error) {
      void dialogs.show({ title: '没分享出去', message: errorText(error, '再试一次') })
    } finally {
      sharing = false
    }
  }

  const messages: PageMessages = {
    close: leave,
    back: ({ handled }) => (handled === false ? leave() : stopWaiting()),
    share_image: ({ data }) => typeof data === 'string' && shareImage(data),
    open: ({ url, fallback }) => openOut(textOf(url), textOf(fallback)),
  }

  return {
    messages,
    stopWaiting,

    /** A page that hangs, or has not come yet, must not keep the user in. More presses don't lengthen the wait. */
    relayBack() {
      unanswered ??= setTimeout(leave, BACK_ANSWER_MS)
      try {
        inject(ASK_BACK)
      } catch {
        leave()
      }
    },
  }
}
