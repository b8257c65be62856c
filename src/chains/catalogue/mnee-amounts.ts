// MNEE, a dollar on BSV. Its amounts are whole units of a thousandth of a cent.
import { cutZeros } from '#common/texts/numbers.ts'
import type { AmountUnit } from '#common/texts/typed-amount.ts'

export const MNEE_TOKEN_ID = 'ae59f3b898ec61acbdb6cc7a245fabeded0c094bf046f35206a3aec60ef88127_0'
/** The inscription that is MNEE's picture. */
export const MNEE_ICON_OUTPOINT = '9c7f7f1788c6382d5ac737a4052334cf150b52d1e46c484ecfb1d6e00184f263_0'
const MNEE_DECIMALS = 5
const UNITS = 10 ** MNEE_DECIMALS
/** How amounts are typed. */
export const MNEE: AmountUnit = { name: 'MNEE', sign: '$', decimals: MNEE_DECIMALS }

/** Rounds to the nearest unit, halves up. */
export const mneeToAtomic = (dollars: number): number => Math.round(Number((dollars * UNITS).toPrecision(15)))
export const mneeFromAtomic = (units: number): number => units / UNITS

/** 1250000 → "12.5". */
export const mneeText = (units: number): string => cutZeros(mneeFromAtomic(units).toFixed(MNEE_DECIMALS))

export interface FeeBand {
  min: number
  max: number
  fee: number
}

/** MNEE's own fee for sending an amount; null if it names none for that amount. */
export const mneeFee = (units: number, fees: readonly FeeBand[]): number | null =>
  fees.find(({ min, max }) => min <= units && units <= max)?.fee ?? null

/** The largest amount that somebody with `held` units can send. MNEE's fee comes out of the same money. */
export const mneeMost = (held: number, fees: readonly FeeBand[]): number =>
  Math.max(0, ...fees.map(({ min, max, fee }) => (min + fee <= held ? Math.min(max, held - fee) : 0)))
