// Sells and buys plots, and takes them off the market. A plot is sold by selling its deed card. Only one action is
// possible at a time.

import { unixNow } from '#common/clock.ts'
import { codeOf, Failure } from '#common/errors.ts'
import { mapLimited } from '#common/map-limited.ts'
import { or, record, text } from '#common/shape.ts'
import { counted, groupDigits } from '#common/texts/numbers.ts'
import { amountIn, SATS, whyNot } from '#common/texts/typed-amount.ts'
import type { ListedPiece } from '#common/types/facade-assets.ts'
import { buyOrdinal } from '#people/market/ordinals.ts'
import { plotOfDeed } from '#people/market/sold-as.ts'
import { outpointKey } from '#pieces/facts/keys.ts'
import { pieceMap } from '#pieces/facts/meta.ts'
import { listPiece, takeBackListing, takeBackListings } from '#pieces/listings/sell.ts'
import { askLand } from '../data/ask.ts'
import type { Listing } from '../data/facts.ts'
import type { LandData } from '../data/land-data.ts'
import { splitParcel } from '../data/parcel-id.ts'
import { Store } from '../data/store.ts'
import type { OwnDeeds } from '../deeds/own-deeds.ts'
import { plainError } from '../deeds/said.ts'

const AGAIN_MS = 6_000
const LOOKS_AT_ONCE = 4
const MANY = 'many'

interface MarketState {
  /** The plot that is being listed, taken back or bought; "many" while several are being taken back. */
  readonly busy: string | null
  /** Whether the last action failed, or may have failed. */
  readonly hasFailed: boolean
  /** The plot whose price is being typed. */
  readonly selling: string | null
  /** The plots in the dialog for listing many; null while it is closed. */
  readonly listing: readonly PlotPiece[] | null
}

interface PlotPiece {
  readonly outpoint: string
  readonly name: string
}

const Place = record({ outpoint: or(text, ''), card: or(text, '') })

export const deedName = (parcel: string): string => `Deed of land · ${parcel}`

const NO_CARD = 'This deed has no card yet. Press Draw deed cards first; the card is what changes hands.'

export class Market extends Store<MarketState> {
  /** The plot that was just put up for sale, and the message that says so. */
  #offered = { parcel: '', said: '' }

  constructor(
    private readonly data: LandData,
    private readonly own: OwnDeeds,
  ) {
    super({ busy: null, hasFailed: false, selling: null, listing: null })
    own.subscribe(() => {
      const { parcel, said } = this.#offered
      // The plot is no longer the user's, so remove the message that says it is for sale.
      if (said && said === data.facts.message && !own.now().deeds.has(parcel)) data.say(null)
    })
  }

  openForm(selling: string | null): void {
    this.change({ selling })
  }

  /** Whether a listing or a plot is the user's own. */
  isOwn(parcel: string, holder: string | null): boolean {
    const { address, deeds } = this.own.now()
    return deeds.has(parcel) || (address !== null && holder === address)
  }

  get ownListings(): Listing[] {
    return this.data.facts.listings.filter(({ parcel, seller }) => this.isOwn(parcel, seller))
  }

  /**
   * Runs an action, unless another one is under way. If it fails, `failed` puts the reason into a message. If only the
   * answer was lost, the action may have succeeded, so the message doesn't say that it failed.
   */
  async #alone(busy: string, work: () => Promise<void>, failed: (why: string) => string): Promise<void> {
    if (this.now().busy !== null) return
    this.change({ busy, hasFailed: false })
    try {
      await work()
      this.#refresh()
    } catch (error) {
      this.change({ hasFailed: true })
      const why = plainError(error)
      const isUnsure = codeOf(error) === 'outcome-unknown'
      this.data.say(isUnsure ? `${busy === MANY ? 'Your plots' : `Plot ${busy}`}: ${why}` : failed(why))
    } finally {
      this.change({ busy: null })
    }
  }

  #refresh(): void {
    const read = () => {
      void this.data.readSales()
      void this.own.refresh()
    }
    read()
    this.soon(AGAIN_MS, read)
  }

  /** Puts one plot up for sale, at a price typed in satoshis. */
  async list(parcel: string, typed: string): Promise<void> {
    const price = Number(amountIn(typed, SATS))
    if (!(price > 0 && Number.isSafeInteger(price))) {
      this.data.say(whyNot(typed, SATS) ?? 'Name a price in sats.')
      return
    }
    const list = async () => {
      const place = await askLand(`/api/velmora/deed/${encodeURIComponent(parcel)}`, Place)
      if (!place.outpoint || !place.card) throw new Failure('not-found', NO_CARD)
      const outpoint = outpointKey(place.outpoint)
      await checkCards([{ parcel, outpoint }])
      const { lock } = await listPiece({ outpoint, name: deedName(parcel), price, parcel })
      this.data.noteListed([this.#listingOf(parcel, lock, price)])
      this.change({ selling: null })
      const said = `Plot ${parcel} is for sale for ${groupDigits(price)} sats. Anyone can buy it from the map, or on any 1Sat market. Take it back any time.`
      this.data.say(said)
      this.#offered = { parcel, said }
    }
    await this.#alone(parcel, list, (why) => `Plot ${parcel} was not listed: ${why}`)
  }

  #listingOf(parcel: string, lock: string, price: number): Listing {
    const [height, idx] = splitParcel(parcel)
    return { parcel, height, idx, price, seller: this.own.now().address ?? '', outpoint: lock, since: unixNow() }
  }

  async takeBack(listing: Listing): Promise<void> {
    const { parcel, outpoint } = listing
    const back = async () => {
      await takeBackListing({ lock: outpointKey(outpoint) }, parcel)
      this.data.noteOver([listing])
      this.data.say(`Plot ${parcel} is off the market; its deed is back in your wallet.`)
    }
    const failed = (why: string) =>
      `Plot ${parcel} could not be taken back: ${why} (if someone bought it, it is theirs now)`
    await this.#alone(parcel, back, failed)
  }

  /** Buys a plot at the price that the user said yes to. */
  async buy(listing: Listing): Promise<void> {
    const { parcel, outpoint, price } = listing
    const buy = async () => {
      const txid = await buyOrdinal({ outpoint: outpointKey(outpoint), price }, { name: `plot ${parcel}`, parcel })
      this.data.noteOver([listing])
      this.data.say(`Plot ${parcel} is yours. Its deed is in your wallet (${txid.slice(0, 10)}…).`)
    }
    await this.#alone(parcel, buy, (why) => `Plot ${parcel} was not bought: ${why}`)
  }

  async takeBackAll(listings: readonly Listing[]): Promise<void> {
    if (listings.length === 0) return
    const back = async () => {
      const result = await takeBackListings(listings.map(({ outpoint }) => outpointKey(outpoint)))
      const locks = new Set(result.back.map(({ lock }) => outpointKey(lock)))
      this.data.noteOver(listings.filter(({ outpoint }) => locks.has(outpointKey(outpoint))))
      const left = result.leftBehind.length
      const sentences = [
        `${counted(locks.size, 'plot')} off the market; the deeds are back in your wallet.`,
        left > 0 && `${counted(left, 'plot')} could not be taken back: bought already, or listed by another key.`,
        result.stopped && `Stopped: ${result.stopped}.`,
      ]
      this.data.say(sentences.filter(Boolean).join(' '))
    }
    await this.#alone(MANY, back, (why) => `Not taken back: ${why}`)
  }

  // Selling many plots in a dialog.

  /** Opens the dialog. Leaves out plots that have no card or are for sale already. */
  async openMany(parcels: readonly string[]): Promise<void> {
    const { deeds } = this.own.now()
    const forSale = new Set(this.data.facts.listings.map(({ parcel }) => parcel))
    const ready = parcels.flatMap((parcel) => {
      const deed = deeds.get(parcel)
      return deed?.hasCard && deed.outpoint && !forSale.has(parcel) ? { parcel, outpoint: deed.outpoint } : []
    })
    if (ready.length === 0) {
      this.data.say('None of those can be listed yet: a deed is sold by its card, so draw their cards first.')
      return
    }
    try {
      await checkCards(ready)
      this.change({ listing: ready.map(({ parcel, outpoint }) => ({ outpoint, name: deedName(parcel) })) })
    } catch (error) {
      this.data.say(plainError(error))
    }
  }

  closeMany(): void {
    this.change({ listing: null })
    // If the answer about a plot was lost, it may be for sale after all, so read everything again.
    this.#refresh()
  }

  /** Shows on the map what was put up for sale in the dialog. */
  adopt(listed: readonly ListedPiece[]): void {
    const byPlace = new Map([...this.own.now().deeds.values()].map((deed) => [outpointKey(deed.outpoint), deed.parcel]))
    this.data.noteListed(
      listed.flatMap(({ coin, lock, price }) => {
        const parcel = byPlace.get(outpointKey(coin))
        return parcel ? this.#listingOf(parcel, lock, price) : []
      }),
    )
  }
}

/**
 * Throws unless these outpoints hold the deed cards of these plots. The outpoints come from the reader: if one were
 * wrong, the wallet would sell another piece.
 */
async function checkCards(cards: readonly { readonly parcel: string; readonly outpoint: string }[]): Promise<void> {
  const { ordinals } = await window.quenrix.wallet.state()
  const known = new Map(ordinals.map((piece) => [outpointKey(piece.outpoint), piece]))
  await mapLimited(cards, LOOKS_AT_ONCE, async ({ parcel, outpoint }) => {
    const piece = known.get(outpointKey(outpoint))
    const labels = piece && pieceMap(piece)
    // A new card may not be in the wallet's list yet, so ask the index of inscriptions.
    const plot = piece ? labels?.p === 'morvik-deed' && labels.parcel : await plotOfDeed(outpointKey(outpoint))
    if (plot !== parcel)
      throw new Failure('refused', `The network mistakes another piece in your wallet for the deed of plot ${parcel}.`)
  })
}
