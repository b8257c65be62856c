import { useState } from 'react'
import { satsOf, type TypedMoney, textIn, unitOf } from '#pieces/coins/trade/typed.ts'

/** A field for dollars, or for BSV while their rate is unknown. `start` stands in it until somebody types. */
export function useTypedMoney(rate: number, start = '') {
  const [typed, setTyped] = useState<TypedMoney | null>(null)
  const unit = unitOf(rate)
  const text = typed ? textIn(typed, unit) : start
  return { unit, text, sats: satsOf(text, rate), type: (next: string) => setTyped({ text: next, unit }) }
}

/** The least that goes into a pool. */
export const LEAST_SATS = 1_000
