// Reads the rows of a wallet file. A row of another shape is skipped; the rest loads. A stranger may have written the
// file, and must not keep the user from opening or using their own wallets.
import { hashOfAddress } from '#chain/keys/address.ts'
import { allOf, as, count, like, MISFIT, number, record, type Shape, text } from '#common/shape.ts'
import type { WalletSnapshot } from '#common/types/wallet-file.ts'

/**
 * Any output that a wallet holds. Returns the row itself: a wallet can have many thousands, and copying them all would
 * stop the page while it opens.
 */
const Held: Shape<object> = (row) => {
  const { txid, vout, satoshis, address, sourceId } = Object(row)
  const areTexts = typeof txid === 'string' && typeof address === 'string' && typeof sourceId === 'string'
  return areTexts && count(vout) !== MISFIT && count(satoshis) !== MISFIT ? Object(row) : MISFIT
}
export const Coins = allOf(Held)
/** Where the change of a payment goes. */
export const Change = record({ address: as(text, (address) => (hashOfAddress(address) ? address : MISFIT)) })
/** A payment that may have gone out. */
export const Unsure = record({
  txid: text,
  tx: text,
  request: text,
  at: number,
  selection: record({ chosen: Coins, total: count }),
  change: (value) => (value ? Change(value) : null),
})

/** The rows that fit a shape, with all their fields. */
export const fitting = <Item>(rows: readonly Item[] | undefined, shape: Shape<unknown>): Item[] =>
  listOf(rows).filter((row) => shape(row) !== MISFIT)

const LISTS = {
  utxos: Held,
  ordinals: Held,
  unknown: Held,
  sigils: Held,
  tokens: record({ id: text, amount: like(/^\d+$/), address: text, sourceId: text }),
  collections: record({ id: text }),
  protectedOutpoints: text,
  cut: text,
  unsure: Unsure,
  unsent: record({ txid: text, at: number, paidAt: number, sent: count, inputs: allOf(text), addrs: allOf(text) }),
  foundSales: record({ lock: text, cancel: text, price: count }),
} satisfies { [Name in keyof WalletSnapshot]?: Shape<unknown> }

/** The lists of a saved chain state without the rows with which the wallet could not work. */
export const soundRows = (saved: WalletSnapshot): Partial<WalletSnapshot> =>
  Object.fromEntries(
    Object.entries(LISTS).map(([name, shape]) => [name, fitting<unknown>(saved[name as keyof typeof LISTS], shape)]),
  )

interface Kinds {
  text: string
  number: number
  list: unknown[]
}

type Row<Shape extends readonly (keyof Kinds)[]> = readonly [
  ...{ -readonly [Place in keyof Shape]: Kinds[Shape[Place]] },
  ...unknown[],
]

const fits: { [Kind in keyof Kinds]: (value: unknown) => value is Kinds[Kind] } = {
  text: (value): value is string => typeof value === 'string',
  number: (value): value is number => Number.isFinite(value),
  list: (value): value is unknown[] => Array.isArray(value),
}

/** The list itself, or an empty one when there is none. */
export const listOf = <Item>(value: readonly Item[] | undefined): Item[] => (Array.isArray(value) ? value : [])

/** The rows that begin with values of these kinds: `rowsOf(saved, 'text', 'number')`. */
export const rowsOf = <const Shape extends readonly (keyof Kinds)[]>(value: unknown, ...shape: Shape): Row<Shape>[] =>
  listOf<unknown>(value as unknown[] | undefined).filter(
    (row): row is Row<Shape> => Array.isArray(row) && shape.every((kind, place) => fits[kind](row[place])),
  )

/** The value if it is a number other than 0, or else undefined. */
export const countOf = (value: unknown): number | undefined =>
  typeof value === 'number' && value !== 0 && Number.isFinite(value) ? value : undefined
