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

/** One of the tokens held, with how much there is. */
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
