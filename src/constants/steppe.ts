/** Where the painted steppe ends, the screen goes on in these: above the sky, and below the land. */
export const STEPPE = {
  day: { sky: '#CFE3EA', ground: '#F1EED8' },
  night: { sky: '#0A1128', ground: '#111D1C' },
}
