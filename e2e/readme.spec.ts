/*
 * Reads a table of sentences out of README.md and plays it through in the app, so the instructions
 * cannot drift from what the app does. Each row yields the words to say or press, and the function
 * at the same place in OUTCOMES checks what comes of them. The rows run in one journey, one after
 * another, so what an earlier row changed is still there for the later ones, and after each the
 * test finds its way back to the chat.
 */
import { readFileSync } from 'node:fs'
import { companionOf } from '../server/companion/turns'
import { expect, type Journey, test } from './app'
import { button, fromDrawer, signInByKeys, storedLook, tell } from './steps'

// The README's table of sentences to try, row by row, as someone does who has just started the app.

const readme = readFileSync('README.md', 'utf8')
/**
 * The table ends at the first empty line. If its header were reworded, indexOf would give -1, no
 * rows would come out, and the count in the test would fail.
 */
const table = readme.slice(readme.indexOf('| say | and |')).split('\n\n')[0] ?? ''
/** Of each row, all that is to be said or pressed. */
const rows = table
  .split('\n')
  .slice(2)
  .map((row) => row.replaceAll('豆卷', '').match(/[一-龥]+(，[一-龥]+)*/g) ?? [])

/**
 * The chat keeps older lines, so the last visible match is taken as the newest.
 */
const text = ({ page }: Journey, words: string | RegExp) => page.getByText(words).filter({ visible: true }).last()

async function typeToFace({ page }: Journey, said: string) {
  const field = page.getByRole('textbox', { name: '打字也行' })
  const keys = button(page, '打字')
  // The field may be hidden behind the button, and which of the two shows is known only after one
  // has come.
  await field.or(keys).waitFor()
  if (await keys.isVisible()) await keys.tap()
  await field.fill(said)
  await button(page, '好').tap()
}

/** What comes of each row. */
const OUTCOMES: ((journey: Journey, ...words: string[]) => Promise<void>)[] = [
  (journey) => expect(text(journey, '可以这样说')).toBeVisible(),
  async (journey, _order, pay = '') => {
    await expect(text(journey, '会员价合计')).toBeVisible()
    await tell(journey, pay)
    await expect(button(journey.page, '选好了，去买单')).toBeVisible()
  },
  (journey) => expect(text(journey, '闹钟定好了。')).toBeVisible(),
  (journey) => expect(text(journey, /^记下了。/)).toBeVisible(),
  (journey) => expect(text(journey, '今天的练法排好了。')).toBeVisible(),
  (journey, _call, hangUp = '') => button(journey.page, hangUp).tap(),
  (journey) => expect(button(journey.page, '打字')).toBeVisible(),
  async (journey, _lesson, yes = '', trigger = '') => {
    await expect(text(journey, /对吗？$/)).toBeVisible()
    await typeToFace(journey, yes)
    await expect(text(journey, /^记住啦！/)).toBeVisible()
    await typeToFace(journey, trigger)
    await expect(text(journey, '看图点餐')).toBeVisible()
  },
  async (journey, _wish, history = '') => {
    await expect(text(journey, '豆卷改好了自己')).toBeVisible()
    expect(await storedLook(journey)).toMatchObject({ theme: { base: 'dark' } })
    await button(journey.page, '回到聊天').tap()
    // Nobody types while the sheet still slides away.
    await expect(text(journey, '豆卷改好了自己')).toBeHidden()
    await tell(journey, history)
    await expect(text(journey, /^v1\.2/)).toBeVisible()
  },
  (journey) => expect(button(journey.page, /^打开说给豆卷听/)).toBeVisible(),
  async (journey, _stories, others = '') => {
    await text(journey, others).tap()
    await journey.page.getByLabel('现成的头像 1').tap()
    await journey.page.getByLabel('网名').fill('新来的')
    await button(journey.page, '好了，去写').tap()
    await expect(journey.page.frameLocator('iframe:visible').getByRole('link').first()).toBeVisible()
  },
  (journey) => expect(text(journey, '直播中')).toBeVisible(),
]

test("each sentence of the README's table does what its row says", async ({ journey }) => {
  test.slow()
  const { page, world } = journey
  companionOf(world).pace = 0
  await journey.open({ fresh: true, storage: { lanhe_opening_seen: '1' } })
  await page.getByText('同意并继续').tap()
  await fromDrawer(journey, '登录或注册')
  await signInByKeys(journey)
  await button(page, '先跳过').tap()
  await button(page, '允许').tap()

  // Rows and outcomes are paired by position, so a row added to the README without its outcome has
  // to fail here.
  expect(rows).toHaveLength(OUTCOMES.length)
  for (const [index, [sentence = '', ...words]] of rows.entries()) {
    await test.step(sentence, async () => {
      await tell(journey, sentence)
      await OUTCOMES[index]?.(journey, sentence, ...words)
      // Back to the chat, from however far it led.
      const chat = page.getByRole('textbox', { name: '发消息' }).or(button(page, '切到打字'))
      // Each try presses Escape at most once and waits 1.5 seconds, so several screens are closed
      // one by one within the 20 seconds.
      await expect(async () => {
        if (!(await chat.isVisible())) await page.keyboard.press('Escape')
        await expect(chat).toBeVisible({ timeout: 1500 })
      }).toPass({ timeout: 20_000 })
    })
  }
})
