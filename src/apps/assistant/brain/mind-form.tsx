/*
 * Draws the form for the assistant's mind: a text box for each text field, a slider for each
 * number field, and buttons to save or undo. It holds no copy of the mind: every edit goes to
 * `onEdit` as a complete new mind, and the parent passes it back as `edited`. Comparing that with
 * `dash.mind` gives the changes, which drive the marks on the labels, the text of the save button
 * and whether it can be pressed.
 */
import { useId } from 'react'
import { groupDigits } from '#common/texts/numbers.ts'
import { Button } from '#ui/controls/button.tsx'
import { TextBox } from '#ui/controls/field.tsx'
import { Card } from '#ui/lists/card.tsx'
import type { Dash, Mind } from '../core/dash.ts'
import styles from './brain.module.css'
import { OnChain } from './on-chain.tsx'
import { changesOf, NUMBER_FIELDS, type NumberField, TEXT_FIELDS, type TextField } from './texts.ts'

interface MindFormProps {
  dash: Dash
  edited: Mind
  /**
   * Gets the complete mind, not just the field that changed.
   */
  onEdit: (mind: Mind) => void
  busy: boolean
  onSave: () => void
}

export function MindForm({ dash, edited, onEdit, busy, onSave }: MindFormProps) {
  // Worked out anew on each render, so a field that is typed back to its stored value stops
  // counting as changed.
  const changes = changesOf(dash.mind, edited)
  const count = Object.keys(changes).length
  const saveText = count > 0 ? `Save ${count} ${count === 1 ? 'change' : 'changes'} on chain` : 'Nothing changed'
  return (
    <Card aria-label="Its mind">
      <header className={styles.head}>
        <h2>Its mind</h2>
        <small>
          version {dash.v ?? 'not yet on chain'}
          {dash.txid && ' · '}
          <OnChain txid={dash.txid} />
        </small>
      </header>
      {(Object.keys(TEXT_FIELDS) as TextField[]).map((field) => (
        <div key={field} className={styles.field}>
          <TextBox
            label={TEXT_FIELDS[field].label + (field in changes ? ' · changed' : '')}
            hint={`${TEXT_FIELDS[field].hint} ${groupDigits(edited[field].length)} of ${groupDigits(dash.limits[field])}`}
            rows={TEXT_FIELDS[field].rows}
            maxLength={dash.limits[field]}
            value={edited[field]}
            onChange={(value) => onEdit({ ...edited, [field]: value })}
          />
          {edited[field] !== dash.defaults[field] && (
            <Button kind="quiet" onClick={() => onEdit({ ...edited, [field]: dash.defaults[field] })}>
              Back to the first one
            </Button>
          )}
        </div>
      ))}
      {(Object.keys(NUMBER_FIELDS) as NumberField[]).map((field) => (
        <Slider
          key={field}
          field={field}
          value={edited[field]}
          isChanged={field in changes}
          onChange={(value) => onEdit({ ...edited, [field]: value })}
        />
      ))}
      <Button kind="main" wide busy={busy} disabled={count === 0 || !edited.core.trim()} onClick={onSave}>
        {busy ? 'Writing it on chain…' : saveText}
      </Button>
      {count > 0 && !busy && <Button onClick={() => onEdit(dash.mind)}>Undo</Button>}
    </Card>
  )
}

interface SliderProps {
  field: NumberField
  value: number
  isChanged: boolean
  onChange: (value: number) => void
}

function Slider({ field, value, isChanged, onChange }: SliderProps) {
  // Ties the label and the hint to this slider's input; a fixed id would clash, as the form shows
  // several sliders.
  const id = useId()
  // What is left in `range` is `min`, `max` and `step`, which go straight to the input.
  const { label, hint, shown, ...range } = NUMBER_FIELDS[field]
  return (
    <div className={styles.slider}>
      <label htmlFor={id}>
        {label}
        {isChanged && ' · changed'}
      </label>
      <b>{shown(value)}</b>
      <input
        id={id}
        type="range"
        {...range}
        value={value}
        aria-valuetext={shown(value)}
        aria-describedby={`${id}-hint`}
        onChange={({ target }) => onChange(Number(target.value))}
      />
      <small id={`${id}-hint`}>{hint}</small>
    </div>
  )
}
