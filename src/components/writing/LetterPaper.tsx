import { type ReactNode, useState } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { PAPER } from '@/constants/reading'

interface Props {
  /** For a sheet of a fixed height: content that is higher is drawn smaller, where it would else be cut off. */
  fit?: boolean
  style?: StyleProp<ViewStyle>
  children?: ReactNode
}

/** A sheet of letter paper that was folded twice. */
export function Paper({ fit = false, style, children }: Props) {
  return (
    <View style={[styles.sheet, style]}>
      <View style={styles.marks}>
        <View style={[styles.fold, { top: '34%' }]} />
        <View style={[styles.fold, { top: '67%' }]} />
        <View style={[styles.edge, { left: 0 }]} />
        <View style={[styles.edge, { right: 0 }]} />
      </View>
      {fit ? <Fitted>{children}</Fitted> : children}
    </View>
  )
}

/** Scales rather than lays out anew: the lines break where they did, so one measurement is enough. */
function Fitted({ children }: { children?: ReactNode }) {
  const [room, setRoom] = useState(0)
  const [needed, setNeeded] = useState(0)
  const tighter = room > 0 && needed > room && { transform: [{ scale: room / needed }] }
  return (
    <View style={styles.room} onLayout={({ nativeEvent }) => setRoom(nativeEvent.layout.height)}>
      <View style={[styles.content, tighter]} onLayout={({ nativeEvent }) => setNeeded(nativeEvent.layout.height)}>
        {children}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  sheet: { backgroundColor: PAPER.bg, overflow: 'hidden' },
  marks: { position: 'absolute', left: 0, right: 0, top: 0, bottom: 0, pointerEvents: 'none' },
  fold: { position: 'absolute', left: 0, right: 0, height: 1, backgroundColor: PAPER.fold },
  edge: { position: 'absolute', top: 0, bottom: 0, width: 10, backgroundColor: PAPER.edge },
  room: { flex: 1 },
  content: { position: 'absolute', left: 0, right: 0, top: 0, transformOrigin: 'top' },
})
