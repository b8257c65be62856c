import { useId, useState } from 'react'
import { messageOf } from '#common/errors.ts'
import type { PublicSource } from '#common/types/wallet.ts'
import { Button } from '#ui/controls/button.tsx'
import { Field, Select } from '#ui/controls/field.tsx'
import { Options } from '#ui/controls/options.tsx'
import { Dialog } from '#ui/dialogs/dialog.tsx'
import { Notice } from '#ui/notice.tsx'
import { useAction } from '#ui/use-action.ts'
import styles from './backup.module.css'
import { Secret, type Told } from './secret.tsx'
import { BACKUP_BUTTONS, BACKUP_WAYS, type BackupWay, textFileName } from './ways.ts'

interface BackupDialogProps {
  wallets: readonly Pick<PublicSource, 'id' | 'label' | 'kind'>[]
  /** The wallet to back up; all without one. */
  start: string | undefined
  onClose: () => void
}

const ALL = 'all'

/** Keeps a copy of all wallets, or of one, as words, keys or a file. The password is asked for each time. */
export default function BackupDialog({ wallets, start, onClose }: BackupDialogProps) {
  const form = useId()
  const [what, setWhat] = useState(wallets.some(({ id }) => id === start) && start ? start : ALL)
  const [how, setHow] = useState<BackupWay>('words')
  const [password, setPassword] = useState('')
  const [secret, setSecret] = useState<string | null>(null)
  const [told, setTold] = useState<Told | null>(null)
  const chosen = wallets.find(({ id }) => id === what)
  const isText = how === 'words' || how === 'keys'
  const hasNone = chosen?.kind === 'watch' && isText

  const forget = () => {
    setSecret(null)
    setTold(null)
  }
  const work = useAction(async () => {
    forget()
    const request = { ...(chosen && { ids: [chosen.id] }), password }
    try {
      if (isText) {
        const { text } = await window.quenrix.wallet.backup({ ...request, how })
        setSecret(text)
      } else {
        const { saved } = await window.quenrix.wallet.backup({ ...request, how })
        setTold({ text: saved ? 'Done.' : 'Nothing was saved.' })
      }
    } catch (failure) {
      const text = messageOf(failure)
      // The share sheet was closed.
      setTold(/cancel/i.test(text) ? { text: 'Canceled.' } : { text, isError: true })
    }
  })

  return (
    <Dialog
      title="Back up"
      busy={work.busy}
      onClose={onClose}
      actions={
        <>
          <Button disabled={work.busy} onClick={onClose}>
            Close
          </Button>
          {!hasNone && (
            <Button
              kind="main"
              type="submit"
              form={form}
              busy={work.busy}
              disabled={!work.busy && password === ''}
              aria-label={work.busy ? 'Working' : undefined}
            >
              {work.busy ? '…' : BACKUP_BUTTONS[how]}
            </Button>
          )}
        </>
      }
    >
      <p className={styles.hint}>
        Keep a copy of your wallets somewhere safe, away from this device. If you lose this device or forget your
        password, a backup gets your money back.
      </p>
      <Select
        label="What to back up"
        disabled={work.busy}
        options={[
          [ALL, `Everything (${wallets.length} ${wallets.length === 1 ? 'wallet' : 'wallets'})`],
          ...wallets.map(
            ({ id, label, kind }) => [id, kind === 'watch' ? `${label} (only watched)` : label] as [string, string],
          ),
        ]}
        value={what}
        onChange={(id) => {
          forget()
          setWhat(id)
        }}
      />
      <Options
        label="How to back up"
        disabled={work.busy}
        options={BACKUP_WAYS}
        value={how}
        onChange={(way) => {
          forget()
          setHow(way)
        }}
      />
      {hasNone ? (
        <p className={styles.hint}>
          This wallet only watches addresses. It has no words or keys; a backup file keeps the addresses it watches.
        </p>
      ) : (
        <form
          id={form}
          onSubmit={(event) => {
            event.preventDefault()
            if (password) void work.run()
          }}
        >
          <Field
            label="Your Quenrix password"
            type="password"
            autoComplete="current-password"
            enterKeyHint="go"
            hint={isText && 'Make sure nobody can see your screen. Anyone who sees these can take your money.'}
            value={password}
            onChange={(event) => setPassword(event.target.value)}
          />
        </form>
      )}
      {secret !== null && <Secret text={secret} name={textFileName(chosen?.label, how)} onTold={setTold} />}
      {told && <Notice tone={told.isError ? 'bad' : 'good'}>{told.text}</Notice>}
    </Dialog>
  )
}
