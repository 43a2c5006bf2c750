import { readFile } from 'node:fs/promises'
import type { Page, Route } from '@playwright/test'
import { measure } from '../server/media/picture'
import { moveOrder, ordersOf, payOrder, placeOrder } from '../server/ordering/orders'
import { publicReviews, wallOf } from '../server/reviews/wall'
import { expect, type Journey, test } from './app'
import { basket, button, fromDrawer, holdBack, lookAgain, signInByKeys, tell, watchFor } from './steps'

const PHOTOS = ['bone_marrow-wide', 'chuanr-story', 'milk_tea-square'].map((shot) => `server/seed/photos/${shot}.jpg`)

const cards = (page: Page) => button(page, /的晒单$/)

async function openCheckin(journey: Journey) {
  await tell(journey, '我要晒单')
  await expect(journey.page.getByText('晒哪一单？')).toBeVisible()
}

async function openWall(journey: Journey) {
  await journey.open()
  await openCheckin(journey)
  await button(journey.page, '看大家晒的 ›').tap()
}

/** Holds the requests to an address; the returned function gives them one by one. */
async function hold(page: Page, address: string) {
  const held: Route[] = []
  await page.route(address, (route) => void held.push(route))
  return async () => {
    await expect.poll(() => held.length).toBeGreaterThan(0)
    return held.shift() as Route
  }
}

/** The picture that a button shares: its type, its shape, its corner's opacity, and the colour at a share of its sides. */
async function sharedBy(page: Page, name: string, at: [x: number, y: number]) {
  const [download] = await Promise.all([page.waitForEvent('download'), button(page, name).tap()])
  await download.saveAs(test.info().outputPath(download.suggestedFilename()))
  const bytes = await readFile(await download.path())
  const colourAt = (at: [x: number, y: number]) =>
    page.evaluate(
      async ([base64, x, y]) => {
        const picture = await createImageBitmap(await (await fetch(`data:;base64,${base64}`)).blob())
        const canvas = new OffscreenCanvas(1, 1).getContext('2d')
        canvas?.drawImage(picture, -x * picture.width, -y * picture.height)
        return [...(canvas?.getImageData(0, 0, 1, 1).data ?? [])]
      },
      [bytes.toString('base64'), ...at] as const,
    )
  return { ...measure(bytes), corner: (await colourAt([0, 0]))[3], colour: await colourAt(at) }
}

/** Scrolls down (1) or up (-1), a screen at a time, until something holds. */
async function wheelTo(page: Page, way: 1 | -1, until: () => Promise<unknown>) {
  await page.mouse.move(195, 400)
  await expect(async () => {
    await page.mouse.wheel(0, way * 700)
    await until()
  }).toPass({ intervals: [20] })
}

test('whose sign-in has ended is led to a new one, and then sends the same review', async ({ journey }) => {
  const { page, world } = journey
  journey.allowConsole(/status of 401/)
  await journey.open({ signedIn: true })
  const member = world.members.get('1')!
  payOrder(world, placeOrder(world, member, '', { items: [{ id: 'chuanr', qty: 1 }], payment_method: 'alipay' }))
  await openCheckin(journey)
  await page.getByLabel('说两句').fill('孜然很香')
  await button(page, '会再来').tap()
  world.sessions.clear()
  await button(page, /^发出去/).tap()
  await button(page, '去登录').tap()
  await signInByKeys(journey)
  await expect(button(page, '去登录')).toBeHidden()
  await button(page, /^发出去/).tap()
  await expect(page.getByText('孜然很香，会再来').first()).toBeVisible()
  expect(publicReviews(world)[0]).toMatchObject({ text: '孜然很香，会再来' })
})

test('from an order to its posters, its points and the wall', async ({ journey }) => {
  const { page, world } = journey
  ordersOf(world).delayFactor = Number.POSITIVE_INFINITY
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write'])
  await journey.open({ signedIn: true })
  await fromDrawer(journey, '菜单点餐')
  await page.getByLabel('把炭烤牛骨髓加入购物车').tap()
  await basket(page).tap()
  await page.getByRole('radio', { name: '🥡 打包带走' }).tap()
  await page.getByRole('button', { name: '下单并去支付宝付款' }).tap()
  await button(page, '允许').tap()
  await expect(page.getByText(/^✓ 支付宝已付款 ¥/)).toBeVisible()
  for (const order of ordersOf(world).all) moveOrder(world, order, 'done')

  await button(page, '📸 晒单赚积分 · 一键生成海报发朋友圈').tap()
  await expect(page.getByText(/^我的取餐号 · \d{4}\.\d\d\.\d\d$/)).toBeVisible()
  await expect(page.getByText('进去后说：是 13800138000 介绍我来的')).toBeVisible()
  const invitation = await sharedBy(page, '📸 分享海报 · 晒单赚积分', [0.1, 0.1])
  expect(invitation).toMatchObject({ type: 'image/png', corner: 0, colour: [0x0a, 0x1f, 0x15, 0xff] })
  await page.getByRole('link', { name: /back$/ }).last().tap()
  await button(page, '回首页找岚禾聊天 ›').tap()

  await openCheckin(journey)
  await expect(page.getByRole('radio', { name: /^打包 · \d+月\d+日 · 取餐号 101/ })).toBeChecked()
  const nextUpload = await hold(page, '**/api/reviews/photo')
  await button(page, '拍照或从相册选').tap()
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), button(page, '从相册选').tap()])
  await chooser.setFiles(PHOTOS)

  await (await nextUpload()).continue()
  const second = await nextUpload()
  await expect(button(page, '拍照或从相册选')).toBeDisabled()
  await button(page, '发出去 · 领 3 积分').tap()
  await expect(page.getByText('照片还在传，等一下')).toBeVisible()
  await button(page, '删掉这张').last().tap()
  await second.continue()
  journey.allowConsole(/status of 500/)
  const told = await watchFor(page, '图片没存上')
  await (await nextUpload()).fulfill({ status: 500, json: { error: '图片没存上' } })
  await told()
  await expect(button(page, '删掉这张')).toHaveCount(1)

  await button(page, '4 星').tap()
  await page.getByRole('textbox', { name: '说两句' }).fill('骨髓很香。')
  await button(page, '会再来').tap()
  await button(page, '发出去 · 领 3 积分').tap()
  await expect(page.getByText('+3 积分 + 霸王早餐')).toBeInViewport()
  await expect(page.getByText('已经上墙了，现在一共 23 积分')).toBeVisible()
  await expect(page.getByText('★★★★☆ 已上墙')).toBeAttached()
  expect(publicReviews(world)[0]).toMatchObject({ stars: 4, text: '骨髓很香，会再来', photos: [{ w: 720, h: 405 }] })

  await button(page, '复制我写的话').tap()
  await expect(button(page, '已复制')).toBeVisible()
  expect(await page.evaluate('navigator.clipboard.readText()')).toBe(
    '骨髓很香，会再来\n#岚禾LANHE #苇溪庄美食 #北京青岗',
  )
  const poster = await sharedBy(page, '发朋友圈 / 分享', [0.1, 0.02])
  const [red = 0, , blue = 0] = poster.colour
  expect(poster.type).toBe('image/jpeg')
  expect(red - blue, 'the brown table of the photo').toBeGreaterThan(40)

  await button(page, '看看大家晒的').tap()
  await expect(cards(page).first()).toContainText('骨髓很香，会再来')
  await expect(cards(page).first()).toContainText('牧民8000 · 打包')
})

test('a guest signs in; a review whose reply was lost is not sent twice', async ({ journey }) => {
  const { page, world } = journey
  const member = { id: '1', name: '牧民8000', phone: '13800138000', points: 20, extra: {} }
  world.members.set('1', member)
  payOrder(world, placeOrder(world, member, '', { items: [{ id: 'chuanr', qty: 1 }], payment_method: 'alipay' }))
  await journey.open()
  await openCheckin(journey)
  await button(page, '去登录').tap()
  await signInByKeys(journey)

  await button(page, '羊肉串很好吃').tap()
  journey.allowConsole(/ERR_FAILED/)
  let sends = 0
  const field = page.getByRole('textbox', { name: '说两句' })
  await page.route('**/api/reviews', async (route) => {
    sends++
    await field.fill('等了二十分钟')
    await route.fetch()
    await route.abort()
  })
  await button(page, '发出去 · 领 1 积分').tap()
  await expect(page.getByText('没发出去，再试一次')).toBeVisible()
  await expect(field).toHaveValue('羊肉串很好吃')
  await button(page, '发出去 · 领 1 积分').tap()
  // The page moves up once the result is drawn, and a press meanwhile would miss its button.
  await expect(page.getByText('刚才那条已经发出去了', { exact: true })).toBeInViewport()
  expect([sends, member.points]).toEqual([1, 21])
  await lookAgain(page)

  await button(page, '再晒一单').tap()
  await expect(page.getByText(/^最近 30 天没有能晒的单.*现在登录的是 138\*{4}8000。$/s)).toBeVisible()
})

test('no card moves when figures, pictures or a further page arrive', async ({ journey }) => {
  const { page } = journey
  const arrive = await holdBack(page, /\/media\/guests\/|\/api\/reviews\/stats/)
  await openWall(journey)
  const placeOf = (name: string) => button(page, `${name} 的晒单`).boundingBox()
  const places = () => Promise.all(['阿古拉', '老周', '其其格', '宝音'].map(placeOf))
  const before = await places()
  arrive()
  await expect(page.getByRole('tab', { name: '全部' })).toBeVisible()
  await expect(button(page, '宝音 的晒单').locator('img')).toHaveJSProperty('naturalHeight', 453)
  expect(await places()).toEqual(before)

  await wheelTo(page, 1, () => expect(button(page, '再看看')).toBeInViewport({ ratio: 1, timeout: 100 }))
  await expect(button(page, '阿古拉 的晒单')).toHaveCount(0)
  await button(page, '再看看').tap()
  await expect(button(page, '再看看')).toBeHidden()
  await wheelTo(page, 1, () => expect(button(page, '开业那天来的 的晒单')).toBeInViewport({ timeout: 100 }))
  await wheelTo(page, -1, () => expect(page.getByText('平均星级')).toBeInViewport({ timeout: 100 }))
  await page.mouse.wheel(0, -700)
  await expect.poll(places).toEqual(before)
})

test('the orders stay where they are when the figures arrive', async ({ journey }) => {
  const { page } = journey
  const arrive = await holdBack(page, '**/api/reviews/stats')
  await journey.open()
  await openCheckin(journey)
  const place = async () => (await page.getByText('晒哪一单？').boundingBox())?.y
  const before = await place()
  arrive()
  await expect(page.getByText('🌅 带图晒单，再送一份霸王早餐')).toHaveCSS('opacity', '1')
  expect(await place()).toBe(before)
})

test('from a dish to its reviews: one is read, liked and reported', async ({ journey }) => {
  const { page } = journey
  await journey.open()
  await fromDrawer(journey, '菜单点餐')
  await page.getByRole('button', { name: /^炭烤牛骨髓/ }).tap()
  await button(page, '看全部 ›').tap()
  await expect(page.getByRole('tab', { name: '炭烤牛骨髓 2', selected: true })).toBeInViewport({ ratio: 1 })
  await expect(cards(page)).toHaveCount(2)

  await button(page, '宝音 的晒单').tap()
  await expect(page.getByText('左右滑看 3 张')).toBeVisible()
  await button(page, '👍 有用 22').tap()
  await button(page, '👍 有用 23').tap()
  await button(page, '举报').tap()
  journey.allowConsole(/status of 503/)
  await journey.plan({ path: '/api/reviews/rv8/report', status: 503 })
  await button(page, '广告或二维码').tap()
  await expect(page.getByText('没发出去，再试一次')).toBeVisible()
  await button(page, '广告或二维码').tap()
  await expect(page.getByText('收到了，我们会尽快核实处理')).toBeVisible()
  await expect(button(page, '👍 有用 23')).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(button(page, '关')).toBeHidden()

  await page.getByRole('tab', { name: '全部' }).tap()
  await expect(cards(page).first()).toContainText('阿古拉')
})

test('a wall that did not load says so; an empty one invites, and shows the restaurant’s own photos', async ({
  journey,
}) => {
  const { page, world } = journey
  wallOf(world).entries = []
  journey.allowConsole(/status of 503/)
  await page.route('**/api/reviews?limit=30', (route) => route.fulfill({ status: 503 }), { times: 1 })
  await openWall(journey)
  await expect(page.getByText('晒单没加载出来')).toBeVisible()
  await button(page, '再试一次').tap()
  await expect(page.getByText('第一批晒图的人，等你来')).toBeVisible()
  await button(page, '奶皮堡').tap()
  await expect(page.getByRole('tab', { name: '汉堡' })).toBeVisible()
})
