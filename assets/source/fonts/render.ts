/**
 * Cuts the two reading fonts down to what a letter needs, and puts their licences beside them:
 *
 *   npx tsx assets/source/fonts/render.ts
 *
 * Whole they are 16 and 4 MB. A character that is left out is drawn in the system's font.
 */
import { copyFileSync, readFileSync, writeFileSync } from 'node:fs'
import subsetFont from 'subset-font'
import { decompress } from 'wawoff2'

const PACKAGES = 'node_modules/@fontsource'

const FONTS = [
  // The package calls its regular weight 500, and the whole font "latin".
  { name: 'LXGWWenKai', from: 'lxgw-wenkai', file: 'lxgw-wenkai-latin-500-normal.woff2' },
  { name: 'LongCang', from: 'long-cang', file: 'long-cang-chinese-simplified-400-normal.woff2' },
]

const range = (first: number, last: number) => Array.from({ length: last - first + 1 }, (_, index) => first + index)

/** The Chinese characters in these rows of the standard GB 2312. */
function standardRows(first: number, last: number): string[] {
  const bytes = range(first, last).flatMap((row) => range(1, 94).flatMap((cell) => [0xa0 + row, 0xa0 + cell]))
  return new TextDecoder('gbk').decode(Uint8Array.from(bytes)).match(/\p{Script=Han}/gu) ?? []
}

/** What is written most today: the package slices its font for browsers, and slices 100 to 119 hold that. */
function frequentToday(): Set<string> {
  const slices: Record<string, string> = JSON.parse(readFileSync(`${PACKAGES}/long-cang/unicode.json`, 'utf8'))
  const spans = range(100, 119).flatMap((slice) => slices[`[${slice}]`]!.split(','))
  const points = spans.flatMap((span) => {
    const [first = 0, last = first] = span.match(/[\da-f]+/g)!.map((hex) => Number.parseInt(hex, 16))
    return range(first, last)
  })
  return new Set(String.fromCodePoint(...points))
}

const LATIN = String.fromCodePoint(...range(0x20, 0x7e))
const MARKS = '\u00a0\u3000，。、；：？！…—–～·“”‘’（）《》〈〉「」『』【】％＋－／￥¥°℃×〇é'
/** Sounds of speech, family, food and the steppe: rare in print, at home in our letters. */
const OF_OUR_LETTERS = '咦呃欸诶嘞喽吆唠叨嘀哽唏忐忑惆怅憧憬盹幺囡妯娌饨馄馕糍粑粽涮熨毽蹚遛踱惬愣'

function characters(): string {
  const frequent = frequentToday()
  // The standard's first level, and of its second what has become common since 1980.
  const chinese = [...standardRows(16, 55), ...standardRows(56, 87).filter((character) => frequent.has(character))]
  return LATIN + MARKS + OF_OUR_LETTERS + chinese.join('')
}

async function render() {
  // Phones don't use hinting, and nothing here is set vertically or in another region's forms.
  const lean = { targetFormat: 'sfnt', noHinting: true, noLayoutClosure: true, dropTables: ['vhea', 'vmtx'] } as const
  for (const { name, from, file } of FONTS) {
    const whole = Buffer.from(await decompress(readFileSync(`${PACKAGES}/${from}/files/${file}`)))
    writeFileSync(`assets/fonts/${name}-Regular.ttf`, await subsetFont(whole, characters(), lean))
    copyFileSync(`${PACKAGES}/${from}/LICENSE`, `assets/fonts/${name}-OFL.txt`)
  }
}

void render()
