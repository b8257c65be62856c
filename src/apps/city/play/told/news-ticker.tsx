/*
 * Runs the news across a button as one long line, repeated by a CSS animation. Lines that arrive
 * during a pass are held back until the animation reports the end of that pass, and then the whole
 * text is replaced.
 */
import { useState } from 'react'
import { wantsLessMotion } from '#ui/less-motion.ts'
import { CityIcon } from '../../icons/city-icon.tsx'
import styles from './news-ticker.module.css'

const PIXELS_A_LETTER = 7.3
const PIXELS_A_SECOND = 60
const LEAST_SECONDS = 12

/**
 * The time grows with the text, so that long news doesn't run faster: 100 letters give (730 + 900)
 * / 60, rounded to 27 seconds.
 */
const secondsOf = (text: string) =>
  Math.max(LEAST_SECONDS, Math.round((text.length * PIXELS_A_LETTER + 900) / PIXELS_A_SECOND))

interface TickerProps {
  lines: readonly string[]
  phone: boolean
  onOpen: () => void
}

/**
 * The news runs by, and newer news waits until the line has run through. With reduced motion, the newest shows at once.
 */
export function NewsTicker({ lines, phone, onOpen }: TickerProps) {
  const newest = lines.join('   •   ')
  // Only the first render takes its value from here; later text comes in through
  // onAnimationIteration.
  const [running, setRunning] = useState(newest)
  const shown = wantsLessMotion() ? newest : running
  return (
    <button
      type="button"
      className={styles.ticker}
      aria-label="News"
      data-covers={phone ? 'top' : 'bottom'}
      onClick={onOpen}
    >
      <CityIcon name="news" size={16} />
      <span className={styles.window}>
        <span
          key={shown}
          className={styles.line}
          style={{ animationDuration: `${secondsOf(shown)}s` }}
          onAnimationIteration={() => setRunning(newest)}
        >
          {shown}
        </span>
      </span>
    </button>
  )
}
