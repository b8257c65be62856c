// The ATM. It gives free play chips to players who have almost none, and sells chips for real money.
import { copyText } from '#ui/controls/copy-text.ts'
import { atmHandout } from '../chips/chips.ts'
import { isCredited } from '../chips/purchases.ts'
import type { Pen } from '../draw/base/pen.ts'
import { type BankTray, drawBankScreen } from '../draw/games/bank.ts'
import type { PlayArea } from '../draw/games/view.ts'
import type { Game, House, Spot, View } from '../game.ts'
import { splitIntoChips } from '../hand/chips.ts'
import { CHIP_UNITS_PER_DOLLAR } from '../rules/money.ts'
import { type AtmPage, type AtmState, atmFace } from './atm-pages.ts'
import { type Bank, bankOf } from './bank.ts'
import { CAGE_COINS, COIN_CHAINS, isPayFromAddress } from './orders.ts'

/**
 * Each call builds a new ATM, but the bank behind it is shared through `bankOf`, so a purchase
 * outlives the view that began it.
 */
export const atm: Game = (house) => ({ views: { bank: new Atm(house) } })

/**
 * Limits only what lies in the tray. The player holds all the chips of the purchase, however few
 * are drawn.
 */
const TRAY_CHIPS = 8
const ASKING = 'One moment: asking Zorta. Try again.'
/** Where the red key leads. From pages that are not listed, it leads to the first page. */
const BACK: Partial<Record<AtmPage, AtmPage>> = {
  confirm: 'amounts',
  amounts: 'coins',
  zamounts: 'coins',
  zfrom: 'zamounts',
}
/** What the green key does. On pages that are not listed, it does nothing. */
const OK: Partial<Record<AtmPage, string>> = { confirm: 'pay', terms: 'agree', zfrom: 'zpaste' }
/**
 * Pages that a key opens directly, with the page's name as its id. Pages such as `confirm` or
 * `zpay` depend on earlier steps, so only the methods below lead there.
 */
const PAGES: readonly string[] = ['main', 'coins', 'amounts', 'zamounts'] satisfies AtmPage[]
const isPage = (id: string): id is AtmPage => PAGES.includes(id)

class Atm implements View {
  private readonly house: House
  private readonly bank: Bank
  /**
   * `chips` is left out because `draw` reads the balance from the house for every frame.
   */
  private state: Omit<AtmState, 'chips'> = { page: 'main', amount: 0, note: '', isCode: false }
  /**
   * Set by `showAfterTerms` and read when the player agrees, so that the terms lead on to the page
   * that was asked for.
   */
  private pageAfterTerms: AtmPage = 'amounts'
  private tray: BankTray | null = null
  private hits: readonly Spot[] = []
  /**
   * Counts up whenever the player comes or leaves. Work from an earlier visit sees that the number has changed, and
   * leaves the screen alone.
   */
  private visit = 0

  constructor(house: House) {
    this.house = house
    this.bank = bankOf(house)
  }

  /**
   * The visit number has to go up before `followPurchase` remembers it. If a purchase from an
   * earlier visit is still running, that call replaces the main page with its progress.
   */
  enter(): void {
    this.visit++
    this.show('main')
    this.tray = null
    this.hits = []
    this.bank.open()
    void this.followPurchase()
  }

  /**
   * Replaces the whole state. The amount carries over unless a new one is given, while the note
   * and `isCode` are reset. From `zfrom` with 50 dollars, showing `zfrom` with only a note keeps
   * the 50.
   */
  private show(page: AtmPage, { amount = this.state.amount, note = '' } = {}): void {
    this.state = { page, amount, note, isCode: false }
  }

  private readonly actions: Readonly<Record<string, () => void>> = {
    done: () => this.house.leave(),
    tray: () => this.takeCash(),
    play: () => this.handOut(),
    keyX: () => this.show(BACK[this.state.page] ?? 'main'),
    keyOK: () => this.act(OK[this.state.page] ?? ''),
    buy: () => this.startBuying(),
    coinBSV: () => this.showAfterTerms('amounts', this.bank.isFree === true),
    agree: () => {
      this.bank.agree(true)
      this.show(this.pageAfterTerms)
    },
    // `payChosen` sets `bank.buying` before it returns, so `followPurchase` finds the purchase at
    // once. If the price has not been shown long enough, nothing is being bought and the page
    // stays as it is.
    pay: () => {
      this.bank.payChosen()
      void this.followPurchase()
    },
    pot: () => {
      void this.bank.readPot()
      this.show('pot')
    },
    sign: () => void this.bank.release(),
    zpaste: () => void this.paste(),
    // Changes the state directly, because `show` would set `isCode` back to false.
    zcode: () => {
      this.state = { ...this.state, isCode: !this.state.isCode, note: '' }
    },
    zcopy: () => void this.copyAddress(),
    zcancel: () => void this.callOff(),
    zbuy: () => void this.bank.partner.buy(),
    zdone: () => {
      this.bank.partner.close()
      this.show('main')
    },
  }

  /**
   * The sound belongs to the physical press. The green key passes its meaning to `act` directly,
   * so one press doesn't sound twice.
   */
  private press(id: string): void {
    this.house.sound(id === 'tray' ? 'chip' : 'tick')
    this.act(id)
  }

  /**
   * Tries an id as a page, a coin and an amount before looking in `actions`. `amt25` gives the
   * kind `amt` and 25 dollars; `zamt25` gives `zamt` and leads to the partner's pages. An id that
   * matches nothing, such as the empty one from `keyOK`, is ignored.
   */
  private act(id: string): void {
    const coin = CAGE_COINS.find((one) => id === `coin${one}`)
    const [, kind, dollars] = /^(z?amt)(\d+)$/.exec(id) ?? []
    if (isPage(id)) this.show(id)
    else if (coin) this.choose(coin)
    else if (kind === 'zamt') this.show('zfrom', { amount: Number(dollars) })
    else if (kind) this.choseAmount(Number(dollars))
    else this.actions[id]?.()
  }

  private handOut(): void {
    const { house } = this
    // `given` counts chip units, but the page shows dollars, hence the division. If nothing is
    // given, `why` becomes the message and the tray stays as it was.
    const { given, why = '' } = atmHandout(house.identity)
    this.show(given ? 'cash' : 'msg', { note: why, amount: given / CHIP_UNITS_PER_DOLLAR })
    if (!given) return
    this.tray = { notes: true, t0: house.now() }
    house.sound('win')
  }

  private startBuying(): void {
    const { isGuest, isFree, isOtherPot, partner } = this.bank
    // Guests must be checked first: the bank never asks whether their chips are free, so `isFree`
    // stays null and they would be told to wait forever. A different pot doesn't stop free chips,
    // which pay nothing into it.
    const why = isGuest
      ? 'Open a wallet to buy chips.'
      : isFree === null
        ? 'One moment: asking the network. Try again.'
        : !isFree && isOtherPot
          ? "The network names different keys for the casino's pot than this wallet knows. Update the wallet to buy chips."
          : null
    if (why) this.show('msg', { note: why })
    else this.show(partner.order && !partner.order.done ? 'zpay' : 'coins')
  }

  /**
   * Shows the page, or the terms first if the player has not agreed to them yet. Free chips (`isGiven`) need no terms.
   */
  private showAfterTerms(page: AtmPage, isGiven = false): void {
    this.pageAfterTerms = page
    this.show(isGiven || this.bank.agreed ? page : 'terms')
  }

  private choose(coin: (typeof CAGE_COINS)[number]): void {
    const { partner } = this.bank
    if (partner.coins?.includes(coin)) {
      partner.choose(coin)
      this.showAfterTerms('zamounts')
    } else {
      // Without a list of coins, the partner's answer is still awaited; with one, the coin is
      // missing from it.
      const note = partner.coins ? `Zorta is not taking ${coin} right now.` : ASKING
      this.show('msg', { note })
    }
  }

  /**
   * Free chips are bought at once, as there is no price to confirm. Otherwise `bank.choose` only
   * remembers the amount, and the purchase waits for "Pay".
   */
  private choseAmount(amount: number): void {
    const { bank } = this
    if (bank.isFree) {
      void bank.buy(amount)
      void this.followPurchase()
    } else if (bank.choose(amount)) this.show('confirm', { amount })
    else this.show('msg', { note: bank.note ?? '' })
  }

  /** Shows the purchase that is under way, and then how it ended. Does nothing if there is none. */
  private async followPurchase(): Promise<void> {
    const { bank, visit } = this
    if (!bank.buying) return
    // Read both before waiting, because the bank sets `buying` to null when the purchase ends.
    const { dollars, isBought } = bank.buying
    this.show('paying')
    const isDone = await isBought
    if (visit !== this.visit) return
    this.show(isDone ? 'done' : 'msg', { amount: dollars, note: bank.note ?? '' })
    if (isDone) this.fillTray(dollars)
  }

  private fillTray(dollars: number): void {
    this.tray = { chips: splitIntoChips(dollars).slice(0, TRAY_CHIPS), t0: this.house.now() }
  }

  private async paste(): Promise<void> {
    const { partner } = this.bank
    const { visit } = this
    const { amount } = this.state
    const text = await navigator.clipboard.readText().catch(() => null)
    // The player may have left or pressed the red key while the device asked for permission to
    // read the clipboard. The text must not pull them back to this page.
    if (visit !== this.visit || this.state.page !== 'zfrom') return
    const why =
      text === null
        ? "This device would not hand over what was copied. Use the cage's window, where you can type it."
        : isPayFromAddress(partner.coin, text)
          ? null
          : `That is not a ${COIN_CHAINS[partner.coin]} address. Copy it again, then press paste.`
    if (why || text === null) {
      this.show('zfrom', { note: why ?? '' })
      return
    }
    this.show('paying')
    const isStarted = await partner.start(amount, text)
    const note = partner.note ?? (isStarted ? '' : ASKING)
    if (visit === this.visit) this.show(isStarted ? 'zpay' : 'msg', { note })
  }

  private async copyAddress(): Promise<void> {
    const { partner } = this.bank
    const isCopied = await copyText(partner.order?.payTo ?? '')
    if (isCopied && this.state.page === 'zpay') this.show('zpay', { note: 'Address copied' })
  }

  private async callOff(): Promise<void> {
    const { partner } = this.bank
    const { visit } = this
    await partner.callOff()
    if (visit === this.visit) this.show('msg', { note: partner.note ?? '' })
  }

  /**
   * Taking the tray changes no balance. The drawn spot is needed only to place the notes in the
   * hand.
   */
  private takeCash(): void {
    const tray = this.hits.find(({ id }) => id === 'tray')
    if (!this.tray || !tray) return
    if (this.tray.notes) this.house.hand.show('cash', tray.x + tray.w / 2 - 20, tray.y - 30, 800)
    this.tray = null
  }

  /** If the order on the screen has been paid and its chips were given, puts them into the tray. */
  private followOrder(): void {
    // Runs on every frame, but acts once per order, because showing `done` leaves the `zpay` page.
    // The order must also be credited, so the tray never shows chips that the player doesn't have
    // yet.
    const { order } = this.bank.partner
    if (this.state.page !== 'zpay' || !order?.done || !isCredited(order.id)) return
    this.show('done', { amount: order.dollars })
    this.fillTray(order.dollars)
    this.bank.partner.close()
  }

  draw(pen: Pen, area: PlayArea, now: number): void {
    this.followOrder()
    // The chips came without a press, because an earlier payment was found. There is nothing left to confirm.
    if (this.state.page === 'confirm' && this.bank.pending === null) this.show('main')
    const face = atmFace({ ...this.state, chips: this.house.available() }, this.bank)
    const { hits } = drawBankScreen(pen, area, face, now, this.house.pressed(), this.tray)
    // Rebuilt with each frame, so `spots` and `takeCash` work with the positions that were drawn
    // last.
    this.hits = hits.map((hit) => ({ ...hit, press: () => this.press(hit.id) }))
  }

  spots(): readonly Spot[] {
    return this.hits
  }

  /**
   * Stops neither a purchase nor an order. The new number keeps their results off the screen, and
   * the bank stores what it says from now on for the next visit.
   */
  leave(): void {
    this.visit++
    this.bank.leave()
  }
}
