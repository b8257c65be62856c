import { type FormEvent, useState } from 'react'
import { addressOrSearch } from '#common/addresses/address-or-search.ts'
import { Button } from '#ui/controls/button.tsx'
import { Field } from '#ui/controls/field.tsx'
import styles from './open-shell.module.css'

/** The way to web pages, which can use the wallet when its user allows it. */
export function AppsTab({ onOpen }: { onOpen: (address: string) => void }) {
  const [text, setText] = useState('')
  const go = (event: FormEvent) => {
    event.preventDefault()
    if (text.trim()) onOpen(addressOrSearch(text))
  }
  return (
    <form className={styles.goTo} onSubmit={go}>
      <Field
        label="Go to"
        hint="An address, or words to search for"
        placeholder="example.com, or what to search for"
        inputMode="url"
        enterKeyHint="go"
        autoCapitalize="none"
        autoComplete="off"
        spellCheck={false}
        value={text}
        onChange={(event) => setText(event.target.value)}
      />
      <Button type="submit" kind="main" disabled={!text.trim()}>
        Go
      </Button>
    </form>
  )
}
