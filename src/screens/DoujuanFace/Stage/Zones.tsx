import { memo } from 'react'
// biome-ignore lint/style/noRestrictedImports: the parts lie so close together that a quick hand would miss some
import { Pressable } from 'react-native'
import { type BodyPart, TOUCH_ZONES } from '@/companion/mascot/touchZones'

interface Props {
  width: number
  height: number
  onTouch: (part: BodyPart, hold: boolean) => void
}

/** Unseen buttons over the parts of the body. */
export const Zones = memo(function Zones({ width, height, onTouch }: Props) {
  return TOUCH_ZONES.map((zone) => (
    <Pressable
      key={zone.name}
      accessibilityRole="button"
      accessibilityLabel={`摸摸豆卷的${zone.name}`}
      onPress={() => onTouch(zone.part, false)}
      onLongPress={() => onTouch(zone.part, true)}
      style={{
        position: 'absolute',
        left: zone.left * width,
        top: zone.top * height,
        width: zone.width * width,
        height: zone.height * height,
      }}
    />
  ))
})
