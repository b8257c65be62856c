import { type FormEvent, useRef, useState } from 'react'
import { codeOf, Failure } from '#common/errors.ts'
import { Button } from '#ui/controls/button.tsx'
import { Field } from '#ui/controls/field.tsx'
import { useAction } from '#ui/use-action.ts'
import type { KeptFile } from '#wallet-screens/add-wallet/kept-files.tsx'
import { plainBackupCount, textIn } from '#wallet-screens/add-wallet/outside-files.ts'
import { FileNotices } from './file-notices.tsx'
import type { FormProps } from './form-props.ts'
import styles from './lock.module.css'
import { NoWayIn } from './no-way-in.tsx'
import { lockedLine } from './wallet-file.ts'

/** Opens the wallet of this device with its password. */
export function OpenForm({ file, restored, onFileChange, onUnlocked }: FormProps) {
  const form = useRef<HTMLFormElement>(null)
  const [password, setPassword] = useState('')
  const [failures, setFailures] = useState(0)
  const [optionsOpen, setOptionsOpen] = useState(file.trouble !== null)
  const work = useAction((task: () => Promise<void>) => task())
  const error = work.error ?? file.trouble
  const locked = lockedLine(file.hint)

  const open = (event: FormEvent) => {
    event.preventDefault()
    work.run(async () => {
      try {
        const opened = await window.quenrix.vault.unlock(password)
        onUnlocked(opened, opened.newRecoveryPhrase)
      } catch (failure) {
        // A part of the app could not be loaded. The password may still be right, so keep it.
        if (codeOf(failure) === 'refused') throw failure
        setPassword('')
        setFailures((count) => count + 1)
        form.current?.querySelector('input')?.focus()
        if (codeOf(failure) === 'damaged') setOptionsOpen(true)
        // Another tab has opened the wallet in the meantime.
        if (codeOf(failure) === 'busy') onFileChange(restored)
        throw failure
      }
    })
  }
  const beginAgain = (withFile: boolean) => {
    setOptionsOpen(false)
    setFailures(0)
    onFileChange(withFile)
  }
  const restore = () =>
    work.run(async () => {
      await window.quenrix.vault.restoreBackup()
      beginAgain(true)
    })
  const restoreFile = (chosen: File | KeptFile) =>
    work.run(async () => {
      const text = await textIn(chosen)
      // An unlocked backup can't replace this device's wallet, because it has no password. It can start a new wallet,
      // or be added to an open one.
      if (plainBackupCount(text) !== null)
        throw new Failure('invalid', 'That backup file is not locked. Start over below, then choose it there.')
      await window.quenrix.vault.importFile(text)
      beginAgain(true)
    })
  const startOver = () =>
    work.run(async () => {
      await window.quenrix.vault.reset()
      beginAgain(false)
    })

  return (
    <div className={styles.page}>
      {!error && locked && <p className={styles.locked}>{locked}</p>}
      <FileNotices errorTitle="Could not open." error={error} mended={file.mended} />
      <form ref={form} className={styles.secret} onSubmit={open}>
        <Field
          label="Password"
          hideLabel
          placeholder="Password"
          type="password"
          autoComplete="current-password"
          enterKeyHint="go"
          focused
          value={password}
          onChange={setPassword}
        />
        <Button type="submit" kind="main" wide busy={work.busy} disabled={!work.busy && password === ''}>
          {work.busy ? 'Working…' : 'Open wallet'}
        </Button>
      </form>
      {restored && <p className={styles.hint}>Wallet file restored. Enter its password above.</p>}
      {failures >= 2 && !optionsOpen && (
        <Button kind="quiet" onClick={() => setOptionsOpen(true)}>
          I cannot get in
        </Button>
      )}
      {optionsOpen && (
        <NoWayIn
          backup={file.backup}
          busy={work.busy}
          onRestore={restore}
          onRestoreFile={restoreFile}
          onStartOver={startOver}
        />
      )}
    </div>
  )
}
