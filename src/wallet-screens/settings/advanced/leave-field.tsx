import { type ComponentProps, useState } from 'react'
import { Field } from '#ui/controls/field.tsx'

type LeaveFieldProps = Omit<ComponentProps<typeof Field>, 'value' | 'onChange' | 'onBlur'> & {
  /** What it shows at first. */
  start: string
  /** Called when the field is left, or with Enter; gives back what it shows then. */
  onLeave: (text: string) => string
}

/** A setting that is typed: it counts once the field is left. */
export function LeaveField({ start, onLeave, ...field }: LeaveFieldProps) {
  const [text, setText] = useState(start)
  return (
    <Field
      {...field}
      value={text}
      onChange={setText}
      onBlur={() => setText(onLeave(text))}
      onKeyDown={(event) => {
        if (event.key === 'Enter') event.currentTarget.blur()
      }}
    />
  )
}
