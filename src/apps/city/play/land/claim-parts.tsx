/*
 * Draws both sides of a claim: the button that offers plots for a sum, and the news of how the
 * claim is going or how it ended. The button hands the plots and their total price to `onClaim`.
 * The news draws the `ClaimRun` it is given and can offer one more claim through `onPay`. Neither
 * keeps the run; the parent holds it and passes it down.
 */
import type { MouseEvent } from 'react'
import { Button, IconButton } from '#ui/controls/button.tsx'
import { useSecondPress } from '#ui/controls/second-press.ts'
import { Icon } from '#ui/icon.tsx'
import { bringIntoSight } from '#ui/page/into-sight.ts'
import { ProgressBar, Spinner } from '#ui/spinner.tsx'
import { CityIcon } from '../../icons/city-icon.tsx'
import { countNoun, formatCityCount } from '../../words.ts'
import { type PlotPrice, priceText } from './around.ts'
import styles from './land.module.css'
import type { Claim, ClaimRun } from './use-claims.ts'

interface ClaimButtonProps {
  ids: readonly string[]
  /**
   * The price of one plot; the button multiplies it by the number of `ids`.
   */
  price: PlotPrice
  icon: string
  what: string
  /** Completes the words "Pay … and" on the button. */
  afterPaying: string
  isBusy: boolean
  onClaim: (claim: Claim) => void
  /** Called instead of `onClaim` while the price is not known. */
  onAskPrice: () => void
}

/**
 * A button that says which plots it claims and for how much. It pays at the second press. If the plots cost nothing,
 * one press is enough.
 */
export function ClaimButton({ ids, price, icon, what, afterPaying, isBusy, onClaim, onAskPrice }: ClaimButtonProps) {
  const sum = priceText(price, ids.length)
  // The key names the price and every plot, so a change in either takes back the first press.
  // Otherwise the second press could pay for plots or a sum that the player never saw.
  const { isArmed, press } = useSecondPress(`${price.sats} ${ids.join(' ')}`)
  const claim = (event: MouseEvent) => {
    // Has to come before the sum: in JavaScript, null times a number is 0, which would pass for a
    // claim that costs nothing.
    if (price.sats === null) return onAskPrice()
    // The total goes along as the most that the claim may cost: 3 plots at 1,000 sats give 3,000.
    if (price.sats === 0 || press(event)) onClaim({ ids, sats: price.sats * ids.length })
  }
  return (
    <Button
      wide
      kind={isArmed ? 'main' : 'plain'}
      icon={<CityIcon name={icon} size={18} />}
      disabled={isBusy}
      onClick={claim}
    >
      {isArmed ? `Pay ${sum} and ${afterPaying}` : [what, sum].filter(Boolean).join(' · ')}
    </Button>
  )
}

/**
 * The least percentage the bar shows, so that it is visible before the first plot is done.
 */
const LEAST_BAR = 4

interface NewsProps {
  run: ClaimRun
  onDismiss: () => void
  onPay: (claim: Claim) => void
}

/** How far a claim has got, or how it ended. */
export function ClaimNews({ run, onDismiss, onPay }: NewsProps) {
  if (run.busy) {
    const { said, total } = run
    // Capped, so that the text and the bar can't run past the total.
    const done = Math.min(run.done, total)
    // This view and the one for the end have different keys. React therefore mounts a new element
    // when the run ends and calls the ref again for the result.
    return (
      <div key="run" ref={bringIntoSight} role="status" className={styles.run}>
        <Spinner />
        <span>
          {said || 'Working'}
          {total > 0 && ` · ${formatCityCount(done)} of ${formatCityCount(total)}`}
        </span>
        <ProgressBar
          label={said || 'Working'}
          value={total > 0 ? Math.max(LEAST_BAR, Math.round((100 * done) / total)) : LEAST_BAR}
        />
      </div>
    )
  }
  const { failed, note, some } = run
  return (
    <div key="end" ref={bringIntoSight} role={failed ? 'alert' : 'status'} className={styles.run} data-failed={failed}>
      <CityIcon name={failed ? 'alert' : 'check'} size={20} />
      <span>{note}</span>
      <IconButton label="Dismiss" onClick={onDismiss}>
        <Icon name="close" size={16} />
      </IconButton>
      {some && (
        <Button wide kind="main" onClick={() => onPay(some)}>
          Pay {formatCityCount(some.sats)} sats and claim {countNoun(some.ids.length, 'plot')}
        </Button>
      )}
    </div>
  )
}
