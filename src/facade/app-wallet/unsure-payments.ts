// Payments that may have gone out although nobody said so. A site that asks for one again gets the same transaction handed
// over, which pays once however often it is sent.
import { toHex, utf8 } from '#common/bytes.ts'
import { now } from '#common/clock.ts'
import { codeOf, Failure, messageOf } from '#common/errors.ts'
import { sha256 } from '#common/hashes.ts'
import { number, type Read, readAs, record, text } from '#common/shape.ts'
import { storedList } from '#common/stored-list.ts'
import type { MasterWallet } from '#engine/master-wallet.ts'

/** By then the chain has told the wallet what became of it. */
const KEPT_MS = 900_000

interface Prepared {
  /** Under which the wallet keeps it. */
  reference: string
}

const Left = record({ wish: text, txid: text, at: number })
/** What may be out, for after a lock or another identity: the wallet forgets the transactions themselves by then. */
const left = storedList('quenrix.pages.unsure.v1', (value): value is Read<typeof Left> => readAs(Left, value) !== null)

const isOld = ({ at }: { at: number }): boolean => now() - at > KEPT_MS

export class UnsurePayments<Payment extends Prepared> {
  readonly #wallet: MasterWallet
  /** The wallet in front may be another one by the time that a payment fails. */
  readonly #identity: string | undefined
  /** By what was asked for. */
  readonly #payments = new Map<string, { payment: Payment; at: number }>()

  constructor(wallet: MasterWallet) {
    this.#wallet = wallet
    this.#identity = wallet.identitySource()?.id
  }

  /** The payment that was made for the same wish a moment ago. Fails when it may be out and cannot be handed over again. */
  async take(wish: unknown): Promise<Payment | undefined> {
    for (const [key, one] of this.#payments) if (isOld(one)) this.#forget(key, one.payment)
    if (left.all().some(isOld)) left.drop(isOld)
    // A wish may hold a large file.
    if (this.#payments.size === 0 && left.all().length === 0) return undefined
    const key = this.#keyOf(wish)
    const payment = this.#payments.get(key)?.payment
    this.#payments.delete(key)
    const before = left.all().find((one) => one.wish === key)
    if (before && !payment) await this.#refuseWhenOut(before.txid)
    if (before) left.drop((one) => one.wish === key)
    return payment
  }

  /** It was taken and not sent after all: the next time it is asked for, it is still the same. */
  putBack(wish: unknown, payment: Payment): void {
    const key = this.#keyOf(wish)
    this.#payments.set(key, { payment, at: now() })
    const txid = this.#wallet.prepared.get(payment.reference)?.tx.id('hex')
    if (txid) left.add({ wish: key, txid, at: now() })
  }

  /** What to tell of a payment that could not be sent. One that was refused gives its coins back. */
  failed(error: unknown, wish: unknown, payment: Payment): unknown {
    const mayBeOut = this.#wallet.prepared.get(payment.reference)?.mayBeOut
    if (codeOf(error) !== 'outcome-unknown' && !mayBeOut) {
      this.#wallet.discardPrepared(payment.reference)
      return error
    }
    this.putBack(wish, payment)
    return new Failure(
      'outcome-unknown',
      `${messageOf(error)}\nIt may have gone out all the same. Ask for it again as it is: it will not be paid twice.`,
      { cause: error },
    )
  }

  /** Each identity pays for itself. */
  #keyOf(wish: unknown): string {
    return toHex(sha256(utf8(JSON.stringify([this.#identity, wish]))))
  }

  async #refuseWhenOut(txid: string): Promise<void> {
    const isOut = await this.#wallet.networkHas(txid, 'now')
    if (isOut === null)
      throw new Failure(
        'outcome-unknown',
        'Nobody can say yet whether the payment that was asked for a moment ago went out, so nothing was paid now. Try again in a moment.',
        { txid },
      )
    if (!isOut) return
    left.drop((one) => one.txid === txid)
    throw new Failure(
      'refused',
      `The same payment went out a moment ago after all (transaction ${txid.slice(0, 12)}…), so nothing was paid now. Ask again to pay a second time.`,
      { txid },
    )
  }

  #forget(key: string, { reference }: Payment): void {
    this.#payments.delete(key)
    this.#wallet.discardPrepared(reference)
  }
}
