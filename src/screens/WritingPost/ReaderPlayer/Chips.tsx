import { StyleSheet, Text, View } from 'react-native'
import { Icon, type IconName } from '@/components/basic/Icon'
import { Pressable } from '@/components/basic/Pressable'
import { NIGHT, PAPER } from '@/constants/reading'
import { colors } from '@/constants/theme'
import { useStore } from '@/lib/store'
import type { ReadAloud } from './readAloud'
import { hostLabel } from './wording'

interface Props {
  player: ReadAloud
  night: boolean
  onToggleNight(): void
}

const onOrOff = (on: boolean) => (on ? '开' : '关')

/** Two rows of equal chips: all are in sight on a narrow phone, and none moves when its text changes. */
export function Chips({ player, night, onToggleNight }: Props) {
  const rate = useStore(player, (state) => state.rate)
  const host = useStore(player, (state) => state.host)
  const minutes = useStore(player, (state) => state.sleepMinutes)
  const autoNext = useStore(player, (state) => state.autoNext)
  const music = useStore(player, (state) => state.nightMusic)
  return (
    <View style={styles.rows}>
      <View style={styles.row}>
        <Chip night={night} text={`${rate}x`} onPress={player.cycleRate} />
        <Chip
          night={night}
          icon={host === 'pro' ? 'microphone-outline' : 'emoticon-happy-outline'}
          text={`${hostLabel(host)} · 换`}
          onPress={player.toggleGender}
        />
        <Chip
          night={night}
          text={minutes ? `${minutes} 分钟后关` : '定时关'}
          active={minutes > 0}
          onPress={player.cycleSleep}
        />
      </View>
      <View style={styles.row}>
        <Chip
          night={night}
          text={`念完下一封 ${onOrOff(autoNext)}`}
          active={autoNext}
          onPress={player.toggleAutoNext}
        />
        <Chip night={night} icon="weather-night" text="睡前" isSwitch active={night} onPress={onToggleNight} />
        {night ? (
          <Chip night text={`夜风 ${onOrOff(music)}`} active={music} onPress={player.toggleNightMusic} />
        ) : (
          <View style={styles.place} />
        )}
      </View>
    </View>
  )
}

interface ChipProps {
  night: boolean
  text: string
  icon?: IconName
  active?: boolean
  /** Its text does not say whether it is on. */
  isSwitch?: boolean
  onPress(): void
}

function Chip({ night, text, icon, active, isSwitch, onPress }: ChipProps) {
  const palette = night ? NIGHT : PAPER
  const color = active ? NIGHT.ink : palette.ink
  return (
    <View style={styles.place}>
      <Pressable
        {...(isSwitch ? { role: 'switch', 'aria-checked': active } : { role: 'button' })}
        aria-label={text}
        hitSlop={2}
        onPress={onPress}
        style={({ pressed }) => [
          styles.chip,
          active ? styles.active : { borderColor: palette.line },
          pressed && styles.pressed,
        ]}
      >
        {icon && <Icon name={icon} size={14} color={color} />}
        <Text numberOfLines={1} maxFontSizeMultiplier={1.1} style={[styles.text, { color }]}>
          {text}
        </Text>
      </Pressable>
    </View>
  )
}

const styles = StyleSheet.create({
  rows: { gap: 4 },
  row: { flexDirection: 'row', gap: 6 },
  place: { flex: 1 },
  chip: {
    height: 27,
    borderRadius: 14,
    borderWidth: 1,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 3,
  },
  active: { backgroundColor: NIGHT.bgSoft, borderColor: colors.goldDeep },
  pressed: { opacity: 0.6 },
  text: { fontSize: 12, lineHeight: 16 },
})
