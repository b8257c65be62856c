// What the wallet holds besides its list of BSV coins, for every screen below the provider, and the way to open any of it.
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

/** What is known of everything held. */
export interface Holdings {
  state: WalletState
  /** BSV held, in satoshis. */
  total: number
  ids: readonly Identity[]
  /** The identity that signs; it sends and receives tokens and MNEE. */
  active: Identity | undefined
  /** null until they were read once. */
  rows: readonly HeldToken[] | null
  /** Why the last reading of them failed; the rows are from before then, and may lack some. */
  rowsError: string | null
  /** null until read. */
  mnee: MneeHeld | null
  /** Why the last reading of it failed. */
  mneeError?: string | null
  /** Satoshis for a dollar; 0 while unknown. */
  rate: number
  /** The coins and tokens of the other chains: those of `active` alone. */
  chains: ChainHoldings
  /** Other wallets are shown, too, and may hold some there. */
  hasOtherChains?: boolean
}

export interface CoinsHub extends Holdings {
  /** What all but BSV is worth: "$1,350.00 in other coins"; null for nothing. */
  others: string | null
  /** Reads tokens, MNEE, and the other chains' accounts and balances again. */
  reload(): void
  /** Shows the dialog of an asset; without a tab on the one that makes sense. `payBsv`: its swap begins with BSV to pay. */
  open(asset: AssetRef, tab?: AssetTab, options?: { amount?: string; payBsv?: boolean }): void
  close(): void
}

/** Pays BSV, or everything when `max`; throws when it did not go. `before`: it had gone out then, and nothing was paid now. */
export type SendBsv = (to: string, satoshis: number, max: boolean) => Promise<{ txid?: string; before?: number }>

export const CoinsHubContext = createContext<CoinsHub | null>(null)

/** The hub of the nearest provider; null outside one. */
export const useCoinsHub = (): CoinsHub | null => useContext(CoinsHubContext)

/** What a token row holds, with what the index has not confirmed yet. */
export const heldUnits = ({ confirmed, pending }: HeldToken): bigint => BigInt(confirmed) + BigInt(pending)

export const tokenAmountText = (row: HeldToken): string => formatTokenAmount(heldUnits(row), row.dec)

/** A coin's amount for reading, never more than there is: "1234.56789" → "1,234.5678"; "…" while it is unknown. */
export function formatChainAmount(value: string | null | undefined): string {
  if (value === null || value === undefined) return '…'
  const amount = Number(value)
  if (!Number.isFinite(amount)) return value
  const places = amount >= 1 ? 4 : 6
  return formatTokenAmount(wholeUnits(value, places), places)
}

/** The same to its last digit. */
export const exactChainAmount = (value: string): string => formatTokenAmount(wholeUnits(value, 18), 18)

/** Which list of tokens belongs to a coin. */
export const tokenListKeyOf = (chain: ChainId): ChainToken['chain'] | null =>
  chain === 'sol' || chain === 'eth' || chain === 'hype' ? chain : null

/** Where the dialog of an asset begins: to send what is held, to receive what is not. */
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
