import type { Transaction, TransactionInput } from '@bsv/sdk'
import { WhatsOnChain } from '#chain/explorer/client.ts'
import { addressOf } from '#chain/keys/address.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { looksLikeAddress } from '#common/addresses/looks-like-address.ts'
import { toBase64 } from '#common/bytes.ts'
import { now, pause } from '#common/clock.ts'
import { codeOf, Failure, messageOf } from '#common/errors.ts'
import { pick } from '#common/json.ts'
import { hearing } from '#common/paying/hearing.ts'
import type { Request } from '#common/request.ts'
import type { MneeReceipt } from '#common/types/facade-services.ts'
import { mneeToAtomic } from '../catalogue/mnee-amounts.ts'
import { noteArrived, noteOnItsWay, payUnlessCutShort, takeOver } from '../send/cut-short.ts'
import { SAYS_SPENT } from '../send/refusals.ts'
import { isReplaced, noteAtEnd, noteTaken, release, reserve } from '../send/taken.ts'
import { type Before, findOrHandOver, UnsurePayments } from '../send/unsure.ts'
import { heldName, readTransfer, type Transfer, writeTransfer } from './kept-transfer.ts'
import { type MneeCoin, MneeService } from './service.ts'
import { buildTransfer, type MneePayee, transactionOf } from './transfer.ts'

const PAYEES_MAX = 20
const TICKET_MS = 2_000
const TICKET_LIMIT_MS = 40_000
const SETTLE_LOOKS = 3

interface MneeOptions {
  fetcher?: Request
  /** Waits between two attempts to find out what became of a transfer. */
  sleep?: (ms: number) => Promise<void>
  /** How long to keep looking at a ticket, by which MNEE's service says what became of a transfer. */
  waitMs?: number
}

interface MneeTicket {
  status: string
  txid: string | null
  /** The raw transaction. */
  hex: string | null
}

type Sent = MneeReceipt & { rawtx?: string }

type NoteTrace = (trace: string) => Promise<void>

const SENDING: MneeTicket = { status: 'BROADCASTING', txid: null, hex: null }

const FAILED = /FAILED|REJECTED/i

const WHERE_TO_LOOK = 'your MNEE balance'

const NOT_AN_ADDRESS = 'Send MNEE to a Bitcoin SV address (it starts with a 1).'

/** Sends MNEE, and finds out what became of it. */
export class Mnee {
  readonly #service: MneeService
  readonly #explorer = new WhatsOnChain()
  readonly #sleep: (ms: number) => Promise<void>
  readonly #waitMs: number
  readonly #unsure = new UnsurePayments<Sent>()
  readonly #slow = new UnsurePayments<Sent>()

  constructor(reader: string, { fetcher, sleep = pause, waitMs = TICKET_LIMIT_MS }: MneeOptions = {}) {
    this.#service = new MneeService(reader, fetcher)
    this.#sleep = sleep
    this.#waitMs = waitMs
  }

  /**
   * Sends from the address of the key (32 bytes). If the user asks again for a payment that is still on its way, no
   * second one is made before `UNSAID_MS` has passed.
   */
  async send(key: Uint8Array, to: string, dollars: number): Promise<Sent> {
    const wish = [to.trim(), dollars]
    // The user may lock the wallet while an earlier transfer is looked for.
    const isHeard = hearing()
    const pay = () => this.sendMany(key, [{ address: to, dollars }], isHeard)
    const sent = await this.#slow.pay(wish, pay, isHeard)
    if (sent.ticketId && !sent.txid) {
      noteOnItsWay(noteOf(sent))
      this.#slow.note(wish, (before, isHeard) => this.#endOf(sent, before, isHeard))
    }
    return sent
  }

  /**
   * Returns what became of a slow transfer. Returns null if it was not sent after all, or if the payer has decided to
   * pay again. Throws while nobody knows.
   */
  async #endOf(sent: Sent, { at, isTold }: Before, isHeard: () => boolean): Promise<Sent | null> {
    const ticket = await this.wait(sent.ticketId).catch((cause) => (SAYS_SPENT.test(messageOf(cause)) ? SENDING : null))
    if (ticket?.txid) {
      if (isHeard()) noteArrived(noteOf(sent))
      return { ...sent, txid: ticket.txid, status: ticket.status, before: at }
    }
    if (!ticket || isTold) return null
    throw nobodyKnows()
  }

  async sendMany(
    key: Uint8Array,
    payments: readonly { address: string; dollars: number }[],
    isHeard = hearing(),
  ): Promise<Sent> {
    if (payments.length < 1 || payments.length > PAYEES_MAX)
      throw new Failure('invalid', 'Send MNEE to 1 to 20 addresses at once.')
    const payees = payments.map(({ address, dollars }) => ({ address: address.trim(), amount: mneeToAtomic(dollars) }))
    if (!payees.every(({ address }) => looksLikeAddress(address))) throw new Failure('invalid', NOT_AN_ADDRESS)
    if (!payees.every(({ amount }) => amount >= 1))
      throw new Failure('invalid', 'Choose an amount: at least 0.00001 MNEE.')

    const note = noteOf(receiptOf({ payees, fee: 0 }))
    const wish = wishOf(payees)
    const cut = takeOver(note, (written) => {
      const transfer = readTransfer(written)
      return transfer && wishOf(transfer.payees) === wish ? transfer : null
    })
    if (cut) this.#noteUnsure(cut.trace, cut.at)
    const pay = async (noteTrace: NoteTrace): Promise<Sent> => {
      const { tx, fee, held } = await buildTransfer(this.#service, key, payees)
      reserve(coinsOf(tx), tx, 'MNEE')
      const own = addressOf(publicKeyOf(key))
      const transfer = { tx, own, payees, fee, held: [...new Set(held.map(({ txid }) => heldName(txid)))] }
      return this.#deliver(transfer, noteTrace).catch((failure: unknown) => {
        if (codeOf(failure) === 'outcome-unknown') this.#noteUnsure(transfer)
        else release(coinsOf(tx))
        throw failure
      })
    }
    return this.#unsure.pay([wish], () => payUnlessCutShort(note, WHERE_TO_LOOK, pay, isHeard), isHeard)
  }

  /**
   * Notes a transfer that may have gone out. If the payer asks for the same payment again, the wallet looks for this
   * transfer, and hands in the very same one if it is missing.
   */
  #noteUnsure(transfer: Transfer, at?: number): void {
    const { tx, payees } = transfer
    const end = (before: Before, isHeard: () => boolean) => {
      const pay = async (noteTrace: NoteTrace) => {
        await noteTrace(writeTransfer(transfer))
        const handOver = async () => {
          if (!isReplaced(coinsOf(tx), tx)) return this.#deliver(transfer, noteTrace)
          // While the service still lists the coins, nobody can tell yet which of the two payments takes them.
          const isOpen = await this.#service.coins(transfer.own).then(
            (coins) => takesFrom(coins, tx),
            () => true,
          )
          throw isOpen ? nobodyKnows() : new Failure('refused', 'A later payment took its coins.')
        }
        return findOrHandOver({ find: () => this.#find(transfer), handOver }, before)
      }
      return payUnlessCutShort(noteOf(receiptOf(transfer)), WHERE_TO_LOOK, pay, isHeard)
    }
    this.#unsure.note([wishOf(payees)], end, at)
  }

  async #deliver(transfer: Transfer, noteTrace: NoteTrace): Promise<Sent> {
    const { tx } = transfer
    await noteTrace(writeTransfer(transfer))
    const ending = this.#handOver(transfer, noteTrace).catch((cause: unknown) => {
      // If the service says that the coins are spent, this very transfer may have spent them.
      throw SAYS_SPENT.test(messageOf(cause)) ? nobodyKnows(cause) : cause
    })
    return sentWith(transfer, await noteAtEnd(coinsOf(tx), tx, ending))
  }

  async #handOver(transfer: Transfer, noteTrace: NoteTrace): Promise<MneeTicket & { ticketId: string }> {
    const ticketId = await this.#handIn(toBase64(transfer.tx.toUint8Array()))
    if (ticketId) void noteTrace(writeTransfer({ ...transfer, ticketId }))
    const ticket = await (ticketId ? this.wait(ticketId) : this.#settle(transfer))
    return { ...ticket, ticketId: ticketId ?? '' }
  }

  /** Looks for a transfer by its ticket, and by what spent its coins. Returns null if it seems not to have gone out. */
  async #find(transfer: Transfer): Promise<Sent | null> {
    const { ticketId } = transfer
    const told = ticketIn(ticketId ? await this.#ask(ticketId) : null)
    if (told.txid && !FAILED.test(told.status)) return sentWith(transfer, told)
    const made = await this.#findMade(transfer).catch((cause: unknown) => {
      throw nobodyKnows(cause)
    })
    return made && sentWith(transfer, { status: SENDING.status, txid: made.id('hex'), hex: made.toHex() })
  }

  /** Returns the transfer as the co-signer completed it; null if it seems not to have gone out. */
  async #findMade({ tx, own, held }: Transfer): Promise<Transaction | null> {
    const coins = await this.#service.coins(own)
    if (takesFrom(coins, tx)) return null
    const spent = new Set(coinsOf(tx))
    // Look only at coins that came after the transfer was signed: the payer may hold hundreds, and each one costs a
    // request.
    const before = new Set(held)
    const news = new Set(coins.map(({ txid }) => txid).filter((txid) => !before.has(heldName(txid))))
    const spender =
      (await this.#spenderAmong(news, spent)) ?? (await this.#spenderAmong(await this.#spendersOnChain(tx), spent))
    // A service that lists no coins at all may be out of order. Return null, so that the very same transfer is handed
    // in again.
    if (!spender && coins.length === 0) return null
    if (!spender) throw new Failure('busy', 'Nobody can say what took these coins.')
    if (outputsOf(spender) === outputsOf(tx)) return spender
    // Another payment took the coins, perhaps a later one, or one from the user's other phone. So this transfer never
    // went out.
    noteTaken([...spent], spender)
    return null
  }

  /**
   * Asks the explorer which transaction spent the transfer's first coin. Usually, the payer's change shows that. But
   * there may be no change, or it may have been spent, too.
   */
  async #spendersOnChain({ inputs: [first] }: Transaction): Promise<string[]> {
    const spend = first && (await this.#explorer.spentBy(sourceOf(first), first.sourceOutputIndex, 'now'))
    return spend ? [spend.txid] : []
  }

  /** Returns the transaction among these that spent one of the coins, or null. */
  async #spenderAmong(txids: Iterable<string>, spent: ReadonlySet<string>): Promise<Transaction | null> {
    for (const txid of txids) {
      const tx = await transactionOf(this.#service, txid).catch(() => null)
      if (tx && coinsOf(tx).some((coin) => spent.has(coin))) return tx
    }
    return null
  }

  /** Hands in a transfer, and returns the id of its ticket; null if no clear answer came. */
  async #handIn(rawtx: string): Promise<string | null> {
    try {
      const ticketId = pick(await this.#service.post('/transfer', { rawtx }), 'ticketId')
      return typeof ticketId === 'string' && ticketId ? ticketId : null
    } catch (error) {
      if (codeOf(error) === 'refused') throw error
      return null
    }
  }

  /**
   * Finds out whether a transfer without an answer went out. Throws if there is no sign of it after a few looks,
   * because it may still go out.
   */
  async #settle(transfer: Transfer): Promise<MneeTicket> {
    for (let looks = 0; looks < SETTLE_LOOKS; looks++) {
      await this.#sleep(TICKET_MS)
      if (await this.#findMade(transfer).catch(() => null)) return SENDING
    }
    throw nobodyKnows()
  }

  /** Returns what the service says of a ticket; null if it does not answer, or answers with an error. */
  #ask(ticketId: string): Promise<unknown> {
    return this.#service.ask(`/ticket/${encodeURIComponent(ticketId)}`).catch(() => null)
  }

  /**
   * Looks at a ticket until its transfer is out. If that takes too long, returns the ticket as it stands. Throws if
   * MNEE did not send the transfer.
   */
  async wait(ticketId: string): Promise<MneeTicket> {
    const until = now() + this.#waitMs
    let ticket = SENDING
    while (now() < until) {
      const answer = await this.#ask(ticketId)
      if (answer !== null) ticket = ticketIn(answer)
      if (FAILED.test(ticket.status)) throw notSent(pick(answer, 'errors'))
      if (ticket.txid && /SUCCESS|MINED|BROADCAST/i.test(ticket.status)) break
      await this.#sleep(TICKET_MS)
    }
    return ticket
  }
}

const receiptOf = ({ payees, fee }: Pick<Transfer, 'payees' | 'fee'>): Pick<MneeReceipt, 'amount' | 'fee' | 'to'> => ({
  amount: payees.reduce((sum, { amount }) => sum + amount, 0),
  fee,
  to: payees.map(({ address }) => address).join(', '),
})

const sentWith = (
  transfer: Transfer,
  { ticketId = '', txid, status, hex }: MneeTicket & { ticketId?: string },
): Sent => ({
  ticketId,
  txid,
  status,
  ...receiptOf(transfer),
  ...(hex && { rawtx: hex }),
})

/** The payees and amounts as one text. Two requests with the same text ask for the same payment. */
const wishOf = (payees: readonly MneePayee[]): string => JSON.stringify(payees)

/** The note by which another run of the app recognises a payment. */
const noteOf = ({ to, amount }: Pick<MneeReceipt, 'to' | 'amount'>) => ({ network: 'MNEE', to, amount: String(amount) })

const sourceOf = ({ sourceTXID, sourceTransaction }: TransactionInput): string =>
  sourceTXID ?? sourceTransaction?.id('hex') ?? ''

const coinsOf = (tx: Transaction): string[] => tx.inputs.map((input) => `${sourceOf(input)}_${input.sourceOutputIndex}`)

const takesFrom = (coins: readonly MneeCoin[], tx: Transaction): boolean =>
  coins.some(({ txid, vout }) => coinsOf(tx).includes(`${txid}_${vout}`))

/** The scripts of all outputs, which the co-signer doesn't change. */
const outputsOf = ({ outputs }: Transaction): string =>
  outputs.map(({ lockingScript }) => lockingScript.toHex()).join(' ')

const nobodyKnows = (cause?: unknown): Failure =>
  new Failure('outcome-unknown', 'It may have gone out: look at your MNEE balance before sending again.', { cause })

const textOf = (value: unknown): string | null => (typeof value === 'string' && value ? value : null)

const ticketIn = (answer: unknown): MneeTicket => ({
  status: textOf(pick(answer, 'status')) ?? '',
  txid: textOf(pick(answer, 'txid')),
  hex: textOf(pick(answer, 'hex')),
})

function notSent(errors: unknown): Failure {
  const words = Array.isArray(errors) ? errors.join(', ') : textOf(errors)
  return new Failure('refused', words ? `MNEE did not send it: ${words}` : 'MNEE did not send it.')
}
