import { useCallback, useEffect, useRef, useState } from 'react'
import { Animated, Easing, StyleSheet, Text, useWindowDimensions, View } from 'react-native'
import { easeOut, repeat, to, useAnimatedValue, wave } from '@/components/basic/animation'
import { Pressable } from '@/components/basic/Pressable'
import { dark } from '@/constants/theme'
import { useTimers } from '@/lib/useTimers'
import { keepAwake } from '@/platform/keepAwake'
import { audio } from '@/platform/sound/audio'
import type { AudioPlayer } from '@/platform/sound/contract'
import { deviceSpeech } from '@/platform/sound/deviceSpeech'
import { nativeDriver } from '@/platform/views/driver'
import { Film } from '@/platform/views/Film'
import film from '../../../assets/doujuan/clips/first_dance.mp4'
import hero from '../../../assets/doujuan/hero.webp'
import voice from '../../../assets/voice-doujuan-2-girl.mp3'

const LINE = '从草原到你手机里，用了三秒。'
const LETTERS = [...'LANHE']
const SKIP_AFTER_MS = 1500
const LATEST_ARRIVAL_MS = 7000
const FINISH_AFTER_ARRIVAL_MS = 5700

/** The first meeting with a new user: 豆卷 dances, says one line, and the name rises. */
export function SplashScreen({ onFinish }: { onFinish: () => void }) {
  const { width } = useWindowDimensions()
  const { after } = useTimers()
  const [canSkip, setCanSkip] = useState(false)
  const [filmWorks, setFilmWorks] = useState(true)
  const [arrived, setArrived] = useState(false)
  const [finished, setFinished] = useState(false)
  const once = useRef({ arrived: false, finished: false })
  const speaker = useRef<AudioPlayer>(null)
  const picture = useAnimatedValue()

  const finish = useCallback(() => {
    if (once.current.finished) return
    once.current.finished = true
    deviceSpeech.stop()
    speaker.current?.pause()
    setFinished(true)
    onFinish()
  }, [onFinish])

  const arrive = useCallback(() => {
    if (once.current.arrived || once.current.finished) return
    once.current.arrived = true
    setArrived(true)
    speaker.current = speakLine()
    after(FINISH_AFTER_ARRIVAL_MS, finish)
  }, [after, finish])

  useEffect(() => {
    void audio.setMode({ recording: false, playsInSilentMode: true }).catch(() => {})
    to(picture, 1, 900, easeOut).start()
    after(SKIP_AFTER_MS, () => setCanSkip(true))
    after(LATEST_ARRIVAL_MS, arrive)
    const letSleep = keepAwake.hold()
    return () => {
      letSleep()
      deviceSpeech.stop()
      speaker.current?.remove()
    }
  }, [after, arrive, picture])

  return (
    <View style={styles.ground}>
      <Animated.View style={[StyleSheet.absoluteFill, { opacity: picture }]}>
        {filmWorks ? (
          <Film
            source={film}
            playing={!finished}
            onEnd={arrive}
            onError={() => setFilmWorks(false)}
            style={styles.film}
          />
        ) : (
          <Fallback width={width} />
        )}
      </Animated.View>
      {arrived && <Arrival onTalk={finish} />}
      {canSkip && (
        <Pressable accessibilityRole="button" hitSlop={16} style={styles.skip} onPress={finish}>
          <Text style={styles.skipText}>跳过</Text>
        </Pressable>
      )}
    </View>
  )
}

/** Plays the recorded line; the phone's own voice says it when the recording does not start. */
function speakLine(): AudioPlayer | null {
  let said = false
  const sayIt = () => {
    if (said) return
    said = true
    deviceSpeech.speak(LINE, { language: 'zh-CN', pitch: 1, rate: 0.9 })
  }
  try {
    const player = audio.createPlayer(voice)
    player.onStatus((status) => {
      if (status.error) sayIt()
    })
    player.play()
    return player
  } catch {
    sayIt()
    return null
  }
}

function Fallback({ width }: { width: number }) {
  const float = useAnimatedValue()
  useEffect(() => {
    const ease = Easing.inOut(Easing.ease)
    return repeat(to(float, 1, 1600, ease), to(float, 0, 1600, ease))
  }, [float])
  const translateY = float.interpolate({ inputRange: [0, 1], outputRange: [-7, 7] })
  return (
    <View style={styles.fallback}>
      <Animated.Image
        source={hero}
        resizeMode="contain"
        style={{ width: width * 0.8, height: width * 1.2, transform: [{ translateY }] }}
      />
    </View>
  )
}

function Arrival({ onTalk }: { onTalk: () => void }) {
  const { after } = useTimers()
  const veilHeight = useWindowDimensions().height * 0.42
  const [typed, setTyped] = useState(0)
  const [values] = useState(() => ({
    veil: new Animated.Value(0),
    letters: LETTERS.map(() => ({ opacity: new Animated.Value(0), offset: new Animated.Value(14) })),
    rule: new Animated.Value(0),
    tagline: new Animated.Value(0),
    button: new Animated.Value(0),
    glow: new Animated.Value(0),
  }))

  useEffect(() => {
    to(values.veil, 1, 700).start()
    for (let shown = 1; shown <= LINE.length; shown++) after(70 * shown, () => setTyped(shown))
    values.letters.forEach(({ opacity, offset }, index) => {
      after(300 + 130 * index, () => {
        to(opacity, 1, 420).start()
        Animated.spring(offset, { toValue: 0, friction: 7, tension: 70, useNativeDriver: nativeDriver }).start()
      })
    })
    after(950, () => {
      to(values.rule, 1, 600, Easing.out(Easing.cubic)).start()
      to(values.tagline, 1, 600).start()
    })
    let stopGlow = () => {}
    after(1800, () => {
      to(values.button, 1, 500).start()
      stopGlow = repeat(to(values.glow, 1, 1300, wave), to(values.glow, 0, 1300, wave))
    })
    return () => stopGlow()
  }, [after, values])

  return (
    <View style={StyleSheet.absoluteFill} pointerEvents="box-none">
      <Animated.View
        style={[
          styles.veil,
          { height: veilHeight, boxShadow: `0 ${-veilHeight}px 36px 36px rgba(0,0,0,0.4)`, opacity: values.veil },
        ]}
      />
      <View style={styles.words}>
        <Text style={styles.subtitle} accessibilityLabel={LINE}>
          {LINE.slice(0, typed)}
          <Text style={styles.cursor}>▍</Text>
        </Text>
        <View style={styles.brand} accessible accessibilityLabel="岚禾">
          <View style={styles.letters}>
            {values.letters.map(({ opacity, offset }, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: the letters never move
              <Animated.Text key={index} style={[styles.letter, { opacity, transform: [{ translateY: offset }] }]}>
                {LETTERS[index]}
              </Animated.Text>
            ))}
          </View>
          <Animated.View style={[styles.rule, { transform: [{ scaleX: values.rule }] }]} />
          <Animated.Text style={[styles.tagline, { opacity: values.tagline }]}>岚禾 · 草原来的现做小吃</Animated.Text>
        </View>
      </View>
      <Animated.View style={[styles.talkGroup, { opacity: values.button }]}>
        <Animated.View
          style={[styles.glow, { opacity: values.glow.interpolate({ inputRange: [0, 1], outputRange: [0.5, 1] }) }]}
        />
        <Pressable accessibilityRole="button" style={styles.talk} onPress={onTalk}>
          <Text style={styles.talkText}>跟豆卷说话</Text>
        </Pressable>
      </Animated.View>
    </View>
  )
}

const shadow = { textShadowColor: 'rgba(0,0,0,0.6)', textShadowOffset: { width: 0, height: 1 }, textShadowRadius: 6 }

const styles = StyleSheet.create({
  ground: { flex: 1, overflow: 'hidden', backgroundColor: '#000' },
  film: { width: '100%', height: '100%' },
  fallback: { flex: 1, alignItems: 'center', justifyContent: 'center', backgroundColor: '#FBF7EE' },
  // It stands below the screen, and only its soft shadow is seen: any edge would cut 豆卷 in two.
  veil: { position: 'absolute', top: '100%', left: 0, right: 0 },
  // One column, so that large type pushes the subtitle up and doesn't run into it.
  words: { position: 'absolute', left: 0, right: 0, bottom: 148 },
  subtitle: {
    marginHorizontal: 24,
    marginBottom: 3,
    color: '#fff',
    fontSize: 17,
    letterSpacing: 3,
    textAlign: 'center',
    ...shadow,
  },
  cursor: { color: dark.gold },
  brand: { alignItems: 'center' },
  letters: { flexDirection: 'row', marginRight: -18 },
  // The subtitle stands right above the letters, so the line is drawn in at its edges. An iPhone cuts what a lower line
  // has no room for.
  letter: {
    marginVertical: -10,
    color: dark.gold,
    fontSize: 54,
    lineHeight: 66,
    fontWeight: '900',
    letterSpacing: 18,
    ...shadow,
  },
  rule: { width: '50%', height: 1, marginTop: 8, marginBottom: 10, backgroundColor: dark.goldDeep },
  tagline: { color: '#fff', fontSize: 13, lineHeight: 16, letterSpacing: 6, marginRight: -6 },
  talkGroup: {
    position: 'absolute',
    left: 0,
    right: 0,
    bottom: 52,
    height: 66,
    alignItems: 'center',
    justifyContent: 'center',
  },
  glow: { position: 'absolute', width: 240, height: 66, borderRadius: 33, backgroundColor: `${dark.gold}30` },
  talk: {
    paddingHorizontal: 34,
    paddingVertical: 14,
    borderRadius: 999,
    borderWidth: 1,
    borderColor: dark.gold,
    backgroundColor: 'rgba(0,0,0,0.33)',
  },
  talkText: { color: dark.gold, fontSize: 18, fontWeight: '700', letterSpacing: 4, marginRight: -4 },
  // A ground of its own: on some screens the moon stands behind it.
  skip: {
    position: 'absolute',
    top: 52,
    right: 14,
    paddingVertical: 6,
    paddingLeft: 13,
    paddingRight: 11,
    borderRadius: 16,
    backgroundColor: 'rgba(10,31,21,0.75)',
  },
  skipText: { color: '#fff', fontSize: 13, letterSpacing: 2 },
})
