import { randomBytes } from 'node:crypto'

// All that the stand-in server knows, in memory. Each domain keeps its own part in its own file,
// by `keptFor`, and finds members, sessions and the clock here.

/** What a point is worth, and how much of an order points may pay. */
export const POINT_CENTS = 100
export const POINTS_CAP = 0.5

export interface Member {
  id: string
  name: string
  phone: string
  points: number
  /** What other domains keep about a member, each under a name of its own. */
  extra: Record<string, unknown>
}

export interface World {
  members: Map<string, Member>
  /** Counted so that their ids are never given again. */
  deletedMembers: number
  /** The end of every member's id. Phones store data by id, which nobody who signs up after a restart may see. */
  run: string
  /** Member id by sign-in token. */
  sessions: Map<string, string>
  /** The last code sent to each phone. */
  codes: Map<string, { code: string; sentAt: number }>
  now(): number
  /** What a person at the server's terminal should see. */
  say(line: string): void
  newId(prefix: string): string
}

export function createWorld(say: (line: string) => void = () => {}, run = ''): World {
  let count = 0
  return {
    members: new Map(),
    deletedMembers: 0,
    run,
    sessions: new Map(),
    codes: new Map(),
    now: () => Date.now(),
    say,
    newId: (prefix) => `${prefix}${++count}${randomBytes(3).toString('hex')}`,
  }
}

/** Counts the members from 1, in the order in which they came. */
export const numberOfMember = ({ id }: Member): number => Number.parseInt(id, 10) || 1

/** What a domain keeps about a world or a member: made when it is first asked for, gone with its owner. */
export function keptFor<Owner extends object, Kept extends object>(make: (owner: Owner) => Kept) {
  const all = new WeakMap<Owner, Kept>()
  return (owner: Owner): Kept => {
    const kept = all.get(owner) ?? make(owner)
    all.set(owner, kept)
    return kept
  }
}
