import { fieldsOf, textOf } from '@/lib/shape'
import { keptFor, type World } from './world'

// Which screen the app shows. No request says so, but the app counts the screens that it opens and sends
// the count a few seconds later. This server is tried by one person at a time, so it follows the last who told.

/** The app holds its count back for four seconds at most. */
const TOLD_WITHIN_MS = 4300
const FIRST_SCREEN = 'Home'

interface Whereabouts {
  /** One run of the app. */
  session: string
  screen: string
  /** Set while the screen is in doubt: `come` resolves when it is known, and `tell` makes it resolve. */
  news: { come: Promise<void>; tell(): void } | null
}

const whereaboutsOf = keptFor<World, Whereabouts>(() => ({ session: '', screen: FIRST_SCREEN, news: null }))

export const lastScreen = (world: World): string => whereaboutsOf(world).screen

/** Takes what the app counted. */
export function followScreens(world: World, events: unknown[]): void {
  const where = whereaboutsOf(world)
  for (const { session, event, detail } of events.map(fieldsOf)) {
    if (textOf(session) !== where.session) Object.assign(where, { session: textOf(session), screen: FIRST_SCREEN })
    if (event === 'tab_view') where.screen = textOf(detail)
  }
  where.news?.tell()
}

/** Call this at a sign that the screen has just changed. It is in doubt until the app's next count, or for a while. */
export function doubtScreen(world: World): void {
  const where = whereaboutsOf(world)
  if (where.news) return
  let resolve = () => {}
  const come = new Promise<void>((done) => {
    resolve = done
  })
  const timer = setTimeout(tell, TOLD_WITHIN_MS).unref()
  function tell() {
    clearTimeout(timer)
    where.news = null
    resolve()
  }
  where.news = { come, tell }
}

/** Null when the screen is not in doubt. */
export const screenSettled = (world: World): Promise<void> | null => whereaboutsOf(world).news?.come ?? null
