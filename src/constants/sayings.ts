// What a button, a link or a notification says to the companion in the user's name.

export const BREAKFAST_SAY = '早饭老样子，跟上次一样帮我点'
export const PICK_UP_SAY = '早饭帮我预约到店自取'
export const WEIGHED_SAY = '我称好体重了'
