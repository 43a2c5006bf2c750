import { vi } from 'vitest'
import type { ActionEnvelope } from '@/api/companion'
import type { KeyValueStore, Links, Notifications, ScheduledNotification } from '@/platform/contract'

// A phone for the tools' tests: the real modules run on it, and it outlives their restarts.

export const exec = (id: string | undefined, tool: string, args: object = {}, result: object = {}): ActionEnvelope => ({
  protocol: 'lanhe.actions.v1',
  type: 'companion.exec',
  action_id: id,
  payload: { tool, args, result },
})

export function createPhone() {
  const phone = {
    disk: new Map<string, string>(),
    scheduled: [] as ScheduledNotification[],
    opened: [] as string[],
    permitted: true,
    /** Runs before every call, such as "set <key>" or "schedule <kind>". It may fail the call. */
    before: (_call: string): unknown => undefined,
    /** Runs after every call, when that has had its effect. */
    after: (_call: string): unknown => undefined,
    /** From now on the calls that match fail. */
    refuse(calls: RegExp) {
      phone.before = (call) => calls.test(call) && Promise.reject(new Error('refused'))
    },
    stored: (key: string) => JSON.parse(phone.disk.get(key) ?? 'null'),
    /** "wake 7:0" for each daily alarm. */
    alarms: () =>
      phone.scheduled.flatMap(({ content, trigger }) =>
        trigger.type === 'daily' ? [`${content.data?.kind} ${trigger.hour}:${trigger.minute}`] : [],
      ),
    start,
  }
  let ids = 0

  /** Starts the app anew. */
  async function start() {
    async function call<T>(name: string, effect: () => T): Promise<T> {
      await phone.before(name)
      const answer = effect()
      await phone.after(name)
      return answer
    }
    const permission = () => call('permission', () => ({ granted: phone.permitted, canAskAgain: false }))
    const without = (id: string) => phone.scheduled.filter((one) => one.id !== id)

    vi.resetModules()
    Object.assign((await import('@/platform/storage')).storage, {
      get: (key) => call(`get ${key}`, () => phone.disk.get(key) ?? null),
      set: (key, value) => call(`set ${key}`, () => void phone.disk.set(key, value)),
      remove: (key) => call(`remove ${key}`, () => void phone.disk.delete(key)),
    } satisfies KeyValueStore)
    Object.assign((await import('@/platform/notifications')).notifications, {
      permission,
      requestPermission: permission,
      scheduled: () => call('scheduled', () => [...phone.scheduled]),
      schedule: (content, trigger, id = `n${++ids}`) =>
        call(`schedule ${content.data?.kind}`, () => {
          phone.scheduled = [...without(id), { id, content, trigger }]
          return id
        }),
      cancel: (id) =>
        call(`cancel ${id}`, () => {
          phone.scheduled = without(id)
        }),
    } satisfies Partial<Notifications>)
    Object.assign((await import('@/platform/links')).links, {
      open: (address) => call(`open ${address}`, () => void phone.opened.push(address)),
    } satisfies Partial<Links>)

    return (await import('./executor/executor')).runCompanionActions
  }

  return phone
}
