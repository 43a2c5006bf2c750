import { useEffect, useState } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import type { TuningState } from '@/api/tuning'
import { presentTuner } from '@/companion/persona/tuner'
import { workshop } from '@/constants/workshopStyles'
import { useAuth } from '@/services/account/auth'
import { identityOf } from '@/services/account/identity'
import { DoujuanRewriteV1 } from './v1/DoujuanRewriteV1'
import { DoujuanRewriteV15 } from './v15/DoujuanRewriteV15'

/** Begins anew for another user: an undo left from the last one would roll back this one's companion. */
export function DoujuanRewriteScreen() {
  return <Chooser key={useAuth((state) => identityOf(state.user))} />
}

/** Asks which kind of record the user has: one with a look, or the older one of habits alone. */
function Chooser() {
  const [record, setRecord] = useState<TuningState | null | 'asking'>('asking')
  useEffect(() => {
    presentTuner()
      .read()
      .then(setRecord, () => setRecord(null))
  }, [])

  return (
    <View style={styles.page}>
      {record === 'asking' ? (
        <ActivityIndicator accessibilityLabel="正在找你的豆卷" color={workshop.gold} style={styles.waiting} />
      ) : record?.v15 ? (
        <DoujuanRewriteV15 firstCard={record.card} />
      ) : (
        <DoujuanRewriteV1 firstCard={record?.card} />
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  page: { flex: 1, overflow: 'hidden', backgroundColor: workshop.base },
  waiting: { flex: 1 },
})
