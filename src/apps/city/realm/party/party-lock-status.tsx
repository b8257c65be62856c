/*
 * Works out the count, the bar and the button from the list of deeds that the network returns. A
 * press and the automatic start share one action, which locks the deeds, shows notes on the way
 * and then reads the list again. The automatic start happens at most once while the component
 * stays mounted.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import type { Nation } from '#games/nations/nation.ts'
import { ErrorLine } from '#ui/notice.tsx'
import { ProgressBar, Spinner } from '#ui/spinner.tsx'
import { useAction } from '#ui/use-action.ts'
import { useRead } from '#ui/use-read.ts'
import { CityIcon } from '../../icons/city-icon.tsx'
import { countNoun, formatCityCount } from '../../words.ts'
import { TextLink } from '../parts/text-link.tsx'
import { fetchPartyLocks, knowsKeys, lockDeedsForParty } from './lock-deeds.ts'
import styles from './party.module.css'
import type { PartyConfig } from './party.ts'

interface PartyLockStatusProps {
  me: string
  nation: Nation
  party: PartyConfig
}

/**
 * Shows how many of the player's deeds are locked while their nation is in party mode, with a button to lock the
 * others. If the player has agreed to the network's keys before, the others are locked automatically.
 */
export function PartyLockStatus({ me, nation, party }: PartyLockStatusProps) {
  const isOn = party.open && nation.mode === 'hard'
  const deeds = useRead(isOn ? me : null, fetchPartyLocks, { isEmpty: () => false })
  const [note, setNote] = useState('')
  const run = useAction(async () => {
    setNote('Locking…')
    try {
      const { left } = await lockDeedsForParty(me, { party, onNote: setNote })
      // Thrown so that a refusal appears in the error line like any other failure. Only the first
      // reason is shown.
      if (left[0]) throw new Error(left[0])
    } finally {
      // Also after a failure, because some deeds may be locked by then. The empty note brings the
      // button back.
      setNote('')
      deeds.again()
    }
  })

  const all = deeds.data?.length ?? 0
  const locked = deeds.data?.filter((deed) => deed.locked).length ?? 0
  const hasRun = useRef(false)
  // False until the list has arrived, since both counts are 0 then.
  const isDue = all > locked && !nation.pending
  const goOn = useEffectEvent(() => {
    // `hasRun` is set only when the locking really starts, so missing consent doesn't use up the
    // one automatic try. A press ignores it.
    if (!isDue || hasRun.current || !knowsKeys(me, party)) return
    hasRun.current = true
    void run.run()
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: this runs when `isDue` changes.
  useEffect(goOn, [isDue])

  if (!isOn || !deeds.data) return null
  const open = all - locked
  return (
    <div className={styles.locks}>
      <CityIcon name="lock" size={24} />
      <div role="status">
        {open > 0
          ? `${formatCityCount(locked)} of ${countNoun(all, 'deed')} locked. `
          : all === 1
            ? 'Your deed is locked.'
            : `All ${formatCityCount(all)} of your deeds are locked.`}
        {note && <small>{note}</small>}
        {open > 0 && !note && <TextLink onClick={() => run.run()}>Lock the other {formatCityCount(open)}</TextLink>}
      </div>
      {note && <Spinner />}
      {open > 0 && <ProgressBar label="Deeds locked" value={(100 * locked) / all} />}
      <ErrorLine text={run.error} />
    </div>
  )
}
