// What a coin of another chain has to know to be sent by the one routine in `send.ts`.
import { Failure } from '#common/errors.ts'

export interface SendRequest {
  /** The receiver as typed. */
  to: string
  /** In the coin's smallest unit, or everything there is. */
  amount: bigint | 'all'
  /** What is paid for: payments of two orders that look alike are not taken for one. */
  order?: string | undefined
}

export interface Plan {
  to: string
  amount: bigint
  fee: bigint
}

/** One coin: `Key` is the account it is sent from, `Signed` what is handed to the network. */
export interface Sender<Key, P extends Plan, Signed> {
  /** The network's name in sentences. */
  network: string
  /** Where the user can look when nobody else can tell. */
  explorer?: string
  /** Checks the receiver, the amount and the fee; refuses with a sentence the user can act on. */
  plan(key: Key, request: SendRequest): Promise<P>
  /** Whether the receiver may be wrong: nothing was ever there, and nothing in the address tells. */
  isDoubtful?(to: string): Promise<boolean>
  /** Whether no key opens that address: half of all typos are so, and next to no receivers. */
  isKeyless?(to: string): boolean
  /** Whether an earlier payment, which no block took for long, keeps this one waiting. */
  waitsForAnother?(key: Key): Promise<boolean>
  sign(key: Key, plan: P): Promise<Signed>
  /** The names of what no other payment can take. */
  takes(signed: Signed): readonly string[]
  /**
   * Gives the payment to the network and answers its id there. Fails with the code "refused" when the network said no and
   * with "busy" when it was never given the payment; after any other failure the payment may have gone.
   */
  post(signed: Signed): Promise<string>
  /** The payment's id when the network already knows it, else null; fails when nobody can tell. */
  find?(signed: Signed): Promise<string | null>
  /** By which another run of the app finds the payment, known before it is handed over. */
  traceOf?(signed: Signed): string
  /** The id of the payment with this trace when the network has it; null, or a failure, when nobody says so. */
  findMade?(trace: string): Promise<string | null>
  /** Whether the network counts as gone what this payment spends: its coins, or its place in the account's order. */
  isSpent?(signed: Signed): Promise<boolean>
  /** Whether it offers too little by now: nodes would take it all the same, and no block. What is signed next then has its place. */
  isTooCheap?(signed: Signed): Promise<boolean>
}

/** The amount to send; `most` is what "all" comes to, and `nothing` says why that is not enough. */
export function amountOf({ amount }: SendRequest, most: bigint, nothing: string): bigint {
  if (amount === 'all' && most <= 0n) throw new Failure('short-of-coins', nothing)
  const asked = amount === 'all' ? most : amount
  if (asked <= 0n) throw new Failure('invalid', 'Send more than nothing.')
  return asked
}

export const payingItself = (network: string): Failure =>
  new Failure('invalid', `That is this wallet's own ${network} address: it would pay itself.`)
