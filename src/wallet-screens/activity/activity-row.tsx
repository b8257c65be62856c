import { explorerTxUrl } from '#common/addresses/explorer-pages.ts'
import { activityWhen } from '#common/texts/ages.ts'
import { shortMiddle } from '#common/texts/short-text.ts'
import type { ActivityEntry } from '#common/types/activity.ts'
import { openExternalUrl } from '#ui/open-external.ts'
import styles from './activity.module.css'
import { activityAmount, activityGlyph, activityTitle } from './line-texts.ts'

interface ActivityRowProps {
  line: ActivityEntry
  usdPerBsv: number | undefined
  /** The whole row leads to the transaction. */
  compact?: boolean
  isPart?: boolean | undefined
  unfolded?: boolean
  onFold?: () => void
}

const openTx = (txid: string) => openExternalUrl(explorerTxUrl(txid))

/** One line of the history: a run unfolds, anything else leads to its transaction. */
export function ActivityRow({ line, usdPerBsv, compact = false, isPart, unfolded = false, onFold }: ActivityRowProps) {
  const { txid, count = 1, what, detail, kind, counterparty, house, time } = line
  const isRun = count > 1 && !isPart
  const amount = activityAmount(line, usdPerBsv)
  const paid = !compact && kind === 'sent' && !what && !detail && counterparty
  const about = [paid && `to ${shortMiddle(counterparty)}`, detail, house && 'the house paid']
    .filter(Boolean)
    .join(' · ')
  const press = compact
    ? { title: 'See it on chain', onClick: () => openTx(txid) }
    : isRun
      ? { title: unfolded ? 'Fold it up' : 'See each one', 'aria-expanded': unfolded, onClick: onFold }
      : { title: `See ${txid.slice(0, 10)}… on chain`, onClick: () => openTx(txid) }
  return (
    <button type="button" className={isPart ? `${styles.row} ${styles.part}` : styles.row} {...press}>
      <span className={styles.glyph} aria-hidden="true">
        {activityGlyph(line)}
      </span>
      <span className={styles.what}>
        <b>
          {isRun && !compact && <span aria-hidden="true">{unfolded ? '▾ ' : '▸ '}</span>}
          {activityTitle(line)}
        </b>
        <small>{about || (!isRun && !compact ? `${txid.slice(0, 10)}…` : ' ')}</small>
      </span>
      <span className={styles.side}>
        <b className={line.delta > 0 ? styles.in : undefined}>{amount?.bsv}</b>
        <small>
          {amount?.usd && `${amount.usd} · `}
          <span className={time ? undefined : styles.pending}>{activityWhen(line)}</span>
        </small>
      </span>
    </button>
  )
}
