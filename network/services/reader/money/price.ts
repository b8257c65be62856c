/*
 * Answers with the price in dollars, a day's line made up from that price and its change, and the
 * whole sats one dollar buys.
 */
import { now } from '#common/clock.ts'
import type { Routes } from '../../../service.ts'
import type { World } from '../../../world.ts'

const HOURS = 24

/** A day that ends at today's price: the same gentle waves each time. */
const dayUpTo = (usd: number, change24h: number): number[] =>
  Array.from({ length: HOURS }, (_, hour) => {
    // Falls from 1 to 0, so the waves fade out. At 50 dollars and a change of 10 the line starts
    // at 45.
    const left = 1 - hour / (HOURS - 1)
    return Number((usd * (1 - (left * change24h) / 100 + Math.sin(hour) * left * 0.01)).toFixed(4))
  })

export const priceRoutes = ({ price }: World): Routes => ({
  'GET /api/price': () => ({
    usd: price.usd,
    change24h: price.change24h,
    line: dayUpTo(price.usd, price.change24h),
    at: Math.floor(now() / 1000),
    source: 'the local network',
  }),
  'GET /api/rate': () => ({ satsPerUsd: Math.round(100_000_000 / price.usd) }),
})
