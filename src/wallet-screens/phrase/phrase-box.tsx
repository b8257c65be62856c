import { type ReactNode, useEffect, useState } from 'react'
import { TextBox } from '#ui/controls/field.tsx'

interface PhraseBoxProps {
  label: string
  placeholder: string
  hideLabel?: boolean
  hint?: ReactNode
  value: string
  onChange: (text: string) => void
  disabled?: boolean
  focused?: boolean
}

/** Many write the words down with their numbers, and paste them so: "1. maple, 2. velvet". */
const withoutNumbers = (text: string): string => text.replace(/\s*[\d.,;:()•–-]+\s*/g, ' ').trimStart()

type Check = typeof import('./phrase-check.ts').phraseTrouble

/** Takes a recovery phrase and says which word is wrong; the wallet has the last word on it. */
export function PhraseBox({ value, onChange, ...rest }: PhraseBoxProps) {
  const [check, setCheck] = useState<Check | null>(null)
  const [typing, setTyping] = useState(true)
  useEffect(() => {
    // Without it the phrase is checked when the wallet is made.
    import('./phrase-check.ts').then(
      ({ phraseTrouble }) => setCheck(() => phraseTrouble),
      () => {},
    )
  }, [])
  return (
    <TextBox
      {...rest}
      autoCapitalize="none"
      autoComplete="off"
      autoCorrect="off"
      spellCheck={false}
      value={value}
      error={check?.(value, typing) ?? null}
      onChange={(value) => onChange(withoutNumbers(value))}
      onFocus={() => setTyping(true)}
      onBlur={() => setTyping(false)}
    />
  )
}
