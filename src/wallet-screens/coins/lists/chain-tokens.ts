// The tokens of another chain as its coin's dialog lists them, with the wallet's own count of USDC.
import type { ChainToken } from '#chains/catalogue/chain-token.ts'
import { CHAIN_COINS } from '#chains/catalogue/coins.ts'
import type { ChainId } from '#common/types/facade-services.ts'
import type { ChainHoldings } from '#ui/coins/use-chain-balances.ts'

type Known = Pick<ChainHoldings, 'balances' | 'prices' | 'tokens'>

const USDC = { icon: './brand/usdc-icon.svg', sym: 'USDC', name: 'USD Coin' }

/** The rows of a chain. The wallet asks the chain itself for its USDC, so that balance takes precedence over the one in the list. */
export function chainTokenRows({ balances, prices, tokens }: Known, key: ChainToken['chain']): ChainToken[] {
  const usdc = CHAIN_COINS.find(({ inside }) => inside === key)?.id
  const balance = (usdc && balances?.[usdc]) ?? null
  const rows = (tokens[key] ?? []).flatMap((row): ChainToken[] => {
    if (!row.open) return [row]
    if (row.open !== usdc || balance === null) return [{ ...row, ...USDC }]
    return Number(balance) > 0 ? [{ ...row, ...USDC, ...counted(balance, prices[usdc]) }] : []
  })
  if (!usdc || balance === null || !(Number(balance) > 0) || rows.some(({ open }) => open === usdc)) return rows
  return [{ chain: key, id: usdc, open: usdc, ...USDC, ...counted(balance, prices[usdc]), ...atExchange(key) }, ...rows]
}

/** Whether something on this chain could not be read, so that what is shown may not be everything. */
export function isPartlyRead(
  { balances, tokens, tokensRead }: Pick<ChainHoldings, 'balances' | 'tokens' | 'tokensRead'>,
  key: ChainToken['chain'] | null,
  coin: ChainId,
): boolean {
  const isListUnread = key !== null && tokensRead && (tokens[key] === null || tokens.partly?.includes(key) === true)
  return isListUnread || balances?.[coin] === null
}

const counted = (balance: string, price = 1) => ({ amount: balance, usd: Number(balance) * price, known: true })
const atExchange = (key: ChainToken['chain']) => (key === 'hype' ? { exchange: true as const } : {})

/** The known tokens that are listed with a coin. */
export const knownTokens = (known: Known, key: ChainToken['chain'] | null): ChainToken[] =>
  key ? chainTokenRows(known, key).filter((row) => row.known) : []

/** What a balance is worth in dollars; null while nobody knows. */
export function worthOf({ balances, prices }: Omit<Known, 'tokens'>, chain: ChainId): number | null {
  const balance = balances?.[chain]
  if (!balance) return null
  const price = prices[chain]
  return Number(balance) === 0 ? 0 : price ? Number(balance) * price : null
}

/** In dollars. */
export const worthOfTokens = (tokens: readonly ChainToken[]): number =>
  tokens.reduce((sum, { usd }) => sum + (usd ?? 0), 0)
