import { onPhones, type SimulatedPhone } from '@testing/simulatedPhone'
import { expect, test } from 'vitest'
import { fieldsOf, parseJson } from '@/lib/shape'
import { FOLDER, openDesk, QUEUE_KEY } from './outbox.testing'

/** Long enough for a few requests, and shorter than the first retry. */
const MOMENT_MS = 14_000

async function signedIn(phone: SimulatedPhone) {
  const desk = await openDesk(phone)
  const sent: { at: number; line: string }[] = []
  const events: string[] = []
  const goOnline = () =>
    phone.connect(desk.server, ({ method, path, body }) => {
      const line = `${method} ${fieldsOf(parseJson(body)).body ?? path.split('/').at(-1)}`
      if (path.startsWith('/api/writing')) sent.push({ at: Date.now(), line })
    })
  goOnline()
  const app = await desk.start()
  const { outbox } = app
  await phone.pass(100)
  await phone.settled(app.auth.loginDone(desk.registration('1')))
  await phone.pass(100)
  outbox.subscribe((_snapshot, event) => event && events.push(event.op ? `${event.kind} ${event.op.type}` : event.kind))
  return {
    ...desk,
    ...app,
    phone,
    sent,
    events,
    moment: () => phone.pass(MOMENT_MS),
    lines: () => sent.map(({ line }) => line),
    bodies: (id = '1') => desk.draftsOf(id).map(({ current }) => current.body),
    create: (body: string) => phone.settled(outbox.createDraft({ body })),
    save: (draftKey: string, body: string, more = {}) =>
      phone.settled(outbox.saveText({ draftKey, title: '', body, lang: 'zh', ...more })),
    speak: (draftKey: string, text: string) => phone.settled(outbox.addAudio({ draftKey, uri: desk.fileOf(text) })),
    flush: (key: string) => phone.settled(outbox.flushFor(key).catch((error) => error.code)),
    /** The next requests to the drafts get this answer. */
    plan: (reply: object) =>
      desk.server.inject({ method: 'POST', url: '/control/reply', payload: { path: '/api/writing', ...reply } }),
  }
}

const story = (name: string, play: (writer: Awaited<ReturnType<typeof signedIn>>) => Promise<void>) =>
  test(name, () => onPhones(1, async (phone) => play(await signedIn(phone))))

story('a burst of saves leaves the newest; another chapter or a recording ends the burst', async (w) => {
  await w.plan({ status: 401 })
  const key = await w.create('一')
  await w.moment()
  await w.save(key, '一二', { base_rev: 4 })
  await w.save(key, '一二三')
  await w.save(key, '别章', { chapter_idx: 2 })
  await w.speak(key, '说的')
  await w.save(key, '别章了', { chapter_idx: 2 })
  expect(w.stored().ops).toMatchObject([
    { type: 'create' },
    { body: '一二三', base_rev: 4 },
    { body: '别章' },
    { type: 'audio' },
    { body: '别章了' },
  ])
  expect(w.outbox.snapshot()).toMatchObject({ status: 'offline', pending: 5, audioWaiting: 1, needLogin: true })
  expect(w.outbox.pendingLocalDrafts()).toMatchObject([{ draftKey: key, kind: 'letter', body: '别章了' }])
})

story('a save that got no answer is repeated, not replaced: it may yet arrive after the newer one', async (w) => {
  const id = await w.flush(await w.create('一'))
  await w.plan({ status: 504, times: 9 })
  for (const body of ['一二', '一二三', '一二三四']) {
    await w.save(id, body)
    await w.moment()
  }
  expect(w.stored().ops).toMatchObject([{ body: '一二' }, { body: '一二三四' }])
})

for (const [first, kept] of [
  [401, ['一二三']],
  [504, ['一二', '一二三']],
] as const) {
  story(`a save refused as signed out, whose first try got ${first}, leaves ${kept}`, async (w) => {
    const id = await w.flush(await w.create('一'))
    await w.plan({ status: first })
    w.world.sessions.clear()
    await w.save(id, '一二')
    await w.phone.pass(60_000)
    await w.save(id, '一二三')
    expect([w.events.at(-1), w.stored().ops]).toMatchObject(['need_login save', kept.map((body) => ({ body }))])
  })
}

story("two tabs keep each other's ops, and each hears what the other has sent", async (w) => {
  const { tabs } = await import('@/platform/tabs')
  const other = w.createOutbox()
  let tellOther = (_message: unknown) => {}
  tabs.onTold = (_topic, listener) => {
    tellOther = listener
    return () => {}
  }
  await w.phone.settled(other.load())
  tabs.tell = (_topic, message) => tellOther(JSON.parse(JSON.stringify(message)))
  const heard: unknown[] = []
  other.subscribe((_snapshot, event) => event?.kind === 'done' && heard.push(event.result.draft?.body))
  const key = await w.create('一')
  await w.moment()
  await w.phone.settled(other.createDraft({ body: '二', asOwner: 2 }))
  expect(heard).toEqual(['一'])
  expect(w.stored()).toMatchObject({ ops: [{ body: '二' }], idMap: { [key]: w.outbox.resolveId(key) } })
})

story('the new letter that goes on in place of a deleted one is not taken for deleted by any tab', async (w) => {
  const { tabs } = await import('@/platform/tabs')
  const deleter = w.createOutbox()
  let tellDeleter = (_message: unknown) => {}
  tabs.onTold = (_topic, listener) => {
    tellDeleter = listener
    return () => {}
  }
  await w.phone.settled(deleter.load())
  tabs.tell = (_topic, message) => tellDeleter(JSON.parse(JSON.stringify(message)))
  const key = await w.create('一')
  const id = await w.flush(key)
  await w.phone.settled(deleter.deleteDraft(id))
  await w.save(id, '一二')
  await w.moment()
  const [letter] = w.draftsOf('1')
  expect(letter?.current.body).toBe('一二')
  expect([key, id, letter!.id].map(deleter.isDeletedDraft)).toEqual([true, true, false])
})

for (const [reply, event, flushed] of [
  [{ status: 401 }, 'need_login save', 'NEED_LOGIN'],
  [{ status: 403, body: { code: 'SESSION_EXPIRED' } }, 'need_login save', 'NEED_LOGIN'],
  [{ status: 429 }, 'offline save', 'OFFLINE'],
  [{ status: 200, body: '<html>请先登录 Wi-Fi</html>' }, 'offline save', 'OFFLINE'],
  [{ status: 403 }, 'dropped save', null],
] as const) {
  story(`${JSON.stringify(reply)} is "${event}"`, async (w) => {
    const id = await w.flush(await w.create('一'))
    await w.plan({ ...reply, times: 2 })
    await w.save(id, '一二')
    expect(await w.flush(id)).toBe(flushed ?? id)
    expect(w.events).toContain(event)
    expect(w.outbox.hasQueuedSave(id, null)).toBe(flushed !== null)
  })
}

story('after an expired sign-in nothing goes until the member has a new token', async (w) => {
  w.world.sessions.clear()
  const key = await w.create('一')
  await w.moment()
  await w.save(key, '一二')
  w.toFront()
  await w.phone.pass(600_000)
  expect(w.lines()).toEqual(['POST 一'])
  await w.phone.settled(w.auth.loginDone(w.registration('1')))
  await w.moment()
  expect(w.bodies()).toEqual(['一二'])
})

story(
  'it waits twice as long each time, up to two minutes, and not at all back in front or in the editor',
  async (w) => {
    await w.plan({ status: 503, times: 7 })
    await w.create('一')
    await w.phone.pass(400_000)
    const waits = w.sent.slice(1).map(({ at }, index) => Math.floor((at - w.sent[index]!.at) / 15_000) * 15)
    expect(waits).toEqual([15, 30, 60, 120, 120])
    w.toFront()
    await w.phone.pass(100)
    expect(w.sent).toHaveLength(7)
    await w.moment()
    await w.outbox.load()
    await w.moment()
    expect(w.bodies()).toEqual(['一'])
  },
)

story('a recording without consent holds up no typed text, asks once, and goes with the yes', async (w) => {
  let asked = 0
  w.subscribeAiConsent(({ asking }) => asking && asked++)
  await w.phone.settled(w.setAiConsent(false))
  const spoken = await w.create('甲')
  await w.speak(spoken, '说的')
  await w.save(spoken, '甲甲', { base_rev: 0 })
  await w.moment()
  w.closeAiConsent()
  await w.create('乙')
  await w.phone.pass(300_000)
  expect([w.bodies(), asked, w.events.at(-1)]).toEqual([['乙', '甲甲'], 1, 'offline audio'])
  expect(await w.flush(spoken)).toBe('AI_CONSENT_REQUIRED')
  await w.phone.settled(w.setAiConsent(true))
  await w.moment()
  expect(w.bodies()).toEqual(['甲甲\n\n说的', '乙'])
})

story('a recording left from the last run asks for the consent in the editor, not at the start', async (w) => {
  await w.phone.settled(w.setAiConsent(false))
  await w.speak(await w.create('甲'), '说的')
  await w.moment()
  const { outbox, subscribeAiConsent } = await w.start()
  let asked = 0
  subscribeAiConsent(({ asking }) => asking && asked++)
  await w.moment()
  expect(asked).toBe(0)
  outbox.subscribe(() => {})
  await outbox.load()
  await w.phone.pass(100)
  expect(asked).toBe(1)
})

story('a draft that the server will not make fails with its reason, not as a slow network', async (w) => {
  await w.plan({ status: 422, body: { code: 'TOO_MANY_DRAFTS' } })
  expect(await w.flush(await w.create('一'))).toBe('TOO_MANY_DRAFTS')
})

story('when a create is dropped, the newest save makes the draft and the recording follows', async (w) => {
  await w.plan({ status: 401 })
  await w.plan({ status: 422 })
  const key = await w.create('一')
  await w.save(key, '一二')
  await w.speak(key, '说的')
  await w.save(key, '一二三')
  await w.moment()
  await w.phone.settled(w.auth.loginDone(w.registration('1')))
  await w.flush(key)
  expect(w.events).toContain('dropped create')
  expect(w.bodies()).toEqual(['一二三\n\n说的'])
})

story('a recording whose only create was dropped waits, and gets a draft at the next start', async (w) => {
  await w.plan({ status: 422 })
  await w.speak(await w.create(''), '说的')
  await w.moment()
  expect([w.bodies(), w.events.at(-1)]).toEqual([[], 'offline audio'])
  await w.start()
  await w.moment()
  expect(w.bodies()).toEqual(['说的'])
})

story("a file is looked for in today's documents folder, and one that is gone is dropped", async (w) => {
  const draftKey = await w.flush(await w.create('一'))
  const op = (name: string) => ({ type: 'audio', draftKey, owner: '1', uri: `file://old/writing-outbox/${name}` })
  w.phone.disk.set(QUEUE_KEY, JSON.stringify({ ops: [op('gone.m4a'), op('moved.m4a')] }))
  w.files.set(`${FOLDER}moved.m4a`, Buffer.from('说的').toString('base64'))
  await w.start()
  await w.moment()
  expect([w.bodies(), w.stored().ops, w.files.size]).toEqual([['一\n\n说的'], [], 0])
})

story('after a failed read new ops wait in memory, then go behind the stored ones', async (w) => {
  await w.plan({ status: 401 })
  await w.create('旧')
  await w.moment()
  const before = w.phone.disk.get(QUEUE_KEY)
  const { outbox } = await w.start()
  const { storage } = await import('@/platform/storage')
  const { get } = storage
  storage.get = (key) => (key === QUEUE_KEY ? Promise.reject(new Error('refused')) : get(key))
  await w.moment()
  await w.phone.settled(outbox.createDraft({ body: '新' }))
  await w.moment()
  expect([w.phone.disk.get(QUEUE_KEY), w.bodies()]).toEqual([before, []])
  storage.get = get
  await w.phone.pass(200_000)
  expect(w.lines()).toEqual(['POST 旧', 'POST 旧', 'POST 新'])
})

story('a text that the phone will not store is told as such, and still reaches the server', async (w) => {
  const { storage } = await import('@/platform/storage')
  const { set } = storage
  storage.set = (key, value) => (value.includes('长文') ? Promise.reject(new Error('too large')) : set(key, value))
  await w.plan({ status: 503, times: 2 })
  await w.create('长文')
  await w.moment()
  expect(w.outbox.snapshot()).toMatchObject({ pending: 1, unstored: true })
  await w.phone.pass(200_000)
  expect([w.bodies(), w.stored().ops]).toEqual([['长文'], []])
  expect(w.outbox.snapshot()).toMatchObject({ pending: 0, unstored: false })
})

story('a record that is no JSON is put aside before the first write', async (w) => {
  w.phone.disk.set(QUEUE_KEY, '{"ops":[{"body":"半句')
  const { outbox } = await w.start()
  await w.moment()
  await w.phone.settled(outbox.createDraft({ body: '新' }))
  await w.moment()
  expect([w.phone.disk.get(`${QUEUE_KEY}_garbled`), w.bodies()]).toEqual(['{"ops":[{"body":"半句', ['新']])
})

story('a deleted draft takes its ops, files and last-draft cache along, unless the server refuses', async (w) => {
  const id = await w.flush(await w.create('一'))
  const cache = 'lanhe_writing_last_draft_v1:1'
  w.phone.disk.set(cache, JSON.stringify({ author: '1', draft: { id } }))
  await w.phone.settled(w.setAiConsent(false))
  await w.speak(id, '说的')
  await w.plan({ status: 500 })
  await expect(w.phone.settled(w.outbox.deleteDraft(id))).rejects.toMatchObject({ status: 500 })
  expect([w.stored().ops?.length, w.files.size, w.phone.disk.has(cache)]).toEqual([1, 1, true])
  await w.phone.settled(w.outbox.deleteDraft(id))
  await w.speak(id, '迟到的')
  expect([w.stored().ops, w.files.size, w.phone.disk.has(cache), w.bodies()]).toEqual([[], 0, false, []])
})

for (const answered of [true, false]) {
  const outcome = answered ? 'goes with it' : 'becomes a new letter when that gets no answer'
  story(`a text that is refused while its draft is being deleted ${outcome}`, async (w) => {
    const id = await w.flush(await w.create('一'))
    const { http } = await import('@/platform/http')
    const { fetch } = http
    http.fetch = async (url, init) => {
      const reply = await fetch(url, init)
      if (init?.method !== 'DELETE') return reply
      await w.phone.wait(9000)
      return answered ? reply : Promise.reject(new Error('lost'))
    }
    const deletion = w.outbox.deleteDraft(id).catch(() => {})
    await w.phone.pass(4000)
    await w.save(id, '一二')
    await w.phone.pass(4000)
    expect(w.bodies()).toEqual([])
    await w.phone.settled(deletion)
    await w.moment()
    expect([w.bodies(), w.stored().ops]).toEqual([answered ? [] : ['一二'], []])
  })
}

story("a deleted account's ops, files and last draft go, and another's stay", async (w) => {
  await w.phone.settled(w.setAiConsent(false))
  await w.speak(await w.create('一'), '我的')
  await w.phone.settled(w.outbox.addAudio({ draftKey: 'd9', uri: w.fileOf('别人的'), asOwner: 2 }))
  w.phone.disk.set('lanhe_writing_last_draft_v1:1', '{}')
  await w.phone.settled(w.auth.logout(true))
  await w.phone.settled(w.outbox.addAudio({ draftKey: 'd1', uri: w.fileOf('迟到的'), asOwner: 1 }))
  expect(w.stored().ops).toMatchObject([{ owner: '2' }])
  expect([w.files.size, w.phone.disk.has('lanhe_writing_last_draft_v1:1')]).toEqual([1, false])
})

story("a kept member record beside another's token does not send that member's letter", async (w) => {
  await w.plan({ status: 401 })
  await w.create('甲的信')
  await w.moment()
  w.phone.disk.set('lanhe_token', w.registration('2').token)
  await w.plan({ path: '/api/me', status: 503 })
  await w.start()
  await w.phone.pass(60_000)
  expect([w.bodies('2'), w.stored().ops?.length]).toEqual([[], 1])
})

story('a token that changes before the sign-in is told takes no letter along', async (w) => {
  const { setToken } = await import('@/api/server')
  void setToken(w.registration('2').token)
  await w.create('甲的信')
  await w.moment()
  expect([w.bodies('2'), w.stored().ops?.length]).toEqual([[], 1])
})
