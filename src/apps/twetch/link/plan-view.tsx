/*
 * Shows how much to send and where for a link payment that is already planned, and watches until
 * that payment turns up. An effect asks `findLinkPayment` at once and then on a timer; a txid it
 * finds goes to `onPaid`, and the parent reports progress back through `finishing` and `busy`. Two
 * flags local to the effect keep looks from overlapping and drop an answer that arrives after the
 * watch has ended.
 */
import { useEffect, useEffectEvent } from 'react'
import { every } from '#common/clock.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import { QrPaper } from '#ui/coins/qr-address-card.tsx'
import { Button, Buttons } from '#ui/controls/button.tsx'
import { CopyButton } from '#ui/controls/copy-button.tsx'
import { Spinner } from '#ui/spinner.tsx'
import styles from '../twetch.module.css'
import { findLinkPayment, type LinkPaymentPlan } from './pay-link.ts'

const LOOK_MS = 6000

interface PlanViewProps {
  plan: LinkPaymentPlan
  /** Whether the payment has come, and the link is being written. */
  finishing: boolean
  busy: boolean
  /** Writes the link. Called again every few seconds until the link is written. */
  onPaid: (txid: string) => Promise<void>
  onCancel: () => void
}

/** The payment that proves an account, while the app waits for it. */
export function PlanView({ plan, finishing, busy, onPaid, onCancel }: PlanViewProps) {
  const { user, name, sats, to, asked } = plan
  // Effect events see the latest plan and callback, so a parent that passes a new `onPaid` on each
  // render does not restart the timer.
  const look = useEffectEvent(() => findLinkPayment(plan))
  const paid = useEffectEvent((txid: string) => onPaid(txid))

  // biome-ignore lint/correctness/useExhaustiveDependencies: another plan is another watch.
  useEffect(() => {
    // Stays true through the look and through `onPaid`, so a tick that falls during a slow write
    // is skipped instead of starting a second write.
    let isLooking = false
    let isWatching = true
    const lookOnce = async () => {
      if (isLooking) return
      isLooking = true
      const txid = await look()
      if (txid && isWatching) await paid(txid)
      isLooking = false
    }
    void lookOnce()
    const stop = every(LOOK_MS, lookOnce)
    // A look already under way cannot be called back, so the flag discards its txid.
    return () => {
      isWatching = false
      stop()
    }
  }, [asked, user])

  return (
    <div className={styles.stack}>
      <p>
        From Twetch{name && `, as ${name}`} (#{user}), send exactly <b>{groupDigits(sats)} sats</b> to this wallet's
        address:
      </p>
      <QrPaper address={to} what="Wallet" />
      <p role="status" className={styles.quiet}>
        {finishing ? (
          <Spinner label="It came. Writing the link…" />
        ) : (
          'Waiting for it. This checks every few seconds; you can leave and come back.'
        )}{' '}
        The amount is only for this request, so send exactly that, from that account's own Twetch wallet.
      </p>
      <Buttons>
        <CopyButton text={to} />
        <Button disabled={busy} onClick={onCancel}>
          Call it off
        </Button>
      </Buttons>
    </div>
  )
}
