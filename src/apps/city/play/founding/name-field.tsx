import { useState } from 'react'
import { Button } from '#ui/controls/button.tsx'
import { Field } from '#ui/controls/field.tsx'
import type { LandClass } from '../../sim/ground/land-class.ts'
import styles from './founding.module.css'
import { cityNameIdea, LONGEST_NAME } from './name-ideas.ts'

interface NameFieldProps {
  parcel: string
  land: LandClass
  value: string
  onChange: (typed: string) => void
  disabled?: boolean
  /** Whether the field gets the focus as soon as it shows. */
  focused?: boolean
  /** Called on the Enter key, which is labelled as `enter` says. */
  onEnter?: () => void
  enter: 'next' | 'done'
}

/** A field for a city's name, with ideas for players who have none. */
export function NameField({ parcel, land, value, onChange, disabled, focused, onEnter, enter }: NameFieldProps) {
  const [idea, setIdea] = useState(0)
  const anotherName = () => {
    setIdea(idea + 1)
    onChange(cityNameIdea(parcel, land, idea + 1))
  }
  return (
    <div className={styles.beside}>
      <Field
        label="Name"
        maxLength={LONGEST_NAME}
        autoComplete="off"
        spellCheck={false}
        disabled={disabled}
        focused={focused}
        enterKeyHint={enter}
        onFocus={({ target }) => target.select()}
        onKeyDown={(event) => {
          if (event.key !== 'Enter' || !onEnter) return
          // Otherwise, the Enter key would also press whatever gets the focus next.
          event.preventDefault()
          onEnter()
        }}
        value={value}
        onChange={onChange}
      />
      <Button title="Another name" disabled={disabled} onClick={anotherName}>
        New idea
      </Button>
    </div>
  )
}
