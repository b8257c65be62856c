import { Failure } from '#common/errors.ts'
import { plainAmount } from '#common/texts/typed-amount.ts'

/** A typed amount in the coin's smallest unit: toUnits('1.5', 9) → 1500000000n. */
export function toUnits(text: string, decimals: number): bigint {
  const typed = /^(\d*)(?:\.(\d*))?$/.exec(text.trim())
  const [, whole = '', fraction = ''] = typed ?? []
  if (whole + fraction === '') throw new Failure('invalid', 'That is not an amount.')
  if (fraction.length > decimals) throw new Failure('invalid', `That coin goes to ${decimals} places.`)
  return BigInt(whole + fraction.padEnd(decimals, '0'))
}

/** An amount in the smallest unit as a decimal text without needless zeros: fromUnits(890880n, 9) → "0.00089088". */
export const fromUnits = (units: bigint, decimals: number): string =>
  units < 0n ? `-${fromUnits(-units, decimals)}` : plainAmount(units, { decimals })
