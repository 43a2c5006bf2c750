import type { Page } from '@playwright/test'
import { expect, type Journey, test } from './app'
import {
  button,
  expectAboveKeyboard,
  fromDrawer,
  hear,
  holdAnswer,
  holdBack,
  pressTalk,
  signInByKeys,
  talkAWhile,
} from './steps'

const PATH = '/api/doujuan/skills'
const GOING_OUT = { triggers: ['出门'], steps: [{ do: 'weather' }] }

const keptBy = (identity: string, xp = 0) => ({
  [`lanhe_doujuan_skills_v1:${identity}`]: JSON.stringify({
    skills: [{ id: 's1', recipe: GOING_OUT }],
    growth: { xp },
  }),
})

async function openSkills(journey: Journey, options?: Parameters<Journey['open']>[0]) {
  await journey.open(options)
  await fromDrawer(journey, '我的订单')
  await button(journey.page, /^豆卷的本事/).tap()
}

const said = (page: Page) => page.getByRole('status')
const card = (page: Page, trigger: string) => page.getByRole('group', { name: `『${trigger}』` })
const inCard = (page: Page, trigger: string, name: string | RegExp) => card(page, trigger).getByRole('button', { name })
const tab = (page: Page, name: string) => page.getByRole('tab', { name })

async function teach(page: Page, sentence: string) {
  const field = page.getByRole('textbox', { name: /^以后我说/ })
  await field.or(button(page, '打字')).waitFor()
  if (!(await field.isVisible())) await button(page, '打字').tap()
  await field.fill(sentence)
  await field.press('Enter')
}

function requestsTo(page: Page, end: string): string[] {
  const sent: string[] = []
  page.on('request', (request) => request.url().endsWith(end) && sent.push(request.postData() ?? ''))
  return sent
}

test('a skill is taught, confirmed, renamed, shared and forgotten, and 豆卷 grows', async ({ journey }) => {
  const { page } = journey
  await openSkills(journey, { signedIn: true, storage: keptBy('u:1', 40) })
  await teach(page, '回家的时候打开篮子')
  await expect(said(page)).toHaveText('以后主人说『回家』，我就打开篮子，对吗？')
  await button(page, '不对').tap()
  await expect(said(page)).toContainText('再教我一遍')

  await teach(page, '以后我说『回家』，你就说「辛苦啦」，十分钟后提醒我洗手')
  await button(page, '对，记住').tap()
  await expect(said(page)).toHaveText('记住啦！以后主人说『回家』就行。主人！豆卷又长大了一点，开心时会跳舞！')
  await expect(card(page, '回家')).toContainText('说「辛苦啦」 → 10分钟后提醒洗手')
  await expect(page.getByText('✓ 开心时会跳舞')).toBeVisible()

  await inCard(page, '出门', '改口令').tap()
  await expectAboveKeyboard(page, page.getByLabel('新口令'), 400)
  await inCard(page, '回家', '改口令').tap()
  await page.getByLabel('新口令').fill('到家')
  await button(page, '改').tap()
  await inCard(page, '到家', '分享到广场').tap()
  await expect(said(page)).toContainText('分享出去啦')
  await inCard(page, '到家', '删').tap()
  await button(page, '忘掉').tap()
  await expect(tab(page, '我的本事 · 1')).toBeVisible()

  await tab(page, '技能广场').tap()
  await page.getByRole('radio', { name: '最新' }).tap()
  await expect(page.getByRole('group').first()).toContainText('『到家』『回家』牧民8000')
  await expect(inCard(page, '到家', '举报')).toHaveCount(0)
})

test('a lesson may be spoken, and a weight in it stays on the phone', async ({ journey }) => {
  const { page } = journey
  const lessons = requestsTo(page, '/teach')
  await openSkills(journey)
  await hear(journey, { text: '以后我说加油，你就说我的体重130斤' })
  await page.getByText('教豆卷一个本事', { exact: true }).waitFor()
  const lift = await pressTalk(page)
  await talkAWhile(journey)
  await lift()
  await expect(button(page, '对，记住')).toBeVisible()
  expect(lessons).toEqual([expect.stringMatching(/^\D*以后我说加油\D*$/)])
})

test('a guest adopts once however often they tap, and signs in to like and report', async ({ journey }) => {
  const { page, plan } = journey
  journey.allowConsole(/ERR_/)
  const adoptions = requestsTo(page, '/adopt')
  await openSkills(journey)
  await tab(page, '技能广场').tap()
  const answer = await holdBack(page, '**/adopt')
  await inCard(page, '泡茶', '教给我的豆卷').click({ clickCount: 2 })
  answer()
  await expect(said(page)).toHaveText('学会啦！以后主人说『泡茶』就行。')
  await expect(said(page)).toBeInViewport()
  await expect(card(page, '泡茶')).toContainText('2 只豆卷学会了')
  await expect(tab(page, '我的本事 · 1')).toBeVisible()
  expect(adoptions).toHaveLength(1)

  await inCard(page, '晚安', '喜欢，42').tap()
  const oldListComes = await holdAnswer(page, '**/square?*')
  await signInByKeys(journey)
  await expect(tab(page, '我的本事 · 0')).toBeVisible()
  // The like arrives, and only its answer is lost.
  await plan({ path: `${PATH}/square/`, method: 'POST', drop: 'after' })
  await inCard(page, '晚安', '喜欢，42').tap()
  await expect(inCard(page, '晚安', '取消喜欢，43')).toBeVisible()
  await oldListComes()
  await expect(inCard(page, '晚安', '取消喜欢，43')).toBeVisible()
  await inCard(page, '晚安', '举报').tap()
  await page.getByRole('dialog', { name: '举报这个本事' }).getByRole('button', { name: '举报' }).tap()
  await expect(page.getByRole('dialog', { name: '收到了' })).toBeVisible()
})

test('what the phone did not keep comes back, and is not told as learned', async ({ journey }) => {
  const { page } = journey
  await openSkills(journey, { storage: keptBy('guest') })
  await teach(page, '我说出门，你就打开篮子')
  await page.evaluate(() => {
    Storage.prototype.setItem = () => {}
  })
  await button(page, '对，记住').tap()
  await expect(said(page)).toContainText('这个本事没存住')
  await expect(card(page, '出门')).toContainText('报今天天气')

  await tab(page, '技能广场').tap()
  await inCard(page, '晚安', '教给我的豆卷').tap()
  await expect(page.getByRole('dialog', { name: '没学成' })).toContainText('没存住')
})

test('someone in danger is answered on the phone, and nothing is sent that must stay there', async ({ journey }) => {
  const { page, plan, allowConsole } = journey
  allowConsole(/403/)
  const lessons = requestsTo(page, '/teach')
  await openSkills(journey)
  await teach(page, '我想自杀')
  await expect(said(page)).toContainText('12356')
  await teach(page, '我说开门，你就念2580，别上传')
  await expect(said(page)).toContainText('我不往外发')
  expect(lessons).toEqual([])

  await plan({ path: `${PATH}/teach`, status: 403, body: { code: 'FEATURE_OFF' } })
  await teach(page, '我说出门，你就告诉我天气')
  await expect(said(page)).toHaveText('这个本事还没开放，过阵子再教我。')
  await expect(page.getByRole('textbox', { name: /^以后我说/ })).toHaveValue('我说出门，你就告诉我天气')
})

test('a stranger’s recipe of the wrong shape breaks no list', async ({ journey }) => {
  const { page, plan } = journey
  const recipe = { triggers: ['怪', { no: 1 }], steps: [null, { do: 'say', text: { no: 1 } }] }
  const skills = [null, { id: 'sk1', recipe, author: { name: {} } }, { id: 'sk2', recipe: 'none', likes: {} }]
  await openSkills(journey)
  await plan({ path: `${PATH}/square?`, body: { skills } })
  await plan({ path: `${PATH}/square/sk1`, body: { recipe } })
  await tab(page, '技能广场').tap()
  await inCard(page, '怪', '教给我的豆卷').tap()
  await tab(page, '我的本事 · 1').tap()
  await expect(card(page, '怪')).toContainText('从广场学的')
})

test('with the server’s switches off, the known skills stay but can’t be shared', async ({ journey }) => {
  const { page, plan } = journey
  await plan({ path: `${PATH}/flags`, body: {} })
  await openSkills(journey, { storage: keptBy('guest') })
  await expect(page.getByText('教本事这个功能还没开放。')).toBeVisible()
  await expect(card(page, '出门').getByRole('button')).toHaveText(['改口令', '删'])
  await expect(tab(page, '技能广场')).toHaveCount(0)
})
