// Remembers what the user has just put up for sale, taken back or bought, because the reader's list is a little behind.
import { now } from '#common/clock.ts'
import { outpointKey } from '#pieces/facts/keys.ts'
import type { Listing } from '../data/facts.ts'

const KEPT_MS = 120_000

interface Change {
  /** The new listing; null if the plot is no longer for sale. */
  readonly sale: Listing | null
  /** The outpoint of the listing that has ended; "" if this is a new listing. */
  readonly gone: string
  readonly at: number
}

export class RecentSales {
  readonly #changes = new Map<string, Change>()

  listed(sale: Listing): void {
    this.#changes.set(sale.parcel, { sale, gone: '', at: now() })
  }

  over({ parcel, outpoint }: Listing): void {
    this.#changes.set(parcel, { sale: null, gone: outpointKey(outpoint), at: now() })
  }

  /** Forgets the changes that the reader's list includes by now, and those that are too old. */
  settle(listings: readonly Listing[]): void {
    const byParcel = new Map(listings.map((listing) => [listing.parcel, outpointKey(listing.outpoint)]))
    for (const [parcel, { sale, gone, at }] of [...this.#changes]) {
      const lock = byParcel.get(parcel)
      const isKnown = sale ? lock === outpointKey(sale.outpoint) : lock !== gone
      if (isKnown || now() - at > KEPT_MS) this.#changes.delete(parcel)
    }
  }

  /** Returns the reader's listings with the changes that the reader does not know yet. */
  applyTo(listings: readonly Listing[]): Listing[] {
    const untouched = listings.filter(({ parcel }) => !this.#changes.has(parcel))
    return [...untouched, ...[...this.#changes.values()].flatMap(({ sale }) => sale ?? [])]
  }
}
