import { Check } from '#ui/controls/check.tsx'
import { Notice } from '#ui/notice.tsx'
import { Spinner } from '#ui/spinner.tsx'
import { PhraseWords } from '#wallet-screens/phrase/phrase-words.tsx'
import styles from '../add-wallet.module.css'
import type { FieldsProps, Way } from '../draft.ts'

/** Adds a new wallet with a new recovery phrase. */
export const fresh: Way = {
  title: 'Create new',
  icon: 'add',
  Fields: FreshFields,
  action: 'Create it',
  isReady: ({ newPhrase, written }) => newPhrase !== null && written,
  nameExample: 'Old RelayX wallet',
  add: ({ newPhrase, name }) => window.quenrix.wallet.addMnemonic(newPhrase ?? '', name || 'New wallet', ''),
}

/** Moves the focus up to the new words when they appear, so that screen readers read them. */
const readHere = (heading: HTMLElement | null) => heading?.focus()

function FreshFields({ draft: { newPhrase, written }, change }: FieldsProps) {
  if (!newPhrase) return <Spinner label="Choosing twelve words…" />
  return (
    <>
      <div className={styles.words}>
        <h3 ref={readHere} tabIndex={-1}>
          Write these 12 words down, in order
        </h3>
        <PhraseWords phrase={newPhrase} />
      </div>
      <Notice tone="bad" title="This is the only copy.">
        Anyone who has these words owns the money. Nobody can recover them for you: not Quenrix, not anyone.
      </Notice>
      <Check
        label="I have written them down somewhere safe"
        checked={written}
        onChange={(isWritten) => change({ written: isWritten })}
      />
    </>
  )
}
