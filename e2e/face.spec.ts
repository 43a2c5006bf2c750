import type { Page } from '@playwright/test'
import { companionOf } from '../server/companion/turns'
import { ordersOf } from '../server/ordering/orders'
import { lastScreen } from '../server/whereabouts'
import { expect, type Journey, test } from './app'
import { slowStream } from './slowStream'
import {
  button,
  follow,
  hear,
  MAY_NOTIFY,
  pressTalk,
  scheduled,
  spokenLines,
  talkAWhile,
  tell,
  watchFor,
} from './steps'

const IN_WRITING = '我在屏幕上给你写出来了。'
const SPOKEN = { timeout: 30_000 }

test.beforeEach(({ journey }) => {
  companionOf(journey.world).pace = 0
})

// The home chat lies below, with texts of its own.
const caption = (page: Page) => page.getByTestId('face-caption').filter({ visible: true })
const phase = (page: Page, name: string) => page.getByTestId(`face-${name}`).filter({ visible: true })

/** By a link, after a first touch: before that a browser plays no sound. */
async function openFace({ page, open }: Journey) {
  await open({ signedIn: true, storage: MAY_NOTIFY })
  await page.getByText('你好，我是豆卷').tap()
  await follow(page, 'lanhe://doujuan/face')
  await expect(phase(page, 'off')).toBeVisible(SPOKEN)
}

/** How many sounds the page holds in memory. */
async function soundsKept(page: Page): Promise<number> {
  const browser = await page.context().newCDPSession(page)
  await browser.send('HeapProfiler.collectGarbage')
  const { result } = await browser.send('Runtime.evaluate', { expression: 'HTMLAudioElement.prototype' })
  const { objects } = await browser.send('Runtime.queryObjects', { prototypeObjectId: result.objectId ?? '' })
  const count = await browser.send('Runtime.callFunctionOn', {
    objectId: objects.objectId,
    functionDeclaration: 'function () { return this.length }',
  })
  await browser.detach()
  return count.result.value
}

async function type(page: Page, text: string) {
  const field = page.getByRole('textbox', { name: '打字也行' })
  const keys = button(page, '打字')
  await field.or(keys).waitFor()
  if (await keys.isVisible()) await keys.tap()
  await field.fill(text)
  await button(page, '好').tap()
  await expect(button(page, `你：${text}`)).toBeVisible()
}

async function ask(page: Page, text: string, answer: string | RegExp) {
  await type(page, text)
  await expect(caption(page)).toContainText(answer, SPOKEN)
}

test('an order by voice is paid from here, and the breakfast link brings the same again', async ({ journey }) => {
  const { page, world } = journey
  ordersOf(world).delayFactor = Number.POSITIVE_INFINITY
  const spoken = spokenLines(page)
  await openFace(journey)
  await expect(caption(page)).toHaveText(spoken[0] ?? '')

  await hear(journey, { text: '来两份手把肉' })
  const lift = await pressTalk(page, { breathes: true })
  await expect.poll(journey.openMicrophones).toBe(1)
  await expect(page.getByText('听到了……')).toBeVisible()
  await talkAWhile(journey)
  await lift()
  await expect(caption(page)).toHaveText('好嘞，手把肉我帮你拿到篮子里了，确认买单吗？', SPOKEN)
  expect(spoken).toContain('两份手把肉，放篮子里。')

  await button(page, '确认买单').tap()
  await page.getByRole('radio', { name: '2', exact: true }).tap()
  await button(page, '下单并去支付宝付款').tap()
  await expect(page.getByText(/^✓ 支付宝已付款 ¥/)).toBeVisible()
  expect(ordersOf(world).all).toMatchObject([{ items: [{ id: 'shouba', qty: 2 }], payment_status: 'paid' }])

  const asked: unknown[] = []
  page.on('request', (request) => request.url().endsWith('/chat-stream') && asked.push(request.postDataJSON().text))
  await follow(page, 'lanhe://doujuan/breakfast')
  await button(page, '说').tap()
  await expect(button(page, '豆卷拎的篮子，2 件')).toBeVisible()
  await button(page, '跟豆卷的聊天记录').tap()
  await expect(page.getByText('你：来两份手把肉').filter({ visible: true })).toBeVisible()
  await button(page, '收起聊天记录').tap()
  await button(page, '点餐外卖').tap()
  await expect(button(page, '菜单')).toBeVisible()
  expect(asked).toEqual(['早饭老样子，跟上次一样帮我点'])
})

test('a skill is taught, and its trigger runs it', async ({ journey }) => {
  const { page } = journey
  await journey.open()
  await tell(journey, '面对面聊聊')
  await ask(page, '以后我说出门，你就说路上小心，然后打开看图点餐', '出门')
  await ask(page, '对', '记住啦！以后主人说『出门』就行。')
  const answered = await watchFor(page, '路上小心', '[data-testid=face-caption]')
  await type(page, '出门啦')
  await answered(SPOKEN)
  await expect(page.getByRole('heading', { name: '看图点餐' })).toBeVisible(SPOKEN)
  await page.goBack()
  await expect(phase(page, 'off')).toBeVisible()
  await button(page, /今天是你和豆卷认识的第1天/).tap()
  await expect(page.getByText('说「路上小心」 → 打开看图点餐')).toBeVisible()
})

test('a phone-only note stands on the screen, and is in nothing that leaves the phone', async ({ journey }) => {
  const { page } = journey
  const left: string[] = []
  page.on('request', (request) => left.push(`${decodeURIComponent(request.url())} ${request.postData()}`))
  await openFace(journey)
  await ask(page, '只在手机记住：备用钥匙在蓝色花盆下面', '只记在你手机上了')
  await ask(page, '备用钥匙在哪？', '蓝色花盆下面')
  await ask(page, '谢谢', '客气啥')
  expect(left.join()).toContain(IN_WRITING)
  expect(left.join()).toContain('"text":"谢谢"')
  expect(left.join()).not.toContain('花盆')
})

for (const offline of [false, true]) {
  const when = offline ? 'offline' : 'with the older server'
  test(`${when}, weight, alarm and note are answered on the phone`, async ({ journey }) => {
    const { page, world, allowConsole } = journey
    companionOf(world).older = !offline
    await openFace(journey)
    if (offline) {
      allowConsole(/ERR_FAILED/)
      await page.route('**/api/**', (route) => route.abort())
    }
    await ask(page, '我今天130斤', '第一次称')
    await expect(button(page, '看详细')).toBeVisible()
    await ask(page, '每天早上七点叫我', /0?7:00|7点/)
    expect(await scheduled(page, 'wake')).toMatchObject([{ trigger: { type: 'daily', hour: 7, minute: 0 } }])
    await ask(page, '半小时后提醒我喝水', '我叫主人喝水')
    expect(await scheduled(page, 'butler_note')).toHaveLength(1)
    await expect(page.getByText('声音没出来，字在这儿。')).toBeVisible({ visible: offline })
    await expect(phase(page, 'off')).toBeVisible(SPOKEN)
    expect(companionOf(world).turns.size).toBe(0)
  })
}

test('a pat stops the voice: the alarm is still set, and the answer stands there whole', async ({ journey }) => {
  const { page } = journey
  await openFace(journey)
  const reply = await slowStream(journey)
  // The reply's first line lasts until the pat.
  await page.evaluate(() => {
    HTMLAudioElement.prototype.play = function () {
      Reflect.deleteProperty(HTMLAudioElement.prototype, 'play')
      this.loop = true
      return this.play()
    }
  })
  await type(page, '每天早上七点叫我')
  await reply.upTo('"say"')
  await expect(phase(page, 'speaking')).toBeVisible()
  await button(page, '摸摸豆卷的肚子').tap({ force: true })
  await expect(phase(page, 'off')).toBeVisible()
  await reply.toTheEnd()
  await expect(caption(page)).toHaveText('好嘞。闹钟定好了。每天 07:00 叫你。', SPOKEN)
  expect(await scheduled(page, 'wake')).toHaveLength(1)
})

test('do not disturb takes the bedtime reminder away until the user is back', async ({ journey }) => {
  const { page } = journey
  await openFace(journey)
  await ask(page, '晚上十一点提醒我睡觉', /23:00/)
  expect(await scheduled(page, 'bedtime')).toHaveLength(1)
  await ask(page, '这几天别找我', '这段时间我不来找你')
  expect(await scheduled(page, 'bedtime')).toEqual([])

  await button(page, '返回').tap()
  await follow(page, 'lanhe://doujuan')
  await expect(caption(page)).toHaveText('我在。')
  await ask(page, '我回来了', '主人回来啦')
  expect(await scheduled(page, 'bedtime')).toHaveLength(1)
})

test('in a quiet session it only writes, and dances without music', async ({ journey }) => {
  const { page } = journey
  await openFace(journey)
  const spoken = spokenLines(page)
  await ask(page, '安静陪着我', '只用字')
  await ask(page, '谢谢', '吃好了再来找我。')
  await expect(phase(page, 'off')).toBeVisible()
  await ask(page, '跳舞吧', '看我的')
  await expect(page.locator('video').last()).toHaveJSProperty('muted', true)
  expect(spoken).toEqual([])
  await ask(page, '可以出声了', '好，我可以出声了。')
  await expect.poll(() => spoken).toEqual(['好，我可以出声了。'])
})

test('a page that the chat can’t open itself is found from there right after the face screen', async ({ journey }) => {
  const { page, world } = journey
  await openFace(journey)
  // The app tells the server of a screen some seconds late, which still takes the chat for this one.
  await expect.poll(() => lastScreen(world)).toBe('DoujuanFace')
  await page.keyboard.press('Escape')
  await tell(journey, '版本史')
  await expect(page.getByText('我的豆卷版本史', { exact: true }).filter({ visible: true })).toBeVisible(SPOKEN)
})

test('a greeting that was spoken is not kept in memory', async ({ journey }) => {
  const lines = spokenLines(journey.page)
  await openFace(journey)
  expect(lines).toHaveLength(1)
  await expect.poll(() => soundsKept(journey.page), SPOKEN).toBe(0)
})
