import type { ComponentProps } from 'react'
import { AmountField } from './amount-field.tsx'
import { useWorthText } from './price.tsx'

/** What somebody asks or offers, in dollars, BSV or satoshis. Whoever takes one for the other sees below it what it is worth. */
export function PriceField({ unit, means, ...rest }: ComponentProps<typeof AmountField>) {
  const worth = useWorthText()
  const isDollars = unit.sign !== undefined
  return <AmountField {...rest} unit={unit} means={means ?? ((sats) => !isDollars && worth(Number(sats)))} />
}
