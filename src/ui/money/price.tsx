import { bsvAndDollars, formatUsd, SATS_PER_BSV } from '#common/texts/money.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import { useBsvPrice } from '../coins/bsv-price.ts'

/** Returns a function that writes a price as text, for a button or a sentence: 2,000,000 → "0.02 BSV ($0.50)". */
export function usePriceText(): (sats: number) => string {
  const usd = useBsvPrice()?.usd
  return (sats) => bsvAndDollars(sats, usd)
}

/** What something costs in BSV, with the dollars beside it. */
export const Price = ({ sats }: { sats: number }) => usePriceText()(sats)

/**
 * Returns a function that writes the dollars alone, for places that show the BSV in their own way: "$0.50". The
 * function returns null while the price of BSV is unknown.
 */
export function useWorthText(): (sats: number) => string | null {
  const usd = useBsvPrice()?.usd
  return (sats) => (usd ? formatUsd((sats / SATS_PER_BSV) * usd) : null)
}

export const Worth = ({ sats }: { sats: number }) => useWorthText()(sats)

/** The fee for the miners: 80 → "about 80 sats (under $0.01)". */
export function MinersFee({ sats }: { sats: number }) {
  const usd = useBsvPrice()?.usd
  return `about ${groupDigits(sats)} sats${usd ? ` (${formatUsd((sats / SATS_PER_BSV) * usd)})` : ''}`
}
