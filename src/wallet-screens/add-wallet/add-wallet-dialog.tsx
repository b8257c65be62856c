import { useId, useState } from 'react'
import type { WalletState } from '#common/types/wallet.ts'
import { Button } from '#ui/controls/button.tsx'
import { Field } from '#ui/controls/field.tsx'
import { Pill } from '#ui/controls/pill.tsx'
import { TaskDialog } from '#ui/dialogs/task-dialog.tsx'
import { Icon } from '#ui/icon.tsx'
import { ErrorLine, Notice } from '#ui/notice.tsx'
import { TaskPanel } from '#ui/reading/task-panel.tsx'
import { useAction } from '#ui/use-action.ts'
import { wordsOf } from '#wallet-screens/phrase/word-count.ts'
import styles from './add-wallet.module.css'
import { type Draft, EMPTY_DRAFT, type Way, type WayId } from './draft.ts'
import { usePhraseProbe } from './phrase-probe.ts'
import { file } from './ways/file.tsx'
import { fresh } from './ways/fresh.tsx'
import { key } from './ways/key.tsx'
import { phrase } from './ways/phrase.tsx'
import { tripcode } from './ways/tripcode.tsx'
import { twetch } from './ways/twetch.tsx'
import { watch } from './ways/watch.tsx'
import { yours } from './ways/yours.tsx'

/** The ways to add a wallet, in the order of their buttons. */
const WAYS: Readonly<Record<WayId, Way>> = { yours, twetch, file, phrase, key, watch, fresh, tripcode }
const WAY_IDS = Object.keys(WAYS) as WayId[]
/** What these ways ask for may be a thief's gift. A backup file may be one, too, but its own text says so. */
const MAY_BE_GIFTS: readonly WayId[] = ['yours', 'twetch', 'phrase', 'key', 'tripcode']

interface AddWalletDialogProps {
  /** Whether the wallet is reading the chain, or doing something else for the user. */
  busy: boolean
  /** Which way to add a wallet is shown first. */
  start?: WayId
  onState: (state: WalletState) => void
  onClose: () => void
}

/** Adds a wallet to the app: one that exists already, or a new one. */
export default function AddWalletDialog({ busy, start = 'yours', onState, onClose }: AddWalletDialogProps) {
  const form = useId()
  const [wayId, setWayId] = useState<WayId>(start)
  const [draft, setDraft] = useState(EMPTY_DRAFT)
  const probe = usePhraseProbe(draft)
  const way = WAYS[wayId]

  const change = (part: Partial<Draft>) => {
    adding.clearError()
    setDraft((old) => {
      // If the user typed another phrase, forget what they ticked for the earlier one.
      const isOther = part.phrase !== undefined && wordsOf(part.phrase).join() !== wordsOf(old.phrase).join()
      return { ...old, ...(isOther && { asQuenrix: null, asYours: null }), ...part }
    })
  }

  const adding = useAction(async () => {
    onState(await way.add({ ...draft, name: draft.name.trim() }, probe))
    onClose()
  })
  const choosing = useAction(async () => {
    // The user has not written the new words down yet, so the box must not stay ticked.
    change({ newPhrase: null, written: false })
    change({ newPhrase: await window.quenrix.wallet.newSeed() })
  })
  const go = (to: WayId) => {
    adding.clearError()
    setWayId(to)
    if (to === 'fresh') void choosing.run()
  }

  const fields = { draft, change, probe, go }
  const action = (
    <Button
      kind="main"
      wide
      type="submit"
      form={form}
      busy={adding.busy}
      disabled={!adding.busy && (busy || !way.isReady(draft))}
    >
      {adding.busy ? (wayId === 'file' ? 'Opening it…' : 'Searching the chain…') : way.action}
    </Button>
  )
  return (
    <TaskDialog
      title="Add a wallet"
      back="Cancel"
      busy={adding.busy}
      onClose={onClose}
      foot={
        <>
          <ErrorLine text={adding.error ?? choosing.error} />
          {busy && !adding.busy && (
            <Notice tone="warn">
              A payment is still going out, or your wallets are being read. You can fill this in now, and add the wallet
              in a moment.
            </Notice>
          )}
          {action}
        </>
      }
    >
      {adding.busy && <TaskPanel {...(wayId === 'file' ? OPENING : SEARCHING)} />}
      <form
        id={form}
        className={styles.form}
        hidden={adding.busy}
        onSubmit={(event) => {
          event.preventDefault()
          if (!busy && way.isReady(draft)) void adding.run()
        }}
      >
        <way.Fields {...fields} />
        {way.nameExample && (
          <Field
            label="Name it"
            autoComplete="off"
            placeholder={way.nameExample}
            value={draft.name}
            onChange={(name) => change({ name })}
          />
        )}
        {way.Found && <way.Found {...fields} />}
        <small>
          {MAY_BE_GIFTS.includes(wayId) &&
            'If somebody else gave you this wallet, they can take everything that ever arrives in it. '}
          The services that Quenrix asks for balances can see that your wallets belong together.
        </small>
      </form>
      {!adding.busy && (
        <section aria-labelledby={`${form}-others`} className={styles.others}>
          <h3 id={`${form}-others`}>{wayId === 'phrase' ? 'No phrase?' : 'Something else?'}</h3>
          <div>
            {WAY_IDS.map((id) => {
              const { title, icon } = WAYS[id]
              // After a press on "Create new", its button stays. It then says "Other words", and makes another phrase.
              const isOffered = title && (id !== wayId || id === 'fresh')
              return (
                isOffered && (
                  <Pill key={id} pressed={id === wayId} onClick={() => go(id)}>
                    {icon && <Icon name={icon} size={18} />}
                    {id === wayId ? 'Other words' : title}
                  </Pill>
                )
              )
            })}
          </div>
        </section>
      )}
      <p className={styles.lead}>
        Every wallet you add is a complete identity here. Click one to use it: sites see that wallet, and only that
        wallet.
      </p>
    </TaskDialog>
  )
}

const OPENING = { title: 'Opening the file' }
const SEARCHING = {
  title: 'Finding your wallet’s addresses',
  hint: 'Once they’re found, the wallet opens and its coins load in the background.',
}
