import { readFileSync } from 'node:fs'
import { join } from 'node:path'

export const GOLD = '#DCC7A6'

/** A dish picture that fills a box. */
export function photo(dish: string, x: number, y: number, width: number, height: number) {
  const data = readFileSync(join(__dirname, '../../dishes', `${dish}.jpg`), 'base64')
  return `<image href="data:image/jpeg;base64,${data}" x="${x}" y="${y}" width="${width}" height="${height}" preserveAspectRatio="xMidYMid slice"/>`
}

/** Centred on `x`. */
export const words = (text: string, x: number, y: number, size: number, colour = GOLD) =>
  `<text x="${x}" y="${y}" font-family="Noto Serif CJK SC" font-weight="700" font-size="${size}" letter-spacing="${size / 8}" text-anchor="middle" fill="${colour}">${text}</text>`

/** A fill that fades from its middle outwards. */
export const haze = (id: string, colour: string) =>
  `<radialGradient id="${id}"><stop offset="0" stop-color="${colour}"/><stop offset=".45" stop-color="${colour}" stop-opacity=".45"/><stop offset="1" stop-color="${colour}" stop-opacity="0"/></radialGradient>`

/** A fill that runs through its colours from top to bottom. */
export const shades = (id: string, ...colours: string[]) =>
  `<linearGradient id="${id}" x2="0" y2="1">${colours.map((colour, i) => `<stop offset="${i / (colours.length - 1)}" stop-color="${colour}"/>`).join('')}</linearGradient>`

export const times = (count: number, one: (index: number) => string) =>
  Array.from({ length: count }, (_, index) => one(index)).join('')
