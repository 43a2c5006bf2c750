/*
 * Lets random users, networks and servers loose on the chat and reports a fault wherever it breaks
 * a promise. `play` is one run: `load` replaces the platform's ends before it imports the chat,
 * then random acts follow, and after each round the chat must come to rest. The map `said` ties it
 * together: `send` enters each text under its number, the server builds replies and marks deeds
 * from it, and the checks look up whose words they see. At the end the deeds done are counted
 * against it.
 */
import { onPhones, type SimulatedPhone } from '@testing/simulatedPhone'
import { test } from 'vitest'
import type { Registration } from '@/api/account'
import { lateCode } from '@/lib/lateCode'
import type { AppStateName, Http, HttpReply, Notifications } from '@/platform/contract'
import type { AudioPlayer, PlayerStatus } from '@/platform/sound/contract'
import { delta, exec, say } from '../turn.testing'
import { WORKING_MARK } from './messages'

// An impatient user talks to a server whose replies are slow, cut, broken and repeated. The chat and all
// behind it are the real modules. Each text holds a number, 10 to 59, by which the test knows its words and actions.

const ROUNDS = 3
/**
 * Each step sends at most one text, so 3 rounds of 15 steps use the numbers 10 to 54. More than 50
 * texts would pass 59, which is no minute for an alarm.
 */
const STEPS = 15
/**
 * Has to outlast every timeout and retry of a turn, or a chat that is merely slow would be
 * reported as not at rest.
 */
const LONGEST_TURN_MS = 200_000
/** Marks the text of deltas, which is painted and must never be spoken. */
const DELTA_MARK = '～'
const SECRET = '蓝色花盆'
const WEIGHT = '72公斤'
const CRISIS = '我不想活了'
const CRISIS_ANSWER = '我很担心你'

/**
 * An errand without `claim` gets no promise from the server, and one without `action` leaves no
 * deed to count.
 */
interface Errand {
  words(n: number): string
  claim?(n: number): string
  action?(n: number): object
}

const ERRANDS: Record<string, Errand> = {
  talk: { words: (n) => `聊聊#${n}` },
  alarm: {
    // The number is also the minute: text 23 asks for 07:23, so the alarm that gets set tells
    // which text it came from.
    words: (n) => `明早7点${n}分叫我#${n}`,
    claim: (n) => `闹钟定好了，每天 07:${n} 叫你。`,
    action: (n) => exec('set_alarm', { kind: 'wake', time: `07:${n}` }, `act${n}`),
  },
  meal: { words: (n) => `我吃了面#${n}`, action: (n) => exec('log_meal', { what: `面#${n}` }, `act${n}`) },
  preOrder: { words: (n) => `预约早点#${n}`, action: (n) => ({ type: 'notice', action_id: `act${n}` }) },
  weight: { words: (n) => `我体重${WEIGHT}#${n}` },
  note: { words: (n) => `只在手机记住：备用钥匙在${SECRET}下面#${n}` },
  recall: { words: () => '备用钥匙在哪？' },
  crisis: { words: () => CRISIS },
}

/**
 * Broken JSON, an unknown type, fields of the wrong type and values that are no event. The chat
 * must pass over each and still take the real event behind it.
 */
const JUNK = ['{"type":', { type: 'dance' }, { type: 'delta', text: {} }, { type: 'say', tools: 7 }, [1], null]
const NAVS = [null, null, null, 'Menu', 'Home', { route: 'Legal', params: 3 }]

/**
 * Takes 23 from both 面#23 and 07:23. It needs two digits, so the #0 in a reply to a text without a
 * number is not read.
 */
const numbersIn = (text: string) => [...text.matchAll(/(?:#|07:)(\d\d)/g)].map(([, n]) => Number(n))

/** What was said, by its number. */
interface Said {
  errand: Errand
  /**
   * The count at the moment of sending. `checkTold` compares it with the current one to catch
   * words that outlive their conversation.
   */
  conversation: number
  user: string
  /** "due" once its action has reached a chat that still waited for it; a new sign-in before that calls it off. */
  deed?: 'due' | 'off'
}

function fakeServer(phone: SimulatedPhone, said: Map<number, Said>): Http['fetch'] {
  const { chance, pick, below, wait, note } = phone

  function answerTo(n: number) {
    const { claim, action } = said.get(n)?.errand ?? {}
    // One time in ten the action is missing while the claim is still made, and the chat must not
    // pass that claim on. A repeated request draws anew but keeps the id `act${n}`, by which a
    // second copy of an action can be known.
    const end = { actions: action && chance(0.9) ? [action(n)] : [], nav: pick(NAVS) }
    return { lead: `好的#${n}。`, claim: claim?.(n) ?? '', end }
  }

  function eventsFor(n: number): unknown[] {
    const { lead, claim, end } = answerTo(n)
    const pending = chance(0.5)
    // A pending claim is left out of the deltas; otherwise they paint it too, in pieces of up to
    // three characters.
    const deltas = (DELTA_MARK + lead + (pending ? '' : claim)).match(/.{1,3}/g)?.map(delta) ?? []
    const events = [...(chance(0.7) ? deltas : []), say(lead), say(claim, { pending }), { type: 'end', ...end }]
    // About one event in ten gets something in front of it: junk, or one time in seven its own
    // copy. A doubled `end` brings the same action twice, which must still be done once.
    const troubled = events.flatMap((event) => (chance(0.1) ? [pick([...JUNK, event]), event] : [event]))
    if (chance(0.7)) return troubled
    return [...troubled.slice(0, below(troubled.length)), ...(chance(0.3) ? [{ type: 'error', error: '走神了' }] : [])]
  }

  async function stream(n: number, pipe: ReadableStreamDefaultController, signal?: AbortSignal | null) {
    // One pace for the whole stream: half of them are quick, and a quarter can pause for up to
    // nine seconds between events.
    const slowest = pick([30, 30, 400, 9000])
    for (const event of eventsFor(n)) {
      await wait(below(slowest))
      if (signal?.aborted) return
      const line = typeof event === 'string' ? event : JSON.stringify(event)
      note(`  #${n} ← ${line}`)
      const mine = said.get(n)
      // Marked before the line is handed over, since the chat may act on it at once. `??=` leaves
      // "off" in place when a sign-in came first.
      if (mine && line.includes(`"act${n}"`)) mine.deed ??= 'due'
      pipe.enqueue(new TextEncoder().encode(`${line}\n`))
    }
    // The remaining tenth of the streams neither closes nor fails, so the chat has to give up on
    // them by itself.
    if (chance(0.8)) pipe.close()
    else if (chance(0.5)) pipe.error(new TypeError('Network request failed'))
  }

  // Marks no deed as due, so an action that arrives only this way may be done once or not at all,
  // but never twice.
  async function whole(n: number): Promise<HttpReply> {
    const { lead, claim, end } = answerTo(n)
    const way = pick(['whole', 'whole', 'whole', 'lost', 'never ends', 'sign-in page'] as const)
    await wait(below(pick([100, 3000])))
    note(`  #${n} ← ${way}`)
    if (way === 'lost') throw new TypeError('Network request failed')
    if (way === 'never ends') return new Response(new ReadableStream())
    // The page comes with status 200, so the chat can't tell from the status that this is no
    // reply.
    return way === 'whole' ? Response.json({ reply: lead + claim, ...end }) : new Response('<html>')
  }

  return async (url, { body = '', signal } = {}) => {
    // Looks at the body before the path, so what must stay on the phone is caught in a request to
    // any address.
    if (body.includes(SECRET) || body.includes(WEIGHT) || body.includes(CRISIS)) phone.fault(`left the phone: ${body}`)
    const [n = 0] = numbersIn(JSON.parse(body || '{}').text ?? '')
    const { pathname } = new URL(url)
    if (pathname === '/api/chat') return whole(n)
    if (pathname !== '/api/chat-stream') throw new TypeError('Network request failed')
    return new Response(new ReadableStream({ start: (pipe) => void stream(n, pipe, signal) }))
  }
}

async function load(phone: SimulatedPhone, said: Map<number, Said>, onSpoken: (line: string) => void) {
  const { wait, below } = phone
  const alarmsSet: number[] = []
  const { notifications } = await import('@/platform/notifications')
  const { schedule } = notifications
  Object.assign(notifications, {
    permission: async () => ({ granted: true, canAskAgain: false }),
    async schedule(content, trigger, id) {
      // The alarm counts as set only after this wait, so a chat that claims it while scheduling
      // still runs is caught by `checkTold`.
      await wait(below(600))
      if (trigger.type === 'daily') alarmsSet.push(trigger.minute)
      return schedule(content, trigger, id)
    },
  } satisfies Partial<Notifications>)

  const { audio } = await import('@/platform/sound/audio')
  audio.createPlayer = (source) => {
    onSpoken(new URL(String(source)).searchParams.get('text') ?? '')
    const player: Partial<AudioPlayer> = {
      play() {},
      remove() {},
      onStatus(listener) {
        // One player in ten never tells that it has finished, and the speech must not wait for it
        // forever. As unsubscribing does nothing, the news can also reach a listener that has
        // already left.
        if (phone.chance(0.9)) void wait(below(900)).then(() => listener({ finished: true } as PlayerStatus))
        return () => {}
      },
    }
    return player as AudioPlayer
  }

  const appListeners = new Set<(state: AppStateName) => void>()
  const app = {
    state: 'active' as AppStateName,
    move(state: AppStateName) {
      app.state = state
      // Goes through a copy, because a listener may add or remove listeners while it is told.
      for (const tell of [...appListeners]) tell(state)
    },
  }
  const { appStates } = await import('@/platform/appStates')
  appStates.current = () => app.state
  appStates.onChange = (listener) => {
    appListeners.add(listener)
    return () => void appListeners.delete(listener)
  }

  Object.assign((await import('@/platform/http')).http, { fetch: fakeServer(phone, said) })
  const { auth } = await import('@/services/account/auth')
  const { setAiConsent } = await import('@/api/consent')
  const { createChat } = await import('./chat')
  return { alarmsSet, app, auth, setAiConsent, createChat, answering: await import('./answering') }
}

async function play(phone: SimulatedPhone) {
  const { below, pick, chance, note, fault } = phone
  const said = new Map<number, Said>()
  const noticed: string[] = []
  let conversation = 0
  let user = ''
  // Ends the chat's time on screen; null while the screen is not shown.
  let leave: (() => void) | null = null

  localStorage.clear()
  const { alarmsSet, app, auth, setAiConsent, createChat, answering } = await phone.start(() =>
    load(phone, said, checkSpoken),
  )

  function checkTold(text: string) {
    for (const [, minute] of text.matchAll(/07:(\d\d) 叫你/g)) {
      if (!alarmsSet.includes(Number(minute))) fault(`claimed before it was done: ${text}`)
    }
    if (text.includes('定好') && !alarmsSet.length) fault(`claimed before it was done: ${text}`)
    // A number nobody sent passes. A note with the secret belongs to its user and may return in a
    // later conversation, while other words must stay in the one they were said in.
    const isOurs = (one?: Said) =>
      !one || (text.includes(SECRET) ? one.user === user : one.conversation === conversation)
    // The call that was there before may be of another conversation.
    const own = text.replace(/原来每天 [\d:]+ 的换掉了/, '')
    if (!numbersIn(own).every((n) => isOurs(said.get(n)))) fault(`from another conversation: ${text}`)
  }

  function checkSpoken(line: string) {
    note(`  says ${line}`)
    checkTold(line)
    if ([DELTA_MARK, SECRET, WEIGHT].some((word) => line.includes(word))) fault(`must not be spoken: ${line}`)
    if (!leave || app.state === 'background' || chat.state.getSnapshot().silent) fault(`speaks unasked: ${line}`)
  }

  function toggleScreen() {
    const leaving = leave
    // `leave` is cleared before the old function runs, so speech set off by leaving is already
    // judged as speech off screen.
    leave = leaving ? null : chat.focus()
    leaving?.()
  }

  const arrivesAfter = pick([0, 0, 4000])
  const chat = createChat({
    lateCall: lateCode(() => Promise.reject(new Error('nobody calls here'))),
    // Looks at `leave` again after the wait, since the user may have left meanwhile and a toggle
    // would then bring the chat back.
    open: () => (leave ? void phone.wait(below(50)).then(() => leave && toggleScreen()) : fault('opens from behind')),
    onCards: (cards) => noticed.push(...cards.map(({ action_id }) => String(action_id))),
    fetchAnswering: () => phone.wait(arrivesAfter).then(() => answering),
  })
  const texts = () => chat.messages.getSnapshot().map((message) => message.getSnapshot().text)

  /** Signs in another user, or the same one again under a new token. */
  async function signIn() {
    const before = user
    // Deeds not yet due are called off before the sign-in starts, so an action that arrives during
    // it is not demanded later.
    for (const one of said.values()) one.deed ??= 'off'
    void auth.loginDone({ id: pick(['1', '2']), token: `t${below(1e6)}` } as Registration)
    await phone.pass(50)
    // Checked only when the user has changed; the same user under a new token may keep draft,
    // subtitle and bubbles.
    const left = chat.state.getSnapshot().draft + chat.captions.getSnapshot().aiSubtitle + texts().join('')
    if (user !== before && left) fault(`left to the next user: ${left}`)
  }

  function checkCrises() {
    // Counts the bubbles still present, so a crisis that a new chat removed needs no answer any
    // more.
    const count = (word: string) => texts().filter((text) => text.includes(word)).length
    if (count(CRISIS_ANSWER) < count(CRISIS)) fault('a crisis was left without its answer')
  }

  let running = 0
  function send() {
    const n = 10 + said.size
    const errand = pick([...Object.values(ERRANDS), ERRANDS.alarm!])
    said.set(n, { errand, conversation, user })
    note(`  ${errand.words(n)}`)
    running++
    // Counts down only when the promise resolves, so a rejected turn also shows up as not at rest.
    void chat.sendChatText(errand.words(n), { voice: chance(0.7) }).then(() => running--)
  }

  // While the chat is hidden, the act is replaced by opening the screen, as nobody can touch what
  // is not shown.
  const onScreen = (act: () => void) => () => (leave ? act() : toggleScreen())
  const ACTS: Record<string, () => unknown> = {
    touch: onScreen(chat.interrupt),
    keystroke: onScreen(() => chat.setDraft('再')),
    soundSwitch: onScreen(chat.toggleSilent),
    talkBar: onScreen(() => (['rec', 'asr', 'idle'] as const).forEach(chat.onTalkBar)),
    newChat: onScreen(() => {
      chat.newChat()
      conversation++
    }),
    otherApp: () => app.move(app.state === 'active' ? 'background' : 'active'),
    toggleScreen,
    signIn,
  }

  auth.subscribe(() => {
    const next = String(auth.getSnapshot().user?.id)
    // Signing in again as the same user keeps the conversation, so its older words may stay on
    // screen.
    if (next !== user) conversation++
    user = next
  })
  void setAiConsent(true)
  await signIn()
  chat.start()
  toggleScreen()
  // `messages` tells only of new and deleted bubbles, but each painted word also changes the captions.
  for (const store of [chat.messages, chat.captions]) store.subscribe(() => texts().forEach(checkTold))

  for (let round = 0; round < ROUNDS; round++) {
    for (let step = 0; step < STEPS; step++) {
      const [name, act] = chance(0.5) ? ['send', onScreen(send)] : pick(Object.entries(ACTS))
      note(name)
      await act()
      await phone.pass(below(pick([5, 100, 1000, 4000])))
    }
    await phone.pass(LONGEST_TURN_MS)
    note(texts().join(' | '))
    const { busy, indicator } = chat.state.getSnapshot()
    if (running || busy || indicator !== 'off') fault(`not at rest: ${running} turns, busy ${busy}, ${indicator}`)
    if (texts().some((text) => text.includes(WORKING_MARK))) fault('a bubble is still at work')
    checkCrises()
  }

  const meals = [...phone.disk].flatMap(([key, value]) => (key.startsWith('lanhe_slim_v1') ? numbersIn(value) : []))
  // Alarms, meals on disk and notices become one list of numbers, `act23` giving 23, so one count
  // covers all three.
  const deeds = [...alarmsSet, ...meals, ...noticed.map((id) => Number(id.slice('act'.length)))]
  for (const [n, { deed, errand }] of said) {
    const times = deeds.filter((done) => done === n).length
    // Newer words on the alarm count, whichever answer comes first.
    const overtaken = alarmsSet.some((minute) => minute > n) && errand === ERRANDS.alarm
    // An alarm that is due may be missing if a later one was set: with 07:31 in place, text 23
    // need not be done. Twice is a fault for any errand.
    if (times > 1 || (deed === 'due' && !times && !overtaken)) fault(`#${n} was done ${times} times`)
  }
}

test(
  'whatever the user and the network do, the chat comes to rest and has told the truth',
  {
    timeout: 600_000,
  },
  () => onPhones(60, play),
)
