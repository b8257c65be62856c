import type { ReactElement, ReactNode } from 'react'
import { shortId } from '#common/texts/short-text.ts'
import type { AmountUnit } from '#common/texts/typed-amount.ts'
import type { KnownPerson } from '#people/known-person.ts'
import { Button } from '#ui/controls/button.tsx'
import { Field } from '#ui/controls/field.tsx'
import { Icon } from '#ui/icon.tsx'
import { AmountEntry } from '#ui/money/amount-entry.tsx'
import { Outcome } from '#ui/money/outcome.tsx'
import { openExternalUrl } from '#ui/open-external.ts'
import { bringIntoSight } from '#ui/page/into-sight.ts'
import { Face } from '#ui/people/face.tsx'
import { usePerson } from '#ui/people/use-person.ts'
import { StepLoader } from '#ui/vyk/step-loader.tsx'
import { PaymentAsk } from '../../send/payment-ask.tsx'
import { recipientOf, typedReceiver } from '../../send/recipient.ts'
import { TroubleNotice } from '../../send/trouble/trouble-notice.tsx'
import styles from './send.module.css'
import type { Payment, SendForm, Sent } from './use-send-form.ts'

interface SendFrameProps {
  form: SendForm
  to: { label: string; placeholder: string; warning?: string | null; who?: KnownPerson | null }
  amount: {
    label: string
    placeholder: string
    unit: AmountUnit
    /** The typed amount in another currency. */
    other?: string | null
    /** Why this amount cannot be sent. */
    error?: string | null
  }
  /** The buttons under the amount, such as "Max". */
  buttons?: ReactNode
  help: ReactNode
  /** Shown in place of the button to review the payment. */
  instead?: ReactElement | null
  ready: boolean
  prepare: () => Promise<Payment> | Payment
  /** A second line of text while the payment is being sent. */
  progress?: string
}

/**
 * The frame of the send forms in this folder. Asks for an amount and a receiver, lets the user confirm them, and then
 * pays.
 */
export function SendFrame({ form, to, amount, buttons, help, instead, ready, prepare, progress }: SendFrameProps) {
  const { busy, payment, preparing } = form
  // A typed number may have a new owner, whom the app's lists don't show yet.
  const payee = usePerson(payment?.address)
  return (
    <>
      <div className={styles.amount}>
        <AmountEntry
          label={amount.label}
          placeholder={form.max ? 'all' : amount.placeholder}
          unit={amount.unit}
          everything={form.max}
          other={amount.other}
          error={amount.error ?? null}
          help={help}
          disabled={busy}
          value={form.max ? '' : form.amount}
          onChange={form.setAmount}
        >
          {buttons}
        </AmountEntry>
      </div>
      <Field
        label="To"
        aria-label={to.label}
        placeholder={to.placeholder}
        mono={recipientOf(form.to) === 'address' || form.to.length > 25}
        autoCapitalize="none"
        autoComplete="off"
        spellCheck={false}
        disabled={busy}
        before={
          to.who && <Face pic={to.who.pic} name={to.who.name} who={to.who.address} ring={to.who.ring} size={48} />
        }
        above={to.who && <b>{to.who.name}</b>}
        value={form.toText}
        error={to.warning ?? null}
        onChange={(value) => form.setTo(typedReceiver(value))}
      />
      {form.trouble && <TroubleNotice trouble={form.trouble} />}
      {instead ??
        (busy && payment ? (
          <div ref={bringIntoSight}>
            <StepLoader text={`Sending ${payment.what} to ${shortId(payment.to)}…`} sub={progress} />
          </div>
        ) : (
          <>
            <p className={styles.why}>{whyNot(form)}</p>
            <Button kind="main" wide busy={preparing} disabled={busy || !ready} onClick={() => form.review(prepare)}>
              Review
            </Button>
          </>
        ))}
      {payment && !busy && !instead && (
        <PaymentAsk
          what={payment.what}
          to={payment.to}
          address={payment.address}
          doubt={payment.doubt}
          facts={payment.facts}
          who={payee}
          onYes={form.pay}
          onClose={form.back}
        />
      )}
    </>
  )
}

/** Tells the user which field is still empty. */
function whyNot({ to, amount, max }: SendForm): string | null {
  if (amount || max) return to ? null : 'Say who gets it.'
  return to ? 'Type how much.' : 'Type how much, and who gets it.'
}

interface SentViewProps {
  sent: Sent
  /** The text of the link to the payment's page on an explorer. */
  where: string
  onAgain: () => void
  onDone: () => void
}

/** Takes the place of the form once the payment was made. */
export function SentView({ sent, where, onAgain, onDone }: SentViewProps) {
  const { text, page } = sent
  return (
    <>
      <Outcome
        done
        picture={
          <span className={styles.mark}>
            <Icon name="send" size={36} />
          </span>
        }
        amount={null}
        title={text}
      />
      <Button kind="main" wide onClick={onDone}>
        Done
      </Button>
      <Button kind="quiet" onClick={onAgain}>
        Send more
      </Button>
      {page && (
        <Button kind="quiet" onClick={() => openExternalUrl(page)}>
          {where}
        </Button>
      )}
    </>
  )
}
