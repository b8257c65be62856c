// Paymail both ways: pays other people's addresses, and collects what came to the user's own.
import { Transaction } from '@bsv/sdk'
import { ANYONE } from '#chain/keys/brc42.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { signRecord } from '#chain/scripts/signed-record.ts'
import { rawTransaction } from '#chain/tx/raw-transaction.ts'
import { outputAt, txidOf } from '#chain/tx/read.ts'
import { splitPaymail } from '#common/addresses/paymail-address.ts'
import { isHex, toHex } from '#common/bytes.ts'
import { now, unixNow } from '#common/clock.ts'
import { Failure, isUnpaid, messageOf } from '#common/errors.ts'
import { jsonOf, pick } from '#common/json.ts'
import { mapLimited } from '#common/map-limited.ts'
import { hearing } from '#common/paying/hearing.ts'
import { isPastWish } from '#common/paying/same-wish.ts'
import type { SignedRecord } from '#common/types/facade.ts'
import { leaveToAnother, wentOut } from '../begun-before.ts'
import { type ClientWallet, identityKeyOf, signerOfWallet } from '../wallet-signer.ts'
import { paymailDestination } from './destination.ts'
import { handPaymailPayment, type MadePayment, type Told } from './hand-over.ts'
import { type Capabilities, type PaymailOptions, paymailCapabilities, paymailFetch, postPaymail } from './service.ts'
import {
  begunPaymail,
  forgetAttempts,
  forgetUntold,
  idOf,
  keepUntold,
  leftUntold,
  notePaid,
  noteTried,
  noteUnheard,
  requireRoomFor,
  type UntoldPaymail,
  whileMaking,
} from './untold.ts'

/** The public key of "anyone". Every payment to one of the user's own paymails names it as its sender. */
const ANYONE_PUB = toHex(publicKeyOf(ANYONE))

const TAKEN_AT_ONCE = 8
const REFERENCE_TOLD = 1_000

/** A payment to one of the user's own paymail addresses, which the reader keeps until it is taken. */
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

interface PaymailSent {
  txid: string
  to: string
  satoshis: number
  told: boolean
  /** Why the payee's service was not told. */
  why?: string
  /** When the payment went out, if that was before this call. Then nothing was paid now. */
  before?: number
}

interface PaymailsTaken {
  taken: WaitingPaymail[]
  failed: { payment: WaitingPaymail; why: string }[]
}

export class Paymail {
  readonly #wallet: ClientWallet
  readonly #reader: string
  readonly #options: PaymailOptions

  readonly #others: () => ClientWallet[]

  /** `others` returns the user's other wallets, which may have begun the same payment. Only their keys are used. */
  constructor(
    wallet: ClientWallet,
    reader: string,
    options: PaymailOptions = {},
    others: () => ClientWallet[] = () => [],
  ) {
    this.#wallet = wallet
    this.#reader = reader
    this.#others = others
    this.#options = options
  }

  now(): number {
    return this.#options.now?.() ?? unixNow()
  }

  capabilities(domain: string): Promise<Capabilities> {
    return paymailCapabilities(domain, this.#options)
  }

  /**
   * Pays an outside paymail. `from` is the payer's own paymail. Set `isExact` if the amount was typed in BSV: an
   * earlier payment that was typed in BSV, too, then only counts as the same one if its amount is equal. `onSigned` is
   * called before the miners get a new payment.
   */
  async send(
    to: string,
    sats: number,
    options: { note?: string; from?: string; isExact?: boolean; onSigned?: (txid: string, to: string) => void } = {},
    isHeard = hearing(),
  ): Promise<PaymailSent> {
    const { note, from, isExact, onSigned } = options
    const payer = await identityKeyOf(this.#wallet)
    const wish = `${Math.floor(sats)} ${splitPaymail(to).paymail}${isExact ? ' exact' : ''}`
    // Look at the other wallets first. This wallet may have a note of the same payment that never went out, while
    // another wallet has paid since.
    const elsewhere = await this.#sentElsewhere(wish)
    const before = elsewhere?.payment ?? begunPaymail(payer, wish)
    // Reuse the outputs that the service named for the earlier try: most services name different ones each time, and
    // the wallet only recognises a payment if it is asked for in exactly the same way.
    const destination = before?.destination ?? (await paymailDestination(to, sats, this.#options))
    const metadata = { note: (note || 'Sent with Quenrix').slice(0, 200), ...(from && { sender: from }) }
    if (!before) requireRoomFor({ payer, wish, destination, metadata, txid: '0'.repeat(64), at: now() })
    return whileMaking(idOf(destination), async () => {
      const raw = elsewhere?.rawTx ?? (before ? await sentBefore(before) : null)
      // As far as anybody knows, the earlier payment never went out. It is too old to be repeated, so make a new one.
      // That call doesn't find the earlier payment again, because `whileMaking` hides it.
      if (before && raw === null && isPastWish(before.at)) return this.send(to, sats, options, isHeard)
      const paid =
        before && raw !== null
          ? { payment: before, made: { rawTx: raw } }
          : await this.#payOut({ payer, wish: before?.wish ?? wish, destination, metadata }, onSigned)
      const told = await this.#tell(paid.payment, paid.made)
      if (!isHeard()) noteUnheard({ ...paid.payment, ...(told.told && { toldAt: now() }) })
      else if (!told.told) notePaid({ ...paid.payment, heard: true })
      const { txid, at } = paid.payment
      const sent = { txid, to: destination.paymail, satoshis: destination.satoshis, ...told }
      return paid.payment === before ? { ...sent, before: at } : sent
    })
  }

  /**
   * The same payment, if it went out from another of the user's wallets; null if it did not. Throws while that is
   * uncertain.
   */
  async #sentElsewhere(wish: string): Promise<{ payment: UntoldPaymail; rawTx: string } | null> {
    for (const other of this.#others()) {
      const payment = begunPaymail(await identityKeyOf(other), wish)
      if (!payment) continue
      const rawTx = await sentBefore(payment)
      if (rawTx !== null) return { payment, rawTx }
      leaveToAnother(payment.at)
    }
    return null
  }

  /** Makes the wallet pay. Before the miners get the payment, notes what the payee's service must be told. */
  async #payOut(
    order: Pick<UntoldPaymail, 'payer' | 'wish' | 'destination' | 'metadata'>,
    onKept = (_txid: string, _to: string) => {},
  ): Promise<{ payment: UntoldPaymail; made: MadePayment | Promise<MadePayment> }> {
    const { paymail, outputs, reference } = order.destination
    // Some services name the same outputs each time. Then, only the reference tells a new payment from one that is
    // asked for again.
    const customInstructions = reference.slice(0, REFERENCE_TOLD)
    const label = `Paymail to ${paymail}`
    let payment: UntoldPaymail | undefined
    const onSigned = (txid: string) => {
      const signed = { ...order, txid, at: now() }
      keepUntold(signed, payment)
      payment = signed
      onKept(txid, paymail)
    }
    try {
      const { txid, tx = [] } = await this.#wallet.createAction({
        description: label.slice(0, 50),
        outputs: outputs.map((output) => ({ ...output, outputDescription: label.slice(0, 100), customInstructions })),
        // Keep the order of the outputs, by which the service finds its payment.
        options: { randomizeOutputs: false },
        onSigned,
        mustBeNew: true,
      })
      if (!txid) throw new Failure('refused', 'The payment was not made.')
      const made = rawTxIn(tx).then((rawTx) => ({ atomicBeef: tx, rawTx }))
      return { payment: payment ?? { ...order, txid, at: now() }, made }
    } catch (error) {
      if (payment && isUnpaid(error)) forgetUntold(payment)
      throw error
    }
  }

  /** Tells the payee's service. Never fails, because the money is already paid: the result says what went wrong. */
  async #tell(payment: UntoldPaymail, made: MadePayment | Promise<MadePayment>): Promise<Told> {
    forgetAttempts(payment)
    try {
      const told = await handPaymailPayment(payment.destination, await made, payment.metadata, this.#options)
      if (told.told) forgetUntold(payment)
      return told
    } catch (error) {
      return { told: false, why: messageOf(error) }
    }
  }

  /** Tells the services that could not be told when they were paid. */
  async tellKept(): Promise<void> {
    const left = leftUntold(await identityKeyOf(this.#wallet))
    await Promise.allSettled(
      left.map(async (payment) => {
        const rawTx = await rawTransaction(payment.txid)
        if (rawTx === null) return noteTried(payment)
        const { told } = await this.#tell(payment, { rawTx })
        if (!told) noteTried(payment)
        else if (!payment.heard) notePaid({ ...payment, toldAt: now() })
      }),
    )
  }

  /** The paymails that belong to an identity address. */
  async mine(address: string): Promise<string[]> {
    const { ok, j } = await paymailFetch(this.#options, `${this.#reader}/api/paymail/of/${address}`)
    const paymails = pick(j, 'paymails')
    return ok && Array.isArray(paymails) ? paymails.map(String) : []
  }

  /** Adds the time and the identity's signature to a record. */
  signed<Fields extends { p: string }>(record: Fields): Promise<SignedRecord<Fields & { t: number }>> {
    return signRecord(signerOfWallet(this.#wallet), { ...record, t: this.now() })
  }

  async waiting(): Promise<WaitingPaymail[]> {
    const question = await this.signed({ p: 'morvik-paymail' })
    const { ok, status, j } = await postPaymail(this.#options, `${this.#reader}/api/paymail/waiting`, question, jsonOf)
    const error = pick(j, 'error')
    if (!ok) throw new Failure('refused', typeof error === 'string' && error ? error : `the reader said ${status}`)
    const payments = pick(j, 'payments')
    return Array.isArray(payments) ? payments : []
  }

  /**
   * Takes all waiting payments into the wallet. Payments that fail go on waiting. `onTaken` gets the others before the
   * reader forgets them.
   */
  async take(onTaken = async (_taken: readonly WaitingPaymail[]) => {}): Promise<PaymailsTaken> {
    const here: WaitingPaymail[] = []
    const failed: PaymailsTaken['failed'] = []
    /** Transactions that the wallet did not have yet; one may hold several payments. */
    const news = new Set<string>()
    const kept: string[] = []
    // Take several payments at the same time: together, they cost the wallet only one or two saves.
    await mapLimited(await this.waiting(), TAKEN_AT_ONCE, (payment) =>
      this.#take(payment).then(
        ({ satoshis, isNew, isKept }) => {
          here.push({ ...payment, satoshis })
          if (isNew) news.add(payment.txid)
          if (isKept) kept.push(`${payment.txid}_${payment.vout}`)
        },
        (error) => failed.push({ payment, why: messageOf(error) }),
      ),
    )
    if (here.length > 0) await onTaken(here)
    if (kept.length > 0) {
      const notice = await this.signed({ p: 'morvik-paymail-taken', taken: kept.join(',') })
      // If the reader does not hear this, the same payments come again, and taking them twice changes nothing.
      await postPaymail(this.#options, `${this.#reader}/api/paymail/taken`, notice).catch(() => {})
    }
    // Tell users of each payment only once, or they would believe that they were paid twice.
    return { taken: here.filter(({ txid }) => news.has(txid)), failed }
  }

  /**
   * Takes one payment into the wallet. Returns the satoshis that came: the user is told this sum, not the one that the
   * reader names.
   */
  async #take(payment: WaitingPaymail): Promise<{ satoshis: number; isNew: boolean; isKept: boolean }> {
    const { txid, vout, rawTx, senderIdentityKey, derivationPrefix, derivationSuffix, sender } = payment
    if (senderIdentityKey !== ANYONE_PUB) throw new Failure('refused', 'not a paymail payment')
    const output = isHex(rawTx) && txidOf(rawTx) === txid ? outputAt(rawTx, vout) : null
    if (!output) throw new Failure('refused', 'the payment is not the transaction it names')
    const answer = await this.#wallet.internalizeAction({
      // The payment's ancestors are not needed: the wallet asks the chain itself.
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
    return {
      satoshis: output.sats,
      isNew: pick(answer, 'isNew') !== false,
      isKept: pick(answer, 'isKept') !== false,
    }
  }
}

/**
 * The transaction of a payment that was left unfinished; null if it did not go out or, after a day, if nobody can say.
 */
const sentBefore = ({ txid, at }: UntoldPaymail): Promise<string | null> => wentOut(at, () => rawTransaction(txid))

async function rawTxIn(atomicBeef: ArrayLike<number>): Promise<string> {
  return Transaction.fromAtomicBEEF(Array.from(atomicBeef)).toHex()
}
