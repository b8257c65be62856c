// Tells every screen below the provider what money the wallet holds, and opens the dialogs of coins and tokens.
import { createContext, useContext } from 'react'
import type { ChainToken } from '#chains/catalogue/chain-token.ts'
import type { MneeHeld } from '#chains/catalogue/mnee-reader.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import { formatTokenAmount, wholeUnits } from '#common/texts/token-amount.ts'
import type { AssetRef, AssetTab, HeldToken } from '#common/types/coins.ts'
import type { ChainId } from '#common/types/facade-services.ts'
import type { Identity } from '#common/types/facade-wallet.ts'
import type { WalletState } from '#common/types/wallet.ts'
import type { ChainHoldings } from './use-chain-balances.ts'

/** The money that the wallet holds, as far as it has been read: BSV, tokens, and coins of other chains. */
export interface Holdings {
  state: WalletState
  /** BSV held, in satoshis. */
  total: number
  ids: readonly Identity[]
  /** The identity that signs, and that sends and receives tokens and MNEE. Undefined while it is not known. */
  active: Identity | undefined
  /** The tokens on BSV; null until a list of them is known. */
  rows: readonly HeldToken[] | null
  /** Why the last reading of the tokens failed, wholly or in part; `rows` may then be old or incomplete. */
  rowsError: string | null
  /** How much of the dollar token MNEE the wallet holds; null until this has been read. */
  mnee: MneeHeld | null
  /** Why the last reading of MNEE failed. */
  mneeError?: string | null
  /** Satoshis for a dollar; 0 while unknown. */
  rate: number
  /** What the identity `active` holds on other chains. */
  chains: ChainHoldings
  /** Whether the other shown wallets may hold something on other chains, too. `chains` doesn't include that. */
  hasOtherChains?: boolean
}

export interface CoinsHub extends Holdings {
  /** What the wallet holds besides BSV, in words: "$1,350.00 in other coins"; null if there seems to be nothing. */
  others: string | null
  /** Reads tokens, MNEE, prices, and the other chains' accounts and balances again. */
  reload(): void
  /**
   * Opens the dialog of a coin or token. Without `tab`, it opens on the tab that `firstTab` returns. With `payBsv`, the
   * tab for swaps starts with BSV as the coin to pay with.
   */
  open(asset: AssetRef, tab?: AssetTab, options?: { amount?: string; payBsv?: boolean }): void
  close(): void
}

/**
 * Pays `satoshis` to an address; if `max` is true, pays the whole balance. Throws unless it is certain that the payment
 * was sent. If the same payment had already gone out without the user hearing of it, nothing is paid now, and `before`
 * is its time in unix milliseconds.
 */
export type SendBsv = (to: string, satoshis: number, max: boolean) => Promise<{ txid?: string; before?: number }>

export const CoinsHubContext = createContext<CoinsHub | null>(null)

/** The hub of the nearest provider; null outside one. */
export const useCoinsHub = (): CoinsHub | null => useContext(CoinsHubContext)

/** How much of a token the wallet holds, including what is not confirmed yet. */
export const heldUnits = ({ confirmed, pending }: HeldToken): bigint => BigInt(confirmed) + BigInt(pending)

export const tokenAmountText = (row: HeldToken): string => formatTokenAmount(heldUnits(row), row.dec)

/**
 * A coin's amount as people read it, rounded down: "1234.56789" → "1,234.5678". Returns "…" while the amount is
 * unknown.
 */
export function formatChainAmount(value: string | null | undefined): string {
  if (value === null || value === undefined) return '…'
  const amount = Number(value)
  if (!Number.isFinite(amount)) return value
  const places = amount >= 1 ? 4 : 6
  return formatTokenAmount(wholeUnits(value, places), places)
}

/** A coin's amount with all its digits. */
export const exactChainAmount = (value: string): string => formatTokenAmount(wholeUnits(value, 18), 18)

/** Which list of tokens belongs to a chain; null if the chain has none. */
export const tokenListKeyOf = (chain: ChainId): ChainToken['chain'] | null =>
  chain === 'sol' || chain === 'eth' || chain === 'hype' ? chain : null

/** The tab that an asset's dialog opens on: "send" if the wallet holds any of the asset, otherwise "receive". */
export function firstTab({ total, mnee, rows, chains }: Holdings, asset: AssetRef): AssetTab {
  const holds = () => {
    switch (asset.kind) {
      case 'bsv':
        return total > 0
      case 'mnee':
        return (mnee?.dollars ?? 0) > 0
      case 'token':
        return (rows ?? []).some((row) => row.id === asset.id && heldUnits(row) > 0n)
      case 'chain':
        return Number(chains.balances?.[asset.chain]) > 0
    }
  }
  return holds() ? 'send' : 'receive'
}

/** "1 token", "1,200 tokens". */
export const tokenCount = (count: number): string => `${groupDigits(count)} ${count === 1 ? 'token' : 'tokens'}`
