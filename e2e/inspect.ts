import type { Page } from '@playwright/test'

// Looks over what is on the screen, as a screen reader and a narrow phone would.

/**
 * - `role`, `name`: something that can be pressed or typed into, and does not tell what it is.
 * - `state`: a switch, tab or choice that does not tell whether it is on.
 * - `sideways`: a text or control that leaves the window, or a page that can be pushed aside.
 */
type Flaw = 'role' | 'name' | 'state' | 'sideways'

/** One line for each flaw found, such as `name: button at 8,12 40x40`. Covered screens do not count. */
export const inspect = (page: Page): Promise<string[]> => page.evaluate(flawsInPage)

/** Runs in the page, so it can use nothing from outside itself. */
function flawsInPage(): string[] {
  const ROUNDING = 1.5
  const FIELDS = 'input:not([type=hidden]), textarea, select'
  const STATE_OF: Record<string, string> = {
    switch: 'aria-checked',
    checkbox: 'aria-checked',
    radio: 'aria-checked',
    tab: 'aria-selected',
  }
  const ROLES = ['button', 'link', 'slider', 'menuitem', 'option', ...Object.keys(STATE_OF)]
  const CONTROLS = ['button', 'a[href]', FIELDS, ...ROLES.map((role) => `[role=${role}]`)].join()

  const { clientWidth, scrollWidth } = document.documentElement
  const styleOf = (element: Element) => getComputedStyle(element)
  const boxOf = (element: Element) => element.getBoundingClientRect()
  const around = (element: Element | null): Element[] => (element ? [element, ...around(element.parentElement)] : [])
  const scrolls = (overflow: string) => overflow === 'auto' || overflow === 'scroll'
  // Icons are letters of a font's private range, which nobody can read aloud.
  const readable = (text: string | null) => (text ?? '').replace(/[\p{Co}\s]+/gu, ' ').trim()
  const ownTexts = (element: Element) =>
    [...element.childNodes].filter((node) => node instanceof Text && readable(node.data))

  function nameOf(node: Node): string {
    if (!(node instanceof Element)) return readable(node.textContent)
    if (node.ariaHidden === 'true') return ''
    const told = node.ariaLabel || node.getAttribute('alt') || node.getAttribute('title')
    return readable(told ?? (node.matches(FIELDS) ? '' : [...node.childNodes].map(nameOf).join(' ')))
  }

  /** React keeps its listeners in a property of the element, under a name that changes with every load. */
  function takesPresses(element: Element): boolean {
    const props = Object.entries(element).find(([key]) => key.startsWith('__reactProps'))?.[1]
    return Boolean(props?.onClick) && element.getAttribute('tabindex') !== '-1'
  }

  function sticksOut(element: Element): boolean {
    const { left, right } = boxOf(element)
    if (left > -ROUNDING && right < clientWidth + ROUNDING) return false
    return !around(element.parentElement).some((outer) => scrolls(styleOf(outer).overflowX))
  }

  const found: string[] = []
  function note(flaw: Flaw, element: Element) {
    const { x, y, width, height } = boxOf(element)
    const [left, top, wide, high] = [x, y, width, height].map(Math.round)
    const what = [element.role ?? element.localName, nameOf(element).slice(0, 30)].join(' ').trim()
    found.push(`${flaw}: ${what} at ${left},${top} ${wide}x${high}`)
  }

  function checkControl(element: Element) {
    const state = STATE_OF[element.role ?? '']
    if (!element.matches(CONTROLS)) note('role', element)
    if (!nameOf(element)) note('name', element)
    if (state && !element.hasAttribute(state) && !element.matches('input')) note('state', element)
  }

  const front = [...document.querySelectorAll('[aria-modal=true]')].filter((one) => one.checkVisibility()).at(-1)
  for (const element of (front ?? document.body).querySelectorAll('*')) {
    const { width, height } = boxOf(element)
    const seen = width > 0 && height > 0 && element.checkVisibility({ visibilityProperty: true })
    if (!seen || element.closest('[aria-hidden=true], [inert]')) continue
    const isControl = element.matches(CONTROLS) || takesPresses(element)
    const isText = ownTexts(element).length > 0
    if (isControl) checkControl(element)
    if ((isControl || isText) && sticksOut(element)) note('sideways', element)
  }
  if (scrollWidth > clientWidth) found.push('sideways: the whole page')
  return found
}
