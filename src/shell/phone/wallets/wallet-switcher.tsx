import { useState } from 'react'
import { payingSince } from '#common/paying/paying-now.ts'
import { formatBsv, formatUsd, SATS_PER_BSV } from '#common/texts/money.ts'
import type { PublicSource, SourceBalance } from '#common/types/wallet.ts'
import { faceOf } from '#people/face-summary.ts'
import { useBsvPrice } from '#ui/coins/bsv-price.ts'
import { Button } from '#ui/controls/button.tsx'
import { Field } from '#ui/controls/field.tsx'
import { Sheet } from '#ui/dialogs/dialog.tsx'
import { ErrorLine } from '#ui/notice.tsx'
import { useFaces, useHolders } from '#ui/people/use-people.ts'
import { SCREENS } from '../screens.ts'
import type { Shell } from '../shell.ts'
import { FaceLabel } from './face-label.tsx'
import { PocketRow } from './pocket-row.tsx'
import styles from './wallet-switcher.module.css'

interface WalletSwitcherProps {
  shell: Shell
  /**
   * Why the last task failed. It is shown here, because this dialog covers the error message at the top of the screen.
   */
  error: string | null
  onFocus: (sourceId: string) => void
  onAll: () => void
}

const heldBy = ({ confirmed, unconfirmed }: SourceBalance): number => confirmed + unconfirmed

/** Lists the user's wallets. The user can choose one to use, and manage each. */
export function WalletSwitcher({ shell, error, onFocus, onAll }: WalletSwitcherProps) {
  const { wallet, focus } = shell
  const [managed, setManaged] = useState<string | null>(null)
  const faces = useFaces()
  const holders = useHolders()
  const price = useBsvPrice()
  const inUse = wallet.sources.find(({ id }) => id === wallet.settings.identitySourceId)
  return (
    <Sheet title="Wallets" onClose={shell.close}>
      <div className={styles.list}>
        <ErrorLine text={error} onClear={() => shell.onError(null)} />
        {wallet.sources.length > 1 && (
          <>
            <p role="status" className={styles.hint}>
              {shell.busy && payingSince() !== null
                ? 'The last payment is still going out. You can switch wallets once it has gone.'
                : 'Tap a wallet to use it: it pays, and sites see it.'}
            </p>
            <button type="button" aria-pressed={focus === null} className={styles.wallet} onClick={onAll}>
              <span className={styles.all}>
                <b>All wallets</b>
                <span>{formatBsv(wallet.balances.reduce((sum, one) => sum + heldBy(one), 0))} BSV</span>
              </span>
              <small>One balance · new things go to {inUse?.label ?? 'Quenrix'}</small>
            </button>
          </>
        )}
        {wallet.balances.map((balance) => {
          const source = wallet.sources.find(({ id }) => id === balance.sourceId)
          if (!source) return null
          const isIdentity = source.id === wallet.settings.identitySourceId
          const isManaged = managed === source.id
          return (
            <section key={source.id} aria-label={source.label}>
              <button
                type="button"
                aria-pressed={wallet.sources.length > 1 ? focus === source.id : undefined}
                disabled={shell.busy}
                className={`${styles.wallet} ${styles.one}`}
                onClick={() => onFocus(source.id)}
              >
                <FaceLabel
                  face={faceOf(wallet, source.id, faces, holders)}
                  amount={`${formatBsv(heldBy(balance))} BSV`}
                  worth={price ? formatUsd((heldBy(balance) / SATS_PER_BSV) * price.usd) : undefined}
                  tag={isIdentity ? 'In use' : undefined}
                />
                <small>
                  {kindOf(source)} · {source.keys.length} {source.keys.length === 1 ? 'address' : 'addresses'}
                </small>
              </button>
              <Button
                kind="quiet"
                className={styles.manage}
                aria-expanded={isManaged}
                aria-label={`${isManaged ? 'Done with' : 'Manage'} ${source.label}`}
                onClick={() => setManaged(isManaged ? null : source.id)}
              >
                {isManaged ? 'Done' : 'Manage'}
              </Button>
              {isManaged && <Actions shell={shell} source={source} isIdentity={isIdentity} />}
            </section>
          )
        })}
        <PocketRow onOpen={() => shell.open('pocket')} />
        {SCREENS.addWallet && (
          <Button wide onClick={() => shell.open('addWallet', 'phrase')}>
            Add a recovery phrase or key
          </Button>
        )}
      </div>
    </Sheet>
  )
}

function kindOf({ origin, kind }: PublicSource): string {
  if (origin === 'twetch') return 'Twetch wallet'
  return { mnemonic: 'Recovery phrase', watch: 'Watched addresses', wif: 'Private keys' }[kind]
}

function Actions({ shell, source, isIdentity }: { shell: Shell; source: PublicSource; isIdentity: boolean }) {
  const [renaming, setRenaming] = useState(false)
  const { busy, refreshing } = shell
  if (renaming) return <RenameForm shell={shell} source={source} onDone={() => setRenaming(false)} />

  const afterReading = {
    disabled: busy || refreshing,
    title: refreshing ? 'After the wallet finishes reading the chain' : undefined,
  }
  const remove = () => {
    // This only asks. The next dialog says what would be lost.
    if (confirm(`Remove "${source.label}" from this phone? The keys stay wherever else you have them.`)) {
      shell.open('remove', source.id)
    }
  }
  const rescan = () => shell.run(async () => shell.onState(await window.quenrix.wallet.rescan(source.id)))
  return (
    <>
      {refreshing && <p className={styles.hint}>Rescan and Remove wait for the wallet to finish reading the chain.</p>}
      <div className={styles.actions}>
        <Button disabled={busy} onClick={() => setRenaming(true)}>
          Rename
        </Button>
        {source.kind !== 'watch' && SCREENS.backup && (
          <Button disabled={busy} onClick={() => shell.open('backup', source.id)}>
            Back up
          </Button>
        )}
        {source.kind === 'mnemonic' && (
          <Button {...afterReading} onClick={rescan}>
            Rescan
          </Button>
        )}
        {!isIdentity && (
          <Button kind="danger" {...afterReading} onClick={remove}>
            Remove
          </Button>
        )}
      </div>
    </>
  )
}

const LONGEST_NAME = 40

function RenameForm({ shell, source, onDone }: { shell: Shell; source: PublicSource; onDone: () => void }) {
  const [name, setName] = useState(source.label)
  const save = () => {
    const wanted = name.trim().slice(0, LONGEST_NAME)
    onDone()
    if (!wanted || wanted === source.label) return
    void shell.run(async () => shell.onState(await window.quenrix.wallet.renameSource(source.id, wanted)))
  }
  return (
    <form
      className={styles.rename}
      onSubmit={(event) => {
        event.preventDefault()
        save()
      }}
    >
      <Field label="The wallet's new name" hideLabel focused maxLength={LONGEST_NAME} value={name} onChange={setName} />
      <Button type="submit" kind="main" disabled={shell.busy || !name.trim()}>
        Save
      </Button>
      <Button kind="quiet" onClick={onDone}>
        Cancel
      </Button>
    </form>
  )
}
