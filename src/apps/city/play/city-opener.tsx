// Opens the city on a plot. Meanwhile, says what is being read. If nobody has built a city there, says so.
import { useEffect, useEffectEvent, useState } from 'react'
import { messageOf } from '#common/errors.ts'
import { Button } from '#ui/controls/button.tsx'
import { AppTop } from '#ui/frame/app-frame.tsx'
import { useBackKey } from '#ui/page/use-back-key.ts'
import { Spinner } from '#ui/spinner.tsx'
import type { CityDeed } from '../home/deeds.ts'
import { CityIcon } from '../icons/city-icon.tsx'
import { type OwnCity, openCity, type VisitedCity } from '../saves/open-city.ts'
import { CityScreen } from './city-screen.tsx'
import styles from './play.module.css'
import type { Leaving } from './saving/use-leaving.ts'

interface OpenerProps {
  parcel: string
  me: string | null
  /** The player's deeds; null while they are being read, and empty if that failed. */
  deeds: readonly CityDeed[] | null
  /** Leaves for the game's home screen, or for another plot. */
  onLeave: (left: Leaving | null, next?: string) => void
  onNotKept: (text: string) => void
  onFail: (text: string) => void
}

/**
 * Waits for the deeds, opens the city once, and then hands the whole screen to CityScreen. A bare
 * plot stays on this page, where the city's note takes the place of the spinner.
 */
export function CityOpener({ parcel, me, deeds, onLeave, onNotKept, onFail }: OpenerProps) {
  const [step, setStep] = useState('Reading the district…')
  const [opened, setOpened] = useState<VisitedCity | OwnCity | null>(null)
  // The effect below depends on this flag and not on the list, so a fresh list of deeds doesn't
  // open the city a second time.
  const isKnown = deeds !== null
  const failed = useEffectEvent(onFail)
  // As an effect event, this reads the latest props when it is called, without making them reasons
  // to run the effect again.
  const open = useEffectEvent((signal: AbortSignal) =>
    openCity(parcel, {
      me,
      signal,
      mine: deeds?.some((deed) => deed.parcel === parcel) ?? false,
      // Steps may still be reported after the page was left, so they are dropped once the signal
      // is aborted.
      onStep: (text) => {
        if (!signal.aborted) setStep(text)
      },
    }),
  )
  useEffect(() => {
    // Opening before the deeds are read would make `mine` false even for the player's own plot.
    if (!isKnown) return
    const run = new AbortController()
    open(run.signal).then(
      (city) => {
        if (!run.signal.aborted) setOpened(city)
      },
      (error: unknown) => {
        if (!run.signal.aborted) failed(messageOf(error))
      },
    )
    return () => run.abort()
  }, [isKnown])
  const isBare = opened?.visiting === true && opened.isBare
  // Handles the back key only while this page itself is shown. CityScreen has its own handler,
  // which also runs its leaving steps.
  useBackKey(!opened || isBare, () => onLeave(null))

  if (opened && !isBare) return <CityScreen opened={opened} me={me} onLeave={onLeave} onNotKept={onNotKept} />
  return (
    <>
      <AppTop title="Viv Evizu" />
      <div className={styles.opening}>
        <CityIcon name={isBare ? 'zones' : 'city'} size={72} />
        <p role="status">
          {opened ? (
            opened.note
          ) : (
            <>
              <Spinner /> {step}
            </>
          )}
        </p>
        <Button onClick={() => onLeave(null)}>Back</Button>
      </div>
    </>
  )
}
