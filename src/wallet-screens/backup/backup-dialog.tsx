/*
 * Asks for a wallet, a kind of backup and the password, and then either shows the secret as text
 * or saves a file. `work` sends the request: for words and keys the answer goes into `secret`,
 * which swaps the whole form for a second view with copying and sharing, while for files only a
 * message appears. Both views show the same `told` message, so each action has to replace what the
 * one before it left. The secret lives only in this component's state while the dialog is mounted.
 */
import { useId, useState } from 'react'
import { messageOf } from '#common/errors.ts'
import type { PublicSource } from '#common/types/wallet.ts'
import { Button } from '#ui/controls/button.tsx'
import { copyText } from '#ui/controls/copy-text.ts'
import { Field, Select } from '#ui/controls/field.tsx'
import { Options } from '#ui/controls/options.tsx'
import { TaskDialog } from '#ui/dialogs/task-dialog.tsx'
import { Notice } from '#ui/notice.tsx'
import { StorageNote } from '#ui/page/storage-note.tsx'
import { useAction } from '#ui/use-action.ts'
import styles from './backup.module.css'
import { Secret } from './secret.tsx'
import { BACKUP_BUTTONS, BACKUP_WAYS, type BackupWay, textFileName } from './ways.ts'

interface BackupDialogProps {
  wallets: readonly Pick<PublicSource, 'id' | 'label' | 'kind'>[]
  /** The id of the wallet to choose at first. If no wallet has this id, all are chosen. */
  start: string | undefined
  onClose: () => void
}

/** What the dialog says after the user pressed a button. */
interface Told {
  text: string
  isError?: boolean
}

/**
 * Stands for all wallets in the select. `chosen` is undefined for it as long as no wallet has this
 * id.
 */
const ALL = 'all'
const COPIED = { text: 'Copied. Paste it somewhere safe, then copy something else so it is not left on the clipboard.' }
const NOT_COPIED = { text: 'Could not copy. Write it down or save it as a text file instead.', isError: true }

/** Backs up one wallet or all of them. The user can choose words, keys or a file, and has to type the password. */
export default function BackupDialog({ wallets, start, onClose }: BackupDialogProps) {
  const form = useId()
  // Read only on the first render; a later change of `start` doesn't move the selection.
  const [what, setWhat] = useState(wallets.some(({ id }) => id === start) && start ? start : ALL)
  const [how, setHow] = useState<BackupWay>('words')
  const [password, setPassword] = useState('')
  // null until words or keys arrive. Nothing sets it back, so the user leaves the second view by
  // closing the dialog.
  const [secret, setSecret] = useState<string | null>(null)
  const [told, setTold] = useState<Told | null>(null)
  const chosen = wallets.find(({ id }) => id === what)
  // These two ways return text to show. The other two save a file and return only whether it was
  // saved.
  const isText = how === 'words' || how === 'keys'
  // A watched wallet has no words or keys. The form with the password and the button is then left
  // out, so no request can be sent.
  const hasNone = chosen?.kind === 'watch' && isText
  const everything = `Everything (${wallets.length} ${wallets.length === 1 ? 'wallet' : 'wallets'})`

  const work = useAction(async () => {
    setTold(null)
    // `ids` is left out, not set to an empty list, when everything is backed up.
    const request = { ...(chosen && { ids: [chosen.id] }), password }
    try {
      // The same test as in `isText`, made once: it also narrows `how`, so each call gets only the
      // ways that fit its kind of answer.
      if (isText) {
        const { text } = await window.quenrix.wallet.backup({ ...request, how })
        setSecret(text)
      } else {
        const { saved } = await window.quenrix.wallet.backup({ ...request, how })
        setTold({ text: saved ? 'Done.' : 'Nothing was saved.' })
      }
    } catch (failure) {
      // A failure becomes a message in the dialog. The password stays in its field, so the user
      // can correct it or try again.
      setTold(toldOf(failure))
    }
  })
  // Saves the text that is already on the screen, so the password isn't needed again. `what` and
  // `how` can't have changed since, as their controls are gone in this view, and the file name
  // still fits the text.
  const sharing = useAction(async (text: string) => {
    try {
      // With everything chosen, the label is undefined and the file name says "all".
      const { saved } = await window.quenrix.wallet.saveText(text, textFileName(chosen?.label, how))
      setTold({ text: saved ? 'Done.' : 'Nothing was saved.' })
    } catch (failure) {
      setTold(toldOf(failure))
    }
  })

  const news = told && <Notice tone={told.isError ? 'bad' : 'good'}>{told.text}</Notice>
  // Has to stay below the hooks, since React needs the same hooks on each render. The key differs
  // from that of the form's dialog, so React mounts a new dialog instead of reusing the old one
  // with its inner state.
  if (secret !== null) {
    return (
      <TaskDialog
        key="secret"
        title="Back up"
        back="Close"
        onClose={onClose}
        foot={
          <>
            {news}
            <Button wide onClick={async () => setTold((await copyText(secret)) ? COPIED : NOT_COPIED)}>
              Copy
            </Button>
            <Button kind="quiet" busy={sharing.busy} onClick={() => sharing.run(secret)}>
              Share as a text file
            </Button>
          </>
        }
      >
        <Secret name={chosen?.label ?? everything} text={secret} />
      </TaskDialog>
    )
  }

  return (
    <TaskDialog
      title="Back up"
      back="Close"
      busy={work.busy}
      onClose={onClose}
      foot={
        !hasNone && (
          <form
            id={form}
            className={styles.form}
            onSubmit={(event) => {
              // Without this, the browser would submit the form itself and load the page anew.
              event.preventDefault()
              // Submitting with an empty field does nothing, whichever way the form is submitted.
              if (password) void work.run()
            }}
          >
            {news}
            <Field
              label="Your Quenrix password"
              hideLabel
              placeholder="Your Quenrix password"
              type="password"
              autoComplete="current-password"
              enterKeyHint="go"
              hint={isText && 'Make sure nobody can see your screen. Anyone who sees these can take your money.'}
              value={password}
              onChange={setPassword}
            />
            <Button
              kind="main"
              wide
              type="submit"
              busy={work.busy}
              disabled={!work.busy && password === ''}
              aria-label={work.busy ? 'Working' : undefined}
            >
              {work.busy ? '…' : BACKUP_BUTTONS[how]}
            </Button>
          </form>
        )
      }
    >
      <div>
        <p className={styles.lead}>Keep a copy of your wallets somewhere safe, away from this device.</p>
        <p className={styles.hint}>
          If you lose this device or forget your password, a backup gets your money back.
          <StorageNote />
        </p>
      </div>
      <Select
        label="What to back up"
        disabled={work.busy}
        options={[
          [ALL, everything],
          ...wallets.map(
            ({ id, label, kind }) => [id, kind === 'watch' ? `${label} (only watched)` : label] as [string, string],
          ),
        ]}
        value={what}
        onChange={(id) => {
          // The last message was about the earlier choice, and would read as if it were about the
          // new one.
          setTold(null)
          setWhat(id)
        }}
      />
      <Options
        label="How to back up"
        brief
        disabled={work.busy}
        options={BACKUP_WAYS}
        value={how}
        onChange={(way) => {
          // Cleared for the same reason as above: "Done." for a file says nothing about the
          // private keys.
          setTold(null)
          setHow(way)
        }}
      />
      {hasNone && (
        <Notice>
          This wallet only watches addresses. It has no words or keys; a backup file keeps the addresses it watches.
        </Notice>
      )}
    </TaskDialog>
  )
}

/**
 * Goes by the words of the message, not by the kind of failure. "Sharing was canceled." matches
 * and becomes a neutral message; "Wrong password." doesn't and is shown as an error. Any other
 * message that contains "cancel" would count as canceled, too.
 */
function toldOf(failure: unknown): Told {
  const text = messageOf(failure)
  // This error means that the user closed the share sheet.
  return /cancel/i.test(text) ? { text: 'Canceled.' } : { text, isError: true }
}
