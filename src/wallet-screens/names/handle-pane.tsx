import { type FormEvent, useState } from 'react'
import { Button } from '#ui/controls/button.tsx'
import { Field } from '#ui/controls/field.tsx'
import { Details } from '#ui/lists/details.tsx'
import { ReadView } from '#ui/read-view.tsx'
import { useRead } from '#ui/use-read.ts'
import { readHandle } from './name-reads.ts'
import { postNameRecord } from './name-records.ts'
import styles from './names.module.css'
import type { NameWork } from './use-names.ts'

const HANDLE = /^[a-z0-9_]{3,20}$/

export interface PaneProps {
  address: string
  /** A counter. The names are read again when it changes. */
  version: number
  work: NameWork
}

export function HandlePane({ address, version, work }: PaneProps) {
  const [typed, setTyped] = useState('')
  const read = useRead(address, readHandle, { version })
  const claim = (event: FormEvent) => {
    event.preventDefault()
    const name = typed.trim().replace(/^\$/, '').toLowerCase()
    if (!HANDLE.test(name)) return work.say('A handle is 3 to 20 characters: letters, numbers and underscore.')
    void work.run('handle', async () => {
      await postNameRecord({ p: 'morvik-name', name })
      setTyped((now) => (now === typed ? '' : now))
      return `$${name} claimed. It shows here once the network has it.`
    })
  }
  // Wait until the user's present handle is known: a new one would replace it.
  if (read.state === 'loading' || read.state === 'failed') {
    return (
      <ReadView read={read} empty={null}>
        {() => null}
      </ReadView>
    )
  }
  const handle = read.data
  return (
    <form className={styles.pane} onSubmit={claim}>
      <h2>Your handle</h2>
      {handle && (
        <p>
          You hold <b>${handle}</b>.
        </p>
      )}
      <Field
        label="Handle"
        mono
        maxLength={21}
        placeholder={handle ? 'a different handle' : 'yourname'}
        hint="3 to 20 characters: letters, numbers, underscore. Free; the house carries the record."
        value={typed}
        onChange={setTyped}
      />
      <Button
        type="submit"
        kind="main"
        busy={work.running === 'handle'}
        disabled={(work.running !== null && work.running !== 'handle') || !typed.trim()}
      >
        {handle ? 'Replace it' : 'Claim it'}
      </Button>
      <Details>
        <p>
          A $handle is bound to your key, not sold or transferred. It shows beside your number wherever you post. One
          per key; claiming a new one replaces the old.
        </p>
      </Details>
    </form>
  )
}
