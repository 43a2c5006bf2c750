/** Everything about 豆卷 that can move. A pose names what differs from `REST`. */
export interface Pose {
  /** leaning over planted feet (degrees), change of height, place and height above the ground */
  lean: number
  squash: number
  shiftX: number
  lift: number
  /** how high each foot is lifted, 0 to 1: rear far, front far, rear near, front near */
  feet: [number, number, number, number]
  tail: number
  /** the head, moved and turned about its joint with the neck */
  headX: number
  headY: number
  headTurn: number
  /** the face slides over the head as if the head turned or nodded, -1 to 1 */
  faceX: number
  faceY: number
  eyes: 'open' | 'closed' | 'smile' | 'squint'
  /** how far the upper lids hang, 0 to 1 */
  lids: number
  gazeX: number
  gazeY: number
  /** left and right brow raised, 0 to 1; slant: positive is worried, negative bold */
  browUp: [number, number]
  browSlant: number
  mouth: 'smile' | 'closed' | 'half' | 'open' | 'laugh' | 'aside' | 'coy' | 'wail' | 'lick' | 'yawn' | 'round'
  /** left and right ear in degrees: positive pricks it up, negative lets it hang */
  ears: [number, number]
  tuft: number
  blush: number
  tear: number
}

export const REST: Pose = {
  lean: 0,
  squash: 0,
  shiftX: 0,
  lift: 0,
  feet: [0, 0, 0, 0],
  tail: 0,
  headX: 0,
  headY: 0,
  headTurn: 0,
  faceX: 0,
  faceY: 0,
  eyes: 'open',
  lids: 0.16,
  gazeX: 0,
  gazeY: 0,
  browUp: [0, 0],
  browSlant: 0,
  mouth: 'smile',
  ears: [0, 0],
  tuft: 0,
  blush: 0.55,
  tear: 0,
}
