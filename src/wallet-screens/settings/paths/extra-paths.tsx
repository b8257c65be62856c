/*
 * Edits the list of custom paths in the wallet settings. The list shown comes from the desk's
 * settings, and just the typed text and its error are kept here. Adding and removing both save a
 * whole new list.
 */
import { type FormEvent, useState } from 'react'
import { isPathPattern } from '#common/texts/path-pattern.ts'
import { Button } from '#ui/controls/button.tsx'
import { Field } from '#ui/controls/field.tsx'
import { useRowsMoved } from '#ui/lists/use-rows-moved.ts'
import { Block } from '../block.tsx'
import type { Desk } from '../desk.ts'
import styles from '../settings.module.css'

/** Lets the user add derivation paths. The wallet then also looks for addresses on these paths. */
export function ExtraPaths({ desk: { settings, save } }: { desk: Desk }) {
  const [typed, setTyped] = useState('')
  const [error, setError] = useState<string | null>(null)
  // The setting may be missing, which counts as an empty list.
  const paths = settings.customTemplates ?? []
  // Gets the patterns in the order shown. While it returns true, the Remove buttons are disabled.
  const isMoved = useRowsMoved(paths.map(({ pattern }) => pattern))

  const add = async (event: FormEvent) => {
    // Without this the browser would submit the form itself and load the page anew.
    event.preventDefault()
    const pattern = typed.trim()
    if (!pattern) return
    if (!isPathPattern(pattern)) {
      setError(
        "That is not a valid path. Use digits, ' for hardened levels, and {i} for the address index, for example m/44'/236'/5'/{c}/{i}",
      )
      return
    }
    // A pattern may appear once, because it is the key of its row and Remove filters by it: with
    // two equal entries, one click would drop both.
    if (paths.some((path) => path.pattern === pattern)) {
      setError('That path is already in the list.')
      return
    }
    setTyped('')
    // The field was emptied before saving, so a pattern that was not saved is put back for another
    // try.
    if (!(await save({ customTemplates: [...paths, { pattern, label: 'Custom path' }] }))) setTyped(pattern)
  }
  return (
    <Block
      title="Extra derivation paths"
      hint="Quenrix already checks fifteen schemes. Add one here if you know your wallet used something unusual, then rescan."
    >
      {paths.length > 0 && (
        <ul className={styles.rows}>
          {paths.map(({ pattern }) => (
            <li key={pattern}>
              <code>{pattern}</code>
              <Button
                aria-label={`Remove ${pattern}`}
                disabled={isMoved}
                onClick={() => save({ customTemplates: paths.filter((path) => path.pattern !== pattern) })}
              >
                Remove
              </Button>
            </li>
          ))}
        </ul>
      )}
      <form className={styles.withButton} onSubmit={add}>
        <Field
          label="Derivation path"
          hideLabel
          mono
          placeholder="m/44'/236'/5'/{c}/{i}"
          error={error}
          value={typed}
          onChange={(value) => {
            // The error was about the earlier text, so it goes as soon as the text changes.
            setError(null)
            setTyped(value)
          }}
        />
        <Button type="submit">Add path</Button>
      </form>
    </Block>
  )
}
