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
export const Search = ({ label, value, onChange, placeholder = label }: SearchProps) => (
  <search className={styles.search}>
    <Icon name="search" size={18} />
    <input
      type="search"
      aria-label={label}
      placeholder={placeholder}
      autoComplete="off"
      enterKeyHint="search"
      value={value}
      onChange={({ target }) => onChange(withoutPhrases(target.value))}
    />
    {value && (
      <IconButton label="Clear" onClick={() => onChange('')}>
        <Icon name="close" size={16} />
      </IconButton>
    )}
  </search>
)
