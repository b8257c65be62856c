import type { ReactNode } from 'react'
import { groupDigits } from '#common/texts/numbers.ts'
import { Details } from '#ui/lists/details.tsx'
import { feeText, simpleFee } from './amount.ts'

interface FeeRowProps {
  /** 0 while it is not known. */
  feePerKb: number
  usdPerBsv: number | undefined
  /** Labels of the paying wallets. */
  paidFrom: readonly string[]
  children?: ReactNode
}

/** The network's fee in a few words. The user can unfold more about it. */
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
