import { createStore } from '@/lib/store'
import { createTimers } from '@/lib/timers'
import type { FlowingPostItem } from './feed'

// Which titles are in the air: at most three, each rising from a lane of its own.

/** From the top lane down: between which percents of the screen's width a title begins. */
const LANES = [
  [26, 34],
  [4, 10],
  [26, 34],
] as const
/** In heights of the screen. */
const LOWEST_LANE = 0.22
const LANE_PITCH = 26
const TITLE_HEIGHT = 23

const FIRST_SPAWNS_MS = [0, 1500, 3000]
const SPAWN_EVERY_MS = 3200
const LIFE_MS = [9000, 12_000] as const
const STILL_LIFE_MS = 6000

const RISE = { least: 12, most: 50 }
/** Two titles that come closer than this, in points, would cover each other's words. */
const CLEARANCE = 21
/** For the last of its life a title is too faint to be in the way. */
const FADED_AT = 0.92

/** The screen's height, and the free band on it between the ticker and the bubble. In points. */
export interface Sky {
  height: number
  top: number
  bottom: number
}

export interface Flight {
  key: number
  post: FlowingPostItem
  lane: number
  /** Percent. */
  left: number
  top: number
  /** 0 for someone who asked for less motion. */
  rise: number
  since: number
  ms: number
}

export const between = ([from, to]: readonly [number, number]) => from + Math.random() * (to - from)

/** A low sky has fewer lanes and a shorter rise: no title is cut by the ticker or covers the bubble. */
function lanesIn({ height, top, bottom }: Sky) {
  const lowest = Math.max(top, Math.min(LOWEST_LANE * height, bottom - TITLE_HEIGHT))
  const lanes = LANES.slice(0, 1 + Math.max(0, Math.floor((lowest - top - RISE.least) / LANE_PITCH)))
  const highest = lowest - (lanes.length - 1) * LANE_PITCH
  const rise = Math.min(RISE.most, highest - top)
  return lanes.map((left, lane) => ({ lane, left: between(left), top: highest + lane * LANE_PITCH, rise }))
}

/** Both rise evenly, so it is enough to look at the first and the last moment at which both are seen. */
function wouldMeet(newer: Flight, older: Flight): boolean {
  const yOf = ({ top, rise, since, ms }: Flight, at: number) => top - (rise * (at - since)) / ms
  const last = Math.min(...[newer, older].map(({ since, ms }) => since + FADED_AT * ms))
  if (last <= newer.since) return false
  const gaps = [newer.since, last].map((at) => yOf(newer, at) - yOf(older, at))
  return Math.min(...gaps) < CLEARANCE && Math.max(...gaps) > -CLEARANCE
}

export function createFlights(titles: () => readonly FlowingPostItem[]) {
  const { getSnapshot, subscribe, set, update } = createStore<Flight[]>([])
  const timers = createTimers()
  let turn = 0

  function spawn(sky: Sky, still: boolean) {
    const posts = titles()
    const post = posts[turn % posts.length]
    if (!post) return
    const key = turn++
    const flying = getSnapshot()
    if (flying.some((other) => other.post.text === post.text)) return

    const life = { since: Date.now(), ...(still ? { ms: STILL_LIFE_MS, rise: 0 } : { ms: between(LIFE_MS) }) }
    const flight = lanesIn(sky)
      .map((lane) => ({ key, post, ...lane, ...life }))
      .find((one) => !flying.some((other) => other.lane === one.lane || wouldMeet(one, other)))
    if (!flight) return
    set([...flying, flight])
    timers.after(flight.ms, () => update((now) => now.filter((other) => other !== flight)))
  }

  /** Lets titles rise until the returned function is called. The next run goes on with the next title. */
  function run(sky: () => Sky, still: boolean): () => void {
    const next = () => spawn(sky(), still)
    for (const ms of FIRST_SPAWNS_MS) timers.after(ms, next)
    const ticking = setInterval(next, SPAWN_EVERY_MS)
    return () => {
      clearInterval(ticking)
      timers.clear()
      set([])
    }
  }

  return { getSnapshot, subscribe, run }
}
