// How each launched coin trades now: from its pool, off its ladder, or by listings.
import { toHex } from '#common/bytes.ts'
import type { Ledger } from '../../../ledger/ledger.ts'
import { carried } from '../../ordinals/carried.ts'
import { outpointOf, tokenFacts } from '../../ordinals/rows.ts'
import { deployOf, outputsOf, tokenHeldIn } from '../../ordinals/tokens.ts'
import { launchOf } from './launches.ts'
import { poolOf } from './pool-book.ts'

/** What is for sale, cheapest coin first: steps of the ladder, and what people list. */
function asksOf(ledger: Ledger, token: string, unit: number, ladder: ReadonlySet<string>) {
  const asks = outputsOf(ledger, token).flatMap((output) => {
    const { price: sats, owner } = carried(output)
    const held = tokenHeldIn(output)
    if (output.spentBy || sats === null || !held) return []
    const outpoint = outpointOf(output)
    const via = ladder.has(outpoint) ? 'ladder' : 'listing'
    const [script, coins] = [toHex(output.script), String(held.amt)]
    return [{ via, outpoint, script, price: (sats * unit) / Number(coins), coins, sats, seller: owner }]
  })
  return asks.sort((a, b) => a.price - b.price)
}

/** The market page of a coin that was launched or has a pool; null for any other token. */
export function marketOf(ledger: Ledger, token: string) {
  const launch = launchOf(ledger, token)
  const pool = poolOf(ledger, token)
  if (!deployOf(ledger, token) || (!launch && !pool)) return null
  const { sym, dec } = tokenFacts(ledger, token)
  const steps = launch?.steps ?? []
  const asks = asksOf(ledger, token, 10 ** dec, new Set(steps.map(({ outpoint }) => outpoint)))
  const spot = pool && (Number(pool.bsv) * 10 ** dec) / Number(pool.coins)
  const price = spot ?? asks[0]?.price
  return {
    coin: { token, symbol: sym, decimals: dec, launchTxid: launch?.txid ?? '' },
    route: pool ? 'pool' : steps.some(({ kind }) => kind === 'open') ? 'ladder' : 'listing',
    ...(pool && { pool: { bsv: String(pool.bsv), coins: String(pool.coins) } }),
    ...(launch && { ladder: { sold: steps.filter(({ kind }) => kind === 'sold').length, total: steps.length } }),
    book: { asks },
    ...(price !== undefined && { price }),
  }
}
