// Founds plots and draws their deed cards. Many plots can be founded in one run. Only one run is possible at a time,
// but single plots can be founded during it.

import { pause, unixNow } from '#common/clock.ts'
import { codeOf, Failure, messageOf } from '#common/errors.ts'
import { orNull, record, TXID, text } from '#common/shape.ts'
import { counted, groupDigits } from '#common/texts/numbers.ts'
import { withoutStop } from '#common/texts/without-stop.ts'
import type { LandProgress } from '#common/types/facade.ts'
import { parseCoinsCover } from '#games/land/coins-cover.ts'
import { readerAnswer } from '#reader/answer.ts'
import { askLand, tellLand } from '../data/ask.ts'
import type { LandData } from '../data/land-data.ts'
import { offerFor } from '../data/quote.ts'
import { readFree } from '../data/rows.ts'
import { Store } from '../data/store.ts'
import type { OwnDeeds } from './own-deeds.ts'
import { queuedParcels } from './queue.ts'
import { drawingSummary, foundingSummary, plainError, runError } from './said.ts'

export const FOUNDING_STEPS = {
  balance: 'Checking your balance',
  paying: 'Paying and writing the deed',
  indexing: 'Waiting for the network to see it',
  done: 'Done',
} as const
export type FoundingAt = keyof typeof FOUNDING_STEPS

export interface FoundingStep {
  readonly parcel: string
  readonly at: FoundingAt
  readonly failed: boolean
  readonly note: string
}

/** The progress of founding many plots, or of drawing their deed cards, and at the end the result. */
export interface Run {
  readonly running: boolean
  readonly done: number
  readonly total: number
  readonly said: string
  readonly failed: boolean
  readonly note: string
  /** The founded plots to show with the result. */
  readonly founded: readonly string[]
  /** If the wallet has too little money, but the user has a founders' seat: plots to found for free, without cards. */
  readonly offerFree: readonly string[]
  /** If the wallet has too little money: the plots that it can pay for, and their price. */
  readonly offerSome: { readonly ids: readonly string[]; readonly sats: number } | null
}

const NEW_RUN: Run = {
  running: true,
  done: 0,
  total: 0,
  said: '',
  failed: false,
  note: '',
  founded: [],
  offerFree: [],
  offerSome: null,
}

/** Plots to found at a price that the user has not accepted yet. */
interface FoundingQuestion {
  readonly ids: readonly string[]
  /** The price of all these plots, in satoshis. */
  readonly sats: number
}

interface FoundingState {
  readonly step: FoundingStep | null
  readonly run: Run | null
  readonly question: FoundingQuestion | null
  /** Plot → the user's address, for plots founded since the window opened. The reader takes a while to list them. */
  readonly paid: ReadonlyMap<string, string>
}

/** About the most that miners charge for founding one plot, in satoshis. */
const FEE_ALLOWANCE = 1_500
const AFTER_RUN_MS = 1_500
const AFTER_CLAIM_MS = 4_000
const LISTED = { tries: 9, everyMs: 5_000 }
const HOUSE_SLICE = 1_000
const FREE_MAX = 5_000

const TAKEN =
  'Someone founded this plot a moment before you, so it is theirs. Your payment had already gone out, and the network keeps it.'

const Written = record({ txid: TXID })
const Founded = record({ founder: orNull(text) })

export const isUnderWay = (step: FoundingStep | null): boolean => step !== null && !step.failed && step.at !== 'done'

export class Founding extends Store<FoundingState> {
  /**
   * Single plots that are being founded, or whose card is being drawn. Pressing the button again does nothing for them.
   */
  readonly #working = new Set<string>()

  constructor(
    private readonly data: LandData,
    private readonly own: OwnDeeds,
  ) {
    super({ step: null, run: null, question: null, paid: new Map() })
  }

  /** Follows the wallet's progress; call the returned function to stop. */
  open(): () => void {
    return window.quenrix.onProgress((progress) => {
      if (progress.phase === 'land' && this.now().run?.running) this.#progress(progress)
    })
  }

  #progress({ said, done, total }: LandProgress): void {
    this.#tell({ said, done: Number.isFinite(done) ? done : 0, ...(total > 0 && { total }) })
  }

  #tell(change: Partial<Run>): void {
    this.change({ run: { ...(this.now().run ?? NEW_RUN), ...change } })
  }

  /** Closes the question about a price, and the result of a finished run. */
  dismiss(): void {
    this.change({ question: null, ...(!this.now().run?.running && { run: null }) })
  }

  /** Hides the progress of a single plot, unless the plot is still being founded. */
  endStep(): void {
    if (!isUnderWay(this.now().step)) this.change({ step: null })
  }

  // Founding a single plot.

  /**
   * Founds a plot for the price that the user has seen, in satoshis. If `price` is null, asks them to accept the price
   * first.
   */
  async foundOne(parcel: string, price: number | null): Promise<void> {
    if (price === null) return this.ask([parcel])
    await this.#alone(parcel, async () => {
      const isReady = await this.#checkBalance(parcel, price)
      if (isReady) await this.#payFor(parcel, price)
    })
  }

  async #alone(parcel: string, work: () => Promise<void>): Promise<void> {
    if (this.#working.has(parcel)) return
    this.#working.add(parcel)
    try {
      await work()
    } finally {
      this.#working.delete(parcel)
    }
  }

  #step(parcel: string, at: FoundingAt, change: Partial<FoundingStep> = {}): void {
    const { step } = this.now()
    // Don't replace the progress of another plot that was started later.
    if (at === 'balance' || !step || step.parcel === parcel)
      this.change({ step: { parcel, at, failed: false, note: '', ...change } })
  }

  async #checkBalance(parcel: string, price: number): Promise<boolean> {
    this.#step(parcel, 'balance')
    if (price === 0) return true
    const fail = (note: string) => {
      this.#step(parcel, 'balance', { failed: true, note })
      return false
    }
    try {
      const { spendableSatoshis: have } = await window.quenrix.wallet.state()
      const need = price + FEE_ALLOWANCE
      if (have >= need) return true
      return fail(
        `This costs about ${groupDigits(need)} sats with the fee, and your wallet has ${groupDigits(have)} ready to spend. Add ${groupDigits(need - have)} sats and try again.`,
      )
    } catch (error) {
      return fail(plainError(error))
    }
  }

  #notePaid(parcels: readonly string[], address: string | null): void {
    if (address) this.change({ paid: new Map([...this.now().paid, ...parcels.map((id) => [id, address] as const)]) })
  }

  async #payFor(parcel: string, price: number): Promise<void> {
    this.#step(parcel, 'paying')
    const { address } = this.own.now()
    try {
      await window.quenrix.wallet.foundParcel(parcel, price)
    } catch (error) {
      // Read the land again, because the plot may be taken or the price may have risen. With the old price, trying
      // again would always fail.
      void this.own.refresh()
      if (codeOf(error) === 'taken') {
        this.data.say(`${parcel} was founded already; the map is refreshed.`)
        this.change({ step: null })
        return
      }
      const isBusy = codeOf(error) === 'busy'
      const note = isBusy
        ? `The network is busy with that district, so nothing was paid (${withoutStop(messageOf(error))}). Try again in a moment.`
        : plainError(error)
      this.#step(parcel, 'paying', { failed: true, note })
      return
    }
    this.#notePaid([parcel], address)
    this.#step(parcel, 'done', {
      note: 'The deed is yours. It shows in your wallet once the network has indexed it, a few seconds.',
    })
    void this.own.refresh()
    void this.#followListing(parcel, address)
  }

  /**
   * Waits until the reader lists the plot as the user's, about 45 seconds at most. Tells the user if somebody else was
   * faster.
   */
  async #followListing(parcel: string, address: string | null): Promise<void> {
    for (let tried = 0; tried < LISTED.tries && !this.own.now().deeds.has(parcel); tried++) {
      await pause(LISTED.everyMs)
      if (this.isClosed) return
      await this.own.load()
      const listed = await askLand(`/api/velmora/parcel/${parcel}`, Founded).catch(() => null)
      if (!address || !listed?.founder || listed.founder === address) continue
      if (this.now().step?.parcel === parcel) this.#step(parcel, 'indexing', { failed: true, note: TAKEN })
      else this.data.say(`Plot ${parcel}: ${TAKEN}`)
      break
    }
    await this.own.refresh()
  }

  /** Asks the network to draw the missing card of a deed. */
  claimCard(parcel: string): Promise<void> {
    return this.#alone(parcel, async () => {
      this.data.say(`drawing the deed for ${parcel}…`)
      try {
        await window.quenrix.wallet.claimDeedCard(parcel)
        this.data.say(`${parcel}: the deed is yours. It shows in your wallet once it indexes`)
        this.soon(AFTER_CLAIM_MS, () => void this.own.refresh())
      } catch (error) {
        this.data.say(messageOf(error))
      }
    })
  }

  // Founding many plots.

  /** Reads the price of some plots, and asks the user to accept it. Does nothing during a run. */
  async ask(ids: readonly string[]): Promise<void> {
    if (ids.length === 0 || this.now().run?.running) return
    const offer = await offerFor(ids, this.own.now().address)
    if (!offer) this.data.say('The network did not say what that land costs. Try again in a moment.')
    else if (offer.refusal) this.data.say(offer.refusal)
    if (offer && offer.ids.length > 0) this.change({ question: { ids: offer.ids, sats: offer.sats } })
  }

  /** Founds many plots. `most` is the total price that the user has accepted, in satoshis. */
  foundMany(ids: readonly string[], most: number): Promise<void> {
    return this.#run({ total: ids.length, said: 'Starting' }, ids, async () => {
      const { address } = this.own.now()
      const result = await window.quenrix.wallet.foundParcels([...ids], { cards: true, most })
      const unpaid = new Set(result.failed.flatMap(({ parcels }) => parcels))
      const over = new Set(ids.filter((id) => !unpaid.has(id)))
      queuedParcels.drop(({ parcel }) => over.has(parcel))
      const { founded, waiting } = result
      this.#notePaid([...founded, ...waiting], address)
      const failed = founded.length + waiting.length === 0
      return { done: founded.length, failed, note: foundingSummary(result), founded }
    })
  }

  /**
   * Starts a run, unless one is under way, and shows its result. `work` returns the result. If the wallet has too
   * little money, offers other ways to found the plots in `toFound`.
   */
  async #run(begin: Partial<Run>, toFound: readonly string[], work: () => Promise<Partial<Run>>): Promise<void> {
    if (!begin.total || this.now().run?.running) return
    this.change({ run: { ...NEW_RUN, ...begin }, question: null })
    try {
      const end = await work()
      this.#tell({ ...end, running: false })
    } catch (error) {
      const note = runError(error)
      const isShort = codeOf(error) === 'short-of-coins'
      this.#tell({
        running: false,
        failed: true,
        note,
        offerFree: isShort && this.own.now().isFounder ? toFound : [],
        offerSome: isShort ? parseCoinsCover(note, toFound) : null,
      })
    }
    this.soon(AFTER_RUN_MS, () => void this.own.refresh())
  }

  /** Founds plots without cards. The network pays for this, but only for users with a founders' seat. */
  foundByHouse(ids: readonly string[]): Promise<void> {
    return this.#run({ total: ids.length, said: 'The house is founding them' }, [], async () => {
      const { address } = this.own.now()
      let done = 0
      try {
        while (done < ids.length) {
          // The founders' seat belongs to one identity, so stop if the user has switched to another one.
          if (this.own.now().address !== address) throw new Failure('declined', 'You switched to another wallet.')
          const parcels = ids.slice(done, done + HOUSE_SLICE)
          const deed = { p: 'morvik-deed', parcels, app: 'quenrix-wallet', t: unixNow() }
          const payload = await window.quenrix.wallet.signRecord(deed)
          const { txid } = await tellLand('/api/sponsor/opreturn', { kind: 'post', payload }, Written)
          await readerAnswer(`/api/index/${txid}`, { method: 'POST', first: true }).catch(() => null)
          this.#notePaid(parcels, address)
          done += parcels.length
          this.#tell({ done, said: `Founded ${groupDigits(done)} of ${groupDigits(ids.length)}` })
        }
      } catch (error) {
        const before = done > 0 ? `${counted(done, 'plot')} founded, then it stopped: ` : ''
        return { done, failed: true, note: `${before}${runError(error)}` }
      }
      const areYours = `${counted(done, 'plot')} ${done === 1 ? 'is' : 'are'} yours`
      const note = `${areYours}, without cards for now. Press Draw deed cards once the wallet has a little BSV.`
      return { done, note, founded: ids }
    })
  }

  /** Founds free plots, beginning in the given district. Only for users with a founders' seat. */
  async claimFree(wanted: number, from: number): Promise<void> {
    if (this.now().run?.running) return
    const count = Math.max(1, Math.min(FREE_MAX, Math.floor(wanted) || 0))
    this.change({ run: { ...NEW_RUN, total: count, said: 'Finding unclaimed plots' } })
    try {
      const { parcels, error } = await readFree(Math.max(0, Math.floor(from) || 0), count)
      if (parcels.length === 0) {
        this.#tell({ running: false, failed: true, note: error || 'No unclaimed plots were found from there on.' })
        return
      }
      this.change({ run: null })
      await this.foundMany(parcels, 0)
    } catch (error) {
      this.#tell({ running: false, failed: true, note: plainError(error) })
    }
  }

  drawCards(parcels: readonly string[]): Promise<void> {
    return this.#run({ total: parcels.length, said: 'Reading your deeds' }, [], async () => {
      const cards = await window.quenrix.wallet.drawDeedCards([...parcels])
      const failed = cards.drawn.length === 0 && cards.missing.length + cards.failed.length > 0
      return { done: cards.drawn.length, failed, note: drawingSummary(cards) }
    })
  }
}
