import { cutZeros } from '#common/texts/numbers.ts'
import { amountIn, USD } from '#common/texts/typed-amount.ts'

const LEAST_CENTS = 100n
const MOST_CENTS = 9_999_999n

/**
 * Whether the user can buy coins for the typed number of dollars. An empty text is fine, too: the user then chooses the
 * amount on the buy page.
 */
export function isDollarsToBuy(text: string): boolean {
  const cents = amountIn(text, USD)
  return text.trim() === '' || (cents >= LEAST_CENTS && cents <= MOST_CENTS)
}

/** The SOL to leave in the wallet for Solana's fees. */
const FEES_SOL = 0.002
const LEAST_SOL = 0.003

/** How much of the bought SOL to swap to BSV: "0.5" → "0.498". Empty if there is not enough to swap. */
export function swapAmountAfterBuy(amount: string): string {
  const bought = Number(amount)
  if (!(bought > LEAST_SOL) || !Number.isFinite(bought)) return ''
  // Round down to six decimal places: write nine, and cut off the last three.
  return cutZeros((bought - FEES_SOL).toFixed(9).slice(0, -3))
}
