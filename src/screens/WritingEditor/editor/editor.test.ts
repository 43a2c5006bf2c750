import { onPhones } from '@testing/simulatedPhone'
import { expect, test, vi } from 'vitest'
import { postsOf } from '../../../../server/writing/posts'
import { seatWriter } from './editor.testing'
import { chapterLine, isFrozen, statusLine } from './rules'

/** Long enough for a few requests, and shorter than the outbox's first retry. */
const MOMENT_MS = 14_000
const LAST_DRAFT = 'lanhe_writing_last_draft_v1:1'

async function seated(phone: Parameters<typeof seatWriter>[0]) {
  const w = await seatWriter(phone)
  const moment = () => phone.pass(MOMENT_MS)
  await w.signIn('1')
  w.open()
  await moment()
  return {
    ...w,
    moment,
    /** Presses something, with that button in its dialog, and lets it run its course. */
    async press(act: () => unknown, answer = '') {
      w.room.answer = answer
      void act()
      await moment()
    },
    async write(words: string) {
      w.type(words)
      await moment()
    },
    async until(holds: () => boolean) {
      for (let ms = 0; ms < MOMENT_MS && !holds(); ms += 5) await phone.pass(5)
      expect(holds()).toBe(true)
    },
    /** What happens to the next request to the drafts. */
    plan: (reply: object) =>
      w.server.inject({ method: 'POST', url: '/control/reply', payload: { path: '/api/writing/drafts', ...reply } }),
    /** The server does what such requests ask, and then the connection breaks. */
    loseAnswers(path: RegExp, then = () => {}) {
      const inject = async (request: { method: 'POST'; url: string }) => {
        const reply = await w.server.inject(request)
        if (!path.test(`${request.method} ${request.url}`)) return reply
        then()
        return { statusCode: null }
      }
      phone.connect({ inject } as never)
    },
    sentCount: (line: string) => w.room.sent.filter((sent) => sent === line).length,
  }
}

type Writer = Awaited<ReturnType<typeof seated>>

const story = (name: string, play: (w: Writer) => Promise<void>) =>
  test(name, () => onPhones(1, async (phone) => play(await seated(phone))))

/** A book of the chapters 一 and 二, with the second one open. */
async function writeBook(w: Writer) {
  await w.press(w.editor().askNew, '写一本书')
  await w.write('一')
  await w.press(w.editor().chapters.add)
  await w.write('二')
}

/** The same member writes on in the open draft at another device. */
async function elsewhere(w: Writer, method: 'PATCH' | 'POST', payload: object, path = '') {
  w.world.sessions.set('browser', '1')
  const headers = { 'x-token': 'browser' }
  const url = `/api/writing/drafts/${w.state().draft?.id}${path}`
  expect((await w.server.inject({ method, url, payload, headers })).statusCode).toBe(200)
}

// Typing and drafts

story('a draft that was written on elsewhere shows that when someone looks at it again', async (w) => {
  await w.write('一')
  w.editor().setActive(false)
  await elsewhere(w, 'PATCH', { body: '一\n\n二' })
  await w.press(() => w.editor().setActive(true))
  expect(w.state().body).toBe('一\n\n二')
  await w.write('三')
  expect(w.texts()).toEqual(['一\n\n二三'])
})

story('two devices that show one draft side by side keep each other’s paragraphs', async (w) => {
  await w.write('一')
  await elsewhere(w, 'PATCH', { body: '一\n\n二' })
  await elsewhere(w, 'PATCH', { body: '一\n\n二二' })
  await w.write('三')
  expect([w.state().body, w.texts()]).toEqual(['一三\n\n二二', ['一三\n\n二二']])
  await w.write('四')
  expect(w.texts()).toEqual(['一三\n\n二二四'])
})

story('a paragraph that was corrected behind a lost answer stands once, also after a new sign-in', async (w) => {
  await w.write('一')
  w.loseAnswers(/^PATCH/)
  await w.write('雨')
  w.goOffline()
  w.editor().write({ body: '一雪' })
  await w.moment()
  await w.signIn('1')
  w.goOnline()
  await w.press(w.toFront)
  expect([w.state().body, w.texts()]).toEqual(['一雪', ['一雪']])
})

story('chapters that are moved elsewhere do not get each other’s words', async (w) => {
  await writeBook(w)
  await elsewhere(w, 'POST', { order: [2, 1] }, '/chapters/reorder')
  await w.write('三')
  await w.write('四')
  expect(w.texts()).toEqual(['二三四|一'])
  await elsewhere(w, 'POST', { chapter_idx: 2 }, '/current')
  await w.write('五')
  expect(w.texts()).toEqual(['二三四五|一'])
})

story('blanks make no draft; typing, speaking and polishing in one breath make one', async (w) => {
  w.type(' ')
  w.editor().setLang('en')
  await w.moment()
  expect(w.texts()).toEqual([])
  w.type('打的')
  await w.touch(600, '说的')
  await w.press(w.editor().publishing.polish)
  expect(w.texts()).toEqual([' 打的\n\n说的'])
  expect(w.state()).toMatchObject({ busy: '', lang: 'en', preview: { body: '打的.\n\n说的.' } })
})

story('what was typed and dictated offline outlives a kill, and the editor shows it arriving', async (w) => {
  w.goOffline()
  w.type('一')
  await w.touch(2000, '二')
  await w.moment()
  expect(w.state()).toMatchObject({ busy: '', info: '这段录音存在手机里了，联网后自动转成字接上。' })
  expect(statusLine(w.state())).toEqual({ plain: '1 字', strong: ' · 未联网，已存在手机 · 1 段录音等联网转写' })
  await w.touch(2000, '三')
  await w.moment()
  await w.kill()
  w.open()
  await w.moment()
  expect(w.state().body).toBe('一')
  w.goOnline()
  await w.kill()
  w.open()
  await w.moment()
  expect([w.state().body, ...w.texts()]).toEqual(['一\n\n二\n\n三', '一\n\n二\n\n三'])
  expect(statusLine(w.state()).plain).toMatch(/^7 字 · 已存 \d\d:\d\d$/)
  expect(w.files.size).toBe(0)
})

story('what is typed behind a recording that waits for the consent is saved, and the line says so', async (w) => {
  await w.write('一')
  await w.phone.settled(w.app().setAiConsent(false))
  await w.touch(2000, '二')
  await w.moment()
  await w.write('三')
  expect([w.texts(), w.state().info]).toEqual([['一三'], expect.stringContaining('你同意交给 AI 处理后')])
  expect(statusLine(w.state())).toEqual({
    plain: expect.stringMatching(/^2 字 · 已存 /),
    strong: ' · 1 段录音等你同意 AI 转写',
  })
  await w.phone.settled(w.app().setAiConsent(true))
  await w.moment()
  expect([w.texts(), w.state().body, w.state().info]).toEqual([['一三\n\n二'], '一三\n\n二', ''])
})

story('a sentence typed during a transcription stays, also when its save is already queued', async (w) => {
  await w.write('一')
  w.goOffline()
  await w.touch(600, '二')
  await w.moment()
  await w.write('三')
  const shown = new Set<string>()
  w.editor().subscribe(() => shown.add(w.state().body))
  w.goOnline()
  await w.press(w.toFront)
  expect([...shown]).toEqual(['一三', '一三\n\n二'])
  expect(w.texts()).toEqual(['一三\n\n二'])
})

story('a transcription that is corrected while a save is on its way does not come back', async (w) => {
  await w.write('一')
  w.goOffline()
  await w.touch(600, '二')
  await w.moment()
  await w.write('三')
  w.goOnline()
  w.room.sent.length = 0
  w.toFront()
  await w.until(() => w.sentCount('PATCH') === 1)
  w.editor().write({ body: w.state().body.replace('二', '贰') })
  await w.moment()
  expect([w.state().body, w.texts()]).toEqual(['一三\n\n贰', ['一三\n\n贰']])
})

story('a transcription stays although the app died with an older save queued, and no list came after', async (w) => {
  await w.write('一')
  w.goOffline()
  await w.touch(600, '二')
  await w.moment()
  await w.write('三')
  await w.press(w.open)
  w.loseAnswers(/^PATCH/)
  w.toFront()
  await w.until(() => w.state().body === '一三\n\n二')
  w.goOffline()
  await w.kill()
  await w.press(w.open)
  expect(w.state().body).toBe('一三')
  w.goOnline()
  await w.write('四')
  expect([w.state().body, w.texts()]).toEqual(['一三四\n\n二', ['一三四\n\n二']])
})

story('the last words before leaving are saved, and are there when the editor opens offline', async (w) => {
  await w.write('一')
  w.type('二')
  await w.press(w.close)
  expect(w.texts()).toEqual(['一二'])
  w.goOffline()
  await w.press(w.open)
  expect(w.state().body).toBe('一二')
  w.goOnline()
  await w.plan({ method: 'GET', body: '<html>连上网要先登录</html>' })
  await w.press(w.open)
  expect(w.state()).toMatchObject({ body: '一二', hint: '' })
})

story('a late list replaces neither a new letter nor begun words, and another member sees neither', async (w) => {
  await w.write('旧的')
  w.open()
  await w.press(w.editor().askNew, '写一封信')
  expect(w.state()).toMatchObject({ body: '', draftCount: 1, hint: '新的一篇，说吧。' })
  w.open()
  w.type('新的')
  await w.signIn('2')
  await w.moment()
  expect(w.state()).toMatchObject({ body: '', draftCount: 0 })
  await w.signIn('1')
  await w.moment()
  expect([w.texts('1'), w.texts('2')]).toEqual([['新的', '旧的'], []])
})

story('words that the server refuses stay in the field, and nothing is polished without them', async (w) => {
  await w.write('一')
  await w.plan({ method: 'PATCH', times: 3, status: 413, body: { error: '太长了' } })
  await w.write('二')
  await w.touch(600, '三')
  await w.moment()
  await w.plan({ method: 'PATCH', status: 413, body: { error: '太长了' } })
  await w.press(w.editor().publishing.polish)
  expect(w.state()).toMatchObject({ body: '一二\n\n三', hint: '有一段没存上（太长了）。', preview: null })
})

story('deleting opens the next draft; a failure changes nothing; a local draft never reaches the server', async (w) => {
  await w.write('留着')
  await w.press(w.editor().askNew, '写一封信')
  await w.write('不要')
  await w.plan({ method: 'DELETE', status: 400, body: { error: '删不了' } })
  await w.press(w.editor().removeDraft, '删掉')
  expect(w.state()).toMatchObject({ body: '不要', hint: '删不了' })
  await w.press(w.editor().removeDraft, '删掉')
  expect(w.state()).toMatchObject({ body: '留着', hint: '' })

  await w.press(w.editor().askNew, '写一封信')
  w.goOffline()
  await w.touch(100, '还在说')
  await w.press(w.editor().removeDraft, '删掉')
  w.goOnline()
  await w.press(w.toFront)
  expect([w.texts(), w.files.size, w.room.tape]).toEqual([['留着'], 0, null])
})

story('clearing words that are no draft yet leaves those that are typed meanwhile', async (w) => {
  w.type('一')
  void w.editor().removeDraft()
  w.type('二')
  await w.moment()
  expect([w.state().body, w.texts()]).toEqual(['一二', ['一二']])
})

async function answerLate(w: Writer) {
  const { http } = await import('@/platform/http')
  const { fetch } = http
  http.fetch = async (url, init) => {
    const reply = await fetch(url, init)
    if (init?.method === 'POST') await w.phone.wait(6000)
    return reply
  }
}

story('a dictated letter that is deleted while its creation is on its way keeps no book from opening', async (w) => {
  await writeBook(w)
  await w.press(w.editor().chapters.add)
  await w.press(w.editor().askNew, '写一封信')
  await answerLate(w)
  void w.touch(900, '不要')
  await w.until(() => w.texts().length === 2)
  await w.press(w.editor().removeDraft, '删掉')
  expect([w.texts(), w.state().kind]).toEqual([['一|二|'], 'book'])
})

story('a letter that is deleted while its creation is on its way goes with the answer, and never opens', async (w) => {
  await answerLate(w)
  w.type('不要')
  await w.until(() => w.texts().length === 1)
  w.room.answer = '删掉'
  void w.editor().removeDraft()
  await w.until(() => w.state().body === '')
  const shown = new Set<string>()
  w.editor().subscribe(() => shown.add(w.state().body))
  await w.moment()
  expect([w.texts(), [...shown]]).toEqual([[], ['']])
})

story('a letter whose creation got no answer is not created again to be deleted', async (w) => {
  w.loseAnswers(/^POST .*drafts$/)
  await w.write('不要')
  w.goOnline()
  w.room.sent.length = 0
  await w.press(w.editor().removeDraft, '删掉')
  await w.press(w.toFront)
  expect(w.sentCount('POST')).toBe(0)
  // It may have come back, and is then deleted like any other.
  expect([w.state().body, w.texts()]).toEqual(['不要', ['不要']])
  await w.press(w.editor().removeDraft, '删掉')
  expect([w.state().body, w.texts()]).toEqual(['', []])
})

story('a deleted draft does not come back from a copy that the phone still has', async (w) => {
  await w.write('不要')
  const copy = w.phone.disk.get(LAST_DRAFT)!
  await w.press(w.editor().removeDraft, '删掉')
  w.phone.disk.set(LAST_DRAFT, copy)
  w.goOffline()
  await w.press(w.open)
  await w.write('新的')
  w.goOnline()
  await w.press(w.toFront)
  expect(w.texts()).toEqual(['新的'])
})

story('a draft whose first answer was lost opens from the list with the words that wait', async (w) => {
  w.loseAnswers(/^POST .*drafts$/)
  await w.write('一')
  await w.write('二')
  const [draft] = w.draftsOf('1')
  expect([w.texts(), w.stored().ops?.length]).toEqual([['一'], 2])
  await w.press(() => w.open({ draftId: draft!.id }))
  expect(w.state().body).toBe('一二')
  w.goOnline()
  await w.write('三')
  expect(w.texts()).toEqual(['一二三'])
})

// One editor above another

story('a book that was rearranged in an editor above is loaded again by the one below', async (w) => {
  await writeBook(w)
  await w.press(w.openAbove)
  await w.press(() => w.editor().chapters.moveChapter(2, -1))
  await w.press(w.goBack)
  await w.write('。')
  expect(w.texts()).toEqual(['二。|一'])
})

story('a late transcription does not bring the editor below to save its old text', async (w) => {
  await w.write('一')
  w.goOffline()
  await w.touch(600, '说的')
  await w.press(w.openAbove)
  await w.write('二')
  await w.press(w.goBack)
  w.goOnline()
  await w.press(w.toFront)
  expect([w.state().body, w.texts()]).toEqual(['一二\n\n说的', ['一二\n\n说的']])
})

for (const [where, leave] of Object.entries<(w: Writer) => unknown>({
  'in the same draft': () => {},
  'in another one': async (w) => {
    await w.press(w.editor().askNew, '写一封信')
    await w.write('别的')
  },
})) {
  story(`back from an editor above that was left ${where}, a book is there at once, also offline`, async (w) => {
    await w.press(() => w.open({ kind: 'book' }))
    await w.write('一')
    await w.press(w.openAbove)
    await w.write('二')
    await leave(w)
    await w.press(w.app().auth.refreshMe)
    w.goOffline()
    w.goBack()
    await w.phone.pass(100)
    expect(w.state()).toMatchObject({ kind: 'book', body: '一二' })
    await w.write('三')
    w.goOnline()
    await w.press(w.toFront)
    expect(w.texts()).toContain('一二三')
    expect(w.texts()).toHaveLength(where === 'in another one' ? 2 : 1)
  })
}

story('back from an editor above, the last words are there, however slow the storage is', async (w) => {
  const { storage } = await import('@/platform/storage')
  const { set } = storage
  storage.set = (key, value) => w.phone.wait(3000).then(() => set(key, value))
  await w.press(w.openAbove)
  w.goOffline()
  w.type('一')
  await w.until(() => w.app().outbox.snapshot().pending === 1)
  w.type('二')
  w.goBack()
  await w.until(() => w.state().body !== '')
  expect(w.state().body).toBe('一二')
})

story('a draft that the phone has opens before the list comes; another takes no words until then', async (w) => {
  await w.write('一')
  const [draft] = w.draftsOf('1')
  await w.kill()
  w.open({ draftId: draft!.id })
  await w.until(() => w.state().body !== '')
  expect([w.state().draftCount, isFrozen(w.state())]).toEqual([0, false])
  await w.write('二')
  await w.press(w.editor().askNew, '写一封信')
  await w.write('别的')
  w.goOffline()
  await w.kill()
  w.open({ draftId: draft!.id })
  expect(isFrozen(w.state())).toBe(true)
  await w.moment()
  expect([w.state().body, isFrozen(w.state())]).toEqual(['', true])
  await w.press(w.goOnline)
  await w.write('三')
  expect(w.texts()).toEqual(['一二三', '别的'])
})

story('a member without a writer profile is sent to make one, unless they bring a seed', async (w) => {
  w.open({ seed: '想家了', at: 1 })
  await w.moment()
  w.room.happened.length = 0
  await w.signIn('2', { withProfile: false })
  await w.moment()
  expect([w.room.happened, w.texts('2')]).toEqual([[], []])
  await w.press(() => w.open({ kind: 'book' }))
  expect(w.room.happened).toEqual(['avatar maker, then book'])
})

story('a member’s words are a draft before the avatar maker opens, and the same one behind it', async (w) => {
  await w.signIn('2', { withProfile: false })
  const { ensureWriterProfile } = await import('@/services/writing/writerProfile')
  const navigate = vi.fn()
  const words = { seed: '想家了', at: 1 }
  await w.press(() => void ensureWriterProfile({ navigate, isFocused: () => true }, 'WritingEditor', words))
  expect(w.texts('2')).toEqual(['想家了'])
  await w.press(() => w.open(navigate.mock.lastCall?.[1].nextParams))
  expect([w.texts('2'), w.state().preview !== null]).toEqual([['想家了'], true])
})

for (const goesBack of [false, true]) {
  story(
    `a guest’s words become one letter${goesBack ? ', though the app ended before the sign-in' : ''}`,
    async (w) => {
      await w.press(w.app().auth.logout)
      for (const at of [1, 2]) await w.press(() => w.open({ seed: '想家了', at }))
      if (goesBack) {
        await w.kill()
        await w.press(w.open)
      }
      expect(w.editor().guestWords()).toBe('想家了')
      await w.signIn('1')
      await w.moment()
      expect([w.state().body, w.texts(), w.state().preview !== null]).toEqual(['想家了', ['想家了'], !goesBack])
      await w.press(w.app().auth.logout)
      await w.signIn('2')
      await w.press(w.open)
      expect([w.texts(), w.texts('2')]).toEqual([['想家了'], []])
    },
  )
}

story('a line that another tab has queued for the same draft shows here, so typing on does not undo it', async (w) => {
  await w.write('一')
  const hearers: ((event: object) => void)[] = []
  vi.stubGlobal('addEventListener', (_type: string, hear: (event: object) => void) => hearers.push(hear))
  await w.kill()
  w.open()
  await w.moment()
  w.goOffline()
  const otherTab = w.app().createOutbox()
  const draftKey = w.state().draft!.id
  await w.phone.settled(otherTab.saveText({ draftKey, title: '', body: '一那边', lang: 'zh', asOwner: 1 }))
  for (const hear of hearers) hear({ key: 'lanhe_writing_outbox_v1:told', newValue: 'null' })
  await w.moment()
  await w.write('这边')
  w.goOnline()
  await w.press(w.toFront)
  expect([w.state().body, w.texts()]).toEqual(['一那边这边', ['一那边这边']])
})

// Dictation

story('a tap locks the recording on; two minutes make three segments under one clock', async (w) => {
  const { dictation } = w.editor()
  await w.touch(100, '一')
  for (const words of ['二', '三']) {
    await w.phone.pass(55_000)
    w.say(words)
  }
  await w.phone.pass(10_500)
  expect(dictation.getSnapshot()).toEqual({ recMode: 'locked', seconds: 120, level: 0.5 })
  await w.touch(100)
  await w.moment()
  expect([w.sentCount('POST append-audio'), w.texts(), w.room.recordingMode]).toEqual([3, ['一\n\n二\n\n三'], false])
})

story('a slow microphone: a hold that ended starts nothing, and a tap still locks', async (w) => {
  w.room.readyAfterMs = 1000
  await w.touch(600)
  await w.moment()
  expect([w.room.tape, w.room.recordingMode, w.texts()]).toEqual([null, false, []])
  await w.touch(100)
  await w.moment()
  expect(w.editor().dictation.getSnapshot().recMode).toBe('locked')
})

for (const [name, end] of Object.entries<(w: Writer) => unknown>({
  'a phone call': (w) => Object.assign(w.room, { ringing: true }),
  'locking the phone': (w) => w.editor().setActive(false),
  'leaving the screen': (w) => w.close(),
  'the chip for typing': (w) => w.editor().setMode('type'),
  'the cursor in the text': (w) => w.editor().focusBody(),
  'a new draft': (w) => w.editor().askNew(),
  'a new chapter': (w) => w.editor().chapters.add(),
  'polishing': (w) => w.editor().publishing.polish(),
})) {
  story(`${name} ends a recording, and what was said goes to its own chapter`, async (w) => {
    await writeBook(w)
    await w.touch(100, '说的')
    await w.press(() => end(w), name === 'polishing' ? '连载' : '写一封信')
    expect([w.room.tape, w.room.recordingMode, w.state().busy]).toEqual([null, false, ''])
    expect(w.texts().join()).toMatch(/^一\|二\n\n说的\|?$/)
  })
}

story('a microphone that fails at a cut ends the recording and keeps what came before', async (w) => {
  await w.touch(100, '一')
  w.room.micWorks = false
  await w.phone.pass(60_000)
  expect([w.editor().dictation.getSnapshot().recMode, w.texts()]).toEqual(['idle', ['一']])
  expect(w.state().hint).toMatch(/^切段时麦克风出错了/)
  await w.touch(600)
  expect(w.state().hint).toBe('麦克风起不来，先打字吧。')
})

story('an expired sign-in keeps no recording and no file waiting in front of the writer', async (w) => {
  w.world.sessions.clear()
  for (const words of ['一', '二']) {
    await w.touch(600, words)
    await w.moment()
    expect(w.state()).toMatchObject({ busy: '', info: expect.stringMatching(/^登录过期了。/) })
  }
  await w.press(() => w.pick('a.txt', '三'))
  expect(w.state()).toMatchObject({ busy: '', info: '登录过期了，文件先存在手机里，重新登录后自动读进来。' })
  await w.signIn('1')
  await w.moment()
  expect(w.state()).toMatchObject({ body: '一\n\n二\n\n三', pendingAudio: [] })
})

// Files, chapters and photos

story('a file that is refused, here or by the server, is told and removed', async (w) => {
  for (const [name, text, size, hint] of [
    ['notes.PDF', '字', 1, 'PDF 暂不支持，先转成 Word 或文本再传。'],
    ['notes.rtf', '字', 1, '只收 .txt .md .docx 文件。'],
    ['notes.txt', '字', 3_145_729, '文件太大，最多 3MB。'],
    ['notes.docx', '字', 1, '有一段没存上（这个 Word 文件打不开）。'],
  ] as const) {
    await w.press(() => w.pick(name, text, size))
    expect([w.state().busy, w.state().hint, w.files.size]).toEqual(['', hint, 0])
  }
})

story('a file picked offline waits, and is read in once although the answer is lost', async (w) => {
  await w.write('一')
  w.goOffline()
  await w.press(() => w.pick('a.md', '二'))
  expect(w.state()).toMatchObject({ busy: '', info: '文件存在手机里了，联网后自动读进来。' })
  const [op] = w.stored().ops ?? []
  const payload = { op_id: op?.op_id, filename: 'a.md', contentBase64: Buffer.from('二').toString('base64') }
  const headers = { 'x-token': [...w.holders.keys()].at(-1) }
  await w.server.inject({ method: 'POST', url: `/api/writing/drafts/${op?.draftKey}/import`, headers, payload })
  w.goOnline()
  await w.press(w.toFront)
  expect(w.state()).toMatchObject({ body: '一\n\n二', info: '' })
})

story('chapters are renamed, moved and removed; what changes nothing sends nothing', async (w) => {
  await writeBook(w)
  const { chapters } = w.editor()
  const second = () => w.state().draft!.chapters![1]!
  w.room.sent.length = 0
  for (const name of ['  ', '第 2 章']) await w.press(() => chapters.rename(second(), name))
  await w.press(() => chapters.moveChapter(2, 1))
  expect([w.room.sent, chapterLine(w.state())]).toEqual([[], '第 2 章'])

  await w.press(() => chapters.rename(second(), ' 回家 '))
  w.type('续')
  await w.press(() => chapters.moveChapter(2, -1))
  expect([w.texts(), chapterLine(w.state())]).toEqual([['二续|一'], '第 1 章 · 回家'])
  await w.press(() => chapters.remove(second()), '删掉')
  w.goOffline()
  await w.press(chapters.add)
  expect([w.texts(), w.state().hint]).toEqual([['二续'], '分章要联网。这一章写的都存在手机里了。'])
})

story('after a move whose answer was lost, typing does not go over another chapter', async (w) => {
  await writeBook(w)
  w.loseAnswers(/reorder$/)
  await w.press(() => w.editor().chapters.moveChapter(2, -1))
  await w.write('续')
  expect([w.texts(), w.state().hint]).toEqual([['二续|一'], ''])
})

/** The phone gives these requests up, and gets the function with which they arrive at last. */
function delay(w: Writer, path: RegExp) {
  const held: object[] = []
  const inject = async (request: { method: 'POST'; url: string }) => {
    if (!path.test(`${request.method} ${request.url}`)) return w.server.inject(request)
    held.push(request)
    return { statusCode: null }
  }
  w.phone.connect({ inject } as never)
  return () => Promise.all(held.splice(0).map((request) => w.server.inject(request)))
}

for (const arrives of [true, false]) {
  story(`a move that was given up and ${arrives ? 'arrives late' : 'never arrives'} costs no word`, async (w) => {
    await writeBook(w)
    const arrive = delay(w, /reorder$/)
    await w.press(() => w.editor().chapters.moveChapter(2, -1))
    expect(isFrozen(w.state())).toBe(false)
    await w.write('续')
    if (arrives) await arrive()
    await w.write('。')
    expect(w.texts()).toEqual([arrives ? '二续。|一' : '一|二续。'])
  })
}

story('a removal that was given up and arrives late takes neither newer words nor another chapter', async (w) => {
  await writeBook(w)
  const { chapters } = w.editor()
  const arrive = delay(w, /^DELETE/)
  await w.press(() => chapters.remove({ idx: 2 }), '删掉')
  await w.write('续')
  await arrive()
  expect(w.texts()).toEqual(['一|二续'])

  await w.press(chapters.add)
  await w.press(() => chapters.remove({ idx: 1 }), '删掉')
  w.goOnline()
  await w.press(() => chapters.remove({ idx: 1 }), '删掉')
  await arrive()
  expect(w.texts()).toEqual(['二续|'])
})

story('a chapter with newer words from elsewhere is shown before it can be removed', async (w) => {
  await writeBook(w)
  await elsewhere(w, 'PATCH', { body: '二\n\n三' })
  const removeSecond = () => w.editor().chapters.remove({ idx: 2 })
  await w.press(removeSecond, '删掉')
  expect(w.state()).toMatchObject({ body: '二\n\n三', hint: '这一章后来又写了字，没有删' })
  await w.press(removeSecond, '删掉')
  expect(w.texts()).toEqual(['一'])
})

story('an editor that is opened while a move is on its way does not load the old numbers', async (w) => {
  await writeBook(w)
  w.room.sent.length = 0
  void w.editor().chapters.moveChapter(2, -1)
  await w.until(() => w.sentCount('POST chapters/reorder') === 1)
  w.open()
  await w.phone.pass(5)
  expect(w.room.sent.at(-1)).toBe('POST chapters/reorder')
  await w.moment()
  await w.write('续')
  expect(w.texts()).toEqual(['二续|一'])
})

story('a book takes no words while a removal may have renumbered it, also after a restart', async (w) => {
  await writeBook(w)
  const removeFirst = () => w.editor().chapters.remove({ idx: 1 })
  w.goOffline()
  await w.press(removeFirst, '删掉')
  expect(isFrozen(w.state())).toBe(false)

  w.loseAnswers(/^DELETE/, w.goOffline)
  await w.press(removeFirst, '删掉')
  expect([isFrozen(w.state()), await w.touch(600, '说的')]).toEqual([true, false])
  await w.kill()
  await w.press(w.open)
  expect([isFrozen(w.state()), w.state().body]).toEqual([true, '二'])
  await w.press(w.editor().askNew, '再想想')
  expect(w.room.dialogs.at(-1)).toMatch(/^新写一篇/)

  await w.press(w.goOnline)
  await w.write('续')
  expect([w.texts(), w.state().busy, w.state().hint]).toEqual([['二续'], '', ''])
})

for (const [when, ms, text] of [
  ['before', 60_000, '二三四'],
  ['while', 0, '二四\n\n二三'],
] as const) {
  story(`words reach a chapter that another device has moved, ${when} someone types on there`, async (w) => {
    await writeBook(w)
    w.goOffline()
    await w.write('三')
    await w.press(w.close)
    await elsewhere(w, 'POST', { order: [2, 1] }, '/chapters/reorder')
    w.goOnline()
    await w.plan({ method: 'PATCH', status: 502 })
    await w.press(w.open)
    await w.phone.pass(ms)
    await w.write('四')
    expect(w.texts()).toEqual([`${text}|一`])
  })
}

story('a recording that reaches another chapter brings back nothing that was corrected in this one', async (w) => {
  await writeBook(w)
  await w.press(() => w.editor().chapters.open(1))
  await w.press(() => w.app().setAiConsent(false))
  await w.touch(600, '说的')
  await w.press(w.close)
  await elsewhere(w, 'POST', { chapter_idx: 2 }, '/current')
  await w.press(w.open)
  w.type('三')
  w.editor().leaveField()
  await w.until(() => w.sentCount('PATCH') > 1)
  await w.write('四')
  w.editor().write({ body: '二五' })
  await w.press(() => w.app().setAiConsent(true))
  expect(w.texts()).toEqual(['一\n\n说的|二五'])
})

story('a photo that arrived although its answer was lost comes to be shown', async (w) => {
  w.loseAnswers(/photos$/)
  await w.press(w.editor().photos.pickPhoto, '拍一张')
  await w.moment()
  expect(w.state().photos).toHaveLength(1)
})

story('a photo gets its caption later, but not on the next draft', async (w) => {
  const { photos } = w.editor()
  await w.press(photos.pickPhoto, '从相册选')
  expect(w.state().photos).toMatchObject([{ caption: expect.stringContaining('夹在信里') }])
  void photos.pickPhoto()
  await w.until(() => w.state().photos.length === 2)
  await w.press(w.editor().askNew, '写一封信')
  expect([w.state().photos, w.files.size]).toEqual([[], 0])
})

story('a photo that the picker hands over during the polish goes out too, or is missed aloud', async (w) => {
  const { photos, publishing } = w.editor()
  await w.write('一')
  const pickAndPolish = () => {
    w.room.answer = '从相册选'
    void photos.pickPhoto()
    return w.press(publishing.polish)
  }
  await w.plan({ path: `/api/writing/drafts/${w.state().draft?.id}/photos`, status: 400, body: { error: '太暗' } })
  await pickAndPolish()
  expect(w.room.dialogs.at(-1)).toBe('照片没夹上')
  await w.press(publishing.backToEdit)
  await pickAndPolish()
  await w.press(publishing.publish)
  expect(postsOf(w.world)).toMatchObject([{ photos: [{}] }])
})

story('a photo that comes when its letter has been put away is missed aloud', async (w) => {
  w.room.pickerMs = 2 * MOMENT_MS
  await w.press(w.editor().photos.pickPhoto, '从相册选')
  w.close()
  await w.phone.pass(w.room.pickerMs)
  expect(w.room.dialogs.at(-1)).toBe('照片没夹上')
})

story('a photo that was taken out is gone, although the answer was lost', async (w) => {
  const { pickPhoto, removePhoto } = w.editor().photos
  await w.press(pickPhoto, '从相册选')
  const [photo] = w.state().photos
  w.loseAnswers(/^DELETE/)
  await w.press(() => removePhoto(photo!.id), '拿掉')
  expect(w.state()).toMatchObject({ photos: [], hint: '' })
})

for (const [what, happens] of [
  ['whose field was never left', async () => {}],
  ['whose send has failed', (w: Writer) => w.press(w.editor().photos.finishCaption)],
  [
    'that lay on the phone when the app ended',
    async (w: Writer) => {
      w.editor().setActive(false)
      await w.moment()
      await w.kill()
      w.goOnline()
      await w.press(w.open)
    },
  ],
] as const) {
  story(`a caption ${what} stands in the post, and no polish begins without it`, async (w) => {
    await w.write('一')
    await w.press(w.editor().photos.pickPhoto, '从相册选')
    w.goOffline()
    w.editor().photos.typeCaption(w.state().photos[0]!.id, '那天')
    await happens(w)
    w.goOnline()
    expect(w.state().photos).toMatchObject([{ caption: '那天' }])

    const { polish, publish } = w.editor().publishing
    const path = `/api/writing/drafts/${w.state().draft?.id}/photos/${w.state().photos[0]?.id}`
    // Saving tries first, and tells nobody.
    for (let tries = 0; tries < 2; tries++) await w.plan({ path, status: 503, body: { error: '正忙' } })
    await w.press(polish)
    expect(w.state()).toMatchObject({ preview: null, hint: '正忙' })
    await w.press(polish)
    await w.press(publish)
    expect(postsOf(w.world)).toMatchObject([{ photos: [{ caption: '那天' }] }])
  })
}

story('a caption is sent as its draft is put away, and not again over a later one', async (w) => {
  await w.press(w.editor().photos.pickPhoto, '从相册选')
  const [photo] = w.state().photos
  w.editor().photos.typeCaption(photo!.id, '那天')
  await w.press(w.close)
  await elsewhere(w, 'PATCH', { caption: '后来' }, `/photos/${photo!.id}`)
  await w.press(w.open)
  expect(w.state().photos).toMatchObject([{ caption: '后来' }])
})

// Polish and publishing

story('a seed becomes one polished letter, goes out as edited under its topic, and leaves no last draft', async (w) => {
  const params = { seed: '嗯，想家了', seedKind: 'article', topic: '故乡', at: 5 }
  await w.press(() => w.open(params))
  await w.press(() => w.app().auth.refreshMe())
  expect(w.room.happened).toEqual(['按你说的主题写好了，叫《想家了》。你看看，没问题就发出去。'])
  const { publishing } = w.editor()
  publishing.editPreview({ title: '家' })
  await w.plan({ path: `/api/writing/drafts/${w.state().draft?.id}/publish`, status: 500 })
  await w.press(publishing.publish)
  expect([w.room.dialogs.at(-1), w.state().preview?.title]).toEqual(['没发出去', '家'])
  await w.press(publishing.publish)
  await w.press(w.close)
  expect(postsOf(w.world)).toMatchObject([{ title: '家', body: '想家了。', topic: '故乡' }])
  expect([w.room.happened.at(-1), w.texts(), w.phone.disk.has(LAST_DRAFT)]).toEqual(['published', [], false])
})

for (const [what, write, answer] of [
  ['letter', (w: Writer) => w.write('一'), ''],
  ['chapter', writeBook, '连载这一章'],
] as const) {
  story(`a published ${what} is told as published, although the answer was lost`, async (w) => {
    await write(w)
    const { publishing } = w.editor()
    await w.press(publishing.polish, answer)
    w.loseAnswers(/publish$/, w.goOffline)
    await w.press(publishing.publish)
    await w.press(publishing.giveUp)
    expect([w.room.dialogs.slice(-2), w.room.happened]).toEqual([['没等到回话', '没等到回话'], []])
    w.goOnline()
    await w.press(publishing.giveUp)
    expect([w.room.dialogs.at(-1), w.room.happened]).toEqual(['这篇已经发出去了', ['published']])
    expect(postsOf(w.world)).toHaveLength(1)
  })
}

story('what was changed in the preview is not left behind without a question', async (w) => {
  await w.write('一')
  const { polish, editPreview, backToEdit, giveUp } = w.editor().publishing
  await w.press(polish)
  editPreview({ body: '改过的' })
  for (const leave of [backToEdit, giveUp]) await w.press(leave, '再想想')
  expect([w.state().preview?.body, w.room.dialogs.length]).toEqual(['改过的', 2])
  const endApp = async () => {
    w.editor().setActive(false)
    await w.moment()
    await w.kill()
    await w.press(w.open)
  }
  await endApp()
  expect(w.state()).toMatchObject({ body: '一', preview: { title: '一', body: '改过的' } })
  await w.press(w.editor().publishing.backToEdit, '不要了')
  await endApp()
  expect(w.state()).toMatchObject({ body: '一', preview: null })
})

story('where the sign-in has ended, the preview leads to a new one and keeps what was changed', async (w) => {
  await w.write('一')
  await w.press(w.editor().publishing.polish)
  w.editor().publishing.editPreview({ body: '改过的' })
  w.world.sessions.clear()
  await w.press(w.editor().publishing.publish, '去登录')
  expect(w.room.happened).toEqual(['sign-in'])
  await w.signIn('1')
  await w.press(w.editor().publishing.publish)
  expect(postsOf(w.world)).toMatchObject([{ body: '改过的' }])
})

story('what is written after a publish whose answer was lost is kept in a new letter', async (w) => {
  await w.write('一')
  const { publishing } = w.editor()
  await w.press(publishing.polish)
  w.loseAnswers(/publish$/)
  await w.press(publishing.publish)
  await w.press(publishing.backToEdit)
  await w.write('二')
  expect(w.state().info).toMatch(/^原来那篇收不了新字了/)
  await w.touch(600, '三')
  await w.moment()
  expect([w.state().body, w.texts()]).toEqual(['一二\n\n三', ['一二\n\n三']])
  expect(postsOf(w.world)).toMatchObject([{ body: '一。' }])
})

story('a polish is dropped when the member has changed; offline the seed waits in the letter', async (w) => {
  w.open({ seed: '一', at: 1 })
  await w.until(() => w.sentCount('POST polish') === 1)
  await w.signIn('2')
  await w.moment()
  expect(w.state()).toMatchObject({ preview: null, busy: '', body: '' })
  w.goOffline()
  await w.press(() => w.open({ seed: '二', at: 2 }))
  expect(w.state()).toMatchObject({ body: '二', hint: expect.stringMatching(/^整理要联网。说的话/) })
})

story('a published chapter takes no more words, also offline; the rest goes out as a whole', async (w) => {
  await writeBook(w)
  await w.press(w.editor().publishing.polish, '连载这一章')
  await w.press(w.editor().publishing.publish)
  w.goOffline()
  await w.press(w.open)
  expect(await w.touch(600, '三')).toBe(false)
  w.goOnline()
  await w.press(w.editor().publishing.polish, '整本发（1 章）')
  await w.press(w.editor().publishing.publish)
  expect(postsOf(w.world)).toMatchObject([{ book: { whole: true } }, { book: { chapter_idx: 2 } }])
})

story('talking before a published chapter has loaded makes a letter of its own', async (w) => {
  await writeBook(w)
  await w.press(w.editor().publishing.polish, '连载这一章')
  await w.press(w.editor().publishing.publish)
  w.room.readyAfterMs = 0
  w.open()
  void w.editor().dictation.pressIn()
  await w.moment()
  w.say('三')
  await w.press(w.editor().dictation.pressOut)
  expect(w.texts()).toEqual(['三', '一|二'])
})
