import { useEffect, useState, useSyncExternalStore } from 'react'
import { StyleSheet, Text, useWindowDimensions, View } from 'react-native'
import { mediaUrl } from '@/api/addresses'
import { getLiveCams } from '@/api/community'
import { useScreenShown } from '@/components/basic/useScreenShown'
import { dark } from '@/constants/theme'
import { fieldsOf, listOf, textOf } from '@/lib/shape'
import { useTimers } from '@/lib/useTimers'
import { appStates } from '@/platform/appStates'
import { Film } from '@/platform/views/Film'

const ASK_EVERY_MS = 8000
const NEW_PLAYER_AFTER_MS = 5000

/** The address of the first camera; null while none is on. A failed read changes nothing. */
function useCamera(): string | null {
  const [address, setAddress] = useState<string | null>(null)
  useEffect(() => {
    const read = () =>
      getLiveCams().then(
        ({ cams }) => setAddress(mediaUrl(textOf(fieldsOf(listOf(cams)[0]).url))),
        () => {},
      )
    void read()
    const timer = setInterval(() => void read(), ASK_EVERY_MS)
    return () => clearInterval(timer)
  }, [])
  return address
}

/** A player that the network has cut off stays dead, so another one takes its place. */
function Camera({ address }: { address: string }) {
  const [player, setPlayer] = useState(0)
  const { after } = useTimers()
  const onError = () => after(NEW_PLAYER_AFTER_MS, () => setPlayer(player + 1))
  // `mixes`, because 豆卷 may still be saying the line that led here.
  return <Film key={player} source={address} mixes fit="contain" onError={onError} style={styles.film} />
}

export function Stage() {
  const address = useCamera()
  const height = (useWindowDimensions().width * 9) / 16
  // A player that was paused has no button to go on, and would go on in the past. A new one shows the present.
  const inFront = useSyncExternalStore(appStates.onChange, appStates.current) !== 'background'
  const watched = useScreenShown() && inFront

  if (!address) {
    return (
      <View style={[styles.stage, styles.offAir, { height }]}>
        <Text aria-hidden style={styles.sign}>
          📷
        </Text>
        <Text accessibilityRole="header" style={styles.title}>
          现在没在直播
        </Text>
        <Text style={styles.line}>板前开火的时候进来看现场——现做现卖，敢给你看。</Text>
      </View>
    )
  }
  return (
    <View style={[styles.stage, { height }]}>
      {watched && <Camera address={address} />}
      <View style={styles.badge}>
        <View style={styles.dot} />
        <Text style={styles.badgeText}>直播中</Text>
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  // On a small phone the picture gives way to the keyboard.
  stage: { flexShrink: 1, overflow: 'hidden', backgroundColor: dark.black },
  film: { position: 'absolute', width: '100%', height: '100%' },
  badge: {
    position: 'absolute',
    top: 10,
    left: 10,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    paddingHorizontal: 10,
    paddingVertical: 4,
    borderRadius: 12,
    backgroundColor: 'rgba(0,0,0,0.55)',
  },
  dot: { width: 8, height: 8, borderRadius: 4, backgroundColor: '#FF4D3D' },
  badgeText: { color: dark.white, fontSize: 12, lineHeight: 16, fontWeight: '700' },
  offAir: { alignItems: 'center', justifyContent: 'center', gap: 6, paddingHorizontal: 16 },
  sign: { fontSize: 36 },
  title: { color: dark.white, fontSize: 17, fontWeight: '700' },
  line: { color: dark.muted, fontSize: 13, lineHeight: 20, textAlign: 'center' },
})
