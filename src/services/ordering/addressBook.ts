import { createChain } from '@/lib/chain'
import { fieldsOf, listOf, numberOf, parseJson } from '@/lib/shape'
import { storage } from '@/platform/storage'
import { accountKeys, type Identity, identityOf, type Someone } from '@/services/account/identity'
import { type DeliveryInfo, deliveryInfoOf } from './cartItems'

// The addresses that a user had food brought to, newest first; each user has a book of their own.

export interface AddressBookEntry extends DeliveryInfo {
  /** When it was last confirmed, in ms. */
  ts: number
}

const MOST_ENTRIES = 5
/** One book for all users, written by the first versions of the app. */
const OLD_KEY = 'lanhe_addr_book'

export const bookKeyFor = (user: Someone): string => `${OLD_KEY}:${identityOf(user)}`

function normalizeBookEntry(value: unknown): AddressBookEntry | null {
  const info = deliveryInfoOf(value)
  return info && { ...info, ts: numberOf(fieldsOf(value).ts) ?? 0 }
}

type Place = Pick<AddressBookEntry, 'address' | 'phone'>

/** The same door with another phone is another entry. */
export const samePlace = (one: Place, other: Place) => one.address === other.address && one.phone === other.phone

const bookOf = (value: unknown): AddressBookEntry[] =>
  listOf(value)
    .map(normalizeBookEntry)
    .filter((entry) => entry !== null)
    .filter((entry, index, all) => all.findIndex((other) => samePlace(entry, other)) === index)
    .slice(0, MOST_ENTRIES)

/** Rejects when the phone does not give the record; one that is no book reads as an empty one. */
const read = async (user: Someone): Promise<AddressBookEntry[]> =>
  bookOf(parseJson(await storage.get(bookKeyFor(user))))

const inTurn = createChain()

/** Never rejects. */
export function loadBook(user: Someone): Promise<AddressBookEntry[]> {
  void storage.remove(OLD_KEY).catch(() => {})
  return inTurn(() => read(user)).catch(() => [])
}

/** Changes the stored book. One that can't be read now is left alone rather than written over. Never rejects. */
export function changeBook(user: Someone, change: (book: AddressBookEntry[]) => AddressBookEntry[]): Promise<void> {
  return inTurn(async () => {
    const book = bookOf(change(await read(user)))
    await storage.set(bookKeyFor(user), JSON.stringify(book))
  }).catch(() => {})
}

/** Removes the book of a deleted account. */
export const forgetBook = (owner: Identity): Promise<void> =>
  inTurn(() => storage.remove(...accountKeys(OLD_KEY, owner)))

export const withoutEntry = (book: AddressBookEntry[], place: Place): AddressBookEntry[] =>
  book.filter((entry) => !samePlace(entry, place))

export const withEntry = (book: AddressBookEntry[], entry: AddressBookEntry): AddressBookEntry[] =>
  [entry, ...withoutEntry(book, entry)].slice(0, MOST_ENTRIES)
