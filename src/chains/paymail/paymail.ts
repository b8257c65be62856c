// Paymail both ways: pays other people's addresses, and takes in what came to the user's own.
import type { WalletInterface } from '@bsv/sdk'
import { ANYONE } from '#chain/keys/brc42.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { signRecord } from '#chain/scripts/signed-record.ts'
import { outputAt, txidOf } from '#chain/tx/read.ts'
import { isHex, toHex } from '#common/bytes.ts'
import { now, unixNow } from '#common/clock.ts'
import { codeOf, Failure, messageOf } from '#common/errors.ts'
import { pick } from '#common/json.ts'
import { splitPaymail } from '#common/paymail-address.ts'
import type { SignedRecord } from '#common/types/facade.ts'
import { signerOfWallet } from '../wallet-signer.ts'
import { type PaymailDestination, paymailDestination } from './destination.ts'
import { handPaymailPayment } from './hand-over.ts'
import { type Capabilities, type PaymailOptions, paymailCapabilities, paymailFetch, postPaymail } from './service.ts'

/** Whoever pays a paymail here pays as "anyone". */
const ANYONE_PUB = toHex(publicKeyOf(ANYONE))

/** So long does the wallet know a payment again that may have gone out. */
const SAME_PAYMENT_MS = 900_000

/** A payment to one of the user's own addresses that the reader keeps. */
export interface WaitingPaymail {
  txid: string
  vout: number
  satoshis: number
  /** Hex. */
  rawTx: string
  senderIdentityKey: string
  derivationPrefix: string
  derivationSuffix: string
  sender?: string | null
  note?: string | null
}

export interface PaymailSent {
  txid: string
  to: string
  satoshis: number
  told: boolean
  /** Why the payee's service was not told. */
  why?: string
}

export interface PaymailsTaken {
  taken: WaitingPaymail[]
  failed: { payment: WaitingPaymail; why: string }[]
}

export class Paymail {
  readonly #wallet: WalletInterface
  readonly #reader: string
  readonly #options: PaymailOptions
  /**
   * Where payments that may have gone out were to go, by what was asked for. A service names other outputs each time, and
   * the wallet knows a payment again only when it is asked for word for word.
   */
  readonly #unsure = new Map<string, { destination: PaymailDestination; at: number }>()

  constructor(wallet: WalletInterface, reader: string, options: PaymailOptions = {}) {
    this.#wallet = wallet
    this.#reader = reader
    this.#options = options
  }

  now(): number {
    return this.#options.now?.() ?? unixNow()
  }

  capabilities(domain: string): Promise<Capabilities> {
    return paymailCapabilities(domain, this.#options)
  }

  /** Pays an outside paymail; `from` is the payer's own. */
  async send(to: string, sats: number, { note, from }: { note?: string; from?: string } = {}): Promise<PaymailSent> {
    const wish = `${Math.floor(sats)} ${splitPaymail(to).paymail}`
    const before = this.#unsure.get(wish)
    this.#unsure.delete(wish)
    const isSame = before && now() - before.at < SAME_PAYMENT_MS
    const destination = isSame ? before.destination : await paymailDestination(to, sats, this.#options)
    const { paymail, satoshis, outputs } = destination
    const label = `Paymail to ${paymail}`
    const order = {
      description: label.slice(0, 50),
      outputs: outputs.map((output) => ({ ...output, outputDescription: label.slice(0, 100) })),
      // The service finds its payment by the order of the outputs.
      options: { randomizeOutputs: false },
    }
    const { txid, tx = [] } = await this.#wallet.createAction(order).catch((error) => {
      if (codeOf(error) === 'outcome-unknown') this.#unsure.set(wish, { destination, at: now() })
      throw error
    })
    if (!txid) throw new Failure('refused', 'The payment was not made.')
    const metadata = { note: (note || 'Sent with Quenrix').slice(0, 200), ...(from && { sender: from }) }
    const told = await rawTxIn(tx).then(
      (rawTx) => handPaymailPayment(destination, { atomicBeef: tx, rawTx }, metadata, this.#options),
      (error) => ({ told: false, why: messageOf(error) }),
    )
    return { txid, to: paymail, satoshis, ...told }
  }

  /** The paymail addresses of an identity address. */
  async mine(address: string): Promise<string[]> {
    const { ok, j } = await paymailFetch(this.#options, `${this.#reader}/api/paymail/of/${address}`)
    const paymails = pick(j, 'paymails')
    return ok && Array.isArray(paymails) ? paymails.map(String) : []
  }

  /** The record with the time and the identity's signature. */
  signed<Fields extends { p: string }>(record: Fields): Promise<SignedRecord<Fields & { t: number }>> {
    return signRecord(signerOfWallet(this.#wallet), { ...record, t: this.now() })
  }

  async waiting(): Promise<WaitingPaymail[]> {
    const question = await this.signed({ p: 'morvik-paymail' })
    const { ok, status, j } = await postPaymail(this.#options, `${this.#reader}/api/paymail/waiting`, question)
    const error = pick(j, 'error')
    if (!ok) throw new Failure('refused', typeof error === 'string' && error ? error : `the reader said ${status}`)
    const payments = pick(j, 'payments')
    return Array.isArray(payments) ? payments : []
  }

  /** Takes everything that waits into the wallet; what fails goes on waiting. */
  async take(): Promise<PaymailsTaken> {
    const outcome: PaymailsTaken = { taken: [], failed: [] }
    for (const payment of await this.waiting()) {
      try {
        await this.#take(payment)
        outcome.taken.push(payment)
      } catch (error) {
        outcome.failed.push({ payment, why: messageOf(error) })
      }
    }
    if (outcome.taken.length > 0) {
      const taken = outcome.taken.map(({ txid, vout }) => `${txid}_${vout}`).join(',')
      const notice = await this.signed({ p: 'morvik-paymail-taken', taken })
      // Unheard, the same payments come again, and taking them twice changes nothing.
      await postPaymail(this.#options, `${this.#reader}/api/paymail/taken`, notice).catch(() => {})
    }
    return outcome
  }

  async #take(payment: WaitingPaymail): Promise<void> {
    const { txid, vout, rawTx, senderIdentityKey, derivationPrefix, derivationSuffix, sender } = payment
    if (senderIdentityKey !== ANYONE_PUB) throw new Failure('refused', 'not a paymail payment')
    if (!isHex(rawTx) || txidOf(rawTx) !== txid || !outputAt(rawTx, vout))
      throw new Failure('refused', 'the payment is not the transaction it names')
    const { Transaction } = await import('@bsv/sdk')
    await this.#wallet.internalizeAction({
      // Its ancestors are not needed: the wallet asks the chain itself.
      tx: Transaction.fromHex(rawTx).toAtomicBEEF(true),
      outputs: [
        {
          outputIndex: vout,
          protocol: 'wallet payment',
          paymentRemittance: { senderIdentityKey, derivationPrefix, derivationSuffix },
        },
      ],
      description: `Paymail${sender ? ` from ${sender}` : ''}`.slice(0, 50),
    })
  }
}

async function rawTxIn(atomicBeef: ArrayLike<number>): Promise<string> {
  const { Transaction } = await import('@bsv/sdk')
  return Transaction.fromAtomicBEEF(Array.from(atomicBeef)).toHex()
}
