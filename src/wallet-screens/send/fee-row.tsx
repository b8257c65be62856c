import type { ReactNode } from 'react'
import { groupDigits } from '#common/texts/numbers.ts'
import { Details } from '#ui/lists/details.tsx'
import { feeText, simpleFee } from './amount.ts'

interface FeeRowProps {
  /** The fee for 1,000 bytes in satoshis; 0 while it is unknown. */
  feePerKb: number
  usdPerBsv: number | undefined
  /** The names of the wallets that pay. */
  paidFrom: readonly string[]
  children?: ReactNode
}

/** A line with the fee of a simple payment. The user can unfold it to read more. */
export function FeeRow({ feePerKb, usdPerBsv, paidFrom, children }: FeeRowProps) {
  const fee = simpleFee(feePerKb)
  return (
    <Details name="Fee" value={feePerKb > 0 ? feeText(fee, usdPerBsv) : 'a little'}>
      {feePerKb > 0 && (
        <p>
          Network fee: {groupDigits(feePerKb)} sat/kB (miner policy), about {groupDigits(fee)} sat for a simple payment.
        </p>
      )}
      <p>
        {paidFrom.length > 1
          ? `Paid from ${paidFrom.join(', ')} together, as Settings allows. `
          : `Paid from ${paidFrom[0] ?? 'the wallet you are on'} only. `}
        Ordinals and token outputs are never spent as change.
      </p>
      {children}
    </Details>
  )
}
