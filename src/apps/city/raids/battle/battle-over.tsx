// How a raid ended, and what the network said about it.
import { type ReactNode, useEffect, useEffectEvent, useId, useState } from 'react'
import { codeOf, messageOf } from '#common/errors.ts'
import { Button } from '#ui/controls/button.tsx'
import { Tray } from '#ui/dialogs/tray.tsx'
import { Spinner } from '#ui/spinner.tsx'
import type { RaidBody } from '../../army/raid.ts'
import { CityIcon } from '../../icons/city-icon.tsx'
import { formatCityCount, formatCityMoney } from '../../words.ts'
import styles from './battle.module.css'
import type { Outcome } from './battle-screen.tsx'
import { battleTitle, fallenLine, formatTicketClock, practiceLine } from './battle-words.ts'

interface BattleOverProps {
  outcome: Outcome
  name: string
  /** What is left of the town hall, in percent. */
  seat: number
  /** How many milliseconds are left to file the raid. After that, it counts as lost. */
  left: number
  /**
   * Must reject when filing fails: a promise that resolves is shown as filed, and the error's code
   * decides whether another try is offered.
   */
  onFile: (body: RaidBody) => Promise<{ txid: string | null }>
  onClose: () => void
  onAgain: () => void
}

export function BattleOver({ outcome: { result, body }, name, seat, left, onFile, onClose, onAgain }: BattleOverProps) {
  const id = useId()
  // With a body, filing starts by itself once this is on screen, and `file` is then only needed
  // for the button that tries again. Without one, the state stays 'none' and the practice branch
  // is drawn.
  const { filing, file } = useFiling(body, onFile)
  const isWon = result?.winner === 'raider'
  const isSending = filing.state === 'sending'
  // A late failure is final: it hides the loot, the fallen and the button to try again. Any other
  // failure keeps them, as the same body can still be filed.
  const isLate = filing.state === 'failed' && filing.isLate
  const mayTryAgain = filing.state === 'failed' && !isLate
  return (
    <Tray labelledBy={id} busy={isSending} onClose={onClose}>
      <header>
        <CityIcon name={isWon ? 'hall' : 'army'} size={64} />
        <h2 id={id}>{battleTitle(name, result)}</h2>
      </header>
      {body ? (
        <>
          {body.loot > 0 && !isLate && (
            <p className={styles.loot} aria-hidden="true">
              +<i>$</i>
              {formatCityCount(body.loot)}
            </p>
          )}
          {/* If the raid was filed too late, nothing was taken. */}
          {!isLate && (
            <p className={styles.told}>
              {body.loot > 0 ? `You took ${formatCityMoney(body.loot)} from its treasury.` : 'Nothing was taken.'}{' '}
              {fallenLine(body)}
            </p>
          )}
          <Filed filing={filing} isWon={isWon} left={left} />
          {mayTryAgain && (
            <Button wide kind="main" onClick={file}>
              Try again
            </Button>
          )}
        </>
      ) : (
        <>
          {result && <p className={styles.told}>{practiceLine(result, seat)}</p>}
          <p className={`quiet ${styles.told}`}>Practice: nothing was staked, and both cities are as they were.</p>
          <Button wide onClick={onAgain}>
            Again
          </Button>
        </>
      )}
      <Button wide kind={mayTryAgain ? 'plain' : 'main'} disabled={isSending} onClick={onClose}>
        Back to your city
      </Button>
    </Tray>
  )
}

/**
 * Goes from 'sending' to 'filed' or 'failed', and from 'failed' back to 'sending' on another try.
 * 'none' is for practice and does not change.
 */
type Filing =
  | { state: 'none' }
  | { state: 'sending' }
  | { state: 'filed'; txid: string | null }
  | { state: 'failed'; why: string; isLate: boolean }

function useFiling(body: RaidBody | null, onFile: BattleOverProps['onFile']) {
  // Starts as 'sending' and not 'none', because the effect that files runs only after the first
  // drawing. Otherwise the tray could be closed for a moment, with nothing said about the filing.
  const [filing, setFiling] = useState<Filing>({ state: body ? 'sending' : 'none' })
  const file = async () => {
    // Practice has no body, so the call made on mounting ends here and leaves the state at 'none'.
    if (!body) return
    setFiling({ state: 'sending' })
    try {
      const { txid } = await onFile(body)
      setFiling({ state: 'filed', txid })
    } catch (error) {
      // An error with an empty message would leave a gap in the sentence that `Filed` builds from
      // it.
      const why = messageOf(error) || 'the house did not answer'
      // The code 'taken' is what marks a failure as late. An error with another code, or with
      // none, leaves the raid open to another try.
      setFiling({ state: 'failed', why, isLate: codeOf(error) === 'taken' })
    }
  }
  const fileAtOnce = useEffectEvent(file)
  // Runs on mounting, not on later renders: a new `body` or `onFile` from the parent must not file
  // the raid a second time.
  useEffect(() => void fileAtOnce(), [])
  return { filing, file }
}

function Filed({ filing, isWon, left }: { filing: Filing; isWon: boolean; left: number }): ReactNode {
  if (filing.state === 'none') return null
  if (filing.state === 'sending')
    return (
      <p className={styles.filing} role="status">
        <Spinner /> Filing the raid with the house…
      </p>
    )
  if (filing.state === 'filed')
    return (
      <p className={styles.filing} role="status" data-tone="good">
        <CityIcon name="check" size={20} />
        <span>
          Saved{filing.txid && ' on chain'}. It counts in your city now
          {isWon && ', and in theirs when its holder is back'}.
        </span>
      </p>
    )
  // The sentence below puts its own full stop after the reason, so "No answer." becomes "No
  // answer" first. Only one stop at the very end is cut.
  const why = filing.why.replace(/\.$/, '')
  return (
    <p className={styles.filing} role="alert" data-tone="bad">
      <CityIcon name="alert" size={20} />
      <span>
        {filing.isLate
          ? 'The ticket ran out before the raid could be filed: it counts as lost, with every troop that marched.'
          : `The raid could not be filed: ${why}. Try again before ${formatTicketClock(left)} is up, or it counts as lost.`}
      </span>
    </p>
  )
}
