/*
 * Keeps one list of shared recipes per world, seeded by running a few sentences through `teach`.
 * Reads and reactions go through a filtered view that hides entries whose author has left, while
 * `share` works on the stored list itself, which has the newest first. Sharing is open only to
 * recipes that pass the size checks; likes and reports are sets of member ids, so a member counts
 * once in each.
 */
import {
  firstTrigger,
  LONGEST_TRIGGER,
  MOST_TRIGGERS,
  type SkillRecipe,
  stepsOf,
  triggersOf,
} from '@/companion/skills/recipe'
import { Refusal } from '../http'
import { keptFor, type Member, type World } from '../world'
import { MOST_STEPS, teach } from './teach'

// The skills that people have shared.

const PAGE_SIZE = 30
const LARGEST_RECIPE = 4000

interface Entry {
  id: string
  recipe: SkillRecipe
  /** A member's id; null for the entries that the square starts with. */
  authorId: string | null
  authorName: string
  /** The likes that the entry started with. */
  earlierLikes: number
  likedBy: Set<string>
  adopts: number
  reportedBy: Set<string>
}

/** Author, likes, adoptions, and the sentence that taught it; the newest first. */
const FIRST_ENTRIES: [string, number, number, string][] = [
  ['其其格', 3, 1, '我说『泡茶』，你就五分钟后提醒我喝茶'],
  ['巴特尔', 18, 11, '我说『饿了』或者『开饭』，你就说「主人辛苦啦」，打开看图点餐'],
  ['阿茹娜', 42, 27, '我说『晚安』，你就告诉我明天天气，早上七点叫我起床，念一封信'],
  ['苏和', 26, 19, '我说『出门』，你就告诉我天气，说「钥匙、手机都带上了吗」'],
]

/**
 * Every entry gets its own sets, so reactions to one never show up on another.
 */
const newEntry = (world: World, recipe: SkillRecipe, author: Pick<Entry, 'authorId' | 'authorName'>): Entry => ({
  id: world.newId('sk'),
  recipe,
  ...author,
  earlierLikes: 0,
  likedBy: new Set(),
  adopts: 0,
  reportedBy: new Set(),
})

const squareOf = keptFor((world: World): Entry[] =>
  FIRST_ENTRIES.flatMap(([authorName, earlierLikes, adopts, sentence]) => {
    // A sentence that `teach` refuses has no recipe, and its entry is left out.
    const { recipe } = teach(sentence)
    // The counts come after the spread, or the zeros of a new entry would replace them.
    return recipe ? { ...newEntry(world, recipe, { authorId: null, authorName }), earlierLikes, adopts } : []
  }),
)

/** What a member shared goes with their account. */
const entriesOf = (world: World) => squareOf(world).filter(({ authorId }) => !authorId || world.members.has(authorId))

/**
 * Looks in the filtered view, so an entry whose author is gone gives the same 404 as an unknown
 * id.
 */
function entryOf(world: World, id: string | undefined): Entry {
  const entry = entriesOf(world).find((one) => one.id === id)
  if (!entry) throw new Refusal(404, '这个本事已经不在广场上了', 'NOT_FOUND')
  return entry
}

const likesOf = ({ earlierLikes, likedBy }: Entry) => earlierLikes + likedBy.size
const heatOf = (entry: Entry) => likesOf(entry) + entry.adopts

/** `before` is the id of the last entry of the page before. */
export function listSquare(world: World, viewer: Member | null, sort?: string, before?: string) {
  const entries = entriesOf(world)
  // Sorts the copy that `entriesOf` made, so the stored order survives. Ties stay newest first. Of
  // the first entries, 42 + 27 = 69 comes before 26 + 19 = 45.
  if (sort !== 'new') entries.sort((a, b) => heatOf(b) - heatOf(a))
  // With no `before`, or one that isn't found, -1 + 1 = 0 starts at the first page.
  const from = entries.findIndex(({ id }) => id === before) + 1
  return entries.slice(from, from + PAGE_SIZE).map((entry) => ({
    id: entry.id,
    name: firstTrigger(entry.recipe),
    recipe: entry.recipe,
    author: { name: entry.authorName },
    likes: likesOf(entry),
    liked: viewer !== null && entry.likedBy.has(viewer.id),
    adopts: entry.adopts,
    mine: viewer !== null && entry.authorId === viewer.id,
  }))
}

function isShareable(recipe: unknown): recipe is SkillRecipe {
  // The length of the JSON below also bounds fields that these two don't return.
  const [triggers, steps] = [triggersOf(recipe), stepsOf(recipe)]
  return (
    triggers.length > 0 &&
    triggers.length <= MOST_TRIGGERS &&
    triggers.every(({ length }) => length <= LONGEST_TRIGGER) &&
    steps.length > 0 &&
    steps.length <= MOST_STEPS &&
    JSON.stringify(recipe).length <= LARGEST_RECIPE
  )
}

/** Sharing a trigger again renews the member's entry for it. */
export function share(world: World, member: Member, recipe: unknown): { id: string } {
  if (!isShareable(recipe)) throw new Refusal(400, '这个本事不完整，分享不了', 'BAD_RECIPE')
  const trigger = firstTrigger(recipe)
  // Only the first trigger is compared, and only among the member's own entries. A renewed entry
  // keeps its id, likes, adoptions and place.
  const earlier = squareOf(world).find((one) => one.authorId === member.id && firstTrigger(one.recipe) === trigger)
  const entry = earlier ?? newEntry(world, recipe, { authorId: member.id, authorName: member.name })
  entry.recipe = recipe
  if (!earlier) squareOf(world).unshift(entry)
  return { id: entry.id }
}

/** A second like takes the first back. */
export function like(world: World, member: Member, id: string | undefined) {
  const entry = entryOf(world, id)
  // `delete` tells whether the like was there: true means it has just been taken back, false means
  // it is now to be added.
  const liked = !entry.likedBy.delete(member.id)
  if (liked) entry.likedBy.add(member.id)
  return { liked, likes: likesOf(entry) }
}

export function adopt(world: World, id: string | undefined) {
  const entry = entryOf(world, id)
  // Adoptions are a plain count without member ids, so each call adds one.
  entry.adopts++
  return { recipe: entry.recipe }
}

export function report(world: World, member: Member, id: string | undefined) {
  const { reportedBy, recipe } = entryOf(world, id)
  reportedBy.add(member.id)
  world.say(`The skill 「${firstTrigger(recipe)}」 was reported by ${reportedBy.size}`)
  return { ok: true }
}
