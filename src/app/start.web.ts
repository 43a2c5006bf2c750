import { registerRootComponent } from 'expo'
import { back } from '@/platform/back'
import { needsFrame, refusedAsPage, showFrame } from '@/platform/browser/frame.web'
import { letMouseSwipe } from '@/platform/browser/mouse.web'
import { navigator } from '@/services/navigation'
import App from '../../App'

/** On a wide window the app stands in a phone-sized frame, which loads this page again inside. */
export function start() {
  if (refusedAsPage()) return
  if (needsFrame()) {
    showFrame()
    return
  }
  // On a phone the navigator hears the back action by itself.
  back.onBack(() => {
    if (!navigator.isReady() || !navigator.canGoBack()) return false
    navigator.goBack()
    return true
  })
  letMouseSwipe()
  registerRootComponent(App)
}
