import { trimMarksEnd } from '@/companion/language/clauses'
import { partsOf } from '@/companion/language/errands/errands'
import { timeAgrees, timeIn } from '@/companion/language/times/timeAgrees'
import { isCompletionSpeech } from './claims'
import { DONE_MARK, plainly } from './claimWords'
import { firstPhoneType, isPhoneTail, type PhoneRules } from './phoneTypes'
import { BASKET, type ExecReceipt, isPhoneTool, type ReceiptBody } from './receipts'
import { normalizeClaim, serverOnlyGroup, type TopicGroup, topicGroupsOf, topicName } from './topics'

// After the actions ran, each withheld claim is held against the receipts, piece by piece.
// What a receipt backs is spoken; the rest is dropped, with the reason.

export type DroppedClaim =
  /** `topic` names the first thing claimed that the phone did not do; "" where nobody can tell what it was. */
  | { text: string; why: 'no_receipt'; topic: string }
  /** phone_templated: the phone's own line speaks instead. no_topic: it claims nothing that can be checked. */
  | { text: string; why: 'phone_templated' | 'no_topic' }

export interface BindResult {
  speak: string[]
  dropped: DroppedClaim[]
}

const JOINING_MARKS = '，,；;'
const CONNECTIVE = '(?:并且|还有|顺便|另外|然后|同时|而且|也把|再把)'
const PIECE_BREAK = new RegExp(`(?<=[${JOINING_MARKS}])|(?=${CONNECTIVE}|(?:城市|地址|手机号|电话|号码)[也都])`)
const ONLY_CONNECTIVE = new RegExp(`^([，,]\\s*)?${CONNECTIVE}(\\s*[，,])?$`)
const LEADING_MARKS = new RegExp(`^[${JOINING_MARKS}]+`)
const LAST_CONNECTIVE = new RegExp(`${CONNECTIVE}$`)

const BEDTIME = /睡前|睡觉/
const SWITCHED_OFF = /取消|[关撤删停][了掉]/
const NOTE_KEPT = /记[下好]了|记下：|替你记着|别忘|(?<!不.{0,2})提醒你/
const NOTE_REMOVED = /(?<!别)忘[了掉]|删[了掉]|撤了|不要?记了/

/** The words of a note that deeds of other kinds use too: 这顿饭记下了, 闹钟撤了. */
const RECORDED = /记[下好]了/g
const RECORDED_OR_UNDONE = /记[下好]了|撤了|删[了掉]/g
const ONLY_RECORDED = /^\s*(?:[好嗯][的嘞]?|我|豆卷|已经?|都|这就|[给帮替](?:你|主人)){0,3}记[下好]了[哦。！!～~\s]*$/
const ONE_THING_RECORDED = /^.{1,8}记[下好]了[哦。！!～~\s]*$/
/** What is still to be done: 周五和老王吃饭, 买三斤羊肉, 称体重的事. */
const ERRAND =
  /的事|买|去|[和跟].{1,3}[吃见]|生日|[明后]天|周[一二三四五六日末]|[\d一二两三四五六七八九十][点号](?![\d一二三四五六七八九])/
const RECORDING_TOOLS = ['log_meal', 'log_weight', 'mark_workout_done', 'set_goal', 'set_city', 'set_call']
/** Beside a time; 以后叫我老板 asks for no call. */
const ASKS_FOR_CALL = /[叫喊]我|叫醒|闹钟/
/** Of these 记下了 tells only where the user asked for no note. */
const ALSO_RECORDED = ['set_alarm', BASKET]
/** 明早七点 */
const TIME_FIRST = /^(?:[明今后每][天早晚]|[早晚]上)*[\d一二两三四五六七八九十]+[点:：](?:半|[\d一二三四五十]+分?)?/
/** 一份, 一斤, 不要辣; but not the 130斤 of a weight. */
const OF_AN_ORDER =
  /[\d一二两三四五六七八九十半][份碗串杯盘个只壶瓶]|(?<![\d百十])[\d一二两三四五六七八九半]斤|(?:不要|[不少多别]放|加).|[这下]单|单子/

const NO_FURTHER_CLAIM = '(?!.{0,40}?(?:叫你|叫醒|闹钟|记[下上住好]|[设定改存]好))'

/** What follows these words is what the note or the call is about: 八点提醒你吃药 logs no meal. */
const CONTENT_LEADS: Partial<Record<TopicGroup['id'], RegExp>> = {
  note: new RegExp(`提醒你|记[下好]了?[：:]${NO_FURTHER_CLAIM}`),
  alarm: new RegExp(`叫你${NO_FURTHER_CLAIM}`),
}

/** What an unbacked clause about another app is called. */
const PHONE_TOPIC_RULES: PhoneRules = [
  ['phone_sms', /短信/],
  ['phone_call', /拨号|拨打|打给|电话/],
  ['navigate_to', /导航|地图|路线/],
  ['shop_search', /搜|购物|买/],
]

/** One claim may be about several things, of which the phone did only some. */
function piecesOf(claim: string): string[] {
  const pieces: string[] = []
  let waiting = ''
  for (const piece of claim.split(PIECE_BREAK)) {
    if (ONLY_CONNECTIVE.test(piece.trim())) waiting += piece
    else if (piece.trim()) {
      pieces.push(waiting + piece)
      waiting = ''
    }
  }
  return waiting ? [...pieces, waiting] : pieces
}

function setAlarmBacks(piece: string, { kind, time }: ReceiptBody): boolean {
  if (SWITCHED_OFF.test(piece)) return false
  if (BEDTIME.test(piece) ? kind !== 'bed' : kind === 'bed' && /叫你|叫醒|起床|闹钟/.test(piece)) return false
  // 七点的闹钟改到六点半了 tells of the second time.
  const spoken = timeIn(piece.replace(/^.*[改换调挪推迟][成到为]/, ''))
  const set = /^(\d+):(\d+)$/.exec(time ?? '')
  return !spoken || !set || timeAgrees(spoken, Number(set[1]), Number(set[2]))
}

function cancelAlarmBacks(piece: string, { kind = 'all' }: ReceiptBody): boolean {
  if (!(SWITCHED_OFF.test(piece) || /不叫|不提醒/.test(piece)) || /设好|定好|定上|排上/.test(piece)) return false
  if (BEDTIME.test(piece)) return kind === 'bed' || kind === 'all'
  return !/叫醒|起床|叫我/.test(piece) || kind === 'wake' || kind === 'all'
}

/** A replayed receipt backs like a fresh one. Those of the phone tools never do: their own lines speak. */
function receiptBacks(group: TopicGroup, piece: string, receipts: readonly ExecReceipt[]): boolean {
  return receipts.some(({ tool, ok, receipt }) => {
    if (!ok || !group.tools.includes(tool) || isPhoneTool(tool)) return false
    if (tool === 'set_alarm') return setAlarmBacks(normalizeClaim(piece), receipt ?? {})
    if (tool === 'cancel_alarm') return cancelAlarmBacks(normalizeClaim(piece), receipt ?? {})
    if (tool === 'remember_note') return NOTE_KEPT.test(piece) || !NOTE_REMOVED.test(piece)
    if (tool === 'forget_note') return NOTE_REMOVED.test(piece) || !NOTE_KEPT.test(piece)
    return true
  })
}

/** What the user wants to be reminded of: 提醒我买牛奶 asks for a note, 十一点提醒我睡觉 for an alarm. */
const remindersIn = (asked: string): TopicGroup[] =>
  partsOf(asked).flatMap(({ text, errand }) => {
    if (!text.includes('提醒') || (errand?.kind !== 'note' && errand?.kind !== 'alarm')) return []
    return topicGroupsOf(`提醒你${errand.kind === 'note' ? errand.note.title : '睡觉'}`)
  })

interface Topics {
  named: TopicGroup[]
  unbacked: TopicGroup[]
}

const isNote = (group: TopicGroup) => group.id === 'note'

/** The piece without the content of a note or a call that the receipts back. */
function withoutContent(piece: string, backed: TopicGroup[]): string {
  return backed.reduce((text, { id }) => {
    const lead = CONTENT_LEADS[id]?.exec(text)
    return lead ? text.slice(0, lead.index + lead[0].length) : text
  }, piece)
}

/** 买三斤羊肉记下了 claims no weight where a note was kept. */
function withoutErrand(piece: string, receipts: readonly ExecReceipt[]): string {
  const recorded = piece.search(RECORDED)
  const isKept = recorded > 0 && receipts.some(({ tool, ok }) => ok && tool === 'remember_note')
  return isKept && ERRAND.test(piece.slice(0, recorded)) ? piece.slice(recorded) : piece
}

/** 记下了 alone may mean anything that was recorded, 一碗面记下了 a meal or a dish, and 俯卧撑记下了 a workout. */
function mayMean(piece: string, { tool, receipt }: ExecReceipt): boolean {
  const words = tool === 'set_alarm' ? piece.replace(TIME_FIRST, '') : piece
  if (ONLY_RECORDED.test(words)) return [...RECORDING_TOOLS, ...ALSO_RECORDED].includes(tool)
  if (ERRAND.test(piece)) return false
  if (tool === BASKET) return OF_AN_ORDER.test(piece) || !!receipt?.dishes?.some((dish) => piece.includes(dish))
  return /log_meal|workout/.test(tool) && ONE_THING_RECORDED.test(piece)
}

/** 记下了 sounds like a note. 一斤羊排记下了 sounds like a weight too, and 一碗米饭记下了 like a meal. */
const isUnclear = (piece: string, groups: TopicGroup[]) =>
  groups.every((group) => isNote(group) || (OF_AN_ORDER.test(piece) && ['weight', 'meal'].includes(group.id)))

/** The piece sounds like a note only because it tells of another deed, which was done, in a note's words. */
function borrowsNoteWords(piece: string, backed: TopicGroup[]): boolean {
  const others = backed.filter((group) => !isNote(group) && !serverOnlyGroup(group))
  if (!others.length) return false
  const canBeUndone = others.some(({ id }) => id === 'alarm' || id === 'workout')
  return !topicGroupsOf(piece.replace(canBeUndone ? RECORDED_OR_UNDONE : RECORDED, '□')).some(isNote)
}

/**
 * What a piece is about, and which of that has no receipt. A deed that was done must not be denied for its
 * wording: the user would ask for it again, and have it twice.
 */
function topicsOf(said: string, receipts: readonly ExecReceipt[], recorded: readonly ExecReceipt[]): Topics {
  const piece = withoutErrand(said, receipts)
  const all = topicGroupsOf(piece)
  const backed = all.filter((group) => receiptBacks(group, piece, receipts))
  if (!backed.length) {
    // What may well mean the meal that was logged is neither spoken nor denied.
    const unclear = isUnclear(piece, all) && recorded.some((receipt) => mayMean(piece, receipt))
    return unclear ? { named: [], unbacked: [] } : { named: all, unbacked: all }
  }
  const claim = withoutContent(piece, backed)
  const claimed = topicGroupsOf(claim).filter((group) => !(isNote(group) && borrowsNoteWords(claim, backed)))
  const unbacked = claimed.filter((group) => !backed.includes(group))
  return { named: [...backed, ...unbacked], unbacked }
}

/** One of the `worded` tools may be what the piece is about. */
function isWorded(group: TopicGroup, piece: string, worded: readonly string[]): boolean {
  // 以后会叫你老板 sets no alarm.
  const isForm = worded.includes('set_call') && !timeIn(piece) && !/闹钟|[起醒睡]|明[早天]|[准按到][点时]/.test(piece)
  if (group.id === 'alarm' && isForm) return true
  return worded.some((tool) => group.tools.includes(tool) || (isNote(group) && RECORDING_TOOLS.includes(tool)))
}

/** People rely on 闹钟定了 and 闹钟交给我 as much as on 闹钟定好了. */
const ALSO_RELIED_ON = /(?<![忘决稳])[记录定设排存改]了|交给我|包在我/

/** Who says that these are 停掉了, or will be 马上, means a deed. 马上到目标了 means none. */
const PHONE_KEEPS = /闹钟|提醒|叫醒|备忘|记事|陪练|城市|地址|书签/
const PROMISE = /这就|马上|[给帮替]你/

/** What follows 也 or 还有 in advice: 晚饭也少吃点, 还有记得吃早饭. */
const NO_ADVICE = '(?![别要得该多少早]|记得)'
const ONE_MORE = new RegExp(`还有${NO_ADVICE}`)
const ALSO = new RegExp(`也${NO_ADVICE}`)

/** The piece says that a thing is done, or adds one to those that are. All else is talk: 早点睡觉. */
function claimsDeed(piece: string): boolean {
  const text = trimMarksEnd(piece, JOINING_MARKS)
  if (isCompletionSpeech(text) || timeIn(text) || ALSO_RELIED_ON.test(text) || ONE_MORE.test(text)) return true
  if (PHONE_KEEPS.test(text) && (DONE_MARK.test(text) || PROMISE.test(text))) return true
  const also = text.search(ALSO)
  return also > 0 && topicGroupsOf(text.slice(0, also)).length > 0
}

function asSentence(pieces: string[]): string {
  const joined = trimMarksEnd(pieces.join('').replace(LEADING_MARKS, ''), JOINING_MARKS)
  const text = trimMarksEnd(joined.replace(LAST_CONNECTIVE, ''), JOINING_MARKS)
  return /[。！!？?]$/.test(text) ? text : `${text}。`
}

/**
 * `worded` are the tools of which the phone tells in a line of its own, such as why one failed. `asked` are the user's
 * words.
 */
export function bindSentences(
  claims: readonly string[],
  receipts: readonly ExecReceipt[] = [],
  worded: readonly string[] = [],
  asked = '',
): BindResult {
  const reminders = remindersIn(asked)
  const asksForNote = /记(?!得)|备忘/.test(asked)
  // Nothing else that was recorded is the reminder: without it, 都记下了 is not true.
  const recorded = reminders.some(isNote)
    ? []
    : receipts.filter(({ tool, ok }) => (ok || worded.includes(tool)) && !(asksForNote && ALSO_RECORDED.includes(tool)))
  /** 都记下了 may mean the dish that is in the basket, but says that the call is set too. */
  const asksForCall = reminders.some(({ id }) => id === 'alarm') || (ASKS_FOR_CALL.test(asked) && timeIn(asked))
  const callIsMissing = asksForCall && !receipts.some(({ tool }) => /_alarm$/.test(tool))
  const phoneTools = receipts.map(({ tool }) => tool).filter(isPhoneTool)
  const bound: BindResult = { speak: [], dropped: [] }
  const talk: { text: string; topic: string }[] = []

  for (const text of claims) {
    const kept: string[] = []
    let keepsTopic = false
    let templated = false
    let topic = ''
    let talkedOf = ''
    for (const said of piecesOf(text)) {
      const piece = plainly(said)
      const { named, unbacked } = topicsOf(piece, receipts, recorded)
      let missing = ''
      if (named.some((group) => group.id === 'phone') || (unbacked.length && isPhoneTail(phoneTools, piece))) {
        if (phoneTools.length) templated = true
        else missing = topicName(firstPhoneType(PHONE_TOPIC_RULES, piece) || 'open_app')
      } else if (unbacked[0] && !named.every(serverOnlyGroup)) {
        if (unbacked.some((group) => isWorded(group, piece, worded))) templated = true
        else missing = unbacked[0].name
      } else if (callIsMissing && !named.length && ONLY_RECORDED.test(piece)) {
        missing = topicName('set_alarm')
      } else {
        kept.push(said)
        keepsTopic ||= named.length > 0
      }
      if (missing && claimsDeed(piece)) topic ||= missing
      else talkedOf ||= missing
    }
    if (keepsTopic) bound.speak.push(asSentence(kept))
    if (topic) bound.dropped.push({ text, why: 'no_receipt', topic })
    else if (keepsTopic) continue
    else if (talkedOf) talk.push({ text, topic: talkedOf })
    else bound.dropped.push({ text, why: templated ? 'phone_templated' : 'no_topic' })
  }

  // 早点睡觉 names a deed and claims none. When the user hears of another deed, done or failed, such talk is dropped
  // in silence. Alone it may stand for a deed that never came, and the user is told so.
  const answered =
    worded.length > 0 || receipts.some(({ ok }) => ok) || bound.dropped.some(({ why }) => why === 'no_receipt')
  for (const { text, topic } of talk) {
    bound.dropped.push(answered ? { text, why: 'no_topic' } : { text, why: 'no_receipt', topic })
  }
  return bound
}
