import { useState } from 'react'
import { formatBsv } from '#common/texts/money.ts'
import type { WalletState } from '#common/types/wallet.ts'
import { Button } from '#ui/controls/button.tsx'
import { Check } from '#ui/controls/check.tsx'
import { Dialog } from '#ui/dialogs/dialog.tsx'
import { ErrorLine } from '#ui/notice.tsx'
import { useAction } from '#ui/use-action.ts'
import styles from './wallet-switcher.module.css'

interface RemoveWalletDialogProps {
  wallet: WalletState
  sourceId: string
  /** Missing where wallets cannot be backed up. */
  onBackup?: () => void
  onRemove: () => Promise<void>
  onClose: () => void
}

/** Explains what the user would lose with a wallet, and removes it if they agree. */
export function RemoveWalletDialog({ wallet, sourceId, onBackup, onRemove, onClose }: RemoveWalletDialogProps) {
  const [saved, setSaved] = useState(false)
  const remove = useAction(async () => {
    await onRemove()
    onClose()
  })
  const source = wallet.sources.find(({ id }) => id === sourceId)
  if (!source) return null

  const isWatched = source.kind === 'watch'
  const [what, it] = source.kind === 'mnemonic' ? ['recovery phrase', 'it'] : ['keys', 'them']
  const held = holdingsOf(wallet, sourceId)
  const needsFile = wallet.balances.some((one) => one.sourceId === sourceId && one.needsFile)
  return (
    <Dialog
      title={`Remove “${source.label}” from Quenrix?`}
      busy={remove.busy}
      onClose={onClose}
      actions={
        <>
          <Button kind="quiet" disabled={remove.busy} onClick={onClose}>
            Cancel
          </Button>
          {!isWatched && onBackup && (
            <Button disabled={remove.busy} onClick={onBackup}>
              Back it up first
            </Button>
          )}
          <Button kind="danger" busy={remove.busy} disabled={!isWatched && !saved} onClick={remove.run}>
            {remove.busy ? 'Removing…' : 'Remove it'}
          </Button>
        </>
      }
    >
      <div className={styles.list}>
        <p>
          {held.length > 0 ? (
            <>
              It holds <b>{held.join(', ')}</b>.
            </>
          ) : (
            'Quenrix has read nothing in it.'
          )}
          {wallet.collectiblesUnread && ' Not all collectibles could be read just now: it may hold more.'}
          {source.kind === 'mnemonic' &&
            ' Its money on other chains, such as SOL, ETH or USDC, is not counted here and goes with it.'}
        </p>
        {isWatched ? (
          <p>
            This wallet is only watched: Quenrix has its addresses, not its keys. Removing it stops showing it here and
            changes nothing else.
          </p>
        ) : (
          <>
            <p>
              Removing takes it off this device. Nothing on chain moves: what it holds stays at its addresses. The only
              way back to it is its {what}. Without {it}, what it holds is gone for good, and the sites it published can
              never be updated.
            </p>
            {needsFile && (
              <p>
                Some of what it holds came to addresses that its {what} alone may not find again. Back it up as a file
                first: the file brings back everything.
              </p>
            )}
            {sourceId === wallet.settings.identitySourceId && (
              <p>You are on this wallet now. Quenrix puts you on another of your wallets when it is gone.</p>
            )}
            <Check
              label={`I have this wallet's ${what} saved somewhere safe.`}
              checked={saved}
              onChange={setSaved}
              disabled={remove.busy}
            />
          </>
        )}
        <ErrorLine text={remove.error} />
      </div>
    </Dialog>
  )
}

/** What the wallet holds, such as "1.5 BSV", "3 pieces" and "1 kind of coin". */
function holdingsOf(wallet: WalletState, sourceId: string): string[] {
  const isIn = (one: { sourceId: string }) => one.sourceId === sourceId
  const satoshis = wallet.balances.filter(isIn).reduce((sum, one) => sum + one.confirmed + one.unconfirmed, 0)
  const pieces = wallet.ordinals.filter(isIn).length + wallet.sigils.filter(isIn).length
  const coins = new Set(wallet.tokens.filter(isIn).map(({ id }) => id)).size
  return [
    satoshis > 0 && `${formatBsv(satoshis)} BSV`,
    pieces > 0 && `${pieces.toLocaleString()} ${pieces === 1 ? 'piece' : 'pieces'}`,
    coins > 0 && `${coins} ${coins === 1 ? 'kind' : 'kinds'} of coin`,
  ].filter((text) => typeof text === 'string')
}
