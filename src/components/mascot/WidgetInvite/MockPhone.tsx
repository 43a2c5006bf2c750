import { useEffect, useState } from 'react'
import { Animated, Image, StyleSheet, Text, View } from 'react-native'
import appIcon from '@/assets/icon/favicon.png'
import { DEMO_STEPS, type DemoStep } from '@/companion/mascot/widgetInvite'
import { easeOut, repeat, to, useAnimatedValue } from '@/components/basic/animation'
import { nativeDriver as useNativeDriver } from '@/platform/views/driver'
import head from '../../../../assets/doujuan/layers/head_blink.webp'

const ICON_COLORS = ['#F2A65A', '#7FB685', '#6C8EBF', '#E27D7D', '#B39CD0', '#F5D76E']
const ICONS = Array.from({ length: 12 }, (_, index) => ({
  index,
  color: ICON_COLORS[(index * 5) % ICON_COLORS.length],
  left: 22 + (index % 4) * 44,
  top: 70 + Math.floor(index / 4) * 52,
}))
/** The four places that the widget takes. */
const WIDGET_PLACES = [0, 1, 4, 5]

const MENU = ['添加小组件', '自定义', '编辑墙纸', '编辑页面']

/** A small phone on which a finger goes through the steps. */
export function MockPhone({ step: { key, x, y } }: { step: DemoStep }) {
  const editing = key !== 'press' && key !== 'done'
  const placed = key === 'done'
  const jiggle = useJiggle(editing)
  return (
    <View aria-hidden style={styles.phone}>
      <View style={styles.notch} />
      {ICONS.filter(({ index }) => !(placed && WIDGET_PLACES.includes(index))).map(({ index, color, left, top }) => (
        <Animated.View key={index} style={[styles.icon, { left, top, backgroundColor: color }, jiggle]} />
      ))}
      {editing && (
        <View style={styles.pill}>
          <Text allowFontScaling={false} style={[styles.small, key === 'edit' && styles.bold]}>
            编辑
          </Text>
        </View>
      )}
      {key === 'add' && (
        <View style={styles.menu}>
          {MENU.map((item, index) => (
            <Text key={item} allowFontScaling={false} style={[styles.menuItem, index === 0 && styles.bold]}>
              {item}
            </Text>
          ))}
        </View>
      )}
      {(key === 'search' || key === 'pick' || key === 'confirm') && <Sheet step={key} />}
      {placed && <PlacedWidget />}
      <Finger x={x} y={y} />
    </View>
  )
}

function useJiggle(on: boolean) {
  const side = useAnimatedValue()
  useEffect(() => {
    if (!on) return
    const stop = repeat(to(side, 1, 110), to(side, -1, 110))
    return () => {
      stop()
      side.setValue(0)
    }
  }, [on, side])
  return { transform: [{ rotate: side.interpolate({ inputRange: [-1, 1], outputRange: ['-3deg', '3deg'] }) }] }
}

function Sheet({ step }: { step: 'search' | 'pick' | 'confirm' }) {
  return (
    <View style={styles.sheet}>
      <View style={styles.field}>
        <Text allowFontScaling={false} style={styles.small}>
          岚禾
        </Text>
      </View>
      {step === 'search' ? (
        <View style={styles.result}>
          <Image source={appIcon} style={styles.appIcon} />
          <Text allowFontScaling={false} style={styles.small}>
            岚禾
          </Text>
        </View>
      ) : (
        <>
          <Text allowFontScaling={false} style={[styles.sheetTitle, styles.bold]}>
            豆卷
          </Text>
          <View style={[styles.tile, step === 'pick' && styles.outlined]}>
            <Head size={70} />
          </View>
          <View style={[styles.addButton, step === 'confirm' && styles.outlined]}>
            <Text allowFontScaling={false} style={styles.addText}>
              ＋ 添加小组件
            </Text>
          </View>
        </>
      )}
    </View>
  )
}

function PlacedWidget() {
  const scale = useAnimatedValue(0.6)
  useEffect(() => Animated.spring(scale, { toValue: 1, friction: 5, useNativeDriver }).start(), [scale])
  return (
    <Animated.View style={[styles.widget, { transform: [{ scale }] }]}>
      <Head size={64} />
    </Animated.View>
  )
}

/** The head alone, cut out of the layer on which it lies above the body. */
function Head({ size }: { size: number }) {
  const width = size * 1.9
  const height = width * 1.5
  return (
    <View style={{ width: size, height: size, overflow: 'hidden' }}>
      <Image
        source={head}
        resizeMethod="resize"
        style={{ position: 'absolute', width, height, left: size / 2 - 0.505 * width, top: size / 2 - 0.14 * height }}
      />
    </View>
  )
}

const FINGER = 28

/** Goes to each new place and taps there. */
function Finger({ x, y }: { x: number; y: number }) {
  const [at] = useState(() => new Animated.ValueXY(DEMO_STEPS[0]))
  const press = useAnimatedValue(1)
  useEffect(() => {
    const move = Animated.sequence([
      Animated.timing(at, { toValue: { x, y }, duration: 260, easing: easeOut, useNativeDriver }),
      to(press, 0.75, 120),
      to(press, 1, 120),
    ])
    move.start()
    return () => move.stop()
  }, [x, y, at, press])
  return <Animated.View style={[styles.finger, { transform: [...at.getTranslateTransform(), { scale: press }] }]} />
}

const styles = StyleSheet.create({
  phone: {
    alignSelf: 'center',
    width: 210,
    height: 420,
    borderRadius: 30,
    borderWidth: 4,
    borderColor: '#22262B',
    backgroundColor: '#7FA8D1',
    overflow: 'hidden',
  },
  notch: {
    position: 'absolute',
    top: 0,
    alignSelf: 'center',
    width: 64,
    height: 14,
    borderBottomLeftRadius: 9,
    borderBottomRightRadius: 9,
    backgroundColor: '#22262B',
  },
  icon: { position: 'absolute', width: 32, height: 32, borderRadius: 8 },
  small: { color: '#22262B', fontSize: 12 },
  bold: { fontWeight: '800' },
  pill: {
    position: 'absolute',
    left: 10,
    top: 23,
    paddingHorizontal: 10,
    paddingVertical: 3,
    borderRadius: 11,
    backgroundColor: 'rgba(255, 255, 255, 0.85)',
  },
  menu: {
    position: 'absolute',
    left: 12,
    top: 66,
    width: 118,
    borderRadius: 12,
    backgroundColor: 'rgba(255, 255, 255, 0.96)',
  },
  menuItem: { height: 32, lineHeight: 32, paddingHorizontal: 12, color: '#22262B', fontSize: 13 },
  sheet: {
    position: 'absolute',
    left: 0,
    right: 0,
    top: 106,
    bottom: 0,
    alignItems: 'center',
    borderTopLeftRadius: 18,
    borderTopRightRadius: 18,
    backgroundColor: '#F5F6F8',
  },
  field: {
    position: 'absolute',
    top: 12,
    left: 14,
    right: 14,
    height: 28,
    justifyContent: 'center',
    paddingHorizontal: 10,
    borderRadius: 9,
    backgroundColor: '#E3E6EA',
  },
  result: {
    position: 'absolute',
    top: 54,
    left: 14,
    right: 14,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
  },
  appIcon: { width: 32, height: 32, borderRadius: 8 },
  sheetTitle: { position: 'absolute', top: 56, color: '#22262B', fontSize: 15 },
  tile: {
    position: 'absolute',
    top: 96,
    width: 96,
    height: 96,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 20,
    backgroundColor: '#FFFFFF',
  },
  outlined: { borderWidth: 2, borderColor: '#C9A24A' },
  addButton: {
    position: 'absolute',
    top: 248,
    width: 160,
    height: 36,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 18,
    backgroundColor: '#3478F6',
  },
  addText: { color: '#FFFFFF', fontSize: 13, fontWeight: '700' },
  widget: {
    position: 'absolute',
    left: 22,
    top: 70,
    width: 76,
    height: 84,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 18,
    backgroundColor: '#FFF9EC',
  },
  finger: {
    position: 'absolute',
    left: -FINGER / 2,
    top: -FINGER / 2,
    width: FINGER,
    height: FINGER,
    borderRadius: FINGER / 2,
    backgroundColor: 'rgba(34, 38, 43, 0.45)',
    borderWidth: 2,
    borderColor: 'rgba(255, 255, 255, 0.9)',
  },
})
