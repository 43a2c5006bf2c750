// Outside data is checked where it enters. These give a safe value for anything.

/** What a JSON text holds: null when there is no text, undefined when it is no JSON. */
export function parseJson(text: string | null): unknown {
  try {
    return JSON.parse(text ?? 'null')
  } catch {
    return undefined
  }
}

export type Fields = Record<string, unknown>

export const isFields = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

export const fieldsOf = (value: unknown): Fields => (isFields(value) ? value : {})

export const textOf = (value: unknown): string =>
  typeof value === 'string' ? value : typeof value === 'number' && Number.isFinite(value) ? String(value) : ''

/** null for anything that is not a finite number or the text of one. */
export function numberOf(value: unknown): number | null {
  if (typeof value === 'string' && value.trim() === '') return null
  const number = typeof value === 'number' || typeof value === 'string' ? Number(value) : Number.NaN
  return Number.isFinite(number) ? number : null
}

export const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : [])

/** The fields, each as its reader gives it. One without a reader or without a value stays as it is. */
export function reshaped(fields: Fields, readers: Record<string, (value: unknown) => unknown>): Fields {
  const given = Object.entries(readers).filter(([name]) => (fields[name] ?? null) !== null)
  return { ...fields, ...Object.fromEntries(given.map(([name, read]) => [name, read(fields[name])])) }
}
