const cents = new Intl.NumberFormat('en-US', { minimumFractionDigits: 2, maximumFractionDigits: 2 })

/** What satoshis are worth in dollars: "$1,234.50", "<$0.01". Empty if the price is unknown. */
export function usdAboutText(sats: number, rate: number): string {
  if (!(rate > 0)) return ''
  const usd = sats / rate
  return usd >= 0.01 ? `$${cents.format(usd)}` : '<$0.01'
}
