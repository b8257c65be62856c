// What the cage and the ATMs know and do for one player: they are two counters of the same bank.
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

/** By identity: what came of a purchase while its player stood at no counter. Their next visit begins with it. */
const unheard = new Map<string, string>()

type Player = Pick<House, 'identity' | 'closed' | 'tell' | 'sound' | 'copy'>

interface Buying {
  readonly dollars: number
  /** Whether the chips are there; else the note says why not. */
  readonly isBought: Promise<boolean>
}

export class Bank {
  /** Satoshis that the wallet can pay; null while nobody knows. */
  spendable: number | null = null
  pot: PotStatus | null = null
  /** Whether chips are on the house; null while the network is asked. */
  isFree: boolean | null = null
  agreed = false
  /** Asked for until the player has agreed once; then the question stays until the next visit. */
  asksTerms = false
  /** Dollars that were chosen and are to be paid by the next press. */
  pending: number | null = null
  private chosenAt = 0
  /** Under way by a press. Whoever leaves the counter and comes back finds it there. */
  buying: Buying | null = null
  isBusy = false
  /** What came of the last thing that was pressed. */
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

  /** Chips are sold here, or given. */
  get sells(): boolean {
    return sellsChips() || this.isFree === true
  }

  /** The partner's coins buy chips, too; on the house this is only a trial. */
  get sellsForCoins(): boolean {
    return sellsChips() && !this.isGuest && !this.isOtherPot
  }

  /** The network shows another pot than the one that this app knows. */
  get isOtherPot(): boolean {
    return this.pot?.ready === true && !this.pot.keysOk
  }

  get seats(): readonly Seat[] {
    return seatsHeld(this.pot, this.house.identity)
  }

  get toSign(): readonly Seat[] {
    return seatsToSign(this.pot, this.house.identity)
  }

  /** Satoshis that left the wallet, as far as anybody can tell, and have no chips yet. */
  get isLooking(): boolean {
    return !this.isBusy && openPurchases(this.house.identity).length > 0
  }

  /** Somebody steps up to a counter. */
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

  /** Answers whether the wallet can pay for it; else the note says what is missing, and nothing is tried. */
  choose(dollars: number): boolean {
    const missing = this.missingFor(dollars)
    this.pending = missing ? null : dollars
    this.chosenAt = now()
    this.note = missing
    this.changed()
    if (!missing) later(READ_MS, () => this.changed())
    return !missing
  }

  /** What was chosen is not wanted. */
  drop(): void {
    this.pending = null
    this.note = null
    this.changed()
  }

  private missingFor(dollars: number): string | null {
    const { spendable } = this
    const price = chipSats(dollars)
    // What has left the wallet already may be the payment for these chips: pressing again finds it.
    if (spendable === null || spendable >= price || openPurchases(this.house.identity).length) return null
    return `Your wallet has ${groupDigits(spendable)} sats; this needs ${groupDigits(price)}.`
  }

  /** "Pay" stands where an amount stood before: it takes no press until its price could be read. */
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
    // What is known of it stays while the network can't be reached.
    this.pot = await fetchPotStatus().catch(() => this.pot)
    this.changed()
  }

  /** Buys chips. Pressed again while a purchase is under way, it is that one. */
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

  /** Signs the release of the pot with the seats that the player holds. */
  readonly release = (): Promise<boolean> =>
    this.attempt(async () => {
      try {
        // It works with whole transactions, which nobody else at the casino does.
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
    // Whoever left meanwhile hears it as well: they would pay again.
    if (!this.isVisited) unheard.set(identity, note)
    if (closed.aborted) announce('quenrix:told', { tone, text: note })
    else tell(note)
    this.changed()
  }

  /** One purchase or release at a time. */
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

  /** The chips of a payment whose answer was lost come by themselves, once the chain has it. */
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
          // Whoever pressed "Pay" before has what they wanted: the key would pay for more.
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
      // The casino closed: the next one goes on.
    } finally {
      this.following = false
    }
  }
}

const banks = new WeakMap<House, Bank>()

/** The one bank of a player's house: what is begun at an ATM goes on at the cage. */
export function bankOf(house: House): Bank {
  const bank = banks.get(house) ?? new Bank(house)
  banks.set(house, bank)
  return bank
}
