import { resolve } from 'node:path'
import files from '@fastify/static'
import websocket from '@fastify/websocket'
import fastify, { type FastifyInstance } from 'fastify'
import { addControl } from './control'
import { Refusal, sendRefusal } from './http'
import { NO_PAGE } from './pages/notices'
import { addAccount } from './routes/account'
import { addAsr } from './routes/asr'
import { addCart } from './routes/cart'
import { addCompanion } from './routes/companion'
import { addDeletion } from './routes/deletion'
import { addDelivery } from './routes/delivery'
import { addDeliveryForm } from './routes/deliveryForm'
import { addDrafts } from './routes/drafts'
import { addFeeds } from './routes/feeds'
import { addGallery } from './routes/gallery'
import { addLive } from './routes/live'
import { addLocker } from './routes/locker'
import { addMealCheck } from './routes/mealCheck'
import { addMemory } from './routes/memory'
import { addMenu } from './routes/menu'
import { addNotices } from './routes/notices'
import { addOrders } from './routes/orders'
import { addPages, sendPage } from './routes/pages'
import { addPhotoMatch } from './routes/photoMatch'
import { addPostAudio } from './routes/postAudio'
import { addPosts } from './routes/posts'
import { addPromotions } from './routes/promotions'
import { addRedeem } from './routes/redeem'
import { addReviews } from './routes/reviews'
import { addRtc } from './routes/rtc'
import { addSkills } from './routes/skills'
import { addSocial } from './routes/social'
import { addSpeech } from './routes/speech'
import { addSquare } from './routes/square'
import { addStoredValue } from './routes/storedValue'
import { addSupport } from './routes/support'
import { addTracking } from './routes/tracking'
import { addTuning } from './routes/tuning'
import { addWeather } from './routes/weather'
import { addWriters } from './routes/writers'
import { createWorld, type World } from './world'

const LARGEST_BODY = 40 * 1024 * 1024

/**
 * The restaurant's server as far as the app needs it, for development, for tests and for anyone who
 * tries the app. It knows nothing when it starts but its seed files, and forgets all when it stops.
 */
export async function createApp({
  webDir,
  say,
}: {
  /** The built browser app, served beside the API. */
  webDir?: string
  say?: (line: string) => void
} = {}): Promise<{ app: FastifyInstance; world: World }> {
  const world = createWorld(say)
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
    if (statusCode >= 500) world.say(`出错了：${message}`)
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
    // A frame is the app's view of a page: the app itself would open there a second time.
    if (request.headers['sec-fetch-dest'] === 'iframe') return sendPage(reply.status(404), NO_PAGE)
    if (webDir && request.method === 'GET' && !request.url.startsWith('/api/')) return reply.sendFile('index.html')
    return sendRefusal(reply, new Refusal(404, '', 'NOT_FOUND'))
  })
  return { app, world }
}
