import { registerRootComponent } from 'expo'
import { needsFrame, showFrame } from '@/platform/frame.web'
import App from '../../App'

/** On a wide window the app stands in a phone-sized frame, which loads this page again inside. */
export function start() {
  if (needsFrame()) showFrame()
  else registerRootComponent(App)
}
