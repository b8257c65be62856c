import { type ReactNode, useState } from 'react'
import type { AssetRef, AssetTab, HeldToken } from '#common/types/coins.ts'
import { CoinMark } from '#ui/coins/coin-mark.tsx'
import { Button } from '#ui/controls/button.tsx'
import { Icon } from '#ui/icon.tsx'
import { LongRows } from '#ui/lists/long-rows.tsx'
import { Row } from '#ui/lists/row.tsx'
import { Notice } from '#ui/notice.tsx'
import { useOnline } from '#ui/page/use-online.ts'
import { Spinner } from '#ui/spinner.tsx'
import { bsvHolding, type Holding, mneeHolding, tokenHoldings } from './holding.ts'
import styles from './home-tokens.module.css'

interface HomeTokenListProps {
  /** The satoshis that the wallet holds; null until the wallet was read once. */
  total: number | null
  /** Satoshis for a dollar; 0 while unknown. */
  rate: number
  /** The MNEE that the wallet holds; null while that is unknown. */
  mnee: { dollars: number } | null
  /** Why the last reading of MNEE failed. */
  mneeError?: string | null
  /** The tokens; null until a list of them is known. */
  rows: readonly HeldToken[] | null
  /** Why some or all tokens could not be read the last time. `rows` may then be out of date. */
  rowsError?: string | null
  onReadAgain?: () => void
  /** The coins of other chains. */
  chains?: readonly Holding[]
  /** A note about coins of other chains: why they are missing, or which wallet's coins are shown. */
  noChains?: ReactNode
  onOpen: (asset: AssetRef, tab?: AssetTab) => void
  onManage: () => void
}

/**
 * Lists what the wallet holds: BSV, MNEE, coins of other chains, and tokens. Folds what could not be read into one
 * line, and what is empty or still being read into another.
 */
export function HomeTokenList(props: HomeTokenListProps) {
  const { total, rate, mnee, mneeError, rows, rowsError, chains = [], noChains, onReadAgain, onOpen, onManage } = props
  const online = useOnline()
  const all = [bsvHolding(total, rate), mneeHolding(mnee, mneeError), ...chains, ...tokenHoldings(rows ?? [], rate)]
  const held = all.filter(({ isHeld }) => isHeld)
  const silent = all.filter(({ isHeld, unread }) => !isHeld && unread === 'failed')
  const others = all.filter(({ isHeld, unread }) => !isHeld && unread !== 'failed')
  const areEmpty = others.every(({ isHeld }) => isHeld === false)
  const isReading = others.some(({ unread }) => unread)
  return (
    <section aria-label="What you hold" className={styles.holdings}>
      <HoldingRows holdings={held} onOpen={onOpen} />
      {silent.length > 0 && (
        <Folded holdings={silent} onOpen={onOpen}>
          {NAMES.format(silent.map(({ name }) => name))}{' '}
          {online
            ? 'could not be read just now. Anything you have there is safe.'
            : `${silent.length > 1 ? 'show' : 'shows'} when the connection is back.`}
        </Folded>
      )}
      {others.length > 0 && (
        <Folded holdings={others} onOpen={onOpen}>
          {isReading ? `Reading ${others.length} more…` : `${others.length} more${areEmpty ? ', empty' : ''}`}
        </Folded>
      )}
      {noChains}
      {rowsError && !online && !rows && <p className="quiet">Your tokens show when the connection is back.</p>}
      {rowsError && online && (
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
        <Button kind="quiet" icon={<Icon name="swap" size={16} />} onClick={() => onOpen({ kind: 'bsv' }, 'swap')}>
          Swap
        </Button>
        <Button kind="quiet" onClick={onManage}>
          Manage tokens →
        </Button>
      </footer>
    </section>
  )
}

/** Joins names for a sentence: "Solana, Bells and Saito". */
const NAMES = new Intl.ListFormat('en-GB')

type HoldingsProps = Pick<HomeTokenListProps, 'onOpen'> & { holdings: readonly Holding[] }

/** There may be thousands of tokens: anybody can send some. */
const HoldingRows = ({ holdings, onOpen }: HoldingsProps) => (
  <LongRows label="Coins and tokens" items={holdings}>
    {({ key, asset, tip, src, letter, name, line, large, small }) => (
      <Row
        key={key}
        tip={tip}
        picture={<CoinMark src={src} letter={letter} size={48} />}
        title={name}
        line={line}
        side={
          <>
            <b className={styles.worth}>{large}</b>
            <small>{small}</small>
          </>
        }
        onPress={() => onOpen(asset)}
      />
    )}
  </LongRows>
)

/**
 * Folds several holdings into one line. The user can unfold it, for example to receive a coin that they don't have yet.
 */
function Folded({ holdings, onOpen, children }: HoldingsProps & { children: ReactNode }) {
  const [open, setOpen] = useState(false)
  return (
    <>
      <button type="button" aria-expanded={open} className={styles.others} onClick={() => setOpen(!open)}>
        <span className={styles.stack}>
          {holdings.slice(0, 4).map(({ key, src, letter }) => (
            <CoinMark key={key} src={src} letter={letter} size={24} />
          ))}
        </span>
        <span>{children}</span>
        <Icon name={open ? 'fold' : 'open'} size={16} />
      </button>
      {open && <HoldingRows holdings={holdings} onOpen={onOpen} />}
    </>
  )
}
