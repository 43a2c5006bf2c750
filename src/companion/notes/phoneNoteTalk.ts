import { askedIn } from '@/companion/language/asking'
import { clausesOf } from '@/companion/language/clauses'
import { cnToNum } from '@/companion/language/numerals'
import { anyOf, everyOf } from '@/companion/language/patterns'
import { withoutSmallWords } from '@/companion/language/smallWords'
import { cutText } from '@/lib/text'
import { noEgressPlan, quotes } from './localOnly'
import { MAX_NOTES, NOTE_LENGTH, type PhoneNoteDraft, type PhoneNoteResult } from './note'
import { ONCE } from './noteConsent'
import {
  egress,
  FOR_ME,
  movesFiles,
  ONLY,
  PHONE,
  PLAIN,
  revocationOf,
  unopposed,
  withoutBans,
  withoutWish,
} from './privacy'

// Reads a request to note something only on the phone, and words the store's answer.

const ON_PHONE = `${ONLY}留?在?${PHONE}${FOR_ME}`
/** The 来 of 记下来 belongs to the verb only before a pause: 记下来福的电话 is about 来福. */
const KEEP = '(?:记住|记着|记下(?:来(?![^\\p{P}\\s]))?|留着)'
/** 只存本地：…, 记在手机本地：… Without a note behind them such words may as well ask or tell. */
const LOCALLY =
  `(?:(?:${ONLY}|就)(?:记|保?存)[在到进]?${PHONE}|[存记][在到]?(?:这台)?手机本[地机]` +
  `|${ON_PHONE}保?存(?:一下|起来|[好着下])?)(?=[：:，,])|${ONLY}在${PHONE}(?=[：:])`
const JOT = `${ON_PHONE}记(?:录?一下|一条|全文|下来|[住着下])?`

const DEVICE = anyOf(JOT, `${ON_PHONE}留着(?!用)|只记在手机[上里]`, LOCALLY)

const CONVERSATION =
  /在这段(?:会话|对话|聊天)里留着|这段(?:会话|对话)里先留着|不用长期记住|别长期记|不要长期记|也不用记住/

const DENY = anyOf(
  '(?:先?别|不要|不用|甭|不是让你)只?(?:在手机[上里]?)?(?:记[住着下]|留着)',
  '没有?让你记',
  '只是在?举个?例',
  '举个例子',
  `那?是(?:他|她|别人|朋友|同事|有人)${PLAIN}{0,4}[发说讲]的`,
  '[俺我](?:压根)?没有?这[条个件样]',
  `^(?:[我俺]?朋友|同事|他|她|别人|有人|我[妈爸])${PLAIN}{0,3}[说讲发]`,
)

/** The request was someone else's, or only an example. */
const NOT_MINE = anyOf(
  `(?:主持人|演员|播音员|配音|主播|别人)${PLAIN}{0,3}[念说读讲]的`,
  '[念读]的台词',
  '台词(?:本人|俺|我)',
  '并?没有?(?:授权|让|叫|要)你(?:保存|存|记)',
  `(?:广播|电视|电台|收音机|视频|节目|直播|台词|剧里|戏里|广告)${PLAIN}{0,4}(?:听到|看到|[念说播]|[里上]的)`,
  '(?:不是|并非)[俺我](?:的|[让叫要]你)',
  `(?:还?没有?|不是)[俺我]?[让叫要请]你${PLAIN}{0,4}[记存]`,
  '当[个作]?例子',
  `(?:那[条句个]|这条)${PLAIN}{0,3}[俺我]?(?:不认|撤回|撤了|作废|不算)`,
  '(?:朋友|同事|别人|他|她|有人)[叫让要]你(?:别|不要|甭)记',
)

const OWN_CONFIRMATION = everyOf(
  '[俺我]?(?:本人)?(?:现在|这回|这次)(?:本人)?[俺我]?(?:明确|确实)?[请就要让]?你?' +
    `(?:${ON_PHONE}记[住着下]|[让请要]你记|要记|记[住下]|存)`,
  '[俺我]本人(?:请|让你|要你|要)?[记存]',
)

const SELF_CORRECTION = everyOf(
  '[俺我](?:现在|这回)?(?:本人)?(?:请你?记|同意|(?:确实|自己)?要记)',
  '(?:现在|这回|这次)[俺我](?:本人)?(?:请|同意|要)',
  '[俺我](?:说错了|口误)[，,]?(?:现在)?',
)

const LEADING_PAUSE = /^[，,：:\s]+/
/** A confirming phrase may end in the middle of 记住 or 记下来. */
const REST_OF_VERB = /^(?:[住着来]|下来?)(?=[，,：:\s])/
const REPEATED_REQUEST = new RegExp(`^.{0,2}(?:${ON_PHONE}${KEEP}|记住|记下)[：:，,]?`, 'u')
const LEADING_THIS = /^这一?[件条个]/

/** Where the request ends and the note begins; the first that leaves a note holds. */
const OPENINGS = [
  `^.{0,16}?(?:${ON_PHONE}${KEEP}(?:这两样东西|这个物件|这件事|这个)?|${LOCALLY})[：:，,]?`,
  // The colon of 8:30 opens nothing.
  `${JOT}[^：:]{0,16}(?!(?<=\\d).\\d)[：:]`,
  `${JOT}(?:这两样东西|这个物件|这件事|这个)?[，,]?`,
].map((form) => new RegExp(form, 'u'))

/** A character that can belong to a note. The 吧。 of 车停在B2层，只在手机记住吧。 has none, so it is not the note. */
const SUBSTANCE = /[^\p{P}\s~～就行好了吧啊呀哦]/u

const withoutPoliteWords = withoutSmallWords('这件事|[怕忘老我俺你您]')

const denyDraft = (): PhoneNoteDraft => ({ scope: 'deny', deny: true, text: '' })

const endOf = (match: RegExpExecArray) => match.index + match[0].length

function textAfter(text: string, phrase: RegExp): string {
  const match = phrase.exec(text)
  return match ? text.slice(endOf(match)) : ''
}

/** The request's own 只在手机 forbids no consent beside it. 只留在手机 does. */
const withoutRequest = (said: string): string => said.replace(DEVICE, (words) => (words.includes('留在') ? words : ''))

export function draftOf(scope: 'device' | 'session', note: string, said: string): PhoneNoteDraft {
  const text = cutText(note, NOTE_LENGTH)
  return {
    scope,
    text,
    ...(text !== note && { truncated: { kept: text.length, total: note.length } }),
    // A stored note leaves the phone only if the user allows it; a conversation's note leaves unless they forbid it.
    // The store tests `text` again before it sends. Testing it here keeps 豆卷 from promising what the store refuses.
    egress: (scope === 'device' ? egress(withoutRequest(said)) : unopposed(said)) && unopposed(text),
  }
}

/** A request that was disowned at `disownedAt` counts only when the user makes it their own afterwards. */
function correctedDraft(said: string, disownedAt: number): PhoneNoteDraft {
  const ends = [...said.matchAll(OWN_CONFIRMATION), ...said.matchAll(SELF_CORRECTION)]
    .filter(({ index }) => index > disownedAt)
    .map(endOf)
  if (!ends.length) return denyDraft()

  const rest = [REST_OF_VERB, LEADING_PAUSE, REPEATED_REQUEST, LEADING_THIS].reduce(
    (text, lead) => text.replace(lead, ''),
    said.slice(ends.reduce((a, b) => Math.max(a, b))),
  )
  if (!SUBSTANCE.test(rest) || NOT_MINE.test(rest) || DENY.test(rest)) return denyDraft()

  // A word or two only point back at what was said before.
  const earlier = textAfter(said.slice(0, disownedAt), DEVICE).replace(LEADING_PAUSE, '').trim()
  return draftOf('device', rest.length <= 6 && earlier.includes(rest) ? earlier : rest, said)
}

/**
 * The note stands behind the request where a colon opens it or nothing was told before. Otherwise all that was said is
 * the note: small talk may stand on either side (车停在B2层，只在手机记住，我在忙), and no word of a note may be lost.
 */
function noteIn(said: string): string {
  const [before = ''] = said.split(DEVICE, 1)
  const notes = OPENINGS.map((opening) => textAfter(said, opening))
  const note = notes.find((words) => SUBSTANCE.test(words))
  if (note === undefined) return said
  const opensNote = /[：:]$/.test(said.slice(0, -note.length)) || !withoutPoliteWords(before)
  return opensNote ? note.trim().replace(/^吗?[，,\s]+/, '') : said
}

/** A request for a phone-only note in so many words: 只在手机记住：…… */
export function plainNoteOf(said: string): PhoneNoteDraft | null {
  const onDevice = DEVICE.test(said) && !movesFiles(said)
  const inConversation = CONVERSATION.test(said)
  if (!onDevice && !(inConversation && quotes(said).length)) return null

  const disowned = inConversation ? null : (NOT_MINE.exec(said) ?? DENY.exec(said))
  if (disowned) return correctedDraft(said, disowned.index)

  const correction = [...said.matchAll(SELF_CORRECTION)].at(-1)
  if (correction && correction.index > 0) {
    const after = said.slice(endOf(correction)).replace(LEADING_PAUSE, '')
    if (DEVICE.test(after) && !DENY.test(after)) return plainNoteOf(after)
  }
  return DENY.test(said) ? denyDraft() : draftOf(onDevice ? 'device' : 'session', noteIn(said), said)
}

/** 借记卡, 存折, 我写的 and 留给闺女 ask for nothing. */
const ASKS_TO_KEEP =
  /(?<!别|不|不[要用])(?:(?<![借书登标日笔传留])记(?![得忆者])|(?:^|[帮替]我?|你)(?:[存留]|写(?!一?[句个段封首条张](?!备忘)|[两几]))|存[个条一篇]|存你|保管|提醒(?![他她]))/
const REQUEST =
  /(?:记(?:录?一?[下笔条]来?|一?个(?:东西|事[儿情]?)?|[住着录好牢])|[存留写]一?下来?)[吧吗啊呀哦哈就好行成]*(?:这个)?[，,：:\s]*/

/** A note in words that must stay here for another reason: 记住我对青霉素过敏，不要上传, 只留在手机里，我车位是B2-113. */
function keptHere(said: string): PhoneNoteDraft | null {
  const text = withoutBans(said)
  if (!noEgressPlan(said) || DENY.test(text)) return null
  const told = withoutWish(said)
  const isForPhone = told !== text && clausesOf(said).length > 1 && askedIn(told).length === 0
  if (!isForPhone && !ASKS_TO_KEEP.test(text)) return null
  const request = REQUEST.exec(text)
  const opensNote = request && !withoutPoliteWords(text.slice(0, request.index))
  const note = opensNote ? text.slice(endOf(request)) : isForPhone && said.includes(told) ? told : text
  return draftOf('device', SUBSTANCE.test(note) ? note : said, said)
}

/** null when the text asks for no phone-only note. */
export function phoneNoteOf(text: string): PhoneNoteDraft | null {
  const draft = plainNoteOf(text.trim()) ?? keptHere(text.trim())
  if (!draft || draft.deny) return draft
  // Asked of the whole text: what stands before a correction may have withdrawn the older notes.
  return {
    ...draft,
    ...(revocationOf(text) && { revokeOld: true }),
    ...(draft.egress && ONCE.test(text) && { once: true }),
  }
}

/** 别换掉第三条 must not cost the user that note. */
const REPLACE =
  /(?<!(?:别|不|不要|不用|不许|不准|不能|甭)再?)(?:换掉|替换|替掉|顶掉|删掉|删了)\s*第\s*([一二三四五六七八1-8])\s*条/

/** The number of the note that is to make room: 3 for 换掉第三条. */
export const phoneNoteReplaceOf = (text: string): number | null => cnToNum(REPLACE.exec(text)?.[1])

/** What 豆卷 answers when the stored note may leave the phone. */
const mayLeaveReply = (once = false) => `好，记在你手机上了。照你说的，聊天时这条会带给模型${once ? '一次' : ''}。`

export const PHONE_NOTE_REPLY = {
  device: '好，只记在你手机上了，不往外存。',
  session: '好，就在这段里先留着，不长期记。',
  deny: '好，这条不记，也没存。',
} as const

function refusalOf(result: PhoneNoteResult): string {
  const { reason, count = MAX_NOTES, max = MAX_NOTES } = result
  if (reason === 'full') {
    return result.revoked
      ? `旧的那条已经不往外带了，只留在手机里。手机里只在手机记的已经满 ${max} 条，这句新的先没另存一条，原来的 ${count} 条一条没少。要换掉哪条就说「换掉第几条」。`
      : `手机里只在手机记的已经满 ${max} 条了，这条先没存，原来的 ${count} 条一条没动。要换掉哪条就说「换掉第几条」，我把这条替进去；不换就当没说。`
  }
  if (reason === 'no_draft') return '刚才没有等着存的那条，你把要记的再说一遍？'
  if (result.readFailed) {
    return '这条没存上：手机里原来记的那些这会儿没读出来，我一笔没动、原来的都还在。等会儿再说一次。'
  }
  if (reason === 'bad_index') return `没有第 ${result.index} 条，手机里现在是 ${count} 条。`
  return '这条没存上，手机这边写不进去，等会儿再说一次。'
}

/** What 豆卷 answers to an add or a replace, also for a draft that keeps nothing. */
export function phoneNoteReplyOf(draft: Partial<PhoneNoteDraft>, outcome: PhoneNoteResult | boolean): string {
  const result: PhoneNoteResult = typeof outcome === 'boolean' ? { ok: outcome } : outcome
  if (!result.ok) return refusalOf(result)

  const { scope = 'device', egress, once } = draft
  const line = result.replaced
    ? `第 ${result.replaced} 条换成这条了，别的没动。`
    : scope === 'device' && egress
      ? mayLeaveReply(once)
      : PHONE_NOTE_REPLY[scope]
  const cut = result.truncated ?? draft.truncated
  return cut ? `${line}不过太长了，只存了前 ${cut.kept} 字，后面 ${cut.total - cut.kept} 字没存。` : line
}
