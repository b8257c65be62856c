// Payments whose page has not heard that they are paid: the app may end in the middle of one, nobody may say whether it went
// out, or the page is loaded again. A site that asks for the same once more is given that payment, not a second one.
import { Transaction } from '@bsv/sdk'
import { outpointOf } from '#chain/payments/spendable.ts'
import { rawTransaction } from '#chain/tx/raw-transaction.ts'
import { toHex, utf8 } from '#common/bytes.ts'
import { now, within } from '#common/clock.ts'
import { codeOf, contestIn, Failure, isUnpaid, messageOf } from '#common/errors.ts'
import { announce } from '#common/events.ts'
import { sha256 } from '#common/hashes.ts'
import { whilePaying } from '#common/paying-now.ts'
import { SAME_WISH_MS, UNSAID_MS } from '#common/same-wish.ts'
import { listOf, maybe, number, type Read, readAs, record, text } from '#common/shape.ts'
import { storedList } from '#common/storage/stored-list.ts'
import { spend } from '#engine/holdings/spend.ts'
import type { MasterWallet } from '#engine/master-wallet.ts'
import { isRuledOut } from '#engine/payments/following/after-all.ts'
import { pageIsGone } from './permissions/while-there.ts'

const READ_MS = 8_000

const Note = record({ wish: text, txid: text, at: number, coins: maybe(listOf(text)) })
type Note = Read<typeof Note>
/** Written before the miners hear of a payment, and struck when its page has the answer or nothing was paid. */
const notes = storedList('quenrix.pages.unsure.v1', (value): value is Note => readAs(Note, value) !== null)

interface Sending {
  /** Whether a page still waits for its answer. */
  isThere: () => boolean
  ended: Promise<void>
  /** When it went out. */
  rawTx?: string
}

/** What this run of the app sends or answers, by txid; what a page never heard of stays here with its note. */
const sendings = new Map<string, Sending>()

/** Its coins are kept for it no longer. Its note still tells whether it went out. */
const isOld = ({ at }: { at: number }): boolean => now() - at > UNSAID_MS

function strike(txid: string): void {
  notes.drop((note) => note.txid === txid)
  sendings.delete(txid)
}

const isNotedLong = ({ at }: Note): boolean => now() - at > SAME_WISH_MS
const isNoted = (txid: string): boolean => notes.all().some((note) => note.txid === txid)

interface Prepared {
  /** Under which the wallet keeps it. */
  reference: string
}

interface Kept<Payment> {
  wish: string
  txid: string
  payment: Payment
  at: number
  /** It was asked for again and may be sent any moment. */
  isTaken: boolean
}

/** For a user who closed the page, which would have said so. */
const PAID_UNSEEN = {
  tone: 'good',
  text: 'The site that you left was paid. If it asks for the same again, that is this payment.',
} as const

export interface PaidBefore {
  txid: string
  /** Hex. */
  rawTx: string
}

interface Order<Payment> {
  wish: string
  txid: string
  /** Under which the wallet keeps it. */
  reference: string
  isThere: () => boolean
  /** Missing when its page has a reference of its own, by which it can send it again. */
  payment?: Payment
  /** The app's own: what its user asked for is told where they did, and the rest is not theirs to wait for. */
  isOwn?: boolean
}

export class UnsurePayments<Payment extends Prepared> {
  readonly #wallet: MasterWallet
  /** The wallet in front may be another one by the time that a payment fails. */
  readonly #identity: string | undefined
  /** Those of which nobody knows whether they went out: they can be handed over again. */
  #kept: Kept<Payment>[] = []
  /** Payments that their page is yet to sign, by reference. */
  readonly #waiting: Map<string, unknown>

  constructor(wallet: MasterWallet, waiting = new Map<string, unknown>()) {
    this.#wallet = wallet
    this.#waiting = waiting
    this.#identity = wallet.identitySource()?.id
  }

  /** Names what a page asks for, which may hold a large file. Each identity pays for itself. */
  nameOf(asked: unknown): string {
    return toHex(sha256(utf8(JSON.stringify([this.#identity, asked]))))
  }

  /** What went out for the same wish without its page hearing of it. Fails when nobody can say whether it did. */
  async paidBefore(wish: string, isThere: () => boolean): Promise<PaidBefore | null> {
    for (const one of this.#kept.filter(isOld)) if (!one.isTaken) this.#discard(one.payment)
    const unsaved = await this.#bookSent()
    for (const note of notes.all().filter(isNotedLong)) if (!unsaved.has(note.txid)) strike(note.txid)
    for (const note of notes.all().filter((one) => one.wish === wish && !isNotedLong(one))) {
      const { txid } = note
      // Asked for twice at once, it is two payments.
      if (sendings.get(txid)?.isThere()) continue
      await sendings.get(txid)?.ended
      const before = sendings.get(txid)
      if (before?.isThere() || !isNoted(txid) || this.#kept.some((one) => one.txid === txid)) continue
      sendings.set(txid, { ...before, isThere, ended: Promise.resolve() })
      const look = before?.rawTx === undefined ? rawTransaction(txid) : Promise.resolve(before.rawTx)
      const rawTx = await look.catch((error: unknown) => {
        sendings.delete(txid)
        throw error
      })
      if (rawTx !== null) return { txid, rawTx }
      if (this.#mayBeOut(note) && !(await isRuledOut(this.#wallet, txid, note.coins ?? [], 'now'))) {
        sendings.delete(txid)
        throw new Failure(
          'outcome-unknown',
          'Nobody can say just now whether the same payment went out a moment ago. Nothing was paid now: ask again in a minute.',
          { txid },
        )
      }
      // Its note stays: services lag behind the miners, and may know of it when it is asked for once more.
      sendings.delete(txid)
      this.#freeCoinsOf(note)
    }
    return null
  }

  /**
   * Books what went out as the app ended. The wallet still lists its coins, and a second payment of the same to the same made of
   * them would be that very transaction: told as paid, and never made. Answers whose notes must stay: a lock or the end of the app may
   * come before the wallet file says so, or nobody could tell.
   */
  async #bookSent(): Promise<Set<string>> {
    const held = new Set(this.#wallet.utxos.map(outpointOf))
    const left = notes
      .all()
      .filter(({ txid, coins = [] }) => !sendings.has(txid) && coins.some((coin) => held.has(coin)))
    const found = await Promise.all(left.map(({ txid }) => rawTransaction(txid).catch(() => undefined)))
    const sent = found.flatMap((rawTx) => (rawTx ? Transaction.fromHex(rawTx) : []))
    for (const tx of sent) {
      this.#wallet.noteSpent(tx)
      spend(this.#wallet, tx)
    }
    // The next payment may need their change.
    if (sent.length > 0) await within(READ_MS, this.#wallet.refresh(), null).catch(() => null)
    return new Set(left.flatMap(({ txid }, at) => (found[at] === null ? [] : txid)))
  }

  /**
   * Services may miss a payment that the miners have. Its coins tell: they are spent, and by no other payment of this wallet. While
   * they are still there, the payment made anew takes the same ones, and only one of both can go out.
   */
  #mayBeOut({ txid, coins = [] }: Note): boolean {
    const { ourPays, utxos } = this.#wallet
    if (ourPays.has(txid)) return true
    const known = new Set([...utxos.map(outpointOf), ...this.#wallet.spentLatelyOutpoints()])
    return coins.some((coin) => !known.has(coin))
  }

  /** What waits to be signed keeps its coins: the payment made anew would take others, and both could go out. */
  #freeCoinsOf({ coins = [] }: Note): void {
    for (const reference of this.#waiting.keys()) {
      const chosen = this.#wallet.prepared.get(reference)?.chosen ?? []
      if (!chosen.some((coin) => coins.includes(outpointOf(coin)))) continue
      this.#waiting.delete(reference)
      this.#wallet.discardPrepared(reference)
    }
  }

  /** For a page that cannot be given the payment of before. Asked for once more, it is a second one. */
  refusePaid({ txid }: PaidBefore): never {
    strike(txid)
    throw new Failure(
      'refused',
      `The same payment went out a moment ago after all (transaction ${txid.slice(0, 12)}…), so nothing was paid now. Ask again to pay a second time.`,
      { txid },
    )
  }

  /** The payment that was made for the same wish a moment ago, to be handed over again. */
  take(wish: string): Payment | undefined {
    const before = this.#kept.find((one) => one.wish === wish && !one.isTaken)
    if (before) before.isTaken = true
    return before?.payment
  }

  /** It was taken and not sent after all: the next time it is asked for, it is still the same. */
  putBack({ reference }: Payment): void {
    for (const one of this.#kept) if (one.payment.reference === reference) one.isTaken = false
  }

  /** Sends a payment, which stays noted until its page has the answer. */
  async handOver<Sent extends { rawTx: string }, Answer>(
    order: Order<Payment>,
    send: () => Promise<Sent>,
    answer: (sent: Sent) => Promise<Answer>,
  ): Promise<Answer> {
    const { wish, txid, isThere, payment } = order
    if (!isThere()) throw payment ? this.#failed(pageIsGone(), wish, payment) : pageIsGone()
    const pay = () => this.#send(order, send)
    const sent = order.isOwn ? pay() : whilePaying(pay)
    const sending: Sending = {
      isThere,
      ended: sent.then(
        ({ rawTx }) => {
          sending.rawTx = rawTx
          if (!isThere()) announce('quenrix:told', PAID_UNSEEN)
        },
        (error) => {
          if (!isThere()) announce('quenrix:told', { tone: 'bad', text: messageOf(error) })
          sendings.delete(txid)
          if (isUnpaid(error)) strike(txid)
        },
      ),
    }
    sendings.set(txid, sending)
    const result = await sent
    return this.answer({ txid, isThere }, () => answer(result))
  }

  async #send<Sent>({ wish, txid, reference, payment }: Order<Payment>, send: () => Promise<Sent>): Promise<Sent> {
    const chosen = this.#wallet.prepared.get(reference)?.chosen
    const note = { wish, txid, at: now(), ...(chosen && { coins: chosen.map(outpointOf) }) }
    try {
      // One that is sent again may be out: its note must not go, however full the device is.
      if (isNoted(txid)) notes.replace((one) => one.txid === txid, note)
      else notes.mustAdd(note, 'your payment')
      const sent = await send()
      this.#kept = this.#kept.filter((one) => one.txid !== txid)
      return sent
    } catch (error) {
      throw payment ? this.#failed(error, wish, payment) : error
    }
  }

  /** Answers a page for a payment that is out. One that was loaded again meanwhile will ask once more. */
  async answer<Answer>(
    { txid, isThere }: Pick<Order<Payment>, 'txid' | 'isThere'>,
    give: () => Promise<Answer>,
  ): Promise<Answer> {
    try {
      const answer = await give()
      if (isThere()) strike(txid)
      return answer
    } catch (error) {
      const sending = sendings.get(txid)
      if (sending) sending.isThere = () => false
      throw error
    }
  }

  /** What to tell of a payment that could not be sent. One that was refused gives its coins back. */
  #failed(error: unknown, wish: string, payment: Payment): unknown {
    const { reference } = payment
    const entry = this.#wallet.prepared.get(reference)
    if (!entry || (codeOf(error) !== 'outcome-unknown' && !entry.mayBeOut)) {
      this.#discard(payment)
      return error
    }
    this.#kept = this.#kept.filter((one) => one.payment.reference !== reference)
    this.#kept.push({ wish, txid: entry.tx.id('hex'), payment, at: now(), isTaken: false })
    return new Failure(
      'outcome-unknown',
      contestIn(error) ??
        `${messageOf(error)}\nIt may have gone out all the same. Ask for it again as it is: it will not be paid twice.`,
      { cause: error },
    )
  }

  #discard({ reference }: Payment): void {
    this.#kept = this.#kept.filter(({ payment }) => payment.reference !== reference)
    this.#wallet.discardPrepared(reference)
  }
}
