import { useEffect, useState } from 'react'
import { every } from '#common/clock.ts'
import { announce } from '#common/events.ts'
import { number, or, type Read, record } from '#common/shape.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import { askReader } from '#reader/answer.ts'
import { useDesk } from '../desk.ts'
import { ThingTitle } from './thing-title.tsx'
import styles from './things.module.css'

const AGAIN_MS = 60_000
const CLICKER = 'clicker'
const Clicks = record({ clicks: number, lastMinute: or(number, 0) })

/** Asked for while somebody looks; a failure keeps what was counted before. */
function useClicks(): Partial<Read<typeof Clicks>> {
  const [known, setKnown] = useState<Partial<Read<typeof Clicks>>>({})
  useEffect(() => {
    let isWanted = true
    const read = () =>
      void askReader('/api/clicks', Clicks).then(
        (counted) => isWanted && setKnown(counted),
        () => {},
      )
    read()
    const stop = every(AGAIN_MS, () => document.hidden || read())
    return () => {
      isWanted = false
      stop()
    }
  }, [])
  return known
}

export function ClickerThing() {
  const { catalogue } = useDesk()
  const { clicks, lastMinute = 0 } = useClicks()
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
        <button type="button" className={styles.corner} onClick={() => announce('quenrix:open-app', { id: CLICKER })}>
          Open
        </button>
      )}
    </>
  )
}
