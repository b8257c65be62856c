/*
 * Draws a foldable breakdown of the balance and, while it is unfolded, the notes about money that
 * did not load or is held in shared locks. The lines come from `balanceLines`, while the notes
 * read `shortfall` and `held` straight from the wallet. Because the notes mount only in the open
 * state, the arbiters' keys are not asked for until the user unfolds and there is a held lock to
 * explain. The open state goes into storage, so it survives a new mount.
 */
import { useState } from 'react'
import { pick } from '#common/json.ts'
import { readStored, writeStored } from '#common/storage/storage.ts'
import { formatBsv } from '#common/texts/money.ts'
import type { HeldLock, PublicSource, WalletState } from '#common/types/wallet.ts'
import { fetchReaderJson } from '#reader/reader.ts'
import { Button } from '#ui/controls/button.tsx'
import { CopyButton } from '#ui/controls/copy-button.tsx'
import { Icon } from '#ui/icon.tsx'
import { Notice } from '#ui/notice.tsx'
import { Spinner } from '#ui/spinner.tsx'
import { useRead } from '#ui/use-read.ts'
import type { ShownSummary } from '../phone/wallets/shown-wallets.ts'
import { balanceLines, missingIn, placesText } from './balance-lines.ts'
import { distinctLocks, heldLockText, isArbitersPot } from './held-locks.ts'
import styles from './notes.module.css'

/**
 * Holds '1' for open and '0' for folded. With nothing stored, the comparison with '1' fails and
 * the lines start folded.
 */
const OPEN_KEY = 'quenrix.notes.open'

interface NotesProps {
  wallet: WalletState
  busy: boolean
  onRefresh: () => void
}

/** Explains what the balance consists of. The lines are hidden behind a button "more" until the user opens them. */
export function BalanceMore({ wallet, shown, busy, onRefresh }: NotesProps & { shown: ShownSummary }) {
  // The initializer is a function so that storage is read at mount and not again on each render.
  // The hook must stay above the early return, since hooks have to run on every render.
  const [open, setOpen] = useState(() => readStored(OPEN_KEY) === '1')
  const lines = balanceLines(wallet, shown)
  // Don't show the button only for these two lines. The one about collectibles soon disappears, which would make the
  // page jump, and the warning is also shown elsewhere.
  const lasting = lines.some(({ key }) => key !== 'collectibles' && key !== 'warning')
  // `open` counts here too: a user who has the lines unfolded keeps the button that folds them,
  // even when nothing lasting is left.
  if (lines.length === 0 || !(lasting || open)) return null
  const fold = () => {
    setOpen(!open)
    // `open` is still the value from this render, in spite of the `setOpen` above, so an open list
    // stores '0' and a folded one '1'.
    writeStored(OPEN_KEY, open ? '0' : '1')
  }
  return (
    <div className={styles.more}>
      <Button kind="quiet" aria-expanded={open} title={open ? 'Fold these' : 'More about the balance'} onClick={fold}>
        {open ? 'less' : 'more'} <Icon name={open ? 'fold' : 'open'} size={16} />
        {lines.some(({ warns }) => warns) && (
          <span role="img" aria-label="something to look at" className={styles.dot} />
        )}
      </Button>
      {open && (
        <section aria-label="More about the balance" className={styles.region}>
          <ul className={styles.lines}>
            {lines.map(({ key, before, amount, after, warns }) => (
              <li key={key} className={warns ? styles.warning : undefined}>
                {key === 'collectibles' && <Spinner />}
                {before}
                {amount && <b>{amount}</b>}
                {after}
              </li>
            ))}
          </ul>
          <BalanceNotes wallet={wallet} busy={busy} onRefresh={onRefresh} />
        </section>
      )}
    </div>
  )
}

function BalanceNotes({ wallet: { shortfall, held, sources }, busy, onRefresh }: NotesProps) {
  return (
    <>
      {shortfall.length > 0 && (
        <Notice tone="warn">
          ⚠ {formatBsv(missingIn(shortfall))} BSV the chain counts at {placesText(shortfall, sources)} did not load. It
          is still there; the wallet could not list it.
          <div className={styles.buttons}>
            <Button disabled={busy} onClick={onRefresh}>
              Read again
            </Button>
            <CopyButton
              text={shortfall.map(({ address, missing }) => `${address} ${formatBsv(missing)} BSV`).join('\n')}
            >
              Copy the address
            </CopyButton>
          </div>
        </Notice>
      )}
      {held.length > 0 && <HeldLockNotes held={held} sources={sources} />}
    </>
  )
}

function HeldLockNotes({ held, sources }: { held: readonly HeldLock[]; sources: readonly PublicSource[] }) {
  // Until the keys arrive, `arbiters` is null and `isArbitersPot` answers false, so a pot first
  // reads as an ordinary shared lock and its text changes with the answer.
  const { data: arbiters = null } = useRead('arbiters', readArbiterKeys)
  // Merging by script first also makes `lock.script` a unique React key, even if the same lock was
  // found at several addresses.
  return distinctLocks(held).map(({ lock, places }) => (
    <Notice key={lock.script}>{heldLockText(lock, placesText(places, sources), isArbitersPot(lock, arbiters))}</Notice>
  ))
}

/**
 * Merges the keys of the seats and of the desk into one set. They are lower-cased because
 * `isArbitersPot` looks up lower-case hex.
 */
async function readArbiterKeys(): Promise<ReadonlySet<string>> {
  const answer = await fetchReaderJson('/api/arbiters')
  // Anything that is not an array counts as an empty list, so `map` and the spread cannot throw on
  // an answer of another shape.
  const listOf = (list: unknown): unknown[] => (Array.isArray(list) ? list : [])
  const keys = [
    ...listOf(pick(answer, 'seats')).map((seat) => pick(seat, 'key')),
    ...listOf(pick(answer, 'desk', 'keys')),
  ]
  // The filter has to come first: a seat without a text key would make `toLowerCase` throw and
  // lose the other keys too.
  return new Set(keys.filter((key) => typeof key === 'string').map((key) => key.toLowerCase()))
}
