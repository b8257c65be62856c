import { formatTokenAmount } from '#common/texts/token-amount.ts'
import type { TokenHolding } from '#common/types/wallet.ts'
import { Select } from '#ui/controls/field.tsx'

interface TokenSelectProps {
  label?: string
  held: readonly TokenHolding[]
  chosen: string
  onChoose: (id: string) => void
  disabled: boolean
}

/** Lets the user pick one of the tokens they hold, and shows how much they have of each. */
export const TokenSelect = ({ label = 'Token', held, chosen, onChoose, disabled }: TokenSelectProps) => (
  <Select
    label={label}
    options={[
      ['', 'pick one'],
      ...held.map(({ id, symbol, amount, decimals }) => {
        return [id, `${symbol} · ${formatTokenAmount(amount, decimals)}`] as const
      }),
    ]}
    value={chosen}
    onChange={onChoose}
    disabled={disabled}
  />
)
