import { PAPER } from '@/constants/reading'
import { SQUARE } from '@/constants/squareStyles'

// What both pages of the square are made of.

export const SQUARE_STYLE = `
  body { padding: 12px; color: ${PAPER.ink}; background: ${PAPER.bgSoft}; overflow-wrap: anywhere }
  body { -webkit-tap-highlight-color: transparent }
  small { color: ${PAPER.inkSoft}; font-size: 12px }
  button { min-height: 38px; padding: 0 14px; font-size: 14px; white-space: nowrap }
  button.plain { background: none; color: ${PAPER.inkSoft}; font-weight: 400 }
  button.plain:active { opacity: .6 }
  button.main, button[aria-pressed=true] { background: ${SQUARE.pine}; color: ${SQUARE.cream}; font-weight: 700 }
  .line { display: flex; align-items: center; gap: 8px }
  .rest { flex: 1; min-width: 0 }
  .cut { overflow: hidden; white-space: nowrap; text-overflow: ellipsis }
  .pill { flex: none; padding: 0 7px; border-radius: 10px; font-size: 11px; font-weight: 700; line-height: 20px }
  .pill { background: ${SQUARE.pineTint}; color: ${SQUARE.pine} }
  .middle { padding: 32px 16px; color: ${PAPER.inkSoft}; text-align: center }
  .middle button { display: block; margin: 12px auto 0 }
`

/** What people wrote reaches a page only through `make`, as text and never as markup. */
export const SQUARE_TOOLS = `
  function make(kind, fields, ...children) {
    const [tag, ...classes] = kind.split('.')
    const element = Object.assign(document.createElement(tag), { className: classes.join(' ') }, fields)
    element.append(...children.filter(Boolean))
    return element
  }
  const fill = (id, ...children) => {
    $(id).textContent = ''
    $(id).append(...children.filter(Boolean))
  }
  const button = (kind, word, onclick) => make('button' + kind, { onclick }, word)
  const wordsOf = (error) => (error.name === 'Error' && error.message) || '网络连不上'
  const failure = (error, again) => make('div.middle', { role: 'alert' }, wordsOf(error), button('', '再试一次', again))

  /** Outside the app there is nobody to take a message. */
  const inApp = () => Boolean(window.LANHE_APP_NAV)

  /** Each call makes those before it void: of two answers, the one asked for last counts. */
  function newestOnly(path, draw, failed) {
    let asked = 0
    return () => {
      const own = ++asked
      return ask(path).then((answer) => own === asked && draw(answer), (error) => own === asked && failed(error))
    }
  }

  /**
   * Runs now, and whenever the page may be out of date: when the app hands over another token, and when the screen
   * that covered it has gone. A phone reports that as an event; a browser only gives the frame its size back.
   */
  function keepFresh(load) {
    const shownAgain = () => {
      token = localStorage.getItem('lanhe_token')
      load()
    }
    document.addEventListener('visibilitychange', () => document.hidden || shownAgain())
    let covered = false
    new IntersectionObserver((changes) => {
      const shown = changes[changes.length - 1].isIntersecting
      if (shown && covered) shownAgain()
      covered = !shown
    }).observe(document.body)
    window.__lanheToken = (given) => {
      if (given === (token || '')) return
      token = given
      load()
    }
    load()
  }
`
