import { type ReactNode, useEffect, useState } from 'react'
import { LETTER_BY_LETTER, TextBox } from '#ui/controls/field.tsx'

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

/**
 * Removes everything except the words. People paste phrases with numbers ("1. maple, 2. velvet") or with invisible
 * characters. On a Turkish keyboard, the "i" of a word may come out as "ı" or "İ".
 */
const wordsAlone = (text: string): string =>
  text
    .replace(/\s*[^\p{L}\p{M}\s][^\p{L}\p{M}]*/gu, ' ')
    .replace(/[ıİ]/g, 'i')
    .trimStart()

type Check = typeof import('./phrase-check.ts').phraseTrouble

/** A text box for a recovery phrase. Says which word is wrong. */
export function PhraseBox({ value, onChange, ...rest }: PhraseBoxProps) {
  const [check, setCheck] = useState<Check | null>(null)
  const [typing, setTyping] = useState(true)
  // The box goes on showing the text as it was typed. If it changed a letter, the cursor would jump to the end, and some
  // keyboards would type the whole word again. But it doesn't show numbers without any word: they count as nothing typed,
  // and people would get a new wallet in place of their own.
  const [typed, setTyped] = useState('')
  useEffect(() => {
    // If the word list can't be loaded, the phrase is not checked here. The wallet checks it later.
    import('./phrase-check.ts').then(
      ({ phraseTrouble }) => setCheck(() => phraseTrouble),
      () => {},
    )
  }, [])
  return (
    <TextBox
      {...rest}
      {...LETTER_BY_LETTER}
      value={value && wordsAlone(typed) === value ? typed : value}
      error={check?.(value, typing) ?? null}
      onChange={(text) => {
        setTyped(text)
        onChange(wordsAlone(text))
      }}
      onFocus={() => setTyping(true)}
      onBlur={() => setTyping(false)}
    />
  )
}
