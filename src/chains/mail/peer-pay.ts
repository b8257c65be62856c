// Payments from person to person. The message that leads to the money waits in the payee's message box until they
// accept or decline the payment.
import type { PeerPayClient } from '@bsv/message-box-client'
import { agreeToPerson } from '#chain/payments/known-payees.ts'
import { toHex, utf8 } from '#common/bytes.ts'
import { now } from '#common/clock.ts'
import { codeOf, Failure, isUnpaid, unsureTxidOf } from '#common/errors.ts'
import { sha256 } from '#common/hashes.ts'
import { hosts } from '#common/hosts.ts'
import { hearing } from '#common/paying/hearing.ts'
import { isPastWish } from '#common/paying/same-wish.ts'
import type { Payee, WaitingPayment } from '#common/types/facade-services.ts'
import { leaveToAnother, wentOut } from '../begun-before.ts'
import { type ClientWallet, identityKeyOf } from '../wallet-signer.ts'
import { findPerson, isIdentityKey } from './find-person.ts'
import { paymentBoxes } from './message-box.ts'
import type { ReturnedPayment } from './own-money.ts'
import {
  bodyOf,
  completed,
  type Draft,
  draftIn,
  forPayee,
  newDraft,
  nonceOf,
  PAYMENT_BOX,
  paymentOf,
  shortBodyOf,
} from './payment-token.ts'
import {
  begunPayment,
  forgetUndelivered,
  keepUndelivered,
  notePaid,
  noteTried,
  noteUnheard,
  type People,
  requireRoomFor,
  sentAt,
  type UndeliveredPayment,
  undeliveredOf,
  whileMaking,
} from './undelivered.ts'
import { WaitingPayments } from './waiting-payments.ts'

/**
 * If a message with at least this many characters can't be sent, perhaps because the line is slow, the payee gets the
 * payment without the transactions that its money comes from.
 */
const LONG_MESSAGE = 1_000_000

interface Paid {
  amount: number
  /** When the payment went out, if that was before this call. Then nothing was paid now. */
  before?: number
}

export class PeerPay {
  readonly #wallet: ClientWallet
  readonly #reader: string
  readonly #box: (host: string) => PeerPayClient
  readonly #waiting: WaitingPayments

  readonly #others: () => ClientWallet[]

  /** `others` returns the user's other wallets, which may have begun the same payment. Only their keys are used. */
  constructor(wallet: ClientWallet, reader: string, others: () => ClientWallet[] = () => []) {
    this.#wallet = wallet
    this.#reader = reader
    this.#others = others
    this.#box = paymentBoxes(wallet)
    this.#waiting = new WaitingPayments(wallet, this.#box, (...order) => this.#pay(...order))
  }

  /** Finds a payee. `who` is an identity key, or anything that mail can be addressed to. */
  async resolve(who: string): Promise<Payee> {
    const key = who.trim().toLowerCase()
    if (isIdentityKey(key)) return { identityKey: key, name: null, number: null }
    const { identityKey, name, number } = await findPerson(who, { reader: this.#reader })
    return { identityKey, name, number }
  }

  /**
   * `onSigned` is called before the miners get a new payment. It may not be called if the payment had already gone out.
   * Set `isExact` if the amount was typed in BSV: an earlier payment that was typed in BSV, too, then only counts as
   * the same one if its amount is equal.
   */
  async send(
    who: string,
    sats: number,
    onSigned = (_txid: string, _to: Payee) => {},
    isExact = false,
  ): Promise<{ to: Payee; amount: number; before?: number }> {
    // The user may lock the wallet while the payee is looked up.
    const isHeard = hearing()
    const amount = Math.floor(sats)
    if (!(amount > 0)) throw new Failure('invalid', 'Choose an amount above zero.')
    const to = await this.resolve(who)
    const order = { recipient: to.identityKey, ...(isExact && { isExact }) }
    if (!isIdentityKey(who.trim())) await agreeToPerson('person', who, to.identityKey, amount)
    // Look at the other wallets first. This wallet may have a note of the same payment that never went out, while
    // another wallet has paid since.
    for (const other of this.#others()) {
      const ended = await new PeerPay(other, this.#reader).#endBegun(order, amount, isHeard)
      if (ended) return { to, ...ended }
    }
    const people = { sender: await identityKeyOf(this.#wallet), ...order }
    return { to, ...(await this.#pay(people, amount, (txid) => onSigned(txid, to), undefined, isHeard)) }
  }

  /**
   * Finishes a payment that the user began with this wallet, and now asks for with another one. Returns null if there
   * is none, or if it never went out. Throws while that is uncertain.
   */
  async #endBegun(order: Omit<People, 'sender'>, amount: number, isHeard: () => boolean): Promise<Paid | null> {
    const left = begunPayment({ sender: await identityKeyOf(this.#wallet), ...order }, amount)
    if (!left) return null
    if (left.deliveredAt) {
      if (isHeard()) forgetUndelivered(left)
    } else {
      const paid = await sentBefore(left)
      if (!paid) {
        leaveToAnother(sentAt(left))
        return null
      }
      notePaid(paid)
      await this.#tell(paid, isHeard)
    }
    return { amount: draftIn(left).amount, before: sentAt(left) }
  }

  /**
   * Pays, and tells the payee. The message to the payee is stored before the money is spent, and kept until it is
   * delivered. If the same payment was left unfinished, finishes that one; if it had already gone out, `before` says
   * when. `onKept` is called as soon as the message of a new payment is stored.
   */
  async #pay(
    people: People,
    amount: number,
    onKept: (txid: string) => void,
    returned?: ReturnedPayment,
    isHeard = hearing(),
  ): Promise<Paid> {
    const before = begunPayment(people, amount)
    // Never take `returned` from the note: a stranger's wallet file may name one of the user's pieces there.
    const draft = before ? { ...draftIn(before), returned } : await newDraft(this.#wallet, amount, returned)
    if (before?.deliveredAt) {
      if (isHeard()) forgetUndelivered(before)
      return { amount: draft.amount, before: sentAt(before) }
    }
    return whileMaking(nonceOf(draft), async () => {
      const wentBefore = before ? await sentBefore(before) : null
      if (wentBefore) notePaid(wentBefore)
      // As far as anybody knows, the earlier payment never went out. It is too old to be repeated, so make a new one.
      // That call doesn't find the earlier payment again, because `whileMaking` hides it.
      else if (before && !before.returns && isPastWish(sentAt(before)))
        return this.#pay(people, amount, onKept, undefined, isHeard)
      const payment = wentBefore ?? (await this.#payOut(people, draft, before, onKept))
      await this.#tell(payment, isHeard)
      return { amount: draft.amount, ...(wentBefore && { before: sentAt(wentBefore) }) }
    })
  }

  /**
   * Tells the payee. If the wallet was locked in the meantime, keeps a note of the payment, so that a payer who asks
   * for it again does not pay twice.
   */
  async #tell(payment: UndeliveredPayment, isHeard: () => boolean): Promise<void> {
    try {
      await this.#deliver(payment).catch(() => this.#deliver(payment))
      if (!isHeard()) noteUnheard({ ...payment, deliveredAt: now() })
    } catch (cause) {
      if (isHeard()) notePaid({ ...payment, told: true })
      throw new Failure(
        'payee-untold',
        'It is paid, but they could not be told yet. Quenrix keeps trying: do not pay again.',
        { cause, paid: payment.recipient },
      )
    }
  }

  /**
   * Makes the wallet pay. If an earlier try (`before`) may have gone out, gives the wallet exactly the same order, so
   * that it sends the same transaction again.
   */
  async #payOut(
    people: People,
    draft: Draft,
    before: UndeliveredPayment | undefined,
    onKept: (txid: string) => void,
  ): Promise<UndeliveredPayment> {
    const order = await paymentOf(this.#wallet, people.recipient, draft)
    const unsure = (txid: string) => ({ ...people, body: JSON.stringify(draft), unsure: { txid, at: now() } })
    if (!before) requireRoomFor(unsure('0'.repeat(64)))
    let open = before
    const onSigned = (txid: string) => {
      if (open?.unsure?.txid !== txid) {
        const signed = unsure(txid)
        keepUndelivered(signed, open === before ? undefined : open)
        open = signed
      }
      onKept(txid)
    }
    try {
      const { txid, tx } = await this.#wallet.createAction({ ...order, onSigned })
      if (!tx) throw new Failure('outcome-unknown', 'The wallet gave no transaction.', txid ? { txid } : {})
      const payment = { ...people, body: bodyOf(draft, await forPayee(tx)), at: now() }
      notePaid(payment)
      return payment
    } catch (cause) {
      if (open && open !== before && isUnpaid(cause)) forgetUndelivered(open)
      const txid = codeOf(cause) === 'outcome-unknown' ? unsureTxidOf(cause) : null
      if (!txid) throw cause
      onSigned(txid)
      throw new Failure(
        'outcome-unknown',
        'Your payment may have gone out. If it did, your wallet will tell them. Look at your activity before you pay again.',
        { cause },
      )
    }
  }

  async #deliver(payment: UndeliveredPayment): Promise<void> {
    const box = this.#box(hosts.mail)
    const { recipient, body } = payment
    // An earlier try may have told the payee already. With the same id, the box takes only one of the messages.
    const messageId = toHex(sha256(utf8(nonceOf(draftIn(payment)))))
    const send = (text: string) => box.sendMessage({ recipient, messageBox: PAYMENT_BOX, body: text, messageId })
    await send(body).catch(async (error: unknown) => {
      if (body.length < LONG_MESSAGE) throw error
      await send(await shortBodyOf(payment))
    })
    forgetUndelivered(payment)
  }

  /** Tells the payees of earlier payments who could not be told at the time. */
  async deliverKept(): Promise<void> {
    const kept = undeliveredOf(await identityKeyOf(this.#wallet))
    await Promise.allSettled(kept.map((payment) => this.#deliverLate(payment)))
  }

  async #deliverLate(payment: UndeliveredPayment): Promise<void> {
    const whole = await completed(payment)
    if (whole) {
      await this.#deliver(whole)
      if (!payment.told) notePaid({ ...whole, deliveredAt: now() })
    } else noteTried(payment)
  }

  /** Payments to this wallet at all hosts where they can wait. */
  waiting(): Promise<WaitingPayment[]> {
    void this.deliverKept().catch(() => {})
    return this.#waiting.all()
  }

  accept(payment: WaitingPayment): Promise<{ payment: WaitingPayment; paymentResult: unknown }> {
    return this.#waiting.accept(payment)
  }

  /** Returns whether money went back. */
  decline(payment: WaitingPayment, onKept?: (txid: string) => void): Promise<boolean> {
    return this.#waiting.decline(payment, onKept)
  }
}

/**
 * Returns a payment that was left unfinished, with the whole message to its payee; null if it did not go out. After a
 * day, also returns null if nobody can say. For a payment that returns money, throws instead, however old it is: money
 * must never be returned twice.
 */
const sentBefore = (left: UndeliveredPayment): Promise<UndeliveredPayment | null> =>
  left.returns ? completed(left) : wentOut(sentAt(left), () => completed(left))
