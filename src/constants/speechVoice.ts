export type SpeechVoice = 'girl'

/** The one voice in which the companion speaks. */
export const doujuanVoice = (): SpeechVoice => 'girl'

/** The voice that a heard or typed text asks for. There is only one, so no text switches it. */
export const voiceSwitchOf = (_text: string): SpeechVoice | null => null
