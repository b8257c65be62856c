// The market: goods with escrow, files, services, auctions and shops. All of it is read off the chain, and the house
// takes its cut.
import { pick } from '#common/json.ts'
import type { Routes } from '../../../../service.ts'
import { genuineRecords } from '../../records/index.ts'
import type { AppService } from '../apps.ts'
import { MarketDesk } from './desk.ts'
import { arbitrate, escrowRoutes } from './escrow.ts'
import { auctionOf, leftOf, listed, offersOn, rowOf, seen, shopView } from './listings.ts'
import { ordersOf, orderView } from './orders.ts'
import { numbersForSaleBy, ordinalsForSale } from './ordinals.ts'
import { quote } from './quotes.ts'

/**
 * The desk is the market's own state, and routes closes over it and the world. Listings and orders
 * are worked out again from the records on each request that needs them, so a payment or
 * withdrawal that reaches the chain shows up without any cache to clear.
 */
export const market: AppService<MarketDesk> = {
  desk: () => new MarketDesk(),
  routes: (world, desk): Routes => {
    // Arbitration takes its turn before the orders are read, and nothing else in these routes
    // starts it. A route that needs orders should call this rather than ordersOf, or it skips that
    // step.
    const orders = () => {
      arbitrate(world, desk)
      return ordersOf(world, desk)
    }
    return {
      'GET /api/market': ({ query }) => {
        // A parameter that is absent becomes undefined, except q, which becomes an empty string:
        // every text includes that, so no question means no filter by words.
        const [seller, category, asked = ''] = ['seller', 'category', 'q'].map((name) => query.get(name)?.toLowerCase())
        const all = orders()
        const found = listed(world, desk).filter((listing) => {
          const { record, author, active } = listing
          // Asking for a seller overrides the other filters: that seller's inactive and sold-out
          // listings come back too, whatever the category or words.
          if (seller) return author.toLowerCase() === seller
          const words = `${record.title} ${record.body}`.toLowerCase()
          // A service has no stock to run out of, so only its being active counts.
          const isThere = active && (record.kind === 'service' || leftOf(listing, all) > 0)
          return isThere && (!category || record.category === category) && words.includes(asked)
        })
        // Number turns the text into an index: offset=60 without a limit gives slice(60, 120). The
        // total is counted before the cut, so that a client can tell whether more pages follow.
        const offset = Number(query.get('offset') ?? 0)
        const page = found.slice(offset, offset + Number(query.get('limit') ?? 60))
        return { listings: page.map((listing) => rowOf(listing, all)), total: found.length }
      },
      'GET /api/market/listing/:txid': ({ part }) => {
        // Any version's txid finds the listing, so links to it survive an edit.
        const listing = listed(world, desk).find(({ versions }) => versions.includes(part('txid')))
        if (!listing?.active) return {}
        const shop = seen(world, desk, 'morvik-shop').find(({ txid }) => txid === listing.record.shop)
        return {
          listing: rowOf(listing, orders()),
          offers: offersOn(world, desk, listing),
          auction: auctionOf(world, desk, listing),
          ...(shop && { shop: shopView(shop) }),
        }
      },
      'GET /api/market/shop/:txid': ({ part }) => {
        const all = orders()
        const inShop = listed(world, desk).filter(({ record, active }) => active && record.shop === part('txid'))
        return { listings: inShop.map((listing) => rowOf(listing, all)) }
      },
      'GET /api/market/shops/of/:address': ({ part }) => {
        // If an address has opened several shops, the last one in the list counts.
        const shop = seen(world, desk, 'morvik-shop').findLast(({ author }) => author === part('address'))
        return shop ? { shop: shopView(shop) } : {}
      },
      'GET /api/market/seller/:address': ({ part }) => {
        const all = orders()
        // Keyed by txid, so that each review can be matched to its order below. A review counts
        // only if this seller sold that order and its buyer wrote the review; for an unknown order
        // the lookup gives undefined, which equals no author.
        const sold = new Map(all.flatMap((order) => (order.seller === part('address') ? [[order.txid, order]] : [])))
        const reviews = genuineRecords(world.main, 'morvik-review').filter(
          ({ record, author }) => sold.get(String(record.order))?.buyer === author,
        )
        const own = listed(world, desk).filter(({ author }) => author === part('address'))
        return {
          reviews: reviews.map(({ record }) => ({ rating: record.rating, body: record.body })),
          listings: own.map((listing) => rowOf(listing, all)),
        }
      },
      'GET /api/market/listings': () => ({ listings: ordinalsForSale(world) }),
      'GET /api/market/mine/:address': ({ part }) => ({ coins: numbersForSaleBy(world, part('address')) }),
      'GET /api/market/quote/:txid': (call) => quote(world, desk, call),
      'GET /api/market/orders/:address': ({ part }) => {
        // ordersOf returns the oldest first and builds a fresh array on each call, so reversing it
        // in place disturbs nobody.
        const all = orders().reverse()
        const of = (side: 'buyer' | 'seller') =>
          all.filter((order) => order[side] === part('address')).map((order) => orderView(world, order))
        return { buying: of('buyer'), selling: of('seller') }
      },
      'GET /api/market/order/:txid': ({ part }) => {
        const order = orders().find(({ txid }) => txid === part('txid'))
        return order ? { order: orderView(world, order) } : {}
      },
      'GET /api/market/dropped': ({ query }) => {
        const own = genuineRecords(world.main, 'morvik-listing').filter(({ author }) => author === query.get('seller'))
        // All versions count as shown, or else each edited listing would report its earlier
        // records as dropped.
        const shown = new Set(listed(world, desk).flatMap(({ versions }) => versions))
        const dropped = own.filter(({ txid }) => !shown.has(txid))
        return { dropped: dropped.map(({ txid, record }) => ({ txid, why: whyDropped(record) })) }
      },
      ...escrowRoutes(world, desk),
    }
  },
}

/**
 * Only asked about records that no listing took in as a version. That is why carrying "replaces"
 * is enough to tell a rejected change from a listing that has yet to appear.
 */
const whyDropped = (record: object): string =>
  pick(record, 'replaces') ? 'It changes a listing that is not its seller’s.' : 'It is on its way into the market.'
