import { mayBeDanger } from '@/companion/safety/distress'

// Where the conversation meets a voice call. The call's own code is fetched when someone first asks for one.

/** What the conversation asks of a call. The call itself sets the input mode "call" while it shows. */
export interface ChatCall {
  /** Does nothing while a call runs or is starting. Never rejects. */
  startCall(): Promise<void>
  /** Ends a call that runs or is starting; without one it does nothing. */
  hangup(): void
  /** The call is asking for a permission. That sends the app to the background, which must not end the call. */
  asksPermission(): boolean
  /** A real-time room is starting or live: the server speaks, and the chat does not. */
  inRoom(): boolean
  /** In the record-and-reply loop it is the user's turn to speak: at once, or after a pause and a cue. */
  listen(): void
  listenAfterCue(): void
  /** Takes back `listen` and `listenAfterCue`: the chat is about to speak, or was interrupted. */
  stopListening(): void
}

/** 语音点菜可以吗 asks for a call, and 语音点外卖，不要辣 for more than that. */
const ASKED_FOR = '(?:通话|聊聊?|点个?[菜餐单]|[点叫]?个?外卖)(?=(?:可以|[好行成吗么不吧呗呀啊谢你，,])*[。！!？?]*$)'
export const CALL_WORDS = new RegExp(`^(?:语音(?:${ASKED_FOR})?|通话|说话(?![^点，,]{1,3}一?[点些]))`)

/** 说话突然说不清楚了 is no wish to talk, nor is 说话温柔点. */
export const asksForCall = (text: string): boolean => CALL_WORDS.test(text) && !mayBeDanger(text)

export const asksToType = (heard: string): boolean => heard.length <= 10 && /打字|键盘|文字|安静/.test(heard)
