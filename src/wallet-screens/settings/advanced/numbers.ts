// Numbers as they are typed into the advanced settings, held within their limits.
import { clamp } from '#common/numbers.ts'
import { viableFee } from '#common/settings.ts'
import { amountIn, BSV, SATS } from '#common/texts/typed-amount.ts'

/** Satoshis per kilobyte: "" → 100, "6000" → 5000. */
export const feeOf = (text: string): number => viableFee(Number(amountIn(text, SATS)))

/** How many coins are peeled off: "9" → 8, "2.6" → 3. */
export const piecesOf = (text: string): number => clamp(Math.round(Number(text)) || 0, 0, 8)

/** The size of those coins in satoshis: "0.05" → 5000000. */
export const pieceSizeOf = (text: string): number => Number(amountIn(text, BSV))
