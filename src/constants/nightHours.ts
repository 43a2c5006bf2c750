/** Local hours at which night begins and ends. */
export const NIGHT_FROM = 22
export const NIGHT_TO = 7

export const isNight = (date = new Date()) => date.getHours() >= NIGHT_FROM || date.getHours() < NIGHT_TO
