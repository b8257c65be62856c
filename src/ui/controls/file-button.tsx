import type { ReactNode } from 'react'
import buttons from './button.module.css'
import styles from './file-button.module.css'
import pills from './pill.module.css'

interface FileButtonProps {
  /** As the input's: "image/*". */
  accept: string
  disabled?: boolean
  className?: string | undefined
  /** Small, as a `Pill`. */
  small?: boolean
  onFile: (file: File) => void
  children: ReactNode
}

/** A button that lets the user choose a file. */
export function FileButton({ accept, disabled, className, small, onFile, children }: FileButtonProps) {
  return (
    <label
      className={[...(small ? [pills.pill] : [buttons.button, buttons.plain]), styles.file, className]
        .filter(Boolean)
        .join(' ')}
    >
      <input
        type="file"
        accept={accept}
        disabled={disabled}
        onChange={({ target }) => {
          const file = target.files?.[0]
          // The same file may be chosen again.
          target.value = ''
          if (file) onFile(file)
        }}
      />
      {children}
    </label>
  )
}
