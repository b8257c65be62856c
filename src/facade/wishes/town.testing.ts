// The town in which people wish for something and pay for it: who lives there, and what its ledger says of payments.
import { recordScript } from '#chain/scripts/records/write.ts'
import { fromHex, toHex, utf8 } from '#common/bytes.ts'
import { unixNow } from '#common/clock.ts'
import { sha256 } from '#common/hashes.ts'
import type { Network } from '../../../network/open.ts'
import { person } from '../../../test/person.ts'

/** One thing that somebody pays for, as its button does it. */
export interface Wish {
  press: () => Promise<unknown>
  /** What the button said that was pressed last, in satoshis. */
  cost: () => number
  /** What it said at every press, where one that is still reading its price may be overtaken by the next. */
  costs?: ReadonlySet<number>
  /** What was paid in another coin, in the unit of `cost`. */
  paid?: () => number
  /** How often whoever pays has what they paid for, or whoever is paid has the money and knows of it. */
  came: () => number | Promise<number>
  /** What its screen does when it opens, before anybody can press; it shows what they have by then. */
  open?: () => Promise<unknown>
  /** Reads what its screen shows, on which the next press counts; without it the press reads that itself. */
  look?: () => Promise<unknown>
  /** What the app does by itself a while after it was opened. */
  later?: () => Promise<unknown>
  /** Nobody needs to hear of the payment but the chain: it stands in the Activity of a new phone, too. */
  isPlain?: true
}

/** Makes a wish of its own: `id` gives it an amount, a name or a thing that no other has. */
export type Kind = (town: Town, id: number) => Wish | Promise<Wish>

/** What a screen shows: a press takes what was looked at last, or reads it anew. */
export function screenOf<Shown>(read: () => Promise<Shown>): {
  look: () => Promise<Shown>
  shown: () => Promise<Shown>
} {
  let looked: Promise<Shown> | null = null
  return {
    look: () => {
      looked = read()
      return looked
    },
    shown: async () => {
      const isHeard = (await import('#common/paying/hearing.ts')).hearing()
      const shown = looked ?? read()
      looked = null
      const seen = await shown
      // A lock closes the screen before its button can be pressed.
      if (!isHeard()) throw new Error('The screen was closed.')
      return seen
    },
  }
}

export interface Town {
  network: Network
  /** Who pays. */
  me: { address: string; pub: string }
}

export const ann = person('ann')
export const bob = person('bob')
export const seats = ['zero', 'one', 'two'].map(person)
export const keyOf = (name: string): Uint8Array => sha256(utf8(`test person ${name}`))
export const MINT = 'owls'

/** Everybody whom the wishes need. */
export function settle({ network, me }: Town): void {
  for (const { address, pub } of [ann, bob, me, ...seats]) network.reader.keys.set(address, pub)
  for (const [number, { address }] of seats.entries()) network.numbers.set(address, [number])
  network.reader.prices.set('morvik-domain', 20_000)
  network.apps.collections.all.set(MINT, {
    id: MINT,
    name: 'Owls',
    creator: ann.address,
    status: 'live',
    featured: false,
    supply: 10_000,
    description: '',
    priceSats: 9_000,
    royaltyBps: 0,
    width: 1,
    height: 1,
    mode: 'both',
    layers: [{ name: 'Sky', variants: [{ name: 'Night', weight: 1 }] }],
    pictures: new Map(),
    pieces: [],
  })
}

/** Puts a record on chain as somebody's; answers its txid. */
export async function write({ main }: Network, by: Pick<typeof ann, 'signRecord'>, record: { p: string }) {
  const signed = await by.signRecord({ ...record, t: unixNow() })
  return main.pay([{ script: fromHex(recordScript(signed.p, signed)), satoshis: 0 }]).txid
}

/** Satoshis in outputs with this lock, whatever is inscribed before it. */
export const paidTo = ({ main }: Network, lock: string): number[] =>
  [...main.transactions()].flatMap(({ outputs }) =>
    outputs.flatMap(({ script, satoshis }) => (toHex(script).endsWith(lock) ? [satoshis] : [])),
  )

export const lockOf = ({ main }: Network, address: string): string => toHex(main.lockOf(address))

const FIRST_PRICE = 25

/** Typed in dollars: what came to so many satoshis at the first price of BSV comes to a few more or less at the next one. */
export const typedInDollars = ({ price }: Network, satoshis: number): number =>
  Math.round((satoshis * FIRST_PRICE) / price.usd)
