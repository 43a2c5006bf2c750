// What a local notification is about: the `kind` in its data. A tap is routed by it.

export const KIND_BED = 'bedtime'
export const KIND_WAKE = 'wake'
export const KIND_WEATHER = 'weather'
export const KIND_STORIES = 'stories'
export const KIND_NOTE = 'butler_note'
export const KIND_PERSON = 'butler_person'
export const KIND_SLIM = 'doujuan_slim'
