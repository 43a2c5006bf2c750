import { StatusBar as Bar } from 'react-native'
import type { StatusBar } from './contract'

export const statusBar: StatusBar = {
  set: ({ style, hidden }) => {
    Bar.setBarStyle(style === 'light' ? 'light-content' : 'dark-content', true)
    Bar.setHidden(hidden, 'fade')
  },
}
