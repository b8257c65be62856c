/*
 * Offers the ways out for a user whose wallet does not open, ordered from restoring what is there
 * to giving it up. It changes no wallet itself: each button calls back to the form that shows it,
 * which does the work and sets `busy` meanwhile. Only starting over asks for typed words first.
 */
import { useState } from 'react'
import { Button } from '#ui/controls/button.tsx'
import { Field } from '#ui/controls/field.tsx'
import { FileButton } from '#ui/controls/file-button.tsx'
import { type KeptFile, KeptFiles } from '#wallet-screens/add-wallet/kept-files.tsx'
import styles from './lock.module.css'
import type { WalletFile } from './wallet-file.ts'

/**
 * One line for each state of the backup. The button that restores it appears only for "there", so
 * the other two lines explain why it is missing.
 */
const BACKUP_LINES: Record<WalletFile['backup'], string> = {
  there:
    'There is a backup of the previous wallet file on this device. If the file was damaged rather than the password being wrong, restoring it should get you back in.',
  bad: 'The backup on this device is damaged too.',
  missing: 'There is no backup on this device.',
}

/**
 * Compared after trimming but with case, so " START OVER " passes and "start over" does not. The
 * field's label spells the words out separately, so change both together.
 */
const CONFIRMATION = 'START OVER'

interface NoWayInProps {
  backup: WalletFile['backup']
  /**
   * Disables every action while one is running, so that two changes to the wallet file cannot
   * overlap.
   */
  busy: boolean
  onRestore: () => void
  /**
   * Gets either a file picked from the device or one of the kept files, so the handler has to
   * accept both kinds.
   */
  onRestoreFile: (chosen: File | KeptFile) => void
  onStartOver: () => void
}

/** Lists what the user can do if their wallet does not open: restore a backup or a file, or start over. */
export function NoWayIn({ backup, busy, onRestore, onRestoreFile, onStartOver }: NoWayInProps) {
  // Lives only as long as this section is mounted, so the words have to be typed again each time
  // it opens.
  const [typed, setTyped] = useState('')
  return (
    <section className={styles.options} aria-label="Options">
      <h2>Options</h2>
      <p>
        <b>Do you have the recovery phrase?</b> Start over below, then type the words: they bring back the money of that
        wallet.
      </p>
      <p>{BACKUP_LINES[backup]}</p>
      {backup === 'there' && (
        <Button wide disabled={busy} onClick={onRestore}>
          Restore the backup
        </Button>
      )}
      <p>
        A wallet file replaces the wallet on this device. Anything that is not in the file comes back only with its own
        recovery phrase or its old password.
      </p>
      <FileButton wide accept="" disabled={busy} onFile={onRestoreFile}>
        Restore from a wallet file
      </FileButton>
      <KeptFiles disabled={busy} onFile={onRestoreFile} />
      <hr />
      <p>
        Starting over creates an empty wallet. Your money is not stored here. It is on the blockchain, so anything you
        still have the recovery phrase for can be imported again. <b>Anything you do not have a phrase for is gone.</b>
      </p>
      <p>
        The old file is kept on this device rather than deleted, in case the password comes back to you later: you find
        it under <b>Add a wallet</b>, <b>Backup file</b>.
      </p>
      <Field
        label="Type START OVER to confirm"
        placeholder={CONFIRMATION}
        autoComplete="off"
        autoCapitalize="characters"
        value={typed}
        onChange={setTyped}
      />
      <Button kind="danger" wide disabled={busy || typed.trim() !== CONFIRMATION} onClick={onStartOver}>
        Start over with an empty wallet
      </Button>
    </section>
  )
}
