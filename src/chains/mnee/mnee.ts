import type { Transaction } from '@bsv/sdk'
import { addressOf } from '#chain/keys/address.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { toBase64 } from '#common/bytes.ts'
import { now, pause } from '#common/clock.ts'
import { codeOf, Failure, messageOf } from '#common/errors.ts'
import { pick } from '#common/json.ts'
import type { Request } from '#common/request.ts'
import type { MneeReceipt } from '#common/types/facade-services.ts'
import { mneeToAtomic } from '../catalogue/mnee-amounts.ts'
import { noteArrived, noteOnItsWay, payUnlessCutShort } from '../send/cut-short.ts'
import { SAYS_SPENT } from '../send/refusals.ts'
import { giveBack, isReplaced, noteAtEnd, noteTaken, take } from '../send/taken.ts'
import { type Before, findOrHandOver, UnsurePayments } from '../send/unsure.ts'
import { isBsvAddress, type MneeCoin, MneeService } from './service.ts'
import { buildTransfer, transactionOf } from './transfer.ts'

const PAYEES_MAX = 20
const TICKET_MS = 2_000
const TICKET_LIMIT_MS = 40_000
const SETTLE_LOOKS = 3

interface MneeOptions {
  fetcher?: Request
  /** Waits between two looks at a ticket. */
  sleep?: (ms: number) => Promise<void>
  /** How long a ticket is looked at. */
  waitMs?: number
}

interface MneeTicket {
  status: string
  txid: string | null
  /** Of the transaction. */
  hex: string | null
}

type Sent = MneeReceipt & { rawtx?: string }

interface Transfer {
  tx: Transaction
  own: string
  /** What its payer held when it was signed. */
  held: readonly MneeCoin[]
  receipt: Pick<MneeReceipt, 'amount' | 'fee' | 'to'>
}

const SENDING: MneeTicket = { status: 'BROADCASTING', txid: null, hex: null }

const NOT_AN_ADDRESS = 'Send MNEE to a Bitcoin SV address (it starts with a 1).'

/** The wallet's dollars. */
export class Mnee {
  readonly #service: MneeService
  readonly #sleep: (ms: number) => Promise<void>
  readonly #waitMs: number
  readonly #unsure = new UnsurePayments<Sent>()
  readonly #slow = new UnsurePayments<Sent>()

  constructor(reader: string, { fetcher, sleep = pause, waitMs = TICKET_LIMIT_MS }: MneeOptions = {}) {
    this.#service = new MneeService(reader, fetcher)
    this.#sleep = sleep
    this.#waitMs = waitMs
  }

  /** Sends from the address of the key (32 bytes). Asked for again while it is still being sent, it is the same payment. */
  async send(key: Uint8Array, to: string, dollars: number): Promise<Sent> {
    const wish = [to.trim(), dollars]
    const sent = await this.#slow.pay(wish, () => this.sendMany(key, [{ address: to, dollars }]))
    if (sent.ticketId && !sent.txid) {
      noteOnItsWay(noteOf(sent))
      this.#slow.note(wish, (before) => this.#endOf(sent, before))
    }
    return sent
  }

  /** What became of a slow transfer; null when it was not sent after all, or its payer has decided. */
  async #endOf(sent: Sent, { at, isTold }: Before): Promise<Sent | null> {
    const ticket = await this.wait(sent.ticketId).catch((cause) => (SAYS_SPENT.test(messageOf(cause)) ? SENDING : null))
    if (ticket?.txid) {
      noteArrived(noteOf(sent))
      return { ...sent, txid: ticket.txid, status: ticket.status, before: at }
    }
    if (!ticket || isTold) return null
    throw nobodyKnows()
  }

  async sendMany(key: Uint8Array, payments: readonly { address: string; dollars: number }[]): Promise<Sent> {
    if (payments.length < 1 || payments.length > PAYEES_MAX)
      throw new Failure('invalid', 'Send MNEE to 1 to 20 addresses at once.')
    const payees = payments.map(({ address, dollars }) => ({ address: address.trim(), amount: mneeToAtomic(dollars) }))
    if (!payees.every(({ address }) => isBsvAddress(address))) throw new Failure('invalid', NOT_AN_ADDRESS)
    if (!payees.every(({ amount }) => amount >= 1))
      throw new Failure('invalid', 'Choose an amount: at least 0.00001 MNEE.')

    const amount = payees.reduce((sum, payee) => sum + payee.amount, 0)
    const to = payees.map(({ address }) => address).join(', ')
    const wish = [JSON.stringify(payees)]
    const pay = async () => {
      const { tx, fee, held } = await buildTransfer(this.#service, key, payees)
      take(coinsOf(tx), tx, 'MNEE')
      const transfer = { tx, own: addressOf(publicKeyOf(key)), held, receipt: { amount, fee, to } }
      return this.#deliver(transfer).catch((failure: unknown) => {
        if (codeOf(failure) === 'outcome-unknown') {
          const handOver = async () => {
            if (isReplaced(coinsOf(tx), tx)) throw new Failure('refused', 'A later payment took its coins.')
            return this.#deliver(transfer)
          }
          const ways = { find: () => this.#find(transfer), handOver }
          this.#unsure.note(wish, (before) => findOrHandOver(ways, before))
        } else giveBack(coinsOf(tx))
        throw failure
      })
    }
    return payUnlessCutShort(noteOf({ to, amount }), 'your MNEE balance', () => this.#unsure.pay(wish, pay))
  }

  async #deliver(transfer: Transfer): Promise<Sent> {
    const { tx, receipt } = transfer
    const ending = this.#handOver(transfer).catch((cause: unknown) => {
      // No other payment has its coins, so it was this one that spent them.
      throw SAYS_SPENT.test(messageOf(cause)) ? nobodyKnows(cause) : cause
    })
    const { ticketId, status, txid, hex } = await noteAtEnd(coinsOf(tx), tx, ending)
    return { ticketId, txid, status, ...receipt, ...(hex && { rawtx: hex }) }
  }

  async #handOver(transfer: Transfer): Promise<MneeTicket & { ticketId: string }> {
    const ticketId = await this.#handIn(toBase64(transfer.tx.toUint8Array()))
    const ticket = await (ticketId ? this.wait(ticketId) : this.#settle(transfer))
    return { ...ticket, ticketId: ticketId ?? '' }
  }

  /** A transfer without an answer went when its coins are gone, unless another one took them. */
  async #find(transfer: Transfer): Promise<Sent | null> {
    const { tx, receipt } = transfer
    if (isReplaced(coinsOf(tx), tx)) return null
    const isGone = await this.#isGone(transfer).catch((cause: unknown) => {
      throw nobodyKnows(cause)
    })
    return isGone ? { ticketId: '', txid: null, status: SENDING.status, ...receipt } : null
  }

  async #isGone({ tx, own, held }: Transfer): Promise<boolean> {
    const spent = new Set(coinsOf(tx))
    const coins = await this.#service.coins(own)
    // An empty list may be that of a service out of order.
    if (coins.length === 0 || coins.some(({ txid, vout }) => spent.has(`${txid}_${vout}`))) return false
    // A purse may hold hundreds, each of which would be asked for.
    const before = new Set(held.map(({ txid }) => txid))
    const news = coins.filter(({ txid }) => !before.has(txid))
    const spender = await this.#spender(spent, news)
    if (!spender || outputsOf(spender) === outputsOf(tx)) return true
    // The user's other phone was faster: this one never went.
    noteTaken([...spent], spender)
    return false
  }

  /** What took these coins, where its change is among those that came since. */
  async #spender(spent: ReadonlySet<string>, coins: readonly MneeCoin[]): Promise<Transaction | null> {
    for (const txid of new Set(coins.map((coin) => coin.txid))) {
      const tx = await transactionOf(this.#service, txid).catch(() => null)
      if (tx?.inputs.some(({ sourceTXID, sourceOutputIndex }) => spent.has(`${sourceTXID}_${sourceOutputIndex}`)))
        return tx
    }
    return null
  }

  /** The ticket of the transfer, or null when the answer was lost. */
  async #handIn(rawtx: string): Promise<string | null> {
    try {
      const ticketId = pick(await this.#service.post('/transfer', { rawtx }), 'ticketId')
      return typeof ticketId === 'string' && ticketId ? ticketId : null
    } catch (error) {
      if (codeOf(error) === 'refused') throw error
      return null
    }
  }

  /** Whether a transfer without an answer went: then its coins are gone. */
  async #settle(transfer: Transfer): Promise<MneeTicket> {
    for (let looks = 0; looks < SETTLE_LOOKS; looks++) {
      await this.#sleep(TICKET_MS)
      if (await this.#isGone(transfer).catch(() => false)) return SENDING
    }
    throw nobodyKnows()
  }

  /** Looks at a ticket until its transfer is out; a slow one is answered as it then stands. */
  async wait(ticketId: string): Promise<MneeTicket> {
    const until = now() + this.#waitMs
    let ticket = SENDING
    while (now() < until) {
      const answer = await this.#service.ask(`/ticket/${encodeURIComponent(ticketId)}`).catch(() => null)
      if (answer !== null) ticket = ticketIn(answer)
      if (/FAILED|REJECTED/i.test(ticket.status)) throw notSent(pick(answer, 'errors'))
      if (ticket.txid && /SUCCESS|MINED|BROADCAST/i.test(ticket.status)) break
      await this.#sleep(TICKET_MS)
    }
    return ticket
  }
}

/** By which another run of the app knows a payment. */
const noteOf = ({ to, amount }: Pick<MneeReceipt, 'to' | 'amount'>) => ({ network: 'MNEE', to, amount: String(amount) })

const coinsOf = (tx: Transaction): string[] =>
  tx.inputs.map((input) => `${input.sourceTransaction?.id('hex')}_${input.sourceOutputIndex}`)

/** The co-signer changes none of them. */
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
