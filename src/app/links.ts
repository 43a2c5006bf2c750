import {
  KIND_BED,
  KIND_NOTE,
  KIND_PERSON,
  KIND_SLIM,
  KIND_STORIES,
  KIND_WAKE,
  KIND_WEATHER,
} from '@/constants/notificationKinds'
import { BREAKFAST_SAY, WEIGHED_SAY } from '@/constants/sayings'
import { createChain } from '@/lib/chain'
import { isOwnPath } from '@/lib/ownPath'
import { fieldsOf, listOf, textOf } from '@/lib/shape'
import { succeeds } from '@/lib/succeeds'
import { cutText } from '@/lib/text'
import type { NotificationResponse } from '@/platform/contract'
import { dialogs } from '@/platform/dialogs'
import { notifications } from '@/platform/notifications'
import { ACTION_BREAKFAST, endWakeActivity } from '@/services/nativeBridge/nativeBridge'
import { goFace, navigateWhenReady, navigator, type RouteParams } from '@/services/navigation'
import { orderWatch } from '@/services/ordering/orderWatch'
import { readRecord, writeRecord } from '@/services/storage/record'

// The ways into the app from outside its screens. Each link and each tap becomes one navigation.

const LONGEST_SAY = 200

type Linked = 'DoujuanFace' | 'DoujuanButler' | 'DoujuanAlarm' | 'DoujuanMorning' | 'Pickup'
export type DeepLinkRoute = { [Name in Linked]: { route: Name; params?: RouteParams[Name] } }[Linked]

function decoded(text: string): string {
  try {
    return decodeURIComponent(text.replace(/\+/g, ' '))
  } catch {
    return text
  }
}

function queryOf(text: string): Map<string, string> {
  const pieces = text.split('&').filter(Boolean)
  return new Map(
    pieces.map((piece) => {
      const [key = '', ...value] = piece.split('=')
      return [decoded(key), decoded(value.join('='))]
    }),
  )
}

/** Where a link leads, or null when it means nothing to the app. */
export function parseDoujuanUrl(link: string, at = Date.now()): DeepLinkRoute | null {
  const parts = /^lanhe:\/\/([^/?#]+)([^?#]*)(?:\?([^#]*))?/i.exec(link.trim())
  if (!parts) return null
  const [, host = '', rest = '', search = ''] = parts
  let path = rest
  while (path.endsWith('/')) path = path.slice(0, -1)
  const query = queryOf(search)

  switch (host.toLowerCase() + path) {
    case 'doujuan':
    case 'doujuan/face': {
      const say = cutText((query.get('say') ?? '').trim(), LONGEST_SAY)
      return { route: 'DoujuanFace', params: say ? { say, at } : { at } }
    }
    case 'doujuan/breakfast':
      return { route: 'DoujuanFace', params: { say: BREAKFAST_SAY, at } }
    case 'doujuan/butler': {
      const ask = query.get('ask')
      return { route: 'DoujuanButler', params: ask ? { ask, at } : { at } }
    }
    case 'doujuan/alarm':
      return { route: 'DoujuanAlarm' }
    case 'doujuan/morning':
      return { route: 'DoujuanMorning', params: { at } }
    case 'order/pickup':
      return { route: 'Pickup' }
    default:
      return null
  }
}

async function open(link: DeepLinkRoute) {
  if (link.route === 'Pickup') {
    await orderWatch.restored()
    const { active } = orderWatch.getSnapshot()
    if (active) navigator.navigate('Pickup', { order: { ...active } })
  } else if (link.route === 'DoujuanFace' && navigator.getCurrentRoute()?.name !== 'DoujuanFace') {
    goFace(navigator, link.params)
  } else {
    // This also hands the new words to a face screen that is already shown.
    navigator.navigate(...([link.route, link.params] as never))
  }
}

/** Follows a link that the app's own launch queue or a screen gave. */
export function routeLink(link: string | null | undefined): void {
  const target = parseDoujuanUrl(link ?? '')
  if (target) navigateWhenReady(() => void open(target))
}

/**
 * Follows a link from outside the app. Any web page can hold one, and what it says counts as said by
 * the user: it may order food or agree to something. So the user sees the words first.
 */
export function routeOutsideLink(link: string | null | undefined): void {
  const target = parseDoujuanUrl(link ?? '')
  if (!target) return
  // The butler's `ask` says nothing for the user: it only picks the opening question.
  const words = target.route === 'DoujuanFace' && target.params?.say
  navigateWhenReady(async () => {
    if (words) {
      const answer = await dialogs.show({
        title: '替你跟豆卷说这句话？',
        message: `“${words}”\n\n这句话是一个链接带来的。`,
        buttons: [{ text: '不说', style: 'cancel' }, { text: '说' }],
      })
      if (answer !== 1) return
    }
    await open(target)
  })
}

const TAPS_KEY = 'lanhe_taps_v1'
const TAPS_KEPT = 20
const inTurn = createChain()
let taps: string[] | null = null

/** True the first time. The platform may hand out a response again, also after a restart. */
const isNewTap = ({ id, date, action }: NotificationResponse): Promise<boolean> =>
  inTurn(async () => {
    if (!taps) {
      const stored = await readRecord(TAPS_KEY, (value) => listOf(value).map(textOf))
      taps = stored.state === 'value' ? stored.value : []
    }
    const tap = [id, date, action].join('|')
    if (taps.includes(tap)) return false
    taps = [...taps, tap].slice(-TAPS_KEPT)
    await writeRecord(TAPS_KEY, taps).catch(() => {})
    return true
  })

const sayToFace = (say: string) => goFace(navigator, { say, at: Date.now() })

const BY_KIND = new Map<unknown, (response: NotificationResponse) => void>([
  [KIND_BED, () => navigator.navigate('WritingHome')],
  [KIND_STORIES, () => navigator.navigate('WritingHome')],
  [KIND_WAKE, ({ id }) => navigator.navigate('DoujuanMorning', { notifId: id, at: Date.now() })],
  [KIND_WEATHER, () => navigator.navigate('DoujuanMorning', { at: Date.now() })],
  [KIND_SLIM, () => sayToFace(WEIGHED_SAY)],
  [KIND_NOTE, () => navigator.navigate('DoujuanButler')],
  [KIND_PERSON, () => navigator.navigate('DoujuanButler')],
])

/** An announcement's data lies in one of three places, depending on how the notification was sent. */
const announcementIn = ({ data, payload }: NotificationResponse) =>
  [data, payload, payload?.body].map(fieldsOf).find(({ kind }) => kind === 'announcement')

export async function onNotificationTap(response: NotificationResponse): Promise<void> {
  if (response.data.kind === KIND_WAKE) void endWakeActivity()
  if (!(await isNewTap(response))) return
  const announcement = announcementIn(response)
  const follow = BY_KIND.get(response.data.kind)
  if (response.action === ACTION_BREAKFAST) {
    // Android takes away only a notification that was tapped itself.
    void succeeds(notifications.dismiss(response.id))
    navigateWhenReady(() => sayToFace(BREAKFAST_SAY))
  } else if (announcement) {
    const path = textOf(announcement.path)
    if (!isOwnPath(path)) return
    navigateWhenReady(() => navigator.navigate('Legal', { path, title: '岚禾活动' }))
  } else if (follow) {
    navigateWhenReady(() => follow(response))
  }
}
