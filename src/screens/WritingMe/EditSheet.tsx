/*
 * Lets a member change nickname and bio in a bottom sheet drawn from the `form` of the `me` store.
 * Typing goes to `me.edit`, the store replaces its form, and the fields redraw from there; nothing
 * is sent before `me.save`. The sheet is visible exactly while `form` is not null, so cancelling
 * and a save that clears the form hide it by the same route.
 */
import { type NavigationProp, useNavigation } from '@react-navigation/native'
import { useRef } from 'react'
import { ScrollView, StyleSheet, Text, TextInput, type TextInputProps, View } from 'react-native'
import { BottomSheet } from '@/components/basic/BottomSheet'
import { WritingButton } from '@/components/writing/WritingButton'
import { colors, radii } from '@/constants/theme'
import { useStore } from '@/lib/store'
import type { RouteParams } from '@/services/navigation'
import type { Me } from './me'

export function EditSheet({ me }: { me: Me }) {
  const { navigate } = useNavigation<NavigationProp<RouteParams>>()
  const { form, saving } = useStore(me)
  // The sheet keeps its words while it fades out.
  const shown = useRef(form)
  // Written only for a form that is not null: after `closeForm` the fields go on reading the last
  // one instead of blanking. The next opening puts a new form in its place.
  if (form) shown.current = form

  // Closing drops the form, so words typed but not saved are gone, and the sheet is not open when
  // the member comes back from the avatar page.
  const makeAvatar = () => {
    me.closeForm()
    navigate('WritingAvatar', { next: 'WritingMe' })
  }

  return (
    <BottomSheet visible={form !== null} onClose={me.closeForm} label="编辑资料">
      <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={styles.form}>
        <Text accessibilityRole="header" style={styles.title}>
          编辑资料
        </Text>
        <Field
          label="网名（前台只显示网名，不露手机号）"
          value={shown.current?.nickname}
          // Cut when it is saved: for `maxLength` an iPhone counts the letters that are yet to become a word.
          onChangeText={(nickname) => me.edit({ nickname })}
        />
        <Field
          label="一句介绍（40 字内）"
          value={shown.current?.bio}
          onChangeText={(bio) => me.edit({ bio })}
          maxLength={40}
          placeholder="比如：80 后，白天上班，凌晨写点字"
        />
        <WritingButton label="换头像（做一个你）" onPress={makeAvatar} />
        <View style={styles.buttons}>
          <WritingButton label="取消" onPress={me.closeForm} style={styles.half} />
          <WritingButton label="保存" gold spinning={saving} onPress={me.save} style={styles.half} />
        </View>
      </ScrollView>
    </BottomSheet>
  )
}

/**
 * The order of props matters: `input` may override the return key and placeholder colour above it,
 * but not `style` below it. The label is given twice because a separate `Text` does not name the
 * field for a screen reader.
 */
function Field({ label, ...input }: TextInputProps & { label: string }) {
  return (
    <View style={styles.field}>
      <Text style={styles.label}>{label}</Text>
      <TextInput
        accessibilityLabel={label}
        placeholderTextColor={colors.fog}
        returnKeyType="done"
        {...input}
        style={styles.input}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  // The padding is room for a browser's ring around a field.
  form: { gap: 14, paddingHorizontal: 2 },
  title: { color: colors.white, fontSize: 19, lineHeight: 26, fontWeight: '800' },
  field: { gap: 6 },
  label: { color: colors.muted, fontSize: 13, lineHeight: 19 },
  input: {
    minHeight: 48,
    paddingHorizontal: 12,
    paddingVertical: 0,
    borderRadius: radii.md,
    backgroundColor: colors.panelSoft,
    color: colors.white,
    fontSize: 16,
  },
  buttons: { flexDirection: 'row', gap: 10 },
  half: { flex: 1 },
})
