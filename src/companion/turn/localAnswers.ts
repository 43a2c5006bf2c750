import type { ActionEnvelope } from '@/api/companion'
import { setCloudBodyConsent } from '@/companion/coach/bodyConsent'
import { petText } from '@/companion/mascot/activity'
import { type LocalOnlyPlan, localCardAction, localOnlyPlan, noEgressPlan } from '@/companion/notes/localOnly'
import { addPhoneNoteDetailed, phoneLocalRecall, replacePhoneNote } from '@/companion/notes/phoneNotes/phoneNotes'
import { phoneNoteOf, phoneNoteReplaceOf, phoneNoteReplyOf } from '@/companion/notes/phoneNoteTalk'
import { type EntryPoint, gateEntry } from '@/companion/safety/safetyGate/safetyGate'
import type { Identity } from '@/services/account/identity'
import { readBodyProfile, type Speaker } from './bodyProfile'

// What the phone answers by itself, before anything goes to the server. Each screen asks these in its
// own order; null means that the text goes on.

/** Speech is made on the server, so only `spoken` may be given to it. */
export interface LocalAnswer {
  shown: string
  /** Empty when nothing may be said aloud. */
  spoken: string
  /** What was asked for was done. */
  ok: boolean
  cards?: ActionEnvelope[]
}

function open(line: string, ok: boolean): LocalAnswer {
  const shown = petText(line)
  return { shown, spoken: shown, ok }
}

/** Shown, while the voice only points to the screen. */
export const inWriting = (line: string, ok: boolean): LocalAnswer => ({
  shown: petText(line),
  spoken: '我在屏幕上给你写出来了。',
  ok,
})

/** The safety gate, once the user's age is known. What it gives answers at once, as a stream's events need. */
export async function safetyGateFor(speaker: Speaker) {
  const { age } = await readBodyProfile(speaker)
  return (entry: EntryPoint, text: string) => {
    const verdict = gateEntry(entry, text, { age, identity: speaker.identity })
    return verdict && { ...open(verdict.reply, false), kind: verdict.kind }
  }
}

export type SafetyGate = Awaited<ReturnType<typeof safetyGateFor>>

/** The answer to a confirmed clear; see `BasketKeeper`. */
export const clearedAnswer = ({ hadLines }: { hadLines: boolean }): LocalAnswer =>
  open(hadLines ? '好，篮子清空了。' : '篮子本来就是空的。', true)

/** Stores the consent; answers only when that failed. */
export const saveBodyConsent = ({ user }: Speaker, consent: boolean): Promise<LocalAnswer | null> =>
  setCloudBodyConsent(user, consent).then(
    () => null,
    () => open('这条没存上，等会儿再说一次。', false),
  )

const planAnswer = (plan: LocalOnlyPlan | null): LocalAnswer | null =>
  plan && {
    shown: petText(plan.reply),
    spoken: plan.speakCloudOk ? (plan.speak ?? '') : '',
    ok: true,
    cards: [localCardAction(plan)],
  }

/** Quoted lines that must stay on the phone. */
export const localPlanAnswer = (text: string): LocalAnswer | null => planAnswer(localOnlyPlan(text))

/** Replacing, adding and recalling a phone-only note, and last any other text that forbids sending it. */
export async function privateAnswer(identity: Identity, text: string): Promise<LocalAnswer | null> {
  const number = phoneNoteReplaceOf(text)
  const replaced = number ? await replacePhoneNote(identity, number) : null
  if (replaced && replaced.reason !== 'no_draft') {
    return inWriting(phoneNoteReplyOf({ scope: 'device' }, replaced), replaced.ok)
  }

  const draft = phoneNoteOf(text)
  if (draft) {
    const added = await addPhoneNoteDetailed(identity, draft)
    return inWriting(phoneNoteReplyOf(draft, added), added.ok)
  }

  const recalled = await phoneLocalRecall(identity, text)
  return recalled ? inWriting(recalled, true) : planAnswer(noEgressPlan(text))
}
