// The swap partner's orders and prices, and its payouts.
import { ed25519 } from '@noble/curves/ed25519.js'
import { base58 } from '@scure/base'
import { evmChecksum } from '#chains/keys/evm-address.ts'
import { segwitAddress } from '#chains/keys/segwit-address.ts'
import { ZORTA_ASSET_OF_CHAIN, ZORTA_DECIMALS, type ZortaAsset, type ZortaChain } from '#chains/swap/zorta.ts'
import { toHex } from '#common/bytes.ts'
import { now } from '#common/clock.ts'
import { newId, randomBytes } from '#common/random.ts'
import { addressOfHash, scriptHashOf } from '../../ledger/address.ts'
import { Refused } from '../../service.ts'
import type { World } from '../../world.ts'

export const LEAST_SATS = 10_000n
const LIFETIME_S = 1_800
/** Orders worth more dollars than this move the price. */
const CALM_USD = 1_000
const MOVE_PCT = 2.5
const FEE_PER_MILLE = 5n
/** What a Solana address has to hold to stay open. */
const SOLANA_RENT = 890_880n

/**
 * Bigint division drops the remainder, so the extra unit keeps the fee from being rounded away:
 * 100,000 becomes 100,501. `lessFee` rounds down instead, and 100,000 becomes 99,500.
 */
export const withFee = (units: bigint): bigint => (units * (1000n + FEE_PER_MILLE)) / 1000n + 1n
export const lessFee = (units: bigint): bigint => (units * (1000n - FEE_PER_MILLE)) / 1000n

interface Order {
  id: string
  secret: string
  mode: 'swap' | 'checkout'
  give: { asset: ZortaAsset; units: bigint; payTo: string }
  get: { asset: ZortaAsset; units: bigint; address: string }
  status: 'waiting' | 'completed' | 'expired'
  payout: string | null
  /** Unix seconds. */
  expiresAt: number
}

/**
 * The chain table turned round, from asset to chain. BSV has no entry, so callers must deal with
 * it before they look here.
 */
const CHAIN_OF = Object.fromEntries(
  Object.entries(ZORTA_ASSET_OF_CHAIN).map(([chain, asset]) => [asset, chain]),
) as Record<Exclude<ZortaAsset, 'BSV'>, ZortaChain>

/**
 * The keys and hashes are random and not kept, as the desk only counts what arrives. A fresh
 * address for each order means that its balance belongs to that order alone.
 */
const NEW_ADDRESS: Readonly<Record<ZortaAsset, () => string>> = {
  SOL: () => base58.encode(ed25519.getPublicKey(randomBytes(32))),
  HYPE: () => evmChecksum(toHex(randomBytes(20))),
  BELLS: () => segwitAddress('bel', randomBytes(20)),
  BSV: () => addressOfHash(toHex(randomBytes(20)), 'main'),
}

export const bad = (detail: unknown, status = 400) => new Refused(status, { detail })

/** The partner's books for one network. */
export class Desk {
  readonly #world: World
  readonly #orders = new Map<string, Order>()

  constructor(world: World) {
    this.#world = world
  }

  #microDollars(asset: ZortaAsset): bigint {
    const { usd, coins } = this.#world.price
    // Prices become whole millionths of a dollar, so that the sums can stay in bigint: 25.5
    // dollars are 25,500,000.
    return BigInt(Math.round((asset === 'BSV' ? usd : coins[CHAIN_OF[asset]]) * 1e6))
  }

  /** How many units of `to` are worth as much as these units of `from`, rounded up. */
  convert(units: bigint, from: ZortaAsset, to: ZortaAsset): bigint {
    // Multiplies everything before the one division, so nothing is lost on the way. With BSV at 20
    // dollars and a coin of 9 decimals at 100 dollars, 50,000 satoshis give 10^21 / 10^16 =
    // 100,000 units. Adding `unit - 1n` rounds up.
    const worth = units * this.#microDollars(from) * 10n ** BigInt(ZORTA_DECIMALS[to])
    const unit = this.#microDollars(to) * 10n ** BigInt(ZORTA_DECIMALS[from])
    return (worth + unit - 1n) / unit
  }

  /** What an order of this size does to the price. */
  impact(units: bigint, asset: ZortaAsset): { price_impact_pct: number; needs_acceptance: boolean } {
    // The extra 6 takes back the millionths from `#microDollars`. Exactly 1,000 dollars still
    // count as calm.
    const usd = Number(units * this.#microDollars(asset)) / 10 ** (ZORTA_DECIMALS[asset] + 6)
    return usd > CALM_USD
      ? { price_impact_pct: MOVE_PCT, needs_acceptance: true }
      : { price_impact_pct: 0, needs_acceptance: false }
  }

  open(order: Pick<Order, 'mode' | 'get'> & { give: Omit<Order['give'], 'payTo'> }): Order {
    // Expects BSV on one side, which `create` has checked; the minimum applies to that side.
    const sats = order.get.asset === 'BSV' ? order.get.units : order.give.units
    if (sats < LEAST_SATS) throw bad({ message: `The least is ${LEAST_SATS} satoshis.` })
    const opened: Order = {
      ...order,
      id: newId(),
      secret: toHex(randomBytes(16)),
      give: { ...order.give, payTo: NEW_ADDRESS[order.give.asset]() },
      status: 'waiting',
      payout: null,
      expiresAt: Math.floor(now() / 1000) + LIFETIME_S,
    }
    // Paid in ahead, and taken off again in `#received`, so a new order starts with zero received.
    if (order.give.asset === 'SOL') this.#world.chains.coins.sol.pay(opened.give.payTo, SOLANA_RENT)
    this.#orders.set(opened.id, opened)
    return opened
  }

  order(id: string): Order {
    const order = this.#orders.get(id)
    if (!order) throw bad('No such payment.', 404)
    this.#settle(order)
    return order
  }

  settleAll(): void {
    for (const order of this.#orders.values()) this.#settle(order)
  }

  #received({ asset, payTo }: Order['give']): bigint {
    const { main, chains } = this.#world
    if (asset !== 'BSV') return chains.coins[CHAIN_OF[asset]].balance(payTo) - (asset === 'SOL' ? SOLANA_RENT : 0n)
    const outputs = main.index.withScript(scriptHashOf(main.lockOf(payTo))) ?? []
    // Adds up all outputs to the address, so a payment in several parts counts as well.
    return BigInt([...outputs].reduce((sum, { satoshis }) => sum + satoshis, 0))
  }

  #settle(order: Order): void {
    const { give, get } = order
    // Completed and expired are final. This check is what keeps the timer and the status calls
    // from paying an order twice.
    if (order.status !== 'waiting') return
    // Looks at the money before the clock, so a payment still counts after the deadline if the
    // order was not yet marked as expired. Paying too much does not raise the payout. If `#pay`
    // throws, the order stays waiting and the next look tries again.
    if (this.#received(give) >= give.units) {
      order.payout = this.#pay(get)
      order.status = 'completed'
    } else if (now() / 1000 > order.expiresAt) order.status = 'expired'
  }

  #pay({ asset, units, address }: Order['get']): string {
    if (asset === 'BSV') return this.#world.main.pay(address, Number(units)).txid
    this.#world.chains.coins[CHAIN_OF[asset]].pay(address, units)
    // Random bytes: unlike the BSV branch, this id does not come from the chain that was paid.
    return toHex(randomBytes(32))
  }
}
