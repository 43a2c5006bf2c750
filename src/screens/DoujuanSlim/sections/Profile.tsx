/*
 * Asks for and changes the user's sex, height, age, goal and reminder times. The setup card and
 * the later form share useDetails, which keeps the typed text locally and turns it into storable
 * fields on each render. Nothing reaches the page until a button is pressed, whereas goals and
 * reminders in the body section go to it at once. The local state is read from the profile on
 * mount only, so both users of it are keyed by detailsKey and start afresh when a saved detail
 * changes.
 */
import { useState } from 'react'
import { StyleSheet, Text, TextInput, View } from 'react-native'
import type { Goal, Sex, SlimProfile } from '@/companion/coach/rules/record'
import { GOAL_KINDS, GOALS } from '@/companion/coach/rules/targets'
import { petText } from '@/companion/mascot/activity'
import { InView } from '@/components/basic/PageScroll'
import { Pressable } from '@/components/basic/Pressable'
import { coachStyles, DARK, OLIVE, ON_DARK } from '@/components/coach/coachStyles'
import { shortClock } from '@/components/coach/figures'
import { Choice, Pill } from '@/components/coach/Pill'
import { Section, Title } from '@/components/coach/Section'
import { PAPER } from '@/constants/reading'
import { numberOf } from '@/lib/shape'
import { useStore } from '@/lib/store'
import type { Page } from '../state/page'
import type { ProfileFields } from '../state/profile'
import { REMIND_TIMES, remindsAt } from '../state/reminder'

/**
 * The key order of GOAL_KINDS is the order on screen, both in the setup card and in the body
 * section. The cast is needed because Object.keys returns plain strings.
 */
const GOAL_ORDER = Object.keys(GOAL_KINDS) as Goal[]
const SEXES: Sex[] = ['m', 'f']
const SEX_NAMES = { m: '男', f: '女' }

/**
 * Only the lean goal depends on sex. While none is chosen, both target figures are shown; tapping
 * a sex in the setup card narrows the text to one.
 */
function aboutGoal(goal: Goal, sex: Sex | null): string {
  if (goal === 'cut') return '先把体重降下来'
  if (goal === 'keep') return '不胖不瘦，保持现在'
  const { lean } = GOALS
  return `体脂降到${sex ? ` ${lean[sex]}%` : `男 ${lean.m}% / 女 ${lean.f}%`}，看得见线条`
}

/** Card and form can be open together. When one is saved the other starts again, or it would store the old values. */
export const detailsKey = ({ sex, heightCm, age }: SlimProfile) => `${sex} ${heightCm} ${age}`

/** What the setup card and the form both ask: its controls, and the fields as they are to be stored. */
function useDetails(profile: SlimProfile, sexEnding = '') {
  // These three start from the profile and do not follow it afterwards. A component that uses this
  // hook must therefore be keyed by detailsKey.
  const [sex, setSex] = useState(profile.sex ?? null)
  // Kept as text, so that an emptied field stays empty while typing. A missing height becomes ''
  // and not the word "null".
  const [height, setHeight] = useState(String(profile.heightCm ?? ''))
  const [age, setAge] = useState(String(profile.age ?? ''))
  // The `|| null` stores an empty or zero entry as unknown, so 0 never reaches the profile as a
  // height or an age. The controls come back as elements because the two callers lay them out
  // differently.
  return {
    details: { sex, heightCm: numberOf(height) || null, age: numberOf(age) || null },
    numbers: (
      <View style={coachStyles.apart}>
        <NumberField name="身高（厘米）" text={height} onChange={setHeight} />
        <NumberField name="年龄" text={age} onChange={setAge} />
      </View>
    ),
    sexes: SEXES.map((one) => (
      <Choice
        key={one}
        label={SEX_NAMES[one] + sexEnding}
        chosen={one === sex}
        style={styles.share}
        onPress={() => setSex(one)}
      />
    )),
  }
}

/**
 * Holds no text of its own: the value lives in useDetails, so what is shown and what is saved
 * cannot differ.
 */
const NumberField = ({ name, text, onChange }: { name: string; text: string; onChange(text: string): void }) => (
  <TextInput
    aria-label={name}
    placeholder={name}
    placeholderTextColor={PAPER.inkSoft}
    keyboardType="number-pad"
    // A digit too many would make anyone look underweight, and a refusal holds for hours.
    maxLength={3}
    value={text}
    onChangeText={onChange}
    style={styles.field}
  />
)

/**
 * Collects everything before it calls onDone once. Dropping the card halfway stores nothing.
 */
export function SetupCard({ profile, onDone }: { profile: SlimProfile; onDone: Page['finishSetup'] }) {
  // The ending turns 男 and 女 into 男生 and 女生 here, while the form keeps the short names.
  const { details, numbers, sexes } = useDetails(profile, '生')
  // Starts at null so that no goal is preselected; the start button waits for a choice.
  const [goal, setGoal] = useState<Goal | null>(null)
  // Sex and goal are required, height and age are not and may be passed on as null. The check of
  // `goal` inside onPress repeats the disabled rule for the type checker, which cannot see that a
  // disabled button is not pressed.
  return (
    <Section style={styles.setup}>
      <View style={styles.close}>
        <Title text={petText('先认识一下主人')} />
        <Text style={coachStyles.note}>豆卷按你的情况算每天吃多少、练什么。只存在你手机里。</Text>
      </View>
      <View style={coachStyles.apart}>{sexes}</View>
      <InView>{numbers}</InView>
      <Text style={coachStyles.title}>想要什么？</Text>
      <View role="radiogroup" aria-label="想要什么？" style={styles.goals}>
        {GOAL_ORDER.map((one) => (
          <Pressable
            key={one}
            role="radio"
            aria-checked={one === goal}
            onPress={() => setGoal(one)}
            style={({ pressed }) => [styles.goal, one === goal && styles.chosen, pressed && coachStyles.pressed]}
          >
            <Text style={[coachStyles.title, one === goal && styles.onDark]}>{GOAL_KINDS[one].name}</Text>
            <Text style={[coachStyles.note, one === goal && styles.onDark]}>{aboutGoal(one, details.sex)}</Text>
          </Pressable>
        ))}
      </View>
      <Pill
        main
        label="好了，开始"
        disabled={!details.sex || !goal}
        onPress={() => goal && onDone({ ...details, goal })}
      />
    </Section>
  )
}

/**
 * Saves the details without a goal, since the goal has its own buttons below the form. Saving is
 * possible with empty fields, which then go out as null.
 */
function ProfileForm({ profile, onSave }: { profile: SlimProfile; onSave(fields: ProfileFields): void }) {
  const { details, numbers, sexes } = useDetails(profile)
  return (
    <InView justOpened style={styles.form}>
      {numbers}
      <View style={coachStyles.apart}>
        {sexes}
        <Pill dark label="存好" style={styles.save} onPress={() => onSave(details)} />
      </View>
    </InView>
  )
}

export function BodySection({ page, profile }: { page: Page; profile: SlimProfile }) {
  // Whether the form is open is kept on the page and not here, so other code that holds the page
  // can open or close it too.
  const formOpen = useStore(page.formOpen)
  const reminder = useStore(page.reminder)
  const { heightCm, age, sex } = profile
  // A known value is shown, an unknown one is replaced by its name. With 170, no age and 'm' the
  // line reads "170 厘米 · 年龄 · 男".
  const known = [heightCm ? `${heightCm} 厘米` : '身高', age ? `${age} 岁` : '年龄', (sex && SEX_NAMES[sex]) || '性别']
  // Goals are a radio group compared with the stored profile, so a tap shows only once the record
  // has changed. Reminder times are switches, each asked of remindsAt on its own. Their clock text
  // is also the React key, so REMIND_TIMES must not hold the same time twice.
  return (
    <Section>
      <Pressable
        role="button"
        aria-expanded={formOpen}
        onPress={() => page.formOpen.set(!formOpen)}
        style={({ pressed }) => [coachStyles.apart, styles.opener, pressed && coachStyles.pressed]}
      >
        <Title text="我的身体" />
        <Text style={[coachStyles.note, styles.known]}>{`${known.join(' · ')} ›`}</Text>
      </Pressable>
      {formOpen && <ProfileForm key={detailsKey(profile)} profile={profile} onSave={page.saveForm} />}
      <Text style={[coachStyles.note, coachStyles.ruled]}>目标</Text>
      <View role="radiogroup" aria-label="目标" style={[coachStyles.row, styles.underLabel]}>
        {GOAL_ORDER.map((goal) => (
          <Choice
            key={goal}
            label={GOAL_KINDS[goal].name}
            chosen={goal === profile.goal}
            style={styles.wide}
            onPress={() => page.chooseGoal(goal)}
          />
        ))}
      </View>
      <Text style={coachStyles.note}>早上叫我称体重</Text>
      <View role="group" aria-label="早上叫我称体重" style={[coachStyles.row, styles.underLabel]}>
        {REMIND_TIMES.map(({ hour, minute }) => (
          <Choice
            key={shortClock(hour, minute)}
            role="switch"
            label={shortClock(hour, minute)}
            chosen={remindsAt(reminder, hour, minute)}
            style={styles.wide}
            onPress={() => page.toggleRemind(hour, minute)}
          />
        ))}
      </View>
      {reminder?.silenced && <Text style={coachStyles.note}>{reminder.silenced}</Text>}
    </Section>
  )
}

/**
 * Shared by the number fields and the goal cards, so that the two look alike; each spreads it
 * first and adds its own padding.
 */
const box = { borderRadius: 14, borderWidth: 1, borderColor: PAPER.line, backgroundColor: PAPER.bgSoft }

/**
 * In `opener` the margin of -10 cancels the padding of 10: the row is easier to hit but takes no
 * more room.
 */
const styles = StyleSheet.create({
  setup: { borderWidth: 1.5, borderColor: OLIVE },
  close: { gap: 4 },
  field: { ...box, flex: 1, minWidth: 0, minHeight: 46, paddingHorizontal: 14, color: PAPER.ink, fontSize: 16 },
  form: { gap: 12 },
  goals: { gap: 8 },
  goal: { ...box, paddingHorizontal: 14, paddingVertical: 9 },
  chosen: { borderColor: DARK, backgroundColor: DARK },
  onDark: { color: ON_DARK },
  share: { flex: 1 },
  save: { flex: 2 },
  wide: { flexGrow: 1 },
  opener: { marginVertical: -10, paddingVertical: 10 },
  known: { flexShrink: 1 },
  underLabel: { marginTop: -4 },
})
