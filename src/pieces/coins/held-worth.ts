// Reads the tokens at some addresses, and what they are worth. The reader multiplies the price of one coin, but the
// price of the network's own coins falls while somebody sells many. So their worth is what selling all of them now
// would bring.
import { poolSellProceeds } from '#chain/pools/quotes.ts'
import { within } from '#common/clock.ts'
import { as, count, either, flag, like, or, record } from '#common/shape.ts'
import type { HeldToken } from '#common/types/coins.ts'
import { askReader } from '#reader/answer.ts'
import { readHeldTokens } from '#reader/held-tokens.ts'
import { heldUnits } from '#ui/coins/coins-hub.ts'
import { isOpen, readQuoteForCoins } from './sell-back/quote.ts'

/** How long to wait for a token's worth before the list is shown without it. */
const PATIENCE_MS = 5_000

const Reserve = or(as(either(like(/^\d{1,40}$/), count), BigInt), 0n)
const Pool = record({ open: or(flag, false), bsv: Reserve, coins: Reserve })

/**
 * What all the user's coins of a token are worth together, by token id. `for` is the amount and the reader's own value
 * for it. If either has changed, the value is worked out again.
 */
const known = new Map<string, { for: string; sats: Promise<number | null> }>()

export async function readTokensWithWorth(addresses: readonly string[]): ReturnType<typeof readHeldTokens> {
  const { tokens, failed } = await readHeldTokens(addresses)
  const valued = tokens.map(async (row) => ({ ...row, valueSats: await within(PATIENCE_MS, worthOf(row), null) }))
  return { tokens: await Promise.all(valued), failed }
}

/** What the user's whole amount of a token is worth, in satoshis; null if nobody knows. */
async function worthOf(row: HeldToken): Promise<number | null> {
  const { id, quenrix, valueSats = null } = row
  const units = heldUnits(row)
  // Only the network's own coins have a pool or a pot that buys them. For any other token, take the reader's value.
  if (!quenrix || !valueSats || units === 0n) return valueSats
  const asked = `${units} ${valueSats}`
  const before = known.get(id)
  const worth = before?.for === asked ? before : { for: asked, sats: paidForAll(id, units) }
  known.set(id, worth)
  return worth.sats.catch(() => {
    // The next reading asks again.
    if (known.get(id) === worth) known.delete(id)
    return null
  })
}

/**
 * Returns how many satoshis the coin's pool would pay for `units`. If no pool is open yet, returns what the pot of the
 * coin's launch would pay, or null if the pot buys none of them.
 */
async function paidForAll(id: string, units: bigint): Promise<number | null> {
  const pool = await askReader(`/api/pool/${id}`, Pool, { cache: 'no-store' })
  if (pool.open && pool.coins > 0n) return Number(poolSellProceeds(pool.bsv, pool.coins, units))
  const quote = await readQuoteForCoins(id, units)
  return isOpen(quote) && quote.asked > 0 ? quote.payout : null
}
