import { useEffect, useState } from 'react'
import { every, now } from '#common/clock.ts'
import { dateFormat } from '#common/texts/date-format.ts'
import type { LookSettings } from '#common/types/look.ts'
import { clockCycle } from '../clock-cycle.ts'
import { PixelTime } from './pixel-time.tsx'
import { ThingTitle } from './thing-title.tsx'
import styles from './things.module.css'

const TICK_MS = 1_000

const day = dateFormat({ weekday: 'long', month: 'long', day: 'numeric' })

/** The parts of the time, in the digits that `PixelTime` can draw. */
function partsOf(at: number, clock: LookSettings['clock']) {
  const time = new Intl.DateTimeFormat([], {
    hour: 'numeric',
    minute: '2-digit',
    second: '2-digit',
    numberingSystem: 'latn',
    ...clockCycle(clock),
  })
  const parts = Object.fromEntries(time.formatToParts(at).map(({ type, value }) => [type, value]))
  return { time: `${parts.hour}:${parts.minute}`, seconds: parts.second, half: parts.dayPeriod }
}

export function ClockThing({ clock }: { clock: LookSettings['clock'] }) {
  const [at, setAt] = useState(now)
  useEffect(() => every(TICK_MS, () => document.hidden || setAt(now())), [])
  const { time, seconds, half } = partsOf(at, clock)
  return (
    <>
      <ThingTitle name="Clock" />
      <time className={styles.time}>
        <PixelTime text={time} />
        <small>
          :{seconds} {half}
        </small>
      </time>
      <p>{day.format(at)}</p>
    </>
  )
}
