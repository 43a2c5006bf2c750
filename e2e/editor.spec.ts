import type { Page } from '@playwright/test'
import { pngOf } from '../server/media/picture'
import { paceOf } from '../server/routes/writing/drafts'
import { deskOf } from '../server/writing/drafts'
import { postsOf } from '../server/writing/posts'
import { writerOf } from '../server/writing/writers'
import { expect, type Journey, test } from './app'
import { beLedTo, button, expectPageFollows, hear, holdBack, pressTalk, talkAWhile } from './steps'

const NO_NETWORK = /ERR_FAILED/
const REFUSED = /status of 4\d\d/
const TALK = /^按住说 · 轻点连着说$|^\d:\d\d · /

const shown = (page: Page, text: string | RegExp) => page.getByText(text).filter({ visible: true }).last()
const body = (page: Page) => page.getByRole('textbox', { name: '正文', exact: true })
const chip = (page: Page, name: string) => page.getByRole('tab', { name })
const answer = (page: Page, title: string, name: string | RegExp) =>
  page.getByRole('dialog', { name: title }).getByRole('button', { name, exact: true }).tap()

const textsOf = ({ world }: Journey) =>
  deskOf(world.members.get('1')!).drafts.map(({ chapters }) => chapters.map(({ body }) => body).join('|'))

async function openEditor(journey: Journey, params?: object, storage = {}) {
  await journey.open({ signedIn: true, storage })
  writerOf(journey.world.members.get('1')!).avatarUrl = '/avatar.png'
  paceOf(journey.world).polishMs = 0
  await beLedTo(journey, 'WritingEditor', params)
  await expect(shown(journey.page, /点下面那个回形针/)).toBeVisible()
}

/** Holds the talk button for a sentence. */
async function dictate(journey: Journey) {
  const { page, openMicrophones } = journey
  const lift = await pressTalk(page, { name: TALK })
  await talkAWhile(journey)
  await expect(button(page, /松开 · 这段就记下了$/)).toBeVisible()
  await lift()
  await expect.poll(openMicrophones).toBe(0)
}

async function choose(page: Page, tap: () => Promise<void>, name: string, buffer: Buffer) {
  const chooser = page.waitForEvent('filechooser')
  await tap()
  await (await chooser).setFiles({ name, buffer, mimeType: name.endsWith('png') ? 'image/png' : 'text/plain' })
}

const keptFiles = (page: Page) =>
  page.evaluate(
    () =>
      new Promise<number>((resolve) => {
        const opening = indexedDB.open('lanhe-files')
        opening.onsuccess = () => {
          const count = opening.result.transaction('files').objectStore('files').count()
          count.onsuccess = () => resolve(count.result)
        }
      }),
  )

test('typed, dictated and picked offline, then killed: all arrives in order, and no file is left', async ({
  journey,
}) => {
  const { page } = journey
  journey.allowConsole(NO_NETWORK)
  await openEditor(journey)
  await hear(journey, { text: '说的' })
  let online = false
  await page.route('**/api/writing/**', (route) => (online ? route.continue() : route.abort()))
  await body(page).fill('打的')
  await button(page, '继续说').tap()
  await dictate(journey)
  await expect(shown(page, '2 字 · 未联网，已存在手机 · 1 段录音等联网转写')).toBeVisible()
  await expect(shown(page, '这段录音存在手机里了，联网后自动转成字接上。')).toBeInViewport()
  await choose(page, () => chip(page, '上传文件').tap(), '旧稿.txt', Buffer.from('读的'))
  await expect(shown(page, '文件存在手机里了，联网后自动读进来。')).toBeVisible()
  await expect(button(page, '选一个文件（txt / md / docx）')).toBeEnabled()
  expect(await keptFiles(page)).toBe(2)

  // The network comes back while the app does not run.
  await page.goto('about:blank')
  online = true
  await page.goto(journey.url)
  await beLedTo(journey, 'WritingEditor')
  await expect(body(page)).toHaveValue('打的\n\n说的\n\n读的')
  expect(textsOf(journey)).toEqual(['打的\n\n说的\n\n读的'])
  await expect.poll(() => keptFiles(page)).toBe(0)
})

test('typing, talking on and polishing at once give one post, and back does not lead to the editor', async ({
  journey,
}) => {
  const { page, world } = journey
  await openEditor(journey)
  await hear(journey, { text: '嗯，该死的风还在刮' })
  await button(page, '整理并发布').tap()
  await expect(shown(page, '先说点什么，再让豆卷整理。')).toBeInViewport()
  await body(page).fill('下雪了')
  await button(page, '继续说').tap()
  await button(page, TALK).tap()
  await expect(button(page, /^0:(?!00)\d\d · 再点一下 · 说完了$/)).toBeVisible()
  await button(page, '整理并发布').tap()

  await expect(shown(page, '豆卷整理好了，顺手改了几处：')).toBeVisible()
  expect([await journey.openMicrophones(), textsOf(journey)]).toEqual([0, ['下雪了\n\n嗯，该死的风还在刮']])
  await page.getByLabel('整理后的标题').fill('雪')
  // As narrow as a small phone with its largest text.
  await page.setViewportSize({ width: 195, height: 422 })
  await button(page, '就这样发').tap()
  await expect(body(page)).toHaveCount(0)
  expect(postsOf(world)).toMatchObject([{ title: '雪', body: '下雪了。\n\n风还在刮。' }])
  await page.goBack()
  await expect(button(page, '菜单')).toBeVisible()
})

test('leaving in the middle of a recording frees the microphone and keeps what was said', async ({ journey }) => {
  const { page } = journey
  await openEditor(journey)
  await hear(journey, { text: '没说完的' })
  await button(page, TALK).tap()
  await talkAWhile(journey)
  await expect(button(page, /^0:(?!00)\d\d · 再点一下 · 说完了$/)).toBeVisible()
  await page.goBack()
  await expect.poll(journey.openMicrophones).toBe(0)
  await expect.poll(() => textsOf(journey)).toEqual(['没说完的'])
})

test('what was said before the microphone was pulled out is kept', async ({ journey }) => {
  const { page } = journey
  await page.addInitScript(() => {
    const open = navigator.mediaDevices?.getUserMedia.bind(navigator.mediaDevices)
    if (open)
      navigator.mediaDevices.getUserMedia = async (wanted) => {
        const stream = await open(wanted)
        return Object.assign(window, { stream }).stream
      }
  })
  await openEditor(journey)
  await hear(journey, { text: '没说完的' })
  await button(page, TALK).tap()
  await talkAWhile(journey)
  await page.evaluate('stream.getTracks()[0].stop()')
  await expect(body(page)).toHaveValue('没说完的')
  await expect(button(page, '按住说 · 轻点连着说')).toBeVisible()
})

test('who goes from one window to another writes on in the same words', async ({ journey }) => {
  const { page } = journey
  await openEditor(journey)
  await body(page).fill('一')
  await expect.poll(() => textsOf(journey)).toEqual(['一'])
  const second = await page.context().newPage()
  await second.goto(journey.url)
  await beLedTo({ ...journey, page: second }, 'WritingEditor')
  await expect(body(second)).toHaveValue('一')

  await body(page).fill('一二')
  await body(page).blur()
  await body(second).press('End')
  await body(second).press('3')
  await expect.poll(() => textsOf(journey)).toEqual(['一二3'])
  await expect(body(page)).toHaveValue('一二3')
})

test('the first tap asks for the microphone, and a refusal is told', async ({ journey }) => {
  const { page } = journey
  await page.addInitScript(() => {
    navigator.permissions.query = async () => ({ state: 'prompt' }) as PermissionStatus
    navigator.mediaDevices.getUserMedia = () => Promise.reject(new Error('refused'))
  })
  await openEditor(journey)
  await button(page, TALK).tap()
  await answer(page, '豆卷要用麦克风', '好')
  await expect(shown(page, '麦克风没授权，那就打字吧。')).toBeInViewport()
})

test('a photo with a caption, a refused file, and a letter that can’t be published', async ({ journey }) => {
  const { page } = journey
  journey.allowConsole(REFUSED)
  await openEditor(journey)
  await body(page).fill('加微信')
  await button(page, '夹一张照片（不夹也行）').tap()
  const picture = pngOf(400, 300, (x, y) => [120 + x / 4, 170, 220 - y / 2])
  await choose(page, () => answer(page, '夹一张照片', '从相册选'), '草原.png', picture)
  const caption = page.getByLabel('照片下面的一句话')
  await expect(caption).toHaveValue(/夹在信里的一眼/, { timeout: 20_000 })
  await caption.tap()
  await expectPageFollows(page, caption, 400)
  await caption.fill('那天的草原')
  await caption.press('Enter')
  await expect.poll(() => deskOf(journey.world.members.get('1')!).drafts[0]?.photos[0]?.caption).toBe('那天的草原')
  await button(page, '拿掉这张').tap()
  await answer(page, '拿掉这张照片？', '拿掉')
  await expect(caption).toBeHidden()

  await choose(page, () => chip(page, '上传文件').tap(), '坏的.docx', Buffer.from('不是 Word'))
  await expect(shown(page, '有一段没存上（这个 Word 文件打不开）。')).toBeInViewport()
  await expect(button(page, '选一个文件（txt / md / docx）')).toBeEnabled()

  await button(page, '整理并发布').tap()
  await expect(shown(page, '这篇豆卷没法帮你发。')).toBeVisible()
  await button(page, '知道了').tap()
  await expect(shown(page, '这篇先不发了。原话还在，想改就改。')).toBeVisible()
  await button(page, '删掉').tap()
  await answer(page, '删掉这篇草稿？', '删掉')
  await expect(body(page)).toHaveValue('')
  await expect.poll(() => textsOf(journey)).toEqual([])
})

test('a photo that comes in late takes nobody out of the polished words', async ({ journey }) => {
  const { page } = journey
  await openEditor(journey)
  await body(page).fill('下雪了')
  await button(page, '夹一张照片（不夹也行）').tap()
  const chooser = page.waitForEvent('filechooser')
  await answer(page, '夹一张照片', '从相册选')
  await chooser
  await button(page, '整理并发布').tap()
  const polished = page.getByLabel('整理后的正文')
  await polished.press('End')
  const arrive = await holdBack(page, '**/photos*')
  await (await chooser).setFiles({ name: '雪.png', mimeType: 'image/png', buffer: pngOf(4, 3, () => [1, 2, 3]) })
  await expect(shown(page, /豆卷在看照片…$/)).toBeVisible()
  await page.keyboard.type('真大')
  arrive()
  await expect(shown(page, /夹了 1 张照片$/)).toBeVisible()
  await expect(polished).toHaveValue('下雪了。真大')
})

test('what goes wrong while someone types in a long letter is told above the keys', async ({ journey }) => {
  const { page } = journey
  journey.allowConsole(NO_NETWORK)
  journey.allowConsole(REFUSED)
  await openEditor(journey)
  await body(page).fill('风刮了一天\n'.repeat(60))
  let refuse = () => {}
  const refused = new Promise<void>((resolve) => {
    refuse = resolve
  })
  await page.route('**/photos*', (route) => refused.then(() => route.fulfill({ status: 400, json: { error: '太暗' } })))
  await button(page, '夹一张照片（不夹也行）').tap()
  await choose(
    page,
    () => answer(page, '夹一张照片', '从相册选'),
    '草原.png',
    pngOf(4, 3, () => [1, 2, 3]),
  )
  await body(page).tap()
  refuse()
  await expect(shown(page, '这张没夹上（太暗）。')).toBeInViewport()

  await page.route('**/api/writing/**', (route) => route.abort())
  await page.evaluate(() => {
    Storage.prototype.setItem = () => {
      throw new DOMException('full', 'QuotaExceededError')
    }
  })
  await body(page).press('a')
  await expect(shown(page, '还没存上，先别关掉岚禾')).toBeInViewport()
})

test('a second editor, opened from the bedtime reminder, rearranges the book that the first one shows', async ({
  journey,
}) => {
  const { page } = journey
  const reminder = { id: 'b', content: { title: '睡前', body: '', data: { kind: 'bedtime' } } }
  const rung = [{ ...reminder, trigger: { type: 'now' }, at: Date.now(), shown: true }]
  await openEditor(journey, { kind: 'book' }, { lanhe_first_meet: '1', 'browser.notifications': JSON.stringify(rung) })
  await body(page).fill('村口有口井')
  await button(page, '另起一章').tap()
  await expect(body(page)).toHaveValue('')
  await body(page).fill('井边有棵树')
  await button(page, '通知').tap()
  await button(page, '通知：睡前').tap()
  await page.getByRole('textbox', { name: '跟豆卷说点什么…' }).fill('我想写篇文章')
  await button(page, '好').tap()

  await expect(body(page)).toHaveValue('井边有棵树')
  await button(page, /共 2 章/).tap()
  await button(page, '上移：第 2 章').tap()
  await expect(button(page, /^第 1 章\s5 字 · 正在写$/)).toBeVisible()
  await button(page, '收起').tap()
  await page.getByRole('link', { name: /^返回/ }).tap()
  await button(page, '返回').tap()
  await expect(button(page, /^第 1 章.*共 2 章$/)).toBeVisible()
  await body(page).press('End')
  await body(page).pressSequentially('。')
  await expect.poll(() => textsOf(journey)).toEqual(['井边有棵树。|村口有口井'])
})

test('a book: chapters are added, named and moved, and it goes out whole', async ({ journey }) => {
  const { page, world } = journey
  await openEditor(journey, { kind: 'book' })
  await page.getByLabel('书名').fill('我的村子')
  await body(page).fill('村口有口井')
  await button(page, '另起一章').tap()
  await expect(body(page)).toHaveValue('')
  await body(page).fill('井边有棵树')
  await button(page, /共 2 章/).tap()
  await button(page, '改名：第 2 章').tap()
  await expectPageFollows(page, page.getByLabel('这一章的名字'), 560)
  await page.getByLabel('这一章的名字').fill('老树')
  await page.keyboard.press('Enter')
  await button(page, '上移：第 2 章').tap()
  await expect(button(page, /^第 1 章\s老树 5 字 · 正在写$/)).toBeVisible()
  await button(page, /^第 2 章\s/).tap()
  await expect(body(page)).toHaveValue('村口有口井')

  await button(page, '整理并发布').tap()
  await answer(page, '这本书怎么发？', '整本发（2 章）')
  await expect(shown(page, '整本发 · 2 章 · 经 AI 整理 · 发布后会标注')).toBeVisible()
  await expect(page.getByRole('dialog', { name: '整理好的稿子' })).toBeVisible()
  await page.goBack()
  await expect(shown(page, /^原话都在，接着说或者改。/)).toBeVisible()
  await button(page, '整理并发布').tap()
  await answer(page, '这本书怎么发？', '整本发（2 章）')
  await button(page, '整本发').tap()
  await expect.poll(() => postsOf(world)).toMatchObject([{ title: '我的村子', book: { chapters_count: 2 } }])
})
