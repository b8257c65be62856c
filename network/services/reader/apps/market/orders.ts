// Orders: payments on chain that carry an order, checked against what was quoted.
import { addressOf } from '#chain/keys/address.ts'
import { fromHex, toHex } from '#common/bytes.ts'
import type { Output, Tx } from '../../../../ledger/records.ts'
import type { World } from '../../../../world.ts'
import { type GenuineRecord, genuineRecords } from '../../records/index.ts'
import type { MarketDesk, Quote } from './desk.ts'

export interface Order {
  txid: string
  tx: Tx
  quote: Quote
  nonce: string
  listing: string
  title: string
  qty: number
  buyer: string
  seller: string
  total: number
  ts: number
  /** The output that holds the money in escrow; null if there is none. */
  escrow: Output | null
}

/**
 * The payment's outputs that pay what was quoted, in the quote's order; null if one is missing or pays another amount.
 */
function paidOutputs(world: World, { outputs }: Tx, quote: Quote): Output[] | null {
  const free = new Set(outputs)
  const paid = quote.outputs.map(({ to, script, sats }) => {
    const lock = script ?? toHex(world.main.lockOf(to ?? ''))
    const output = [...free].find((one) => one.satoshis === sats && toHex(one.script) === lock)
    if (output) free.delete(output)
    return output
  })
  return paid.every((output) => output !== undefined) ? paid : null
}

/** Every valid order, oldest first. A quote is good for one order only. */
export function ordersOf(world: World, desk: MarketDesk): Order[] {
  const used = new Set<string>()
  return genuineRecords(world.main, 'morvik-order').flatMap(({ txid, author, record }) => {
    const nonce = String(record.nonce)
    const quote = desk.quotes.get(nonce)
    const tx = world.main.tx(txid)
    if (!quote || !tx || used.has(nonce) || author !== addressOf(fromHex(quote.buyerPub))) return []
    const paid = paidOutputs(world, tx, quote)
    if (!paid) return []
    used.add(nonce)
    return [
      {
        txid,
        tx,
        quote,
        nonce,
        listing: quote.listing,
        title: String(quote.record.title),
        qty: quote.qty,
        buyer: author,
        seller: quote.seller,
        ts: Math.floor(tx.takenAt / 1000),
        total: quote.outputs.reduce((sum, { sats }) => sum + sats, 0),
        escrow: paid[quote.outputs.findIndex(({ role }) => role === 'escrow')] ?? null,
      },
    ]
  })
}

/** The state of an order. It follows from what buyer and seller said about it, and from whether its money has moved. */
export function statusOf(world: World, { txid, buyer, seller, escrow }: Order): string {
  const said = (kind: string, by: readonly string[]): GenuineRecord | undefined =>
    genuineRecords(world.main, kind).find(({ record, author }) => record.order === txid && by.includes(author))
  const arrived = said('morvik-receive', [buyer])
  const disputed = said('morvik-dispute', [buyer, seller])
  if (disputed && !(arrived && arrived.id < disputed.id)) return escrow?.spentBy ? 'resolved' : 'disputed'
  if (arrived) return 'complete'
  return said('morvik-fulfil', [seller]) ? 'shipped' : 'paid'
}

export function orderView(world: World, order: Order) {
  const { txid, listing, title, total, ts, buyer, seller, escrow } = order
  return { txid, listing, title, status: statusOf(world, order), total, ts, buyer, seller, escrow: escrow !== null }
}
