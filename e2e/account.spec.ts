import { expect, type Journey, test } from './app'
import { button, enterCode, expectAboveKeyboard, fromDrawer, lookAgain, PHONE, talkAWhile, watchFor } from './steps'

const openRegister = async (journey: Journey) => {
  await fromDrawer(journey, '登录或注册')
  await expect(journey.page.getByText('来，把手机号告诉我')).toBeVisible()
}

const becomeMember = async (journey: Journey) => {
  const welcomed = await watchFor(journey.page, '成了！你现在是岚禾会员。')
  await enterCode(journey)
  await welcomed()
}

test('a new member signs in by keys and is still known when the server does not answer', async ({ journey }) => {
  const { page, world } = journey
  await journey.open({ storage: { lanhe_age_skip_until: '0' } })
  await openRegister(journey)
  await page.getByRole('button', { name: '打字输入' }).click()
  await page.getByLabel('手机号', { exact: true }).fill('+86 138-0013-8000')
  await page.getByRole('button', { name: '发送' }).click()
  await expect(page.getByText('138 0013 8000')).toBeVisible()
  await expectAboveKeyboard(page, page.getByLabel('短信验证码'), 580)
  await becomeMember(journey)
  expect(world.members.get('1')).toMatchObject({ phone: PHONE, name: '牧民8000' })
  await expect(page.getByText('来，把手机号告诉我')).toBeHidden()

  // Only a signed-in member is asked for an age.
  journey.allowConsole(/ERR_FAILED/)
  await page.route('**/api/me', (route) => route.abort())
  await page.reload()
  await page.getByLabel('生日').fill('98-6-18')
  await page.getByRole('button', { name: '26–35 岁' }).click()
  await expect(page.getByText('生日写成 1995-06-18 这样，或者空着')).toBeVisible()
  await page.getByLabel('生日').fill('1998-6-18')
  await page.getByRole('button', { name: '26–35 岁' }).click()
  await expect(page.getByText('选一下你的年龄段')).toBeHidden()
  expect(world.members.get('1')?.extra.age).toEqual({ age_range: '26-35', birthday: '1998-6-18' })
})

test('the number is spoken while the button is held', async ({ journey }) => {
  const { page, url } = journey
  await journey.open()
  await openRegister(journey)
  await page.request.post(`${url}/control/hear`, { data: { text: '我念一下，幺三八零零幺三八零零零' } })
  const talk = page.getByRole('button', { name: '按住 说话' })
  // The finger is up before the microphone is ready, however slow the finger is.
  const letReady = await page.evaluateHandle(() => {
    const query = navigator.permissions.query.bind(navigator.permissions)
    const { promise, resolve } = Promise.withResolvers<void>()
    navigator.permissions.query = (wanted) => promise.then(() => query(wanted))
    return resolve
  })
  await talk.click()
  await letReady.evaluate((resolve) => resolve())
  await expect(page.getByText('要一直按住再念号码，念完再松手。')).toBeVisible()

  await talk.hover()
  await page.mouse.down()
  await expect(page.getByText('松开 结束')).toBeVisible()
  await talkAWhile(journey)
  await page.mouse.up()
  await expect(page.getByText('138 0013 8000')).toBeVisible()
  await becomeMember(journey)
})

test('news come one after another and are told once', async ({ journey }) => {
  const { page } = journey
  const item = { id: 'a1', title: '周末篝火晚会', body: '周六晚上七点', cta: { label: '看看', path: '.example.com' } }
  await journey.plan({ path: '/api/app/update-gift', body: { ok: true, points: 5 } })
  await journey.plan({ path: '/api/app/update?', body: { has_update: true, latest: '2.0', gift_ready: true } })
  await journey.plan({ path: '/api/announcements/current', times: 2, body: { item } })
  await journey.open()
  await expect(page.getByText('送你 5 积分')).toBeVisible()
  for (const name of ['收下了', '以后再说', '看看']) {
    await page.getByRole('button', { name }).click()
    await lookAgain(page)
  }
  await expect(page.getByText('周末篝火晚会')).toBeHidden()
  // An address that does not begin with "/" opens nothing.
  await expect(button(page, '菜单')).toBeVisible()

  await journey.plan({ path: '/api/app/update?', body: { has_update: true, latest: '2.0' } })
  const asked = page.waitForResponse(/announcements\/current/)
  await page.reload()
  await asked
  await page.waitForTimeout(300)
  await expect(page.getByText('岚禾有新版了')).toBeHidden()
  await expect(page.getByText('周末篝火晚会')).toBeHidden()
})

test('the microphone is explained before it is asked for, and "not now" leads to the keys', async ({ journey }) => {
  const { page } = journey
  await page.addInitScript(() => {
    navigator.permissions.query = async () => ({ state: 'prompt' }) as PermissionStatus
  })
  await journey.open()
  await openRegister(journey)
  await page.getByRole('button', { name: '按住 说话' }).click()
  await expect(page.getByText('念一遍手机号，豆卷要用麦克风听你说。')).toBeVisible()
  await page.getByRole('button', { name: '先不用' }).click()
  await expect(page.getByText('麦克风没授权，那就打字输吧。')).toBeVisible()
  await expect(page.getByLabel('手机号', { exact: true })).toBeVisible()
})
