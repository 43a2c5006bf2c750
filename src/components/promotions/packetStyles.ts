import { StyleSheet } from 'react-native'

/** The colours of everything about red packets. */
export const packet = {
  red: '#C63D31',
  flap: '#D9523F',
  gold: '#EBC676',
  paleGold: '#FFE9B8',
  paper: '#FFF5E7',
  paperEdge: '#E9C99C',
  /** Small print on the paper. */
  ink: '#A5432B',
} as const

export const packetStyles = StyleSheet.create({
  paper: { backgroundColor: packet.paper, borderColor: packet.paperEdge },
  eyebrow: { color: packet.ink, fontSize: 11, lineHeight: 16, letterSpacing: 1 },
  pressed: { opacity: 0.75 },
})
