import { announce } from '#common/events.ts'
import type { OpenWallet } from './background/use-open-wallet.ts'
import { PlacedScreen } from './placed-screen.tsx'
import { ProfileSheet } from './profile-sheet.tsx'
import { SCREENS } from './screens.ts'
import type { Shell, ShellDialog } from './shell.ts'
import { RemoveWalletDialog } from './wallets/remove-wallet-dialog.tsx'
import { WalletSwitcher } from './wallets/wallet-switcher.tsx'

interface OpenDialogProps {
  shell: Shell
  session: Pick<OpenWallet, 'focusOn' | 'focusAll' | 'error'>
  name: ShellDialog
  of: string | undefined
}

/** Shows the open dialog. Some are built in here, the others come from the table `SCREENS`. */
export function OpenDialog({ shell, session, name, of }: OpenDialogProps) {
  switch (name) {
    case 'wallets':
      return (
        <WalletSwitcher
          shell={shell}
          error={session.error}
          onFocus={(id) =>
            shell.run(async () => {
              await session.focusOn(id)
              shell.close()
            })
          }
          onAll={() => {
            session.focusAll()
            shell.close()
          }}
        />
      )
    case 'remove':
      return (
        of !== undefined && (
          <RemoveWalletDialog
            wallet={shell.wallet}
            sourceId={of}
            onBackup={SCREENS.backup && (() => shell.open('backup', of))}
            onRemove={() => removeWallet(shell, session, of)}
            onClose={shell.close}
          />
        )
      )
    case 'profile':
      return <ProfileSheet shell={shell} start={of} />
    default:
      return <PlacedScreen at={name} shell={shell} of={of} quiet />
  }
}

async function removeWallet(shell: Shell, session: OpenDialogProps['session'], sourceId: string): Promise<void> {
  const left = await window.quenrix.wallet.removeSource(sourceId)
  shell.onState(left)
  if (shell.focus === sourceId) session.focusAll()
  if (left.settings.identitySourceId !== shell.wallet.settings.identitySourceId) announce('quenrix:signer')
}
