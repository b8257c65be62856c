import { useLayoutEffect, useMemo, useRef, useState } from 'react'
import { counted, groupDigits } from '#common/texts/numbers.ts'
import type { ActivityEntry } from '#common/types/activity.ts'
import { useBsvPrice } from '#ui/coins/bsv-price.ts'
import { Button } from '#ui/controls/button.tsx'
import { Empty } from '#ui/empty.tsx'
import { Tabs } from '#ui/frame/tabs.tsx'
import { LongList } from '#ui/lists/long-list.tsx'
import { ErrorLine, Notice } from '#ui/notice.tsx'
import { Spinner } from '#ui/spinner.tsx'
import styles from './activity.module.css'
import { ActivityRow } from './activity-row.tsx'
import { ACTIVITY_FILTERS, type ActivityFilter } from './line-texts.ts'
import { type History, linesOf } from './pages.ts'
import { PaymentTray } from './payment-tray.tsx'
import { useHistory } from './use-history.ts'

interface ActivityListProps {
  /** The wallets to show; all of them if not set. */
  sourceIds?: string[] | null
  /** How many lines a compact list shows, or how many to read for each page of the full list (at least 40). */
  limit?: number
  /** Whether to show only the latest lines, without filters and older pages. */
  compact?: boolean
  /** The list is read again when this changes. */
  refreshKey?: string
}

/** What happened in the wallet, newest first. */
export function ActivityList({ sourceIds = null, limit = 40, compact = false, refreshKey = '' }: ActivityListProps) {
  const read = useHistory(sourceIds, limit, refreshKey)
  const { history, error, tryAgain } = read
  if (!history && error) {
    return (
      <div className={styles.failed}>
        <ErrorLine
          text={/429|rate|too many/i.test(error) ? `Too many requests to the chain right now. ${error}` : error}
        />
        <Button onClick={tryAgain}>Try again</Button>
      </div>
    )
  }
  if (!history) return <Placeholder compact={compact} />
  if (history.entries.length === 0 && !history.more) {
    const nothing = 'Nothing yet. When something comes in or goes out, or you post or like something, it shows here.'
    return compact ? <p className={styles.quiet}>{nothing}</p> : <Empty text={nothing} />
  }
  return compact ? (
    <>
      <Freshness read={read} />
      <Latest history={history} limit={limit} />
    </>
  ) : (
    <Everything key={read.key} read={read} history={history} />
  )
}

/** Tells the user if the newest payments may be missing, because they are still being read or could not be read. */
function Freshness({ read: { error, isBehind, tryAgain } }: { read: ReturnType<typeof useHistory> }) {
  if (error)
    return (
      <Notice tone="warn">
        Could not read the chain again just now. This is the list from last time.{' '}
        <button type="button" className={styles.again} onClick={tryAgain}>
          Try again
        </button>
      </Notice>
    )
  return isBehind && <Spinner label="Reading the newest…" />
}

function Latest({ history, limit }: { history: History; limit: number }) {
  const usdPerBsv = useBsvPrice()?.usd
  const [open, setOpen] = useState<ActivityEntry | null>(null)
  const lines = useMemo(() => linesOf(history).slice(0, limit), [history, limit])
  return (
    <>
      <ul aria-label="Latest activity">
        {lines.map((line) => (
          <li key={line.txid}>
            <ActivityRow line={line} usdPerBsv={usdPerBsv} onPress={() => setOpen(line.parts?.[0] ?? line)} />
          </li>
        ))}
      </ul>
      {open && <PaymentTray line={open} usdPerBsv={usdPerBsv} onClose={() => setOpen(null)} />}
    </>
  )
}

function Everything({ read, history }: { read: ReturnType<typeof useHistory>; history: History }) {
  const { note, loadingOlder, loadOlder } = read
  const [filter, setFilter] = useState<ActivityFilter>('all')
  const [unfolded, setUnfolded] = useState<ReadonlySet<string>>(new Set())
  const [open, setOpen] = useState<ActivityEntry | null>(null)
  const usdPerBsv = useBsvPrice()?.usd
  const lines = useMemo(() => linesOf(history), [history])
  const items = useMemo(
    () => itemsOf(lines.filter(ACTIVITY_FILTERS[filter].keeps), unfolded),
    [lines, filter, unfolded],
  )
  const older = useFirstOlder(items.length, loadingOlder)
  const fold = (txid: string) =>
    setUnfolded((open) => (open.has(txid) ? new Set([...open].filter((id) => id !== txid)) : new Set([...open, txid])))
  return (
    <div ref={older.list} className={styles.list}>
      <Tabs label="Show" small options={FILTER_NAMES} value={filter} onChange={setFilter} />
      <Freshness read={read} />
      {items.length > 0 ? (
        <LongList label="Activity" items={items} keyOf={({ key }) => key} height={62}>
          {({ line, isPart, left }) =>
            left ? (
              <p className={styles.left}>And {groupDigits(left)} more like these.</p>
            ) : (
              <ActivityRow
                line={line}
                usdPerBsv={usdPerBsv}
                isPart={isPart}
                {...((line.count ?? 1) > 1 && !isPart
                  ? { unfolded: unfolded.has(line.txid), onPress: () => fold(line.txid) }
                  : { onPress: () => setOpen(line) })}
              />
            )
          }
        </LongList>
      ) : (
        <p className={styles.quiet}>
          None of these yet in what has been read.{history.more && ' Older ones may have some.'}
        </p>
      )}
      <p role="status" className="unseen">
        {counted(lines.length, 'payment')} read.
      </p>
      {note && <Notice>{note}</Notice>}
      {history.more ? (
        <Button
          wide
          busy={loadingOlder}
          onClick={({ currentTarget }) => {
            older.begin(currentTarget)
            void loadOlder()
          }}
        >
          {loadingOlder ? 'Reading older ones…' : 'Show older'}
        </Button>
      ) : (
        <p className={styles.quiet}>That is everything, back to the first.</p>
      )}
      {open && <PaymentTray line={open} usdPerBsv={usdPerBsv} onClose={() => setOpen(null)} />}
    </div>
  )
}

/**
 * Moves the focus from the button "Show older" to the first of the older lines, once they have appeared above the
 * button.
 */
function useFirstOlder(count: number, loading: boolean) {
  const list = useRef<HTMLDivElement>(null)
  const asked = useRef<{ button: HTMLElement; count: number } | null>(null)
  useLayoutEffect(() => {
    if (loading || !asked.current) return
    const { button, count: before } = asked.current
    asked.current = null
    if (count <= before || ![button, document.body].includes(document.activeElement as HTMLElement)) return
    list.current?.querySelector<HTMLElement>(`[data-index="${before}"] button`)?.focus({ preventScroll: true })
  }, [count, loading])
  const begin = (button: HTMLElement) => {
    asked.current = { button, count }
  }
  return { list, begin }
}

interface Item {
  key: string
  line: ActivityEntry
  /** Whether the line belongs to a group of similar entries that the user unfolded. */
  isPart?: boolean
  /** How many entries of an unfolded group are not listed. This number is shown in place of a line. */
  left?: number
}

/**
 * Puts the lines, and the entries of unfolded groups, into one flat list. `LongList` then draws only those in sight,
 * even if a group has hundreds of entries.
 */
function itemsOf(lines: readonly ActivityEntry[], unfolded: ReadonlySet<string>): Item[] {
  return lines.flatMap((line): Item[] => {
    const { txid, parts = [], count = 1 } = line
    if (!unfolded.has(txid) || count < 2) return [{ key: txid, line }]
    return [
      { key: txid, line },
      ...parts.map((part) => ({ key: `${txid} ${part.txid}`, line: part, isPart: true })),
      ...(count > parts.length ? [{ key: `${txid} left`, line, left: count - parts.length }] : []),
    ]
  })
}

const FILTER_NAMES = Object.fromEntries(Object.entries(ACTIVITY_FILTERS).map(([id, { name }]) => [id, name])) as Record<
  ActivityFilter,
  string
>

/** Empty rows, as high as the real ones, until the history appears. */
const Placeholder = ({ compact }: { compact: boolean }) => (
  <div className={styles.list}>
    <div aria-busy="true" role="status" aria-label="Reading the chain" className={styles.waiting}>
      <i />
      <i />
      <i />
    </div>
    {!compact && <p className={styles.quiet}>Reading the chain… (a busy wallet takes a moment the first time)</p>}
  </div>
)
