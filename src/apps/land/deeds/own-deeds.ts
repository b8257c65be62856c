// The deeds that the reader lists for the user's identity.

import { as, either, listOf, maybe, number, orNull, type Read, record, text } from '#common/shape.ts'
import { listCacheGet, listCachePut } from '#common/storage/list-cache.ts'
import { askLand } from '../data/ask.ts'
import type { Listing } from '../data/facts.ts'
import type { LandData } from '../data/land-data.ts'
import { splitParcel } from '../data/parcel-id.ts'
import { Store } from '../data/store.ts'

const Row = as(
  record({ parcel: text, card: orNull(text), outpoint: orNull(text), height: maybe(either(number, as(text, Number))) }),
  ({ parcel, card, outpoint, height = splitParcel(parcel)[0] }) => ({
    parcel,
    height,
    hasCard: Boolean(card),
    /** The outpoint where the card is now. */
    outpoint: outpoint?.replace('.', '_') || null,
  }),
)
export type OwnDeed = Read<typeof Row>
const Deeds = record({ deeds: listOf(Row) })
const Quote = record({ free: maybe((value) => Boolean(value)) })

interface OwnDeedsState {
  readonly address: string | null
  readonly deeds: ReadonlyMap<string, OwnDeed>
  /** Whether the user has a founders' seat, and so founds plots for free. Also false if the reader has not answered. */
  readonly isFounder: boolean
  /** Increases when the open district should be read again. */
  readonly round: number
}

/** How long to wait before reading the deeds again, after a failure or a sale. */
const AGAIN_MS = 15_000

const NO_DEEDS: OwnDeedsState['deeds'] = new Map()

export class OwnDeeds extends Store<OwnDeedsState> {
  /** The number of the latest request. Answers to earlier ones are dropped. */
  #run = 0

  constructor(private readonly data: LandData) {
    super({ address: null, deeds: NO_DEEDS, isFounder: false, round: 0 })
    let { listings } = data.facts
    data.subscribe(() => {
      const before = listings
      listings = data.facts.listings
      if (before === listings || !this.#hasSold(before, listings)) return
      void this.refresh()
      // Read again later, because the reader may not know the new owner yet.
      this.soon(AGAIN_MS, () => void this.refresh())
    })
  }

  /** Whether one of the user's plots was for sale and no longer is: somebody may have bought it. */
  #hasSold(before: readonly Listing[], listings: readonly Listing[]): boolean {
    const left = new Set(listings.map(({ parcel }) => parcel))
    return before.some(({ parcel }) => !left.has(parcel) && this.now().deeds.has(parcel))
  }

  setAddress(address: string | null): void {
    if (address === this.now().address) return
    this.change({ address, deeds: NO_DEEDS, isFounder: false })
    if (!address) return
    const kept = listCacheGet<OwnDeed[]>(`deeds|${address}`)
    if (kept) this.#show(kept)
    void this.load()
    void this.#askSeat(address)
  }

  async #askSeat(address: string): Promise<void> {
    const quote = await askLand(`/api/velmora/parcel/0.0?for=${address}`, Quote).catch(() => null)
    if (address === this.now().address) this.change({ isFounder: quote?.free ?? false })
  }

  /** Reads the deeds. If that fails, the known deeds stay, and are read again later. */
  async load(): Promise<void> {
    const { address } = this.now()
    if (!address) return
    const run = ++this.#run
    const answer = await askLand(`/api/velmora/founded/${address}`, Deeds).catch(() => null)
    if (this.isClosed || run !== this.#run || address !== this.now().address) return
    if (!answer) {
      this.soon(AGAIN_MS, () => run === this.#run && void this.refresh())
      return
    }
    listCachePut(`deeds|${address}`, answer.deeds)
    this.#show(answer.deeds)
  }

  /**
   * Reads the user's deeds, the numbers of founded plots and the open district again. Call this after a deed has
   * changed.
   */
  async refresh(): Promise<void> {
    void this.data.readFounded()
    await this.load()
    this.change({ round: this.now().round + 1 })
  }

  #show(deeds: readonly OwnDeed[]): void {
    this.change({ deeds: new Map(deeds.map((deed) => [deed.parcel, deed])) })
  }
}

/** The user's deeds that have no card yet, and so can't be sold. */
export const withoutCard = (deeds: OwnDeedsState['deeds']): string[] =>
  [...deeds.values()].flatMap(({ parcel, hasCard }) => (hasCard ? [] : parcel))
