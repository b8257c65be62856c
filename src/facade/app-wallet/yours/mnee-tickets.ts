// MNEE payments whose page has not heard how they ended: MNEE was still sending them, its answer was lost, or the page
// was gone. If a page asks for the same again within a day, it hears of that payment before it can pay a second time.
import { now } from '#common/clock.ts'
import { codeOf, Failure, isUnpaid } from '#common/errors.ts'
import { isPastWish, mayBeYounger, UNSAID_MS } from '#common/paying/same-wish.ts'
import { number, type Read, readAs, record, text } from '#common/shape.ts'
import { storedList } from '#common/storage/stored-list.ts'
import type { YoursState } from './state.ts'

/** `ticketId` is "" if MNEE's answer was lost. */
const Ticket = record({ wish: text, ticketId: text, at: number })
const open = storedList(
  'quenrix.pages.mnee.v1',
  (value): value is Read<typeof Ticket> => readAs(Ticket, value) !== null,
)

/** By request: the latest payment that is still being sent, and whether its page still waits for the answer. */
const underWay = new Map<string, { isThere: () => boolean; ended: Promise<unknown> }>()

/**
 * Tickets whose page is being answered right now. If that page asks for the same again in the meantime, it wants a
 * second payment.
 */
const answering = new Set<string>()

export interface MneeSent {
  txid: string
  rawtx: string
}

interface Receipt {
  ticketId: string
  txid: string | null
  rawtx?: string
}

const stillSending = (ticketId: string): Failure =>
  new Failure('outcome-unknown', `MNEE is still sending it (ticket ${ticketId}).`)

/**
 * Pays, and returns the transaction. Notes the payment if MNEE is still sending it, if the answer was lost, or if the
 * page is gone.
 */
export async function sendOnce(yours: YoursState, wish: string, send: () => Promise<Receipt>): Promise<MneeSent> {
  const isThere = () => yours.isThere()
  const keep = (ticketId: string) => open.add({ wish, ticketId, at: now() })
  const sent = send().then(
    (receipt) => {
      if (!receipt.txid || !isThere()) keep(receipt.ticketId)
      return receipt
    },
    (error: unknown) => {
      if (!isUnpaid(error)) keep('')
      throw error
    },
  )
  const mine = { isThere, ended: sent.catch(() => {}) }
  underWay.set(wish, mine)
  try {
    const { txid, rawtx = '', ticketId } = await sent
    if (!txid) throw stillSending(ticketId)
    return { txid, rawtx }
  } finally {
    if (underWay.get(wish) === mine) underWay.delete(wish)
  }
}

/**
 * Finds an earlier payment for the same request whose page did not hear how it ended. Throws if that is still not
 * known.
 */
export async function mneeSentBefore(yours: YoursState, wish: string): Promise<MneeSent | null> {
  const last = underWay.get(wish)
  if (last && !last.isThere()) await last.ended
  open.drop(({ at }) => isPastWish(at))
  const before = open.all().find((one) => one.wish === wish && !answering.has(one.ticketId))
  if (!before) return null
  const { ticketId, at } = before
  const forget = () => open.drop((one) => one.wish === wish && one.ticketId === ticketId)
  if (!ticketId) {
    forget()
    throw new Failure(
      'outcome-unknown',
      'The same payment may have gone out before: look at your MNEE balance. Nothing was sent now; ask again to pay a second time.',
    )
  }
  answering.add(ticketId)
  try {
    const { txid, hex } = await yours.parts.mnee.wait(ticketId)
    if (!txid) {
      if (!mayBeYounger(at, UNSAID_MS)) forget()
      throw stillSending(ticketId)
    }
    if (yours.isThere()) forget()
    return { txid, rawtx: hex ?? '' }
  } catch (error) {
    if (codeOf(error) !== 'refused') throw error
    // The payment was not sent after all.
    forget()
    return null
  } finally {
    answering.delete(ticketId)
  }
}
