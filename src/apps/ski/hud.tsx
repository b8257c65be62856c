import { counted, groupDigits } from '#common/texts/numbers.ts'
import { readingClock } from '#ui/reading/reading-texts.ts'
import type { Hud } from './game.ts'
import styles from './ski.module.css'

const LEAST_BAR = 0.04
const ALARM = 0.35

interface HudPanelProps {
  hud: Hud
  isRunning: boolean
  /** The user's furthest district on the leaderboard, if it lists the user. */
  best: number | undefined
}

/** Shows the district, the time and the falls of the run, and how near the avalanche is. */
export function HudPanel({ hud: { district, name, seconds, crashes, near }, isRunning, best }: HudPanelProps) {
  const figures = [readingClock(seconds), counted(crashes, 'fall'), ...(best ? [`best ${groupDigits(best)}`] : [])]
  const comes = isRunning && near !== null
  const bar = { width: 60, '--near': `${Math.round(100 * Math.max(LEAST_BAR, near ?? 0))}%` }
  return (
    <>
      <div className={styles.hud}>
        <b>{district === 0 ? 'Genesis' : `District ${groupDigits(district)}`}</b>
        {district > 0 && <span>{name}</span>}
        <span>{figures.join(' · ')}</span>
        {comes && (
          <span className={styles.behind}>
            avalanche <i style={bar} />
          </span>
        )}
      </div>
      {comes && near > ALARM && (
        <p className={styles.alarm} style={{ opacity: near }}>
          <span>Avalanche!</span>
        </p>
      )}
    </>
  )
}
