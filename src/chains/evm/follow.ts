// A payment that a node took is in no block yet. The node may forget it, and one that another phone made from the same phrase may take
// its place: it is handed over until a block has it, and its payer hears when that will never be.
import { pause, timeSince } from '#common/clock.ts'
import { announce } from '#common/events.ts'
import { pick } from '#common/json.ts'
import { shortId } from '#common/texts/short-text.ts'
import { callEach } from '../send/json-rpc.ts'
import { EVM_NETWORKS, type EvmNetwork, quantity } from './rpc.ts'
import { isHeldUp, isSpentEvm, type PaymentUnderWay, underWay } from './under-way.ts'

const LOOK_MS = 15_000
/** An endpoint may lie, or be behind: count the account's payments, and not know them all. By then the others have their say. */
const SURE_AFTER = 3
const HOUR_MS = 3_600_000

/** Whether it is handed over also where nobody has it. Later its payer may have paid in another way: it would be a second payment. */
const isYoung = ({ at }: PaymentUnderWay): boolean => timeSince(at) < HOUR_MS

/** What its payer hears of each end, and of one that is long in coming. */
const NEWS = {
  arrived: null,
  failed: 'failed: only the fee is gone.',
  replaced: 'did not go out after all: another payment, perhaps from another phone, took its place. Send it again.',
  waiting:
    "is waiting for the network's fee to fall, and so is what you send after it. It may go at any time: do not send it again.",
  behind:
    'is waiting for an earlier payment from the same address, perhaps from another app, which seems to be lost. Do not send it again: send anything else there, and both go out.',
  unknown: 'may not have gone out. Look at it on an explorer before you send it again.',
} as const

type State = keyof typeof NEWS

/** What a single node's word is good for. */
const HARMLESS: readonly unknown[] = ['arrived', 'waiting']
/** It is still followed then. */
const OPEN: readonly unknown[] = ['waiting', 'behind']

/** What can be told of it now; null while it may still go soon, or nobody can say. */
async function stateOf(network: EvmNetwork, payment: PaymentUnderWay): Promise<State | null> {
  const isSpent = await isSpentEvm(network, payment).catch(() => null)
  if (isSpent === null) return null
  const handOver = () => callEach(network, 'eth_sendRawTransaction', [payment.raw])
  // Also when a node counts it: the first one that took it may lie, and have kept it to itself.
  if (isYoung(payment)) await handOver()
  if (!isSpent && !isHeldUp(payment)) return null
  const receipts = await callEach(network, 'eth_getTransactionReceipt', [payment.hash])
  const statuses = receipts.map((receipt) => pick(receipt, 'status'))
  if (statuses.includes('0x1')) return 'arrived'
  const seen = await callEach(network, 'eth_getTransactionByHash', [payment.hash])
  const isPending = seen.some((transaction) => transaction && !pick(transaction, 'blockNumber'))
  if (statuses.includes('0x0') && !isPending) return 'failed'
  if (seen.some((transaction) => pick(transaction, 'blockNumber'))) return 'arrived'
  if (!isSpent && isPending) {
    if (!isYoung(payment)) await handOver()
    return (await isBehindGap(network, payment)) ? 'behind' : 'waiting'
  }
  if (seen.every((transaction) => transaction === undefined)) return null
  // Nodes forget old payments, too.
  if (!isYoung(payment)) return 'unknown'
  // Who is told to send it again pays twice if that is wrong: one endpoint's word is not enough.
  const denials = seen.filter((transaction) => transaction === null).length
  return isSpent && !isPending && denials >= Math.min(2, seen.length) ? 'replaced' : null
}

/** Whether the account's next place is before this payment's, and nobody has one for it: no block takes this one like that. */
async function isBehindGap(network: EvmNetwork, { from, nonce }: PaymentUnderWay): Promise<boolean> {
  const next = await quantity(network, 'eth_getTransactionCount', [from, 'latest']).catch(() => null)
  const isNext = (one: PaymentUnderWay) =>
    one.network === network.name && one.from === from && BigInt(one.nonce) === next
  if (next === null || next >= BigInt(nonce) || underWay.all().some(isNext)) return false
  const counts = await callEach(network, 'eth_getTransactionCount', [from, 'pending'])
  const heard = counts.filter((count) => count !== undefined)
  return heard.length > 0 && heard.every((count) => Number(count) <= next)
}

/** Looks after what is under way, also from before the app was closed; the returned function ends that. */
export function followPayments(): () => void {
  const ending = new AbortController()
  const { signal } = ending
  const misses = new Map<string, number>()
  const toldOf = new Set<string>()

  const look = async (payment: PaymentUnderWay): Promise<void> => {
    const { hash } = payment
    const network = EVM_NETWORKS.find(({ name }) => name === payment.network)
    if (!network) return
    const state = await stateOf(network, payment)
    const isMissed = state !== null && !HARMLESS.includes(state)
    misses.set(hash, isMissed ? (misses.get(hash) ?? 0) + 1 : 0)
    if (!state || (isMissed && misses.get(hash) !== SURE_AFTER)) return
    // Another tab may have told it meanwhile, and nobody hears anything of a locked wallet.
    if (signal.aborted || !underWay.all().some((one) => one.hash === hash)) return
    if (!OPEN.includes(state)) underWay.drop((one) => one.hash === hash)
    else if (toldOf.has(hash + state)) return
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
      // At once: what is over keeps a place from the next payment.
      await Promise.all(underWay.all().map(look))
      await pause(LOOK_MS, signal)
    }
  }
  goOn().catch(() => {})
  return () => ending.abort()
}
