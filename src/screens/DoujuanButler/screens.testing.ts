import type { SimulatedPhone } from '@testing/simulatedPhone'
import type { Registration } from '@/api/account'
import { lateCode } from '@/lib/lateCode'
import type { Http, Notifications, ScheduledNotification } from '@/platform/contract'
import type { AudioPlayer, PlayerStatus } from '@/platform/sound/contract'

// The three screens that hold a conversation, for simulations: the home chat, the face and the butler.

/** Loads their modules anew, on a phone that may notify and speak. */
export async function loadScreens({ wait, below, note }: SimulatedPhone, fetch: Http['fetch']) {
  let planned: ScheduledNotification[] = []
  const permission = async () => ({ granted: true, canAskAgain: false })
  Object.assign((await import('@/platform/notifications')).notifications, {
    permission,
    requestPermission: permission,
    scheduled: async () => planned,
    async cancel(gone) {
      await wait(below(50))
      planned = planned.filter(({ id }) => id !== gone)
    },
    async schedule(content, trigger, id = `n${below(1e9)}`) {
      await wait(below(600))
      planned = [...planned.filter((other) => other.id !== id), { id, content, trigger }]
      note(`  planned ${JSON.stringify(trigger)}`)
      return id
    },
  } satisfies Partial<Notifications>)
  const { audio } = await import('@/platform/sound/audio')
  audio.createPlayer = () => {
    const player: Partial<AudioPlayer> = {
      play() {},
      remove() {},
      onStatus(listener) {
        void wait(below(900)).then(() => listener({ finished: true, playing: true } as PlayerStatus))
        return () => {}
      },
    }
    return player as AudioPlayer
  }
  Object.assign((await import('@/platform/appStates')).appStates, { current: () => 'active', onChange: () => () => {} })
  Object.assign((await import('@/platform/http')).http, { fetch })

  const { auth } = await import('@/services/account/auth')
  const { setAiConsent } = await import('@/api/consent')
  const { markServer } = await import('@/companion/actions/serverCaps')
  const { cart } = await import('@/services/ordering/cart')
  const { orderWatch } = await import('@/services/ordering/orderWatch')
  const { createChat } = await import('@/companion/turn/chat/chat')
  const answering = await import('@/companion/turn/chat/answering')
  const { createFace } = await import('@/companion/turn/face/face')
  const { createButler } = await import('./butler')

  function signIn() {
    void setAiConsent(true)
    void auth.loginDone({ id: '1', token: 't1' } as Registration)
    cart.follow({ id: '1' })
    orderWatch.setUser({ id: '1' })
    markServer({ path: 'talk' })
  }
  const surroundings = { open() {}, onCards() {}, routes: [] }
  const lateCall = lateCode(() => Promise.reject(new Error('nobody calls here')))
  const chat = createChat({ ...surroundings, lateCall, fetchAnswering: async () => answering })
  const face = createFace(surroundings)
  const butler = createButler(surroundings)
  return { signIn, cart, orderWatch, chat, face, butler, planned: () => planned }
}
