import { StyleSheet, Text, View } from 'react-native'
import type { BadgeState } from '@/companion/persona/badges'
import { Icon } from '@/components/basic/Icon'
import { radii } from '@/constants/theme'
import { workshop } from '@/constants/workshopStyles'

function wordsOf({ earned, closed, hint }: BadgeState, fresh: boolean) {
  if (earned) return { shown: fresh ? '新拿到！' : '已拿到', read: '已拿到' }
  return closed ? { shown: '还没开放', read: '还没开放' } : { shown: hint, read: `还没拿到：${hint}` }
}

export function Badges({ badges, newIds }: { badges: BadgeState[]; newIds: string[] }) {
  return (
    <View style={styles.grid}>
      {badges.map((badge) => {
        const { id, name, icon, earned } = badge
        const fresh = earned && newIds.includes(id)
        const { shown, read } = wordsOf(badge, fresh)
        return (
          <View key={id} style={styles.cell}>
            <View
              accessible
              role="img"
              accessibilityLabel={`${name}，${read}`}
              style={[styles.badge, earned && styles.earned, fresh && styles.fresh]}
            >
              <Icon name={icon} size={26} color={earned ? workshop.gold : '#5d6f64'} />
              <Text style={[styles.name, !earned && styles.missing]}>{name}</Text>
              <Text style={[styles.hint, earned && styles.got]}>{shown}</Text>
            </View>
          </View>
        )
      })}
    </View>
  )
}

const styles = StyleSheet.create({
  grid: { flexDirection: 'row', flexWrap: 'wrap', marginHorizontal: -4 },
  cell: { width: '33.33%', padding: 4 },
  badge: {
    flexGrow: 1,
    alignItems: 'center',
    gap: 3,
    paddingVertical: 10,
    paddingHorizontal: 6,
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: workshop.panel,
    backgroundColor: workshop.panel,
  },
  earned: { borderColor: workshop.gold },
  // The thicker border takes its room from the padding: nothing moves when the mark arrives.
  fresh: { borderWidth: 3, paddingVertical: 8, paddingHorizontal: 4 },
  name: { color: workshop.ink, fontSize: 13, lineHeight: 19, fontWeight: '700', textAlign: 'center' },
  missing: { color: workshop.dim },
  hint: { color: workshop.dim, fontSize: 11, lineHeight: 15, textAlign: 'center' },
  got: { color: workshop.gold },
})
