import { StatusBar as Bar } from 'react-native'
import { createStore } from '@/lib/store'
import type { StatusBar } from './contract'
import { device } from './device'

type Look = Parameters<StatusBar['set']>[0]

/** How an iPhone's status bar is to look. */
export const appleLook = createStore<Look>({ style: 'light', hidden: true })

export const statusBar: StatusBar = {
  set: (look) => {
    // An iPhone asks the screen that it shows, and takes no orders from elsewhere: `views/UnderStatusBar` answers it.
    if (device.os === 'ios') return appleLook.set(look)
    Bar.setBarStyle(look.style === 'light' ? 'light-content' : 'dark-content', true)
    Bar.setHidden(look.hidden, 'fade')
  },
}
