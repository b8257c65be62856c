/*
 * Turns presses on a disc into calls on `clicking`, by two paths that must not count the same
 * press twice. A pointer starts with `hold` and ends with `release`, while a keyboard click goes
 * to `add`. The ring and the heat are worked out from `row` on each render; the one thing kept
 * here is whether the disc is down.
 */
import { type RefObject, useState } from 'react'
import type { Clicking } from './clicking.ts'
import styles from './machine.module.css'
import { streakProgress } from './rules/game.ts'

interface WordButtonProps {
  word: string
  row: number
  call: string | null
  clicking: Clicking
  pops: RefObject<HTMLSpanElement | null>
}

/** The button to click: a disc that sinks under the thumb, in a ring that fills with presses in a row. */
export function WordButton({ word, row, call, clicking, pops }: WordButtonProps) {
  const [isDown, setDown] = useState(false)
  // An ordinary press runs this twice, since the browser ends the pointer capture after
  // `pointerup` and reports that too.
  const release = () => {
    setDown(false)
    clicking.release()
  }
  // The circle's `pathLength` is 100, so this is a percentage: a share of 0.25 draws a dash of 25.
  // A streak that has begun gets at least 2, so that it can be seen.
  const ring = row > 0 ? 100 * Math.max(0.02, streakProgress(row).at) : 0
  const size = word.length > 12 ? 1.3 : word.length > 5 ? 2 : word.length > 3 ? 2.6 : 3.6
  return (
    <div className={styles.stage}>
      <svg viewBox="0 0 212 212" aria-hidden="true">
        <circle className={styles.ground} cx="106" cy="106" r="101" />
        {ring > 0 && (
          <circle className={styles.done} cx="106" cy="106" r="101" pathLength={100} strokeDasharray={`${ring} 100`} />
        )}
      </svg>
      <button
        type="button"
        className={styles.press}
        data-down={isDown || undefined}
        disabled={!word}
        aria-label={word ? `Click: say ${word} on the chain` : 'Pick a word first'}
        style={{ '--heat': Math.min(1, row / 100), '--size': `${size}rem` } as object}
        onPointerDown={(event) => {
          if (event.button !== 0) return
          // With the capture, the button still hears the pointer go up after it has slid off the
          // disc.
          event.currentTarget.setPointerCapture(event.pointerId)
          setDown(true)
          clicking.hold()
        }}
        onPointerUp={release}
        onPointerCancel={release}
        onLostPointerCapture={release}
        // `detail` is 0 if the click came from the keyboard. Other clicks are counted when the pointer goes down.
        onClick={({ detail }) => detail === 0 && clicking.add(1)}
        onContextMenu={(event) => event.preventDefault()}
      >
        {word || 'pick a word'}
      </button>
      <span ref={pops} className={styles.pops} aria-hidden="true" />
      {call && <b className={styles.call}>{call}</b>}
    </div>
  )
}
