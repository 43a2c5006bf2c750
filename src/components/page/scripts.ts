// The scripts that the app runs in a page. The view runs them in whichever page it shows by then, so each
// looks at the page's real origin first. They are written for the oldest web views.

/** A text as a script writes it, whatever it holds. */
export const literal = (text: string) =>
  JSON.stringify(text)
    .replace(/\u2028/g, '\\u2028')
    .replace(/\u2029/g, '\\u2029')

/** Android's view would give any page the camera and the microphone that the app itself may use. */
const NO_CAPTURE = `
  delete Navigator.prototype.mediaDevices;
  delete Navigator.prototype.getUserMedia;
  delete Navigator.prototype.webkitGetUserMedia`

/**
 * A page can't forge `location.origin`. Strict mode keeps it from reading this script, and the token in it,
 * through the caller of a function of its own.
 */
const byOrigin = (base: string, own: string, other = '') => `(function () {
  'use strict';
  if (location.origin === ${literal(base)}) { ${own} } else { ${other} }
})(); true;`

export const onOwnPage = (base: string, script: string): string => byOrigin(base, script)

/** A page counts as loaded only with its last picture, and can be read long before that. */
export const TELL_READABLE = `document.addEventListener('DOMContentLoaded', function () {
  window.ReactNativeWebView.postMessage('{"type":"readable"}')
})`

/** `token`: a text is stored, null removes the stored one, and none leaves the page's storage alone. */
export function startScript(base: string, globals: readonly string[], token?: string | null): string {
  const steps = globals.map((name) => `window.${name} = 1;`)
  if (token !== undefined) {
    const call = token === null ? "removeItem('lanhe_token')" : `setItem('lanhe_token', ${literal(token)})`
    steps.push(`try { localStorage.${call} } catch (refused) {}`)
  }
  return byOrigin(base, steps.join(' '), NO_CAPTURE)
}

/**
 * Android may run what is meant for before the page only behind the page's own scripts. Those have then looked for the
 * token too early. A page of the square takes it later, too; any other loads once more, at its very beginning, where
 * nobody can have typed yet. Never a second time: it might throw the token away, and would load for ever.
 */
export const againIfLate = (base: string, token: string | null): string =>
  byOrigin(
    base,
    `try {
      var token = ${literal(token ?? '')};
      var missed = document.body && (localStorage.getItem('lanhe_token') || '') !== token;
      if (missed && window.__lanheToken) window.__lanheToken(token);
      else if (missed && performance.navigation.type !== performance.navigation.TYPE_RELOAD) location.reload()
    } catch (refused) {}`,
  )
