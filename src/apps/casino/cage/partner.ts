// Follows an order at our partner Zorta, who turns another coin into BSV. Buys the chips once the BSV is in the wallet.
import { type ZortaBsvQuote, zortaQuoteForBsv } from '#chains/swap/checkout.ts'
import { zortaPayAssets } from '#chains/swap/offers.ts'
import { payoutArrived } from '#chains/swap/payout.ts'
import { type ZortaPayment, zortaPaymentStatus } from '#chains/swap/status.ts'
import { networkNow, pause } from '#common/clock.ts'
import { codeOf, Failure, messageOf, plainErrorText } from '#common/errors.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import { isCredited } from '../chips/purchases.ts'
import { formatDollars } from '../rules/money.ts'
import {
  type CageCoin,
  type CageOrder,
  COIN_CHAINS,
  callOff,
  changeOrder,
  identitySource,
  isPayFromAddress,
  openOrderOf,
  orderSats,
  orderStatusText,
  problemOf,
  startOrder,
} from './orders.ts'
import { CAGE_AMOUNTS, chipSats } from './pot.ts'

const LOOK_MS = 4_000
const MONEY_MS = 5_000
const MONEY_LOOKS = 6
/** Usually enough for the miners' fee when the wallet buys chips. */
const FEE_SATS = 100
const OVER = new Set(['underpaid', 'failed', 'expired'])
const UNDER_WAY = new Set(['seen', 'held', 'completed'])
const PRESS = 'Press Buy the chips to try again.'

interface Counter {
  readonly identity: string
  readonly closed: AbortSignal
  changed(): void
  /** Buys the chips of an order from the pot, or gives them on the house. Throws if that fails. */
  buy(dollars: number, order: string): Promise<void>
}

export class Partner {
  /** The coins that the partner takes now; null until it has answered, and empty if the question failed. */
  coins: readonly CageCoin[] | null = null
  coin: CageCoin = 'SOL'
  order: CageOrder | null = null
  note: string | null = null
  isBusy = false
  private readonly quotes = new Map<string, ZortaBsvQuote>()
  private readonly counter: Counter
  private watching: AbortController | null = null
  private finishing = false

  constructor(counter: Counter) {
    this.counter = counter
    counter.closed.addEventListener('abort', () => this.watching?.abort(), { once: true })
  }

  /** Call this at each visit. If an order is still open, it is followed again. */
  open(): void {
    this.note = null
    void zortaPayAssets()
      .then(
        ({ assets }) => assets,
        () => [],
      )
      .then((coins) => {
        this.coins = coins
        this.counter.changed()
      })
    void this.quote()
    this.order = openOrderOf(this.counter.identity)
    if (this.order?.isTried) this.note = `Zorta has paid, but your chips have not been bought yet. ${PRESS}`
    if (this.order) this.watch()
  }

  choose(coin: CageCoin): void {
    this.coin = coin
    void this.quote()
    this.counter.changed()
  }

  /** What this many dollars in chips cost in the chosen coin; null while that is not known. */
  price(dollars: number): string | null {
    return this.quotes.get(`${this.coin}:${dollars}`)?.amount ?? null
  }

  private async quote(): Promise<void> {
    const { coin } = this
    await Promise.allSettled(
      CAGE_AMOUNTS.map(async (dollars) => {
        this.quotes.set(`${coin}:${dollars}`, await zortaQuoteForBsv(orderSats(dollars), coin))
      }),
    )
    this.counter.changed()
  }

  /**
   * Starts an order, and returns whether that worked. If it failed, `note` says why. If there is no note, an earlier
   * press is still being processed.
   */
  async start(dollars: number, fromAddress: string): Promise<boolean> {
    const { coin: payWith, counter } = this
    return this.busy(async () => {
      if (!isPayFromAddress(payWith, fromAddress))
        throw new Failure('invalid', `Give the ${COIN_CHAINS[payWith]} address you pay from. Refunds go back there.`)
      const quoted = this.price(dollars)
      if (!quoted) throw new Failure('busy', 'One moment: asking Zorta. Try again.')
      this.order = await startOrder({ who: counter.identity, dollars, payWith, fromAddress, quoted }).catch((error) => {
        // The price may have moved. Without a new quote, every further press would be refused, too.
        void this.quote()
        throw error
      })
      this.watch()
    })
  }

  /** Calls the order off, unless the partner already has the payment. */
  callOff(): Promise<boolean> {
    const { order } = this
    return this.busy(async () => {
      if (!order) return
      const status = await this.statusCalledOff(order)
      if (status && UNDER_WAY.has(status))
        throw new Failure('taken', 'Zorta has your payment already, so the order goes ahead.')
      this.end({ status: 'expired', note: 'Called off.' })
      this.close()
      this.note = status ? 'Called off. Nothing was paid.' : 'Called off. Zorta no longer has that order.'
    })
  }

  /**
   * Calls the order off and returns its status. Returns null if the order has expired and the partner refuses, because
   * it no longer knows the order. An error instead would keep the player from ever starting a new order.
   */
  private async statusCalledOff(order: CageOrder): Promise<string | null> {
    try {
      await callOff(order)
      return (await zortaPaymentStatus(order.id)).status
    } catch (error) {
      if (codeOf(error) === 'refused' && networkNow() > order.expiresAt * 1000) return null
      throw error
    }
  }

  /** Tries again to buy the chips of an order that is paid. */
  buy(): Promise<boolean> {
    return this.busy(async () => {
      if (this.order) await this.finish(await zortaPaymentStatus(this.order.id))
    })
  }

  /** Takes the order off the screen. */
  close(): void {
    this.watching?.abort()
    this.order = null
    this.note = null
    this.counter.changed()
  }

  private async busy(work: () => Promise<void>): Promise<boolean> {
    if (this.isBusy) return false
    this.isBusy = true
    this.note = null
    this.counter.changed()
    try {
      await work()
      return true
    } catch (error) {
      this.note = plainErrorText(messageOf(error))
      return false
    } finally {
      this.isBusy = false
      this.counter.changed()
    }
  }

  private watch(): void {
    this.watching?.abort()
    this.watching = new AbortController()
    const { signal } = this.watching
    const look = async () => {
      while (this.order && !this.order.done && !signal.aborted) {
        const payment = await zortaPaymentStatus(this.order.id).catch(() => null)
        if (signal.aborted) return
        if (payment) await this.hear(payment)
        // The time to pay may have run out.
        this.counter.changed()
        await pause(LOOK_MS, signal)
      }
    }
    // This fails only when the watching is stopped, so there is nothing to report.
    look().catch(() => {})
  }

  private async hear(payment: ZortaPayment): Promise<void> {
    const { status, payoutTxid } = payment
    if (status !== this.order?.status || payoutTxid !== this.order.payoutTxid) this.change({ status, payoutTxid })
    // Each try may pay. If one has failed, don't try again until the player presses.
    const isForPress = this.order?.isTried && !isCredited(this.order.id)
    if (status === 'completed' && !isForPress) await this.finish(payment)
    else if (OVER.has(status)) this.end({ note: orderStatusText({ status, note: null }) })
  }

  private change(change: Partial<CageOrder>): void {
    if (this.order) this.order = changeOrder(this.order, change)
    this.counter.changed()
  }

  private end(change: Partial<CageOrder>): void {
    this.watching?.abort()
    this.note = null
    this.change({ ...change, done: true })
  }

  private say(note: string): void {
    this.note = note
    this.counter.changed()
  }

  private async finish(payment: ZortaPayment): Promise<void> {
    const { order } = this
    if (!order || order.done || this.finishing) return
    const { id, dollars, toAddress, toSat } = order
    const chips = `${formatDollars(dollars)} in chips`
    if (isCredited(id)) return this.end({ note: chips })
    if (payment.status !== 'completed') return this.say(`Zorta says ${payment.status}.`)
    const problem = problemOf(order, payment)
    if (problem) return this.end({ note: problem })
    if (!payment.payoutTxid) return

    this.finishing = true
    try {
      if (!(await payoutArrived(payment.payoutTxid, toAddress, toSat)))
        return this.say('Zorta says it paid. Waiting for the chain to show it.')
      await this.money(dollars)
      await this.counter.buy(dollars, id)
      this.end({ status: 'completed', note: chips })
      this.say(`Zorta paid. ${chips}.`)
    } catch (error) {
      if (!this.counter.closed.aborted) this.change({ isTried: true })
      const paid = groupDigits(payment.receivedSat ?? toSat)
      this.say(
        `Zorta paid ${paid} sats into your wallet, but the chips were not bought yet: ${messageOf(error)} ${PRESS}`,
      )
    } finally {
      this.finishing = false
    }
  }

  /** Waits until the wallet can spend the money that came in. Throws if it still can't after some time. */
  private async money(dollars: number): Promise<void> {
    const { wallet } = window.quenrix
    const source = await identitySource().catch(() => null)
    for (let look = 0; look < MONEY_LOOKS; look++) {
      if (look) await pause(MONEY_MS, this.counter.closed)
      await wallet.refresh(source ? [source] : undefined, { coins: 'moved' }).catch(() => {})
      const { balances, spendableSatoshis } = await wallet.state()
      const held = balances.find(({ sourceId }) => sourceId === source)?.spendable ?? spendableSatoshis
      if (held >= chipSats(dollars) + FEE_SATS) return
    }
    throw new Failure('short-of-coins', 'The money has not shown up in your wallet yet.')
  }
}
