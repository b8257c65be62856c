// Reads names, handles and boards from the reader.
import { deadline } from '#common/clock.ts'
import { anything, as, either, flag, listOf, number, or, orNull, record, text, words } from '#common/shape.ts'
import { askReader } from '#reader/answer.ts'

export interface OwnedName {
  name: string
  /** What the name points to; empty if it points to nothing. */
  target: string
  /** Unix seconds; null when the reader does not say. */
  expires: number | null
}

export interface Board {
  slug: string
  name: string
  owner: string | null
}

/** Whether a name is taken, and what it costs for a year. */
export interface NamePrice {
  taken: boolean
  sats: number
  /** Whether this identity registers for free. */
  free: boolean
}

const PATIENCE_MS = 12_000

/** Aborts a request together with `signal`, or after 12 seconds. */
const within = (signal: AbortSignal): RequestInit => ({ signal: AbortSignal.any([signal, deadline(PATIENCE_MS)]) })

/** Reads an amount that may be sent as a number or as text. A text that is not a number counts as 0. */
const amount = as(either(number, text), (value) => Number(value) || 0)

const Name = record({ name: words, target: or(text, ''), expires: as(or(amount, 0), (expires) => expires || null) })

export async function readOwnedNames(address: string, signal: AbortSignal): Promise<OwnedName[]> {
  return (await askReader(`/api/names/owned/${address}`, record({ names: listOf(Name) }), within(signal))).names
}

/** The person's handle without the "$"; null if they have none. */
export async function readHandle(address: string, signal: AbortSignal): Promise<string | null> {
  return (await askReader(`/api/names/for/${address}`, record({ name: orNull(words) }), within(signal))).name
}

const BoardRow = record({ slug: words, name: or(text, ''), owner: orNull(words), private: as(anything, Boolean) })

export async function readBoards(signal: AbortSignal): Promise<Board[]> {
  const { boards } = await askReader('/api/boards', record({ boards: listOf(BoardRow) }), within(signal))
  return boards.flatMap(({ private: hidden, ...board }) => (hidden ? [] : [board]))
}

/** A name counts as registered unless the reader says that it is not. */
const Price = record({ registered: or(flag, true), priceSats: or(amount, 0), free: or(flag, false) })

export async function readNamePrice(name: string, address: string, signal: AbortSignal): Promise<NamePrice> {
  const path = `/api/name/resolve/${encodeURIComponent(name)}?for=${encodeURIComponent(address)}`
  const { registered, priceSats, free } = await askReader(path, Price, within(signal))
  return { taken: registered, sats: priceSats, free }
}

/** The satoshis that this identity pays for a year. */
export const priceDue = ({ free, sats }: NamePrice): number => (free ? 0 : sats)

export const yearlyPriceText = (price: NamePrice, inWords: (sats: number) => string): string =>
  priceDue(price) === 0 ? 'free, since you are the founder' : `${inWords(price.sats)} for a year`
