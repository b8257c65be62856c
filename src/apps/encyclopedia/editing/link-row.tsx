/*
 * Shows a small form that writes a link of a chosen kind from one page to another. Submitting
 * turns the typed text into a slug, writes the edge as part of the caller's `work`, and then
 * reports a message through `onLinked`, so the caller decides how to show it and when to read the
 * page again.
 */
import { useState } from 'react'
import { Button } from '#ui/controls/button.tsx'
import { Field, Select } from '#ui/controls/field.tsx'
import type { Work } from '#ui/use-work.ts'
import styles from '../encyclopedia.module.css'
import { subjectSlug } from '../markup/parse.ts'
import { PREDICATES, type Predicate, writeEdge } from '../pages.ts'

interface LinkRowProps {
  subject: string
  work: Work
  onLinked: (text: string) => void
}

/** The form that links this page to another page. */
export function LinkRow({ subject, work, onLinked }: LinkRowProps) {
  const [predicate, setPredicate] = useState<Predicate>('links-to')
  const [target, setTarget] = useState('')
  const add = () => {
    const object = subjectSlug(target)
    // Text that leaves no slug, or that names this page itself, is dropped without a message.
    if (!object || object === subject) return
    work.run(async () => {
      const txid = await writeEdge(subject, predicate, object)
      // Comes after the write, so if that fails the typed target is still there for another try.
      setTarget('')
      onLinked(`Linked (${txid.slice(0, 10)}…). ${object} is a found page until someone writes it.`)
    })
  }
  return (
    <form
      className={styles.link}
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and load the page anew.
        event.preventDefault()
        add()
      }}
    >
      <Select
        label="The kind of link"
        options={PREDICATES.map((one) => [one, one])}
        value={predicate}
        onChange={setPredicate}
      />
      <Field label={`From ${subject} to`} placeholder="another page" value={target} onChange={setTarget} />
      <Button type="submit" busy={work.busy} disabled={!target.trim()}>
        Link
      </Button>
      <small className={styles.quiet}>
        Links are disputed until the page's people endorse them; a link to a page nobody has written makes a found page.
      </small>
    </form>
  )
}
