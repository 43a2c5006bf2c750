/*
 * Exercises the reader of letters with touches, mouse and keys: turning pages, the discussion
 * drawer, the mascot that can be dragged, reading aloud, and writing a letter. The helpers find
 * things by their accessible names, send raw touches and measure positions; most tests begin with
 * read(), which ends with page 1 at rest. A turn counts as done when the counter and the position
 * of the page agree, and the next gesture waits for that. Tests change and inspect the server
 * directly through world, and use plan to make chosen answers fail.
 */
import type { Page, Route } from '@playwright/test'
import { reportsOf } from '../server/routes/member/social'
import { paceOf } from '../server/routes/writing/drafts'
import { readLetters } from '../server/seed/writing'
import { commentersOf } from '../server/writing/commenters'
import { addComment } from '../server/writing/discussion'
import { addPost, postById, postsOf } from '../server/writing/posts'
import { anyoneById, writerOf } from '../server/writing/writers'
import { expect, type Journey, test } from './app'
import { hearOut, sounding, speaks, starts, voices, watchSound } from './sound'
import { beLedTo, button, dragByMouse, lookAgain, signInByKeys } from './steps'

test.describe.configure({ timeout: 150_000 })

const DIALOGUE = 'phone-lesson'
const WRITTEN = { title: '随手', body: '下雪了。', lang: 'zh', topic: '', photos: [], book: null }
/** Capitals and dashes are wider than they are counted: its pages are higher than their sheets. */
const OVERFLOWING = '“WOW——MOM——WHOM——NOW——WOW——”\n'.repeat(30)

/**
 * exact holds for strings only, so a regular expression has to bring its own ^ and $. Hidden
 * copies of a text are left out, because a locator that finds two elements fails on a tap.
 */
const shown = (page: Page, text: string | RegExp) => page.getByText(text, { exact: true }).filter({ visible: true })
const counter = (page: Page) => shown(page, /^\d+ \/ \d+\s·/)
const title = (page: Page, name: string) => page.getByRole('heading', { name, exact: true })
const float = (page: Page) => button(page, /^豆卷：点一下/)
const drawer = (page: Page) => button(page, /往下拉回去接着读/)
const field = (page: Page) => page.getByRole('textbox', { name: '评论' })

async function numbers(page: Page) {
  // A counter like “3 / 7 · …” splits into “3 ” and “ 7 · …”; parseInt skips the blank and stops
  // at the first character that is no digit, which gives 3 and 7.
  const [at = 0, count = 0] = (await counter(page).innerText()).split('/').map((part) => Number.parseInt(part, 10))
  return { at, count }
}

/** That page is counted, and lies still over the whole width. */
async function restsOn(page: Page, number: number) {
  // The ^ and the blank before the slash keep page 1 from being taken for 11 or 12.
  await expect(counter(page)).toHaveText(new RegExp(`^${number} /`))
  // A page that is not laid out has no box and yields undefined, which is not 0, so the poll goes
  // on.
  await expect.poll(async () => (await page.getByTestId(`page ${number}`).boundingBox())?.x).toBe(0)
}

async function turnTo(page: Page, number: number) {
  // Goes forward only: from 2 to 5 it presses three times, and for a page already passed it does
  // nothing. Each turn must come to rest before the next key, or a key could fall into a moving
  // page.
  for (let { at } = await numbers(page); at < number; ) {
    await page.keyboard.press('ArrowRight')
    await restsOn(page, ++at)
  }
}

async function read(journey: Journey, params: object, signedIn = true) {
  await journey.open({ signedIn })
  await beLedTo(journey, 'WritingPost', params)
  await restsOn(journey.page, 1)
}

async function openDrawer(page: Page) {
  await button(page, /^讨论 \d+(，有新评论)?$/).tap()
  // A trial tap touches nothing, but waits until the handle is visible, has stopped moving and is
  // not covered. Gestures that follow can rely on its position.
  await drawer(page).tap({ trial: true })
}

/** Puts a finger down and moves it; the returned function lifts it. */
async function drag(page: Page, from: { x: number; y: number }, dx = 0, dy = 0) {
  // Playwright's touchscreen can only tap, so moving and holding go through the DevTools protocol
  // of Chromium.
  const touch = await page.context().newCDPSession(page)
  const send = (type: 'touchStart' | 'touchMove', share: number) =>
    touch.send('Input.dispatchTouchEvent', { type, touchPoints: [{ x: from.x + dx * share, y: from.y + dy * share }] })
  // With dx -260 from x 300 the finger passes 196, 144, 92 and ends at 40. Without a distance
  // there is no move at all, which makes it a long press for as long as the caller does not lift.
  const moves = dx || dy ? [0.4, 0.6, 0.8, 1] : []
  await send('touchStart', 0)
  for (const share of moves) await send('touchMove', share)
  return () => touch.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
}

/**
 * The first call puts the finger down and moves it, the second lifts it at once.
 */
const swipe = async (...how: Parameters<typeof drag>) => (await drag(...how))()

/** All in one go: a busy machine must not make a long press of it. */
async function flick(page: Page, from: { x: number; y: number }, dx: number, dy: number, { interrupted = false } = {}) {
  const touch = await page.context().newCDPSession(page)
  // The three events are sent without waiting for answers in between; the one session keeps them
  // in order.
  await Promise.all([
    touch.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [from] }),
    touch.send('Input.dispatchTouchEvent', { type: 'touchMove', touchPoints: [{ x: from.x + dx, y: from.y + dy }] }),
    touch.send('Input.dispatchTouchEvent', { type: interrupted ? 'touchCancel' : 'touchEnd', touchPoints: [] }),
  ])
}

async function cornerOf(thing: ReturnType<Page['locator']>, dx: number, dy: number) {
  const box = await thing.boundingBox()
  // A thing without a box has no corner, and an error here is clearer than a touch at a wrong
  // place.
  if (!box) throw new Error('it is not on the screen')
  return { x: box.x + dx, y: box.y + dy }
}

async function answer(page: Page, name: string, pressed = '好') {
  // The search stays within the dialog, because buttons such as 举报 and 删掉 stand on the page behind
  // it too.
  await page.getByRole('dialog', { name }).getByRole('button', { name: pressed, exact: true }).tap()
}

async function holdComment(page: Page, words: string) {
  // The comment may still be sliding with its list, so it has to be still before its corner is
  // measured.
  await shown(page, words).tap({ trial: true })
  const lift = await drag(page, await cornerOf(shown(page, words), 20, 10))
  await expect(page.getByRole('dialog', { name: '这条评论' })).toBeVisible()
  // The finger is lifted only when the dialog is there, so a slow machine cannot turn the long
  // press into a tap.
  await lift()
}

/** The characters of a page that lie wholly on its sheet, without blanks. */
const visibleOn = (page: Page, number: number) =>
  page.getByTestId(`page ${number}`).evaluate((leaf) => {
    const sheet = leaf.getBoundingClientRect()
    const range = document.createRange()
    let seen = ''
    for (const { firstChild: text } of leaf.querySelectorAll('[data-testid=words]')) {
      let at = 0
      // The loop goes by whole characters while a range counts UTF-16 units. An emoji of two units
      // therefore moves the position by 2, and the range never cuts it in half.
      for (const character of text?.textContent ?? '') {
        range.setStart(text!, at)
        at += character.length
        range.setEnd(text!, at)
        const { left, right, top, bottom } = range.getBoundingClientRect()
        // All four sides must lie within the sheet: a character cut by even a part of a pixel is
        // not counted.
        if (left >= sheet.left && right <= sheet.right && top >= sheet.top && bottom <= sheet.bottom) seen += character
      }
    }
    // Blanks and line breaks go, so the result can be compared with a body that was stripped in
    // the same way.
    return seen.replace(/\s/g, '')
  })

/** A title that finds no free lane waits a whole round, and then stays for seconds: the clock is moved by hand. */
async function catchTitle(page: Page, name: RegExp) {
  await expect(page.getByTestId('floating-title').first()).toBeVisible()
  // Needs page.clock.install() before the app opens. The clock can only be moved forward, and a
  // minute ahead leaves room for the time the test has used so far.
  await page.clock.pauseAt(Date.now() + 60_000)
  // At most 60 steps of 3.2 seconds, 192 seconds of page time. The clock stands between the steps,
  // so a title that is found is still there for the tap.
  for (let turn = 0; turn < 60 && (await button(page, name).count()) === 0; turn++) await page.clock.fastForward(3200)
  await button(page, name).tap()
  await page.clock.resume()
}

const writtenIn = (page: Page, family: string) =>
  expect(page.getByTestId('words').first()).toHaveCSS('font-family', family)

// Two widths and two fonts give four tests, since both change where the lines and pages break.
for (const viewport of [
  { width: 360, height: 740 },
  { width: 430, height: 932 },
]) {
  for (const family of ['LXGWWenKai', 'LongCang']) {
    test(`every character of every letter shows on one page, ${viewport.width} wide in ${family}`, async ({
      journey,
    }) => {
      const { page, world } = journey
      test.setTimeout(240_000)
      await page.setViewportSize(viewport)
      await page.emulateMedia({ reducedMotion: 'reduce' })
      await journey.open({ signedIn: true })
      const tight = addPost(world, { ...WRITTEN, body: OVERFLOWING, author: world.members.get('1')! })
      for (const { id, body } of [tight, ...readLetters()]) {
        await beLedTo(journey, 'WritingPost', { id })
        // The button names the font in use. It is looked for anew in each letter, so each letter
        // is expected to open in 文楷.
        if (family === 'LongCang') await button(page, '字体：文楷').tap()
        await writtenIn(page, family)
        const { count } = await numbers(page)
        // What the pages have not shown yet. If page 1 holds 100 of 250 characters, it must show
        // the first 100, and the other 150 are left for the pages after it.
        let left = body.replace(/\s/g, '')
        for (let number = 1; number <= count; number++) {
          await turnTo(page, number)
          const whole = (await page.getByTestId(`page ${number}`).getByTestId('words').allInnerTexts()).join('')
          // The length comes from the text that the page contains, cut off or not, and the words
          // from the letter. A character beyond the sheet makes the visible text shorter than
          // this, and one dropped or repeated between pages shifts it.
          const wanted = left.slice(0, whole.replace(/\s/g, '').length)
          await expect.poll(() => visibleOn(page, number), `${id}, page ${number}`).toBe(wanted)
          left = left.slice(wanted.length)
        }
        // Anything left here was on no page at all.
        expect(left, id).toBe('')
        await button(page, '返回').tap()
      }
    })
  }
}

test('fingers, keys and edges turn the pages, and the end leads into the discussion', async ({ journey }) => {
  const { page } = journey
  const middle = { x: 300, y: 400 }
  await read(journey, { id: DIALOGUE })
  await swipe(page, middle, -260)
  await restsOn(page, 2)
  // The browser may still be settling the swiped page, and would drop the next turn.
  await lookAgain(page)
  await page.mouse.click(380, 200)
  await restsOn(page, 3)
  await page.mouse.click(10, 200)
  await restsOn(page, 2)
  await dragByMouse(page, middle, -260)
  await restsOn(page, 3)
  await dragByMouse(page, middle, 260)
  await restsOn(page, 2)

  await swipe(page, middle, 0, -90)
  await expect(drawer(page)).toContainText('第 2 页')
  await expect(float(page)).toBeHidden()
  await drawer(page).tap({ trial: true })
  // A point 40 pixels left of the handle and 10 below its upper edge, so the finger takes hold
  // beside the button and not on it.
  const handle = await cornerOf(drawer(page), -40, 10)
  await swipe(page, handle, 0, 50)
  // The spring may have had a last half point to go when the handle was measured.
  await expect.poll(async () => (await cornerOf(drawer(page), -40, 10)).y).toBeCloseTo(handle.y, -1)
  // Pulled down by 50 the drawer springs back, by 80 it closes: the limit lies between the two.
  await swipe(page, handle, 0, 80)
  await expect(button(page, '讨论 6')).toBeVisible()

  // Begun before the pages are turned, because a request that was sent earlier would not be seen.
  const completed = page.waitForRequest((request) => Boolean(request.postData()?.includes('"completed":true')))
  const { count } = await numbers(page)
  await turnTo(page, count)
  await completed
  const lift = await drag(page, middle, -120)
  // The finger is still down here: the last page has to follow it and the mascot make room before
  // the drawer opens.
  await expect.poll(async () => (await cornerOf(page.getByTestId(`page ${count}`), 0, 0)).x).toBeLessThan(-24)
  await expect(float(page)).not.toBeInViewport()
  await lift()
  await expect(drawer(page)).toBeVisible()
  // Going back closes only the drawer; the letter stays at its last page.
  await page.goBack()
  await expect(drawer(page)).toBeHidden()
  await restsOn(page, count)

  await button(page, '苇溪边的阿禾').tap()
  await expect(button(page, '成为收信人')).toBeVisible()
  // The end of the last scroll may be told only now.
  await page.getByTestId('pages').dispatchEvent('scroll')
  await page.goBack()
  await restsOn(page, count)
})

test('the mascot is dragged without turning the page, keeps its place, and leads to its two screens', async ({
  journey,
}) => {
  const { page } = journey
  const place = () => cornerOf(float(page), 0, 0).then(({ x, y }) => [Math.round(x), Math.round(y)])
  await read(journey, { id: DIALOGUE })
  const from = await cornerOf(float(page), 12, 30)
  // The system takes the first drag away, and the second goes on from there.
  await flick(page, from, -100, -140, { interrupted: true })
  // The finger took hold at 12, 30 within the mascot, which is subtracted again to get its corner.
  await expect.poll(place).toEqual([from.x - 12 - 100, from.y - 30 - 140])
  await flick(page, await cornerOf(float(page), 12, 30), -200, -100)
  // It comes to rest at the left with 29 pixels beyond the edge. In height both drags add up: 140
  // + 100 = 240.
  const put = [-29, from.y - 30 - 240]
  await expect.poll(place).toEqual(put)
  await restsOn(page, 1)
  await expect(drawer(page)).toBeHidden()

  // With 29 pixels off the screen, a point 40 from its left side lies 11 pixels inside. The 12
  // used before would now miss the screen.
  const lift = await drag(page, await cornerOf(float(page), 40, 30))
  await expect(button(page, '菜单')).toBeVisible()
  await lift()
  await beLedTo(journey, 'WritingPost', { id: 'mint' })
  // The place holds for another letter too, not only for the one in which it was chosen.
  await expect.poll(place).toEqual(put)
  const { x, y } = await cornerOf(float(page), 40, 30)
  await page.touchscreen.tap(x, y)
  await expect(counter(page)).toBeHidden()
  await expect(button(page, '菜单')).toBeHidden()

  await button(page, '返回').tap()
  await float(page).press('Enter')
  await expect(button(page, '跟豆卷的聊天记录')).toBeVisible()
})

test('at the last page the mascot offers a dish, or an ear', async ({ journey }) => {
  const { page } = journey
  await read(journey, { id: 'milk-tea' })
  await turnTo(page, (await numbers(page)).count)
  await expect(float(page)).not.toBeInViewport()
  await button(page, '看看咸奶茶').tap()
  await expect(title(page, '菜品详情')).toBeVisible()
  await page.goBack()
  await button(page, '返回').tap()

  await beLedTo(journey, 'WritingPost', { id: 'library-days' })
  await turnTo(page, (await numbers(page)).count)
  await button(page, '跟豆卷说说 ›').tap()
  await expect(shown(page, /^刚读了一封信，心里有点难受$/)).toBeVisible()
})

test('a guest signs in to like, shares, and reports a comment and the letter', async ({ journey }) => {
  const { page, world } = journey
  await read(journey, { id: DIALOGUE }, false)
  await openDrawer(page)
  await expect(button(page, '起个网名，就能评论和点赞 →')).toBeVisible()
  await expect(button(page, '举报')).toBeHidden()
  await button(page, '点赞 7').tap()
  await signInByKeys(journey)
  // The guest's tap only led to signing in and counted nothing, so the like is given again and
  // makes 7 into 8.
  await button(page, '点赞 7').tap()
  await expect(button(page, '已赞 8')).toBeVisible()

  await button(page, '举报').tap()
  await answer(page, '举报这篇', '举报')
  await answer(page, '已收到')
  await holdComment(page, '灯换了吗？')
  await answer(page, '这条评论', '举报')
  await answer(page, '已收到')
  // Matching an array also fixes its length and order: two reports, the letter first.
  expect(reportsOf(world)).toMatchObject([
    { target_type: 'writing_post', target_id: DIALOGUE },
    { target_type: 'writing_comment', target_id: `${DIALOGUE}-4` },
  ])

  await page.context().grantPermissions(['clipboard-read', 'clipboard-write'])
  await button(page, '分享到朋友圈').tap()
  // The s flag lets the dots run over line breaks in the shared text.
  await expect(page.getByRole('dialog')).toContainText(/教我爸打视频.*….*在岚禾读全文和 AI 讨论：http.*phone-lesson/s)
})

test('a writer deletes their own letter, which then tells that it is gone', async ({ journey }) => {
  const { page, world } = journey
  journey.allowConsole(/status of 404/)
  // Ten minutes is longer than the test may last, so no comment comes and the note about waiting
  // stays.
  commentersOf(world).waitMs = 600_000
  await journey.open({ signedIn: true })
  const { id } = addPost(world, { ...WRITTEN, author: world.members.get('1')! })
  await beLedTo(journey, 'WritingPost', { id })
  await button(page, /看大家怎么说 →/).tap()
  await expect(shown(page, '网友们正在读，评论会在这几分钟里陆续出现…')).toBeVisible()
  // Blanks alone are no comment.
  await field(page).fill('  ')
  await expect(button(page, '发')).toBeDisabled()
  await button(page, '删掉').tap()
  await answer(page, '删掉这篇？', '删掉')
  await beLedTo(journey, 'WritingPost', { id })
  expect(postsOf(world)).toEqual([])
  await expect(page.getByRole('alert')).toHaveText('这封信不在了')
})

test('the bar opens on page 5 without losing the place, and nothing that is done meanwhile restarts the sound', async ({
  journey,
}) => {
  const { page, world, plan } = journey
  journey.allowConsole(/ERR_/)
  await page.setViewportSize({ width: 360, height: 740 })
  await watchSound(page)
  await read(journey, { id: 'shoe-stall' })
  await turnTo(page, 5)
  // Page numbers shift when the bar takes room from the sheets, so the place is recognised by its
  // first eight characters.
  const opening = (await visibleOn(page, 5)).slice(0, 8)
  const before = await numbers(page)
  await button(page, '听').tap()
  await expect.poll(async () => (await numbers(page)).count).toBeGreaterThan(before.count)
  const { at } = await numbers(page)
  await restsOn(page, at)
  await expect.poll(() => visibleOn(page, at)).toContain(opening)
  await button(page, '关闭朗读').tap()
  await restsOn(page, 5)

  await button(page, '听').tap()
  await button(page, '播放').tap()
  await speaks(page, /shoe-stall/)
  await openDrawer(page)
  await button(page, /^点赞/).tap()
  await expect(button(page, /^已赞/)).toBeVisible()
  // However late the post comes again, the list goes on to the answer that it brings.
  const reloads: Route[] = []
  // The first reload is kept unanswered until continue() is called below. Meanwhile the user's own
  // comment has to be in view already.
  await page.route('**/posts/shoe-stall?*', (route) => reloads.push(route), { times: 1 })
  await field(page).fill('想起我爸的摊子了')
  await button(page, '发').tap()
  await expect(shown(page, /^想起我爸的摊子了$/)).toBeInViewport()
  await expect.poll(() => reloads.length).toBe(1)
  await reloads[0]?.continue()
  // The server's last comment is the answer to the user's own, and it can reach the page only with
  // the reload that was held.
  const answered = postById(world, 'shoe-stall').comments.at(-1)!.body
  await expect(shown(page, answered)).toBeInViewport({ ratio: 1 })
  await expect(shown(page, /^长按他人评论/)).toBeInViewport()
  await restsOn(page, at)

  // A reload that is lost takes nothing away, and is made up for.
  await plan({ path: '/api/writing/posts/shoe-stall?', drop: true })
  const lost = page.waitForEvent('requestfailed', (request) => request.url().includes('/shoe-stall?'))
  await field(page).fill('再说一句')
  await button(page, '发').tap()
  await expect(field(page)).toHaveValue('')
  // Typed after the field was emptied and before the reload has succeeded: neither the loss nor
  // the second attempt may wipe it out.
  await field(page).fill('还有')
  await lost
  await page.waitForResponse('**/posts/shoe-stall?*')
  await expect(field(page)).toHaveValue('还有')
  await restsOn(page, at)
  // One start and one voice in all: liking, commenting and both reloads left the sound alone.
  expect([await starts(page), (await voices(page)).length]).toEqual([1, 1])
})

test('the next letter waits for a comment, takes the sleep timer along, and comes under an author’s page', async ({
  journey,
}) => {
  const { page } = journey
  await watchSound(page)
  await read(journey, { id: 'mint', queue: ['mint', 'untitled', 'milk-tea'], autoListen: true })
  await speaks(page, /mint/)
  await button(page, '定时关').tap()
  await openDrawer(page)
  // An unfinished comment holds the next letter back, even after the sound has ended and the
  // drawer is closed. Once it is emptied and the drawer closed again, the letter moves on.
  await field(page).fill('写到一半')
  await hearOut(page)
  await drawer(page).tap()
  await expect(button(page, '播放')).toBeVisible()
  await openDrawer(page)
  await expect(field(page)).toHaveValue('写到一半')
  await field(page).fill('')
  await drawer(page).tap()
  await expect(title(page, '无题')).toBeVisible()
  await expect(button(page, '15 分钟后关')).toBeVisible()

  await turnTo(page, (await numbers(page)).count)
  await page
    .getByTestId('pages')
    .getByRole('button')
    .filter({ has: page.locator('img') })
    .tap()
  await expect(button(page, '成为收信人')).toBeVisible()
  // Reading aloud goes on under the writer's page, and the change to the third letter must not
  // push that page away. Going back then shows the new letter.
  await speaks(page, /untitled/)
  await hearOut(page)
  await speaks(page, /milk-tea/)
  await expect(button(page, '成为收信人')).toBeVisible()
  await page.goBack()
  await expect(title(page, '姥姥的奶茶')).toBeVisible()
  await turnTo(page, 2)
  await button(page, '返回').tap()
  await expect(button(page, '菜单')).toBeVisible()
  // Leaving the reader ends the sound.
  await expect.poll(() => sounding(page)).toEqual([])
})

test('the next letter does not wait for the discussion of one that is gone, and comes although it is lost at first', async ({
  journey,
}) => {
  const { page, plan } = journey
  journey.allowConsole(/status of 404|ERR_/)
  await watchSound(page)
  await read(journey, { id: 'mint', queue: ['mint', 'untitled'], autoListen: true })
  await speaks(page, /mint/)
  await openDrawer(page)
  // Planned only after the letter has loaded, so it meets the reload that follows the comment.
  await plan({ path: '/api/writing/posts/mint?', status: 404, body: { error: '这封信不在了' } })
  await field(page).fill('真凉')
  await button(page, '发').tap()
  await expect(page.getByRole('alert')).toHaveText('这封信不在了')
  await plan({ path: '/api/writing/posts/untitled?', drop: true })
  await hearOut(page)
  // The failure is told first; then the letter comes without anything being pressed.
  await expect(page.getByRole('alert')).toHaveText('网络连不上')
  await expect(title(page, '无题')).toBeVisible()
  await speaks(page, /untitled/)
})

test('a letter is written, floats on the stage, is read, heard and talked about, and a stranger is blocked', async ({
  journey,
}) => {
  const { page, world } = journey
  // Neither the polishing nor the first comments take time, so the counts below can be relied on.
  paceOf(world).polishMs = 0
  commentersOf(world).waitMs = 0
  // Titles that rise never stand still for a tap.
  await page.emulateMedia({ reducedMotion: 'reduce' })
  await watchSound(page)
  await page.clock.install()
  await journey.open({ signedIn: true, storage: { lanhe_first_meet: '1' } })
  writerOf(world.members.get('1')!).avatarUrl = '/avatar.png'
  await beLedTo(journey, 'WritingEditor', { mode: 'type' })
  const words = '门口的树还在。今天路过老房子，我在树底下站了很久，想起小时候在这里等妈妈下班。'
  await page.getByRole('textbox', { name: '正文', exact: true }).fill(words)
  await button(page, '整理并发布').tap()
  await button(page, '就这样发').tap()
  await expect(button(page, '会员与订单')).toBeVisible()
  // Comes from a writer who is not the reader, since one's own comment offers nobody to block.
  addComment(world, postsOf(world)[0]!, anyoneById(world, 'w5')!, { body: '一棵树有什么好写的' })

  await page.goBack()
  await beLedTo(journey, 'WritingHome')
  await catchTitle(page, /：门口的树还在$/)
  await expect(title(page, '门口的树还在')).toBeVisible()
  // The text has no blanks, so it can be compared unstripped, and it fits on one page.
  await expect.poll(() => visibleOn(page, 1)).toBe(words)

  await button(page, '听').tap()
  await button(page, '念完下一封 开').tap()
  await button(page, '播放').tap()
  await speaks(page, /readings/)

  await openDrawer(page)
  // Four comments by the AI and the one added above make 5. The user's own and the AI's answer to
  // it then make 7, of which 5 are by the AI.
  await expect(title(page, '讨论 5（AI 4）')).toBeVisible()
  await field(page).fill('谢谢你们来读')
  await button(page, '发').tap()
  await expect(title(page, '讨论 7（AI 5）')).toBeVisible()
  await expect(shown(page, /^谢谢你们来读$/)).toBeInViewport()

  await holdComment(page, '一棵树有什么好写的')
  await answer(page, '这条评论', '拉黑这个人')
  await expect(shown(page, '一棵树有什么好写的')).toHaveCount(0)
  await drawer(page).tap()
  await button(page, '返回').tap()
  await button(page, '我的主页').tap()
  await lookAgain(page)
  await button(page, '会员与订单').tap()
  await lookAgain(page)
  await button(page, '已拉黑用户').tap()
  await expect(button(page, '解除拉黑：修鞋的儿子')).toBeVisible()
})
