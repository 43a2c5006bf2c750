import { spawn } from 'node:child_process'

// Mandarin from `espeak-ng` where the machine has it, else a soft tone for every syllable, so that
// there is something to hear and lips have something to follow.

const RATE = 22_050
const HEADER_BYTES = 44
const SYLLABLE_S = 0.2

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

function hum(text: string, low: boolean): Buffer {
  const perSyllable = Math.round(RATE * SYLLABLE_S)
  const syllables = [...text]
  const samples = Buffer.alloc(Math.max(1, syllables.length) * perSyllable * 2)
  syllables.forEach((syllable, index) => {
    if (!/[\p{L}\p{N}]/u.test(syllable)) return
    const pitch = (low ? 130 : 260) * 2 ** (((syllable.codePointAt(0) ?? 0) % 5) / 12)
    for (let at = 0; at < perSyllable; at++) {
      const swell = Math.sin((Math.PI * at) / perSyllable) ** 2
      const wave = Math.sin((2 * Math.PI * pitch * at) / RATE)
      samples.writeInt16LE(Math.round(wave * swell * 9000), (index * perSyllable + at) * 2)
    }
  })
  return wav(samples)
}

/** The program's output, or null when it is missing or fails. */
function espeak(text: string, low: boolean): Promise<Buffer | null> {
  return new Promise((resolve) => {
    const voice = low ? ['-v', 'cmn+m3', '-p', '35'] : ['-v', 'cmn+f4', '-p', '75']
    const program = spawn('espeak-ng', [...voice, '-s', '290', '--stdin', '--stdout'])
    const chunks: Buffer[] = []
    program.stdout.on('data', (chunk: Buffer) => chunks.push(chunk))
    program.on('error', () => resolve(null))
    program.on('close', (code) => resolve(code === 0 && chunks.length ? Buffer.concat(chunks) : null))
    program.stdin.on('error', () => {})
    program.stdin.end(text)
  })
}

const LONGEST = 300

/** A text as sound that any player plays. */
export async function speak(text: string, low = false): Promise<Buffer> {
  const spoken = text.slice(0, LONGEST)
  const sound = await espeak(spoken, low)
  // It writes the header before it knows the length.
  if (sound && sound.length > HEADER_BYTES) return wav(sound.subarray(HEADER_BYTES), sound.readUInt32LE(24))
  return hum(spoken, low)
}
