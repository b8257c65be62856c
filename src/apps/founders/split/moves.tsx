/*
 * Shows the payments between the founders and leads a new one from the wallet into the books. A
 * payment made by `PayForm` is noted in the `unwritten` store, `writeDown` proves it to the books
 * and marks it as written, and it leaves the store once `split.moves` contains it. Until then it
 * stands here as a notice and no further payment can be started. Payments found in the wallet's
 * activity are offered for writing down, and `useProofs` proves entries already in the books. One
 * `books` object carries the busy state and the error for all of this, told apart by key.
 */
import { useEffect, useEffectEvent, useRef, useState, useSyncExternalStore } from 'react'
import { now } from '#common/clock.ts'
import { cleanErrorText } from '#common/errors.ts'
import { Button } from '#ui/controls/button.tsx'
import { Select } from '#ui/controls/field.tsx'
import { ErrorLine, Notice } from '#ui/notice.tsx'
import { useRead } from '#ui/use-read.ts'
import { centsText, entryDayLabel, groupedCount } from '../formats.ts'
import { Panel } from '../parts.tsx'
import { movesToProve, moveView } from './entries.ts'
import { EntryRow, TxLink } from './entry-rows.tsx'
import { MoveForm } from './forms/move-form.tsx'
import { PayForm } from './forms/pay-form.tsx'
import { addressOfOther, type FoundPayment, foundPayments } from './found.ts'
import { forgetShown, type Payment, unwritten } from './payments.ts'
import { PURPOSES } from './purposes.ts'
import type { SplitRecord, Viewer } from './record.ts'
import styles from './split.module.css'
import type { Books } from './use-books.ts'
import { colorOfSeat, otherOf } from './words.ts'

interface MovesProps {
  split: SplitRecord
  viewer: Viewer
  books: Books
  reload: () => void
}

const LATEST = 80
const MOVE = '/admin/founders/move'

/** What the two founders have paid each other, and the ways to pay or write down more. */
export function Moves({ split, viewer, books, reload }: MovesProps) {
  const other = otherOf(viewer)
  const to = addressOfOther(split, viewer)
  // One value for both forms, so that opening one closes the other.
  const [open, setOpen] = useState<'pay' | 'write' | null>(null)
  const [last, setLast] = useState('')
  const kept = useSyncExternalStore(unwritten.subscribe, unwritten.all)
  // Keeps only payments that have a txid. One without it may not have gone out, so it gets no
  // notice here, and `PayForm` deals with it as a doubt.
  const waiting = kept.flatMap((payment) => (payment.txid ? [{ ...payment, txid: payment.txid }] : []))
  // The txid of the last payment serves as the key, so the activity is read again after each
  // payment made here. Until the read has an answer, the list is empty and nothing is offered.
  const activity = useRead(last || 'first', () => window.quenrix.wallet.activity(undefined, LATEST)).data ?? []
  const found = foundPayments(
    activity,
    split,
    viewer,
    kept.map(({ txid }) => txid),
  )
  // The set holds the transactions this wallet sent, according to its latest activity.
  useProofs(
    movesToProve(split, viewer, new Set(activity.flatMap(({ kind, txid }) => (kind === 'sent' ? [txid] : [])))),
    books,
  )
  // Fresh books are what lets go of noted payments: those they contain no longer need the note on
  // this device.
  useEffect(() => forgetShown(split.moves), [split.moves])
  // True while a payment is written down but still in the store, which means the books on the
  // screen are older than it.
  const isCounting = waiting.some(({ written }) => written !== undefined)
  const readAgain = useEffectEvent(reload)
  // Reloads when `isCounting` turns true, not on each render. `reload` is called through an effect
  // event, so a new function from the parent doesn't set it off again.
  useEffect(() => {
    if (isCounting) readAgain()
  }, [isCounting])

  const writeDown = async ({ txid, sats, body }: Payment & { txid: string }) => {
    try {
      // `body` comes first, so the sats and txid of the payment itself win over fields of the same
      // name.
      await books.prove(MOVE, { ...body, sats, txid })
    } catch (error) {
      // That answer means an earlier try or another window got there first, so it counts as
      // success. Without this, a repeated try would fail each time and the warning would never go
      // away.
      if (!/already written down/i.test(cleanErrorText(error))) throw error
    }
    // Marked, not removed: if it left the store now, Pay would be offered again before the books
    // on the screen show the payment.
    unwritten.revise((payment) => (payment.txid === txid ? { ...payment, written: now() } : payment))
  }
  const { error } = books
  // Errors with these keys have their own place, such as a form or a notice, so the panel's
  // general error line skips them. A new action that shows its own error needs its key here, or
  // the text appears twice.
  const ownPlaces = ['pay', 'pay-write', 'income', 'write']
  const isElsewhere = error && (ownPlaces.includes(error.key) || /^(fresh|found)/.test(error.key))
  // While `PayForm` pays, don't offer to write payments down: the form does that itself at the end.
  const left = books.busy === 'pay' ? [] : waiting
  return (
    <Panel
      title="Payments between you"
      tool={
        to &&
        open !== 'pay' && (
          <Button
            kind="quiet"
            disabled={books.busy !== null || waiting.length > 0}
            onClick={() => {
              books.clear()
              setOpen('pay')
            }}
          >
            Pay #{other}
          </Button>
        )
      }
    >
      {open === 'pay' && to && left.length === 0 && (
        <PayForm
          split={split}
          viewer={viewer}
          to={to}
          books={books}
          onClose={() => setOpen(null)}
          onPaid={async (payment) => {
            // Set before the writing down, so the activity is read again even if that fails.
            setLast(payment.txid)
            // The form closes either way. After a failure the payment is still in the store
            // without `written`, so the warning with its "Write it down" button takes over, and
            // the error still reaches the `run` in `PayForm`.
            await writeDown(payment).finally(() => setOpen(null))
          }}
        />
      )}
      {left.map((payment) =>
        payment.written ? (
          <Notice key={payment.txid}>
            Paid, <TxLink txid={payment.txid} letters={10} />, and being counted.
          </Notice>
        ) : (
          <Notice key={payment.txid} tone="warn">
            Paid, <TxLink txid={payment.txid} letters={10} />, and not written down yet.
            <ErrorLine text={error?.key.startsWith('pay') ? error.text : null} />
            <Button
              kind="quiet"
              busy={books.busy === 'pay-write'}
              disabled={books.busy !== null}
              onClick={() => void books.run('pay-write', () => writeDown(payment))}
            >
              {books.busy === 'pay-write' ? 'Writing it down…' : 'Write it down'}
            </Button>
          </Notice>
        ),
      )}
      {found.map((payment) => (
        <Found key={payment.txid} payment={payment} split={split} viewer={viewer} books={books} />
      ))}
      {last && !waiting.some(({ txid }) => txid === last) && (
        <p role="status">
          Paid and written down: <TxLink txid={last} letters={12} />
        </p>
      )}
      <ErrorLine text={isElsewhere ? null : error?.text} />
      {split.moves.length === 0 ? (
        <p className="quiet">No payments between you yet.</p>
      ) : (
        <ul className={styles.entries}>
          {split.moves.map((move) => {
            const view = moveView(move, viewer)
            return (
              <EntryRow
                key={move.id}
                id={move.id}
                view={view}
                title={view.title}
                books={books}
                path={MOVE}
                yes="It came"
                color={colorOfSeat(move.from)}
                line={
                  <>
                    {[view.amount, entryDayLabel(move), move.note].filter(Boolean).join(' · ')}{' '}
                    {move.txid && <TxLink txid={move.txid} />}
                  </>
                }
              />
            )
          })}
        </ul>
      )}
      {open === 'write' ? (
        <MoveForm viewer={viewer} books={books} onClose={() => setOpen(null)} />
      ) : (
        <Button
          kind="quiet"
          onClick={() => {
            // Removes the error of an earlier action, which would otherwise still stand beside the
            // newly opened form.
            books.clear()
            setOpen('write')
          }}
        >
          Paid another way? Write it down
        </Button>
      )}
    </Panel>
  )
}

/**
 * Proves to the reader that this wallet made these payments. Tries each payment once. If that fails, no error is shown,
 * because the receiver can still confirm the payment.
 */
function useProofs(moves: readonly { id: string }[], { prove }: Books): void {
  // A ref, so that adding an id causes no render. It lasts as long as the panel is mounted, and
  // after that each payment may be tried again.
  const tried = useRef(new Set<string>())
  // Has no dependency list and runs after every render, because `moves` is a new array each time.
  // The set is what keeps requests from repeating.
  useEffect(() => {
    for (const { id } of moves) {
      if (tried.current.has(id)) continue
      // Added before the request, so a render while it is under way doesn't send a second one.
      tried.current.add(id)
      prove(`${MOVE}/prove`, { id }).catch(() => {})
    }
  })
}

interface FoundProps extends Omit<MovesProps, 'reload'> {
  payment: FoundPayment
}

/** A payment to the other founder that nobody has written down. */
function Found({ payment: { txid, sats, ts }, split, viewer, books }: FoundProps) {
  const other = otherOf(viewer)
  const [purpose, setPurpose] = useState(PURPOSES[viewer][0]?.[0] ?? 'other')
  const rate = split.rate?.satsPerUsd
  // Contains the txid, so only this notice shows the busy state and the error. The prefix matters
  // as well: `Moves` uses it to keep these errors out of its general line. The request below
  // carries `fromChain` and no amount of its own.
  const key = `found${txid}`
  const worth = rate ? ` (${centsText(Math.round((sats / rate) * 100))})` : ''
  return (
    <Notice>
      This wallet sent #{other} {groupedCount(sats)} sats{worth}
      {ts && ` on ${entryDayLabel({ ts })}`}, <TxLink txid={txid} letters={10} />, and it isn't written down.
      <Select hideLabel label="What it was for" options={PURPOSES[viewer]} value={purpose} onChange={setPurpose} />
      <ErrorLine text={books.error?.key === key ? books.error.text : null} />
      <Button
        kind="quiet"
        busy={books.busy === key}
        disabled={books.busy !== null}
        onClick={() =>
          void books.run(key, () =>
            books.prove(MOVE, { kind: purpose, from: viewer, to: other, txid, fromChain: true }),
          )
        }
      >
        Write it down
      </Button>
    </Notice>
  )
}
