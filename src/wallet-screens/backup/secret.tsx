import { useEffect, useRef } from 'react'
import { messageOf } from '#common/errors.ts'
import { Button } from '#ui/controls/button.tsx'
import { copyText } from '#ui/controls/copy-text.ts'
import { useAction } from '#ui/use-action.ts'
import styles from './backup.module.css'

/** How the last press went. */
export interface Told {
  text: string
  isError?: boolean
}

interface SecretProps {
  text: string
  /** What a file with it is called. */
  name: string
  onTold: (told: Told) => void
}

const COPIED = { text: 'Copied. Paste it somewhere safe, then copy something else so it is not left on the clipboard.' }
const NOT_COPIED = { text: 'Could not copy. Write it down or save it as a text file instead.', isError: true }

/** Words or keys, to be written down, copied or shared. */
export function Secret({ text, name, onTold }: SecretProps) {
  const section = useRef<HTMLElement>(null)
  // It stands below what was pressed, out of sight on a phone.
  useEffect(() => {
    section.current?.focus({ preventScroll: true })
    section.current?.scrollIntoView({ block: 'start' })
  }, [])
  const sharing = useAction(async () => {
    try {
      const { saved } = await window.quenrix.wallet.saveText(text, name)
      onTold({ text: saved ? 'Done.' : 'Nothing was saved.' })
    } catch (failure) {
      onTold({ text: messageOf(failure), isError: true })
    }
  })
  return (
    <section ref={section} tabIndex={-1} aria-label="Your backup" className={styles.secret}>
      <p className={styles.hint}>
        Anyone who has this can take everything in it. Don't take a screenshot, and never send it to anyone.
      </p>
      <pre>{text}</pre>
      <div className={styles.row}>
        <Button onClick={async () => onTold((await copyText(text)) ? COPIED : NOT_COPIED)}>Copy</Button>
        <Button busy={sharing.busy} onClick={sharing.run}>
          Share as a text file
        </Button>
      </div>
    </section>
  )
}
