/** The most that the token standard has. A billion of them would fill the memory with zeros. */
const DECIMALS_MAX = 18

/** A token's decimals as a service names them; 0 for what is none. */
export const decimalsIn = (value: unknown): number => {
  const decimals = Number(value ?? 0)
  return Number.isInteger(decimals) && decimals >= 0 && decimals <= DECIMALS_MAX ? decimals : 0
}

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

/** Whole units of plain decimal text, digit by digit: ("2.3", 8) → 230000000n. Finer digits are cut; 0 when it is no number. */
export function wholeUnits(text: string, decimals: number): bigint {
  const [, whole = '', fraction = ''] = /^(\d*)(?:\.(\d*))?$/.exec(text.trim()) ?? []
  return BigInt(whole + fraction.slice(0, decimals).padEnd(decimals, '0') || '0')
}
