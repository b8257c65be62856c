import { cutZeros } from '#common/texts/numbers.ts'
import { amountIn, USD } from '#common/texts/typed-amount.ts'

const LEAST_CENTS = 100n
const MOST_CENTS = 9_999_999n

/** Whether a purchase for this many dollars can be started. If nothing is typed, the amount is chosen on the buy page. */
export function isDollarsToBuy(text: string): boolean {
  const cents = amountIn(text, USD)
  return text.trim() === '' || (cents >= LEAST_CENTS && cents <= MOST_CENTS)
}

/** Stays behind for Solana's fees. */
const FEES_SOL = 0.002
const LEAST_SOL = 0.003

/** The SOL to swap after a purchase for BSV: "0.5" → "0.498"; empty if too little came. */
export function swapAmountAfterBuy(amount: string): string {
  const bought = Number(amount)
  if (!(bought > LEAST_SOL) || !Number.isFinite(bought)) return ''
  // Writes nine decimal places, which rounds nothing away, and cuts off the last three.
  return cutZeros((bought - FEES_SOL).toFixed(9).slice(0, -3))
}
