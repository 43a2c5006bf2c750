import { memo } from 'react'
import { StyleSheet, View } from 'react-native'
import type { FaceName } from '@/companion/mascot/stageFace'
import type { BodyPart } from '@/companion/mascot/touchZones'
import { useScreenShown } from '@/components/basic/useScreenShown'
import type { Readable } from '@/lib/store'
import { ClipLayer } from './ClipLayer'
import { GROUND } from './pictures'
import { StillCamel } from './StillCamel'
import { TalkLayer } from './TalkLayer'
import { Zones } from './Zones'

export { Bounce } from './Bounce'

interface Props {
  face: FaceName
  /** The size of the mascot's box, whose sides are 9 to 16. */
  width: number
  height: number
  /** How far the mouth is open, from 0 to 1; see `createMouth`. */
  mouth: Readable<number>
  /** A dance that begins now has no music. */
  muted?: boolean
  /** A tap on a part of the body or, with `hold`, a long press. */
  onTouch: (part: BodyPart, hold: boolean) => void
}

/** The mascot from head to hoof, as the child of `DoujuanLive`, which moves it as a whole. */
export const Stage = memo(function Stage({ face, width, height, mouth, muted = false, onTouch }: Props) {
  const shown = useScreenShown()
  return (
    <View style={{ width, height }}>
      <View aria-hidden style={styles.drawing}>
        <StillCamel face={face} width={width} height={height} shown={shown} />
        <ClipLayer face={shown ? face : 'idle'} muted={muted} />
        <TalkLayer on={face.startsWith('talk')} width={width} height={height} mouth={mouth} />
      </View>
      <Zones width={width} height={height} onTouch={onTouch} />
    </View>
  )
})

const styles = StyleSheet.create({
  // The corners show only on a dark look, where the films' own ground makes the stage a card.
  drawing: { flex: 1, backgroundColor: GROUND, borderRadius: 28, overflow: 'hidden', pointerEvents: 'none' },
})
