import { useEffect, useEffectEvent } from 'react'
import { every } from '#common/clock.ts'
import { openApp } from '#common/open-app.ts'
import { number, or, record } from '#common/shape.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import { askReader } from '#reader/answer.ts'
import { useRead } from '#ui/use-read.ts'
import { useDesk } from '../desk.ts'
import { ThingTitle } from './thing-title.tsx'
import styles from './things.module.css'

const AGAIN_MS = 60_000
const CLICKER = 'clicker'
const Clicks = record({ clicks: number, lastMinute: or(number, 0) })

/** Reads the number of clicks every minute while the page is visible. If that fails, the old number stays. */
function useClicks() {
  const { data, again } = useRead('/api/clicks', (path) => askReader(path, Clicks))
  const look = useEffectEvent(again)
  useEffect(() => every(AGAIN_MS, () => document.hidden || look()), [])
  return data
}

export function ClickerThing() {
  const { catalogue } = useDesk()
  const { clicks, lastMinute = 0 } = useClicks() ?? {}
  return (
    <>
      <ThingTitle name="Clicker" />
      <p className={styles.figure}>{clicks === undefined ? '…' : groupDigits(clicks)}</p>
      <p>
        clicks on chain
        {lastMinute > 0 && (
          <>
            , <b>{groupDigits(lastMinute)}</b> in the last minute
          </>
        )}
      </p>
      {catalogue.entryOf(CLICKER) && (
        <button type="button" className={styles.corner} onClick={() => openApp(CLICKER)}>
          Open
        </button>
      )}
    </>
  )
}
