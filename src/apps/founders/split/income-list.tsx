/*
 * Lists what Zorta brought in and lets either founder add an entry. The rows get `books` and the
 * income path, so that an entry can be answered from its row, while `IncomeForm` posts new ones to
 * the same path. Nothing is added to the list here: new entries appear when the parent passes a
 * new `income`.
 */
import { useState } from 'react'
import { Button } from '#ui/controls/button.tsx'
import { Field } from '#ui/controls/field.tsx'
import { amountOf, type Typed } from '../amounts.ts'
import { entryDayLabel } from '../formats.ts'
import { incomeView } from './entries.ts'
import { EntryRow } from './entry-rows.tsx'
import { FormKeys } from './forms/form-keys.tsx'
import { SumField } from './forms/sum-field.tsx'
import type { Viewer, ZortaIncome } from './record.ts'
import styles from './split.module.css'
import type { Books } from './use-books.ts'
import { SEAT_COLORS } from './words.ts'

/**
 * Entries shown before "Show all" is pressed. They are taken from the front, so the order of
 * `income` decides which ones stay hidden.
 */
const SHOWN = 6
const NOTE_MAX = 140

interface IncomeListProps {
  income: readonly ZortaIncome[]
  viewer: Viewer
  books: Books
}

/** The entries about what Zorta brought in. */
export function IncomeList({ income, viewer, books }: IncomeListProps) {
  // Only ever set to true, so the list stays long until the component is mounted again.
  const [all, setAll] = useState(false)
  const [writing, setWriting] = useState(false)
  return (
    <>
      <ul className={styles.entries}>
        {(all ? income : income.slice(0, SHOWN)).map((entry) => {
          const view = incomeView(entry, viewer)
          // An entry without a note shows just its day, with no separator left hanging.
          const line = [entryDayLabel(entry), entry.note].filter(Boolean).join(' · ')
          return (
            <EntryRow
              key={entry.id}
              id={entry.id}
              view={view}
              title={view.amount}
              line={line}
              books={books}
              color={SEAT_COLORS.two}
              path="/admin/founders/income"
              yes="That is right"
            />
          )
        })}
      </ul>
      {!all && income.length > SHOWN && (
        <Button kind="quiet" onClick={() => setAll(true)}>
          Show all {income.length}
        </Button>
      )}
      {writing ? (
        <IncomeForm viewer={viewer} books={books} onClose={() => setWriting(false)} />
      ) : (
        <Button wide onClick={() => setWriting(true)}>
          Write down what Zorta brought in
        </Button>
      )}
    </>
  )
}

function IncomeForm({ viewer, books, onClose }: Pick<IncomeListProps, 'viewer' | 'books'> & { onClose: () => void }) {
  const [amount, setAmount] = useState<Typed>({ text: '', unit: 'usd' })
  const [note, setNote] = useState('')
  const write = async () => {
    // No price is passed, so the form converts nothing. An amount in sats is sent as sats,
    // although the hint says it is kept in dollars: that step is not done here.
    const { cents, sats } = amountOf(amount, undefined)
    const much = amount.unit === 'usd' ? { usdCents: cents } : { sats }
    // Stops an empty or zero amount before any request. The key 'income' is the one `FormKeys` is
    // given below, and `Moves` leaves errors with that key out of its own error line.
    if (!(cents || sats)) return books.fail('income', 'Say how much it was.')
    // A note of nothing but spaces is left out of the request altogether.
    const fields = { source: 'zorta', ...much, ...(note.trim() && { note: note.trim() }) }
    // Closing throws away the typed amount and note, so it waits for a request that succeeded.
    if (await books.ask('income', '/admin/founders/income', fields)) onClose()
  }
  return (
    <fieldset className={styles.form} aria-label="What Zorta brought in">
      <SumField
        label="How much did Zorta bring in?"
        value={amount}
        onChange={setAmount}
        hint={amount.unit === 'usd' ? 'All of it, before it is split.' : "Kept in dollars, at today's price."}
      />
      <Field
        label="A note"
        maxLength={NOTE_MAX}
        value={note}
        onChange={setNote}
        hint="What it was for, or the days it covers."
      />
      <FormKeys books={books} action="income" yes="Write it down" onYes={write} onClose={onClose} />
      {viewer === 1 && <p className="quiet">Zorta lands with #2, so this waits for #2 to say it is right.</p>}
    </fieldset>
  )
}
