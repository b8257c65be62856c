/*
 * Tells the player that a payment for a new city has been sent, and offers to send it again once
 * it is over a minute old. Name and amount come from what the payment itself recorded, so a repeat
 * passes `onSendAgain` the same values as before. Nothing here watches for the money or closes the
 * sheet; the parent decides how long it is shown.
 */
import { timeSince } from '#common/clock.ts'
import { Button, Buttons } from '#ui/controls/button.tsx'
import { Sheet } from '#ui/dialogs/dialog.tsx'
import { ErrorLine } from '#ui/notice.tsx'
import { Spinner } from '#ui/spinner.tsx'
import { useAction } from '#ui/use-action.ts'
import { CityIcon } from '../../icons/city-icon.tsx'
import type { Bought } from '../../saves/funds.ts'
import { formatCityCount } from '../../words.ts'
import styles from './founding.module.css'

/** How long to wait before the payment can be sent again. Most payments arrive within seconds. */
const LONG_MS = 60_000

interface FoundingUnderWayProps {
  payment: Bought
  onSendAgain: (name: string, dollars: number) => Promise<void>
  onLeave: () => void
}

/** Shown after the payment for a new city, until the money arrives. The city then begins by itself. */
export function FoundingUnderWay({ payment, onSendAgain, onLeave }: FoundingUnderWayProps) {
  // The recorded name can be absent; the fallback then fills the sentence below and is also what a
  // repeat passes on.
  const { name = 'your city', amount } = payment.said
  const { run, busy, error } = useAction(() => onSendAgain(name, amount))
  // Worked out at render time, without a timer here: the button and its note turn up with the
  // first render after more than 60,000 ms have passed.
  const isLong = timeSince(payment.at) > LONG_MS
  return (
    <Sheet
      title="Your payment is on its way"
      icon={<CityIcon name="hall" size={28} />}
      busy={busy}
      actions={
        <Buttons>
          <Button disabled={busy} onClick={onLeave}>
            Not now
          </Button>
          {isLong && (
            <Button busy={busy} onClick={run}>
              Send it again
            </Button>
          )}
        </Buttons>
      }
    >
      <div className={styles.founding}>
        <p role="status">
          <Spinner /> {formatCityCount(amount)} sats for {name} have left your wallet. The city begins by itself as soon
          as they arrive.
        </p>
        {isLong && <p className="quiet">You can safely send it again: you only pay once.</p>}
        <ErrorLine text={error} />
      </div>
    </Sheet>
  )
}
