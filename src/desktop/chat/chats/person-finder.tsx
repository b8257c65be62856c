import { type KeyboardEvent, useState } from 'react'
import { pause } from '#common/clock.ts'
import type { ChatPerson } from '#common/types/chat.ts'
import { personName, personOf } from '#people/chat/sealed/members.ts'
import { Button } from '#ui/controls/button.tsx'
import { Field } from '#ui/controls/field.tsx'
import { ErrorLine } from '#ui/notice.tsx'
import { Spinner } from '#ui/spinner.tsx'
import { useRead } from '#ui/use-read.ts'
import { ChatPersonRow } from './person-row.tsx'

const TYPING_MS = 300

interface PersonFinderProps {
  busy: boolean
  /** Returns why somebody cannot be added; null if they can. */
  taken: (person: ChatPerson) => string | null
  /** Returns whether the person was added. If not, what was typed stays. */
  onAdd: (person: ChatPerson) => Promise<boolean>
  /** Called with the field's text whenever it changes. */
  onTyped?: (text: string) => void
}

/** Finds one person by number, handle or name. */
export function PersonFinder({ busy, taken, onAdd, onTyped }: PersonFinderProps) {
  const [query, setQuery] = useState('')
  const asked = query.trim()
  const found = useRead(asked.replace(/^[#$@]/, '') ? asked : null, async (who, signal) => {
    await pause(TYPING_MS, signal)
    return personOf(who)
  })
  const person = found.data
  const reason = person ? taken(person) : null

  const type = (text: string) => {
    setQuery(text)
    onTyped?.(text)
  }
  const add = async () => {
    if (person && !reason && !busy && (await onAdd(person))) type('')
  }
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key !== 'Enter') return
    event.preventDefault()
    void add()
  }

  return (
    <div>
      <Field
        label="Find someone by number, handle or name"
        hideLabel
        placeholder="#12, $sam or a name"
        maxLength={80}
        autoCapitalize="none"
        autoComplete="off"
        spellCheck={false}
        value={query}
        onChange={type}
        onKeyDown={onKeyDown}
      />
      {found.state === 'loading' && asked.replace(/^[#$@]/, '') && <Spinner label="Looking…" />}
      <ErrorLine text={found.error} />
      {person && (
        <ul>
          <ChatPersonRow
            person={person}
            line={
              reason ??
              (person.signedIn === false
                ? 'has not signed in yet: gets the key when they first open Varnok in Quenrix'
                : person.name && person.handle && `$${person.handle}`)
            }
            side={
              !reason && (
                <Button kind="main" busy={busy} aria-label={`Add ${personName(person)}`} onClick={() => void add()}>
                  Add
                </Button>
              )
            }
          />
        </ul>
      )}
    </div>
  )
}
