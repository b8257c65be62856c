// Sundrel in its states: ?at=coin|book|holders|about|pool|launch|old opens another page.
import type { ComponentProps } from 'react'
import { unixNow } from '#common/clock.ts'
import { AppStage } from '../../../test/app-stage.tsx'
import { IDENTITY, sampleState } from '../../../test/samples.ts'
import Coins from './coins.tsx'

const RATE = 2_040_816
const HOUR = 3600
const tokenOf = (at: number) => `${String(at + 1).repeat(64)}_0`

const NAMES: readonly (readonly [
  symbol: string,
  name: string,
  dollars: number,
  change: number,
  stage: number | 'pool' | 'old',
])[] = [
  ['LANT', 'Lantern', 0.000092, 0.124, 64],
  ['PINE', 'Pine', 0.00184, 0.0308, 'pool'],
  ['TIDE', 'Tide', 0.000412, -0.0561, 'pool'],
  ['MOTH', 'Moth Money', 0.000031, 0.41, 22],
  ['BREAD', 'Daily Bread', 0.0121, -0.0084, 'old'],
  ['OKTO', 'Okto', 0.00077, 0.0115, 'pool'],
  ['FERN', 'Fernweh', 0.000018, -0.182, 9],
]

const ICONS = ['sundrel', 'morvik', 'lab', 'glimwicks', 'caps', 'bells', 'brakewood']

const ROWS = NAMES.map(([symbol, name, dollars, change24h, stage], at) => ({
  token: tokenOf(at),
  symbol,
  name,
  icon: `${location.origin}/brand/${ICONS[at]}-icon.png`,
  price: dollars * RATE,
  change24h,
  volume24h: (9 - at) * 1e9,
  liquidity: (at + 2) * 2e9,
  marketCap: dollars * RATE * 1e8,
  holders: 214 + at * 77,
  spark: Array.from({ length: 24 }, (_, hour) => 90 + Math.sin(hour + at) * 8 + hour * change24h * 9),
  status: typeof stage === 'number' ? 'launching' : 'graduated',
  pool: stage === 'pool',
  version: stage === 'old' ? 1 : 2,
  curve: { sold: typeof stage === 'number' ? stage : 100, steps: 100 },
  lastTradeAt: unixNow() - 180 * (at + 1),
}))

/** Made-up prices that wander, the same every time. */
const CANDLES = Array.from({ length: 90 }, (_, at) => {
  const price = (hour: number) => (150 + 28 * Math.sin(hour / 9) + 9 * Math.sin(hour * 1.7) + hour / 3) * 1.05
  const o = price(at)
  const c = price(at + 1)
  const t = unixNow() - (90 - at) * HOUR
  return { t, o, c, h: Math.max(o, c) + 4, l: Math.min(o, c) - 3, q: 2e7 + (at % 7) * 3e7, v: 480_000, n: 1 + (at % 4) }
})

const SELLERS = ['1Hn6AziT9pd9i685oLj7Ppt38nCzchu3Bt', '16uTAziT9pd9i685oLj7Ppt38nCzchJq4e']
const OFFERS: readonly (readonly [coins: number, dollars: number, seller?: number])[] = [
  [80_000, 7.36],
  [250_000, 23.75, 0],
  [40_000, 4.04, 1],
  [500_000, 55, 0],
]
const asks = OFFERS.map(([coins, dollars, seller], at) => ({
  outpoint: `${'ab'.repeat(32)}_${at}`,
  coins: String(coins),
  sats: Math.round(dollars * RATE),
  script: '51',
  price: (dollars * RATE) / coins,
  ...(seller === undefined ? { via: 'ladder' } : { via: 'listing', seller: SELLERS[seller] }),
}))

const marketOf = (at: number) => (query: URLSearchParams) => {
  const row = ROWS[at]
  const isPool = row?.pool ?? false
  return {
    coin: {
      token: row?.token,
      symbol: row?.symbol,
      name: row?.name,
      icon: row?.icon,
      decimals: 0,
      supply: '100000000',
      holders: row?.holders,
      creator: IDENTITY.address,
      about: 'It burns in every window of the harbour.',
      ...(row?.version === 2 && { pot: { goesTo: 'pool' } }),
      desk: true,
      launchTxid: 'cd'.repeat(32),
    },
    stats: {
      change24h: row?.change24h,
      volume24h: 3.6e9,
      trades24h: 61,
      buys24h: 48,
      sells24h: 13,
      high24h: 196,
      low24h: 162,
      tradesAll: 1204,
    },
    price: row?.price,
    marketCap: row?.marketCap,
    route: isPool ? 'pool' : at === 4 ? 'listing' : 'ladder',
    liquidity: { kind: isPool ? 'pool' : 'pot', sats: 5.3e9 },
    ...(isPool && { pool: { open: true, address: SELLERS[0], bsv: '5300000000', coins: '2000000' } }),
    ladder: {
      graduated: row?.status === 'graduated',
      sold: (row?.curve.sold ?? 0) * 10,
      total: 1000,
      next: { amt: '80000', price: Math.round(7.36 * RATE) },
    },
    book: { asks },
    trades: asks.map(({ price, coins, sats }, trade) => ({
      t: unixNow() - 12 - trade * 171,
      side: trade === 2 ? 'sell' : 'buy',
      price,
      coins,
      sats,
      who: trade ? SELLERS[trade % 2] : IDENTITY.address,
      txid: 'ef'.repeat(32),
      via: trade === 2 ? 'sellback' : 'ladder',
    })),
    candles: CANDLES,
    frames: ['5m', '15m', '1h', '4h', '1d'],
    frame: query.get('tf') ?? '1h',
  }
}

const STEPS = [80_000, 80_000, 80_000].map((amt, v) => ({
  outpoint: `${'ab'.repeat(32)}_${v}`,
  v,
  amt: String(amt),
  price: Math.round((7.36 + v) * RATE),
  kind: 'open',
  script: '51',
}))

const STAGE: ComponentProps<typeof AppStage> = {
  answers: {
    '/api/markets': { coins: ROWS },
    '/api/rate': { satsPerUsd: RATE },
    '/api/v1/coins': { coins: [{ token: tokenOf(4), creator: IDENTITY.address }] },
    '/api/tokens/held': {
      tokens: [
        {
          protocol: 'bsv-21',
          id: tokenOf(1),
          sym: 'PINE',
          dec: 0,
          confirmed: '48000',
          pending: '0',
          by: [{ addr: IDENTITY.address, confirmed: '48000' }],
        },
      ],
    },
    ...Object.fromEntries(ROWS.map(({ token }, at) => [`/api/market/${token}`, marketOf(at)])),
    [`/api/launch/${'cd'.repeat(32)}`]: { ok: true, txid: 'cd'.repeat(32), steps: STEPS },
    [`/api/launch/${tokenOf(0)}/holders`]: {
      holders: SELLERS.map((addr, at) => ({ rank: at + 1, addr, amount: 9e6 / (at + 1), share: 0.09 / (at + 1) })),
    },
    [`/api/pool/${tokenOf(1)}`]: (query: URLSearchParams) => ({
      shares: { total: '5300000000', locked: '5194000000' },
      position: { shares: '12000000', part: 0.00226, bsv: '12000000', coins: '4500', seats: [] },
      ...(query.has('add') && { addQuote: { coins: '1200', shares: query.get('add') } }),
    }),
  },
  empty: { '/api/markets': { coins: [] } },
  ways: {
    coin: ['$LANTLantern'],
    book: ['$LANTLantern', 'Order book'],
    holders: ['$LANTLantern', 'Holders'],
    about: ['$LANTLantern', 'About'],
    pool: ['$PINEPine'],
    launch: ['Launch'],
    old: ['$BREADDaily'],
  },
  facade: {
    wallet: {
      state: sampleState(),
      identities: [{ sourceId: 'a', label: 'Quenrix', identityAddress: IDENTITY.address, active: true }],
    },
  },
  app: () => <Coins />,
}

export const Sundrel = () => <AppStage {...STAGE} />
