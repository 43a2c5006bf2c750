/** The tools that turn SVG into pictures and films: rsvg-convert, cwebp, convert (ImageMagick) and ffmpeg. */
import { execFile } from 'node:child_process'
import { mkdirSync, mkdtempSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { availableParallelism, tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { promisify } from 'node:util'
import { camel, picture, type View } from './camel'
import { PAINT, STILL_PART } from './paint'
import { dance, RATE } from './tune'

const run = promisify(execFile)
const assets = join(__dirname, '..', '..')
const scratch = mkdtempSync(join(tmpdir(), 'mascot-'))
process.on('exit', () => rmSync(scratch, { recursive: true, force: true }))

/** Does the jobs a few at a time. */
export async function each<T>(jobs: readonly T[], work: (job: T) => Promise<void>) {
  const queue = [...jobs]
  const worker = async () => {
    for (let job = queue.shift(); job !== undefined; job = queue.shift()) await work(job)
  }
  await Promise.all(Array.from({ length: Math.ceil(availableParallelism() / 2) }, worker))
}

async function png(name: string, svg: string) {
  const file = join(scratch, name)
  writeFileSync(`${file}.svg`, svg)
  await run('rsvg-convert', [`${file}.svg`, '-o', `${file}.png`])
  return `${file}.png`
}

const STAMP_SPACE: View = [-340, -60, 680, 1060]
/** Pixels for one unit of the drawing: enough for the largest icon, and for the films. */
const FINE = 2.4
const COARSE = 1.25

/** Pictures of the parts marked as still, ready to be laid into an SVG. */
async function makeStamps(scale: number) {
  const stamps = new Map<string, string>()
  const parts = new Map([...camel().matchAll(STILL_PART)].map(([, id = '', art = '']) => [id, art]))
  await each([...parts], async ([id, art]) => {
    const [left, top, width, height] = STAMP_SPACE
    const name = `stamp-${scale}-${id}`
    const whole = await png(name, picture(PAINT + art, width * scale, height * scale, STAMP_SPACE))
    const trim = ['-trim', '-format', '%w %h %X %Y', '-write', 'info:-', '+repage']
    const { stdout } = await run('convert', [whole, ...trim, whole])
    const [w = 0, h = 0, x = 0, y = 0] = stdout.split(' ').map((v) => Number(v) / scale)
    stamps.set(id, `<image href="${name}.png" x="${left + x}" y="${top + y}" width="${w}" height="${h}"/>`)
  })
  return stamps
}

const made = new Map<number, ReturnType<typeof makeStamps>>()
async function stamped(svg: string, scale: number) {
  const stamps = made.get(scale) ?? makeStamps(scale)
  made.set(scale, stamps)
  const pictures = await stamps
  return svg.replace(STILL_PART, (art, id: string) => pictures.get(id) ?? art)
}

function done(file: string) {
  console.log(`${file}  ${Math.ceil(statSync(join(assets, file)).size / 1024)} KB`)
}

export interface Picture {
  /** under assets/; its ending chooses the format */
  file: string
  svg: string
  /** at most so many colours (png) */
  colours?: number
}

export async function draw({ file, svg, colours }: Picture) {
  const target = join(assets, file)
  mkdirSync(dirname(target), { recursive: true })
  const raw = await png(file.replaceAll('/', '_'), await stamped(svg, FINE))
  if (file.endsWith('.webp')) await run('cwebp', ['-quiet', '-m', '6', '-q', '86', '-alpha_q', '95', raw, '-o', target])
  else {
    const palette = colours ? ['-colors', String(colours)] : []
    await run('convert', [raw, '-strip', ...palette, '-define', 'png:compression-level=9', target])
  }
  done(file)
}

export interface Film {
  file: string
  seconds: number
  frame: (t: number) => string
  /** beats of the dance music, when it has sound */
  beats?: number
  /** ffmpeg options that replace the usual ones of the same name */
  encoding?: string[]
}

export const FPS = 24

export async function shoot({ file, seconds, frame, beats, encoding = [] }: Film) {
  const target = join(assets, file)
  mkdirSync(dirname(target), { recursive: true })
  const reel = file.replaceAll('/', '_')
  const frames = Array.from({ length: Math.round(seconds * FPS) }, (_, i) => i)
  await each(frames, async (i) => {
    const svg = await stamped(frame((i / (frames.length - 1)) * seconds), COARSE)
    await png(`${reel}-${String(i).padStart(4, '0')}`, svg)
  })
  const sound: string[] = []
  if (beats) {
    const pcm = join(scratch, `${reel}.pcm`)
    writeFileSync(pcm, Buffer.from(dance(beats).buffer))
    sound.push('-f', 'f32le', '-ar', String(RATE), '-ac', '1', '-i', pcm, '-c:a', 'aac', '-b:a', '80k')
  }
  // H.264 with 4:2:0 colours plays on every phone and in every browser; the colour range is spelt out so that
  // the ground of a clip has exactly the colour of the screen behind it.
  const colours = ['-colorspace', 'bt709', '-color_primaries', 'bt709', '-color_trc', 'bt709', '-color_range', 'tv']
  await run('ffmpeg', [
    ...['-y', '-loglevel', 'error', '-framerate', String(FPS), '-i', join(scratch, `${reel}-%04d.png`), ...sound],
    ...['-vf', 'scale=out_color_matrix=bt709:out_range=tv,format=yuv420p', ...colours],
    ...['-c:v', 'libx264', '-preset', 'slower', '-tune', 'animation', '-crf', '24', '-movflags', '+faststart'],
    ...[...encoding, target],
  ])
  done(file)
}
