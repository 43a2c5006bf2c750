import type { ActionEnvelope } from '@/api/companion'
import type { SkillRecipe } from '@/api/skills'
import type { ButlerPending } from '@/companion/butler/routeButler'
import type { BodyPending } from '@/companion/coach/rules/routeBody'
import type { Skill } from '@/companion/skills/skillsStore'
import type { BasketKeeper } from '../deeds'
import type { Origin } from '../localAnswers'
import type { Target } from '../target'
import type { Turn as AnyTurn } from '../turns'
import type { FaceState } from './faceState'
import type { Telling } from './telling'
import type { Voice } from './voice'

// What the parts of the face screen know of each other.

/** A turn of the face. */
export interface Turn extends AnyTurn {
  /** The user's words, which show above their answer. */
  words: string
}

/** What the conversation so far has left open. It is cleared when another user signs in. */
export interface Talk {
  lastUserText: string
  prevUserText: string
  /** The companion's last answer. */
  lastLine: string
  /** The order that the coach has offered to place. */
  pendingOffer: string | null
  /** Taught, and waiting for the user's yes. */
  pendingSkill: SkillRecipe | null
  pendingBodyAsk: BodyPending | null
  pendingButlerAsk: ButlerPending
  /** The offer to pay. It waits until the reply that filled the basket has been spoken. */
  pendingBasketLine: string
  /** The turn whose reply is on its way. */
  writing: Turn | null
  /** A touch has silenced the reply that is filling the basket: the offer to pay stays a button. */
  isSilenced: boolean
  /** Failures since the server last finished a reply. */
  failCount: number
  /** The user said no to sharing body data. That holds here even when it could not be stored. */
  bodyWithheld: boolean
  /** Oldest first. */
  seenActionIds: Set<string>
}

export const freshTalk = (): Talk => ({
  lastUserText: '',
  prevUserText: '',
  lastLine: '',
  pendingOffer: null,
  pendingSkill: null,
  pendingBodyAsk: null,
  pendingButlerAsk: null,
  pendingBasketLine: '',
  writing: null,
  isSilenced: false,
  failCount: 0,
  bodyWithheld: false,
  seenActionIds: new Set(),
})

export interface Way extends Origin {
  /** Nothing on the phone but the safety gate may answer. */
  force?: boolean
}

export interface Scene {
  state: FaceState
  voice: Voice
  tell: Telling
  talk: Talk
  basket: BasketKeeper
  /** Leaves for another screen, unless the user is speaking. */
  go(target: Target): void
  /** Hears of every reply's cards as they arrive, also of those that are never drawn. */
  onCards(cards: ActionEnvelope[]): void
  sendText(text: string, how?: Way): Promise<void>
}

/** An utterance, with all that is needed to answer it on the phone. */
export interface Said extends Scene, Origin {
  text: string
  /** Whom to call, if the words may be a cry: it stands above what the phone tells by itself. Else empty. */
  warning: string
  turn: Turn
  skills: Skill[]
  /** Body numbers may leave the phone. */
  bodyConsent: boolean
}

/** True when it takes the text; its answer may follow later. */
export type Intent = (said: Said) => boolean
