// The market in its states: ?at=listing|auction|selling|shop|orders opens another page.
import type { ComponentProps } from 'react'
import { unixNow } from '#common/clock.ts'
import { AppStage, LANDSCAPE } from '../../../test/app-stage.tsx'
import { IDENTITY } from '../../../test/samples.ts'
import MarketApp from './market.tsx'

/**
 * Repeats one hex digit to the full length of a txid, so that records are easy to tell apart: a to
 * c are listings, d to f pictures, 1 to 3 orders and 5 the shop.
 */
const txid = (digit: string) => digit.repeat(64)
const ADA = '1Kx9pQmT2sVbW3nDfLrEoYcGu5HjZ87fRa'

/**
 * The extra fields are spread last, so they can replace a default, such as the currency or the
 * pictures, as well as add something new.
 */
const listing = (digit: string, title: string, price: number, more: object = {}) => ({
  txid: txid(digit),
  title,
  price,
  currency: 'USD',
  kind: 'good',
  category: 'home',
  seller_addr: ADA,
  imgs: [txid('e')],
  qty: 3,
  left: 3,
  active: true,
  ts: unixNow(),
  ...more,
})
const MUG = listing('a', 'Speckled stoneware mug', 3800, {
  imgs: [txid('e'), txid('f'), txid('d')],
  body: 'Thrown in March, glazed twice, holds 350 ml. The thumb rest is where your thumb is.',
})
/**
 * The price is 0 because the auction sets it. The answer for this listing's page has a high bid of
 * 17,000, above the reserve of 16,400, so with an increment of 100 the next bid has to be at least
 * 17,100.
 */
const CAMERA = listing('b', 'Rangefinder, fresh light seals', 0, {
  auction: { reserve: 16_400, end: unixNow() + 200_000, min_inc: 100 },
})
/**
 * The empty list replaces the default picture, which brings up the state of a listing without one.
 */
const PRESSING = listing('c', 'Late Sun: the only pressing', 82_000_000, { currency: 'BSV', kind: 'digital', imgs: [] })
const LISTINGS = [MUG, CAMERA, PRESSING]

const SHOP = { txid: txid('5'), name: 'Kiln & Tide', about: 'Two kilns.', policies: '', ships_from: 'Portugal' }
/**
 * The last argument says which side the stage's own identity is on; the other side is ADA. Each
 * order points at the mug's txid, whatever its title says.
 */
const order = (digit: string, title: string, status: string, mine: 'buyer' | 'seller') => ({
  txid: txid(digit),
  listing: txid('a'),
  title,
  status,
  total: 77_520_000,
  ts: unixNow(),
  escrow: true,
  ...(mine === 'buyer' ? { buyer: IDENTITY.address, seller: ADA } : { buyer: ADA, seller: IDENTITY.address }),
})

/**
 * The answers are keyed by request path, so a txid used in a path has to be that of the record it
 * returns. The label 'My shop' under ways depends on the answer for the identity's shop: without a
 * shop, that button reads 'Open a shop'.
 */
const STAGE: ComponentProps<typeof AppStage> = {
  picture: LANDSCAPE,
  answers: {
    '/api/market': { listings: LISTINGS, total: 5_000 },
    [`/api/market/listing/${MUG.txid}`]: { listing: MUG, shop: SHOP },
    [`/api/market/listing/${CAMERA.txid}`]: { listing: CAMERA, auction: { high: { amount: 17_000 }, bids: 3 } },
    [`/api/market/listing/${PRESSING.txid}`]: { listing: PRESSING },
    [`/api/market/shop/${SHOP.txid}`]: { listings: LISTINGS },
    [`/api/market/seller/${ADA}`]: { reviews: [5, 5, 4].map((rating) => ({ rating })) },
    [`/api/market/shops/of/${IDENTITY.address}`]: { shop: { ...SHOP, name: 'Ada’s shelf' } },
    [`/api/market/orders/${IDENTITY.address}`]: {
      buying: [order('1', 'Speckled stoneware mug', 'shipped', 'buyer'), order('2', 'Honey', 'complete', 'buyer')],
      selling: [order('3', 'Moth hat, knitted in one evening', 'paid', 'seller')],
    },
  },
  empty: { '/api/market': { listings: [], total: 0 }, [`/api/market/orders/${IDENTITY.address}`]: { buying: [] } },
  ways: {
    listing: ['Speckled'],
    auction: ['Rangefinder'],
    selling: ['Sell something'],
    shop: ['My shop'],
    orders: ['My orders'],
  },
  app: () => <MarketApp walletName="Ada" />,
}

export const Market = () => <AppStage {...STAGE} />
