import { isMeant } from '@/lib/isMeant'
import { element } from './browser/dom.web'
import type { Dialogs } from './contract'

const DANGER = '#d77a61'

// The framework's alert does nothing in a browser, and whoever waits for its answer would wait for ever.
export const dialogs: Dialogs = {
  show: ({ title, message, buttons = [{ text: '好' }], dismissable = true }) =>
    new Promise((resolve) => {
      const box = element(
        'dialog',
        'width:min(300px,84vw);padding:20px 0 0;border:0;border-radius:16px;background:#fff;color:#1B241E;' +
          'font:15px/1.5 system-ui,sans-serif;text-align:center;overflow:auto;overflow-wrap:anywhere',
      )
      const settle = (index: number) => {
        box.close()
        box.remove()
        resolve(index)
      }
      // The touch that raised the dialog ends on it or beside it, and is no answer.
      let touched = false
      const text = (style: string, value: string) =>
        element('div', `padding:0 20px;white-space:pre-line;${style}`, value)
      box.append(text('font-weight:700;font-size:17px', title))
      if (message) box.append(text('margin-top:8px;color:#75827A', message))
      const row = element(
        'div',
        `display:flex;flex-direction:${buttons.length > 2 ? 'column' : 'row'};margin-top:18px;border-top:1px solid rgba(0,0,0,.08);` +
          'position:sticky;bottom:0;background:#fff',
      )
      buttons.forEach((button, index) => {
        const key = element(
          'button',
          'flex:1;min-height:48px;border:0;background:none;font:inherit;cursor:pointer;' +
            `color:${button.style === 'destructive' ? DANGER : '#2F4A35'};font-weight:${button.style === 'cancel' ? 400 : 700}`,
          button.text,
        )
        key.onclick = (event) => {
          const byKeyboard = event.detail === 0
          if ((touched || byKeyboard) && isMeant({ nativeEvent: event, currentTarget: key }, title)) settle(index)
        }
        row.append(key)
      })
      box.append(row)
      box.setAttribute('aria-label', title)
      box.oncancel = (event) => {
        event.preventDefault()
        if (dismissable) settle(-1)
      }
      // The box itself takes the focus. A browser would give it to the first button, and whoever is
      // typing when the question comes would answer it with the next Enter.
      box.tabIndex = -1
      box.style.outline = 'none'
      const open = () => {
        box.showModal()
        box.focus()
        // The browser has scrolled a long message to its first button.
        box.scrollTop = 0
      }
      // At a second back action in a row a browser closes it without asking.
      box.onclose = () => box.isConnected && open()
      box.onpointerdown = () => {
        touched = true
      }
      box.onclick = (event) => {
        if (touched && dismissable && event.target === box && !within(event, box)) settle(-1)
      }
      document.body.append(box)
      open()
    }),
}

function within(event: MouseEvent, box: HTMLElement): boolean {
  const { left, right, top, bottom } = box.getBoundingClientRect()
  return event.clientX >= left && event.clientX <= right && event.clientY >= top && event.clientY <= bottom
}
