import { readFileSync, writeFileSync } from 'node:fs'
import subsetFont from 'subset-font'

// The whole icon font is 1.3 MB and its table of names 186 kB; the app ships only the icons it draws.
//
//     npm run icons -- bell-outline magnify     adds these
//     npm run icons                             makes the font anew, after a name was taken out of the table

const LIBRARY = 'node_modules/@expo/vector-icons/build/vendor/react-native-vector-icons'
const TABLE = 'assets/icons/glyphs.json'
const FONT = 'assets/icons/icons.ttf'

const glyphsIn = (file: string): Record<string, number> => JSON.parse(readFileSync(file, 'utf8'))

async function render(added: string[]) {
  const all = glyphsIn(`${LIBRARY}/glyphmaps/MaterialCommunityIcons.json`)
  const names = [...new Set([...Object.keys(glyphsIn(TABLE)), ...added])].sort()
  const unknown = names.filter((name) => !Object.hasOwn(all, name))
  if (unknown.length) throw new Error(`no such icon: ${unknown.join(', ')}`)

  const used = Object.fromEntries(names.map((name) => [name, all[name]!]))
  writeFileSync(TABLE, `${JSON.stringify(used, null, 2)}\n`)
  const whole = readFileSync(`${LIBRARY}/Fonts/MaterialCommunityIcons.ttf`)
  writeFileSync(FONT, await subsetFont(whole, String.fromCodePoint(...Object.values(used)), { targetFormat: 'sfnt' }))
}

void render(process.argv.slice(2))
