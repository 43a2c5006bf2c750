/*
 * Drives the app in a browser, notes what the page sends, and then looks through the notes for
 * private words, body numbers and sound. Each test starts its recorder before it opens the app, so
 * that the first requests are noted too, and lets awaitTheRest() finish before it judges, because
 * reports of use come late. Where the user has allowed something, the tests also count the
 * requests that carry it, which shows that the recorder really sees such words.
 */
import { companionOf } from '../server/companion/turns'
import { toldTo } from '../server/routes/tracking'
import { expect, type Journey, test } from './app'
import { button, follow, fromDrawer, MAY_NOTIFY, pressTalk, speak, spokenLines, talkAWhile, tell } from './steps'

// What must stay on the phone is looked for in all that leaves it.

/** Addresses (those of speech too), headers, bodies and what goes over sockets. Sound counts as one word. */
function recordLeaving(journey: Journey) {
  const { page, world } = journey
  companionOf(world).pace = 0
  const left: string[] = []
  page.on('request', (request) => {
    // Addresses such as data: and blob: are served inside the browser and reach no network.
    if (!request.url().startsWith('http')) return
    // Chinese in an address is percent-encoded and would escape the expressions if it were not
    // decoded. Address, headers and body form one string, so that one expression can tie an
    // endpoint to a word in its body.
    left.push([decodeURIComponent(request.url()), JSON.stringify(request.headers()), request.postData()].join(' '))
  })
  page.on('websocket', (socket) => {
    left.push(decodeURIComponent(socket.url()))
    socket.on('framesent', ({ payload }) => left.push(typeof payload === 'string' ? payload : 'sound'))
  })

  return {
    // Returns the matching strings themselves, so a failed toEqual([]) prints what got out. The
    // expressions must not have the g flag: test() would then go on from its last position and
    // skip matches.
    holding: (words: RegExp) => left.filter((sent) => words.test(sent)),

    /** The phone tells of its use a while later, in order: when it has told of this screen, nothing older waits. */
    async awaitTheRest() {
      await fromDrawer(journey, '菜单点餐')
      // An earlier visit to the menu would satisfy this at once, so a test must not open it
      // before.
      await expect.poll(() => toldTo(world).events.map(({ detail }) => detail), { timeout: 20_000 }).toContain('Menu')
    },
  }
}

test('with the AI refused no word leaves, typed or spoken', async ({ journey }) => {
  const { page } = journey
  const leaving = recordLeaving(journey)
  const question = page.getByText('让豆卷听懂你说的话')
  const refuse = async () => {
    await expect(question).toBeVisible()
    await button(page, '先不用（只看菜单点餐）').tap()
    // Without this wait the second refusal could be met by the question that is still closing from
    // the first.
    await expect(question).toBeHidden()
  }
  await journey.open({ signedIn: true, storage: { lanhe_ai_consent_v1: 'no' } })
  const lift = await pressTalk(page)
  await talkAWhile(journey)
  await lift()
  await refuse()

  await tell(journey, '给巴特尔来两份手把肉')
  await refuse()
  await expect(page.getByText(/^没开豆卷 AI/)).toBeVisible()
  await leaving.awaitTheRest()
  // The endpoints are listed beside the words, so a request that carries the words in another form
  // is caught as well.
  expect(leaving.holding(/巴特尔|手把肉|^sound$|\/asr|\/api\/(chat|voice-chat|transcribe)/)).toEqual([])
})

test('with the AI refused no word leaves from the other screens either, and none is spoken', async ({ journey }) => {
  const { page } = journey
  const leaving = recordLeaving(journey)
  const spoken = spokenLines(page)
  const shown = (text: string | RegExp) => page.getByText(text).filter({ visible: true })
  const type = async (text: string, field = '打字也行') => {
    const box = page.getByRole('textbox', { name: field }).filter({ visible: true })
    const keys = button(page, '打字').filter({ visible: true }).first()
    // isVisible() answers at once and would say no on a screen that is still coming, so either the
    // field or the button that brings it is awaited first.
    await box.or(keys).first().waitFor()
    if (!(await box.isVisible())) await keys.tap()
    await box.fill(text)
    await box.press('Enter')
  }
  const refuse = () => button(page, '先不用（只看菜单点餐）').tap()
  await journey.open({ signedIn: true, storage: { ...MAY_NOTIFY, lanhe_ai_consent_v1: 'no' } })
  await page.getByText('你好，我是豆卷').tap()

  await follow(page, 'lanhe://doujuan/butler')
  await expect.poll(() => spoken).toEqual([expect.stringMatching(/^今天想让我帮你做点什么/)])
  // No refusal follows here: a reminder is understood without asking for the AI, while the
  // question about the same person two steps later does ask.
  await type('提醒我后天下午3点给王秀兰还五万块')
  await expect(page.getByRole('status')).toContainText('王秀兰')
  await type('王秀兰是谁')
  await refuse()
  await expect(page.getByRole('status')).toContainText('没开豆卷 AI')

  await follow(page, 'lanhe://doujuan/face')
  await type('提醒我后天下午3点给王秀兰送红包')
  await expect(page.getByTestId('face-caption').filter({ visible: true })).toContainText('王秀兰')

  await follow(page, 'lanhe://doujuan/morning')
  await type('王秀兰今天来吗', '比如：我已经起来了别催')
  await refuse()
  await expect(shown('你：王秀兰今天来吗')).toBeVisible()

  await button(page, '返回').tap()
  await button(page, '知道啦').tap()
  await type('讲讲王秀兰的故事', '跟豆卷说点什么…')
  await refuse()
  await expect(shown('你：讲讲王秀兰的故事')).toBeVisible()

  await page.reload()
  await tell(journey, '语音通话')
  await refuse()
  await leaving.awaitTheRest()
  expect(leaving.holding(/王秀兰|五万|红包|^sound$|\/api\/(chat|voice-chat|transcribe|rtc)/)).toEqual([])
})

test('no number of the body leaves before the user has allowed it', async ({ journey }) => {
  const { page } = journey
  const leaving = recordLeaving(journey)
  const spoken = spokenLines(page)
  const record = {
    profile: { goal: 'cut', sex: 'm', heightCm: 178, age: 34 },
    weights: [{ t: Date.now() - 2 * 86_400_000, v: 87.3 }],
  }
  // A 斤 is half a kilogram, so both weights are listed in both units: 171.4 / 2 = 85.7 and 87.3 *
  // 2 = 174.6. The key heightCm stands for the stored profile.
  const NUMBERS = /171\.4|85\.7|87\.3|174\.6|23\.9|heightCm/
  await journey.open({ signedIn: true, storage: { 'lanhe_slim_v1:u:1': JSON.stringify(record) } })
  await speak(journey, '我今天171.4斤，体脂23.9%')
  await expect(page.getByText(/^身体的数都留在你手机里/)).toBeVisible()
  await expect.poll(() => spoken).not.toEqual([])
  await button(page, '只留手机里').tap()
  await expect(page.getByText('好，数只留在你手机里。')).toBeVisible()

  // The repeat of a cut stream is masked like the stream.
  companionOf(journey.world).next.cut = true
  await tell(journey, '我今天85.7公斤，胖吗')
  await expect(button(page, '好，发吧')).toHaveCount(2)
  await leaving.awaitTheRest()
  // Three masked messages: the first sentence, the second one, and the repeat of its cut stream.
  // The count also shows that the numbers are absent because they were masked, not because nothing
  // was sent.
  expect(leaving.holding(/\/api\/chat.*〔体重〕/)).toHaveLength(3)
  expect(leaving.holding(NUMBERS)).toEqual([])

  await page.goBack()
  await button(page, '好，发吧').first().tap()
  await expect(page.getByText(/^好，往后我看得见了。/)).toBeVisible()
  await tell(journey, '我今天171.4斤')
  await expect(page.getByText('体重记下了。')).toBeVisible()
  // Once allowed, the new weight goes out together with the stored one, 87.3.
  expect(leaving.holding(/\/api\/chat-stream.*171\.4.*87\.3/)).toHaveLength(1)
})

test('a note that is only for the phone is in no request and is never spoken', async ({ journey }) => {
  const { page } = journey
  const leaving = recordLeaving(journey)
  const spoken = spokenLines(page)
  const kept = page.getByText(/^好，.*记在你手机/)
  await journey.open({ signedIn: true })
  await tell(journey, '只在手机记住：备用钥匙在鞋柜第三格')
  await expect(kept).toHaveCount(1)
  await tell(journey, '只在手机记住：车停在B2层，可以让模型知道')
  await expect(kept).toHaveCount(2)

  await page.reload()
  await speak(journey, '手机里记的备用钥匙在哪')
  await expect(page.getByText('鞋柜第三格')).toBeVisible()
  await expect.poll(() => spoken).toEqual(['我在屏幕上给你写出来了。'])
  await speak(journey, '你好')
  await expect(page.getByText(/^在呢，主人。/)).toBeVisible()
  await leaving.awaitTheRest()
  // Only the second note permits the model to know it, so it travels with the greeting. The
  // question about the key holds 钥匙 itself, and the next line shows that it did not leave either.
  expect(leaving.holding(/\/api\/chat-stream.*车停在B2层/)).toHaveLength(1)
  expect(leaving.holding(/钥匙|鞋柜/)).toEqual([])
})
