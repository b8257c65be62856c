import { type KeyboardEvent, type ReactNode, type Ref, useImperativeHandle, useLayoutEffect, useRef } from 'react'
import { isThumbed } from '#common/thumbed.ts'
import { Icon } from '../icon.tsx'
import { Spinner } from '../spinner.tsx'
import { IconButton } from './button.tsx'
import styles from './composer.module.css'
import { growField } from './grow-field.ts'

interface ComposerProps {
  /** What the field is for, such as "Message Mira". */
  label: string
  value: string
  onChange: (value: string) => void
  onSend: () => void
  /** What the send button does, for screen readers and as a tip. */
  send?: string
  /**
   * Pass this while something runs that can be stopped. The button then stops it instead of sending, and the user can
   * go on typing.
   */
  onStop?: () => void
  /** The text can be typed but not sent, because nobody is there to receive it. */
  disabled?: boolean
  ref?: Ref<HTMLTextAreaElement>
  /** The text is being sent, and can't be changed until that is over. */
  busy?: boolean
  /** Whether there is something to send besides the text, such as a picture. */
  ready?: boolean
  maxLength?: number
  /** Small buttons below the text. `help` is a line beside them. */
  tools?: ReactNode
  help?: ReactNode
}

/**
 * A field for writing to somebody. It grows with the text, up to four lines. Enter sends, and Shift with Enter starts a
 * new line; on a phone, Enter always starts a new line.
 */
export function Composer({
  label,
  value,
  onChange,
  onSend,
  send = 'Send',
  onStop,
  disabled,
  ref,
  busy,
  ready = false,
  maxLength,
  tools,
  help,
}: ComposerProps) {
  const empty = !value.trim() && !ready
  const field = useRef<HTMLTextAreaElement>(null)
  useImperativeHandle(ref, () => field.current as HTMLTextAreaElement, [])
  // Sets the field's text by hand. React would also write it into the field's children, and the browser would restyle
  // the page at each letter.
  useLayoutEffect(() => {
    if (!field.current) return
    if (field.current.value !== value) field.current.value = value
    growField(field.current)
  })
  const onKeyDown = (event: KeyboardEvent) => {
    // On a phone, Enter starts a new line: the keyboard has no other key for that.
    if (event.key !== 'Enter' || event.shiftKey || isThumbed()) return
    event.preventDefault()
    if (!empty && !busy && !disabled && !onStop) onSend()
  }
  return (
    <div className={styles.frame}>
      <div className={styles.composer}>
        <textarea
          ref={field}
          rows={1}
          aria-label={label}
          placeholder={label}
          defaultValue=""
          maxLength={maxLength}
          readOnly={busy}
          onChange={({ target }) => onChange(target.value)}
          onKeyDown={onKeyDown}
        />
        {onStop ? (
          <IconButton label="Stop" onClick={onStop}>
            <i className={styles.stop} />
          </IconButton>
        ) : (
          <IconButton label={send} disabled={empty || busy || disabled} aria-busy={busy} onClick={onSend}>
            {busy ? <Spinner size={20} /> : <Icon name="send" size={20} />}
          </IconButton>
        )}
      </div>
      {(tools || help) && (
        <div className={styles.tools}>
          {tools}
          {help && <small>{help}</small>}
        </div>
      )}
    </div>
  )
}
