import { formatBsv } from '#common/texts/money.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import { simpleFee, worthText } from './amount.ts'
import styles from './send.module.css'

interface PaymentSummaryProps {
  /** As typed; empty while it names nobody. */
  to: string
  satoshis: number
  everything: boolean
  /** 0 while it is not known. */
  feePerKb: number
  usdPerBsv: number | undefined
  /** Labels of the paying wallets. */
  paidFrom: readonly string[]
}

/** What is about to happen: the whole receiver, what leaves the wallet, and from where. Its rows stand there from the start. */
export function PaymentSummary({ to, satoshis, everything, feePerKb, usdPerBsv, paidFrom }: PaymentSummaryProps) {
  const fee = feePerKb > 0 ? simpleFee(feePerKb) : 0
  const leaving = everything || satoshis === 0 ? satoshis : satoshis + fee
  // More coins than one, or change in several, cost a little more.
  const about = leaving === satoshis ? '' : '≈ '
  return (
    <section aria-label="This payment" className={styles.summary}>
      <dl>
        <dt>To</dt>
        <dd className={styles.to}>{to || '–'}</dd>
        <dt>Leaves your wallet</dt>
        <dd>
          {leaving > 0 ? `${about}${formatBsv(leaving)} BSV` : '–'}
          {leaving > 0 && usdPerBsv !== undefined && <small>≈ {worthText(leaving, usdPerBsv)}</small>}
        </dd>
      </dl>
      <p>
        {feePerKb > 0 &&
          `Network fee: ${groupDigits(feePerKb)} sat/kB (miner policy), about ${groupDigits(fee)} sat for a simple payment. `}
        {paidFrom.length > 1
          ? `Paid from ${paidFrom.join(', ')} together, as Settings allows. `
          : `Paid from ${paidFrom[0] ?? 'the wallet you are on'} only. `}
        Ordinals and token outputs are never spent as change.
      </p>
    </section>
  )
}
