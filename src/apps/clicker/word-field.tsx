/*
 * Pairs a text field, whose value belongs to the parent, with a sound switch that keeps its own
 * copy of the setting for drawing.
 */
import { useState } from 'react'
import { IconButton } from '#ui/controls/button.tsx'
import { Field } from '#ui/controls/field.tsx'
import { Icon } from '#ui/icon.tsx'
import { WORD_MOST } from './board.ts'
import { isSoundOn, setSound } from './feel/sounds.ts'
import styles from './machine.module.css'

/** The word to click, and the switch for the sound. */
export function WordField({ typed, onChange }: { typed: string; onChange: (typed: string) => void }) {
  // The function itself is passed, so React reads the setting on the first render and not again.
  const [isOn, setOn] = useState(isSoundOn)
  const turn = () => {
    // Both calls negate the same `isOn`, which keeps the stored setting and the drawn button in
    // step.
    setSound(!isOn)
    setOn(!isOn)
  }
  return (
    <div className={styles.wordRow}>
      <Field
        label="Your word"
        hideLabel
        placeholder="a word, like gm"
        maxLength={WORD_MOST}
        spellCheck={false}
        value={typed}
        onChange={onChange}
      />
      <IconButton label={isOn ? 'Sound is on' : 'Sound is off'} aria-pressed={isOn} onClick={turn}>
        <Icon name={isOn ? 'sound' : 'off'} />
      </IconButton>
    </div>
  )
}
