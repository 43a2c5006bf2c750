import { useState } from 'react'
import { StyleSheet, Text, TextInput } from 'react-native'
import { firstTrigger } from '@/companion/skills/recipe'
import { removeSkill, renameTrigger, type Skill } from '@/companion/skills/skillsStore'
import { Icon } from '@/components/basic/Icon'
import { Pressable } from '@/components/basic/Pressable'
import { colors, radii } from '@/constants/theme'
import { useStore } from '@/lib/store'
import { succeeds } from '@/lib/succeeds'
import { dialogs } from '@/platform/dialogs'
import type { Identity } from '@/services/account/identity'
import { RecipeCard, SmallButton, shared } from './parts'
import { isRunning, type Square, type SquareEntry } from './square'

interface MySkillProps {
  skill: Skill
  identity: Identity
  square: Square
  squareOn: boolean
  editing: boolean
  onEdit(id: string | null): void
}

/** A change that the phone did not keep needs no word: the list shows the skill as it was. */
export function MySkill({ skill, identity, square, squareOn, editing, onEdit }: MySkillProps) {
  const { id, recipe, uses, from } = skill
  const sharing = useStore(square, (state) => isRunning(state, 'share', id))

  async function forget() {
    const pressed = await dialogs.show({
      title: '忘掉这个本事？',
      buttons: [
        { text: '再想想', style: 'cancel' },
        { text: '忘掉', style: 'destructive' },
      ],
    })
    if (pressed === 1) await succeeds(removeSkill(id, identity))
  }

  function rename(name: string) {
    onEdit(null)
    void succeeds(renameTrigger(id, name, identity))
  }

  return (
    <RecipeCard recipe={recipe} aside={uses > 0 ? `用过 ${uses} 次` : from === 'square' ? '从广场学的' : ''}>
      {editing ? (
        <TriggerField trigger={firstTrigger(recipe)} onDone={rename} />
      ) : (
        <>
          <SmallButton label="改口令" onPress={() => onEdit(id)} />
          {squareOn && <SmallButton label="分享到广场" busy={sharing} onPress={() => void square.share(skill)} />}
          <SmallButton kind="danger" label="删" style={styles.last} onPress={() => void forget()} />
        </>
      )}
    </RecipeCard>
  )
}

function TriggerField({ trigger, onDone }: { trigger: string; onDone(name: string): void }) {
  const [name, setName] = useState(trigger)
  return (
    <>
      <TextInput
        autoFocus
        aria-label="新口令"
        placeholder="新口令"
        placeholderTextColor={colors.fog}
        returnKeyType="done"
        value={name}
        // Cut when it is saved: for `maxLength` an iPhone counts the letters that are yet to become a word.
        onChangeText={setName}
        onSubmitEditing={() => onDone(name)}
        style={styles.field}
      />
      <SmallButton kind="main" label="改" style={styles.done} onPress={() => onDone(name)} />
    </>
  )
}

export function SharedSkill({ entry, square }: { entry: SquareEntry; square: Square }) {
  const { id, recipe, author, liked, likes, adopts, mine } = entry
  const adopting = useStore(square, (state) => isRunning(state, 'adopt', id))
  return (
    <RecipeCard recipe={recipe} aside={author}>
      <Pressable
        role="button"
        aria-label={`${liked ? '取消喜欢' : '喜欢'}，${likes}`}
        onPress={() => void square.like(entry)}
        style={({ pressed }) => [styles.heart, pressed && shared.faded]}
      >
        <Icon name={liked ? 'heart' : 'heart-outline'} size={20} color={liked ? colors.danger : colors.muted} />
        <Text style={shared.text}>{likes}</Text>
      </Pressable>
      <Text style={[shared.note, styles.adopts]}>{adopts} 只豆卷学会了</Text>
      <SmallButton kind="plain" label="教给我的豆卷" busy={adopting} onPress={() => void square.adopt(entry)} />
      {!mine && (
        <Pressable
          role="button"
          aria-label="举报"
          onPress={() => void square.report(entry)}
          style={({ pressed }) => [styles.flag, pressed && shared.faded]}
        >
          <Icon name="flag-outline" size={18} color={colors.fog} />
        </Pressable>
      )}
    </RecipeCard>
  )
}

const styles = StyleSheet.create({
  last: { marginLeft: 'auto', marginRight: -14 },
  field: {
    flex: 1,
    minWidth: 0,
    height: 44,
    paddingHorizontal: 12,
    borderRadius: radii.md,
    backgroundColor: colors.panelSoft,
    color: colors.white,
    fontSize: 16,
  },
  done: { minWidth: 60 },
  heart: { flexDirection: 'row', alignItems: 'center', gap: 4, minHeight: 44, minWidth: 42 },
  adopts: { flex: 1 },
  flag: { alignItems: 'center', justifyContent: 'center', width: 40, minHeight: 44, marginLeft: -8, marginRight: -14 },
})
