import type { ComponentProps } from 'react'
import { AmountField } from './amount-field.tsx'
import { useWorthText } from './price.tsx'

/**
 * A field for a price that somebody asks or offers, in dollars, BSV or satoshis. If it is not typed in dollars, its
 * worth in dollars stands below, in case somebody mixes up the units.
 */
export function PriceField({ unit, means, ...rest }: ComponentProps<typeof AmountField>) {
  const worth = useWorthText()
  const isDollars = unit.sign !== undefined
  return <AmountField {...rest} unit={unit} means={means ?? ((sats) => !isDollars && worth(Number(sats)))} />
}
