import type { TokenHolding } from '#common/types/wallet.ts'
import { Field } from '#ui/controls/field.tsx'
import { commaNote } from './form.ts'

interface AmountFieldProps {
  text: string
  onText: (text: string) => void
  token: TokenHolding | undefined
  disabled: boolean
}

/** An amount of the chosen token. */
export const TokenAmountField = ({ text, onText, token, disabled }: AmountFieldProps) => (
  <Field
    label="Amount"
    placeholder="100"
    inputMode="decimal"
    autoComplete="off"
    value={text}
    disabled={disabled}
    onChange={onText}
    hint={token && commaNote(text, token.decimals, token.symbol)}
    after={token?.symbol}
  />
)
