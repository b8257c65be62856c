import { type FormEvent, useState } from 'react'
import { Button } from '#ui/controls/button.tsx'
import { Field } from '#ui/controls/field.tsx'
import { useAction } from '#ui/use-action.ts'
import styles from './browser-window.module.css'

/** Where to? `onGo` answers false when the words lead nowhere. */
export function NewTab({ onGo }: { onGo: (text: string) => Promise<boolean> }) {
  const [text, setText] = useState('')
  const go = useAction(async () => {
    if (!(await onGo(text))) throw new Error(`Nothing is found at ${text.trim()}.`)
  })
  const submit = (event: FormEvent) => {
    event.preventDefault()
    if (text.trim()) go.run()
  }
  return (
    <form className={styles.goTo} onSubmit={submit}>
      <Field
        label="Go to"
        hint="An address, or words to search for"
        error={go.error}
        placeholder="example.com, or what to search for"
        inputMode="url"
        enterKeyHint="go"
        autoCapitalize="none"
        autoComplete="off"
        spellCheck={false}
        value={text}
        onChange={({ target }) => {
          go.clearError()
          setText(target.value)
        }}
      />
      <Button type="submit" kind="main" busy={go.busy} disabled={!text.trim()}>
        Go
      </Button>
    </form>
  )
}
