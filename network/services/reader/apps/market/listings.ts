// Things for sale, with their offers, bids and shops, as the chain has them.
import { now, unixNow } from '#common/clock.ts'
import { pick } from '#common/json.ts'
import type { World } from '../../../../world.ts'
import { type GenuineRecord, genuineRecords } from '../../records/index.ts'
import type { MarketDesk } from './desk.ts'
import type { Order } from './orders.ts'

/** Records that the market has taken in by now. */
export const seen = (world: World, { delay }: MarketDesk, kind: string): GenuineRecord[] =>
  genuineRecords(world.main, kind).filter(({ txid }) => (world.main.tx(txid)?.takenAt ?? 0) + delay <= now())

export interface Listed extends GenuineRecord {
  /** The txids of the listings that it replaced, and its own. */
  versions: readonly string[]
  active: boolean
}

/** All listings in their newest form, the newest first. */
export function listed(world: World, desk: MarketDesk): Listed[] {
  const byTxid = new Map<unknown, Listed>()
  for (const entry of seen(world, desk, 'morvik-listing')) {
    const before = byTxid.get(entry.record.replaces)
    if (entry.record.replaces && before?.author !== entry.author) continue
    const listing = { ...entry, versions: [...(before?.versions ?? []), entry.txid], active: true }
    for (const version of listing.versions) byTxid.set(version, listing)
  }
  for (const { record, author } of seen(world, desk, 'morvik-delist')) {
    const listing = byTxid.get(record.listing)
    if (listing?.author === author) listing.active = false
  }
  return [...new Set(byTxid.values())].sort((a, b) => b.id - a.id)
}

const qtyOf = ({ record }: GenuineRecord): number => Number(record.qty ?? 1)

const soldOf = ({ versions }: Listed, orders: readonly Order[]): number =>
  orders.reduce((sum, order) => sum + (versions.includes(order.listing) ? order.qty : 0), 0)

export const leftOf = (listing: Listed, orders: readonly Order[]): number =>
  Math.max(0, qtyOf(listing) - soldOf(listing, orders))

/** A listing as the reader sends it. Every other one has its record as JSON text, and not all its fields. */
export function rowOf(listing: Listed, orders: readonly Order[]) {
  const { txid, record, author, id, active } = listing
  const around = { txid, seller_addr: author, ts: Number(record.t), left: leftOf(listing, orders), active }
  const { p: _, pub: __, sig: ___, t: ____, ...fields } = record
  return id % 2 ? { ...fields, ...around } : { ...around, title: fields.title, def: JSON.stringify(record) }
}

interface Offer {
  txid: string
  buyer: string
  amount: number
  message: unknown
  status: 'open' | 'accepted'
}

export function offersOn(world: World, desk: MarketDesk, { versions, author }: Listed): Offer[] {
  const accepted = new Set(
    seen(world, desk, 'morvik-accept').flatMap((entry) => (entry.author === author ? [entry.record.offer] : [])),
  )
  return seen(world, desk, 'morvik-offer')
    .filter(({ record }) => versions.includes(String(record.listing)))
    .map(({ txid, author: buyer, record }) => ({
      txid,
      buyer,
      amount: Number(record.amount),
      message: record.message,
      status: accepted.has(txid) ? 'accepted' : 'open',
    }))
}

/** How an auction stands; null if there is none. A bid counts only if it beats the one before by the smallest step. */
export function auctionOf(world: World, desk: MarketDesk, { versions, record, author }: Listed) {
  if (!record.auction) return null
  const [reserve, end, step] = ['reserve', 'end', 'min_inc'].map((name) => Number(pick(record.auction, name)))
  let high: { amount: number; bidder_addr: string } | null = null
  let bids = 0
  for (const bid of seen(world, desk, 'morvik-bid')) {
    const amount = Number(bid.record.amount)
    const least = high ? high.amount + (step || 1) : Math.max(1, reserve ?? 0)
    const inTime = Number(bid.record.t) < Number(end)
    if (!versions.includes(String(bid.record.listing)) || bid.author === author || amount < least || !inTime) continue
    high = { amount, bidder_addr: bid.author }
    bids++
  }
  const ended = Number(end) <= unixNow()
  return { high: high && { amount: high.amount }, bids, ended, winner: ended ? high : null }
}

export const shopView = ({ txid, record }: GenuineRecord) => {
  const { name, about, policies, ships_from } = record
  return { txid, name, about, policies, ships_from }
}
