import { Animated, Image, StyleSheet, View } from 'react-native'
import landDay from '../../../../assets/steppe/land-day.webp'
import landNight from '../../../../assets/steppe/land-night.webp'
import skyDay from '../../../../assets/steppe/sky-day.webp'
import skyNight from '../../../../assets/steppe/sky-night.webp'
import { stageStylesOf } from './stageStyles'
import type { Footing } from './useFooting'

// Measures of the two pictures, in widths.
const SKY = 1.6
const LAND = 0.5
/** How far the land reaches up into the sky. */
const HILLS = 0.16
/** From the land's upper edge to where the mascot stands. */
const TO_FEET = 0.38

/** The painted steppe. It is hung from the mascot's feet, so they are on the grass on every screen. */
export function Steppe({ night, footing }: { night: boolean; footing: Footing }) {
  const { width, top, floor, lifted } = footing
  const land = Math.round(top + floor - TO_FEET * width)
  return (
    <Animated.View aria-hidden style={[StyleSheet.absoluteFill, styles.untouched, lifted]}>
      <Image
        source={night ? skyNight : skyDay}
        resizeMode="stretch"
        style={[styles.band, { top: land + (HILLS - SKY) * width, height: SKY * width }]}
      />
      <View
        style={[
          styles.band,
          styles.ground,
          { top: land + HILLS * width - 1, backgroundColor: stageStylesOf(night).ground },
        ]}
      />
      <Image
        source={night ? landNight : landDay}
        resizeMode="stretch"
        style={[styles.band, { top: land, height: LAND * width }]}
      />
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  untouched: { pointerEvents: 'none' },
  band: { position: 'absolute', width: '100%' },
  ground: { height: '100%' },
})
