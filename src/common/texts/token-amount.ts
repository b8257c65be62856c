import { Failure } from '../errors.ts'
import { withPoint } from './money.ts'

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

/** The smallest units of a typed amount, as whole-number text: ('1,000.5', 2) → "100050". */
export function parseTokenAmount(text: string, decimals: number): string {
  const typed = /^(\d+)(?:\.(\d*))?$/.exec(withPoint(text.trim()))
  const [, whole = '', fraction = ''] = typed ?? []
  if (!typed) throw new Failure('invalid', 'Write the amount as a number, like 1000 or 12.5.')
  if (fraction.length > decimals) {
    const most = decimals > 0 ? `goes to ${decimals} decimal places` : 'has no decimal places'
    throw new Failure('invalid', `This token ${most}.`)
  }
  const units = BigInt(whole + fraction.padEnd(decimals, '0'))
  if (units < 1n) throw new Failure('invalid', 'The amount must be above zero.')
  return String(units)
}

/** Whole units of plain decimal text, digit by digit: ("2.3", 8) → 230000000n. Finer digits are cut; 0 when it is no number. */
export function wholeUnits(text: string, decimals: number): bigint {
  const [, whole = '', fraction = ''] = /^(\d*)(?:\.(\d*))?$/.exec(text.trim()) ?? []
  return BigInt(whole + fraction.slice(0, decimals).padEnd(decimals, '0') || '0')
}
