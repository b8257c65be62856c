// Buys BSV with another coin: makes an order at our partner Zorta, pays for it, and waits until the BSV has arrived.
import { type ZortaBsvQuote, zortaCancelCheckout, zortaStartCheckout } from '#chains/swap/checkout.ts'
import { canPayAgain, SEEN_MS, unheardPayment, type ZortaCheckout } from '#chains/swap/order.ts'
import { payoutArrived } from '#chains/swap/payout.ts'
import {
  NO_PAYOUT_YET,
  ZORTA_FINAL_STATUSES,
  type ZortaStatus,
  zortaCheckoutProblem,
  zortaPaymentStatus,
} from '#chains/swap/status.ts'
import { networkNow, now, pause, timeSince } from '#common/clock.ts'
import { codeOf, Failure, isUnpaid } from '#common/errors.ts'
import { pick } from '#common/json.ts'
import { isSameMoney } from '#common/paying/moved-price.ts'
import { writeNote } from '#common/storage/storage.ts'
import { storedList } from '#common/storage/stored-list.ts'
import { formatBsv } from '#common/texts/money.ts'
import { checkStillInFront, currentSigner } from '#people/signer.ts'
import type { CoverCoin } from './offer.ts'

const LOOK_MS = 3_000
const PATIENCE_MS = 1_800_000
const COUNT_LOOKS = 4
/** How long the wallet may take to count BSV that is on the chain. After that, the BSV has probably been spent. */
const COUNTED_MS = 600_000

export const COVER_STEPS = ['Paying Zorta', 'Zorta pays the BSV', 'In your wallet', 'Paying'] as const

interface CoverOrder {
  coin: CoverCoin
  quote: ZortaBsvQuote
  /** The wallet that receives the BSV. */
  sourceId: string | null
  /** Whether the user accepted the price impact. */
  moveAccepted: boolean
  /** Whether the user chose an amount in dollars. They do if it is unknown how much the payment lacks. */
  inDollars?: boolean
}

interface OpenOrder extends ZortaCheckout {
  /** Set if the coin was surely sent to Zorta. */
  isPaid?: true
  /** When the BSV was first found on the chain, but not yet counted by the wallet. Unix milliseconds. */
  arrivedAt?: number
}

const isOrder = (value: unknown): value is OpenOrder =>
  ['id', 'amount', 'fromAddress', 'toAddress', 'payWith'].every((name) => typeof pick(value, name) === 'string') &&
  ['toSat', 'expiresAt', 'createdAt'].every((name) => typeof pick(value, name) === 'number')

/**
 * Orders whose BSV the wallet has not counted yet. They are stored, so that nobody pays twice if they close the dialog
 * or the app, and try again.
 */
const openOrders = storedList('quenrix.covers.v1', isOrder, writeNote)

const forget = ({ id }: ZortaCheckout): void => openOrders.drop((order) => order.id === id)

/** Whether nobody knows if the order was paid: the wallet isn't sure, and Zorta has seen no payment. */
const isUnheard = ({ id }: ZortaCheckout, status: ZortaStatus): boolean =>
  status === 'waiting' && !openOrders.all().some((order) => order.id === id && order.isPaid)

/**
 * Returns the order of an earlier try if its BSV has come or still can; otherwise null. If nobody knows whether that
 * order was paid, pays for it again, but only if it is for the same sum and there is still time.
 */
async function leftOrder(
  { coin, quote: { toSat }, inDollars }: CoverOrder,
  signal: AbortSignal,
): Promise<ZortaCheckout | null> {
  const { address, asset } = coin
  const signer = await currentSigner()
  openOrders.drop(({ expiresAt }) => networkNow() - expiresAt * 1000 > PATIENCE_MS)
  const isEnough = (sats: number) => sats >= toSat || (inDollars === true && isSameMoney(sats, toSat))
  const isWanted = (order: ZortaCheckout) =>
    order.fromAddress === address && order.payWith === asset && isEnough(order.toSat)
  let unsure: ZortaCheckout | null = null
  for (const order of openOrders.all().filter(isWanted)) {
    const { status } = await zortaPaymentStatus(order.id)
    const hasEnded = status !== 'completed' && ZORTA_FINAL_STATUSES.includes(status)
    const isUnsure = isUnheard(order, status)
    if (!isUnsure && !hasEnded) return order
    // The user has only agreed to the price of what they want now, not to that of a larger order.
    if (isUnsure && !isSameMoney(order.toSat, toSat)) continue
    if (isUnsure && canPayAgain(order, asset)) unsure ??= order
    else forget(order)
  }
  if (!unsure) return null
  signal.throwIfAborted()
  // This is safe: the wallet recognises the payment by the order's id, and sends it only once.
  await payInto(unsure, coin, signer?.address)
  return unsure
}

/**
 * Buys the BSV. Resolves when it is on the chain, and the wallet has had a moment to count it. If the call is aborted
 * after the coin was paid, the BSV still comes.
 */
export async function getBsv(cover: CoverOrder, tell: Tell, signal: AbortSignal): Promise<void> {
  const { coin, sourceId } = cover
  tell(0, 'Asking Zorta…')
  const held = await spendable()
  const left = await leftOrder(cover, signal)
  const order = left ?? (await payOrder(cover, tell, signal))
  signal.throwIfAborted()
  tell(1, `Zorta is turning ${order.amount} ${coin.asset} into ${formatBsv(order.toSat)} BSV…`)
  const txid = await payout(order, signal)
  tell(2, 'The BSV is on chain. Taking it into the wallet…')
  const isCounted = await waitForMore(held, sourceId, signal)
  // Only forget the order when its BSV has been counted. Otherwise, the user would pay for another one when they try
  // again.
  if (isCounted || (await wasCounted(order, txid))) forget(order)
}

/** Whether the wallet has already counted an order's BSV: it holds that BSV, or must have spent it by now. */
async function wasCounted({ id }: ZortaCheckout, payoutTxid: string): Promise<boolean> {
  const isHeld = await window.quenrix.wallet.state().then(
    ({ utxos }) => utxos.some(({ txid }) => txid === payoutTxid),
    () => false,
  )
  if (isHeld) return true
  const order = openOrders.all().find((one) => one.id === id)
  if (order?.arrivedAt) return now() - order.arrivedAt > COUNTED_MS
  if (order) openOrders.replace((one) => one.id === id, { ...order, arrivedAt: now() })
  return false
}

const spendable = (): Promise<number> =>
  window.quenrix.wallet.state().then(
    ({ spendableSatoshis }) => spendableSatoshis,
    () => 0,
  )

/**
 * Reads the wallet until it can spend more than `held` satoshis, and returns whether it can. Tries up to four times,
 * because an explorer may list a new transaction a little late.
 */
async function waitForMore(held: number, sourceId: string | null, signal: AbortSignal): Promise<boolean> {
  for (let looks = 0; looks < COUNT_LOOKS; looks++) {
    if (looks > 0) await pause(LOOK_MS, signal)
    await window.quenrix.wallet.refresh(sourceId ? [sourceId] : undefined, { coins: 'moved' }).catch(() => {})
    signal.throwIfAborted()
    if ((await spendable()) > held) return true
  }
  return false
}

type Tell = (step: number, text: string) => void

async function payOrder(
  { coin, quote, sourceId, moveAccepted }: CoverOrder,
  tell: Tell,
  signal: AbortSignal,
): Promise<ZortaCheckout> {
  const signer = await currentSigner()
  const { address: toAddress } = await window.quenrix.wallet.receiveAddress(sourceId, { fresh: true })
  signal.throwIfAborted()
  const order = await zortaStartCheckout({
    payWith: coin.asset,
    toSat: quote.toSat,
    quoted: quote.amount,
    fromAddress: coin.address,
    toAddress,
    acceptedImpactPct: moveAccepted ? Math.ceil((quote.impactPct ?? 0) + 0.5) : 0,
  })
  signal.throwIfAborted()
  tell(0, `Paying Zorta ${order.amount} ${coin.asset}…`)
  await pay(coin, order, signer?.address)
  return order
}

async function payInto(order: ZortaCheckout, { chain }: CoverCoin, signer: string | undefined): Promise<void> {
  await checkStillInFront(signer)
  await window.quenrix.chains.send(chain, order.payTo, order.amount, order.id)
  openOrders.replace(({ id }) => id === order.id, { ...order, secret: null, isPaid: true })
}

async function pay(coin: CoverCoin, order: ZortaCheckout, signer: string | undefined): Promise<void> {
  try {
    openOrders.mustAdd({ ...order, secret: null }, 'your order')
    await payInto(order, coin, signer)
  } catch (error) {
    // Nobody knows whether the coin went out. Wait for the BSV all the same: if the coin arrives, Zorta pays.
    if (codeOf(error) === 'outcome-unknown') return
    if (isUnpaid(error)) {
      forget(order)
      await zortaCancelCheckout(order).catch(() => {})
    }
    throw error
  }
}

/** Waits until the BSV of an order is on the chain, and returns its txid. */
async function payout(order: ZortaCheckout, signal: AbortSignal): Promise<string> {
  const deadline = Math.max(order.expiresAt * 1000, networkNow() + PATIENCE_MS)
  for (;;) {
    const txid = await payoutOf(order)
    signal.throwIfAborted()
    if (txid) return txid
    if (networkNow() > deadline)
      throw new Failure(
        'outcome-unknown',
        'Zorta has not paid yet. The BSV still comes to this wallet when it does; then press again.',
      )
    await pause(LOOK_MS, signal)
  }
}

/**
 * Returns the txid of the payment that brought an order's BSV; null until that is known to be on the chain. Throws if
 * the BSV will not come as ordered, or if nobody knows whether the coin went out and Zorta has not seen it in time.
 */
async function payoutOf(order: ZortaCheckout): Promise<string | null> {
  const payment = await zortaPaymentStatus(order.id).catch(() => null)
  if (!payment) return null
  if (isUnheard(order, payment.status) && timeSince(order.createdAt) > SEEN_MS)
    throw unheardPayment(order, order.payWith)
  const problem = zortaCheckoutProblem(order, payment)
  if (!problem) {
    const { payoutTxid } = payment
    return payoutTxid && (await payoutArrived(payoutTxid, order.toAddress, order.toSat)) ? payoutTxid : null
  }
  if (problem === NO_PAYOUT_YET || !ZORTA_FINAL_STATUSES.includes(payment.status)) return null
  forget(order)
  throw new Failure('refused', problem)
}
