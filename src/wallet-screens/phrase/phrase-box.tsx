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

/** Leaves only the words. Many people paste them as they keep them: "1. maple, 2. velvet", or with invisible characters in between. */
const wordsAlone = (text: string): string => text.replace(/\s*[^\p{L}\p{M}\s][^\p{L}\p{M}]*/gu, ' ').trimStart()

type Check = typeof import('./phrase-check.ts').phraseTrouble

/** Takes a recovery phrase and says which word is wrong. In the end, the wallet decides. */
export function PhraseBox({ value, onChange, ...rest }: PhraseBoxProps) {
  const [check, setCheck] = useState<Check | null>(null)
  const [typing, setTyping] = useState(true)
  useEffect(() => {
    // If this does not load, the phrase is only checked when the wallet is made.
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
      onChange={(value) => onChange(wordsAlone(value))}
      onFocus={() => setTyping(true)}
      onBlur={() => setTyping(false)}
    />
  )
}
