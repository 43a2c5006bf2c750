import { INCOMPLETE, ToldError } from './errorText'

interface Toggle<Key extends string, Now> {
  id: string
  /** The field that tells whether it is on. */
  field: Key
  /** As the screen shows it. */
  wasOn: boolean
  press(id: string): Promise<Now>
  look(id: string): Promise<Now | undefined>
}

/**
 * Turns on or off what one and the same request toggles, such as a like, and gives how it stands then.
 * An answer can be lost after the server has done it: a bare second press would silently take that back.
 */
export async function toggled<Key extends string, Now extends { [key in Key]?: boolean }>({
  id,
  field,
  wasOn,
  press,
  look,
}: Toggle<Key, Now>): Promise<Now> {
  const isTurned = (now: Now) => Boolean(now[field]) !== wasOn
  async function pressed() {
    const now = await press(id)
    if (now[field] === undefined) throw new ToldError(INCOMPLETE)
    return now
  }

  try {
    const now = await pressed()
    // An earlier press, whose answer was lost, had turned it already, and this one has turned it back.
    return isTurned(now) ? now : await pressed()
  } catch (error) {
    const now = await look(id).catch(() => undefined)
    if (now && isTurned(now)) return now
    throw error
  }
}
