import { useEffect, useRef, useState } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { AiConsentError } from '@/api/consent'
import { getClientId } from '@/api/server'
import { chatStreamReq, newClientMsgId } from '@/api/stream'
import { rewriteActionOf, showChatRewrite } from '@/companion/look/cocreate'
import { TalkBar } from '@/components/TalkBar'
import { colors, radii } from '@/constants/theme'
import { auth } from '@/services/auth'
import { cart } from '@/services/cart'
import { identityOf } from '@/services/identity'

/** Until the home chat is here: one question to 豆卷 and its answer, word by word. */
export function HomeTalk({ bottom }: { bottom: number }) {
  const [asked, setAsked] = useState('')
  const [answer, setAnswer] = useState('')
  const turn = useRef<AbortController | null>(null)
  useEffect(() => () => turn.current?.abort(), [])

  async function ask(text: string) {
    turn.current?.abort()
    const mine = new AbortController()
    turn.current = mine
    setAsked(text)
    setAnswer('')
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
            if (event.cart) cart.replace(event.cart)
            const { user } = auth.getSnapshot()
            showChatRewrite(rewriteActionOf(event.actions), { user, identity, onLine: setAnswer })
          }
        },
        { signal: mine.signal },
      )
    } catch (error) {
      if (mine.signal.aborted) return
      // The consent window has come up and says more than a line here could.
      setAnswer(error instanceof AiConsentError ? '' : '网络打了个盹，再说一遍？')
    }
  }

  return (
    <View style={[styles.panel, { paddingBottom: bottom + 12 }]}>
      {asked !== '' && (
        <View style={styles.turn}>
          <Text numberOfLines={1} style={styles.asked}>
            {asked}
          </Text>
          <Text accessibilityLiveRegion="polite" style={styles.answer}>
            {answer || '…'}
          </Text>
        </View>
      )}
      <TalkBar onText={(text) => void ask(text)} />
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
  turn: { gap: 4, paddingHorizontal: 12, paddingVertical: 10, borderRadius: radii.md, backgroundColor: colors.darkBg },
  asked: { color: colors.muted, fontSize: 14 },
  answer: { color: colors.white, fontSize: 17, lineHeight: 25 },
})
