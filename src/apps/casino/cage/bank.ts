// Sells and gives chips to one player. The cage and the ATMs are counters of the same bank.
import { later, now, pause, timeSince } from '#common/clock.ts'
import { Failure, messageOf, plainErrorText } from '#common/errors.ts'
import { announce, listen } from '#common/events.ts'
import { newListeners } from '#common/listeners.ts'
import { readStored, writeStored } from '#common/storage/storage.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import { isSponsorFree } from '#people/reader/sponsor.ts'
import { keyOf } from '../chips/kept.ts'
import { creditFree, openPurchases } from '../chips/purchases.ts'
import type { House } from '../game.ts'
import { READ_MS } from '../hand/second-tap.ts'
import { formatDollars } from '../rules/money.ts'
import { buyFromPot, settleOpen, tellPotPaid, withoutChips } from './buying.ts'
import { Partner } from './partner.ts'
import { chipSats, fetchPotStatus, type PotStatus, sellsChips } from './pot.ts'
import { type Seat, seatsHeld, seatsToSign } from './seats.ts'

const SETTLE_MS = 5_000
const SETTLE_MOST_MS = 300_000
const POT_MS = 2_500

/** What the bank said after a player had left the counter, by identity. The player's next visit shows it again. */
const unheard = new Map<string, string>()

type Player = Pick<House, 'identity' | 'closed' | 'tell' | 'sound' | 'copy'>

interface Buying {
  readonly dollars: number
  /** Whether the player got the chips; if not, the bank's `note` says why. */
  readonly isBought: Promise<boolean>
}

export class Bank {
  /** Satoshis that the wallet can pay; null while that is not known. */
  spendable: number | null = null
  pot: PotStatus | null = null
  /**
   * Whether chips are on the house for this player; null while that is not known, and for guests. False if the network
   * gives no answer, or an error.
   */
  isFree: boolean | null = null
  agreed = false
  /** Whether to show the terms during this visit: true if the player had not agreed to them when the visit began. */
  asksTerms = false
  /** The amount that the player has chosen, in dollars. Pressing "Pay" buys it. Null if nothing is chosen. */
  pending: number | null = null
  private chosenAt = 0
  /** The purchase that `buy` is making; null if there is none. It goes on if the player leaves the counter. */
  buying: Buying | null = null
  isBusy = false
  /** The message that the counters show; null for none. */
  note: string | null = null
  /** Counts up with every change. */
  version = 0
  readonly partner: Partner
  private readonly house: Player
  private readonly listeners = newListeners()
  private following = false
  private isVisited = false

  constructor(house: Player) {
    this.house = house
    const changed = () => this.changed()
    const buy = (dollars: number, order: string) => this.alone(() => this.pay(dollars, order))
    this.partner = new Partner({ identity: house.identity, closed: house.closed, changed, buy })
    const stop = listen('quenrix:wallet-changed', ({ spendableSatoshis }) => {
      this.spendable = spendableSatoshis
      this.changed()
    })
    house.closed.addEventListener('abort', stop, { once: true })
    if (openPurchases(house.identity).length) void this.follow()
  }

  readonly subscribe = this.listeners.subscribe

  private changed(): void {
    this.version++
    this.listeners.tell()
  }

  get isGuest(): boolean {
    return this.house.identity === 'guest'
  }

  /** Whether the bank sells chips, or gives them to this player on the house. The ATM's free play chips don't count. */
  get sells(): boolean {
    return sellsChips() || this.isFree === true
  }

  /** Whether the player can also pay with other coins, which our partner Zorta turns into BSV. */
  get sellsForCoins(): boolean {
    return sellsChips() && !this.isGuest && !this.isOtherPot
  }

  /** Whether the network shows a different pot from the one that this app knows. */
  get isOtherPot(): boolean {
    return this.pot?.ready === true && !this.pot.keysOk
  }

  get seats(): readonly Seat[] {
    return seatsHeld(this.pot, this.house.identity)
  }

  get toSign(): readonly Seat[] {
    return seatsToSign(this.pot, this.house.identity)
  }

  /** Whether the bank is checking if a payment for chips went out after all. */
  get isLooking(): boolean {
    return !this.isBusy && openPurchases(this.house.identity).length > 0
  }

  /** Call this when the player steps up to a counter. */
  open(): void {
    const { identity, tell } = this.house
    this.isVisited = true
    this.note = unheard.get(identity) ?? null
    unheard.delete(identity)
    if (this.note) tell(this.note)
    if (!this.buying) this.pending = null
    this.agreed = readStored(keyOf('buy.agreed', identity)) === '1'
    this.asksTerms = !this.agreed
    this.changed()
    if (this.isGuest) return
    void isSponsorFree(identity).then((isFree) => {
      this.isFree = isFree
      this.changed()
    })
    if (!sellsChips()) return
    void this.readWallet()
    void this.readPot()
    void tellPotPaid()
    void this.follow()
    this.partner.open()
  }

  leave(): void {
    this.isVisited = false
  }

  agree(yes: boolean): void {
    this.agreed = yes
    writeStored(keyOf('buy.agreed', this.house.identity), yes ? '1' : null)
    this.changed()
  }

  /**
   * Chooses how much to buy. Returns false if that is refused because the wallet has too little; `note` then says so.
   */
  choose(dollars: number): boolean {
    const missing = this.missingFor(dollars)
    this.pending = missing ? null : dollars
    this.chosenAt = now()
    this.note = missing
    this.changed()
    if (!missing) later(READ_MS, () => this.changed())
    return !missing
  }

  /** Drops the amount that the player has chosen. */
  drop(): void {
    this.pending = null
    this.note = null
    this.changed()
  }

  private missingFor(dollars: number): string | null {
    const { spendable } = this
    const price = chipSats(dollars)
    // Don't refuse while an earlier payment may have gone out. It may have paid for these very chips, and pressing
    // again finds that out.
    if (spendable === null || spendable >= price || openPurchases(this.house.identity).length) return null
    return `Your wallet has ${groupDigits(spendable)} sats; this needs ${groupDigits(price)}.`
  }

  /**
   * Whether the player has had time to read the price. Until then, "Pay" does nothing, because it appears in the place
   * of the amount that was just pressed.
   */
  get isRead(): boolean {
    return timeSince(this.chosenAt) >= READ_MS
  }

  payChosen(): void {
    if (this.pending !== null && this.isRead) void this.buy(this.pending)
  }

  private async readWallet(): Promise<void> {
    const state = await window.quenrix.wallet.state().catch(() => null)
    this.spendable = state?.spendableSatoshis ?? null
    this.changed()
  }

  readonly readPot = async (): Promise<void> => {
    // Keep what is known of the pot while the network can't be reached.
    this.pot = await fetchPotStatus().catch(() => this.pot)
    this.changed()
  }

  /**
   * Buys chips, and returns whether that worked. A second press in the meantime buys nothing more, and gets the same
   * result.
   */
  buy(dollars: number): Promise<boolean> {
    this.buying ??= {
      dollars,
      isBought: this.attempt(() => this.pay(dollars)).finally(() => {
        this.buying = null
      }),
    }
    return this.buying.isBought
  }

  private async pay(dollars: number, order?: string): Promise<void> {
    const { house } = this
    const chips = `${formatDollars(dollars)} in chips`
    const unheard = withoutChips(house.identity)
    if (await isSponsorFree(house.identity)) {
      creditFree(house.identity, dollars, order)
      this.say(`${chips}, on the house.`)
    } else {
      const wish = { who: house.identity, dollars, ...(order && { order }) }
      const { sats, isFromBefore } = await buyFromPot(wish, unheard).catch((error) => {
        void this.follow()
        throw error
      })
      const before = `Your earlier payment went out after all, so nothing was paid now. You have your ${chips}.`
      this.say(isFromBefore ? before : `${chips} for ${groupDigits(sats)} sats. Good luck.`)
      house.sound('win')
      void tellPotPaid()
      void pause(POT_MS, house.closed).then(this.readPot, () => {})
    }
    this.pending = null
    house.sound('chip')
    house.copy()
  }

  /** Signs the release of the pot's money, for a player who holds #1 or #2. Returns whether that worked. */
  readonly release = (): Promise<boolean> =>
    this.attempt(async () => {
      try {
        // Load `release.ts` only when it is needed. It brings the code for whole transactions, which nothing else in
        // the casino uses.
        const { releasePot } = await import('./release.ts')
        const { isOut, said } = await releasePot(this.house.identity)
        this.say(said)
        if (isOut) this.house.sound('win')
      } finally {
        await this.readPot()
      }
    })

  say(note: string, tone: 'good' | 'bad' = 'good'): void {
    const { identity, closed, tell } = this.house
    this.note = note
    // If the player has left the counter, they still have to hear this. Otherwise they might pay again.
    if (!this.isVisited) unheard.set(identity, note)
    if (closed.aborted) announce('quenrix:told', { tone, text: note })
    else tell(note)
    this.changed()
  }

  /** Runs a purchase or a release. Throws if another one is still running. */
  private async alone(work: () => Promise<void>): Promise<void> {
    if (this.isBusy) throw new Failure('busy', 'One moment: another payment is still going out.')
    this.isBusy = true
    this.note = null
    this.changed()
    try {
      await work()
    } finally {
      this.isBusy = false
      this.changed()
    }
  }

  private async attempt(work: () => Promise<void>): Promise<boolean> {
    try {
      await this.alone(work)
      return true
    } catch (error) {
      this.say(plainErrorText(messageOf(error)), 'bad')
      return false
    }
  }

  /** Keeps looking for payments that may have gone out. Once a payment is found, the player gets its chips. */
  private async follow(): Promise<void> {
    const { identity, closed, sound } = this.house
    if (this.following) return
    this.following = true
    let wait = SETTLE_MS
    try {
      while (openPurchases(identity).length && !closed.aborted) {
        const settled = await settleOpen(identity)
        const dollars = settled.reduce((sum, one) => sum + one.dollars, 0)
        if (dollars) {
          // The player now has the chips that they were about to pay for. Pressing "Pay" would buy more.
          if (settled.some((one) => one.dollars === this.pending)) this.pending = null
          this.say(`Your payment went out: ${formatDollars(dollars)} in chips.`)
          sound('win')
          this.house.copy()
          void tellPotPaid()
        }
        await pause(wait, closed)
        wait = Math.min(2 * wait, SETTLE_MOST_MS)
      }
    } catch {
      // The casino was closed. The search goes on when it opens again.
    } finally {
      this.following = false
    }
  }
}

const banks = new WeakMap<House, Bank>()

/** Returns the player's bank. The cage and the ATMs share it, so a purchase that begins at one goes on at the other. */
export function bankOf(house: House): Bank {
  const bank = banks.get(house) ?? new Bank(house)
  banks.set(house, bank)
  return bank
}
