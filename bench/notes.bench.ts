/*
 * Times the rules for notes kept on the phone, for consent to send them, and for morning replies
 * and letters. Three sets of texts are used: one for talk about notes, one for mornings, and one
 * made for recall. Recall runs against a full store of notes, since its work depends on them as
 * well as on the text.
 */
import { noPraiseOf } from '@/companion/actions/smallWin'
import { morningReply, toneFromArgs } from '@/companion/alarms/morning'
import { firstLetterPlan, letterNeedsConsent, letterSaysLocalOnly } from '@/companion/notes/letter'
import { localOnlyPlan, noEgressPlan } from '@/companion/notes/localOnly'
import { MAX_NOTES, NOTE_LENGTH } from '@/companion/notes/note'
import { recallFrom } from '@/companion/notes/phoneNotes/recall'
import { phoneNoteOf, phoneNoteReplaceOf } from '@/companion/notes/phoneNoteTalk'
import { egress } from '@/companion/notes/privacy'
import type { Figure } from './figure'
import { filled, slowestText } from './hostileTexts'

/**
 * Most of these put a valid request or consent beside a long run of near matches, so that a rule
 * can't give up at the first words.
 */
const NOTE_TALK = {
  'note requests': filled('只在手机记住'),
  'requests without a note': filled('。', '只在手机记住'),
  'corrections': filled('我说错了只在手机记住', '嗯'),
  'confirmations': filled('现在我本人要记', '别只在手机记住'),
  'negated consents': filled('不，可以让模型知道', '只在手机记住'),
  'consents to something': filled('可以让模型知道这条我同意现在', '只在手机记住'),
  'consents taken back': filled('可以让模型知道，', '算了'),
  'half refusals': filled('不别发给看出', '只在手机记住'),
  'once words': filled('这次下次', '只在手机记住可以让模型知道'),
  'blanks after a replace word': filled(' ', '换掉第'),
  'lines to say': filled('嘴上只说「屏幕', '「甲」'),
}

const MORNING_TALK = {
  'reported speech': filled('他说电视', '醒了'),
  'date questions': filled('选定说记设不是'),
}

/** Digits without a pattern: every pair of them occurs in every note, but hardly a longer run. */
const digits = (length: number, from: number) =>
  Array.from({ length }, (_, index) => Math.floor(Math.abs(Math.sin(from + index)) * 1e6) % 10).join('')

/** As many notes as there can be, each as long as it can be. */
const fullNotes = () =>
  Array.from({ length: 2 * MAX_NOTES }, (_, at) => ({ text: digits(NOTE_LENGTH, at * NOTE_LENGTH), at, egress: false }))

export function measure(): Figure[] {
  // Built once, outside the timed step. Each note continues the digits where the one before ended,
  // so the notes differ from one another.
  const notes = fullNotes()
  // The 16 in the recall label is twice MAX_NOTES written out, so it has to follow that constant.
  // In the local-only plans the second rule runs only on texts for which the first finds nothing,
  // while the letter figure always adds up three rules.
  return [
    slowestText('phone note request', phoneNoteOf, NOTE_TALK),
    slowestText('phone note replace', phoneNoteReplaceOf, NOTE_TALK),
    slowestText('consent to send a note', egress, NOTE_TALK),
    slowestText('local-only plans', (text) => localOnlyPlan(text) ?? noEgressPlan(text), NOTE_TALK),
    slowestText('recall from 16 full notes', (text) => recallFrom(notes, `${text}吗`), {
      'digits like the notes’': digits(10_000, 20_000),
      'choices': filled('是还是'),
    }),
    slowestText('morning reply', (text) => morningReply(text, { pref: { tone: 'gentle' } }), MORNING_TALK),
    slowestText('wake tone', (text) => toneFromArgs({ tone: 'gentle', toneNote: text }, text)),
    slowestText('no praise', noPraiseOf),
    slowestText('letter rules', (letter) => [
      firstLetterPlan({ letter }),
      letterNeedsConsent(letter),
      letterSaysLocalOnly(letter),
    ]),
  ]
}
