// Payments from person to person: the money waits in the payee's message box until they take it.
import type { PeerPayClient } from '@bsv/message-box-client'
import type { Transaction } from '@bsv/sdk'
import { agreeToPerson } from '#chain/payments/known-payees.ts'
import { p2pkhOfHash } from '#chain/scripts/p2pkh.ts'
import { rawTransaction } from '#chain/tx/raw-transaction.ts'
import { fromHex, toHex, utf8 } from '#common/bytes.ts'
import { later, now, timeSince } from '#common/clock.ts'
import { codeOf, Failure, isUnpaid, messageOf, unsureTxidOf } from '#common/errors.ts'
import { hash160, sha256 } from '#common/hashes.ts'
import { hearing } from '#common/hearing.ts'
import { hosts } from '#common/hosts.ts'
import { pick } from '#common/json.ts'
import { isSameMoney } from '#common/moved-price.ts'
import { SAME_WISH_MS } from '#common/same-wish.ts'
import { storedList } from '#common/storage/stored-list.ts'
import type { Payee, WaitingPayment } from '#common/types/facade-services.ts'
import { begunByAnother, type ClientWallet, FOREIGN_MS, identityKeyOf } from '../wallet-signer.ts'
import { findPerson, isIdentityKey } from './find-person.ts'
import { burdenOf, messagesIn, paymentBoxes, probeListMessages, withMailHostRetry } from './message-box.ts'
import {
  bodyOf,
  completed,
  type Draft,
  draftIn,
  newDraft,
  PAYMENT_PROTOCOL,
  type PaymentToken,
  paymentOf,
} from './payment-token.ts'
import {
  forgetDelivered,
  keepUndelivered,
  neverWentOut,
  requireRoomFor,
  type UndeliveredPayment,
  undeliveredOf,
} from './undelivered.ts'

const PAYMENT_BOX = 'payment_inbox'
const PEER_PAY_WAIT_MS = 15_000
/** What a payment that is sent back loses to the two fees; one that would hardly be more is not sent back. */
const RETURN_FEE = 1_000

/** A payment that its payee wants to send back, until that is under way. */
interface Returning {
  txid: string
}

const returning = storedList(
  'quenrix.pay.returning.v1',
  (entry): entry is Returning => typeof pick(entry, 'txid') === 'string',
)

/** Messages whose money is here while a new phone could not find it yet: they stay in their box until it could. */
const here = storedList('quenrix.pay.here.v1', (entry): entry is string => typeof entry === 'string')
const isHere = ({ messageId }: WaitingPayment): boolean => here.all().includes(messageId)

export class PeerPay {
  readonly #wallet: ClientWallet
  readonly #reader: string
  readonly #box: (host: string) => Promise<PeerPayClient>

  readonly #others: () => ClientWallet[]

  /** `others`: of the same user, by their keys alone. */
  constructor(wallet: ClientWallet, reader: string, others: () => ClientWallet[] = () => []) {
    this.#wallet = wallet
    this.#reader = reader
    this.#others = others
    this.#box = paymentBoxes(wallet)
  }

  /** `who`: an identity key, or anything that mail can be addressed to. */
  async resolve(who: string): Promise<Payee> {
    const key = who.trim().toLowerCase()
    if (isIdentityKey(key)) return { identityKey: key, name: null, number: null }
    const { identityKey, name, number } = await findPerson(who, { reader: this.#reader })
    return { identityKey, name, number }
  }

  /** `onSigned` hears of the payment before the miners do. */
  async send(
    who: string,
    sats: number,
    onSigned = (_txid: string, _to: Payee) => {},
  ): Promise<{ to: Payee; amount: number; before?: number }> {
    const amount = Math.floor(sats)
    if (!(amount > 0)) throw new Failure('invalid', 'Choose an amount above zero.')
    const to = await this.resolve(who)
    if (!isIdentityKey(who.trim())) await agreeToPerson('person', who, to.identityKey, amount)
    const people = { sender: await identityKeyOf(this.#wallet), recipient: to.identityKey }
    // First of all: what this wallet left may never have gone out, and been paid with another one since.
    for (const other of this.#others()) {
      const ended = await new PeerPay(other, this.#reader).#endBegun(to, amount)
      if (ended) return ended
    }
    const left = begun(people, amount, isSameMoney)
    const paid = left && !isPast(left) ? draftIn(left).amount : amount
    const before = await this.#pay(people, paid, (txid) => onSigned(txid, to))
    return { to, amount: paid, ...(before !== undefined && { before }) }
  }

  /** Ends the same payment for a user who began it with this wallet and asks for it with another one. */
  async #endBegun(to: Payee, amount: number): Promise<{ to: Payee; amount: number; before: number } | null> {
    const people = { sender: await identityKeyOf(this.#wallet), recipient: to.identityKey }
    const left = begun(people, amount, isSameMoney)
    if (!left) return null
    const paid = left.deliveredAt ? left : await wentOut(left)
    if (!paid && timeSince(left.unsure?.at ?? 0) > FOREIGN_MS) return null
    if (!paid) throw begunByAnother()
    if (left.deliveredAt) forgetDelivered(left)
    else {
      keepUndelivered(paid, left)
      await this.#tell(paid)
    }
    return { to, amount: draftIn(left).amount, before: left.deliveredAt ?? left.at ?? left.unsure?.at ?? now() }
  }

  /**
   * From before the money is spent, its message is kept until it was delivered. One that a closed app left behind is
   * finished, not paid anew: then the answer is when it went out. `onKept` is called as soon as it is kept.
   */
  async #pay(people: People, amount: number, onKept: (txid: string) => void): Promise<number | undefined> {
    const isHeard = hearing()
    // Fails here, before anything is paid, when the message box cannot be opened: the payee would hear of no payment.
    await this.#box(hosts.mail)
    const before = begun(people, amount)
    if (before?.deliveredAt) {
      forgetDelivered(before)
      return before.deliveredAt
    }
    const draft = before ? draftIn(before) : await newDraft(this.#wallet, amount)
    underWay.add(nonceOf(draft))
    let isToldLater = false
    try {
      const wentBefore = before ? await wentOut(before) : null
      if (wentBefore) keepUndelivered(wentBefore, before)
      // Being under way, it is not found a second time.
      else if (before && isPast(before)) return await this.#pay(people, amount, onKept)
      const payment = wentBefore ?? (await this.#payOut(people, draft, before, onKept))
      await this.#tell(payment, isHeard)
      isToldLater = !isHeard()
      return wentBefore ? (before?.at ?? before?.unsure?.at) : undefined
    } finally {
      // This run of the app gives its answer to whoever asks again; the next one knows it by its note.
      if (!isToldLater) underWay.delete(nonceOf(draft))
    }
  }

  /** Who locked the wallet meanwhile knows nothing of it, and may ask for it again when the app was closed since. */
  async #tell(payment: UndeliveredPayment, isHeard = () => true): Promise<void> {
    try {
      await this.#deliver(payment).catch(() => this.#deliver(payment))
      if (!isHeard()) keepUndelivered({ ...payment, deliveredAt: now() })
    } catch (cause) {
      if (isHeard()) keepUndelivered({ ...payment, told: true }, payment)
      throw new Failure(
        'outcome-unknown',
        'It is paid, but their message box could not be told. That is tried again by itself: do not pay again.',
        { cause },
      )
    }
  }

  /** Has the wallet pay. `before` may have gone out: asked for word for word again, it is sent as the same transaction. */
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
      const payment = { ...people, body: bodyOf(draft, tx), at: now() }
      keepUndelivered(payment, open)
      return payment
    } catch (cause) {
      if (open && open !== before && isUnpaid(cause)) forgetDelivered(open)
      const txid = codeOf(cause) === 'outcome-unknown' ? unsureTxidOf(cause) : null
      if (!txid) throw cause
      onSigned(txid)
      throw new Failure(
        'outcome-unknown',
        'Nobody said whether it went out. If it did, your wallet still tells them. Look at your activity before you pay again.',
        { cause },
      )
    }
  }

  async #deliver(payment: UndeliveredPayment): Promise<void> {
    const box = await this.#box(hosts.mail)
    const { recipient, body } = payment
    // A phone that was lost, or another one of the user, may have told them before, in other words: a box takes each id once.
    const messageId = toHex(sha256(utf8(nonceOf(draftIn(payment)))))
    await box.sendMessage({ recipient, messageBox: PAYMENT_BOX, body, messageId })
    forgetDelivered(payment)
  }

  /** Tells the payees of earlier payments who could not be told then. */
  async deliverKept(): Promise<void> {
    const kept = undeliveredOf(await identityKeyOf(this.#wallet)).filter(
      (payment) => !payment.deliveredAt && isLeft(payment),
    )
    await Promise.allSettled(kept.map((payment) => this.#deliverLate(payment)))
  }

  async #deliverLate(payment: UndeliveredPayment): Promise<void> {
    const whole = await completed(payment)
    if (whole) {
      await this.#deliver(whole)
      if (!payment.told) keepUndelivered({ ...whole, deliveredAt: now() }, payment)
    } else if (neverWentOut(payment)) forgetDelivered(payment)
  }

  /** Payments to this wallet at all hosts where they can wait. */
  async waiting(): Promise<WaitingPayment[]> {
    void this.deliverKept().catch(() => {})
    const [usual, ...others] = await Promise.allSettled([
      withMailHostRetry(
        (host) => this.#list(hosts.mail, host),
        () => probeListMessages(this.#wallet, PAYMENT_BOX),
      ),
      ...hosts.peerPay.map((host) => within(PEER_PAY_WAIT_MS, this.#list(host, host))),
    ])
    const found = others.flatMap((answer, i) =>
      answer.status === 'fulfilled'
        ? answer.value.map((payment) => ({ ...payment, host: hosts.peerPay[i] ?? '' }))
        : [],
    )
    if (usual.status === 'fulfilled') return [...usual.value, ...found]
    if (found.length === 0) throw usual.reason
    return found
  }

  async #list(boxHost: string, host?: string): Promise<WaitingPayment[]> {
    const box = await this.#box(boxHost)
    const messages = await messagesIn(box, PAYMENT_BOX, { ...(host && { host }) })
    const named = messages
      .map(({ messageId, sender, body }) => ({ messageId, sender, token: body }))
      .filter(isWaitingPayment)
    // A message costs nothing: "You have 20 BSV from me, send some back" must find no such payment here.
    const real = await Promise.all(named.map((payment) => this.#paysUs(payment).catch(() => null)))
    // The wallet may be locked meanwhile: what it could not say is no reason to lose a payment.
    const isOurs = (payment: WaitingPayment, at: number) => real[at] !== false || isHere(payment)
    const ours = new Set(named.filter(isOurs).map(({ messageId }) => messageId))
    const burden = burdenOf(messages.filter(({ messageId }) => !ours.has(messageId)))
    if (burden.length > 0) void box.acknowledgeMessage({ messageIds: burden, ...(host && { host }) }).catch(() => {})
    for (const payment of named.filter(isHere))
      void this.#take(payment)
        .then((taken) => this.#settle(payment, taken))
        .catch(() => {})
    return named.filter((payment, at) => real[at] && !isHere(payment))
  }

  /** Takes the money into the wallet. */
  async accept(payment: WaitingPayment): Promise<{ payment: WaitingPayment; paymentResult: unknown }> {
    if (!(await this.#paysUs(payment)))
      throw new Failure('refused', 'That payment does not hold what it says, so it was not taken.')
    const paymentResult = await this.#take(payment)
    await this.#settle(payment, paymentResult)
    if (pick(paymentResult, 'isNew') === false)
      throw new Failure('refused', 'You settled that payment before, maybe on another device: nothing new came in.')
    return { payment, paymentResult }
  }

  /** The money is here. A message that stays in the box can be taken again, and brings nothing. */
  async #settle(payment: WaitingPayment, taken: unknown): Promise<void> {
    here.drop((messageId) => messageId === payment.messageId)
    if (pick(taken, 'isKept') === false) here.add(payment.messageId)
    else await this.#clear(payment).catch(() => {})
  }

  #take(payment: WaitingPayment): Promise<unknown> {
    const { customInstructions, transaction, outputIndex = 0 } = tokenOf(payment)
    const paymentRemittance = { ...customInstructions, senderIdentityKey: payment.sender }
    return this.#wallet.internalizeAction({
      tx: transaction,
      outputs: [{ outputIndex, protocol: 'wallet payment', paymentRemittance }],
      labels: ['peerpay'],
      description: 'PeerPay payment',
    })
  }

  /**
   * Sends the money back, less the fees; what would hardly pay them is only taken off the list. `onKept` hears of the payment
   * that came and of the one that goes back.
   */
  async decline(payment: WaitingPayment, onKept = (_txid: string) => {}): Promise<void> {
    const back = payment.token.amount - RETURN_FEE
    if (back < RETURN_FEE || !(await this.#paysUs(payment))) {
      await this.#clear(payment)
      return
    }
    const txid = await txidIn(payment)
    const isThis = (returned: Returning) => returned.txid === txid
    const people = { sender: await identityKeyOf(this.#wallet), recipient: payment.sender, returns: txid }
    const before = begun(people, back)
    const wasBegun = returning.all().some(isThis) || before !== undefined
    // Another device of the user may have taken it since this one read the list.
    if (!wasBegun && !(await this.#waits(payment)))
      throw new Failure(
        'refused',
        'That payment waits no longer: you settled it before, maybe on another device, so nothing was sent back.',
      )
    if (!wasBegun) returning.add({ txid })
    const taken = await this.#take(payment)
    onKept(txid)
    const isReal = await this.#isOnChain(txid, before)
    try {
      // Its sender may put the same message into the box again and again.
      if (pick(taken, 'isNew') === false && !wasBegun)
        throw new Failure('refused', 'You have had that payment before, so nothing was sent back.')
      // A payment that was never sent must not be answered with real money.
      if (!isReal)
        throw new Failure(
          'refused',
          'The chain does not know that payment yet, so nothing was sent back. If it arrives, it is in your wallet.',
        )
      const onBack = (backTxid: string) => {
        returning.drop(isThis)
        onKept(backTxid)
      }
      await this.#pay(people, back, onBack).catch((cause) => {
        if (codeOf(cause) === 'outcome-unknown') throw cause
        throw new Failure('refused', `It is in your wallet, but could not be sent back: ${messageOf(cause)}`, { cause })
      })
    } finally {
      returning.drop(isThis)
      await this.#clear(payment).catch(() => {})
    }
  }

  /** Fails while nobody can say so of it, or of what was sent back `before`: its message stays, and is declined again. */
  async #isOnChain(txid: string, before: UndeliveredPayment | undefined): Promise<boolean> {
    try {
      if (before) await completed(before)
      return (await rawTransaction(txid)) !== null
    } catch (cause) {
      throw new Failure(
        'busy',
        'Nobody can say just now whether that payment is real, so nothing was sent back yet. Decline it again in a few minutes.',
        { cause },
      )
    }
  }

  async #waits({ messageId, host = hosts.mail }: WaitingPayment): Promise<boolean> {
    return (await this.#list(host, host)).some((payment) => payment.messageId === messageId)
  }

  async #clear({ messageId, host = hosts.mail }: WaitingPayment): Promise<void> {
    const box = await this.#box(host)
    await box.acknowledgeMessage({ messageIds: [messageId], host })
  }

  /** Whether the transaction pays this wallet the amount that the message names. */
  async #paysUs(payment: WaitingPayment): Promise<boolean> {
    const { customInstructions, amount, outputIndex = 0 } = tokenOf(payment)
    const output = await transactionIn(payment).then(
      ({ outputs }) => outputs[outputIndex],
      () => undefined,
    )
    if (output?.satoshis !== amount) return false
    const { publicKey } = await this.#wallet.getPublicKey({
      protocolID: PAYMENT_PROTOCOL,
      keyID: `${customInstructions.derivationPrefix} ${customInstructions.derivationSuffix}`,
      counterparty: payment.sender,
      forSelf: true,
    })
    return output.lockingScript.toHex() === toHex(p2pkhOfHash(hash160(fromHex(publicKey))))
  }
}

/** Payments that are being made, by their nonce: nobody else is to finish them. */
const underWay = new Set<string>()
const nonceOf = ({ customInstructions }: Draft): string => customInstructions.derivationPrefix
const isLeft = (kept: UndeliveredPayment): boolean => !underWay.has(nonceOf(draftIn(kept)))

type People = Pick<UndeliveredPayment, 'sender' | 'recipient' | 'returns'>

/** Whoever asks for the same so long after a payment of which nobody can say whether it went out means another one. */
const isPast = ({ returns, unsure }: UndeliveredPayment): boolean =>
  !returns && unsure !== undefined && timeSince(unsure.at) > SAME_WISH_MS

/** As its payee is told of it; null when it did not go out, or when a day later still nobody can say. */
const wentOut = (payment: UndeliveredPayment): Promise<UndeliveredPayment | null> =>
  completed(payment).catch((error: unknown) => {
    if (isPast(payment)) return null
    throw error
  })

/** The same payment, when it was left in the middle and its payer never heard what came of it. */
const begun = (
  { sender, recipient, returns }: People,
  amount: number,
  isSame: (kept: number, amount: number) => boolean = Object.is,
): UndeliveredPayment | undefined =>
  undeliveredOf(sender).find(
    (kept) =>
      !kept.told &&
      kept.recipient === recipient &&
      kept.returns === returns &&
      isSame(draftIn(kept).amount, amount) &&
      isLeft(kept),
  )

const tokenOf = ({ token }: WaitingPayment): PaymentToken => token as unknown as PaymentToken

async function transactionIn(payment: WaitingPayment): Promise<Transaction> {
  const { Transaction } = await import('@bsv/sdk')
  return Transaction.fromAtomicBEEF(tokenOf(payment).transaction)
}

const txidIn = async (payment: WaitingPayment): Promise<string> => (await transactionIn(payment)).id('hex')

/** Anybody can put anything into a box. */
function isWaitingPayment(payment: unknown): payment is WaitingPayment {
  const token = pick(payment, 'token')
  const amount = pick(token, 'amount')
  return (
    typeof amount === 'number' &&
    Number.isSafeInteger(amount) &&
    amount > 0 &&
    Array.isArray(pick(token, 'transaction')) &&
    typeof pick(token, 'customInstructions', 'derivationPrefix') === 'string' &&
    typeof pick(token, 'customInstructions', 'derivationSuffix') === 'string'
  )
}

function within<T>(ms: number, answer: Promise<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    const cancel = later(ms, () => reject(new Failure('busy', 'no answer in time')))
    answer.then(resolve, reject).finally(cancel)
  })
}
