// Payments from others that wait in the user's message boxes: listed, accepted or sent back.
import type { PeerPayClient } from '@bsv/message-box-client'
import { isTurnedDown } from '#chain/broadcast/turned-down.ts'
import { p2pkhOfHash } from '#chain/scripts/p2pkh.ts'
import { readAtomicBeef, type SentPayment, writeAtomicBeef } from '#chain/tx/atomic-beef.ts'
import { rawTransaction } from '#chain/tx/raw-transaction.ts'
import { outputAt } from '#chain/tx/read.ts'
import { fromHex, toHex } from '#common/bytes.ts'
import { breather, within } from '#common/clock.ts'
import { codeOf, Failure, isUnpaid, messageOf } from '#common/errors.ts'
import { hash160 } from '#common/hashes.ts'
import { hosts } from '#common/hosts.ts'
import { listIn, pick } from '#common/json.ts'
import { hearing } from '#common/paying/hearing.ts'
import { storedList } from '#common/storage/stored-list.ts'
import type { WaitingPayment } from '#common/types/facade-services.ts'
import { type ClientWallet, identityKeyOf } from '../wallet-signer.ts'
import { burdenOf, messagesIn, probeListMessages, withMailHostRetry } from './message-box.ts'
import { chainMarks } from './on-chain.ts'
import { ownMoney, type ReturnedPayment } from './own-money.ts'
import { completed, PAYMENT_BOX, PAYMENT_PROTOCOL, type PaymentToken } from './payment-token.ts'
import { begunPayment, type People, type UndeliveredPayment } from './undelivered.ts'

const PEER_PAY_WAIT_MS = 15_000
/**
 * How many satoshis a payment loses to fees when it is sent back. If less than that would be left, nothing is sent
 * back.
 */
const RETURN_FEE = 1_000

/**
 * A payment that the user wants to send back. The note is removed once the money is on its way, or if it can't be sent
 * back.
 */
interface Returning {
  txid: string
}

const returning = storedList(
  'quenrix.pay.returning.v1',
  (entry): entry is Returning => typeof pick(entry, 'txid') === 'string',
)

/**
 * Ids of messages that are dealt with but still in their box, because the box did not answer, a new phone could not find
 * the money yet, or no miner takes the payment. They are not shown, and removed as soon as possible.
 */
const here = storedList('quenrix.pay.here.v1', (entry): entry is string => typeof entry === 'string')
const isHere = ({ messageId }: WaitingPayment): boolean => here.all().includes(messageId)

/** Pays a person; `onKept` hears of a new payment before the miners do. */
type PayBack = (
  people: People,
  amount: number,
  onKept: (txid: string) => void,
  returned: ReturnedPayment,
) => Promise<unknown>

export class WaitingPayments {
  readonly #wallet: ClientWallet
  readonly #box: (host: string) => PeerPayClient
  readonly #payBack: PayBack
  readonly #isOwnMoney: (payment: WaitingPayment) => Promise<boolean>
  readonly #marked = chainMarks()
  /** By message id: the ids of all messages about the same payment. */
  readonly #aboutSame = new Map<string, string[]>()
  /** What `#lockOf` returned. With thousands of messages, a phone could not derive their keys at each look. */
  readonly #locks = new Map<string, string>()
  /** Message ids of hidden payments that nobody ever sent. They are only tried again after the next start. */
  readonly #refused = new Set<string>()

  constructor(wallet: ClientWallet, box: (host: string) => PeerPayClient, payBack: PayBack) {
    this.#wallet = wallet
    this.#box = box
    this.#payBack = payBack
    this.#isOwnMoney = ownMoney(wallet)
  }

  /** Payments to this wallet at all hosts where they can wait. */
  async all(): Promise<WaitingPayment[]> {
    const [usual, ...others] = await Promise.allSettled([
      withMailHostRetry(
        (host) => this.#list(hosts.mail, host),
        () => probeListMessages(this.#wallet, PAYMENT_BOX),
      ),
      ...hosts.peerPay.map((host) => within(PEER_PAY_WAIT_MS, this.#list(host, host), [])),
    ])
    const found = others.flatMap((answer, i) =>
      answer.status === 'fulfilled'
        ? answer.value.map((payment) => ({ ...payment, host: hosts.peerPay[i] ?? '' }))
        : [],
    )
    if (usual.status === 'fulfilled') return this.#marked([...usual.value, ...found])
    if (found.length === 0) throw usual.reason
    return this.#marked(found)
  }

  async #list(boxHost: string, host?: string): Promise<WaitingPayment[]> {
    const box = this.#box(boxHost)
    const messages = await messagesIn(box, PAYMENT_BOX, host)
    const named = messages
      .map(({ messageId, sender, body }) => ({ messageId, sender, token: body }))
      .filter(isWaitingPayment)
    // List only payments whose transaction really pays this wallet. A message costs nothing, and may lie: "You have 20
    // BSV from me, send some back."
    const real: (boolean | null)[] = []
    const seen = new Map<string, string[]>()
    const breathe = breather()
    for (const payment of named) {
      const output = await this.#outputFor(payment).catch(() => undefined)
      // The same payment may be announced a thousand times.
      const ids = seen.get(output ?? '') ?? []
      real.push(output === undefined ? null : output !== null && ids.length === 0)
      if (output) seen.set(output, ids)
      ids.push(payment.messageId)
      this.#aboutSame.set(payment.messageId, ids)
      await breathe()
    }
    // If the wallet could not check a payment, perhaps because it was locked in the meantime, keep the message.
    // Otherwise, the payment could be lost.
    const isOurs = (payment: WaitingPayment, at: number) =>
      (real[at] !== false || isHere(payment)) && !this.#refused.has(payment.messageId)
    const ours = new Set(named.filter(isOurs).map(({ messageId }) => messageId))
    const burden = burdenOf(messages.filter(({ messageId }) => !ours.has(messageId)))
    if (burden.length > 0) void box.acknowledgeMessage({ messageIds: burden, ...(host && { host }) }).catch(() => {})
    for (const payment of named.filter((one) => isHere(one) && !this.#refused.has(one.messageId)))
      void this.#take(payment)
        .then((taken) => this.#settle(payment, taken))
        .catch(async (cause) => (await isInvented(payment, cause)) && this.#refused.add(payment.messageId))
    const waiting = named.filter((payment, at) => real[at] && !isHere(payment))
    const listed: Promise<WaitingPayment>[] = []
    for (const payment of waiting) {
      listed.push(this.#isOwnMoney(payment).then((isReturned) => ({ ...payment, ...(isReturned && { isReturned }) })))
      await breathe()
    }
    return Promise.all(listed)
  }

  /** Takes the money into the wallet. */
  async accept(payment: WaitingPayment): Promise<{ payment: WaitingPayment; paymentResult: unknown }> {
    if (!(await this.#paysUs(payment)))
      throw new Failure('refused', 'That payment is not what it says it is, so it was not accepted.')
    const paymentResult = await this.#take(payment)
    // The user may have begun to decline it, before they locked the wallet.
    const { txid } = sentIn(payment)
    returning.drop((returned) => returned.txid === txid)
    await this.#settle(payment, paymentResult)
    if (pick(paymentResult, 'isNew') === false)
      throw new Failure(
        'refused',
        'You have already dealt with that payment, maybe on another device: nothing new came in.',
      )
    return { payment, paymentResult }
  }

  /**
   * Removes the message of a payment whose money is in the wallet. If a new phone could not find the money yet
   * (`isKept` is false), only hides the message. The next look into the box then accepts the payment again. That never
   * adds the money twice.
   */
  async #settle(payment: WaitingPayment, taken: unknown): Promise<void> {
    here.drop((messageId) => messageId === payment.messageId)
    if (pick(taken, 'isKept') === false) here.add(payment.messageId)
    else await this.#clearSoon(payment)
  }

  /**
   * Removes the message from its box. If that fails, hides it for now: shown again, it would look like a second
   * payment.
   */
  #clearSoon(payment: WaitingPayment): Promise<void> {
    return this.#clear(payment).catch(() => void here.add(payment.messageId))
  }

  async #take(payment: WaitingPayment): Promise<unknown> {
    const { customInstructions, outputIndex = 0 } = tokenOf(payment)
    const paymentRemittance = { ...customInstructions, senderIdentityKey: payment.sender }
    return this.#wallet.internalizeAction({
      tx: await writeAtomicBeef(sentIn(payment)),
      outputs: [{ outputIndex, protocol: 'wallet payment', paymentRemittance }],
      labels: ['peerpay'],
      description: 'PeerPay payment',
    })
  }

  /**
   * Sends the money back, less the fees. If hardly anything would be left, or if the payment does not pay this wallet,
   * only removes its message. Returns whether money went back. `onKept` is called with the txid of the payment that came,
   * and later with the txid of the payment that goes back.
   */
  async decline(payment: WaitingPayment, onKept = (_txid: string) => {}): Promise<boolean> {
    const isHeard = hearing()
    const back = payment.token.amount - RETURN_FEE
    if (back < RETURN_FEE || !(await this.#paysUs(payment))) {
      await this.#clear(payment)
      return false
    }
    const { txid } = sentIn(payment)
    const isThis = (returned: Returning) => returned.txid === txid
    const people = { sender: await identityKeyOf(this.#wallet), recipient: payment.sender, returns: txid }
    const before = begunPayment(people, back)
    const wasBegun = returning.all().some(isThis) || before !== undefined
    // Another device of the user may have taken the payment since this device read the list.
    if (!wasBegun && !(await this.#waits(payment)))
      throw new Failure(
        'refused',
        'You have already dealt with that payment, maybe on another device, so nothing was sent back.',
      )
    // The user may have unlocked the wallet again since, and accepted the payment.
    if (!isHeard()) throw new Failure('locked', 'The wallet is locked.')
    if (!wasBegun) returning.add({ txid })
    // Do this first, so that the payer is saved together with the money.
    onKept(txid)
    const taken = await this.#take(payment).catch(async (cause) => {
      // A real payment may be refused, too: by services that turn everybody away, or because the user has switched to
      // another wallet in the meantime.
      if (!(await isInvented(payment, cause)) || !isHeard()) throw cause
      // Anybody can invent a payment. Keep its message all the same: should the money be real, nothing else leads to it.
      returning.drop(isThis)
      this.#refused.add(payment.messageId)
      here.add(payment.messageId)
      throw new Failure(
        'refused',
        'The network does not take that payment, so there was nothing to send back. It is off your list.',
        { cause },
      )
    })
    const end = () => {
      returning.drop(isThis)
      return this.#clearSoon(payment)
    }
    // The payment is not new. Its sender may have put the same message into the box again.
    if (pick(taken, 'isNew') === false && !wasBegun) {
      await end()
      throw new Failure('refused', 'You already had that payment, so nothing was sent back.')
    }
    const isReal = await this.#isAccepted(txid, before)
    try {
      // A payment that was never sent must not be answered with real money.
      if (!isReal)
        throw new Failure(
          'refused',
          'The network has not accepted that payment yet, so nothing was sent back. Do not pay it back yourself before ' +
            'it has arrived.',
        )
      const onBack = (backTxid: string) => {
        returning.drop(isThis)
        onKept(backTxid)
      }
      const { customInstructions, outputIndex } = tokenOf(payment)
      await this.#payBack(people, back, onBack, { txid, customInstructions, outputIndex }).catch((cause) => {
        if (!isUnpaid(cause) || codeOf(cause) === 'locked') throw cause
        throw new Failure('refused', `It came into your wallet, but could not be sent back: ${messageOf(cause)}`, {
          cause,
        })
      })
    } catch (cause) {
      // Users who locked the wallet can't read that nothing went back, so the payment goes on waiting for them.
      if (isHeard() || !isUnpaid(cause)) await end()
      throw cause
    }
    await end()
    return true
  }

  /**
   * Whether the network has accepted the payment. Throws if nobody can say, or if nobody can say whether an earlier try
   * (`before`) has already sent the money back. The user can then decline the payment again.
   */
  async #isAccepted(txid: string, before: UndeliveredPayment | undefined): Promise<boolean> {
    try {
      if (before) await completed(before)
      const raw = await rawTransaction(txid)
      // Explorers may list a payment that no miner takes. If the money has been on its way back before, finish that.
      return raw !== null && (before !== undefined || !(await isTurnedDown(raw)))
    } catch (cause) {
      throw new Failure(
        'busy',
        'That payment could not be checked, so nothing was sent back just now. Try again in a few minutes.',
        { cause },
      )
    }
  }

  async #waits({ messageId, host = hosts.mail }: WaitingPayment): Promise<boolean> {
    return (await this.#list(host, host)).some((payment) => payment.messageId === messageId)
  }

  /** Removes all messages about the payment: otherwise, the next one would announce it as another payment. */
  async #clear({ messageId, host = hosts.mail }: WaitingPayment): Promise<void> {
    const box = this.#box(host)
    await box.acknowledgeMessage({ messageIds: this.#aboutSame.get(messageId) ?? [messageId], host })
  }

  async #paysUs(payment: WaitingPayment): Promise<boolean> {
    return (await this.#outputFor(payment)) !== null
  }

  /** The output that pays this wallet the amount that the message names, as "txid_vout"; null if there is none. */
  async #outputFor(payment: WaitingPayment): Promise<string | null> {
    const { amount, outputIndex = 0 } = tokenOf(payment)
    const sent = readable(payment)
    const output = sent && outputAt(sent.rawTx, outputIndex)
    if (!sent || output?.sats !== amount) return null
    return output.script === (await this.#lockOf(payment)) ? `${sent.txid}_${outputIndex}` : null
  }

  /** The locking script of money that is for this wallet. */
  async #lockOf(payment: WaitingPayment): Promise<string> {
    const { derivationPrefix, derivationSuffix } = tokenOf(payment).customInstructions
    const keyID = `${derivationPrefix} ${derivationSuffix}`
    const counterparty = payment.sender
    const known = this.#locks.get(`${counterparty} ${keyID}`)
    if (known) return known
    const key = { protocolID: PAYMENT_PROTOCOL, keyID, counterparty, forSelf: true }
    const { publicKey } = await this.#wallet.getPublicKey(key)
    const lock = toHex(p2pkhOfHash(hash160(fromHex(publicKey))))
    this.#locks.set(`${counterparty} ${keyID}`, lock)
    return lock
  }
}

const tokenOf = ({ token }: WaitingPayment): PaymentToken => token as unknown as PaymentToken

const sentIn = (payment: WaitingPayment): SentPayment =>
  readAtomicBeef(toHex(Uint8Array.from(tokenOf(payment).transaction)))

/** The payment; null if the message holds none. */
function readable(payment: WaitingPayment): SentPayment | null {
  try {
    return sentIn(payment)
  } catch {
    return null
  }
}

/**
 * Whether a payment could not be taken because nobody ever sent it: the miners refuse it, or it makes no sense, and the
 * chain does not know it.
 */
const isInvented = async (payment: WaitingPayment, cause: unknown): Promise<boolean> =>
  ['refused', 'invalid'].includes(codeOf(cause) ?? '') &&
  (await rawTransaction(sentIn(payment).txid).catch(() => '')) === null

/** The longest name of a key that the BSV library takes. */
const KEY_ID_MAX = 800

/** Checks the fields, because anybody can put anything into a message box. */
function isWaitingPayment(payment: unknown): payment is WaitingPayment {
  const token = pick(payment, 'token')
  const amount = pick(token, 'amount')
  const index = pick(token, 'outputIndex')
  const bytes = listIn(pick(token, 'transaction'))
  const names = ['derivationPrefix', 'derivationSuffix'].map((name) => pick(token, 'customInstructions', name))
  return (
    typeof amount === 'number' &&
    Number.isSafeInteger(amount) &&
    amount > 0 &&
    (index === undefined || Number.isSafeInteger(index)) &&
    // A list in place of a number could hold thousands of others, and take minutes to read.
    bytes.length > 0 &&
    bytes.every((byte) => typeof byte === 'number') &&
    names.every((name) => typeof name === 'string') &&
    names.join(' ').length <= KEY_ID_MAX
  )
}
