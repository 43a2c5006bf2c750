import { type NavigationProp, useFocusEffect } from '@react-navigation/native'
import { useCallback, useEffect, useRef, useState } from 'react'
import { FlatList, StyleSheet, Text, View } from 'react-native'
import { type AiConsentState, subscribeAiConsent } from '@/api/consent'
import { petText } from '@/companion/mascot/activity'
import { MAX_LEVEL, unlocksBetween } from '@/companion/skills/growth'
import { type Skill, useDoujuanSkills } from '@/companion/skills/skillsStore'
import { readBodyProfile } from '@/companion/turn/bodyProfile'
import { KeyboardSafeView } from '@/components/basic/KeyboardSafeView'
import { useFieldInSight } from '@/components/basic/useFieldInSight'
import { colors } from '@/constants/theme'
import { useStore } from '@/lib/store'
import { useTimers } from '@/lib/useTimers'
import { dialogs } from '@/platform/dialogs'
import { auth, identityNow } from '@/services/account/auth'
import type { RouteParams } from '@/services/navigation'
import { createLesson } from './lesson'
import { shared } from './parts'
import { MySkill, SharedSkill } from './SkillRows'
import { createSquare, type SquareEntry } from './square'
import { Blank, SquareHead, type Tab, Tabs } from './Tabs'
import { Pupil, TeachCard } from './Teaching'

type Row = Skill | SquareEntry

const bodyConsent = async () =>
  (await readBodyProfile({ user: auth.getSnapshot().user, identity: identityNow() })).consent

/** Teaching 豆卷 a skill, the skills that it knows, those that others have shared, and how far it has grown. */
export function DoujuanSkillsScreen({ navigation }: { navigation: NavigationProp<RouteParams> }) {
  const { identity, skills, level, unlocks } = useDoujuanSkills()
  const list = useRef<FlatList<Row>>(null)
  const { after } = useTimers()
  const [lesson] = useState(() =>
    createLesson({
      identity: identityNow,
      bodyConsent,
      after,
      onLine: () => list.current?.scrollToOffset({ offset: 0 }),
    }),
  )
  const [square] = useState(() =>
    createSquare({
      identity: identityNow,
      cheer: lesson.cheer,
      signIn: () => navigation.navigate('Register'),
      show: dialogs.show,
    }),
  )
  const squareOn = useStore(lesson, (state) => state.squareOn)
  const entries = useStore(square, (state) => state.entries)
  const [tab, setTab] = useState<Tab>('mine')
  const [editing, setEditing] = useState<string | null>(null)
  // Not for the whole list: the talk bar in its head keeps itself above the keyboard.
  const { onLayout, ...rowsInSight } = useFieldInSight(list)

  // Without consent to the AI the server can't be asked what is open here. So it is asked again once that is given.
  useEffect(() => {
    let askedWith: AiConsentState | undefined
    return subscribeAiConsent(({ state }) => {
      if (state === askedWith) return
      askedWith = state
      void lesson.open()
    })
  }, [lesson])
  useFocusEffect(
    useCallback(() => {
      if (tab === 'square') void square.load()
    }, [tab, square]),
  )

  return (
    <KeyboardSafeView safeBottom>
      <FlatList<Row>
        ref={list}
        onLayout={onLayout}
        data={tab === 'mine' ? skills : entries}
        keyboardShouldPersistTaps="handled"
        // Clipping takes the focus from a field in a row.
        removeClippedSubviews={false}
        contentContainerStyle={styles.page}
        ListHeaderComponent={
          <View style={styles.top}>
            <Pupil lesson={lesson} unlocks={unlocks} />
            <TeachCard lesson={lesson} />
            <Tabs tab={tab} count={skills.length} squareOn={squareOn} onTab={setTab} />
            {tab === 'square' && <SquareHead square={square} />}
            {tab === 'mine' && skills.length === 0 && <Blank text={petText('还没学会本事。主人教我第一个吧！')} />}
          </View>
        }
        renderItem={({ item }) =>
          'uses' in item ? (
            <View {...rowsInSight}>
              <MySkill
                skill={item}
                identity={identity}
                square={square}
                squareOn={squareOn}
                editing={editing === item.id}
                onEdit={setEditing}
              />
            </View>
          ) : (
            <SharedSkill entry={item} square={square} />
          )
        }
        ListFooterComponent={<Grown level={level} />}
      />
    </KeyboardSafeView>
  )
}

function Grown({ level }: { level: number }) {
  return (
    <View style={shared.card}>
      <Text role="heading" style={shared.title}>
        豆卷身上的小东西
      </Text>
      {unlocksBetween(0, level).map(({ key, label }) => (
        <Text key={key} style={[shared.text, styles.reached]}>
          ✓ {label}
        </Text>
      ))}
      {level < MAX_LEVEL && <Text style={shared.text}>· 再陪陪它，会有新的小惊喜</Text>}
      <Text style={shared.note}>{petText('教本事、天天来看它、摸摸它、让它记事，豆卷就会长大。')}</Text>
    </View>
  )
}

const styles = StyleSheet.create({
  page: { padding: 16, paddingBottom: 32, gap: 12 },
  top: { gap: 12 },
  reached: { color: colors.white },
})
