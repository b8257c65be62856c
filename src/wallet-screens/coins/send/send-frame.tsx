import type { ReactElement, ReactNode } from 'react'
import { shortId } from '#common/texts/short-text.ts'
import { keepAmount } from '#ui/coins/amount-text.ts'
import { CoinMark } from '#ui/coins/coin-mark.tsx'
import { Button } from '#ui/controls/button.tsx'
import { Field } from '#ui/controls/field.tsx'
import { ErrorLine } from '#ui/notice.tsx'
import { openExternalUrl } from '#ui/open-external.ts'
import { StepLoader } from '#ui/vyk/step-loader.tsx'
import styles from './send.module.css'
import type { Payment, SendForm, Sent } from './use-send-form.ts'

interface SendFrameProps {
  form: SendForm
  to: { label: string; placeholder: string; warning?: string | null }
  amount: {
    label: string
    placeholder: string
    /** The coin's picture and name in the field. */
    picture: string | null
    letter: string
    unit: string
    warning?: string | null
    /** What a typed text becomes. */
    keep?: (text: string) => string
  }
  /** Beside the amount: "Max". */
  buttons?: ReactNode
  help: ReactNode
  /** Stands in place of everything below the amount. */
  instead?: ReactElement | null
  ready: boolean
  prepare: () => Promise<Payment> | Payment
  /** A second line while it is sent. */
  progress?: string | undefined
}

/** Who gets how much, what that means, and after a second look the payment. */
export function SendFrame({ form, to, amount, buttons, help, instead, ready, prepare, progress }: SendFrameProps) {
  const { busy, payment, preparing } = form
  const keep = amount.keep ?? keepAmount
  return (
    <>
      <Field
        label="To"
        aria-label={to.label}
        placeholder={to.placeholder}
        mono
        disabled={busy}
        value={form.toText}
        error={to.warning ?? null}
        onChange={({ target }) => form.setTo(target.value)}
      />
      <div className={styles.amount}>
        <Field
          label="Amount"
          aria-label={amount.label}
          placeholder={amount.placeholder}
          inputMode="decimal"
          autoComplete="off"
          disabled={busy}
          value={form.max ? 'all' : form.amount}
          error={amount.warning ?? null}
          hint={help}
          onChange={({ target }) => form.setAmount(keep(target.value))}
          after={
            <span className={styles.unit}>
              <CoinMark src={amount.picture} letter={amount.letter} size={20} />
              {amount.unit}
            </span>
          }
        />
        {buttons && <div className={styles.buttons}>{buttons}</div>}
      </div>
      <ErrorLine text={form.error} />
      {instead ??
        (busy && payment ? (
          <StepLoader text={`Sending ${payment.what} to ${shortId(payment.to)}…`} sub={progress} />
        ) : payment ? (
          <Review payment={payment} form={form} />
        ) : (
          <Button kind="main" wide busy={preparing} disabled={busy || !ready} onClick={() => form.review(prepare)}>
            Review
          </Button>
        ))}
    </>
  )
}

function Review({ payment, form }: { payment: Payment; form: SendForm }) {
  const { what, to, address } = payment
  return (
    <section aria-label="Look it over" className={styles.review}>
      <p role="status">
        Send {what} to <b className={styles.receiver}>{to}</b>
        {address && (
          <>
            , which is <b className={styles.receiver}>{address}</b>
          </>
        )}
        ? This cannot be taken back.
      </p>
      <div className={styles.row}>
        <Button onClick={form.back}>Back</Button>
        <Button kind="main" onClick={form.pay}>
          Send now
        </Button>
      </div>
    </section>
  )
}

/** A payment that was made, in place of the form. */
export function SentView({ sent, where, onAgain }: { sent: Sent; where: string; onAgain: () => void }) {
  const { text, page } = sent
  return (
    <div className={styles.sent}>
      <span className={styles.tick} aria-hidden="true">
        ✓
      </span>
      <p role="status">{text}</p>
      {page && <Button onClick={() => openExternalUrl(page)}>{where}</Button>}
      <Button kind="main" onClick={onAgain}>
        Send more
      </Button>
    </div>
  )
}
