/*
 * Draws the two buttons that answer a waiting payment and hands the payment to the caller's
 * `accept` or `decline`. It keeps no state of its own.
 */
import type { WaitingPayment } from '#common/types/facade-services.ts'
import type { useWaitingPayments } from '#ui/coins/waiting-payments.ts'
import { Button } from '#ui/controls/button.tsx'
import styles from './payment-answer.module.css'

type PaymentAnswerProps = Pick<ReturnType<typeof useWaitingPayments>, 'working' | 'accept' | 'decline'> & {
  payment: WaitingPayment
}

/** Takes a waiting payment or sends it back; only one of the two can run. */
export function PaymentAnswer({ payment, working, accept, decline }: PaymentAnswerProps) {
  // One message id blocks both buttons at once, but leaves those of other payments alone.
  const isWorking = working.has(payment.messageId)
  return (
    <span className={styles.choice}>
      <Button disabled={isWorking} onClick={() => decline(payment)}>
        Send back
      </Button>
      <Button kind="main" disabled={isWorking} onClick={() => accept(payment)}>
        Accept
      </Button>
    </span>
  )
}
