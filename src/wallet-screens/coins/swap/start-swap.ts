// Starts a swap at our partner Zorta, and pays for it from this wallet.
import type { ChainCoin } from '#chains/catalogue/coins.ts'
import {
  areSwapsStored,
  changeZortaSwap,
  type KeptZortaSwap,
  keepZortaSwap,
  keptSwaps,
} from '#chains/swap/kept-swaps.ts'
import { askAboutSwap, keepHeard } from '#chains/swap/look.ts'
import { canPayAgain, unheardPayment } from '#chains/swap/order.ts'
import type { ZortaStatus } from '#chains/swap/status.ts'
import {
  type ZortaSwapQuote,
  zortaCancelSwap,
  zortaStartSwap,
  zortaSwapQuote,
  zortaTellBsvSent,
} from '#chains/swap/swap.ts'
import { ZORTA_ASSET_OF_CHAIN, type ZortaChain } from '#chains/swap/zorta.ts'
import { Failure, isUnpaid } from '#common/errors.ts'
import { hearing } from '#common/paying/hearing.ts'
import { isSameMoney } from '#common/paying/moved-price.ts'
import { mayBeYounger } from '#common/paying/same-wish.ts'
import { noRoomFor } from '#common/storage/storage.ts'
import { wholeUnits } from '#common/texts/token-amount.ts'
import { onePurchase } from '#people/paying/one-purchase.ts'
import { type PaidOnce, payOnce } from '#people/paying/pay-once.ts'
import { checkStillInFront, currentSigner } from '#people/signer.ts'

export const isZortaChain = (chain: string): chain is ZortaChain => Object.hasOwn(ZORTA_ASSET_OF_CHAIN, chain)

export interface SwapChoice {
  coin: ChainCoin & { id: ZortaChain }
  /** This wallet's address for the coin. */
  address: string
  /** The id of the wallet that owns the address. */
  sourceId: string | null
  quote: ZortaSwapQuote
  /** Whether the user accepted the price impact that the quote names. */
  accepted: boolean
}

interface PaidSwap {
  swap: KeptZortaSwap
  /** Whether an earlier press had already paid for this swap, so that nothing was paid now. */
  isFromBefore: boolean
}

/**
 * Starts a swap and pays for it, unless an earlier press has already paid. Calls `tell` when the order exists, and
 * again when it is paid. Throws if nothing was paid, or if nobody knows whether the payment went out. In the second
 * case, the order stays open and is followed.
 */
export const startSwap = onePurchase(
  start,
  ([
    {
      quote: { from, to, amount },
    },
  ]) => [from, to, amount],
)

async function start(choice: SwapChoice, tell: (swap: KeptZortaSwap) => void): Promise<PaidSwap> {
  const isHeard = hearing()
  const signer = await currentSigner()
  const before = await unheardOrder(choice)
  if (before && before.status !== 'waiting') {
    tell(before)
    return { swap: before, isFromBefore: true }
  }
  const order: KeptZortaSwap & { secret?: string | null } = before ?? (await newOrder(choice))
  tell(order)

  try {
    if (!isHeard()) throw new Failure('locked', 'Your wallet was locked, so nothing was paid.')
    await checkStillInFront(signer?.address)
    if (!before && !areSwapsStored()) throw noRoomFor('your swap')
    const { txid: paidTxid, isFromBefore } = await pay(order)
    // Only change the payment's id. Other parts of the stored order may be newer than `order`.
    const swap = changeZortaSwap(order.id, { paidTxid }) ?? { ...order, paidTxid }
    tell(swap)
    return { swap, isFromBefore }
  } catch (error) {
    const { secret } = order
    // Cancel the order if this press created it. An earlier press may have paid for an older order.
    if (isUnpaid(error) && secret !== undefined) {
      changeZortaSwap(order.id, { status: 'expired', done: true })
      await zortaCancelSwap({ ...order, secret }).catch(() => {})
    }
    throw error
  }
}

/** If an earlier order has one of these statuses, the next try needs a new order. */
const ENDED: readonly ZortaStatus[] = ['failed', 'expired']
/** How long an order that may have been paid is kept for a second try with the same amount. */
const SAME_SWAP_MS = 3_600_000

/**
 * Returns an earlier order for the same swap if nobody knew whether it was paid; null if the swap needs a new order. An
 * order that is still waiting can safely be paid again: the wallet sends the same payment only once. Throws if it is
 * too late for that, but the earlier payment may still arrive: with a new order, the user could pay twice.
 */
async function unheardOrder({ address, quote }: SwapChoice): Promise<KeptZortaSwap | null> {
  const isSame = ({ from, to, fromAddress, toAddress, amount, typed }: KeptZortaSwap) =>
    from === quote.from &&
    to === quote.to &&
    (from === 'BSV' ? toAddress : fromAddress) === address &&
    (typed === undefined ? isSameMoney(Number(amount), Number(quote.amount)) : typed === quote.amount)
  const isUnheard = ({ done, paidTxid, status, createdAt }: KeptZortaSwap) =>
    !done && !paidTxid && status === 'waiting' && mayBeYounger(createdAt, SAME_SWAP_MS)
  const unheard = keptSwaps().findLast((swap) => isUnheard(swap) && isSame(swap))
  if (!unheard) return null
  const heard = await askAboutSwap(unheard)
  if (!heard) throw unheardPayment(unheard, unheard.from)
  const { status } = heard
  const swap = keepHeard(unheard.id, heard)
  if (ENDED.includes(status)) return null
  if (status !== 'waiting') return swap
  return canPayAgain(unheard, unheard.from) ? swap : null
}

async function newOrder({ coin, address, sourceId, quote, accepted }: SwapChoice) {
  const { from, to, amount, impactPct, needsAcceptance, guaranteed, receive } = quote
  await checkPrice(quote)
  const { address: bsvAddress } = await window.quenrix.wallet.receiveAddress(sourceId, { fresh: true })
  const order = await zortaStartSwap({
    from,
    to,
    amount,
    fromAddress: from === 'BSV' ? bsvAddress : address,
    toAddress: from === 'BSV' ? address : bsvAddress,
    acceptedImpactPct: needsAcceptance && accepted ? Math.ceil((impactPct ?? 0) + 0.5) : 0,
  })
  const kept = {
    ...order,
    typed: amount,
    ...(guaranteed && { least: receive }),
    chain: coin.id,
    paidTxid: null,
    status: 'waiting',
    payoutTxid: null,
    done: false,
  }
  keepZortaSwap(kept)
  return kept
}

/** By which fraction the price may fall between the quote and the order. */
const FALL_MAX = 0.01

/** Throws if the user would now get clearly less than the quote that they saw. */
async function checkPrice({ from, to, amount, receive: seen }: ZortaSwapQuote): Promise<void> {
  const { receive } = await zortaSwapQuote(from, to, amount)
  if (Number(receive) < Number(seen) * (1 - FALL_MAX))
    throw new Failure(
      'refused',
      `The price moved: Zorta now gives ${receive} ${to} for that, not the ${seen} you saw, so nothing was paid.`,
    )
}

const satsOf = (bsv: string): number => Number(wholeUnits(bsv, 8))

async function pay({ id, from, payTo, amount, chain }: KeptZortaSwap): Promise<PaidOnce> {
  if (from !== 'BSV') {
    const { id: txid, before } = await window.quenrix.chains.send(chain, payTo, amount, id)
    return { txid, isFromBefore: before !== undefined }
  }
  const paid = await payOnce({ to: payTo, satoshis: satsOf(amount), noCover: true })
  void zortaTellBsvSent(id, paid.txid)
  return paid
}
