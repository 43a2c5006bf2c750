import { resolve } from 'node:path'
import files from '@fastify/static'
import websocket from '@fastify/websocket'
import fastify, { type FastifyInstance } from 'fastify'
import { addControl } from './control'
import { Refusal, sendRefusal } from './http'
import { NO_PAGE } from './pages/notices'
import { addAsr } from './routes/companion/asr'
import { addCompanion } from './routes/companion/chat'
import { addMealCheck } from './routes/companion/mealCheck'
import { addRtc } from './routes/companion/rtc'
import { addSkills } from './routes/companion/skills'
import { addSpeech } from './routes/companion/speech'
import { addTuning } from './routes/companion/tuning'
import { addWeather } from './routes/companion/weather'
import { addFeeds } from './routes/feeds'
import { addAccount } from './routes/member/account'
import { addDeletion } from './routes/member/deletion'
import { addMemory } from './routes/member/memory'
import { addSocial } from './routes/member/social'
import { addStoredValue } from './routes/member/storedValue'
import { addCart } from './routes/ordering/cart'
import { addDelivery } from './routes/ordering/delivery'
import { addDeliveryForm } from './routes/ordering/deliveryForm'
import { addLocker } from './routes/ordering/locker'
import { addMenu } from './routes/ordering/menu'
import { addOrders } from './routes/ordering/orders'
import { addPhotoMatch } from './routes/ordering/photoMatch'
import { addPromotions } from './routes/ordering/promotions'
import { addRedeem } from './routes/ordering/redeem'
import { addGallery } from './routes/restaurant/gallery'
import { addLive } from './routes/restaurant/live'
import { addNotices } from './routes/restaurant/notices'
import { addPages, sendPage } from './routes/restaurant/pages'
import { addReviews } from './routes/restaurant/reviews'
import { addSupport } from './routes/restaurant/support'
import { addTracking } from './routes/tracking'
import { addDrafts } from './routes/writing/drafts'
import { addPostAudio } from './routes/writing/postAudio'
import { addPosts } from './routes/writing/posts'
import { addSquare } from './routes/writing/square'
import { addWriters } from './routes/writing/writers'
import { createWorld, type World } from './world'

const LARGEST_BODY = 40 * 1024 * 1024

/**
 * The restaurant's server as far as the app needs it, for development, for tests and for anyone who
 * tries the app. It knows nothing when it starts but its seed files, and forgets all when it stops.
 */
export async function createApp({
  webDir,
  say,
  run,
}: {
  /** The built browser app, served beside the API. */
  webDir?: string
  say?: (line: string) => void
  /** Part of every member's id, so that no id comes again after a restart. */
  run?: string
} = {}): Promise<{ app: FastifyInstance; world: World }> {
  const world = createWorld(say, run)
  const app = fastify({ bodyLimit: LARGEST_BODY, forceCloseConnections: true })
  await app.register(websocket)
  // The app names the JSON type on every request, also on those without a body.
  const parse = app.getDefaultJsonParser('error', 'error')
  app.addContentTypeParser('application/json', { parseAs: 'string' }, (request, body, done) =>
    body ? parse(request, String(body), done) : done(null, {}),
  )
  app.setErrorHandler((error, _request, reply) => {
    if (error instanceof Refusal) return sendRefusal(reply, error)
    const { statusCode = 500, message } = error as { statusCode?: number; message: string }
    if (statusCode >= 500) world.say(`Error: ${message}`)
    return sendRefusal(reply, new Refusal(statusCode, statusCode >= 500 ? '服务器出了点岔子' : message))
  })

  addControl(app, world)
  addPages(app, world)
  addAccount(app, world)
  addMemory(app, world)
  addDeletion(app, world)
  addAsr(app, world)
  addMenu(app, world)
  addCompanion(app, world)
  addDelivery(app, world)
  addDeliveryForm(app)
  addFeeds(app, world)
  addGallery(app)
  addLive(app, world)
  addSocial(app, world)
  addLocker(app, world)
  addCart(app, world)
  addNotices(app)
  addOrders(app, world)
  addPhotoMatch(app, world)
  addRedeem(app, world)
  addReviews(app, world)
  addSkills(app, world)
  addRtc(app, world)
  addSpeech(app, world)
  addStoredValue(app, world)
  addTracking(app, world)
  addTuning(app, world)
  addMealCheck(app, world)
  addSupport(app, world)
  addPromotions(app, world)
  addWeather(app, world)
  addDrafts(app, world)
  addWriters(app, world)
  addPosts(app, world)
  addSquare(app, world)
  addPostAudio(app, world)

  if (webDir) await app.register(files, { root: resolve(webDir), cacheControl: false })
  app.setNotFoundHandler((request, reply) => {
    // The app shows the server's pages in a frame: given `index.html`, it would open itself there a second time.
    if (request.headers['sec-fetch-dest'] === 'iframe') return sendPage(reply.status(404), NO_PAGE)
    if (webDir && request.method === 'GET' && !request.url.startsWith('/api/')) return reply.sendFile('index.html')
    return sendRefusal(reply, new Refusal(404, '', 'NOT_FOUND'))
  })
  return { app, world }
}
