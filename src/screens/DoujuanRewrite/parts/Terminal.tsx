import { type ReactNode, useRef } from 'react'
import { ScrollView, StyleSheet } from 'react-native'
import { radii } from '@/constants/theme'
import { workshop } from '@/constants/workshopStyles'

/** The dark panel that fills the screen's middle. What came last is always in sight. */
export function Terminal({ children }: { children: ReactNode }) {
  const list = useRef<ScrollView>(null)
  const toEnd = () => list.current?.scrollToEnd({ animated: false })
  return (
    <ScrollView
      ref={list}
      style={styles.terminal}
      contentContainerStyle={styles.content}
      onContentSizeChange={toEnd}
      onLayout={toEnd}
    >
      {children}
    </ScrollView>
  )
}

const styles = StyleSheet.create({
  terminal: { flex: 1, borderRadius: radii.md, backgroundColor: workshop.terminal },
  content: { gap: 12, padding: 14 },
})
