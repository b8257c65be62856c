// The desk that buys coins of a launch back for its pot: whole steps, the most expensive first, for 2% less than they
// cost.
import { addressOf } from '#chain/keys/address.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import type { Ledger } from '../../../ledger/ledger.ts'
import { Refusal } from '../../../ledger/refusal.ts'
import { Refused } from '../../../service.ts'
import { carried } from '../../ordinals/carried.ts'
import { tokenHeldIn } from '../../ordinals/tokens.ts'
import { DESK_KEY } from './house-locks.ts'
import type { launchOf } from './launches.ts'

type Launch = NonNullable<ReturnType<typeof launchOf>>

const DESK_ADDRESS = addressOf(publicKeyOf(DESK_KEY))
const KEPT_PERCENT = 2
/** How often the desk turns a sale away, as if the token index had not confirmed the coins yet. */
const LOOKS_BEFORE_CONFIRMED = 1

interface SellOrder {
  transfer: string
  payTo: string
  slices: number
  /** The transfer itself, hex, for when the network has not shown it yet. */
  raw?: string
}

export class PotDesk {
  readonly #ledger: Ledger
  /** Steps that it bought back. */
  readonly #back = new Set<string>()
  /** Transfer → what was paid for it. */
  readonly #paid = new Map<string, number>()
  readonly #looks = new Map<string, number>()
  /** The coins that came back, for the list of trades. */
  readonly sales: { token: string; txid: string; coins: bigint; sats: number; who: string }[] = []

  constructor(ledger: Ledger) {
    this.#ledger = ledger
  }

  #sellable({ steps }: Launch) {
    const sold = steps.filter(({ kind, outpoint }) => kind === 'sold' && !this.#back.has(outpoint))
    return sold.sort((a, b) => b.price - a.price)
  }

  quote(launch: Launch, wanted: number) {
    const { sym, desk } = launch
    if (!desk) return { sellBack: false, why: 'Its pot is from before selling back.', sym }
    const sellable = this.#sellable(launch)
    const slices = sellable.slice(0, wanted)
    const price = slices.reduce((sum, step) => sum + step.price, 0)
    return {
      sellBack: true,
      deskAddress: DESK_ADDRESS,
      sym,
      amt: String(slices.reduce((sum, { amt }) => sum + BigInt(amt), 0n)),
      payout: Math.floor((price * (100 - KEPT_PERCENT)) / 100),
      canSell: sellable.length,
      slices: slices.map(({ v, amt, price }) => ({ v, amt, price })),
    }
  }

  /** Pays for coins that reached the desk, once for each transfer. */
  sell(launch: Launch, order: SellOrder) {
    const { transfer, payTo, slices } = order
    const before = this.#paid.get(transfer)
    if (before !== undefined) return { ok: true, paid: before }
    const brought = this.#broughtBy(order, launch.token)
    const looks = this.#looks.get(transfer) ?? 0
    this.#looks.set(transfer, looks + 1)
    if (looks < LOOKS_BEFORE_CONFIRMED) throw new Refused(409, { error: 'The token index has not confirmed it yet.' })
    const { amt = '0', payout = 0 } = this.quote(launch, slices)
    if (amt === '0' || brought < BigInt(amt)) throw new Refused(400, { error: 'That is not what those slices hold.' })
    for (const { outpoint } of this.#sellable(launch).slice(0, slices)) this.#back.add(outpoint)
    // The faucet stands in for the pot, which two of three people would have to open.
    this.#ledger.pay(payTo, payout)
    this.#paid.set(transfer, payout)
    this.sales.push({ token: launch.token, txid: transfer, coins: BigInt(amt), sats: payout, who: payTo })
    return { ok: true, paid: payout }
  }

  #broughtBy({ transfer, raw }: SellOrder, token: string): bigint {
    const tx = this.#ledger.tx(transfer) ?? this.#accept(raw)
    if (tx?.txid !== transfer) throw new Refused(409, { error: 'That transfer is not on the network.' })
    return tx.outputs.reduce((sum, output) => {
      const held = carried(output).owner === DESK_ADDRESS ? tokenHeldIn(output) : null
      return held?.id === token ? sum + held.amt : sum
    }, 0n)
  }

  #accept(raw: string | undefined) {
    try {
      return raw ? this.#ledger.accept(raw) : null
    } catch (error) {
      if (error instanceof Refusal) return null
      throw error
    }
  }
}
