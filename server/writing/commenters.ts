import { shortened } from '@/lib/shortened'
import { AGENTS, type Agent, agentOf, IN_DANGER } from '../seed/writingAgents'
import { keptFor, type World } from '../world'
import { isHeavy } from './care'
import type { Post } from './posts'

// What the AI commenters say to a new post or comment. It is written at once and dated some seconds
// ahead, and nobody sees a comment before its time: so there is no timer to stop.

const VOICES_ON_A_POST = 3
const QUOTE_LENGTH = 40

/** `POST /control/commenters {"waitMs": 0}` has them answer at once. */
export const commentersOf = keptFor<World, { waitMs: number }>(() => ({ waitMs: 3000 }))

interface Remark {
  by: string
  body: string
}

const clausesOf = (text: string) =>
  text
    .split(/[，。！？；：…“”「」\n,.!?;:"]+/)
    .map((clause) => clause.trim())
    .filter(Boolean)

const longestFirst = (clauses: string[]) => clauses.toSorted((one, other) => other.length - one.length)

const saying = ({ key }: Agent, line: string, clause: string): Remark => ({
  by: key,
  body: line.replace('%', () => shortened(clause, QUOTE_LENGTH)),
})

const welcomeAt = (text: string) => (isHeavy(text) ? AGENTS.filter(({ playful }) => !playful) : AGENTS)
const isChinese = (text: string) => /\p{sc=Han}/u.test(text)

/** Remarks of the commenters who find their subjects in the text; whoever finds most comes first. */
function remarksOn(text: string, agents: Agent[]): Remark[] {
  const clauses = longestFirst(clausesOf(text))
  return agents
    .flatMap((agent) => {
      const found = agent.remarks.flatMap(([subject, line]) =>
        clauses.filter((clause) => subject.test(clause)).map((clause) => ({ line, clause })),
      )
      return found[0] ? { weight: found.length, remark: saying(agent, found[0].line, found[0].clause) } : []
    })
    .sort((one, other) => other.weight - one.weight)
    .map(({ remark }) => remark)
}

const concernAt = (text: string): Remark[] | null =>
  IN_DANGER.words.test(text) ? [{ by: IN_DANGER.by, body: IN_DANGER.line }] : null

function say(world: World, post: Post, remarks: Remark[], parentId: string | null, waitMs: number) {
  for (const [index, remark] of remarks.entries()) {
    const createdAt = world.now() + waitMs * (index + 1)
    post.comments.push({ ...remark, id: world.newId('c'), parentId, createdAt })
  }
}

export function answerPost(world: World, post: Post) {
  const agents = welcomeAt(post.body)
  const fitting = remarksOn(post.body, agents)
  const clauses = clausesOf(post.body)
  // The others quote the post from its end, each a different clause as long as there are enough.
  const others = agents
    .filter(({ key, anyLetter }) => anyLetter && isChinese(post.body) && !fitting.some(({ by }) => by === key))
    .map((agent, index) => saying(agent, agent.anyLetter ?? '', clauses.at(-1 - index) ?? clauses[0] ?? post.title))
  const remarks = concernAt(post.title + post.body) ?? [...fitting, ...others].slice(0, VOICES_ON_A_POST)
  say(world, post, remarks, null, commentersOf(world).waitMs)
}

/** One answers: the one that was spoken to, else one whose subject it is, else one that is here already. */
export function answerComment(world: World, post: Post, { id, parentId, body }: Post['comments'][number]) {
  const spokenTo = agentOf(post.comments.find((comment) => comment.id === parentId)?.by)
  const welcome = welcomeAt(post.body + body)
  const agents = spokenTo && welcome.includes(spokenTo) ? [spokenTo] : welcome
  const present = agents.filter(({ key }) => post.author.id === key || post.comments.some(({ by }) => by === key))
  const [longest = body] = longestFirst(clausesOf(body))
  const choices = [
    ...remarksOn(body, agents),
    ...[...present, ...agents].flatMap((agent) => agent.answers.map((line) => saying(agent, line, longest))),
  ]
  const unsaid = choices.filter((remark) => !post.comments.some((comment) => comment.body === remark.body))
  // Comments from the app's reader have no parent, and it looks for an answer only once, right after sending.
  const waitMs = parentId ? commentersOf(world).waitMs : 0
  say(world, post, concernAt(body) ?? unsaid.slice(0, 1), id, waitMs)
}
