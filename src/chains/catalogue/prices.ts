import { now } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { hosts } from '#common/hosts.ts'
import { pick } from '#common/json.ts'
import { readStoredJson, writeStoredJson } from '#common/storage/storage.ts'
import type { ChainId } from '#common/types/facade-services.ts'
import { CHAIN_COINS } from './coins.ts'
import { fetchJson } from './fetch-json.ts'

/** The dollar price of each coin. Coins without a price are missing. */
export type ChainPrices = Partial<Record<ChainId, number>>

interface PriceTable {
  at: number
  p: ChainPrices
}

const KEY = 'quenrix.chainPrices.v1'
const FRESH_MS = 300_000

let table: PriceTable | null = null
let asking: Promise<ChainPrices> | null = null

const isPrice = (value: unknown): value is number => typeof value === 'number' && value > 0 && Number.isFinite(value)

/**
 * Reads the coins' prices from a service's answer, or from what was stored. `keyOf` returns the path to a coin's price.
 */
function pricesIn(record: unknown, keyOf: (coin: (typeof CHAIN_COINS)[number]) => string[]): ChainPrices {
  const prices = CHAIN_COINS.map((coin) => [coin.id, pick(record, ...keyOf(coin))] as const)
  return Object.fromEntries(prices.filter(([, price]) => isPrice(price)))
}

function stored(): PriceTable | null {
  const kept = readStoredJson(KEY)
  const at = pick(kept, 'at')
  return typeof at === 'number' ? { at, p: pricesIn(kept, ({ id }) => ['p', id]) } : null
}

async function ask(): Promise<ChainPrices> {
  const ids = CHAIN_COINS.map(({ gecko }) => gecko).join(',')
  const answer = await fetchJson(`${hosts.prices}/api/v3/simple/price?ids=${ids}&vs_currencies=usd`)
  const p = pricesIn(answer, ({ gecko }) => [gecko, 'usd'])
  // "Too many requests" may come as an ordinary answer without prices: that must not replace the prices that are known.
  if (Object.keys(p).length === 0) throw new Failure('busy', 'The price service named no prices.')
  table = { at: now(), p }
  writeStoredJson(KEY, table)
  return p
}

/** The coins' dollar prices, at most five minutes old. */
export async function fetchChainPrices(): Promise<ChainPrices> {
  table ??= stored()
  if (table && Math.abs(now() - table.at) < FRESH_MS) return table.p
  asking ??= ask().finally(() => {
    asking = null
  })
  return asking
}
