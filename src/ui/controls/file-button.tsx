import type { ReactNode } from 'react'
import buttons from './button.module.css'
import styles from './file-button.module.css'
import pills from './pill.module.css'

interface FileButtonProps {
  /** Which files can be chosen, as in the `accept` of an `<input>`: "image/*". */
  accept: string
  disabled?: boolean
  className?: string
  /** Looks like a `Pill`. */
  small?: boolean
  /** Looks like a quiet `Button`. */
  quiet?: boolean
  /** Looks like a wide `Button`. */
  wide?: boolean
  /** Lets the user choose several files at once; `onFile` is called for each. */
  many?: boolean
  onFile: (file: File) => void
  children: ReactNode
}

/** A button that lets the user choose a file. */
export function FileButton(props: FileButtonProps) {
  const { accept, disabled, className, small, quiet, wide, many, onFile, children } = props
  return (
    <label
      className={[
        ...(small ? [pills.pill] : [buttons.button, quiet ? buttons.quiet : buttons.plain, wide && buttons.wide]),
        styles.file,
        className,
      ]
        .filter(Boolean)
        .join(' ')}
    >
      <input
        type="file"
        accept={accept}
        disabled={disabled}
        multiple={many}
        onChange={({ target }) => {
          const files = [...(target.files ?? [])]
          // Empties the field, so that the same file can be chosen again.
          target.value = ''
          for (const file of files) onFile(file)
        }}
      />
      {children}
    </label>
  )
}
