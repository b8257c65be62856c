// What is said on the floor, and the field to say something.
import { useState } from 'react'
import { Button } from '#ui/controls/button.tsx'
import { LINE_LENGTH, type Line } from '../floor/floor-room.ts'
import styles from './casino.module.css'

/**
 * Counted from the end: of six lines, the last four are shown.
 */
const SHOWN_LINES = 4

interface TalkProps {
  lines: readonly Line[]
  /**
   * When false, the field and the button are disabled, but the lines can still be read.
   */
  canTalk: boolean
  /** "this floor", "the lounge". */
  where: string
  /**
   * Gets the text as typed, with any spaces around it.
   */
  onSay: (text: string) => void
}

export function Talk({ lines, canTalk, where, onSay }: TalkProps) {
  const [typed, setTyped] = useState('')
  return (
    <section className={styles.talk} aria-label="Talk on the floor">
      <ul aria-live="polite">
        {lines.slice(-SHOWN_LINES).map(({ key, who, text, mine }) => (
          <li key={key} data-mine={mine}>
            <b>{who}</b> {text}
          </li>
        ))}
      </ul>
      <form
        onSubmit={(event) => {
          // Otherwise the browser would submit the form itself and load the page anew.
          event.preventDefault()
          // `typed` keeps its value until the next render, so `onSay` still gets the full text.
          // The field is emptied whatever becomes of it.
          setTyped('')
          onSay(typed)
        }}
      >
        <input
          aria-label="Say something"
          placeholder={canTalk ? `Say something to ${where}` : 'Open your wallet to talk'}
          maxLength={LINE_LENGTH}
          disabled={!canTalk}
          value={typed}
          onChange={({ target }) => setTyped(target.value)}
        />
        <Button type="submit" disabled={!canTalk || !typed.trim()}>
          Say
        </Button>
      </form>
    </section>
  )
}
