import { useEffect, useState } from 'react'
import { StyleSheet, TextInput, View } from 'react-native'
import { type AgeRange, saveMyAge } from '@/api/account'
import { subscribeAiConsent } from '@/api/consent'
import { CardButton, CardText, CardTitle, DimmedCard, useTurn } from '@/components/basic/DimmedCard'
import { colors, radii } from '@/constants/theme'
import { errorText } from '@/lib/errorText'
import { agesToAsk, isBirthday, skipAge } from '@/services/account/ageAsk'
import { useAuth } from '@/services/account/auth'

const ASK_AFTER_MS = 2500

/** Asks a member for an age range when the server wants one. Waits while the AI consent is asked for. */
export function AgeGate() {
  const userId = useAuth(({ user }) => user?.id)
  const [ranges, setRanges] = useState<AgeRange[] | null>(null)
  const [consentAsks, setConsentAsks] = useState(false)
  const visible = useTurn(ranges !== null && !consentAsks)

  useEffect(() => subscribeAiConsent(({ asking }) => setConsentAsks(asking)), [])

  useEffect(() => {
    setRanges(null)
    if (!userId) return
    let same = true
    const timer = setTimeout(async () => {
      const wanted = await agesToAsk()
      if (same) setRanges(wanted)
    }, ASK_AFTER_MS)
    return () => {
      same = false
      clearTimeout(timer)
    }
  }, [userId])

  const skip = () => {
    skipAge()
    setRanges(null)
  }
  return (
    <DimmedCard visible={visible} onBack={skip}>
      {ranges && <Question key={userId} ranges={ranges} onDone={() => setRanges(null)} onSkip={skip} />}
    </DimmedCard>
  )
}

function Question({ ranges, onDone, onSkip }: { ranges: AgeRange[]; onDone: () => void; onSkip: () => void }) {
  const [birthday, setBirthday] = useState('')
  const [message, setMessage] = useState('')
  const [saving, setSaving] = useState(false)

  const pick = async (range: AgeRange) => {
    const date = birthday.trim()
    if (date && !isBirthday(date)) return setMessage('生日写成 1995-06-18 这样，或者空着')
    setSaving(true)
    try {
      await saveMyAge(range.key, date)
      onDone()
    } catch (error) {
      setMessage(errorText(error, '没存上，再点一下'))
      setSaving(false)
    }
  }

  return (
    <>
      <CardTitle>选一下你的年龄段</CardTitle>
      <CardText style={styles.middle}>帮我们做更合你口味的菜，选一个就行</CardText>
      <View style={styles.ranges}>
        {ranges.map((range) => (
          <View key={range.key} style={styles.range}>
            <CardButton label={range.label} disabled={saving} onPress={() => void pick(range)} />
          </View>
        ))}
      </View>
      <CardText>生日（可不填，生日当天送你一份餐）</CardText>
      <TextInput
        accessibilityLabel="生日"
        style={styles.field}
        value={birthday}
        onChangeText={setBirthday}
        placeholder="例如 1998-06-18"
        placeholderTextColor={colors.muted}
        keyboardType="numbers-and-punctuation"
        maxLength={10}
      />
      {message ? (
        <CardText accessibilityLiveRegion="polite" style={styles.message}>
          {message}
        </CardText>
      ) : null}
      <CardButton quiet label="先跳过" onPress={onSkip} />
    </>
  )
}

const styles = StyleSheet.create({
  middle: { textAlign: 'center' },
  ranges: { flexDirection: 'row', flexWrap: 'wrap', gap: 10 },
  range: { flexGrow: 1, flexBasis: '45%' },
  field: {
    height: 48,
    paddingHorizontal: 12,
    borderRadius: radii.md,
    backgroundColor: colors.panelSoft,
    color: colors.white,
    fontSize: 16,
  },
  message: { color: colors.danger },
})
