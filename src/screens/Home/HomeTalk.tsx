import { useEffect, useRef, useState } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { AiConsentError } from '@/api/consent'
import { getClientId } from '@/api/server'
import { chatStreamReq, newClientMsgId } from '@/api/stream'
import { rewriteActionOf, showChatRewrite } from '@/companion/look/cocreate'
import { type MascotState, timeMood } from '@/companion/mascot/mascotRules'
import { AiGenLabel } from '@/components/basic/AiGenLabel'
import { DoujuanLive } from '@/components/mascot/DoujuanLive/DoujuanLive'
import { TalkBar } from '@/components/talk/TalkBar/TalkBar'
import { colors, radii } from '@/constants/theme'
import { auth } from '@/services/account/auth'
import { identityOf } from '@/services/account/identity'
import { cart } from '@/services/ordering/cart'
import { sayLine } from '@/services/speaking/sayLine'
import { speech } from '@/services/speaking/speech'

const resting = (): MascotState => timeMood({ hour: new Date().getHours() }).state

/** Until the home chat is here: one question to 豆卷 and its answer, word by word, then spoken. */
export function HomeTalk({ bottom }: { bottom: number }) {
  const [asked, setAsked] = useState('')
  const [answer, setAnswer] = useState('')
  const [mood, setMood] = useState(resting)
  const [bar, setBar] = useState<'idle' | 'rec' | 'asr'>('idle')
  const [level, setLevel] = useState(0)
  const turn = useRef<AbortController | null>(null)
  useEffect(
    () => () => {
      turn.current?.abort()
      speech.stop('chat')
    },
    [],
  )

  async function ask(text: string) {
    turn.current?.abort()
    speech.stop('chat')
    const mine = new AbortController()
    turn.current = mine
    setAsked(text)
    setAnswer('')
    setMood('thinking')
    let basketFilled = false
    const identity = identityOf(auth.getSnapshot().user)
    let told = ''
    const show = (more: string) => {
      told += more
      setAnswer(told)
    }
    try {
      await chatStreamReq(
        { sessionId: getClientId(), client_msg_id: newClientMsgId(), text },
        (event) => {
          if (event.type === 'delta' || event.pending) show(event.text ?? '')
          else if (event.filler) setAnswer(`${told}${event.text}`)
          else if (event.type === 'error') show(event.error ?? '')
          else if (event.type === 'end') {
            if (event.cart) {
              cart.replace(event.cart)
              basketFilled = true
            }
            const { user } = auth.getSnapshot()
            showChatRewrite(rewriteActionOf(event.actions), { user, identity, onLine: setAnswer })
          }
        },
        { signal: mine.signal },
      )
      if (told) await sayLine(told, { owner: 'chat', onBegin: () => setMood('talking') }).done
      if (!mine.signal.aborted) setMood(basketFilled ? 'happy' : resting())
    } catch (error) {
      if (mine.signal.aborted) return
      // The consent window has come up and says more than a line here could.
      const refused = error instanceof AiConsentError
      setAnswer(refused ? '' : '网络打了个盹，再说一遍？')
      setMood(refused ? resting() : 'sad')
    }
  }

  return (
    <View style={[styles.panel, { paddingBottom: bottom + 12 }]}>
      <DoujuanLive
        size={120}
        state={bar === 'rec' ? 'listening' : bar === 'asr' ? 'thinking' : mood}
        level={level}
        style={styles.mascot}
      />
      {asked !== '' && (
        <View style={styles.turn}>
          <Text numberOfLines={1} style={styles.asked}>
            {asked}
          </Text>
          <Text accessibilityLiveRegion="polite" style={styles.answer}>
            {answer || '…'}
          </Text>
          {answer !== '' && <AiGenLabel voice />}
        </View>
      )}
      <TalkBar onText={(text) => void ask(text)} onState={setBar} onLevel={setLevel} />
    </View>
  )
}

const styles = StyleSheet.create({
  panel: {
    paddingTop: 12,
    paddingHorizontal: 16,
    gap: 12,
    backgroundColor: colors.panel,
    borderTopWidth: 1,
    borderTopColor: colors.line,
  },
  mascot: { position: 'absolute', right: 24, bottom: '100%' },
  turn: { gap: 4, paddingHorizontal: 12, paddingVertical: 10, borderRadius: radii.md, backgroundColor: colors.darkBg },
  asked: { color: colors.muted, fontSize: 14 },
  answer: { color: colors.white, fontSize: 17, lineHeight: 25 },
})
