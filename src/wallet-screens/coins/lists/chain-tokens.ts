// The tokens that the wallet holds on other chains, as the coins' dialogs list them.
import type { ChainToken } from '#chains/catalogue/chain-token.ts'
import { CHAIN_COINS } from '#chains/catalogue/coins.ts'
import type { ChainId } from '#common/types/facade-services.ts'
import type { ChainHoldings } from '#ui/coins/use-chain-balances.ts'

type Known = Pick<ChainHoldings, 'balances' | 'prices' | 'tokens'>

const USDC = { icon: './brand/usdc-icon.svg', sym: 'USDC', name: 'USD Coin' }

/**
 * Returns the tokens on one chain. The amount of USDC comes from `balances` or, if it is not known there, from the list
 * in `tokens`.
 */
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

/** Whether some of the wallet's money on this chain could not be read. */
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

/** The tokens on a chain that are known from a trusted list. Anybody could have sent the others. */
export const knownTokens = (known: Known, key: ChainToken['chain'] | null): ChainToken[] =>
  key ? chainTokenRows(known, key).filter((row) => row.known) : []

/** What the wallet's balance of a coin is worth in dollars; null if that is unknown. */
export function worthOf({ balances, prices }: Omit<Known, 'tokens'>, chain: ChainId): number | null {
  const balance = balances?.[chain]
  if (!balance) return null
  const price = prices[chain]
  return Number(balance) === 0 ? 0 : price ? Number(balance) * price : null
}

/** What the tokens are worth together, in dollars. */
export const worthOfTokens = (tokens: readonly ChainToken[]): number =>
  tokens.reduce((sum, { usd }) => sum + (usd ?? 0), 0)
