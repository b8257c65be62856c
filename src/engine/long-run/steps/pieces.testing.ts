// Pieces that are made, moved, sold and melted.
import { listOrdinalsFor, unlistOrdinalsFor } from '#chain/scripts/listings/listing-ordinals.ts'
import { utf8 } from '#common/bytes.ts'
import { inscribe } from '../../../../network/assets.ts'
import { addressOf, one, payee, type Steps, somebody } from '../run.testing.ts'
import { originAt } from '../truth.testing.ts'

/**
 * Steps that need a piece or a listing do nothing if there is none to pick.
 */
export const PIECES: Steps = {
  'one is given a piece': async (run) => void inscribe(run.network.main, await addressOf(run, somebody(run))),
  'one inscribes': async (run) => {
    const { wallet } = somebody(run)
    // The name also serves as the content of the piece, so both carry the same number.
    const map = { collectionId: 'mine', name: `No. ${run.next(1_000)}`, app: 'quenrix', type: 'ord' }
    await wallet.inscribe({ bytes: utf8(map.name), contentType: 'text/plain', map })
  },
  'a piece moves': async (run) => {
    const owner = somebody(run)
    const piece = one(run, owner.wallet.ordinals)
    if (piece) await owner.wallet.sendAsset(piece.outpoint, await payee(run, owner))
  },
  'pieces are listed': async (run) => {
    const seller = somebody(run)
    // Takes the first one or two pieces. If the seller has none, `priced` is empty and nothing is
    // listed.
    const pieces = seller.wallet.ordinals.slice(0, 1 + run.next(2))
    const priced = pieces.map(({ outpoint }) => ({ outpoint, priceSats: 1_000 * (1 + run.next(5)) }))
    const result = priced.length > 0 && (await listOrdinalsFor(seller.wallet, priced))
    // Records only what was really listed. The steps below use `lock` as the outpoint to buy or to
    // take back, and the seller to tell whose listing it is.
    if (result) run.listings.push(...result.listed.map(({ lock }) => ({ seller, lock })))
  },
  'pieces are bought': async (run) => {
    const buyer = somebody(run)
    // Nobody buys a listing of their own.
    const offers = run.listings.filter(({ seller }) => seller !== buyer).map(({ lock: outpoint }) => ({ outpoint }))
    // New listings are added at the end, so a slice from -1 or -2 takes the latest one or two
    // offers.
    if (offers.length > 0) await buyer.wallet.buyListings(offers.slice(-1 - run.next(2)))
  },
  'a piece is taken back': async (run) => {
    const listing = one(run, run.listings)
    if (listing) await unlistOrdinalsFor(listing.seller.wallet, [listing.lock])
  },
  'a piece is melted': async (run) => {
    const { wallet } = somebody(run)
    const piece = one(run, wallet.ordinals)
    // Melts in one case out of three, so that pieces don't run out too soon.
    if (!piece || run.next(3) > 0) return
    // The ledger may not know the piece at the moment, because it has lost a transaction that the wallet will send
    // again.
    run.melted.add(originAt(run.network, piece.outpoint) ?? piece.origin ?? piece.outpoint)
    // Comes after the origin is recorded. If a burn took effect but its answer was lost, the piece
    // would otherwise be gone without an entry in run.melted.
    await wallet.burnOutpoints([piece.outpoint])
  },
}
