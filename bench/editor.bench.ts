/*
 * Measures the script that one keystroke costs at the end of a chapter of 20,000 characters. The
 * chapter is put straight into the server's memory, and a canned chat answer leads the app to the
 * editor. The cost of an idle page over the same time is taken off, and the server's copy is
 * checked at the end.
 */
import { buildWeb } from '../scripts/build'
import { deskOf, newDraft } from '../server/writing/drafts'
import { writerOf } from '../server/writing/writers'
import { launch, pageOfMember, scriptMsOf, serve } from './browser'
import type { Figure } from './figure'

/**
 * Five sentences of 20 characters, less 2, plus two line ends make 100, so 200 paragraphs come to
 * exactly 20,000.
 */
const PARAGRAPH = `${'那年冬天雪下得很大，我们赶着羊群往南走。'.repeat(5).slice(2)}\n\n`
const CHAPTER = PARAGRAPH.repeat(200)
const KEYS = 'abcdefghijklmnopqrstuvwxyz'.repeat(2)

/** Typing at the end of a very long chapter. */
export async function measure(): Promise<Figure[]> {
  const [server, browser] = await Promise.all([serve(buildWeb()), launch()])
  const member = server.world.members.get('1')!
  const book = newDraft({ kind: 'book', title: '我的村子', body: CHAPTER }, 'd1')
  // The object is kept, so the saved text can be read from it after typing.
  deskOf(member).drafts.push(book)
  writerOf(member).avatarUrl = '/avatar.png'

  const page = await pageOfMember(browser)
  const toEditor = `${JSON.stringify({ type: 'end', nav: { route: 'WritingEditor' } })}\n`
  await page.route('**/api/chat-stream', (route) => route.fulfill({ body: toEditor }))
  await page.goto(server.url)
  await page.getByRole('button', { name: '切到打字' }).tap()
  await page.getByRole('textbox').fill('带我去看看')
  await page.keyboard.press('Enter')
  // The count appears once the whole chapter has been loaded.
  await page.getByText(`${CHAPTER.length} 字 · 全书`).waitFor()
  await page.getByRole('textbox', { name: '正文' }).focus()
  // Letters typed anywhere else would fail the comparison with the chapter plus the keys.
  await page.keyboard.press('Control+End')
  // The reading font arrives meanwhile.
  await page.waitForTimeout(3000)

  const began = Date.now()
  const typing = await scriptMsOf(page, () => page.keyboard.type(KEYS, { delay: 30 }))
  const took = Date.now() - began
  // The save is waited for first, so that it doesn't fall into the idle measurement and lower the
  // result.
  await page.waitForResponse((response) => response.request().method() === 'PATCH')
  // In a browser the mascot breathes by script, whether or not anyone types.
  const ms = typing - (await scriptMsOf(page, () => page.waitForTimeout(took)))
  await Promise.all([browser.close(), server.close()])
  if (book.current.body !== CHAPTER + KEYS) throw new Error('the typed letters were not saved')

  return [
    { what: 'script for a keystroke in a chapter of 20,000 characters', value: ms / KEYS.length, goal: 8, unit: 'ms' },
  ]
}
