// Reads the numbers that users type into the advanced settings. Numbers beyond the limits become the nearest limit.
import { clamp } from '#common/numbers.ts'
import { viableFee } from '#common/settings.ts'
import { amountIn, BSV, SATS } from '#common/texts/typed-amount.ts'

/** The fee in satoshis for 1,000 bytes: "" → 100, "6000" → 5000. */
export const feeOf = (text: string): number => viableFee(Number(amountIn(text, SATS)))

/** The most coins that are split off the change: "9" → 8, "2.6" → 3. */
export const piecesOf = (text: string): number => clamp(Math.round(Number(text)) || 0, 0, 8)

/** The size in satoshis of a coin that is split off the change: "0.05" → 5000000. */
export const pieceSizeOf = (text: string): number => Number(amountIn(text, BSV))
