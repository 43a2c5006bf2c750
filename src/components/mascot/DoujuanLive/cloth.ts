/** Colours of what is drawn on and around the mascot. */
export const cloth = {
  gold: '#C9A24A',
  ink: '#2A2521',
  paper: '#F7F0E1',
  brown: '#8C7F6A',
  dark: '#2B2B2E',
  edge: 'rgba(140, 127, 106, 0.3)',
} as const
