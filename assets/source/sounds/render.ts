/**
 * Makes every sound that ships with the app: 豆卷's recorded lines, the line of the first-launch film,
 * the chime, the ring tone and the night music. The app never runs this; run it after a line or a tone was changed:
 *
 *   npx tsx assets/source/sounds/render.ts            (all)
 *   npx tsx assets/source/sounds/render.ts g007 ring  (only these)
 *
 * It needs espeak-ng, sox and ffmpeg.
 */
import { execFileSync } from 'node:child_process'
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { nightMusic } from './nightMusic'
import { chime, ring } from './tones'

const ASSETS = join(__dirname, '../..')
const SPLASH_LINE = '从草原到你手机里，用了三秒。'

/** Readings that the speech engine gets wrong or stiff, in pinyin. Earlier entries win. */
const READINGS: readonly (readonly [text: string, pinyin: string])[] = [
  ['不了啦', ' bu4 liao3 la5 '],
  ['长高', ' zhang3 gao1 '],
  ['味儿', ' wei4 er5 '],
  ['轻点儿', ' qing1 dian3 er5 '],
  ['还原', ' huan2 yuan2 '],
  ['一下', ' yi2 xia4 '],
  ['一天', ' yi4 tian1 '],
  ['一遍', ' yi2 bian4 '],
  ['不介意', ' bu2 jie4 yi4 '],
  ['不烫', ' bu2 tang4 '],
  ['不是', ' bu2 shi4 '],
  ['别弹', ' bie2 tan2 '],
  ['别拽', ' bie2 zhuai4 '],
  ['这撮毛', ' zhe4 zuo3 mao2 '],
  ['耳朵', ' er3 duo5 '],
  ['驼峰', ' tuo2 feng1 '],
  ['嗯……', ' en4 …… '],
  ['……', '， '],
]

const pronounce = (line: string) => READINGS.reduce((text, [written, pinyin]) => text.replaceAll(written, pinyin), line)

/**
 * 豆卷's voice for the speech engine: a small throat (formants moved up), a high and lively pitch with room for
 * the four tones, a little breath, no echo and no roughness.
 */
const VOICE = `language variant
name doujuan
gender female
pitch 190 400
roughness 0
flutter 3
formant 0 110 80 150
formant 1 116 85 150
formant 2 118 80 140
formant 3 116 70 140
formant 4 118 60 150
formant 5 118 50 150
formant 6 112 40 150
formant 7 112 40 150
formant 8 112 40 150
breath 0 3 4 4 4 4 0 6
voicing 85
consonants 120 120
`

/** The engine looks for voices only in its data folder, so it gets one that adds 豆卷 to what is installed. */
function addVoice() {
  const installed = /Data at: (.+)/.exec(execFileSync('espeak-ng', ['--version'], { encoding: 'utf8' }))?.[1]?.trim()
  if (!installed) throw new Error('espeak-ng does not tell where its data is')
  const data = join(scratch, 'espeak-ng-data')
  mkdirSync(join(data, 'voices/!v'), { recursive: true })
  for (const entry of readdirSync(installed)) {
    if (entry !== 'voices') symlinkSync(join(installed, entry), join(data, entry))
  }
  writeFileSync(join(data, 'voices/!v/doujuan'), VOICE)
}

/**
 * Playing the engine's speech a little faster lifts pitch and timbre together, which is what makes a voice small.
 * The rest takes the buzz off: less of the hard band around 3 kHz, even loudness, and a trace of room.
 */
function speak(line: string, target: string) {
  const raw = join(scratch, 'raw.wav')
  const clean = join(scratch, 'clean.wav')
  const [pace, pitch] = line.endsWith('！') ? ['166', '60'] : line.includes('……') ? ['138', '46'] : ['150', '50']
  const voice = ['-v', 'cmn-latn-pinyin+doujuan', '-s', pace, '-p', pitch]
  execFileSync('espeak-ng', [`--path=${scratch}`, ...voice, '-w', raw, pronounce(line)])
  // biome-ignore format: one effect a line
  execFileSync('sox', [
    raw, '-r', '24000', '-c', '1', clean,
    'gain', '-6',
    'speed', '1.12',
    'highpass', '150',
    'equalizer', '300', '1q', '+2',
    'equalizer', '3100', '1.2q', '-5',
    'equalizer', '6500', '1q', '-3',
    'compand', '0.01,0.15', '6:-60,-50,-30,-18,-12,-9,0,-5', '-2', '-20', '0.02',
    'silence', '1', '0.01', '0.5%', 'reverse', 'silence', '1', '0.01', '0.5%', 'reverse',
    'pad', '0.02', '0.18',
    'reverb', '12', '60', '25', '100', '0', '-3', 'remix', '-',
    'reverse', 'fade', 't', '0.12', 'reverse',
    'gain', '-n', '-2',
  ]);
  encode(clean, target)
}

const encode = (wav: string, target: string, bitRate = '40k') =>
  execFileSync('ffmpeg', [
    ...['-v', 'error', '-y', '-i', wav, '-c:a', 'libmp3lame', '-b:a', bitRate, '-ac', '1'],
    ...['-map_metadata', '-1', '-id3v2_version', '0', '-fflags', '+bitexact', target],
  ])

const lines: string[] = JSON.parse(readFileSync(join(ASSETS, 'doujuan-voice-girl/lines.json'), 'utf8'))
const scratch = mkdtempSync(join(tmpdir(), 'sounds-'))
addVoice()

const jobs: Record<string, () => void> = {
  connect: () => writeFileSync(join(ASSETS, 'connect.wav'), chime()),
  ring: () => writeFileSync(join(ASSETS, 'ring.wav'), ring()),
  night: () => {
    writeFileSync(join(scratch, 'night.wav'), nightMusic())
    encode(join(scratch, 'night.wav'), join(ASSETS, 'bgm-night.mp3'), '32k')
  },
  splash: () => speak(SPLASH_LINE, join(ASSETS, 'voice-doujuan-2-girl.mp3')),
}
lines.forEach((line, i) => {
  const clip = `g${String(i).padStart(3, '0')}`
  jobs[clip] = () => speak(line, join(ASSETS, `doujuan-voice-girl/${clip}.mp3`))
})

const wanted = process.argv.slice(2)
for (const name of wanted.length ? wanted : Object.keys(jobs)) {
  if (!Object.hasOwn(jobs, name)) throw new Error(`No sound is called ${name}`)
  jobs[name]?.()
}
rmSync(scratch, { recursive: true })
