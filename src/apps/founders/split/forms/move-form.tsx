/*
 * Collects one past payment between the founders and sends it to the books, without moving any
 * money. The chosen entry of `MOVE_CHOICES` supplies the kind and the direction, and the unit
 * decides which second field is shown and which request `write` makes. The form closes itself only
 * after a request that succeeded.
 */
import { useState } from 'react'
import { Field, Select } from '#ui/controls/field.tsx'
import { amountOf, type Typed } from '../../amounts.ts'
import { MOVE_CHOICES } from '../entries.ts'
import type { Viewer } from '../record.ts'
import styles from '../split.module.css'
import type { Books } from '../use-books.ts'
import { FormKeys } from './form-keys.tsx'
import { SumField } from './sum-field.tsx'

/** Writes down a payment that was not made with `PayForm`: by card, in cash, or with coins. */
export function MoveForm({ viewer, books, onClose }: { viewer: Viewer; books: Books; onClose: () => void }) {
  const choices = MOVE_CHOICES[viewer]
  const [id, setId] = useState(choices[0]?.id ?? '')
  const [amount, setAmount] = useState<Typed>({ text: '', unit: 'usd' })
  const [coin, setCoin] = useState('')
  const [txid, setTxid] = useState('')
  const write = async () => {
    const choice = choices.find((one) => one.id === id)
    // No price is passed, so nothing is converted here: the dollar branch below sends only
    // `cents`, the other two only `sats`.
    const { cents, sats } = amountOf(amount, undefined)
    if (!choice || !(cents || sats)) return books.fail('write', 'Say how much it was.')
    const { kind, from, to } = choice
    const paid = txid.trim().toLowerCase()
    const path = '/admin/founders/move'
    // Dollars go with a coin name, so " sol " becomes "SOL" and a blank field becomes "USD". Sats
    // with a txid go through `prove`, wrapped in `run` under the same 'write' key. Sats without
    // one are a plain `ask`. Text left in the hidden field after a change of unit is not sent.
    const isDone =
      amount.unit === 'usd'
        ? await books.ask('write', path, { kind, from, to, usdCents: cents, coin: coin.trim().toUpperCase() || 'USD' })
        : paid
          ? await books.run('write', () => books.prove(path, { kind, from, to, sats, txid: paid }))
          : await books.ask('write', path, { kind, from, to, sats })
    // After a failure the form stays open with what was typed, so the user can try again.
    if (isDone) onClose()
  }
  return (
    <fieldset className={styles.form} aria-label="A payment made another way">
      <Select
        label="What was it?"
        options={choices.map((one) => [one.id, one.label] as const)}
        value={id}
        onChange={setId}
      />
      <SumField
        label="How much?"
        value={amount}
        onChange={(next) => {
          books.clear()
          setAmount(next)
        }}
      />
      {amount.unit === 'usd' ? (
        <Field
          label="Paid in"
          maxLength={12}
          placeholder="USD"
          value={coin}
          onChange={setCoin}
          hint="If it was not dollars: BSV, SOL, cash…"
        />
      ) : (
        <Field
          mono
          label="Its transaction"
          maxLength={64}
          placeholder="txid"
          value={txid}
          onChange={setTxid}
          hint="If you have it: it is looked for on chain."
        />
      )}
      <FormKeys books={books} action="write" yes="Write it down" onYes={write} onClose={onClose} />
    </fieldset>
  )
}
