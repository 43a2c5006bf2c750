import type { Pose } from './pose'

/**
 * The ten faces. The head stays where it is in all of them, so that a change of face
 * moves only eyes, ears and mouth.
 */
export const FACES: Record<string, Partial<Pose>> = {
  idle: {},
  blink: { eyes: 'closed' },
  listen: { lids: 0, ears: [34, 34], browUp: [0.7, 0.7], mouth: 'round', gazeY: -0.1 },
  think: { lids: 0.12, gazeX: 0.8, gazeY: -0.9, browUp: [-0.1, 1], mouth: 'aside', ears: [4, 22], tuft: 0.15 },
  talk_open: { mouth: 'open', lids: 0.08, browUp: [0.35, 0.35] },
  talk_half: { mouth: 'half', lids: 0.08, browUp: [0.2, 0.2] },
  talk_closed: { mouth: 'closed', lids: 0.08, browUp: [0.2, 0.2] },
  happy: { eyes: 'smile', mouth: 'laugh', ears: [26, 26], browUp: [0.6, 0.6], blush: 0.75 },
  // also worn when sleepy
  shy: { eyes: 'closed', mouth: 'coy', ears: [-16, -16], blush: 1, browSlant: 0.7, browUp: [0.3, 0.3] },
  ouch: {
    lids: 0.1,
    gazeY: 0.3,
    mouth: 'wail',
    ears: [-24, -24],
    browSlant: 1.1,
    browUp: [0.2, 0.2],
    tear: 1,
    blush: 0.65,
  },
}
