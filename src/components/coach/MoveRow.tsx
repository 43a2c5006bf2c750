import { StyleSheet, Text, View } from 'react-native'
import { coachStyles } from './coachStyles'

/** One move of a plan. Where the line is too short, the amount goes under the name in one piece. */
export const MoveRow = ({ name, amount }: { name: string; amount: string }) => (
  <View style={styles.row}>
    <Text style={[coachStyles.text, styles.name]}>{`· ${name}  `}</Text>
    <Text style={[coachStyles.note, styles.amount]}>{amount}</Text>
  </View>
)

const styles = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'baseline' },
  name: { flexShrink: 1 },
  amount: { flexShrink: 1, marginLeft: 'auto' },
})
