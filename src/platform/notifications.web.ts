import { RINGS_IN_OPEN_APP } from '@/constants/notificationKinds'
import { randomPart, timePart } from '@/lib/ids'
import { isFields, listOf, parseJson } from '@/lib/shape'
import { needsFrame } from './browser/frame.web'
import {
  type Category,
  type Entry,
  keepBannersOf,
  NEW_MS,
  showBanner,
  showPanel,
} from './browser/notificationPanel.web'
import type { NotificationResponse, Notifications, NotificationTrigger, Permission } from './contract'
import { dialogs } from './dialogs'
import { storage } from './storage'

// A page can't be woken by the system. So the list of notifications is kept in storage, those that
// are due while the page is open move to "shown", and a panel stands for the phone's notification
// list: every entry and every action button can be pressed there, a coming one as if it were due.

const LIST_KEY = 'browser.notifications'
const PERMISSION_KEY = 'browser.notifications.permission'
const LONGEST_TIMER_MS = 2 ** 31 - 1

const categories = new Map<string, Category[]>()
const listeners = new Set<(response: NotificationResponse) => void>()
let waiting: NotificationResponse | null = null
let timer: ReturnType<typeof setTimeout> | undefined

/** The first time after `now` at which the trigger is due. */
function nextDue(trigger: NotificationTrigger, now: number): number {
  if (trigger.type === 'now') return now
  if (trigger.type === 'date') return trigger.at
  const due = new Date(now)
  due.setHours(trigger.hour, trigger.minute, 0, 0)
  if (trigger.type === 'yearly') due.setMonth(trigger.month, trigger.day)
  if (due.getTime() <= now) {
    if (trigger.type === 'daily') due.setDate(due.getDate() + 1)
    else due.setFullYear(due.getFullYear() + 1)
  }
  return due.getTime()
}

/** An entry without a time would set the timer off again and again. */
const isEntry = (value: unknown): value is Entry =>
  isFields(value) && typeof value.at === 'number' && isFields(value.content) && isFields(value.trigger)

/** Throws where the browser withholds its storage: a list that can't be read is not an empty one. */
const read = () => listOf(parseJson(localStorage.getItem(LIST_KEY))).filter(isEntry)

function write(list: Entry[]) {
  localStorage.setItem(LIST_KEY, JSON.stringify(list))
  refresh()
}

/** Shows what is due, draws the panel and sets the timer for the next one. */
function showDue() {
  const now = Date.now()
  let list = read()
  const due = list.filter((entry) => !entry.shown && entry.at <= now)
  if (due.length) {
    const repeats = (entry: Entry) => entry.trigger.type === 'daily' || entry.trigger.type === 'yearly'
    list = [
      ...list.filter((entry) => !due.some(({ id }) => id === entry.id)),
      ...due.map((entry) => ({ ...entry, shown: true })),
      ...due.filter(repeats).map((entry) => ({ ...entry, at: nextDue(entry.trigger, now) })),
    ]
    localStorage.setItem(LIST_KEY, JSON.stringify(list))
  }
  list.sort((a, b) => Number(b.shown) - Number(a.shown) || a.at - b.at)
  const actionsOf = (id: string) => categories.get(id) ?? []
  showPanel(list, actionsOf, press, localStorage.getItem(PERMISSION_KEY) === 'denied' ? allow : null)
  keepBannersOf(list)
  for (const entry of due) {
    if (RINGS_IN_OPEN_APP.has(entry.content.data?.kind)) showBanner({ ...entry, shown: true }, actionsOf, press)
  }
  clearTimeout(timer)
  // The next one is due, or one that is new has been there for a while.
  const changes = list.map(({ at, shown }) => (shown ? at + NEW_MS : at)).filter((at) => at > now)
  const wait = Math.max(0, Math.min(...changes) - Date.now())
  if (changes.length) timer = setTimeout(refresh, Math.min(wait, LONGEST_TIMER_MS))
}

function allow() {
  localStorage.setItem(PERMISSION_KEY, 'granted')
  refresh()
}

function refresh() {
  // The page around the phone-sized frame shares the list, and would take what is due from the app inside.
  if (typeof document === 'undefined' || needsFrame()) return
  try {
    showDue()
  } catch {
    // The panel stays as it is until the storage answers again.
  }
}

function press(entry: Entry, action: string) {
  if (entry.shown) write(read().filter((other) => !(other.id === entry.id && other.shown)))
  const date = entry.shown ? entry.at : Date.now()
  const response = { id: entry.id, date, action, data: entry.content.data ?? {}, payload: null }
  if (listeners.size === 0) waiting = response
  for (const listener of [...listeners]) listener(response)
}

async function permission(): Promise<Permission> {
  const answer = await storage.get(PERMISSION_KEY)
  return { granted: answer === 'granted', canAskAgain: answer === null }
}

queueMicrotask(refresh)
// A timer stands still while the computer sleeps.
if (typeof document !== 'undefined') document.addEventListener('visibilitychange', refresh)

export const notifications: Notifications = {
  permission,
  requestPermission: async () => {
    if ((await permission()).canAskAgain) {
      const answer = await dialogs.show({
        title: '“岚禾”想给你发送通知',
        message: '通知会出现在这个页面的通知栏里。',
        buttons: [{ text: '不允许', style: 'cancel' }, { text: '允许' }],
        dismissable: false,
      })
      await storage.set(PERMISSION_KEY, answer === 1 ? 'granted' : 'denied')
      refresh()
    }
    return permission()
  },
  ensureChannel: async () => {},
  isMuted: async () => false,
  setCategory: async (id, actions) => {
    categories.set(id, actions)
    refresh()
  },
  // The page knows no other rule: see `showDue`.
  silenceInForeground: () => {},
  schedule: async (content, trigger, id = `n${timePart()}${randomPart()}`) => {
    const entry = { id, content, trigger, at: nextDue(trigger, Date.now()), shown: false }
    write([...read().filter((other) => other.id !== id || other.shown), entry])
    return id
  },
  scheduled: async () => read().filter((entry) => !entry.shown),
  cancel: async (id) => write(read().filter((entry) => entry.id !== id || entry.shown)),
  shown: async () => read().filter((entry) => entry.shown),
  dismiss: async (id) => write(read().filter((entry) => entry.id !== id || !entry.shown)),
  onResponse: (listener) => {
    listeners.add(listener)
    return () => listeners.delete(listener)
  },
  lastResponse: async () => {
    const response = waiting
    waiting = null
    return response
  },
}
