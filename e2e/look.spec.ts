/*
 * Sends a wish for round buttons through the chat and checks the outcome on screen and in the
 * stored look. One test follows the change to its end and takes it back; the other types into the
 * chat while the reply is still coming, and expects the change without the sheet.
 */
import { expect, test } from './app'
import { slowStream } from './slowStream'
import { storedLook, tell, watchFor } from './steps'

test('a wish in the chat changes the look, is replayed, and can be taken back', async ({ journey }) => {
  const { page } = journey
  await journey.open({ signedIn: true })

  // The watch begins before the wish is sent, as this line may come and go before a later look
  // could find it.
  const replayed = await watchFor(page, '豆卷在改自己…')
  await tell(journey, '把按钮改成圆的')
  await replayed()
  await expect(page.getByText('豆卷改好了自己')).toBeVisible()
  await expect(page.getByText('✓ 写进本机渲染器并读回一致')).toBeVisible()
  expect(await storedLook(journey)).toMatchObject({ theme: { talk_shape: 'round' } })

  await page.getByRole('button', { name: '撤回这次' }).click()
  await expect(page.getByText('已撤回：现在是 v1.3')).toBeVisible()
  await expect(page.getByRole('button', { name: '撤回这次' })).toBeHidden()
  expect(await storedLook(journey)).toMatchObject({ theme: { talk_shape: 'square' } })

  await page.getByRole('button', { name: '回到聊天', exact: true }).click()
  await expect(page.getByText('豆卷改好了自己')).toBeHidden()
  await expect(page.getByText('v1.1 → v1.2 已生效到你这只豆卷。')).toBeVisible()
})

test('whoever types on during the reply gets the new look, and no sheet', async ({ journey }) => {
  const { page } = journey
  await journey.open({ signedIn: true })
  const stream = await slowStream(journey)

  await tell(journey, '把按钮改成圆的')
  // Stopping at the first "delta" makes the typing fall inside the reply.
  await stream.upTo('"delta"')
  await page.getByRole('textbox').fill('还有')
  await stream.toTheEnd()

  await expect(page.getByText('v1.1 → v1.2 已生效到你这只豆卷。')).toBeVisible()
  expect(await storedLook(journey)).toMatchObject({ theme: { talk_shape: 'round' } })
  await expect(page.getByRole('button', { name: '收起，回到聊天' })).toBeHidden()
})
