/** The dark workshop in which 豆卷 rewrites itself, and its version history. */
export const workshop = {
  base: '#07110c',
  panel: '#0e1c15',
  terminal: '#040b08',
  line: 'rgba(196,168,122,0.22)',
  edge: 'rgba(196,168,122,0.45)',
  ink: '#E2EAE4',
  dim: '#8fa597',
  gold: '#c4a87a',
  hat: '#F2BE45',
  green: '#7fcfa8',
  amber: '#c9b48a',
} as const
