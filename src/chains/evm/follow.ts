// Follows payments that a node has taken, but no block yet. Nodes may forget such a payment, and another phone with the
// same phrase may send one that takes its place. So this hands the payments over again and again, and tells the payer
// if one fails or seems to be lost.
import { pause, timeSince } from '#common/clock.ts'
import { announce } from '#common/events.ts'
import { pick } from '#common/json.ts'
import { shortId } from '#common/texts/short-text.ts'
import { callEach } from '../send/json-rpc.ts'
import { EVM_NETWORKS, type EvmNetwork, quantity } from './rpc.ts'
import { isConfirmed, isHeldUp, isSpentEvm, isUnknownTo, type PaymentUnderWay, underWay } from './under-way.ts'

const LOOK_MS = 15_000
/**
 * How many looks in a row must find the same state before it counts, because a single endpoint may lie or be out of
 * date. Harmless states count at once.
 */
const SURE_AFTER = 3
const HOUR_MS = 3_600_000

/**
 * Whether to hand a payment over again even if no node has it any more. After an hour, the payer may have paid in
 * another way, and would pay twice.
 */
const isYoung = ({ at }: PaymentUnderWay): boolean => timeSince(at) < HOUR_MS

/** What the payer is told about each state; null for nothing. */
const NEWS = {
  arrived: null,
  // The payment is in a block, but the nodes don't say clearly whether it failed there.
  'in a block': null,
  failed: 'failed: only the fee is gone.',
  replaced: 'did not go out after all: another payment, perhaps from another phone, took its place. Send it again.',
  waiting:
    "is waiting for the network's fee to fall, and so is what you send after it. It may go at any time: do not send it again.",
  behind:
    'is waiting for an earlier payment from the same address, perhaps from another app, which seems to be lost. Do not send it again: it goes out together with the next payment you send there.',
  unknown: 'may not have gone out. Look at it on an explorer before you send it again.',
} as const

type State = keyof typeof NEWS

/** States that count at the first look. */
const HARMLESS: readonly unknown[] = ['arrived', 'waiting']
/** States in which the payment is still followed. */
const OPEN: readonly unknown[] = ['waiting', 'behind']

/** The payment's state now; null if it may still go through soon, or if too few nodes agree on what became of it. */
async function stateOf(network: EvmNetwork, payment: PaymentUnderWay): Promise<State | null> {
  const isSpent = await isSpentEvm(network, payment).catch(() => null)
  if (isSpent === null) return null
  const handOver = () => callEach(network, 'eth_sendRawTransaction', [payment.raw])
  // Hand the payment over even if a node counts it as made. That node may be lying, and may not have passed the payment
  // on.
  if (isYoung(payment)) await handOver()
  if (!isSpent && !isHeldUp(payment)) return null
  const receipts = await callEach(network, 'eth_getTransactionReceipt', [payment.hash])
  const statuses = receipts.map((receipt) => pick(receipt, 'status'))
  if (statuses.includes('0x1')) return 'arrived'
  const seen = await callEach(network, 'eth_getTransactionByHash', [payment.hash])
  const isPending = seen.some((transaction) => transaction && !pick(transaction, 'blockNumber'))
  if (statuses.includes('0x0') && !isPending) {
    if (isConfirmed(statuses, (status) => status === '0x0')) return 'failed'
    return isYoung(payment) ? null : 'unknown'
  }
  if (!isPending && seen.some((transaction) => pick(transaction, 'blockNumber'))) return 'in a block'
  if (!isSpent && isPending) {
    if (!isYoung(payment)) await handOver()
    return (await isBehindGap(network, payment)) ? 'behind' : 'waiting'
  }
  if (seen.every((transaction) => transaction === undefined)) return null
  // After an hour, the payment may also have arrived and been forgotten by the nodes. So nobody can say what became of
  // it.
  if (!isYoung(payment)) return 'unknown'
  if (!isSpent || !isUnknownTo(seen)) return null
  const counts = await callEach(network, 'eth_getTransactionCount', [payment.from, 'latest'])
  return isConfirmed(counts, (count) => Number(count) > Number(payment.nonce)) ? 'replaced' : null
}

/**
 * Whether an earlier nonce of the account has no payment, as far as anybody knows. Blocks take an account's payments in
 * the order of their nonces, so this one has to wait until some payment fills the gap.
 */
async function isBehindGap(network: EvmNetwork, { from, nonce }: PaymentUnderWay): Promise<boolean> {
  const next = await quantity(network, 'eth_getTransactionCount', [from, 'latest']).catch(() => null)
  const isNext = (one: PaymentUnderWay) =>
    one.network === network.name && one.from === from && BigInt(one.nonce) === next
  if (next === null || next >= BigInt(nonce) || underWay.all().some(isNext)) return false
  const counts = await callEach(network, 'eth_getTransactionCount', [from, 'pending'])
  const heard = counts.filter((count) => count !== undefined)
  return heard.length > 0 && heard.every((count) => Number(count) <= next)
}

/** Follows all payments under way, even those from before the app was closed, until the returned function is called. */
export function followPayments(): () => void {
  const ending = new AbortController()
  const { signal } = ending
  /** The state that the last look found for each payment, and how many looks in a row found it. */
  const lately = new Map<string, { state: State | null; looks: number }>()
  const toldOf = new Set<string>()

  const look = async (payment: PaymentUnderWay): Promise<void> => {
    const { hash } = payment
    const network = EVM_NETWORKS.find(({ name }) => name === payment.network)
    if (!network) return
    const state = await stateOf(network, payment)
    const before = lately.get(hash)
    const looks = before?.state === state ? before.looks + 1 : 1
    lately.set(hash, { state, looks })
    if (!state || (looks < SURE_AFTER && !HARMLESS.includes(state))) return
    // Say nothing if the wallet is locked, since nobody would see it, or if another tab has told the payer in the
    // meantime.
    if (signal.aborted || !underWay.all().some((one) => one.hash === hash)) return
    if (!OPEN.includes(state)) {
      underWay.drop((one) => one.hash === hash)
      // Forget the looks, in case the payer asks for the same payment again.
      lately.delete(hash)
    } else if (toldOf.has(hash + state)) return
    else toldOf.add(hash + state)
    const news = NEWS[state]
    if (news)
      announce('quenrix:told', {
        tone: 'bad',
        text: `Your payment to ${shortId(payment.payee)} on ${network.name} ${news}`,
      })
  }
  const goOn = async (): Promise<never> => {
    for (;;) {
      // Look before the first pause: a payment that is over keeps its nonce until it is dropped here.
      await Promise.all(underWay.all().map(look))
      await pause(LOOK_MS, signal)
    }
  }
  goOn().catch(() => {})
  return () => ending.abort()
}
