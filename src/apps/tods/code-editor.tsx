/*
 * Lays a plain textarea over a coloured copy of its text, with line numbers beside it. The
 * textarea takes all input and reports it through `onChange`; the copy and the numbers are derived
 * from `value` and hidden from screen readers.
 */
import { useDeferredValue, useMemo } from 'react'
import { codePieces } from './code-text.ts'
import styles from './tods.module.css'

/** A text box for code. The same text lies under it in colour. */
export function CodeEditor({
  label,
  value,
  onChange,
}: {
  label: string
  value: string
  onChange: (code: string) => void
}) {
  // The textarea shows `value` at once, while the colours may follow a moment later, so colouring
  // a long text does not hold up typing.
  const shown = useDeferredValue(value)
  const pieces = useMemo(() => codePieces(shown), [shown])
  // Counts from `value`, not the delayed text. An empty text has one line, and "a\n" has two.
  const lines = value.split('\n').length
  return (
    <div className={styles.editor}>
      <div aria-hidden="true" className={styles.lines}>
        {Array.from({ length: lines }, (_, at) => at + 1).join('\n')}
      </div>
      <div className={styles.code}>
        <pre aria-hidden="true">
          {pieces.map(([text, kind], at) =>
            kind ? (
              // biome-ignore lint/suspicious/noArrayIndexKey: pieces have no name but their place.
              <span key={at} className={styles[kind]}>
                {text}
              </span>
            ) : (
              text
            ),
          )}
          {'\n'}
        </pre>
        <textarea
          aria-label={label}
          wrap="off"
          autoCapitalize="none"
          autoComplete="off"
          autoCorrect="off"
          spellCheck={false}
          value={value}
          onChange={({ target }) => onChange(target.value)}
        />
      </div>
    </div>
  )
}
