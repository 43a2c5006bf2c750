import { ActivityIndicator, StyleSheet, Text, View } from 'react-native'
import { Pressable } from '@/components/basic/Pressable'
import { food } from '@/constants/foodStyles'
import { colors } from '@/constants/theme'
import { useStore } from '@/lib/store'
import { shared } from './parts'
import type { Sort, Square } from './square'

export type Tab = 'mine' | 'square'

const SORTS: [Sort, string][] = [
  ['hot', '热门'],
  ['new', '最新'],
]

export function Tabs(props: { tab: Tab; count: number; squareOn: boolean; onTab(tab: Tab): void }) {
  const tab = (name: Tab, label: string) => (
    <Pressable
      role="tab"
      aria-selected={props.tab === name}
      onPress={() => props.onTab(name)}
      style={[styles.tab, props.tab === name && styles.chosenTab]}
    >
      <Text style={[styles.tabLabel, props.tab === name && styles.chosen]}>{label}</Text>
    </Pressable>
  )
  return (
    <View role="tablist" style={styles.tabs}>
      {tab('mine', `我的本事 · ${props.count}`)}
      {props.squareOn && tab('square', '技能广场')}
    </View>
  )
}

/** The order of the square, and how its loading stands. */
export function SquareHead({ square }: { square: Square }) {
  const { sort, loading, error, entries } = useStore(square)
  return (
    <>
      <View role="radiogroup" aria-label="排序" style={styles.sorts}>
        {SORTS.map(([name, label]) => (
          <Pressable
            key={name}
            role="radio"
            aria-checked={sort === name}
            onPress={() => void square.load(name)}
            style={styles.sort}
          >
            <Text style={[shared.text, sort === name && styles.chosen]}>{label}</Text>
          </Pressable>
        ))}
        {loading && <ActivityIndicator aria-label="正在打开广场" color={food.basket} />}
      </View>
      {error !== '' && (
        <Text role="alert" style={[shared.text, styles.blank, styles.error]}>
          {error}
        </Text>
      )}
      {!loading && !error && entries.length === 0 && <Blank text="广场还空着，分享第一个本事吧。" />}
    </>
  )
}

export const Blank = ({ text }: { text: string }) => <Text style={[shared.text, styles.blank]}>{text}</Text>

const styles = StyleSheet.create({
  tabs: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 24, paddingHorizontal: 4 },
  tab: { minHeight: 44, justifyContent: 'center', borderBottomWidth: 2, borderBottomColor: 'transparent' },
  chosenTab: { borderBottomColor: food.basket },
  tabLabel: { color: colors.muted, fontSize: 16 },
  chosen: { color: colors.white, fontWeight: '700' },
  sorts: { flexDirection: 'row', alignItems: 'center', marginVertical: -6, marginLeft: -4 },
  sort: { minHeight: 40, justifyContent: 'center', paddingHorizontal: 8 },
  blank: { paddingVertical: 20, textAlign: 'center' },
  error: { color: colors.danger },
})
