// The states of a talk, as the chat, the face, a call and their screens all name them.

export type InputMode = 'ptt' | 'text' | 'call'

export type Indicator = 'off' | 'ringing' | 'listening' | 'hearing' | 'thinking' | 'speaking'

/** The talk bar rests, records, or waits for the words. */
export type TalkBarState = 'idle' | 'rec' | 'asr'
