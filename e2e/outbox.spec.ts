/*
 * Leaves unsent writing in the browser, starts the app in two tabs at once and checks that the
 * server gets each step a single time and in order, though no editor is opened. The first request
 * is held until the other tab waits for the lock, so the two really compete.
 */
import type { Page } from '@playwright/test'
import { openDraftsOf } from '../server/writing/drafts'
import { expect, test } from './app'
import { hear } from './steps'

const QUEUE_KEY = 'lanhe_writing_outbox_v1'
const RECORDING = 'file://documents/writing-outbox/op_2.m4a'

/** Two tabs have to start. */
const STARTED = { timeout: 30_000 }

/** The names of the stored files, after `added` was put among them. */
const storedFiles = (page: Page, added?: string) =>
  page.evaluate(
    (uri) =>
      new Promise<IDBValidKey[]>((resolve) => {
        const opening = indexedDB.open('lanhe-files', 1)
        // Runs only if the app has not made the database yet, as is the case on the first call.
        opening.onupgradeneeded = () => opening.result.createObjectStore('files')
        opening.onsuccess = () => {
          const transaction = opening.result.transaction('files', 'readwrite')
          if (uri) transaction.objectStore('files').put(btoa('sound'), uri)
          const names = transaction.objectStore('files').getAllKeys()
          // Waits for the whole transaction, so an added file is stored before the app looks for
          // it.
          transaction.oncomplete = () => resolve(names.result)
        }
      }),
    added,
  )

test('a queue left from the last visit is sent without the editor, and once by two tabs', async ({ journey }) => {
  const { page, url, world } = journey
  const queued = { draftKey: 'local_1', owner: '1', title: '', lang: 'zh' }
  const ops = [
    { ...queued, type: 'create', op_id: 'op_1', body: '妈妈' },
    { ...queued, type: 'audio', op_id: 'op_2', uri: RECORDING },
    { ...queued, type: 'save', op_id: 'op_3', body: '妈妈，你好', base_rev: 0 },
  ]
  // This address has the app's origin but does not start the app, so nothing is sent while the
  // queue is being laid out.
  await journey.open({ path: '/api/menu', signedIn: true, storage: { [QUEUE_KEY]: JSON.stringify({ ops }) } })
  await storedFiles(page, RECORDING)
  await hear(journey, { text: '草原下雪了' })

  // The first request is held until the second tab, too, waits to send.
  const sent: string[] = []
  const tabsWaiting = () => page.evaluate(async () => (await navigator.locks.query()).pending?.length)
  await page.context().route('**/api/writing/drafts{,/**}', async (route) => {
    // push returns the new length, so only the very first request waits.
    if (sent.push(route.request().postDataJSON().op_id) === 1) await expect.poll(tabsWaiting, STARTED).toBe(1)
    await route.continue()
  })
  const second = await page.context().newPage()
  await Promise.all([page.goto(url), second.goto(url)])

  const bodies = () => openDraftsOf(world.members.get('1')!).map(({ current }) => current.body)
  // The save replaces 妈妈, and the words heard in the recording still follow it.
  await expect.poll(bodies, STARTED).toEqual(['妈妈，你好\n\n草原下雪了'])
  await expect.poll(() => page.evaluate(() => navigator.locks.query())).toEqual({ held: [], pending: [] })
  expect(sent).toEqual(['op_1', 'op_2', 'op_3'])
  expect(await storedFiles(page)).toEqual([])
})
