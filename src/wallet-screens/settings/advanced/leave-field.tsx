import { type ComponentProps, useState } from 'react'
import { type AmountUnit, whyNot } from '#common/texts/typed-amount.ts'
import { Field } from '#ui/controls/field.tsx'
import { AmountField } from '#ui/money/amount-field.tsx'

type LeaveFieldProps = Omit<ComponentProps<typeof Field>, 'value' | 'onChange' | 'onBlur' | 'hint'> & {
  hint?: string
  /** The saved value. Whenever it changes, the field shows the new one instead of what the user has typed. */
  start: string
  /** Called when the user leaves the field or presses Enter. Returns what the field shows from then on. */
  onLeave: (text: string) => string
  /** Set if the field is for an amount. `onLeave` is then only called for a valid amount. */
  unit?: AmountUnit
}

/** A text field that is saved when the user leaves it. */
export function LeaveField({ start, onLeave, unit, ...field }: LeaveFieldProps) {
  const [text, setText] = useState(start)
  const [saved, setSaved] = useState(start)
  // Show the new saved value. If what the user typed could not be saved, this is the old value again.
  if (saved !== start) {
    setSaved(start)
    setText(start)
  }
  const props: ComponentProps<typeof Field> & { value: string } = {
    ...field,
    value: text,
    onChange: setText,
    onBlur: () => {
      if (!unit || whyNot(text, unit) === null) setText(onLeave(text))
    },
    onKeyDown: (event) => {
      if (event.key === 'Enter') event.currentTarget.blur()
    },
  }
  return unit ? <AmountField {...props} unit={unit} means={() => field.hint} /> : <Field {...props} />
}
