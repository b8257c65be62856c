/** An amount of a RUN token as a person reads it: 1234567 with 2 decimals → "12,345.67". */
export function runAmount(amount: number | null, decimals: number | null): string | null {
  if (amount === null) return null
  if (!decimals || decimals < 0) return amount.toLocaleString('en-US')
  return (amount / 10 ** decimals).toLocaleString('en-US', { maximumFractionDigits: Math.min(decimals, 8) })
}
