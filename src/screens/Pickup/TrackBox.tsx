import { useState } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { deliveryMapSource } from '@/api/addresses'
import type { DeliveryTrack } from '@/api/orders'
import { Pressable } from '@/components/basic/Pressable'
import { colors, radii } from '@/constants/theme'
import { links } from '@/platform/links'
import { PrivatePicture } from '@/platform/views/PrivatePicture'
import { openWecomChat } from '@/services/wecomChat'

const LEGEND = ['蓝色＝骑手', '绿色＝岚禾店', '黑色＝你的地址 · 每 15 秒更新'].join('\u3000')

const call = (number: string) => void links.open(`tel:${number}`).catch(() => {})

/** Where the rider is, and whom to ask. */
export function TrackBox({ orderId, track }: { orderId: string; track: DeliveryTrack }) {
  const { text, detail, has_map, at, rider_tel, rider_name, store_phone, wecom_url } = track
  return (
    <View style={styles.card}>
      <Text style={styles.text}>{`🛵 ${text ?? ''}`}</Text>
      {detail ? <Text style={styles.detail}>{detail}</Text> : null}
      {has_map === true && (
        <>
          <RiderMap source={deliveryMapSource(orderId, at ?? '')} />
          <Text style={styles.legend}>{LEGEND}</Text>
        </>
      )}
      <View style={styles.calls}>
        {rider_tel ? (
          <Call label={`📞 打给骑手${rider_name ? ` ${rider_name}` : ''}`} onPress={() => call(rider_tel)} />
        ) : null}
        {store_phone ? <Call label="📞 打给岚禾人工" onPress={() => call(store_phone)} /> : null}
        {wecom_url ? <Call label="💬 微信找人工" onPress={() => void openWecomChat(wecom_url)} /> : null}
      </View>
    </View>
  )
}

/** Each position is a picture of its own. The last one stays until the next is there. */
function RiderMap({ source }: { source: ReturnType<typeof deliveryMapSource> }) {
  const [shown, setShown] = useState(source)
  const pictures = shown.uri === source.uri ? [source] : [shown, source]
  return (
    <View accessibilityLabel="骑手位置地图" style={styles.map}>
      {pictures.map((picture) => (
        <PrivatePicture
          key={picture.uri}
          source={picture}
          onLoad={() => setShown(picture)}
          style={StyleSheet.absoluteFill}
        />
      ))}
    </View>
  )
}

function Call({ label, onPress }: { label: string; onPress: () => void }) {
  return (
    <Pressable
      accessibilityRole="button"
      onPress={onPress}
      style={({ pressed }) => [styles.call, pressed && styles.pressed]}
    >
      <Text style={styles.callText}>{label}</Text>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  card: { gap: 8, padding: 16, borderRadius: radii.lg, backgroundColor: colors.panel },
  text: { color: colors.white, fontSize: 17, lineHeight: 24, fontWeight: '700' },
  detail: { color: colors.muted, fontSize: 14, lineHeight: 20 },
  map: { aspectRatio: 1.8, borderRadius: radii.md, overflow: 'hidden', backgroundColor: '#E5EBE2' },
  legend: { color: colors.muted, fontSize: 11, lineHeight: 17, letterSpacing: -0.2 },
  calls: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  call: {
    justifyContent: 'center',
    minHeight: 42,
    paddingHorizontal: 14,
    borderRadius: 21,
    backgroundColor: colors.panelSoft,
  },
  pressed: { opacity: 0.6 },
  callText: { color: colors.white, fontSize: 14, fontWeight: '600' },
})
