// Payments that a node has taken, but perhaps no block yet. Nodes may forget such payments, so this device keeps its
// own list, even while the app is closed. `followPayments` removes a payment once it has ended, or once nobody can say
// what became of it.
import { now, timeSince } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { parseJson, pick } from '#common/json.ts'
import { writeNote } from '#common/storage/storage.ts'
import { storedList } from '#common/storage/stored-list.ts'
import type { EvmKey } from '../keys/chain-keys.ts'
import { callEach, submit } from '../send/json-rpc.ts'
import type { Plan, Sender } from '../send/sender.ts'
import { type EvmNetwork, isTooCheapEvm, quantity } from './rpc.ts'
import type { SignedEvm } from './transaction.ts'

/** A signed transaction, and the payment that it makes. */
export interface SignedPayment extends SignedEvm {
  from: string
  nonce: bigint
  maxFeePerGas: bigint
  /** Who gets the money. For USDC, the transaction itself goes to the token's contract. */
  payee: string
  /** The most that the payment takes from the account. */
  takes: { coins: bigint; usdc: bigint }
}

/** A signed payment as this device stores it, with each bigint as decimal text. */
export interface PaymentUnderWay extends SignedEvm {
  network: string
  from: string
  payee: string
  nonce: string
  coins: string
  usdc: string
  at: number
}

const TEXTS = ['network', 'from', 'payee', 'raw', 'hash']
const NUMBERS = ['nonce', 'coins', 'usdc']

const isUnderWay = (value: unknown): value is PaymentUnderWay =>
  TEXTS.every((name) => typeof pick(value, name) === 'string') &&
  NUMBERS.every((name) => /^\d+$/.test(String(pick(value, name)))) &&
  typeof pick(value, 'at') === 'number'

export const underWay = storedList('quenrix.chains.under-way.v1', isUnderWay, writeNote)

const underWayOf = ({ name }: EvmNetwork, address: string): PaymentUnderWay[] =>
  underWay.all().filter((payment) => payment.network === name && payment.from === address)

/**
 * Returns the first free nonce of an account. Skips the nonces of the payments in `underWay`: many endpoints don't
 * count these payments, and a new payment with the same nonce would replace the earlier one. If a payment was lost, its
 * nonce is used again. Otherwise, all later payments would wait for ever.
 */
export async function nextNonce(network: EvmNetwork, address: string): Promise<bigint> {
  let next = await quantity(network, 'eth_getTransactionCount', [address, 'pending'])
  const taken = new Set(underWayOf(network, address).map(({ nonce }) => BigInt(nonce)))
  while (taken.has(next)) next++
  return next
}

/**
 * Returns a function that says how much the payments under way will take from an account before the payment with a
 * given nonce. That money is still part of the account's balance. Call this before you read the balance. If a block
 * takes a payment in between, its money is then subtracted twice, which is safer than not at all.
 */
export async function takenBefore(
  network: EvmNetwork,
  address: string,
): Promise<(nonce: bigint) => SignedPayment['takes']> {
  const sent = underWayOf(network, address)
  if (sent.length === 0) return () => ({ coins: 0n, usdc: 0n })
  const counted = await quantity(network, 'eth_getTransactionCount', [address, 'latest'])
  return (next) => {
    const earlier = sent.filter(({ nonce }) => BigInt(nonce) >= counted && BigInt(nonce) < next)
    const sum = (kind: 'coins' | 'usdc') => earlier.reduce((all, payment) => all + BigInt(payment[kind]), 0n)
    return { coins: sum('coins'), usdc: sum('usdc') }
  }
}

export const lastNotCounted = ({ name }: EvmNetwork): Failure =>
  new Failure(
    'busy',
    `${name} does not count your last payment yet, and it leaves too little for this one. Try again once it has arrived.`,
  )

export async function postEvm(network: EvmNetwork, signed: SignedPayment): Promise<string> {
  await submit(network, 'eth_sendRawTransaction', [signed.raw])
  return follow(keptOf(network, signed))
}

/**
 * Whether enough endpoints say the same about a payment: two, if there are several. A single one may lie or be out of
 * date, and people who hear that a payment did not arrive pay again.
 */
export const isConfirmed = (answers: readonly unknown[], says: (answer: unknown) => boolean): boolean =>
  answers.filter(says).length >= Math.min(2, answers.length)

/** Whether enough endpoints say that they lack a transaction, and no endpoint has it. */
export const isUnknownTo = (answers: readonly unknown[]): boolean =>
  !answers.some(Boolean) && isConfirmed(answers, (answer) => answer === null)

/**
 * If any endpoint knows the transaction, follows it and returns its hash. Returns null if nobody has it, and fails if
 * too few endpoints answer.
 */
async function findEvm(network: EvmNetwork, payment: PaymentUnderWay): Promise<string | null> {
  const answers = await callEach(network, 'eth_getTransactionByHash', [payment.hash])
  if (answers.some(Boolean)) return follow(payment)
  if (isUnknownTo(answers)) return null
  throw new Failure('busy', `${network.name} did not say what became of it.`)
}

/** Whether a block has taken a transaction with this nonce from the account. */
export const isSpentEvm = async (
  network: EvmNetwork,
  { from, nonce }: { from: string; nonce: bigint | string },
): Promise<boolean> => (await quantity(network, 'eth_getTransactionCount', [from, 'latest'])) > BigInt(nonce)

/** How long a payment may be under way before it counts as held up. Normally, a block takes it much sooner. */
const HELD_UP_MS = 900_000

export const isHeldUp = ({ at }: PaymentUnderWay): boolean => timeSince(at) > HELD_UP_MS

/** Whether the account's next payment to go into a block is held up. All later ones have to wait for it. */
async function holdsUpOthers(network: EvmNetwork, address: string): Promise<boolean> {
  const slow = underWayOf(network, address).filter(isHeldUp)
  if (slow.length === 0) return false
  const counted = await quantity(network, 'eth_getTransactionCount', [address, 'latest'])
  return slow.some(({ nonce }) => BigInt(nonce) === counted)
}

type HandingOver = Pick<
  Sender<EvmKey, Plan, SignedPayment>,
  'takes' | 'post' | 'find' | 'traceOf' | 'findMade' | 'isSpent' | 'isTooCheap' | 'waitsForAnother'
>

/** How a signed payment is handed over and found again. This is the same for all coins of a network. */
export const handingOverTo = (network: EvmNetwork): HandingOver => ({
  // A payment takes its nonce: another one with the same nonce could replace it.
  takes: ({ from, nonce }) => [`${network.name} ${from} ${nonce}`],
  post: (signed) => postEvm(network, signed),
  find: (signed) => findEvm(network, keptOf(network, signed)),
  traceOf: (signed) => JSON.stringify(keptOf(network, signed)),
  findMade: async (trace) => {
    const payment = parseJson(trace)
    return isUnderWay(payment) ? findEvm(network, payment) : null
  },
  isSpent: (signed) => isSpentEvm(network, signed),
  isTooCheap: (signed) => isTooCheapEvm(network, signed),
  waitsForAnother: ({ address }) => holdsUpOthers(network, address),
})

function keptOf({ name }: EvmNetwork, { raw, hash, from, payee, nonce, takes }: SignedPayment): PaymentUnderWay {
  return {
    network: name,
    from,
    payee,
    nonce: String(nonce),
    coins: String(takes.coins),
    usdc: String(takes.usdc),
    raw,
    hash,
    at: now(),
  }
}

function follow(payment: PaymentUnderWay): string {
  underWay.drop(({ hash }) => hash === payment.hash)
  underWay.add(payment)
  return payment.hash
}
