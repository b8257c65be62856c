/*
 * Presents a phrase as numbered words and holds the user there until they tick that the words are
 * written down. The tick is the only thing that enables the button which calls `onDone`. Copying
 * is a side path: it changes the label of its own button for a moment and does not count as having
 * written anything down.
 */
import { useId, useState } from 'react'
import { later } from '#common/clock.ts'
import { Button } from '#ui/controls/button.tsx'
import { Check } from '#ui/controls/check.tsx'
import { copyText } from '#ui/controls/copy-text.ts'
import { Modal } from '#ui/dialogs/modal.tsx'
import { Notice } from '#ui/notice.tsx'
import { StorageNote } from '#ui/page/storage-note.tsx'
import { PhraseWords } from './phrase-words.tsx'
import styles from './recovery-phrase-modal.module.css'

/** The number of words in a phrase, as text. New phrases have twelve. */
const COUNTS: Readonly<Record<number, string>> = { 12: 'twelve', 15: 'fifteen', 18: 'eighteen', 21: 'twenty-one' }

const COPY = 'Copy to clipboard'
const COPIED = 'Copied: paste it somewhere safe now'
const NOT_COPIED = 'Could not copy. Write the words down.'

interface RecoveryPhraseModalProps {
  /** The words, separated by single spaces. */
  phrase: string
  /** The user had a Quenrix wallet before, and goes on using it. */
  isAnother?: boolean
  /**
   * Called only from the main button, which stays disabled until the box is ticked.
   */
  onDone: () => void
}

/**
 * Shows the recovery phrase of a new wallet. The user must confirm that they have written it down before they can go
 * on.
 */
export function RecoveryPhraseModal({ phrase, isAnother, onDone }: RecoveryPhraseModalProps) {
  // Ties the dialog to a hidden paragraph, so that its accessible name is the same whichever
  // heading is visible.
  const id = useId()
  const [written, setWritten] = useState(false)
  const [copyLabel, setCopyLabel] = useState(COPY)
  // The table has no entry for 24, so that length takes the fallback. A phrase of 12 words split
  // at its spaces gives “twelve”.
  const count = COUNTS[phrase.split(' ').length] ?? 'twenty-four'

  const copy = async () => {
    // The label waits for the outcome, so it says “Copied” only if the copying reported success.
    // Otherwise it asks the user to write the words down.
    setCopyLabel((await copyText(phrase)) ? COPIED : NOT_COPIED)
    later(2000, () => setCopyLabel(COPY))
  }

  // No close handler is given, which leaves `onDone` as the one way out that this component
  // offers.
  return (
    <Modal labelledBy={id} busy={false} onClose={undefined} className={styles.dialog ?? ''}>
      <div className={styles.page}>
        <p id={id} hidden>
          Your recovery phrase
        </p>
        <h2>{isAnother ? 'Your new wallet' : 'Your Quenrix wallet'}</h2>
        <p>
          {isAnother
            ? 'These words open only this new wallet. Keep the words you wrote down before, too: your money is still there.'
            : 'This is your identity. Apps will know you by this wallet, and your other wallets empty into it.'}{' '}
          <b>Write these {count} words down before going any further.</b>
        </p>
        <PhraseWords phrase={phrase} />
        <Button kind="quiet" className={styles.copy} onClick={copy}>
          <span aria-live="polite">{copyLabel}</span>
        </Button>
        <Notice tone="warn" sign="safe" title="This is the only copy.">
          <span className={styles.why}>
            Anyone who has these words owns everything in this wallet. Nobody can recover them for you, not even
            Quenrix. Do not store them in a screenshot or a password manager you do not control.
            <StorageNote />
          </span>
        </Notice>
        <footer>
          <Check
            label={`I have written these ${count} words down somewhere safe`}
            checked={written}
            onChange={setWritten}
          />
          <Button kind="main" wide disabled={!written} onClick={onDone}>
            Open my wallet
          </Button>
        </footer>
      </div>
    </Modal>
  )
}
