import { useState } from 'react'
import { withoutPhrases } from '#common/texts/without-phrases.ts'
import { Icon } from '../icon.tsx'
import { IconButton } from './button.tsx'
import styles from './search.module.css'

interface SearchProps {
  label: string
  value: string
  onChange: (value: string) => void
  placeholder?: string
}

/**
 * A field for words to search for. It is round, unlike the fields of a form. It takes no recovery phrase: most searches
 * ask the network at once.
 */
export function Search({ label, value, onChange, placeholder = label }: SearchProps) {
  /** Stays in the field. If it vanished while somebody types, the words that follow would be searched for. */
  const [phrase, setPhrase] = useState('')
  const shown = value || phrase
  const change = (text: string) => {
    const allowed = withoutPhrases(text)
    setPhrase(allowed ? '' : text)
    onChange(allowed)
  }
  return (
    <search className={styles.search}>
      <Icon name="search" size={18} />
      <input
        type="search"
        aria-label={label}
        placeholder={placeholder}
        autoComplete="off"
        enterKeyHint="search"
        value={shown}
        onChange={({ target }) => change(target.value)}
      />
      {shown && (
        <IconButton label="Clear" onClick={() => change('')}>
          <Icon name="close" size={16} />
        </IconButton>
      )}
    </search>
  )
}
