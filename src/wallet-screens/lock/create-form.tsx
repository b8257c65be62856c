/*
 * Shows the form for a first wallet and runs its two ways to get one. Submitting checks the
 * password, gathers what the user brought, lets the vault create the wallet and hands the result
 * to `onUnlocked`. Choosing a wallet file instead either fills in the form with a plain backup,
 * which still has to be submitted, or imports the file into the vault and reports that through
 * `onFileChange`. Both ways share one action, so they also share its busy state and its error.
 */
import { type FormEvent, type KeyboardEvent, useId, useRef, useState } from 'react'
import { Failure } from '#common/errors.ts'
import { SHORTEST_PASSWORD } from '#common/settings.ts'
import { Button } from '#ui/controls/button.tsx'
import { Choices } from '#ui/controls/choices.tsx'
import { Field } from '#ui/controls/field.tsx'
import { FileButton } from '#ui/controls/file-button.tsx'
import { Details } from '#ui/lists/details.tsx'
import { TaskPanel } from '#ui/reading/task-panel.tsx'
import { useAction } from '#ui/use-action.ts'
import { type KeptFile, KeptFiles } from '#wallet-screens/add-wallet/kept-files.tsx'
import { plainBackupCount, textIn } from '#wallet-screens/add-wallet/outside-files.ts'
import { FileNotices, KeysNote } from './file-notices.tsx'
import type { FormProps } from './form-props.ts'
import { broughtFrom, isSameWallet, NOT_GIVEN, wordsToShow } from './known-wallet.ts'
import { KnownWalletFields } from './known-wallet-fields.tsx'
import styles from './lock.module.css'
import { isTriedFirst } from './tried-first.ts'

/**
 * The keys are the values of `kind`; the texts are what the user reads.
 */
const KINDS = { fresh: 'New wallet', known: 'I already have one' }

/** Creates the first wallet on this device: a new one, or one that the user already has. */
export function CreateForm({ file, startedOver, onFileChange, onUnlocked }: FormProps) {
  const form = useRef<HTMLFormElement>(null)
  const title = useId()
  const [password, setPassword] = useState('')
  const [repeated, setRepeated] = useState('')
  // A user who has started over wants their old wallet back, so begin with "I already have one".
  const [kind, setKind] = useState<keyof typeof KINDS>(startedOver ? 'known' : 'fresh')
  // Kept here rather than in `KnownWalletFields`, which is unmounted under "New wallet", so that
  // switching back and forth loses nothing that was reported through `change`.
  const [known, setKnown] = useState(NOT_GIVEN)
  /** What is wrong with the chosen file. */
  const [wrongFile, setWrongFile] = useState<string | null>(null)
  // Runs whatever task it is given, so that creating, restoring and importing have a single `busy`
  // and a single `error` between them.
  const work = useAction((task: () => Promise<void>) => task())

  // The checks run from the cheapest mistake to the subtlest: a repetition that differs, then the
  // length, then a password that is tried first. The first one that fails throws, so the vault is
  // not touched and only one problem is shown at a time.
  const create = (event: FormEvent) => {
    event.preventDefault()
    // `wrongFile` is shown in preference to `work.error`, so an old one would hide what goes wrong
    // now.
    setWrongFile(null)
    work.run(async () => {
      if (password !== repeated) throw new Failure('invalid', 'The two passwords do not match.')
      if (password.length < SHORTEST_PASSWORD)
        throw new Failure(
          'invalid',
          'Use at least 8 characters. This is the only thing standing between someone with your laptop and your money.',
        )
      if (isTriedFirst(password))
        throw new Failure('invalid', 'That password is one of the first that everybody tries. Choose another.')
      const brought = kind === 'known' ? broughtFrom(known) : []
      const made = await window.quenrix.vault.create(password, ...brought)
      onUnlocked(made, wordsToShow(known, made.newRecoveryPhrase))
    })
  }
  // If the import fails, the error leaves this function before `onFileChange`, so the caller does
  // not hear of a file that was not taken.
  const takeLocked = async (text: string) => {
    await window.quenrix.vault.importFile(text)
    onFileChange(true)
  }
  // Serves both the file button and the list of kept files; `textIn` reads either kind. Reading
  // happens inside the task, so that a file that cannot be read ends as an error of `work`.
  const restore = (chosen: File | KeptFile) =>
    work.run(async () => {
      const text = await textIn(chosen)
      const wallets = plainBackupCount(text)
      // The user chose a backup file in the field for wallet files. Accept it here, too.
      if (wallets !== null) {
        // The file was accepted, so a complaint about an earlier one no longer applies.
        setWrongFile(null)
        // Only fills in the form, as if the backup had been chosen in its own field; nothing is
        // created until the user submits. The return keeps the backup from also going to
        // `takeLocked`.
        return setKnown({ ...known, place: 'backup', backup: { name: chosen.name, text, wallets } })
      }
      // Whatever is not a plain backup goes to the vault, which has to accept or refuse it.
      await takeLocked(text)
    })
  // Enter in the first password field would submit the form while the repetition is still empty,
  // so it moves the focus there instead.
  const goToRepetition = (event: KeyboardEvent) => {
    if (event.key !== 'Enter') return
    event.preventDefault()
    // Finds the repetition by its `enterKeyHint`. An input with the same hint higher up in the
    // form would get the focus instead, so keep that hint unique.
    form.current?.querySelector<HTMLInputElement>('input[enterkeyhint=go]')?.focus()
  }

  return (
    <form ref={form} className={styles.page} onSubmit={create}>
      {kind === 'fresh' && (
        <p className={styles.lead}>
          Quenrix creates you a clean wallet of your own, then brings every other wallet you have into one place.
        </p>
      )}
      <Choices label="Which wallet" options={KINDS} value={kind} onChange={setKind} disabled={work.busy} />
      {kind === 'known' && (
        <KnownWalletFields
          known={known}
          change={(part) => {
            // Hide the error as soon as the user changes something.
            work.clearError()
            setWrongFile(null)
            // Merges into the latest state, so that two partial changes in a row both survive.
            setKnown((old) => ({ ...old, ...part }))
          }}
          onError={(text) => {
            // Drops the action's error too; otherwise it would reappear once `wrongFile` is
            // cleared.
            work.clearError()
            setWrongFile(text)
          }}
          onLocked={(text) => void work.run(() => takeLocked(text))}
          disabled={work.busy}
        />
      )}
      <section className={styles.secret} aria-labelledby={title}>
        <h2 id={title}>Choose a password.</h2>
        <p className={styles.hint}>It encrypts your wallet, chats and letters on this device and cannot be reset.</p>
        <Field
          label="Password"
          hideLabel
          placeholder="Password"
          type="password"
          autoComplete="new-password"
          enterKeyHint="next"
          value={password}
          onChange={setPassword}
          onKeyDown={goToRepetition}
        />
        <Field
          label="Password again"
          hideLabel
          placeholder="Password again"
          type="password"
          autoComplete="new-password"
          enterKeyHint="go"
          value={repeated}
          onChange={setRepeated}
        />
      </section>
      <div className={styles.foot}>
        <FileNotices errorTitle="Not yet." error={wrongFile ?? work.error} mended={file.mended} />
        <Button type="submit" kind="main" wide busy={work.busy} disabled={!work.busy && password === ''}>
          {work.busy ? 'Working…' : kind === 'known' && isSameWallet(known) ? 'Restore wallet' : 'Create wallet'}
        </Button>
        {work.busy && kind === 'known' && <TaskPanel title="Finding your wallet’s addresses" />}
        {kind === 'known' && (
          <div className={styles.restore}>
            <p className={styles.hint}>
              Already use Quenrix elsewhere? Restore its wallet file and unlock with that password.
            </p>
            <FileButton quiet accept="" disabled={work.busy} onFile={restore}>
              Restore from a wallet file
            </FileButton>
            <KeptFiles disabled={work.busy} onFile={restore} />
          </div>
        )}
        {kind === 'fresh' && (
          <Details>
            <p>
              A new Quenrix wallet with its own recovery phrase. Already use Quenrix on another device? Choose{' '}
              <b>I already have one</b> and enter its phrase.
            </p>
            <KeysNote />
          </Details>
        )}
      </div>
    </form>
  )
}
