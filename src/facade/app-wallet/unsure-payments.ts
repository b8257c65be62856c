// Payments that may have gone out although nobody said so. A site that asks for one again gets the same transaction handed
// over, which pays once however often it is sent.
import { now } from '#common/clock.ts'
import { codeOf, Failure, messageOf } from '#common/errors.ts'
import type { MasterWallet } from '#engine/master-wallet.ts'

/** By then the chain has told the wallet what became of it. */
const KEPT_MS = 900_000

interface Prepared {
  /** Under which the wallet keeps it. */
  reference: string
}

export class UnsurePayments<Payment extends Prepared> {
  readonly #wallet: MasterWallet
  /** By what was asked for. */
  readonly #payments = new Map<string, { payment: Payment; at: number }>()

  constructor(wallet: MasterWallet) {
    this.#wallet = wallet
  }

  /** The payment that was made for the same wish a moment ago. */
  take(wish: unknown): Payment | undefined {
    for (const [key, { payment, at }] of this.#payments) if (now() - at > KEPT_MS) this.#forget(key, payment)
    if (this.#payments.size === 0) return undefined
    const key = JSON.stringify(wish)
    const payment = this.#payments.get(key)?.payment
    this.#payments.delete(key)
    return payment
  }

  /** What to tell of a payment that could not be sent. One that was refused gives its coins back. */
  failed(error: unknown, wish: unknown, payment: Payment): unknown {
    if (codeOf(error) !== 'outcome-unknown') {
      this.#wallet.discardPrepared(payment.reference)
      return error
    }
    this.#payments.set(JSON.stringify(wish), { payment, at: now() })
    return new Failure(
      'outcome-unknown',
      `${messageOf(error)}\nIt may have gone out all the same. Ask for it again as it is: it will not be paid twice.`,
      { cause: error },
    )
  }

  #forget(key: string, { reference }: Payment): void {
    this.#payments.delete(key)
    this.#wallet.discardPrepared(reference)
  }
}
