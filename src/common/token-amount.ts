/** A token amount in its smallest unit, as people read it: ('1234500', 4) → 123.45; text that is no number stays. */
export function formatTokenAmount(amount: string | number | bigint, decimals = 0): string {
  let units: bigint
  try {
    units = BigInt(amount)
  } catch {
    return String(amount)
  }
  if (decimals <= 0) return units.toLocaleString('en-US')
  const digits = String(units < 0n ? -units : units).padStart(decimals + 1, '0')
  const whole = BigInt(digits.slice(0, -decimals)).toLocaleString('en-US')
  const fraction = digits.slice(-decimals).replace(/0+$/, '')
  return `${units < 0n ? '-' : ''}${whole}${fraction && `.${fraction}`}`
}
