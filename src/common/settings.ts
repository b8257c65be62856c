import type { WalletSettings } from './types/wallet.ts'

/** The lowest fee rate, in satoshis per 1,000 bytes. */
export const MIN_VIABLE_FEE_PER_KB = 100
/** The highest fee rate that the wallet takes from a service, a wallet file or the user's settings. */
const MAX_FEE_PER_KB = 5_000

export const SHORTEST_PASSWORD = 8
/** At most this many pieces move in one transaction. */
export const PIECES_A_TRANSACTION = 250

/** The settings of a new wallet. Copy them before you change any. */
export const DEFAULT_SETTINGS: Readonly<WalletSettings> = {
  feePerKb: 100,
  gapLimit: 20,
  customTemplates: [],
  maxAssetsPerAddress: 5_000,
  appSpendingSourceIds: [],
  funnelToNative: true,
  fixedReceiveAddress: true,
  changeSplit: { pieceSatoshis: 10_000_000, maxPieces: 4 },
  advanced: false,
}

/** The fee rate within its limits; the lowest one if it is not a number. */
export const viableFee = (feePerKb: unknown): number =>
  typeof feePerKb === 'number' && Number.isFinite(feePerKb)
    ? Math.min(MAX_FEE_PER_KB, Math.max(feePerKb, MIN_VIABLE_FEE_PER_KB))
    : MIN_VIABLE_FEE_PER_KB
