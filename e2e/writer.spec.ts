import type { Page } from '@playwright/test'
import { pngOf } from '../server/media/picture'
import { paceOf } from '../server/routes/writing/drafts'
import { deskOf } from '../server/writing/drafts'
import { postsOf } from '../server/writing/posts'
import { anyoneById, writerOf } from '../server/writing/writers'
import { expect, type Journey, test } from './app'
import { beLedTo, button, fromDrawer, hear, holdAnswer, holdBack, pressTalk, signInByKeys, talkAWhile } from './steps'

const SENTENCE = '嗯，今天路过老房子，门口的树还在'
const REFUSED = /status of 40\d/

const shown = (page: Page, text: string | RegExp) => page.getByText(text).filter({ visible: true })
const choice = (page: Page, name: string | RegExp) => page.getByRole('radio', { name, exact: true })
const nameField = (page: Page) => page.getByRole('textbox', { name: '网名' })

async function answer(page: Page, title: string, message: string, pressed = '好') {
  const dialog = page.getByRole('dialog', { name: title })
  await expect(dialog).toContainText(message)
  await dialog.getByRole('button', { name: pressed, exact: true }).tap()
}

async function publishOneLetter({ page, world }: Journey) {
  await expect(page.getByLabel('整理后的正文')).toHaveValue('今天路过老房子，门口的树还在。')
  await button(page, '就这样发').tap()
  await expect(shown(page, /^✅ 发布成功！/)).toBeVisible()
  await expect(button(page, '看这一篇：今天路过老房子')).toContainText('刚发布')
  expect(postsOf(world)).toMatchObject([{ title: '今天路过老房子' }])
  expect(deskOf(world.members.get('1')!).drafts).toHaveLength(1)
  // Back is the square, which has the letter by now.
  await page.goBack()
  await expect(page.frameLocator('iframe').getByRole('link', { name: /^今天路过老房子/ })).toBeVisible()
}

test("a guest's sentence becomes one letter, through the sign-in", async ({ journey }) => {
  const { page, world } = journey
  paceOf(world).polishMs = 0
  journey.allowConsole(/status of 401/)
  await journey.open()
  await button(page, '大家在写').tap()
  await expect(shown(page, '按住说 · 写一篇')).toBeVisible()
  await hear(journey, { text: SENTENCE })
  const lift = await pressTalk(page)
  await talkAWhile(journey)
  await lift()
  await expect(shown(page, `「${SENTENCE}」`)).toBeVisible()
  await button(page, '留手机号，寄出这封信').tap()
  await signInByKeys(journey)
  await publishOneLetter(journey)
})

test("a new member's sentence becomes one letter, through an avatar drawn after a photo", async ({ journey }) => {
  const { page, world } = journey
  journey.allowConsole(REFUSED)
  paceOf(world).polishMs = 0
  await journey.open({ signedIn: true })
  await button(page, '大家在写').tap()
  await button(page, '打字').tap()
  await page.getByRole('textbox', { name: /^想写什么，打几句/ }).fill(SENTENCE)
  await button(page, '好').tap()
  await choice(page, '女').tap()
  await button(page, '让豆卷照这些画出来').tap()
  await answer(page, '再选一下', '你是几零后？')
  await choice(page, '90后').tap()
  for (const name of ['猫', '骑马', '读书']) await page.getByRole('checkbox', { name }).tap()

  await button(page, '上传一张喜欢的照片（可不传）').tap()
  const library = page.waitForEvent('filechooser')
  await answer(page, '传一张喜欢的照片', '不画你的长相', '去相册选')
  const buffer = pngOf(300, 100, (x) => (x >= 100 && x < 200 ? [0, 200, 0] : [200, 0, 0]))
  await (await library).setFiles({ name: 'wide.png', mimeType: 'image/png', buffer })
  await expect(button(page, '用这张当参考（点一下拿掉）')).toBeVisible()

  const drawing = page.waitForRequest('**/avatar/generate')
  await button(page, '让豆卷照这些画出来').tap()
  const { photo, ...tags } = (await drawing).postDataJSON()
  expect(tags).toEqual({ gender: '女', era: '90后', hobbies: ['猫', '骑马', '读书'], style: '草原插画' })
  const cut = await page.evaluate(async (base64) => {
    const bitmap = await createImageBitmap(await (await fetch(`data:image/jpeg;base64,${base64}`)).blob())
    const canvas = new OffscreenCanvas(100, 100).getContext('2d')!
    canvas.drawImage(bitmap, 0, 0)
    return { size: [bitmap.width, bitmap.height], greenAtEdge: canvas.getImageData(5, 50, 1, 1).data[1]! > 150 }
  }, photo)
  expect(cut).toEqual({ size: [100, 100], greenAtEdge: true })

  await expect(button(page, '再摇一次（今天还剩 4 次）')).toBeVisible()
  await expect(button(page, '就它了')).toBeDisabled()
  await expect(choice(page, /个头像/).locator('img')).toHaveCount(6)
  await choice(page, /^第 2 个头像/).tap()
  await button(page, '就它了').tap()
  await expect(nameField(page)).toBeFocused()
  await nameField(page).fill('岚禾客服')
  await button(page, '好了，去写').tap()
  await answer(page, '这个网名不行', '太像官方')
  await nameField(page).fill('树下的人')
  await button(page, '好了，去写').tap()
  await publishOneLetter(journey)
})

test('my writing: a name, a ready-made avatar, a draft to go on with, and all of it to take away', async ({
  journey,
}) => {
  const { page, world, url } = journey
  paceOf(world).polishMs = 0
  await journey.open({ signedIn: true })
  const post = async (path: string, data = {}) =>
    (
      await page.request.post(`${url}/api/writing/drafts${path}`, { data, headers: { 'x-token': 'journey-token' } })
    ).json()
  const { draft } = await post('', { body: '下雪了，想家' })
  await post(`/${draft.id}/polish`)
  await post(`/${draft.id}/publish`)
  await post('', { body: '写到一半的信' })
  await post('', { kind: 'book', title: '我的村子', body: '村口有口井' })

  await fromDrawer(journey, '会员与订单')
  await button(page, /头像和网名/).tap()
  await expect(shown(page, '现在显示为：写信人1　文章 1 篇　草稿 2 篇')).toBeVisible()
  await expect(button(page, /^《我的村子》 1 章 · 5 字 · 上次口述 /)).toBeVisible()
  await expect(button(page, /下雪了，想家。/)).toBeVisible()
  await expect(button(page, '保存')).toBeDisabled()
  await nameField(page).fill(' 井边人 ')
  await button(page, '保存').tap()
  await answer(page, '好了', '以后大家看到的就是「井边人」')

  const arrive = await holdBack(page, '**/avatar/presets')
  await button(page, '做一个你（画个头像）').tap()
  const placeOfTag = async () => (await choice(page, '男').boundingBox())?.y
  const before = await placeOfTag()
  arrive()
  await expect(choice(page, '现成的头像 3')).toBeVisible()
  expect(await placeOfTag(), 'nothing slips from under a finger').toBe(before)
  await choice(page, '现成的头像 3').tap()
  await expect(nameField(page)).toHaveValue('井边人')
  await button(page, '好了，去写').tap()
  await expect(button(page, '换个头像')).toBeVisible()

  await nameField(page).fill('没保存的')
  await button(page, /^写到一半的信 6 字 · \d\d-\d\d$/).tap()
  const letter = page.getByRole('textbox').filter({ hasText: '写到一半的信' })
  await expect(letter).toBeVisible()
  const save = await holdBack(page, '**/api/writing/drafts/*')
  await letter.fill('写到一半的信。')
  await page.goBack()
  await expect(nameField(page)).toHaveValue('井边人')
  save()
  await expect(button(page, /^写到一半的信。 7 字 · /)).toBeVisible()

  await page.context().grantPermissions(['clipboard-read', 'clipboard-write'])
  await button(page, /^导出我全部的文章和草稿/).tap()
  await expect(page.getByRole('dialog', { name: '我的文字（岚禾导出）' })).toContainText(
    /## 下雪了.*想家。.*写到一半的信.*## 我的村子（草稿）.*村口有口井/s,
  )
})

test("a guest signs in to receive an author's letters, and meets an AI commenter", async ({ journey }) => {
  const { page, plan, world } = journey
  journey.allowConsole(/status of 503|ERR_/)
  await page.setViewportSize({ width: 360, height: 740 })
  writerOf(anyoneById(world, 'w2')!).nickname = 'grassland_writer88'
  await journey.open()
  await beLedTo(journey, 'WritingAuthor', { id: 'w2' })
  await expect(button(page, '成为收信人')).toBeInViewport({ ratio: 1 })
  await button(page, '成为收信人').tap()
  const oldPageComes = await holdAnswer(page, '**/api/writing/users/w2')
  await signInByKeys(journey)
  await expect(shown(page, '写了 1 封信　3 位收信人')).toBeVisible()

  await plan({ path: '/api/writing/users/w2/follow', status: 503, body: { error: '正忙' } })
  await button(page, '成为收信人').tap()
  await answer(page, '没关注上', '正忙')
  await plan({ path: '/api/writing/users/w2/follow', body: {} })
  await button(page, '成为收信人').tap()
  await answer(page, '没关注上', '服务器没有回完整')
  // The server does it, but neither its answer nor a look at the page comes through.
  await plan({ path: '/api/writing/users/w2/follow', drop: 'after' })
  await plan({ path: '/api/writing/users/w2', method: 'GET', drop: true })
  await button(page, '成为收信人').tap()
  await answer(page, '没关注上', '网络连不上')
  await button(page, '成为收信人').tap()
  await expect(button(page, '已是收信人')).toBeVisible()
  await oldPageComes()
  await expect(button(page, '已是收信人')).toBeVisible()
  await expect(shown(page, '（真人 3 · AI 1）')).toBeVisible()

  await button(page, '夜班灯').tap()
  await expect(shown(page, '聊得来：加班 · 想家 · 城市夜晚')).toBeVisible()
  await expect(button(page, /最后一排的小伙子/)).toBeVisible()
  await plan({ path: '/api/writing/users/w2', status: 503, body: { error: '正忙' } })
  await page.goBack()
  await expect(page.getByRole('alert')).toHaveText('正忙')
})
