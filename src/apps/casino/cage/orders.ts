// Orders for chips that are paid in another coin. Our partner Zorta turns the coin into BSV in the player's own wallet,
// and then the wallet buys the chips. The device keeps every open order, and the newest finished ones.
import { zortaCancelCheckout, zortaStartCheckout } from '#chains/swap/checkout.ts'
import type { ZortaCheckout } from '#chains/swap/order.ts'
import type { ZortaPayment } from '#chains/swap/status.ts'
import { unixNow } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { pick } from '#common/json.ts'
import { storedList } from '#common/storage/stored-list.ts'
import { CAGE_AMOUNTS, chipSats } from './pot.ts'

export const CAGE_COINS = ['SOL', 'HYPE', 'BELLS'] as const
export type CageCoin = (typeof CAGE_COINS)[number]
export const COIN_CHAINS: Readonly<Record<CageCoin, string>> = { SOL: 'Solana', HYPE: 'HyperEVM', BELLS: 'Bellscoin' }
/** Ordered in addition to the price of the chips, because the wallet pays a fee when it buys them. */
const EXTRA_SATS = 500
const MOST = 30

export const orderSats = (dollars: number): number => chipSats(dollars) + EXTRA_SATS

export interface CageOrder extends ZortaCheckout {
  readonly payWith: CageCoin
  /** The identity that will get the chips. */
  readonly who: string
  readonly dollars: number
  /** The order's status, as the partner last reported it, or "expired" if the player called it off. */
  readonly status: string
  readonly payoutTxid: string | null
  /** Whether the order is over; `note` then says how it ended. */
  readonly done: boolean
  readonly note: string | null
  /** Whether buying the chips has ever failed after the partner paid. It may have worked since. */
  readonly isTried?: boolean
}

const isOrder = (value: unknown): value is CageOrder =>
  ['id', 'who', 'amount', 'payTo', 'toAddress', 'status'].every((name) => typeof pick(value, name) === 'string') &&
  ['dollars', 'toSat', 'expiresAt', 'createdAt'].every((name) => typeof pick(value, name) === 'number') &&
  CAGE_COINS.some((coin) => coin === pick(value, 'payWith'))

const orders = storedList('casino.zorta.v1', isOrder)

/** The player's newest order that isn't over yet; null if there is none. */
export const openOrderOf = (who: string): CageOrder | null =>
  orders.all().find((order) => order.who === who && !order.done) ?? null

/** Changes an order and returns it as it is kept now. */
export function changeOrder(order: CageOrder, change: Partial<CageOrder>): CageOrder {
  const changed = { ...order, ...change }
  orders.replace(({ id }) => id === order.id, changed)
  return changed
}

const ADDRESSES: Readonly<Record<CageCoin, RegExp>> = {
  SOL: /^[1-9A-HJ-NP-Za-km-z]{32,44}$/,
  HYPE: /^0x[0-9a-f]{40}$/i,
  BELLS: /^[a-z0-9]{25,90}$/i,
}
export const isPayFromAddress = (coin: CageCoin, text: string): boolean => ADDRESSES[coin].test(text.trim())

interface Wish {
  who: string
  dollars: number
  payWith: CageCoin
  fromAddress: string
  /** The price that the player saw, in the coin that they pay with. */
  quoted: string
}

/** Starts an order; nothing is paid yet. */
export async function startOrder({ who, dollars, payWith, fromAddress, quoted }: Wish): Promise<CageOrder> {
  const { wallet } = window.quenrix
  if (!CAGE_AMOUNTS.some((amount) => amount === dollars))
    throw new Failure('invalid', 'That is not one of the amounts the cage sells.')
  const { address: toAddress } = await wallet.receiveAddress(await identitySource(), { fresh: true })
  const started = await zortaStartCheckout({
    payWith,
    toAddress,
    quoted,
    toSat: orderSats(dollars),
    fromAddress: fromAddress.trim(),
    reference: 'casino',
    metadata: { app: 'quenrix-casino', chips: dollars },
  })
  // Anyone who has this secret can call the order off, so the device keeps it only sealed.
  const secret = started.secret && (await wallet.varnokSelf(started.secret)).box
  const order: CageOrder = {
    ...started,
    payWith,
    secret,
    who,
    dollars,
    status: 'waiting',
    payoutTxid: null,
    done: false,
    note: null,
  }
  const old = orders.all().filter(({ done }) => done)
  orders.drop((one) => old.indexOf(one) >= MOST - 1)
  if (!orders.add(order))
    throw new Failure('invalid', 'This device has no room left to keep the order. Free some space first.')
  return order
}

export async function callOff(order: CageOrder): Promise<void> {
  const secret = order.secret && (await window.quenrix.wallet.varnokSelfOpen(order.secret))
  await zortaCancelCheckout({ ...order, secret })
}

/** The id of the wallet whose identity the player uses; null if the settings name none. */
export async function identitySource(): Promise<string | null> {
  const { settings } = await window.quenrix.wallet.state()
  return settings.identitySourceId ?? null
}

/** What is wrong with an order that the partner calls completed; null if nothing is. */
export function problemOf({ toAddress, toSat }: CageOrder, payment: ZortaPayment): string | null {
  if (payment.mode !== 'checkout') return 'That is not a checkout.'
  if (payment.toAddress !== toAddress) return "Zorta paid another address than this wallet's."
  if ((payment.receivedSat ?? payment.toSat ?? 0) < toSat) return 'Zorta paid less than the chips cost.'
  return null
}

const STATUS_TEXTS: Readonly<Record<string, string>> = {
  waiting: 'Waiting for your payment',
  seen: 'Seen. Zorta is turning it into BSV',
  completed: 'Paid in BSV',
  held: 'Held: a person at Zorta is finishing it',
  underpaid: 'Underpaid: Zorta paid less than the chips cost',
  failed: 'Failed: Zorta refunds the address you paid from',
  expired: 'Over: nothing was paid in time',
}
export const orderStatusText = ({ status, note }: Pick<CageOrder, 'status' | 'note'>): string =>
  note ?? (Object.hasOwn(STATUS_TEXTS, status) ? (STATUS_TEXTS[status] ?? '') : status)

/**
 * How many minutes are left to pay; null if the player should not pay any more. That is so once the partner has seen a
 * payment, and from two minutes before the order's end, because money that arrives later may be lost.
 */
export function minutesToPay({ status, expiresAt, done }: CageOrder): number | null {
  const minutes = Math.floor((expiresAt - unixNow()) / 60) - 1
  return status === 'waiting' && !done && minutes > 0 ? minutes : null
}

/** Tells the player about an order that isn't over yet. */
export const openOrderText = (order: CageOrder): string =>
  order.status === 'waiting' && minutesToPay(order) === null
    ? "It is too late to pay, so don't send anything now. If you have paid, wait here. If not, call it off"
    : orderStatusText(order)
