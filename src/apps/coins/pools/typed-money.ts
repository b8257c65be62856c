import { useState } from 'react'
import { MONEY_UNITS, satsOf } from '#common/texts/typed-money.ts'
import { type TypedMoney, textIn, unitOf } from '#pieces/coins/trade/typed.ts'

/** The state of a field for dollars, or for BSV while the rate is unknown. It shows `start` until somebody types. */
export function useTypedMoney(rate: number, start = '') {
  const [typed, setTyped] = useState<TypedMoney | null>(null)
  const unit = unitOf(rate)
  const text = typed ? textIn(typed, unit) : start
  return {
    unit: MONEY_UNITS[unit],
    text,
    sats: satsOf(text, unit, rate),
    type: (next: string) => setTyped({ text: next, unit }),
  }
}

/** The least money that can go into a pool, in satoshis. */
export const LEAST_SATS = 1_000
