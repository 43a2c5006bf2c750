/*
 * Orders from the menu, moves along its rail, switches the way of dining and looks at photos, in
 * an app opened without signing in. Each test opens the menu through the drawer; where the
 * server's menu or the page's scrolling is altered, that happens before the menu is opened.
 */
import { menuOf } from '../server/ordering/menu'
import { expect, type Journey, test } from './app'
import { basket, fromDrawer } from './steps'

/**
 * The full-width comma ends the name, so "奶皮堡" does not also find "奶皮堡一人餐".
 */
const rowOf = ({ page }: Journey, name: string) => page.getByRole('button', { name: new RegExp(`^${name}，`) })

async function openMenu(journey: Journey) {
  await journey.open()
  await fromDrawer(journey, '菜单点餐')
  await expect(rowOf(journey, '奶皮堡')).toBeVisible()
}

test('a dish goes into the basket from the menu, one with options from its own page', async ({ journey }) => {
  const { page } = journey
  await openMenu(journey)
  await page.getByLabel('把草原现切薯条加入购物车').tap()
  await expect(basket(page)).toContainText('购物车 · 1 件')

  // This dish has options, so the same kind of button leads to its page and leaves the basket at
  // one.
  await page.getByLabel('把奶皮堡加入购物车').tap()
  const add = page.getByText('加入购物车 · ¥ 25')
  await expect(add).toBeVisible()
  await page.getByRole('radio', { name: '加厚一点' }).tap()
  // The second tap falls on a page that is closing already.
  await add.evaluate((button: HTMLElement) => {
    // Both clicks run in one go inside the page, so nothing can remove the button between them.
    // The basket must go from 1 to 2, not to 3.
    button.click()
    button.click()
  })
  await expect(add).toBeHidden()
  await expect(basket(page)).toContainText('购物车 · 2 件')

  await rowOf(journey, '奶皮堡').tap()
  // The page remembers the choice made before, and the option that was not touched is set as well.
  await expect(page.getByRole('radio', { name: '加厚一点' })).toBeChecked()
  await expect(page.getByRole('radio', { name: '不辣' })).toBeChecked()
})

test('the rail leads to a section and follows the finger', async ({ journey }) => {
  const { page } = journey
  await openMenu(journey)
  const marked = page.locator('[role=tab][aria-selected=true]')
  await expect(marked).toHaveAccessibleName('汉堡')

  await page.getByRole('tab', { name: '特产·带回家' }).tap()
  await expect(marked).toHaveAccessibleName('特产·带回家')
  await expect(rowOf(journey, '炒米（一斤）')).toBeInViewport()
  // The list still moves for a while; the sections that pass by must not take the mark.
  await page.waitForTimeout(1000)
  await expect(marked).toHaveAccessibleName('特产·带回家')

  // The wheel acts on whatever lies under the mouse, so the mouse is put over the list first. A
  // negative distance scrolls up.
  await rowOf(journey, '炒米（一斤）').hover()
  await page.mouse.wheel(0, -900)
  await expect(marked).toHaveAccessibleName('奶饮·甜品')
})

test('the rail shows what is marked in the longer menu of another way of dining', async ({ journey }) => {
  const { page } = journey
  await journey.open()
  // As a phone does, the rail takes no notice of a place where it stands, even when it has just set off from there.
  await page.evaluate(() => {
    // The original is kept, because the replacement still hands it every move to a different
    // place.
    const scroll: (to: ScrollToOptions) => void = Element.prototype.scroll
    Object.assign(Element.prototype, {
      scroll(this: Element, to: ScrollToOptions) {
        if (to.top !== this.scrollTop) scroll.call(this, to)
      },
    })
  })
  await fromDrawer(journey, '次日达')
  await page.getByText('🥡 外带 ⇄').tap()
  const marked = page.locator('[role=tab][aria-selected=true]')
  await expect(marked).toHaveAccessibleName('汉堡')
  await page.waitForTimeout(1000)
  await expect(marked).toBeInViewport()
})

test('each way of dining has its menu; the last one stays until the kitchen is in reach', async ({ journey }) => {
  const { page, world } = journey
  const menu = menuOf(world)
  // Changed in the server's world before the app opens, so the first menu it fetches already has
  // them.
  menu.banner = '今天的奶皮卖完了'
  menu.categories = ['板前现做', '汉堡']
  await openMenu(journey)
  await expect(page.getByText('今天的奶皮卖完了')).toBeVisible()
  await expect(page.getByLabel('把铜锅奶茶加入购物车')).toBeVisible()
  await expect(page.getByText('提前一天到店里订')).toBeVisible()
  await expect(page.getByLabel('把烤全羊加入购物车')).toHaveCount(0)

  journey.allowConsole(/status of 503/)
  let asked = 0
  await page.route('**/api/menu?mode=takeout*', (route) => {
    // Counts the requests, which later shows whether the menu keeps asking while it is covered.
    asked++
    return route.fulfill({ status: 503, json: { error: '后厨在忙' } })
  })
  // The button names the way in force, so tapping it here asks for the takeout menu.
  await page.getByText('🍽 堂食 ⇄').tap()
  await expect(page.getByText('连不上门店后厨(后厨在忙)。确认 server 已启动。')).toBeVisible()
  // The takeout menu failed, so the dishes of the last menu stay under the message.
  await expect(page.getByLabel('把铜锅奶茶加入购物车')).toBeVisible()

  // Under another screen it asks for nothing, and at once when it is looked at again.
  await basket(page).tap()
  await expect(page.getByText('豆卷的篮子还空着呢', { exact: false })).toBeVisible()
  const before = asked
  await page.waitForTimeout(5000)
  expect(asked).toBe(before)
  await page.unroute('**/api/menu?mode=takeout*')
  await page.getByRole('link', { name: '返回, back' }).last().tap()
  // The copper-pot tea leaves only when the takeout menu has come. The short limit proves that the
  // menu asks on return, without a long wait.
  await expect(page.getByLabel('把铜锅奶茶加入购物车')).toBeHidden({ timeout: 3000 })
  await expect(page.getByText(/连不上门店后厨/)).toBeHidden()
})

test('a dish shows its photos, and those of the people who ate it', async ({ journey }) => {
  const { page } = journey
  await openMenu(journey)
  await page.getByRole('tab', { name: '一人套餐' }).tap()
  await rowOf(journey, '奶皮堡一人餐').tap()
  await expect(page.getByText('1 / 3')).toBeVisible()
  await page.getByText('1 / 3').hover({ force: true })
  // A push far wider than the remaining photos has to stop at the third.
  await page.mouse.wheel(2000, 0)
  await expect(page.getByText('3 / 3')).toBeVisible()
  // Attached is enough here, as the text may lie further down than the screen reaches.
  await expect(page.getByText('这道菜还没有人评价。吃过的话来说两句，带图还送积分。')).toBeAttached()
  await page.getByRole('link', { name: '返回, back' }).last().tap()

  await page.getByRole('tab', { name: '汉堡' }).tap()
  await rowOf(journey, '奶皮堡').tap()
  await expect(page.getByText('岚禾回复：奶皮每天早上熬一锅，来早一点更厚。')).toBeAttached()
  await page.getByLabel('第 2 张照片').tap()
  const photo = page.getByLabel('第 2 张照片，点一下关闭')
  // Nine tenths of the photo must be on the screen, which a photo only partly slid in would not
  // meet.
  await expect(photo).toBeInViewport({ ratio: 0.9 })
  await photo.tap()
  await expect(photo).toBeHidden()
})
