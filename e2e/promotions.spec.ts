import { expect, test } from './app'
import { clickRisen, holdBack } from './steps'

// On a Sunday evening there would be nothing left to remind of.
const WEDNESDAY = Date.parse('2030-05-01T12:00:00+08:00')
const NEXT_PHONE = '13900139000'

test('a red packet is claimed by hand and reminded of, and the next person sees none of it', async ({ journey }) => {
  const { page, world, url } = journey
  const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })
  const fromDrawer = async (row: string, tag = '') => {
    await button('菜单').click()
    await expect(button(row)).toContainText(tag)
    await button(row).click()
  }
  const panel = page.locator('#notification-drawer')
  const claim = button('领取1 元薯条红包')
  const wallet = button(/看已领取红包/)
  journey.allowConsole(/Failed to load resource/)
  world.now = () => WEDNESDAY
  await page.clock.install({ time: WEDNESDAY })
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write'])
  await journey.open({ signedIn: true })

  // The first answer is lost; the second tap gets the same packet.
  await fromDrawer('红包 · 优惠券', '1 个没领')
  await page.route('**/claim', (route) => route.fetch().then(() => route.abort()), { times: 1 })
  await clickRisen(claim)
  await expect(page.getByText('红包没领成，再试一次。')).toBeVisible()
  await claim.click()
  await button('允许').click()
  await expect(wallet).toBeVisible()
  await button('关闭红包').last().click()
  await expect(page.getByText('领好了，已经放进“我的”。点餐时我会提醒你用。')).toBeVisible()
  await button('通知').click()
  await expect(panel).toContainText('将在 2030/5/5 18:00🧧 你领的红包周日到期「1 元薯条红包」还没用')
  await button('通知').click()
  await button('查看红包').click()
  await expect(wallet).toBeVisible()

  // The app starts without the server, as the member it knew; later it hears that this sign-in is over.
  const letHear = await holdBack(page, '**/api/me')
  await page.route('**/api/me', (route) => route.abort(), { times: 1 })
  await page.reload()
  await fromDrawer('红包 · 优惠券')
  await expect(wallet).toBeVisible()
  world.sessions.clear()
  letHear()
  await page.clock.fastForward(10_000)
  await expect(page.getByText('留个手机号就能查看和领取红包。')).toBeVisible()
  await expect(wallet).toBeHidden()
  await expect(panel).not.toContainText('红包')
  await button('关闭红包').last().click()

  // A guest who wants to begin a group-buy signs in first, and then passes on an invitation of their own.
  await fromDrawer('活动')
  await clickRisen(button('发起拼团'))
  await button('打字输入').click()
  await page.getByLabel('手机号', { exact: true }).fill(NEXT_PHONE)
  await button('发送').click()
  await expect(page.getByText('验证码已发到 139****9000')).toBeVisible()
  const { code } = await (await page.request.get(`${url}/control/sms/${NEXT_PHONE}`)).json()
  await page.getByLabel('短信验证码').fill(code)
  await button('确认').click()
  await fromDrawer('红包 · 优惠券', '1 个没领')
  await expect(claim).toBeVisible()
  await button('关闭红包').last().click()
  await fromDrawer('活动')
  await clickRisen(button('发起拼团'))
  await expect(page.getByText(`填我的：${NEXT_PHONE}`)).toBeVisible()
})
