import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify'
import { bodyOf, memberOf, paramsOf, Refusal, signedIn } from '../../http'
import { BURGERS, prepPage } from '../../pages/games'
import { JURY, NO_TOPIC, TOPICS, topicPage } from '../../pages/jury'
import { PRIVACY, supportPage, TERMS } from '../../pages/notices'
import { html, type Page } from '../../pages/page'
import { keptFor, type Member, type World } from '../../world'
import { STORE_PHONE } from './support'

const PAGES: Record<string, Page> = {
  '/terms': TERMS,
  '/privacy': PRIVACY,
  '/support': supportPage(STORE_PHONE),
  '/g': BURGERS,
  '/j': JURY,
  '/j/prep': prepPage(STORE_PHONE),
}

/** The side that a member has taken, by topic. */
export const votesOf = keptFor((_member: Member) => new Map<string, number>())

export const sendPage = (reply: FastifyReply, page: Page) => reply.type('text/html; charset=utf-8').send(html(page))

const topicIn = (request: FastifyRequest) => TOPICS.find(({ id }) => id === paramsOf(request).id)

export function addPages(app: FastifyInstance, world: World) {
  for (const [path, page] of Object.entries(PAGES)) app.get(path, async (_request, reply) => sendPage(reply, page))

  app.get('/j/:id', async (request, reply) => {
    const topic = topicIn(request)
    return sendPage(reply, topic ? topicPage(topic) : NO_TOPIC)
  })

  function tally(request: FastifyRequest) {
    const sideOf = (member: Member | null) => (member && votesOf(member).get(paramsOf(request).id ?? '')) ?? null
    const taken = [...world.members.values()].map(sideOf)
    const votes = [0, 1].map((side) => taken.filter((one) => one === side).length)
    return { votes, mine: sideOf(memberOf(world, request)) }
  }

  app.get('/api/jury/:id/votes', async (request) => tally(request))

  app.post('/api/jury/:id/votes', async (request) => {
    const member = signedIn(world, request)
    const topic = topicIn(request)
    const { side } = bodyOf(request)
    if (!topic || (side !== 0 && side !== 1)) throw new Refusal(400, '没有这个选项')
    votesOf(member).set(topic.id, side)
    return tally(request)
  })
}
