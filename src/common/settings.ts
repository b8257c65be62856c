import { as, count, flag, like, listOf, MISFIT, maybe, number, or, record, type Shape, text } from './shape.ts'
import { isPathPattern } from './texts/path-pattern.ts'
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

const GAP_MAX = 1_000
/** A key that fits into the header of a request. With any other, every request would fail. */
const ApiKey = like(/^[ -~]{0,4000}$/)

/**
 * Reads the settings in a wallet file. Those that are missing get their defaults, and so do those with which the app
 * could not work: a stranger may have made the file.
 */
export const Settings: Shape<WalletSettings> = record({
  feePerKb: viableFee,
  gapLimit: or(
    as(count, (gap) => (gap >= 1 && gap <= GAP_MAX ? gap : MISFIT)),
    DEFAULT_SETTINGS.gapLimit,
  ),
  customTemplates: listOf(record({ pattern: as(text, (path) => (isPathPattern(path) ? path : MISFIT)), label: text })),
  maxAssetsPerAddress: or(count, DEFAULT_SETTINGS.maxAssetsPerAddress),
  appSpendingSourceIds: listOf(text),
  funnelToNative: or(flag, DEFAULT_SETTINGS.funnelToNative),
  fixedReceiveAddress: or(flag, DEFAULT_SETTINGS.fixedReceiveAddress),
  changeSplit: or(record({ pieceSatoshis: number, maxPieces: number }), DEFAULT_SETTINGS.changeSplit),
  advanced: or(flag, DEFAULT_SETTINGS.advanced),
  identitySourceId: maybe(text),
  spendFromAllWallets: maybe(flag),
  noteAppPayments: maybe(flag),
  wocApiKey: maybe(ApiKey),
  indexerApiKey: maybe(ApiKey),
  addressBook: maybe(flag),
})
