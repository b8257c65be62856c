/*
 * Ties the shared amount field to one token, so that the unit and the check against the holding
 * follow that token. The text stays with the parent form, and this field keeps no state.
 */
import type { TokenHolding } from '#common/types/wallet.ts'
import { AmountField } from '#ui/money/amount-field.tsx'
import { isMoreThanHeld, unitOf } from './form.ts'

interface TokenAmountFieldProps {
  text: string
  onText: (text: string) => void
  token: TokenHolding | undefined
  disabled: boolean
}

/** A field for an amount of the chosen token. */
export const TokenAmountField = ({ text, onText, token, disabled }: TokenAmountFieldProps) => (
  <AmountField
    label="Amount"
    placeholder="100"
    unit={unitOf(token)}
    value={text}
    error={isMoreThanHeld(text, token) ? 'That is more than you hold.' : null}
    disabled={disabled}
    onChange={onText}
  />
)
