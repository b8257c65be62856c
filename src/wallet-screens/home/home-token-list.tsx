import type { ReactNode } from 'react'
import { MNEE_ICON_OUTPOINT, MNEE_TOKEN_ID } from '#chains/catalogue/mnee-amounts.ts'
import { formatBsv, formatUsdAmount } from '#common/texts/money.ts'
import { formatTokenAmount } from '#common/texts/token-amount.ts'
import type { AssetRef, AssetTab, HeldToken } from '#common/types/coins.ts'
import { picUrl } from '#people/pictures/references.ts'
import { Button } from '#ui/controls/button.tsx'
import { Notice } from '#ui/notice.tsx'
import { Spinner } from '#ui/spinner.tsx'
import { HoldingRow } from './holding-row.tsx'
import styles from './home-tokens.module.css'

interface HomeTokenListProps {
  /** BSV held, in satoshis; null before the first reading. */
  total: number | null
  /** Satoshis for a dollar; 0 while unknown. */
  rate: number
  /** null while it is unknown. */
  mnee: { dollars: number } | null
  /** null while they are being read. */
  rows: readonly HeldToken[] | null
  /** Why the last reading of them failed, and how to try again; `rows` are from before then. */
  rowsError?: string | null
  onReadAgain?: () => void
  /** The rows of the other chains' coins. */
  chains?: ReactNode
  onOpen: (asset: AssetRef, tab?: AssetTab) => void
  onManage: () => void
}

/** What the wallet holds: BSV, dollars, the other chains' coins, then tokens by their worth. */
export function HomeTokenList(props: HomeTokenListProps) {
  const { total, rate, mnee, rows, rowsError, chains, onReadAgain, onOpen, onManage } = props
  const worth = (satoshis: number) => (rate > 0 ? formatUsdAmount(satoshis / rate) : undefined)
  return (
    <section aria-label="What you hold">
      <ul className={styles.list}>
        <HoldingRow
          title="BSV: receive, send, swap"
          src="./brand/bsv-icon.svg"
          letter="B"
          name="Bitcoin SV"
          line="BSV"
          amount={total === null ? '…' : formatBsv(total)}
          worth={total === null ? undefined : worth(total)}
          onPress={() => onOpen({ kind: 'bsv' })}
        />
        <HoldingRow
          title="MNEE: receive, send"
          src={picUrl(MNEE_ICON_OUTPOINT)}
          letter="$"
          name="MNEE"
          line="dollars on BSV"
          amount={mnee ? formatUsdAmount(mnee.dollars) : '…'}
          worth="MNEE"
          onPress={() => onOpen({ kind: 'mnee' })}
        />
        {chains}
        {byWorth(rows ?? []).map(({ id, sym, icon, protocol, confirmed, pending, dec, valueSats }) => (
          <HoldingRow
            key={id}
            title={`$${sym}: receive, send, swap`}
            src={picUrl(icon)}
            letter={sym}
            name={`$${sym}`}
            line={protocol.toUpperCase()}
            amount={formatTokenAmount(BigInt(confirmed) + BigInt(pending), dec)}
            worth={valueSats ? worth(valueSats) : undefined}
            onPress={() => onOpen({ kind: 'token', id })}
          />
        ))}
      </ul>
      {rowsError && (
        <div className={styles.unread}>
          <Notice tone="warn">
            {rows ? 'Your tokens may be out of date:' : 'Your tokens are not shown:'} they could not be read just now.
          </Notice>
          <Button onClick={onReadAgain}>Try again</Button>
        </div>
      )}
      {!rows && !rowsError && (
        <p className={styles.reading}>
          <Spinner label="Reading your tokens…" />
        </p>
      )}
      <footer className={styles.foot}>
        <Button kind="quiet" onClick={() => onOpen({ kind: 'bsv' }, 'swap')}>
          ⇄ Swap
        </Button>
        <Button kind="quiet" onClick={onManage}>
          Manage tokens →
        </Button>
      </footer>
    </section>
  )
}

/** Without MNEE, which has a row of its own; tokens of unknown worth come last. */
export const byWorth = (rows: readonly HeldToken[]): HeldToken[] =>
  rows.filter(({ id }) => id !== MNEE_TOKEN_ID).sort((a, b) => (b.valueSats ?? -1) - (a.valueSats ?? -1))
