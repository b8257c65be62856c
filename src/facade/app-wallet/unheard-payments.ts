// Payments that went out, or may have, without their page hearing of it: the app was closed, no service answered, or
// the page was loaded again. If the site asks for the same again within a day, it gets that payment, not a second one.
// While the outcome is unknown, the engine's journal has the transaction itself, unless it is very large.
import { Transaction } from '@bsv/sdk'
import { rawTransaction } from '#chain/tx/raw-transaction.ts'
import { toHex, utf8 } from '#common/bytes.ts'
import { now, within } from '#common/clock.ts'
import { codeOf, contestIn, Failure, isUnpaid, messageOf } from '#common/errors.ts'
import { announce } from '#common/events.ts'
import { sha256 } from '#common/hashes.ts'
import { whilePaying } from '#common/paying/paying-now.ts'
import { isPastWish } from '#common/paying/same-wish.ts'
import { number, type Read, readAs, record, text } from '#common/shape.ts'
import { writeNote } from '#common/storage/storage.ts'
import { storedList } from '#common/storage/stored-list.ts'
import { spend } from '#engine/holdings/spend.ts'
import type { MasterWallet } from '#engine/master-wallet.ts'
import { MAY_BE_OUT } from '#engine/payments/following/broadcast.ts'
import { isOverruled } from '#engine/payments/spent.ts'
import { pageIsGone } from './permissions/while-there.ts'

const BOOK_MS = 8_000

const Note = record({ wish: text, txid: text, at: number })
type Note = Read<typeof Note>
/**
 * Each note is written before the miners hear of its payment, and removed once the page has the answer. After a day, a
 * note that is left no longer counts.
 */
const notes = storedList('quenrix.pages.unsure.v1', (value): value is Note => readAs(Note, value) !== null, writeNote)

interface Sending {
  /** Whether a page still waits for its answer. */
  isThere: () => boolean
  ended: Promise<void>
  /** Hex. Set once the payment is out. */
  rawTx?: string
}

/**
 * By txid: payments that are being sent, or that a page is being told of. A payment that went out stays here until its
 * page has the answer.
 */
const sendings = new Map<string, Sending>()

/**
 * By txid: calls that are finding out what became of a payment. Another call has to wait for them, or it
 * could make the very same payment again.
 */
const looks = new Map<string, Promise<unknown>>()

function forget(txid: string): void {
  notes.drop((note) => note.txid === txid)
  sendings.delete(txid)
}

/** Whether the note is so old that asking for the same now means a second payment. */
const isOver = ({ at }: Note): boolean => isPastWish(at)
const isNoted = (txid: string): boolean => notes.all().some((note) => note.txid === txid)

/** Shown to users who have left the page, because the page can't tell them any more. */
const PAID_UNSEEN = {
  tone: 'good',
  text: 'The site you left was paid. If it asks for the same again, it gets this payment.',
} as const

export interface PaidBefore {
  txid: string
  /** Hex. */
  rawTx: string
}

interface Order {
  wish: string
  txid: string
  isThere: () => boolean
  /**
   * Set for the app's own payments. Those that the user makes are already shown as under way, so `#send` only does that
   * for payments of pages.
   */
  isOwn?: boolean
}

interface SendingAgain {
  beforeSending?: (txid: string) => Promise<void>
  /** Called with a payment that did not go out, and will not be sent again. */
  onNever?: (tx: Transaction) => void
}

export class UnheardPayments {
  readonly #wallet: MasterWallet
  /** The identity that these payments belong to, even if the user switches to another wallet. */
  readonly #identity: string | undefined

  constructor(wallet: MasterWallet) {
    this.#wallet = wallet
    this.#identity = wallet.identitySource()?.id
  }

  /**
   * Returns a short name for a page's request: a hash, because the request may contain a large file. Each identity has
   * names of its own, because each one pays for itself.
   */
  nameOf(asked: unknown): string {
    return toHex(sha256(utf8(JSON.stringify([this.#identity, asked]))))
  }

  /**
   * Finds a payment that went out for the same request (`wish`) without its page hearing of it. The user has already
   * allowed that payment, so nobody has to be asked. Returns null if there is none, or if it may have to be sent again;
   * throws if nobody can say.
   */
  paidBefore(wish: string, isThere: () => boolean): Promise<PaidBefore | null> {
    if (notes.all().some(isOver)) notes.drop(isOver)
    return this.#firstUnheard(wish, isThere, (note) => this.#onChain(note))
  }

  /**
   * Whether this payment may be out without its page having heard of it. If so, it can safely be sent again: it is only
   * paid once.
   */
  isOpen(tx: Transaction): boolean {
    const txid = tx.id('hex')
    return this.#wallet.journal.has(txid) && isNoted(txid) && !isOverruled(this.#wallet, tx)
  }

  /**
   * Looks for a payment for the same request that may be out, and sends it again; it is still only paid once. For a
   * page's request, call this only after the user has allowed the request again. Returns null if there is no such
   * payment, or if it did not go out.
   */
  sendAgain(order: Omit<Order, 'txid'>, { beforeSending, onNever }: SendingAgain = {}): Promise<PaidBefore | null> {
    const { wish, isThere } = order
    return this.#firstUnheard(wish, isThere, async ({ txid }) => {
      const before = this.#wallet.journal.get(txid)
      if (!before) return null
      const sent = await this.#send({ ...order, txid }, async () => {
        await beforeSending?.(txid)
        const isOut = !isOverruled(this.#wallet, before.tx) && (await this.#wallet.sendOpen(txid))
        return isOut ? { rawTx: before.tx.toHex() } : null
      })
      if (!sent) onNever?.(before.tx)
      return sent?.rawTx ?? null
    })
  }

  /**
   * Returns the request's first payment for which `find` returns a transaction. Leaves out payments that another call
   * still waits for.
   */
  async #firstUnheard(
    wish: string,
    isThere: () => boolean,
    find: (note: Note) => Promise<string | null>,
  ): Promise<PaidBefore | null> {
    for (const note of notes.all().filter((one) => one.wish === wish)) {
      const { txid } = note
      while (looks.has(txid)) await looks.get(txid)
      // Another call still waits for this payment, so the new call wants a second payment.
      if (sendings.get(txid)?.isThere()) continue
      const look = this.#lookFor(note, isThere, find)
      looks.set(
        txid,
        look.catch(() => null),
      )
      const rawTx = await look.finally(() => looks.delete(txid))
      if (rawTx !== null) return { txid, rawTx }
    }
    return null
  }

  async #lookFor(
    note: Note,
    isThere: () => boolean,
    find: (note: Note) => Promise<string | null>,
  ): Promise<string | null> {
    const { txid } = note
    await sendings.get(txid)?.ended
    const before = sendings.get(txid)
    if (before?.isThere() || !isNoted(txid)) return null
    const answering = { ...before, isThere, ended: Promise.resolve() }
    sendings.set(txid, answering)
    let rawTx: string | null = null
    try {
      rawTx = before?.rawTx ?? (await find(note))
    } finally {
      // Only this call's entry is removed. The payment's note stays, because the services may only know of the payment
      // a little later.
      if (rawTx === null && sendings.get(txid) === answering) sendings.delete(txid)
    }
    return rawTx
  }

  /**
   * Returns the payment's transaction if the chain has it; null if it never went out, or if it may have to be sent
   * again. Throws if nobody can say.
   */
  async #onChain({ txid }: Note): Promise<string | null> {
    const { journal, ourPays } = this.#wallet
    const isOpen = journal.has(txid)
    const rawTx = await rawTransaction(txid).catch((error: unknown) => {
      if (isOpen) return null
      throw error
    })
    if (rawTx !== null) await within(BOOK_MS, this.#book(txid, rawTx), null).catch(() => {})
    if (rawTx !== null || isOpen) return rawTx
    if (!ourPays.has(txid)) return null
    throw new Failure(
      'outcome-unknown',
      'The same payment may have gone out a moment ago. Nothing was paid now: ask again in a minute.',
      { txid },
    )
  }

  /**
   * Updates the wallet for a payment that is out. Otherwise, the next payment for the same request could spend the same
   * coins, and would be the very same transaction.
   */
  async #book(txid: string, rawTx: string): Promise<void> {
    const wallet = this.#wallet
    if (wallet.journal.has(txid)) await wallet.sendOpen(txid)
    if (wallet.ourPays.has(txid)) return
    // This payment is not in the journal: it was very large, or its note is lost.
    const tx = Transaction.fromHex(rawTx)
    wallet.noteSpent(tx)
    spend(wallet, tx)
    await wallet.refresh()
  }

  /** Tells a page that the same payment has already gone out. If the page asks once more, it gets a second payment. */
  refusePaid({ txid }: PaidBefore): never {
    forget(txid)
    throw new Failure(
      'refused',
      `The same payment went out after all (transaction ${txid.slice(0, 12)}…), so nothing was paid now. Ask again to pay a second time.`,
      { txid },
    )
  }

  /**
   * Throws if this payment is already out. While the user was being asked, another call may have made the very same one
   * from the same coins.
   */
  requireNew(txid: string): void {
    if (!this.#wallet.ourPays.has(txid)) return
    throw new Failure('busy', 'The same payment was sent just now, and nothing more. Ask again to pay a second time.')
  }

  /** Notes a payment, then sends it and gives its page the answer. */
  async sendAndAnswer<Sent extends { rawTx: string }, Answer>(
    order: Order,
    send: () => Promise<Sent>,
    answer: (sent: Sent) => Promise<Answer>,
  ): Promise<Answer> {
    const { wish, txid, isThere } = order
    if (!isThere()) throw pageIsGone()
    const note = { wish, txid, at: now() }
    // Replace the note of a payment that is sent again. On a full device, `mustAdd` would throw, although this payment
    // may already be out.
    if (isNoted(txid)) notes.replace((one) => one.txid === txid, note)
    else notes.mustAdd(note, 'your payment')
    const sent = await this.#send(order, send)
    return this.answer(order, () => answer(sent))
  }

  /** Sends a payment. If its page is gone when that ends, tells the user that the site was paid, or what went wrong. */
  async #send<Sent extends { rawTx: string } | null>(
    { txid, isThere, isOwn }: Order,
    send: () => Promise<Sent>,
  ): Promise<Sent> {
    if (!isThere()) throw pageIsGone()
    const sent = isOwn ? send() : whilePaying(send)
    const sending: Sending = {
      isThere,
      ended: sent.then(
        (result) => {
          if (!result) return void sendings.delete(txid)
          sending.rawTx = result.rawTx
          if (!isThere()) announce('quenrix:told', PAID_UNSEEN)
        },
        (error) => {
          if (!isThere()) announce('quenrix:told', { tone: 'bad', text: messageOf(error) })
          sendings.delete(txid)
          if (isUnpaid(error) && !this.#wallet.journal.has(txid)) forget(txid)
        },
      ),
    }
    sendings.set(txid, sending)
    try {
      return await sent
    } catch (error) {
      if (codeOf(error) !== 'outcome-unknown') throw error
      throw new Failure(
        'outcome-unknown',
        contestIn(error) ?? `${MAY_BE_OUT} You can safely ask for it again as it is: you only pay once.`,
        { cause: error },
      )
    }
  }

  /**
   * Gives a page the answer about a payment that is out. If that fails, or if the page is gone by then, the note stays,
   * because the site may ask again.
   */
  async answer<Answer>(
    { txid, isThere }: Pick<Order, 'txid' | 'isThere'>,
    give: () => Promise<Answer>,
  ): Promise<Answer> {
    try {
      const answer = await give()
      if (isThere()) forget(txid)
      return answer
    } catch (error) {
      const sending = sendings.get(txid)
      if (sending) sending.isThere = () => false
      throw error
    }
  }
}
