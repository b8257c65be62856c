// The town in which people wish for something and pay for it: who lives there, and what its ledger says of payments.
import { recordScript } from '#chain/scripts/records/write.ts'
import { fromHex, toHex, utf8 } from '#common/bytes.ts'
import { unixNow } from '#common/clock.ts'
import { sha256 } from '#common/hashes.ts'
import type { Network } from '../../../network/open.ts'
import { person } from '../../../test/person.ts'

/** Something that a user pays for: what its button and its screen do, and how to check the payment. */
export interface Wish {
  press: () => Promise<unknown>
  /** What the last press pays to others, in the smallest unit of the coin that pays. Leaves out the miners' fee. */
  cost: () => number
  /** The `cost` of each press. Needed if a press may begin while the one before is still reading its price. */
  costs?: ReadonlySet<number>
  /** What was paid in another coin, in the unit of `cost`. */
  paid?: () => number
  /** Part of the URL to which the payment is sent, if it does not go to the miners of BSV. */
  handOver?: string
  /** How many times the payer has what they paid for, or the payee has the money and knows of it. */
  came: () => number | Promise<number>
  /** What the screen does when it opens. After that, it shows what the user has. */
  open?: () => Promise<unknown>
  /** Reads what the screen shows, for the next press to use. Without this, the press reads it itself. */
  look?: () => Promise<unknown>
  /** What the app does by itself a while after it was opened. */
  later?: () => Promise<unknown>
}

/** Makes a new wish. `id` gives it an amount, a name or a thing that no other wish has. */
export type Kind = (town: Town, id: number) => Wish | Promise<Wish>

/** What a screen shows. A press uses the last look or, if there was none since the press before, reads it itself. */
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
      // If the wallet was locked in the meantime, the screen is closed, and its button can't be pressed.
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

/** Adds people, a price for names, and a collection to mint from, for the wishes to use. */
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

/** Puts a record on the chain in somebody's name; returns its txid. */
export async function write({ main }: Network, by: Pick<typeof ann, 'signRecord'>, record: { p: string }) {
  const signed = await by.signRecord({ ...record, t: unixNow() })
  return main.pay([{ script: fromHex(recordScript(signed.p, signed)), satoshis: 0 }]).txid
}

/** The satoshis of each output with this lock, whatever is inscribed before it. */
export const paidTo = ({ main }: Network, lock: string): number[] =>
  [...main.transactions()].flatMap(({ outputs }) =>
    outputs.flatMap(({ script, satoshis }) => (toHex(script).endsWith(lock) ? [satoshis] : [])),
  )

export const lockOf = ({ main }: Network, address: string): string => toHex(main.lockOf(address))

const FIRST_PRICE = 25

/**
 * Converts an amount that was typed in dollars. At the first price of BSV, the result is `satoshis`. Once the price has
 * moved, it is a little more or less.
 */
export const typedInDollars = ({ price }: Network, satoshis: number): number =>
  Math.round((satoshis * FIRST_PRICE) / price.usd)
