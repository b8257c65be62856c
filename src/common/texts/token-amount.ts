/**
 * The most decimals that the token standard allows. A service could claim a billion, and that many zeros would fill the
 * memory.
 */
const DECIMALS_MAX = 18

/** A token's decimals as a service states them; 0 if they make no sense. */
export const decimalsIn = (value: unknown): number => {
  const decimals = Number(value ?? 0)
  return Number.isInteger(decimals) && decimals >= 0 && decimals <= DECIMALS_MAX ? decimals : 0
}

/**
 * Turns an amount in a token's smallest unit into whole tokens: ('1234500', 4) → "123.45". Text that is not a whole
 * number stays.
 */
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

/**
 * Converts a decimal text from whole tokens to the smallest unit: ("2.3", 8) → 230000000n. Cuts off any further
 * decimals. Returns 0 for a text that is not a number.
 */
export function wholeUnits(text: string, decimals: number): bigint {
  const [, whole = '', fraction = ''] = /^(\d*)(?:\.(\d*))?$/.exec(text.trim()) ?? []
  return BigInt(whole + fraction.slice(0, decimals).padEnd(decimals, '0') || '0')
}
