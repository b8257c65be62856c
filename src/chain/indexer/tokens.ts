// What the indexer says about BSV-21 tokens.
import { pick } from '#common/json.ts'
import { decimalsIn } from '#common/texts/token-amount.ts'
import type { TokenHolding } from '#common/types/wallet.ts'
import { indexerGet, indexerRows } from './requests.ts'
import { nameIn, textIn, wholeNumber } from './rows.ts'

/** What an address holds of each BSV-21 token, pending amounts included. */
export async function bsv21BalancesOf(address: string, sourceId: string): Promise<TokenHolding[]> {
  return (await indexerRows(`/bsv20/${address}/balance`)).flatMap((row) => {
    const id = nameIn(pick(row, 'id'))
    const part = (name: string) => wholeNumber(pick(row, 'all', name)) ?? 0n
    const amount = part('confirmed') + part('pending')
    if (!id || amount <= 0n) return []
    const symbol = nameIn(pick(row, 'sym')) ?? id.slice(0, 8)
    const decimals = decimalsIn(pick(row, 'dec'))
    return [{ id, protocol: 'bsv-21', symbol, amount: String(amount), decimals, sourceId, address }]
  })
}

/**
 * What the indexer says about a token output; null if it does not answer. `status` is 1 for a valid output, -1 for a
 * refused one, and 0 while that is undecided.
 */
export async function bsv21OutpointStatus(outpoint: string): Promise<{ status: number; spent: boolean } | null> {
  const answer = await indexerGet(`/bsv20/outpoint/${outpoint}`).catch(() => null)
  if (answer === null) return null
  return { status: Number(pick(answer, 'status')) || 0, spent: textIn(pick(answer, 'spend')) !== null }
}

/** A token's symbol and decimals; null if the indexer does not say. */
export async function tokenInfo(id: string): Promise<{ sym: string; dec: number } | null> {
  const answer = await indexerGet(`/bsv20/id/${id}`).catch(() => null)
  if (answer === null) return null
  const sym = nameIn(pick(answer, 'sym')) ?? nameIn(pick(answer, 'tick')) ?? id.slice(0, 8)
  return { sym, dec: decimalsIn(pick(answer, 'dec')) }
}
