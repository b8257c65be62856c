import type { ComponentProps } from 'react'
import { AmountField } from './amount-field.tsx'
import { useWorthText } from './price.tsx'

/** For a price that somebody asks or offers, in dollars, BSV or satoshis. Its worth stands below, in case they mix up the units. */
export function PriceField({ unit, means, ...rest }: ComponentProps<typeof AmountField>) {
  const worth = useWorthText()
  const isDollars = unit.sign !== undefined
  return <AmountField {...rest} unit={unit} means={means ?? ((sats) => !isDollars && worth(Number(sats)))} />
}
