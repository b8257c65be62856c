// What a coin of another chain must provide so that the one routine in `send.ts` can send it.
import { Failure } from '#common/errors.ts'

export interface SendRequest {
  /** The receiver as typed. */
  to: string
  /** In the coin's smallest unit, or everything there is. */
  amount: bigint | 'all'
  /** The order that is paid for, if any. Payments for two orders never count as the same payment. */
  order?: string | undefined
}

export interface Plan {
  to: string
  amount: bigint
  fee: bigint
}

/** How to send one coin. `Key` is the account that pays, and `Signed` is what is handed to the network. */
export interface Sender<Key, P extends Plan, Signed> {
  /** The network's name, as users read it. */
  network: string
  /** The coin's code, if a network has several coins. */
  coin?: string
  /** Where the user can look up a payment. If not set, messages say "an explorer". */
  explorer?: string
  /** Checks the receiver, the amount and the fee; refuses with a sentence the user can act on. */
  plan(key: Key, request: SendRequest): Promise<P>
  /** Whether the receiver may be wrong: nobody seems to use the address, and nothing in it proves that it is right. */
  isDoubtful?(to: string): Promise<boolean>
  /** Whether no key opens the address. That is true of half of all typos, and of hardly any real receiver. */
  isKeyless?(to: string): boolean
  /** Whether this payment has to wait for an earlier one, which no block has taken for a long time. */
  waitsForAnother?(key: Key): Promise<boolean>
  sign(key: Key, plan: P): Promise<Signed>
  /** Names for what this payment uses up, such as coins or a nonce: no other payment can take the same. */
  takes(signed: Signed): readonly string[]
  /**
   * Gives the payment to the network. Returns the payment's id there, or the payer's address if the network does not
   * list it yet. Fails with the code "refused" if the network said no, and with "busy" if the network was never given
   * the payment. After any other failure, the payment may have gone out.
   */
  post(signed: Signed): Promise<string>
  /** The payment's id if the network already knows it, else null; fails if nobody can tell. */
  find?(signed: Signed): Promise<string | null>
  /** The text by which another run of the app can find the payment. It is known before the payment is handed over. */
  traceOf?(signed: Signed): string
  /** The id of the payment with this trace if the network has it. Otherwise, returns null or fails. */
  findMade?(trace: string): Promise<string | null>
  /** Whether the network says that this payment's coins or its nonce are already spent. */
  isSpent?(signed: Signed): Promise<boolean>
  /**
   * Whether the payment's fee is too low by now for any block, although nodes would still take the payment. It is then
   * made again with the same nonce, so that only one of the two can go through.
   */
  isTooCheap?(signed: Signed): Promise<boolean>
}

/**
 * Returns the amount to send. `most` is the amount that "all" stands for. `nothing` is the error's text for "all" if
 * there is nothing to send.
 */
export function amountOf({ amount }: SendRequest, most: bigint, nothing: string): bigint {
  if (amount === 'all' && most <= 0n) throw new Failure('short-of-coins', nothing)
  const asked = amount === 'all' ? most : amount
  if (asked <= 0n) throw new Failure('invalid', 'Send more than nothing.')
  return asked
}

export const payingItself = (network: string): Failure =>
  new Failure('invalid', `That is this wallet's own ${network} address: it would pay itself.`)
