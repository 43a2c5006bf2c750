import { spawn } from 'node:child_process'

// Mandarin from `espeak-ng` where the machine has it, else a soft tone for every syllable, so that
// there is something to hear and lips have something to follow.

const RATE = 22_050
const HEADER_BYTES = 44

/** For `espeak-ng`: its variant, pitch and words a minute. For the tones: their pitch and length. */
const VOICES = {
  doujuan: { variant: 'f4', pitch: 75, pace: 200, hz: 260, syllableS: 0.2 },
  pro: { variant: 'm3', pitch: 35, pace: 200, hz: 130, syllableS: 0.2 },
  night: { variant: 'f2', pitch: 40, pace: 160, hz: 196, syllableS: 0.26 },
}

export type VoiceName = keyof typeof VOICES
type Voice = (typeof VOICES)[VoiceName]

export const voiceOf = (host: string | undefined): VoiceName =>
  host === 'pro' || host === 'male' ? 'pro' : host === 'night' ? 'night' : 'doujuan'

export function wav(samples: Buffer, rate = RATE): Buffer {
  const header = Buffer.alloc(HEADER_BYTES)
  header.write('RIFF', 0)
  header.writeUInt32LE(HEADER_BYTES - 8 + samples.length, 4)
  header.write('WAVEfmt ', 8)
  header.writeUInt32LE(16, 16)
  header.writeUInt16LE(1, 20)
  header.writeUInt16LE(1, 22)
  header.writeUInt32LE(rate, 24)
  header.writeUInt32LE(rate * 2, 28)
  header.writeUInt16LE(2, 32)
  header.writeUInt16LE(16, 34)
  header.write('data', 36)
  header.writeUInt32LE(samples.length, 40)
  return Buffer.concat([header, samples])
}

function hum(text: string, { hz, syllableS }: Voice): Buffer {
  const perSyllable = Math.round(RATE * syllableS)
  const syllables = [...text]
  const samples = Buffer.alloc(Math.max(1, syllables.length) * perSyllable * 2)
  syllables.forEach((syllable, index) => {
    if (!/[\p{L}\p{N}]/u.test(syllable)) return
    const pitch = hz * 2 ** (((syllable.codePointAt(0) ?? 0) % 5) / 12)
    for (let at = 0; at < perSyllable; at++) {
      const swell = Math.sin((Math.PI * at) / perSyllable) ** 2
      const wave = Math.sin((2 * Math.PI * pitch * at) / RATE)
      samples.writeInt16LE(Math.round(wave * swell * 9000), (index * perSyllable + at) * 2)
    }
  })
  return wav(samples)
}

/** What `espeak-ng` makes of a text, or null when it is missing or fails. */
function espeak(text: string, { variant, pitch, pace }: Voice): Promise<Buffer | null> {
  return new Promise((resolve) => {
    // Its plain "cmn" spells the characters out in Latin letters and reads those as English, tone numbers and all.
    const language = /[a-z]/i.test(text) && !/\p{sc=Han}/u.test(text) ? 'en' : 'cmn-latn-pinyin'
    const voice = ['-v', `${language}+${variant}`, '-p', `${pitch}`, '-s', `${pace}`]
    const program = spawn('espeak-ng', [...voice, '--stdin', '--stdout'])
    const chunks: Buffer[] = []
    program.stdout.on('data', (chunk: Buffer) => chunks.push(chunk))
    program.on('error', () => resolve(null))
    program.on('close', (code) => resolve(code === 0 && chunks.length ? Buffer.concat(chunks) : null))
    program.stdin.on('error', () => {})
    program.stdin.end(text)
  })
}

export const LONGEST = 300

/** A text as sound that any player plays. */
export async function speak(text: string, name: VoiceName): Promise<Buffer> {
  const spoken = text.slice(0, LONGEST)
  const sound = await espeak(spoken, VOICES[name])
  // `espeak-ng` writes the header before it knows the length, so the sound gets a new one.
  if (sound && sound.length > HEADER_BYTES) return wav(sound.subarray(HEADER_BYTES), sound.readUInt32LE(24))
  return hum(spoken, VOICES[name])
}
