import { type NavigationProp, useNavigation } from '@react-navigation/native'
import { useState } from 'react'
import { StyleSheet, Text, TextInput, View } from 'react-native'
import { setCall, useDoujuanActivity } from '@/companion/mascot/activity'
import { Toggle } from '@/components/basic/Toggle'
import { colors, radii } from '@/constants/theme'
import { useStore } from '@/lib/store'
import { cutText } from '@/lib/text'
import type { RouteParams } from '@/services/navigation'
import type { Line } from './lines'
import type { Profile } from './profile'
import { Row, rowStyles, Section, TextButton } from './Rows'

const USUAL_CALL = '主人'
const LONGEST_CALL = 8

/** The companion's settings, and what it remembers of a member. */
export function Companion({ profile, signedIn }: { profile: Profile; signedIn: boolean }) {
  const { navigate } = useNavigation<NavigationProp<RouteParams>>()
  const [memoryOpen, setMemoryOpen] = useState(false)
  return (
    <>
      <Section title="豆卷">
        <FormOfAddress />
        <Row label="豆卷闹钟（睡觉 / 起床提醒）" onPress={() => navigate('DoujuanAlarm')} />
        {signedIn && <Personalisation profile={profile} />}
        <Row label="豆卷管家（随手记 · 重要的人 · 看天气 · 多爱说话）" onPress={() => navigate('DoujuanButler')} />
        <Row label="豆卷的本事（教它本事 · 等级 · 技能广场）" onPress={() => navigate('DoujuanSkills')} />
        {signedIn && (
          <Row
            label={memoryOpen ? '豆卷记住的我（收起）' : '豆卷记住的我（查看 / 删除）'}
            onPress={() => setMemoryOpen(!memoryOpen)}
          />
        )}
      </Section>
      {memoryOpen && <Memory profile={profile} />}
    </>
  )
}

function FormOfAddress() {
  const { call } = useDoujuanActivity().pref
  /** null while the row shows. */
  const [draft, setDraft] = useState<string | null>(null)
  if (draft === null) {
    return <Row label={`豆卷怎么叫我：${call || USUAL_CALL}（点一下改）`} onPress={() => setDraft(call)} />
  }

  const saveCall = (text: string) => {
    const wanted = cutText(text.trim(), LONGEST_CALL)
    if (wanted) setCall(wanted)
    setDraft(null)
  }
  return (
    <View style={styles.editor}>
      <TextInput
        accessibilityLabel="豆卷怎么叫我"
        autoFocus
        value={draft}
        onChangeText={setDraft}
        // Cut when it is saved: for `maxLength` an iPhone counts the letters that are yet to become a word.
        onSubmitEditing={() => saveCall(draft)}
        placeholder="比如：老公 / 老婆 / 姐们儿 / 老王"
        placeholderTextColor={colors.fog}
        returnKeyType="done"
        style={styles.field}
      />
      <View style={styles.answers}>
        <TextButton label="好" onPress={() => saveCall(draft)} />
        <TextButton label="还叫主人" quiet onPress={() => saveCall(USUAL_CALL)} />
      </View>
    </View>
  )
}

function Personalisation({ profile }: { profile: Profile }) {
  const on = useStore(profile, (state) => state.personalised)
  return (
    <View style={rowStyles.row}>
      <View style={rowStyles.words}>
        <Text style={rowStyles.label}>个性化推荐</Text>
        <Text style={rowStyles.note}>按你点过的菜和口味推荐；关了只看通用菜单，过敏忌口照样会避开</Text>
      </View>
      <Toggle label="个性化推荐" on={on} onChange={profile.togglePersonal} />
    </View>
  )
}

function Memory({ profile }: { profile: Profile }) {
  const { memory, summaries } = useStore(profile)
  const forgettable = (list: Line[], mostLines: number, forget: (id: string) => unknown) =>
    list.map(({ id, text }) => (
      <View key={id} style={rowStyles.row}>
        <Text numberOfLines={mostLines} style={[rowStyles.words, styles.line]}>
          {text}
        </Text>
        <TextButton label="忘掉" name={`忘掉：${text}`} onPress={() => forget(id)} />
      </View>
    ))
  return (
    <Section>
      <View style={rowStyles.row}>
        <Text accessibilityRole="header" style={[rowStyles.words, rowStyles.label, styles.heading]}>
          豆卷记住的我
        </Text>
        {memory?.length ? <TextButton label="一键清空" onPress={profile.confirmClearMemory} /> : null}
      </View>
      {memory?.length ? (
        forgettable(memory, 2, profile.forgetMemory)
      ) : (
        <Text style={styles.nothing}>
          {memory
            ? '还没记住什么。跟豆卷说"叫我老王""以后记住我少辣"，它就记下了。'
            : '豆卷的记忆暂时拉不到，稍后再看。'}
        </Text>
      )}
      {forgettable(summaries, 3, profile.forgetSummary)}
    </Section>
  )
}

const styles = StyleSheet.create({
  editor: { gap: 4, paddingHorizontal: 16, paddingTop: 12, paddingBottom: 4 },
  field: {
    height: 44,
    paddingHorizontal: 12,
    borderRadius: radii.md,
    backgroundColor: colors.panelSoft,
    color: colors.white,
    fontSize: 15,
  },
  answers: { flexDirection: 'row-reverse', gap: 20 },
  heading: { fontWeight: '700' },
  line: { color: colors.white, fontSize: 14, lineHeight: 21 },
  nothing: { padding: 16, color: colors.muted, fontSize: 14, lineHeight: 21 },
})
