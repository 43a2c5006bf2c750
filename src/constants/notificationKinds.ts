// What a local notification is about: the `kind` in its data. A tap is routed by it, and each
// service finds its own notifications again by it.

export const KIND_BED = 'bedtime'
export const KIND_WAKE = 'wake'
export const KIND_WEATHER = 'weather'
export const KIND_STORIES = 'stories'
export const KIND_BIG_NEWS = 'big_news'
export const KIND_NOTE = 'butler_note'
export const KIND_PERSON = 'butler_person'
export const KIND_SLIM = 'doujuan_slim'
export const KIND_PROMO_EXPIRY = 'promo_expiry_reminder'
export const KIND_PRE_ORDER = 'doujuan_sched'
/** A meal is ready, and 豆卷 can't say so, since a microphone is open. */
export const KIND_READY_UNSAID = 'ready_unsaid'

/**
 * The times that the user set. They ring in the open app too: it keeps the display on, so whoever puts the phone down
 * to be woken leaves the app open. So does what the app can't say itself. Every other kind is silent there.
 */
export const RINGS_IN_OPEN_APP: ReadonlySet<unknown> = new Set([
  KIND_WAKE,
  KIND_BED,
  KIND_NOTE,
  KIND_PERSON,
  KIND_SLIM,
  KIND_PRE_ORDER,
  KIND_READY_UNSAID,
])

// The channels, each of which the user can silence in the system's settings.
// Android shows only notifications of a channel with high importance over the screen.

export const ALARM_CHANNEL = { id: 'doujuan-alarm', name: '豆卷闹钟', importance: 'high' } as const
export const BUTLER_CHANNEL = { id: 'doujuan-butler', name: '豆卷提醒', importance: 'high' } as const
export const CARE_CHANNEL = { id: 'doujuan-care', name: '豆卷惦记着主人', importance: 'default' } as const
