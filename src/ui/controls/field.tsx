import { type ComponentProps, type ReactNode, type SyntheticEvent, useEffect, useId, useRef, useState } from 'react'
import { inOurDigits } from '#common/texts/typed-amount.ts'
import { Icon } from '../icon.tsx'
import styles from './field.module.css'

interface Frame {
  label: string
  /** Hides the label from view, but not from screen readers. */
  hideLabel?: boolean
  hint?: ReactNode
  /** Shown in place of the hint. */
  error?: string | null
  /** Whether the field takes the focus when it appears. */
  focused?: boolean
}

type FieldProps = Frame &
  Omit<ComponentProps<'input'>, 'ref' | 'id' | 'onChange'> & {
    onChange?: (value: string) => void
    /** Stands at the end of the field, such as a unit. */
    after?: ReactNode
    /**
     * A picture beside the typed text, and a name above it. Both show what the text means, such as whose address it is.
     */
    before?: ReactNode
    above?: ReactNode
    /** For addresses, keys and phrases: they are typed letter by letter, and the keyboard must not correct them. */
    mono?: boolean
  }

/**
 * The longest address to show in the usual size, in characters. BSV addresses are never longer, but some of other
 * chains are.
 */
const SHORT_ADDRESS = 35

/**
 * One line of text with its label, hint and error. A password gets a button that shows it. If it opens the wallet or an
 * account, say so with `autoComplete`, so that the browser can save it.
 */
export function Field({
  label,
  hideLabel,
  hint,
  error,
  focused,
  after,
  before,
  above,
  mono,
  type,
  className,
  onChange,
  ...rest
}: FieldProps) {
  const id = useId()
  const input = useFocusOnArrival<HTMLInputElement>(focused)
  const [shown, setShown] = useState(false)
  // A field for numbers goes on showing the digits of the user's own script. If it changed them, the cursor would jump
  // to the end, and some keyboards would type the whole number again.
  const [typed, setTyped] = useState('')
  const isNumber = rest.inputMode === 'numeric' || rest.inputMode === 'decimal'
  const value = isNumber && inOurDigits(typed) === rest.value ? typed : rest.value
  const secret = type === 'password'
  // Browsers take every password field for the one that opens this page. They would fill in the wallet's password, and
  // offer to save the typed one in its place. So other passwords are texts that only look like one.
  const isOther = secret && rest.autoComplete === undefined
  const isLong = String(rest.value ?? '').length > SHORT_ADDRESS

  return (
    <FieldFrame id={id} label={label} hideLabel={hideLabel} hint={hint} error={error} className={className}>
      <div className={above ? `${styles.box} ${styles.named}` : styles.box}>
        {before && <div className={styles.before}>{before}</div>}
        <div className={styles.typed}>
          {above !== undefined && (
            // Screen readers announce whose address was typed as soon as that is known, because money may go there.
            <div id={`${id}-means`} role="status" className={above ? styles.above : undefined}>
              {above}
            </div>
          )}
          <input
            // An iPhone also corrects words whose spelling it doesn't check.
            autoCorrect={rest.spellCheck === false ? 'off' : undefined}
            {...((mono || secret) && LETTER_BY_LETTER)}
            {...rest}
            {...described(id, hint, error, above)}
            ref={input}
            value={value}
            type={secret && (shown || isOther) ? 'text' : type}
            {...(isOther && !shown && AS_DOTS)}
            onChange={({ target }) => {
              if (!isNumber) return onChange?.(target.value)
              setTyped(target.value)
              onChange?.(inOurDigits(target.value))
            }}
            className={[styles.input, mono && styles.mono, mono && isLong && styles.long].filter(Boolean).join(' ')}
          />
        </div>
        {after && <div className={styles.after}>{after}</div>}
        {secret && (
          <button
            type="button"
            className={styles.reveal}
            aria-label={`Show ${label.charAt(0).toLowerCase()}${label.slice(1)}`}
            aria-pressed={shown}
            onClick={() => setShown(!shown)}
          >
            {shown ? 'Hide' : 'Show'}
          </button>
        )}
      </div>
    </FieldFrame>
  )
}

type TextBoxProps = Frame &
  Omit<ComponentProps<'textarea'>, 'ref' | 'id' | 'onChange'> & { onChange?: (value: string) => void; mono?: boolean }

/** Several lines of text. */
export function TextBox({
  label,
  hideLabel,
  hint,
  error,
  focused,
  mono,
  className,
  rows = 3,
  onChange,
  ...rest
}: TextBoxProps) {
  const id = useId()
  const input = useFocusOnArrival<HTMLTextAreaElement>(focused)
  return (
    <FieldFrame id={id} label={label} hideLabel={hideLabel} hint={hint} error={error} className={className}>
      <div className={styles.box}>
        <textarea
          {...(mono && LETTER_BY_LETTER)}
          {...rest}
          {...described(id, hint, error)}
          ref={input}
          rows={rows}
          onChange={({ target }) => onChange?.(target.value)}
          className={mono ? `${styles.input} ${styles.mono}` : styles.input}
        />
      </div>
    </FieldFrame>
  )
}

type SelectProps<T extends string> = Frame & {
  /** What each choice is called, in this order. */
  options: readonly (readonly [value: T, name: string])[]
  value: T
  onChange: (value: T) => void
  disabled?: boolean
}

/** A field that opens the device's own menu, to choose one of many. */
export function Select<T extends string>({ label, hideLabel, hint, error, focused, options, ...rest }: SelectProps<T>) {
  const id = useId()
  const input = useFocusOnArrival<HTMLSelectElement>(focused)
  return (
    <FieldFrame id={id} label={label} hideLabel={hideLabel} hint={hint} error={error}>
      <div className={styles.choice}>
        <select
          {...described(id, hint, error)}
          ref={input}
          className={styles.select}
          value={rest.value}
          disabled={rest.disabled}
          onChange={({ target }) => {
            const chosen = options[target.selectedIndex]
            if (chosen) rest.onChange(chosen[0])
          }}
        >
          {options.map(([value, name]) => (
            <option key={value} value={value}>
              {name}
            </option>
          ))}
        </select>
        <Icon name="open" size={16} />
      </div>
    </FieldFrame>
  )
}

type FileFieldProps = Omit<Frame, 'focused'> & {
  /** Which files can be chosen, as in the `accept` of an `<input>`: ".json,application/json". */
  accept?: string
  disabled?: boolean
  /** Called with the chosen file, or with null if the user removed it. */
  onFile: (file: File | null) => void
}

/** A field for choosing one file from the device. */
export function FileField({ label, hideLabel, hint, error, accept, disabled, onFile }: FileFieldProps) {
  const id = useId()
  return (
    <FieldFrame id={id} label={label} hideLabel={hideLabel} hint={hint} error={error}>
      <input
        {...described(id, hint, error)}
        type="file"
        accept={accept}
        disabled={disabled}
        className={styles.file}
        onChange={(event) => onFile(event.target.files?.[0] ?? null)}
      />
    </FieldFrame>
  )
}

/**
 * For words, keys and addresses, which must stay as they were typed. The last two lines also keep Edge and Grammarly from
 * sending them to their makers.
 */
export const LETTER_BY_LETTER = {
  autoCapitalize: 'none',
  autoCorrect: 'off',
  autoComplete: 'off',
  spellCheck: false,
  writingsuggestions: 'false',
  'data-gramm': 'false',
} as const

const copyNothing = (event: SyntheticEvent) => event.preventDefault()

/** Draws a text as dots. Nobody can copy it, because they would only get the dots, and might paste them as a password. */
const AS_DOTS = { 'data-secret': true, onCopy: copyNothing, onCut: copyNothing, onDragStart: copyNothing } as const

const described = (id: string, hint: ReactNode, error: string | null | undefined, above?: ReactNode) => ({
  id,
  'aria-describedby': [above && `${id}-means`, (error || hint) && `${id}-note`].filter(Boolean).join(' ') || undefined,
  'aria-invalid': error ? true : undefined,
})

function useFocusOnArrival<E extends HTMLElement>(wanted = false) {
  const element = useRef<E>(null)
  useEffect(() => {
    if (wanted) element.current?.focus()
  }, [wanted])
  return element
}

type FrameProps = Omit<Frame, 'focused'> & { id: string; className?: string; children: ReactNode }

function FieldFrame({ id, label, hideLabel, hint, error, className, children }: FrameProps) {
  return (
    <div className={[styles.field, className].filter(Boolean).join(' ')}>
      <label htmlFor={id} className={hideLabel ? 'unseen' : styles.label}>
        {label}
      </label>
      {children}
      {error ? (
        // The key makes React add a new element for the error. Screen readers announce an alert that appears, but not a
        // hint that turns into an alert.
        <p key="error" id={`${id}-note`} role="alert" className={styles.error}>
          {error}
        </p>
      ) : (
        hint && (
          <p id={`${id}-note`} className={styles.hint}>
            {hint}
          </p>
        )
      )}
    </div>
  )
}
