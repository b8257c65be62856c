/*
 * Draws the choice of days and the button that reads the numbers again; range and busy state
 * belong to the parent, which hears of changes through the callbacks.
 */
import { IconButton } from '#ui/controls/button.tsx'
import { Choices } from '#ui/controls/choices.tsx'
import { Icon } from '#ui/icon.tsx'
import type { Range } from './formats.ts'
import styles from './founders.module.css'

interface RangeBarProps {
  range: Range
  busy: boolean
  onRange: (range: Range) => void
  onAgain: () => void
}

/**
 * Object keys are strings at run time, so `RangeBar` turns the range into a string for `Choices`
 * and the chosen key back into a number.
 */
const RANGES = { 7: '7 days', 30: '30 days', 90: '90 days' } as const

/** How many days the page looks back, and a button that reads the numbers again. */
export const RangeBar = ({ range, busy, onRange, onAgain }: RangeBarProps) => (
  <div className={styles.range}>
    <Choices
      label="Days"
      options={RANGES as Record<string, string>}
      value={String(range)}
      onChange={(days) => onRange(Number(days) as Range)}
    />
    <IconButton label="Read the numbers again" title="Read the numbers again" aria-busy={busy} onClick={onAgain}>
      <Icon name="resync" size={20} />
    </IconButton>
  </div>
)
