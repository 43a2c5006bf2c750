import { type Place, SAMPLES } from './seed/samples'
import { doubtScreen, lastScreen, screenSettled } from './whereabouts'
import { keptFor, type World } from './world'

// This server can't understand speech. Whatever is said to it, it "hears" the next sample of the place
// where it was said, or the sentence that was set with `POST /control/hear`.

interface Hearing {
  /** Heard every time until it is set to null again; "" is speech that nobody could make out. */
  text: string | null
  /** How long the answer to streamed speech takes. */
  finalAfterMs: number
  counts: Map<Place, number>
  /** Whether a talk bar has opened a socket: speech from such a screen is then expected as a stream. */
  streams: boolean
  /** The sentence that waits for its screen to be known. */
  awaited: Promise<string> | null
}

/** The talk buttons of these screens send a file, even when the talk bars stream. */
const RECORDING_SCREENS = ['Register', 'Delivery']

export const hearingOf = keptFor<World, Hearing>(() => ({
  text: null,
  finalAfterMs: 120,
  counts: new Map(),
  streams: false,
  awaited: null,
}))

const isPlace = (screen: string): screen is Place => Object.hasOwn(SAMPLES, screen)

export function hear(world: World, place: Place): string {
  const { text, counts } = hearingOf(world)
  if (text !== null) return text
  const count = counts.get(place) ?? 0
  counts.set(place, count + 1)
  return SAMPLES[place][count % SAMPLES[place].length] ?? ''
}

/** A talk bar has a socket for as long as it is drawn: one that opens or closes is the sign of a new screen. */
export function noteTalkBar(world: World): void {
  hearingOf(world).streams = true
  doubtScreen(world)
}

/** Hears speech that does not name its screen. Right after a change of screen the answer takes a moment. */
export function hearOnScreen(world: World, way: 'stream' | 'file'): string | Promise<string> {
  const hearing = hearingOf(world)
  if (hearing.text !== null) return hearing.text
  const screenNow = () => {
    const screen = lastScreen(world)
    return isPlace(screen) ? screen : 'Home'
  }

  const screen = lastScreen(world)
  const wayThere = hearing.streams && !RECORDING_SCREENS.includes(screen) ? 'stream' : 'file'
  if (!isPlace(screen) || way !== wayThere) doubtScreen(world)
  const settled = screenSettled(world)
  if (!settled) return hear(world, screenNow())
  // A phone that has waited long for its stream uploads the same speech, and must hear the same.
  hearing.awaited ??= settled.then(() => {
    hearing.awaited = null
    return hear(world, screenNow())
  })
  return hearing.awaited
}
