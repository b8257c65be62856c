import type { ReactNode } from 'react'
import { formatBsv, formatUsd, SATS_PER_BSV } from '#common/texts/money.ts'
import styles from './amount.module.css'

interface AmountProps {
  sats: number
  /** Dollars for 1 BSV; without it, the BSV are shown large. */
  usd: number | null | undefined
  /** Money that came in is green and has a plus; money that went out has a minus. */
  way?: 'in' | 'out'
  /** Larger, so that it can be read across a counter. */
  large?: boolean
  /** Leaves out the line below. */
  alone?: boolean
  /** What the wallet holds besides BSV, added to the line below: "$1,350.00 in other coins". */
  others?: string | null
}

/**
 * The amount that a screen is about: the dollars large, the exact BSV below. Without a price, or for an amount worth
 * less than a cent (except 0), the BSV are large.
 */
export function Amount({ sats, usd, way, large, alone, others }: AmountProps) {
  const worth = usd ? (sats / SATS_PER_BSV) * usd : null
  // Dollars have no digits for less than a cent, only "under $0.01".
  const inDollars = worth !== null && (worth >= 0.01 || sats === 0)
  const digits = inDollars ? formatUsd(worth).slice(1) : formatBsv(sats)
  const exact = inDollars ? formatBsv(sats) : worth === null ? '' : formatUsd(worth)
  const besides = others ? ` · ${others}` : ''
  const sign = way === 'in' ? '+' : way === 'out' ? '−' : ''
  const letters = sign.length + digits.length + (inDollars ? 0.6 : 2.4)
  const look = [styles.amount, way === 'in' && styles.in, large && styles.large].filter(Boolean).join(' ')
  return (
    <div className={look} style={{ '--letters': letters } as object}>
      <p className={styles.hero}>
        <Whole text={`${sign}${inDollars ? '$' : ''}${digits}${inDollars ? '' : ' BSV'}`}>
          {sign}
          {inDollars && <i>$</i>}
          {digits}
          {!inDollars && <i> BSV</i>}
        </Whole>
      </p>
      {!alone && (
        <p className={styles.exact} style={{ '--letters': exact.length + ' BSV'.length + besides.length } as object}>
          {inDollars ? <ExactBsv text={exact} /> : exact}
          {exact ? besides : others}
        </p>
      )}
    </div>
  )
}

/** Lets screen readers say an amount in one piece, not as "5", ".", "13", "599", "412", "BSV". */
const Whole = ({ text, children }: { text: string; children: ReactNode }) => (
  <span data-text={text} className={styles.whole}>
    <span aria-hidden="true">{children}</span>
  </span>
)

/**
 * Shows an amount with gaps that are not copied: "5.13 599 412 BSV". The groups are counted from the point, because
 * zeros at the end are left out.
 */
function ExactBsv({ text }: { text: string }) {
  const [whole = '', fraction = ''] = text.split('.')
  const places = [fraction.slice(0, 2), fraction.slice(2, 5), fraction.slice(5)]
  const groups = fraction.length > 4 ? places.filter(Boolean) : [fraction]
  return (
    <Whole text={`${text} BSV`}>
      {whole}
      {fraction && '.'}
      {groups.map((group, at) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a group is its place.
        <span key={at} className={at ? styles.group : undefined}>
          {group}
        </span>
      ))}{' '}
      BSV
    </Whole>
  )
}
