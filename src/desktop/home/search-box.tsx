import type { ComponentProps, ReactNode } from 'react'
import { Icon } from '#ui/icon.tsx'
import styles from './search-box.module.css'

interface SearchBoxProps extends Omit<ComponentProps<'input'>, 'onChange'> {
  label: string
  onChange: (text: string) => void
  after?: ReactNode
}

export const SearchBox = ({ label, onChange, after, ...rest }: SearchBoxProps) => (
  <search className={styles.box}>
    <Icon name="search" size={18} />
    <input
      type="search"
      aria-label={label}
      autoComplete="off"
      autoCapitalize="none"
      spellCheck={false}
      enterKeyHint="search"
      {...rest}
      onChange={({ target }) => onChange(target.value)}
    />
    {after}
  </search>
)
