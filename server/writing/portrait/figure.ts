import { above, bar, type Colour, colour, type Layer, mix, oval, pair, ring, type Shape, without } from './shapes'

// Who is in a portrait: hair by gender and era, something to wear by a hobby, colours by the seed.

export interface Sitter {
  gender: string
  era: string
  /** May be empty. */
  hobby: string
  style: string
  seed: number
}

const SKIES = [0xbfdde6, 0xf6d9a8, 0xf3c9c0, 0xcfe3c4, 0xd6d0ea, 0xf4ead0]
const COATS = [0x2f6690, 0xb5483a, 0x2f6b4f, 0xd08c2e, 0x6b4f8a]
const SKINS = [0xf6d3b3, 0xeec29a, 0xe2b088]
const HAIRS = [0x2a2521, 0x4a3426, 0x33302f]
const HAIR_BY_ERA: Record<string, number> = { '60后': 0x9a9792, '70后': 0x57524d }
const INK = colour(0x2a2521)
const GOLD = colour(0xe3b866)
const WHITE = colour(0xfffaf0)

const FACE = oval(50, 49, 18, 20)
const CROWN = oval(50, 44, 21, 21)
const PARTED = above(48, without(CROWN, pair(oval(49, 52, 16, 19))))
const SWEPT = above(46, without(CROWN, oval(54, 54, 20, 18)))

/** What hangs behind the head, and what lies on it. */
const CUTS: Record<string, [Shape, Shape][]> = {
  女: [
    [pair(bar(32, 48, 31, 76, 4.5)), PARTED],
    [above(68, oval(50, 52, 24, 28)), above(40, CROWN)],
    [oval(50, 21, 9), PARTED],
    [bar(50, 46, 50, 62, 23), SWEPT],
  ],
  男: [
    [above(48, CROWN), above(37, CROWN)],
    [oval(43, 28, 13, 8), SWEPT],
    [pair(oval(42, 31, 11, 9)), above(39, CROWN)],
  ],
}

const WORN: [hobbies: string, (coat: Colour, hair: Colour) => Layer[]][] = [
  [
    '骑马 草原 旅行 露营 钓鱼',
    (coat) => [
      [above(35, oval(50, 34, 18, 18)), mix(coat, INK, 0.25)],
      [bar(33, 32, 67, 32, 1.5), GOLD],
      [bar(24, 36, 76, 36, 2.4), mix(coat, INK, 0.4)],
    ],
  ],
  [
    '读书 写字 电影 摄影',
    () => [
      [pair(ring(oval(42.5, 50, 5.6), 1.1)), INK],
      [bar(48.5, 49, 51.5, 49, 0.5), INK],
    ],
  ],
  [
    '音乐 游戏',
    (coat) => [
      [above(48, ring(oval(50, 46, 23, 24), 2.6)), coat],
      [pair(oval(29, 50, 4.5, 7.5)), coat],
    ],
  ],
  ['跑步 健身 骑行', (coat) => [[bar(33, 38, 67, 38, 2.6), coat]]],
  [
    '做饭 茶 咖啡',
    () => [
      [pair(oval(43, 22, 12, 9)), WHITE],
      [bar(38, 30, 62, 30, 5), WHITE],
    ],
  ],
  [
    '画画',
    (coat) => [
      [oval(47, 27, 21, 8), coat],
      [bar(47, 20, 48, 17, 1.2), coat],
    ],
  ],
  [
    '猫',
    (_coat, hair) => [
      [pair(bar(36, 30, 33, 22, 4.5)), hair],
      [pair(oval(33.5, 23.5, 2, 3)), colour(0xf0a8a0)],
    ],
  ],
  ['狗', () => [[pair(bar(33, 31, 26, 44, 5)), colour(0xa9743f)]]],
  [
    '种花',
    () => [
      ...[0, 1, 2, 3, 4].map((petal): Layer => {
        const angle = (petal * 2 * Math.PI) / 5
        return [oval(65 + 4 * Math.sin(angle), 33 - 4 * Math.cos(angle), 3), WHITE]
      }),
      [oval(65, 33, 2.4), GOLD],
    ],
  ],
]

export function figureOf({ gender, era, hobby, seed }: Sitter): { sky: Colour; layers: Layer[] } {
  // The lists differ in length, so seeds in a row give pictures that differ in everything.
  const pick = <T>(list: T[]) => list[seed % list.length] as T
  const night = hobby === '城市夜晚'
  const sky = colour(night ? 0x53688f : pick(SKIES))
  const [coat, skin] = [colour(pick(COATS)), colour(pick(SKINS))]
  const hair = colour(HAIR_BY_ERA[era] ?? pick(HAIRS))
  const [behind, fringe] = pick(CUTS[gender] ?? [])
  const worn = WORN.find(([hobbies]) => hobbies.split(' ').includes(hobby))?.[1](coat, hair) ?? []
  const sun = oval(seed % 2 ? 80 : 20, 28, 7)
  const layers: Layer[] = [
    [night ? without(sun, oval(seed % 2 ? 84 : 24, 25, 6)) : sun, night ? GOLD : WHITE],
    [oval(10, 92, 55, 28), mix(sky, colour(0x6f9d5c), 0.5)],
    [oval(95, 98, 55, 28), mix(sky, colour(0x4f8452), 0.7)],
    [behind, hair],
    [oval(50, 103, 32, 30), coat],
    [bar(50, 66, 50, 72, 6), mix(skin, INK, 0.1)],
    [pair(bar(42.5, 74, 50, 81, 1.6)), GOLD],
    [pair(oval(32, 52, 3.2, 4)), skin],
    [FACE, skin],
    [pair(oval(38.5, 57, 3.4, 2.2)), mix(skin, colour(0xe0705f), 0.45)],
    [pair(oval(42.5, 50, 1.6, 2.1)), INK],
    [without(oval(50, 58, 4.6, 4), oval(50, 55, 7, 4.4)), colour(0x8f3a2e)],
    [fringe, hair],
    ...worn,
  ]
  return { sky, layers }
}
