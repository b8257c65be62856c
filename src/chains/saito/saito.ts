/*
 * Plans, signs, posts and finds SAITO payments. A plan is made from the holdings that the node
 * reports, less the slips that recent payments have used; signing turns it into a transaction, and
 * posting hands that to the node and then notes its slips as spent. Those notes are the state that
 * payments share: chooseSlips leaves noted slips out, and readOwnSaito uses them to tell the user
 * of lost payments. The signature serves as the payment's id.
 */
import { type Bytes, toHex, utf8 } from '#common/bytes.ts'
import { later, now } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { announce } from '#common/events.ts'
import { hearing } from '#common/paying/hearing.ts'
import { shortId } from '#common/texts/short-text.ts'
import { fromUnits } from '../amounts.ts'
import type { SaitoKey } from '../keys/chain-keys.ts'
import { amountOf, type Plan, payingItself, type Sender, type SendRequest } from '../send/sender.ts'
import { isReplaced } from '../send/taken.ts'
import { isInBlock } from './in-block.ts'
import { handToNode, type NodeHoldings, readSaitoHoldings, type SignedSaito } from './node.ts'
import { type Holdings, readSaitoAddress, type Slip, slipTotal } from './snapshot.ts'
import { nameOf, noteSpent, takeLost, WAY_MS, withoutSpent } from './spent-slips.ts'
import { type SaitoTransaction, signSaitoTransaction, txForSignature, verifySaito } from './transaction.ts'

/** A transaction spends 255 slips at most, and the first of them is empty. */
const MOST_INPUTS = 254

interface SaitoPlan extends Plan {
  toKey: Bytes
  inputs: readonly Slip[]
  change: bigint
  /**
   * Becomes madeAt of the signed payment. isInBlock accepts a slip of the payee as proof only from
   * this block on.
   */
  latestBlockId: bigint
}

/**
 * One SAITO has 8 decimals here: 250_000_000n reads as 2.5.
 */
const amountText = (nolan: bigint): string => fromUnits(nolan, 8)

/** Chooses the slips that pay the amount, and works out the change. Saito takes no fee. */
export function chooseSlips(
  { spendable, waiting }: Holdings,
  request: SendRequest,
): Pick<SaitoPlan, 'amount' | 'inputs' | 'change'> {
  // The node goes on listing slips whose payment is in no block yet. Spending one again would make
  // two payments of which only one can go through.
  const free = withoutSpent(spendable)
  // Taking the largest first lets one payment send as much as possible. The comparison needs a
  // number, and only its sign counts, so rounding a large difference does no harm.
  const largestFirst = free.toSorted((a, b) => Number(b.amount - a.amount)).slice(0, MOST_INPUTS)
  const most = slipTotal(largestFirst)
  const rest = slipTotal(free) - most
  const others = rest ? ` ${amountText(rest)} SAITO more can go in another payment.` : ''
  const carried = waiting
    ? ` ${amountText(waiting)} SAITO more is being carried forward to a new block by Saito; it can be sent in a few minutes.`
    : ''
  // Fewer free slips than spendable ones means that a payment of the last ten minutes still holds
  // some.
  const change =
    free.length < spendable.length
      ? ' The change from your last payments can be sent once they are in a block, in a few minutes.'
      : ''
  const note = others + carried + change
  const amount = amountOf(request, most, `This wallet holds no SAITO it can send just now.${note}`)
  if (amount > most)
    throw new Failure(
      'short-of-coins',
      `That is more SAITO than this wallet can send (it can send ${amountText(most)} SAITO).${note}`,
    )
  const inputs: Slip[] = []
  let sum = 0n
  // Since the amount is at most the sum of these slips, the loop always reaches it and the change
  // can't be negative. For 301 from slips of 300, 299 and 298 it takes two and leaves 298.
  for (const slip of largestFirst) {
    if (sum >= amount) break
    inputs.push(slip)
    sum += slip.amount
  }
  return { amount, inputs, change: sum - amount }
}

/**
 * The payment before it is signed. It spends an empty slip and the chosen slips, and pays the receiver and the change.
 */
function saitoPayment({ address, publicKey }: SaitoKey, plan: SaitoPlan): SaitoTransaction {
  // The zeros in blockId and txOrdinal are for slips that are in no block yet.
  // signSaitoTransaction numbers the outputs later, so the receiver gets index 0 and the change
  // index 1.
  const slip = (key: Uint8Array, amount: bigint): Slip => ({
    publicKey: key,
    amount,
    blockId: 0n,
    txOrdinal: 0n,
    slipIndex: 0,
    slipType: 0,
  })
  const note = {
    module: 'Saito',
    request: 'crypto payment',
    amount: amountText(plan.amount),
    from: address,
    to: plan.to,
    hash: '',
    memo: '',
  }
  // The 64 zero bytes only hold the place of the signature, which txForSignature does not cover.
  // With the empty slip in front, 254 inputs make 255, the most that txForNet lets through. The
  // change is an output even if it is zero.
  return {
    timestamp: now(),
    signature: new Uint8Array(64),
    from: [slip(publicKey, 0n), ...plan.inputs],
    to: [slip(plan.toKey, plan.amount), slip(publicKey, plan.change)],
    data: utf8(JSON.stringify(note)),
  }
}

const idOf = ({ tx }: SignedSaito): string => toHex(tx.signature)

/**
 * Leaves out the empty slip. Its name is the same in each payment of a key, so two payments would
 * otherwise seem to spend the same slip.
 */
const slipsOf = ({ tx }: SignedSaito): string[] => tx.from.filter(({ amount }) => amount > 0n).map(nameOf)

/**
 * Reads what the user holds, and tells them of lost payments. A node that drops a payment says nothing, so a payment
 * counts as lost once its slips have stayed unspent for too long. This works even if the app was closed in the
 * meantime.
 */
export async function readOwnSaito(key: SaitoKey): Promise<NodeHoldings> {
  // Taken before the wait and asked after it. takeLost forgets what it returns, so it must not run
  // when nobody would hear the message; the notes then stay for a later read.
  const isHeard = hearing()
  const holdings = await readSaitoHoldings(key)
  for (const payee of isHeard() ? takeLost(holdings, key) : []) {
    const text = `Your payment to ${shortId(payee)} on Saito was lost on its way. You still have the SAITO: send it again.`
    announce('quenrix:told', { tone: 'bad', text })
  }
  return holdings
}

export const saito: Sender<SaitoKey, SaitoPlan, SignedSaito> = {
  network: 'Saito',

  async plan(key, request) {
    const { to } = request
    const toKey = readSaitoAddress(to)
    if (!toKey) throw new Failure('invalid', 'That is not a Saito address.')
    if (to === key.address) throw payingItself('Saito')
    // The slips and the latest block come from the same answer of the node. The address checks
    // come first, so a bad address costs no request.
    const holdings = await readOwnSaito(key)
    return { to, toKey, fee: 0n, latestBlockId: holdings.latestBlockId, ...chooseSlips(holdings, request) }
  },

  // True for a valid address that holds nothing, not even slips that wait. A text that is no
  // address is not doubtful here: plan refuses it.
  async isDoubtful(to) {
    const publicKey = readSaitoAddress(to)
    return publicKey !== null && (await readSaitoHoldings({ address: to, publicKey })).balance === 0n
  },

  async sign(key, plan) {
    const tx = signSaitoTransaction(key.secret, saitoPayment(key, plan))
    // Checks the signature over the same bytes that were signed, so that a bad one stops here and
    // never reaches the node.
    if (!verifySaito(key.publicKey, txForSignature(tx), tx.signature))
      throw new Failure('invalid', 'The wallet could not sign that Saito payment.')
    const { to, toKey, amount, latestBlockId } = plan
    return { key, tx, madeAt: latestBlockId, payee: { address: to, publicKey: toKey }, amount }
  },

  takes: slipsOf,

  async post(signed) {
    // If this throws, nothing below runs: a payment that the node was never given leaves its slips
    // free for the next try.
    await handToNode(signed)
    const { key, madeAt, payee } = signed
    noteSpent(slipsOf(signed), payee.address, madeAt)
    const isHeard = hearing()
    // Looks again 601 seconds after the slips were noted, one second after they count as over, so
    // that a loss is told even if the user does nothing. If this read fails, the notes stay, and
    // the next readOwnSaito can still tell it.
    later(WAY_MS + 1_000, () => void (isHeard() && readOwnSaito(key).catch(() => {})))
    return idOf(signed)
  },

  async find(signed) {
    // This comes before any question to the node. After it, null means that the slips are still
    // unspent, while the "outcome-unknown" of isInBlock goes on to the caller.
    if (isReplaced(slipsOf(signed), signed)) return null
    return (await isInBlock(signed)) ? idOf(signed) : null
  },
}
