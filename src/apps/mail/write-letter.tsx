/*
 * The form for a new letter or a reply. It holds no draft of its own: each keystroke hands a whole
 * new Writing to the parent, which passes it back as the letter to show. Sending is the parent's
 * work too, and the button stays disabled while the To field is blank.
 */
import { useLayoutEffect, useRef } from 'react'
import { hosts } from '#common/hosts.ts'
import { Button } from '#ui/controls/button.tsx'
import { growField } from '#ui/controls/grow-field.ts'
import { Foot, Page } from '#ui/frame/app-frame.tsx'
import styles from './mail.module.css'
import type { Writing } from './texts.ts'

interface WriteLetterProps {
  letter: Writing
  /**
   * Gets the full letter with one field replaced. The spread carries inReplyTo along, which no
   * field shows, so a reply stays tied to its letter.
   */
  onChange: (letter: Writing) => void
  busy: boolean
  onSend: () => void
}

export function WriteLetter({ letter, onChange, busy, onSend }: WriteLetterProps) {
  const { to, subject, text } = letter
  const paper = useRef<HTMLTextAreaElement>(null)
  // Without a dependency list this runs after every render and before the browser paints, so the
  // field is also fitted when the text comes from the parent, such as a quoted letter.
  useLayoutEffect(() => growField(paper.current))
  return (
    <>
      <Page label="New letter">
        <div className={styles.paper}>
          <input
            aria-label="To"
            placeholder={`To: name@${hosts.mailDomains[0]}, #72, or several`}
            autoCapitalize="none"
            autoCorrect="off"
            autoComplete="off"
            spellCheck={false}
            value={to}
            onChange={({ target }) => onChange({ ...letter, to: target.value })}
          />
          <input
            aria-label="Subject"
            placeholder="Subject"
            maxLength={200}
            className={styles.about}
            value={subject}
            onChange={({ target }) => onChange({ ...letter, subject: target.value })}
          />
          <textarea
            ref={paper}
            aria-label="Letter"
            placeholder="Write it here"
            rows={10}
            maxLength={50_000}
            value={text}
            onChange={({ target }) => onChange({ ...letter, text: target.value })}
          />
        </div>
      </Page>
      <Foot help="Sealed so only they can read it, and signed with your key. Nothing goes on the chain.">
        <Button kind="main" wide disabled={!to.trim()} busy={busy} onClick={onSend}>
          {busy ? 'Sending…' : 'Send'}
        </Button>
      </Foot>
    </>
  )
}
