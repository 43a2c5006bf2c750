/** Up to `length` random base-36 characters. */
export const randomPart = (length = 8) =>
  Math.random()
    .toString(36)
    .slice(2, 2 + length)

/** The time in ms, written short. */
export const timePart = (now = Date.now()) => now.toString(36)

/** Names one chat turn, however often it is sent. */
export const newClientMsgId = (): string => `m_${timePart()}_${randomPart()}`
