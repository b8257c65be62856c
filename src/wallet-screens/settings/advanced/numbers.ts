// Numbers as they are typed into the advanced settings, held within their limits.

import { MIN_VIABLE_FEE_PER_KB } from '#common/settings.ts'
import { SATS_PER_BSV } from '#common/texts/money.ts'

const within = (least: number, value: number, most: number): number => Math.min(most, Math.max(least, value))

const roundedOf = (number: number): number => Math.round(number) || 0

/** Satoshis per kilobyte: "" → 100, "6000" → 5000. */
export const feeOf = (text: string): number =>
  within(MIN_VIABLE_FEE_PER_KB, roundedOf(Number(text)) || MIN_VIABLE_FEE_PER_KB, 5_000)

/** How many coins are peeled off: "9" → 8, "2.6" → 3. */
export const piecesOf = (text: string): number => within(0, roundedOf(Number(text)), 8)

/** Their size in satoshis: "0.05" → 5000000. */
export const pieceSizeOf = (bsv: string): number => Math.max(0, roundedOf(Number(bsv) * SATS_PER_BSV))
