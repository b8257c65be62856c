/*
 * Sends sats to the other founder and then hands the payment to `onPaid`, which puts it into the
 * books. The amount comes from a suggestion or from typing, unless `unwritten` holds a payment to
 * this address whose outcome is in doubt: then that amount replaces the typed one and the fields
 * give way to a notice. The first press arms the button, the second runs `payFounder`. Progress
 * and errors go through `books` under the key 'pay'.
 */
import { type MouseEvent, useState, useSyncExternalStore } from 'react'
import { cleanErrorText } from '#common/errors.ts'
import { shortAddress } from '#common/texts/short-text.ts'
import { Select } from '#ui/controls/field.tsx'
import { useSecondPress } from '#ui/controls/second-press.ts'
import { useTellWhoLeft } from '#ui/use-work.ts'
import { amountOf, type Typed } from '../../amounts.ts'
import { centsText, groupedCount } from '../../formats.ts'
import { DoubtNotice } from '../doubt-notice.tsx'
import { doubtIn, type Payment, payFounder, unwritten } from '../payments.ts'
import { PURPOSES, suggestedPay } from '../purposes.ts'
import type { SplitRecord, Viewer } from '../record.ts'
import styles from '../split.module.css'
import type { Books } from '../use-books.ts'
import { otherOf } from '../words.ts'
import { FormKeys } from './form-keys.tsx'
import { SumField } from './sum-field.tsx'

interface PayFormProps {
  split: SplitRecord
  viewer: Viewer
  /** The other founder's own address. */
  to: string
  books: Books
  onPaid: (payment: Payment & { txid: string }) => Promise<void>
  onClose: () => void
}

const NOTHING: Typed = { text: '', unit: 'usd' }
const SHORT = /not enough spendable|too small to cover|no spendable coins|insufficient/i

/** Why a payment to a founder failed, in words that help the user. */
export function payFailure(error: unknown): Error {
  // A message that matches `SHORT` gets the advice to pay less, except when it also says that only
  // the current wallet pays. Otherwise the cleaned text is kept. Both keep the original error as
  // `cause`.
  const text = cleanErrorText(error)
  return SHORT.test(text) && !text.includes("Only the wallet you're on pays")
    ? new Error('There is not that much in this wallet. Put a smaller amount in and pay the rest later.', {
        cause: error,
      })
    : new Error(text, { cause: error })
}

/** Pays the other founder from the wallet with two presses; before the second, the button names the amount. */
export function PayForm({ split, viewer, to, books, onPaid, onClose }: PayFormProps) {
  const purposes = PURPOSES[viewer]
  const other = otherOf(viewer)
  // A rate of 0 becomes undefined too, so the division for `cents` below can't be by zero.
  const rate = split.rate?.satsPerUsd || undefined
  // Subscribing to the store makes the form follow it: when a doubtful payment is settled
  // elsewhere, the fields come back without a reload.
  const doubt = doubtIn(useSyncExternalStore(unwritten.subscribe, unwritten.all), to)
  const [purpose, setPurpose] = useState(purposes[0]?.[0] ?? 'other')
  // The suggestion is worked out on the first render only. Later changes of `split` don't
  // overwrite what the user has typed.
  const [amount, setAmount] = useState<Typed>(() => suggestedPay(split, viewer, purpose) ?? NOTHING)
  const typed = amountOf(amount, rate)
  // Until it is known whether the last try went out, only the same amount can be sent.
  const sats = doubt?.sats ?? typed.sats
  // In doubt, the dollars follow the old sats: 5000 sats at 2000 sats per dollar are 2.5 dollars,
  // so 250 cents.
  const cents = doubt && rate ? Math.round((doubt.sats / rate) * 100) : typed.cents
  const tellWhoLeft = useTellWhoLeft()
  // The key holds whatever the first press agreed to. If the address, sum, purpose, unit or doubt
  // changes in between, that press no longer counts.
  const { isArmed, press } = useSecondPress(`${to} ${sats} ${purpose} ${amount.unit} ${doubt?.at}`)

  const pay = async (event: MouseEvent) => {
    // Written as a negation so that NaN is stopped as well as 0. Dollars can't be turned into sats
    // without a rate, hence the separate message for that case.
    if (!(sats > 0))
      return books.fail(
        'pay',
        amount.unit === 'usd' && !rate ? "Today's price is not here yet. Say it in sats." : 'Say how much.',
      )
    if (!press(event)) return
    await books.run('pay', async () => {
      const body = { kind: purpose, from: viewer, to: other, ...(amount.unit === 'usd' && { usdCents: cents }) }
      // The catch covers `payFounder` alone. An error from `onPaid` comes after the money went
      // out, so it must not be reworded as a failed payment.
      const payment = await payFounder(unwritten, { to, sats, body }).catch((error) => {
        throw payFailure(error)
      })
      // Announced before `onPaid`, so the user hears that the money left even if writing it down
      // fails.
      tellWhoLeft({ tone: 'good', text: `Sent ${groupedCount(sats)} sats to #${other}.` })
      await onPaid(payment)
    })
  }
  const worth = rate ? ` (${centsText(cents)})` : ''
  return (
    <fieldset className={styles.form} aria-label={`Pay #${other}`}>
      {doubt ? (
        <DoubtNotice {...doubt} />
      ) : (
        <>
          <Select
            label="What for?"
            options={purposes}
            value={purpose}
            onChange={(next) => {
              setPurpose(next)
              // A new purpose replaces the typed amount with its own suggestion. If there is none,
              // the text is emptied but the unit stays.
              setAmount(suggestedPay(split, viewer, next) ?? { ...amount, text: '' })
            }}
          />
          <SumField
            label="How much?"
            value={amount}
            onChange={(next) => {
              setAmount(next)
              books.clear()
            }}
            means={
              rate
                ? amount.unit === 'usd'
                  ? `${groupedCount(sats)} sats at today's price`
                  : `about ${centsText(cents)}`
                : undefined
            }
          />
        </>
      )}
      <FormKeys
        books={books}
        action="pay"
        yes={
          books.busy === 'pay'
            ? 'Paying…'
            : isArmed
              ? `Yes, send ${groupedCount(sats)} sats${worth} to #${other}`
              : `Pay #${other}`
        }
        onYes={pay}
        onClose={onClose}
      />
      <p className="quiet">
        From the wallet you are on to #{other}'s own address, {shortAddress(to)}.
      </p>
    </fieldset>
  )
}
