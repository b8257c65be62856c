import type { ShellTab } from '#common/events.ts'
import { Button } from '#ui/controls/button.tsx'
import { AppErrorBoundary } from '#ui/frame/app-error-boundary.tsx'
import { balancesKey } from '#wallet-screens/activity/pages.ts'
import { WalletHome } from '#wallet-screens/home/wallet-home.tsx'
import styles from './open-shell.module.css'
import { PlacedScreen } from './placed-screen.tsx'
import { SCREENS } from './screens.ts'
import { SettingsTab } from './settings-tab.tsx'
import type { Shell } from './shell.ts'

/** The screen of a tab, with the way back above it. */
export function TabScreen({ shell, tab }: { shell: Shell; tab: Exclude<ShellTab, 'apps'> }) {
  if (tab === 'assets') {
    return (
      <AppErrorBoundary name="Quenrix">
        <Home shell={shell} />
      </AppErrorBoundary>
    )
  }
  return (
    <>
      <Button kind="quiet" className={styles.back} onClick={() => shell.go('assets')}>
        ← Wallet
      </Button>
      {tab === 'settings' ? <SettingsTab shell={shell} /> : <PlacedScreen key={tab} at={tab} shell={shell} />}
    </>
  )
}

function Home({ shell }: { shell: Shell }) {
  const { wallet, shown, focus } = shell
  const moreOrdinals = Object.values(wallet.ordinalsMore ?? {}).reduce((sum, count) => sum + count, 0)
  const readAgain = async () => shell.onState(await window.quenrix.wallet.state())
  return (
    <WalletHome
      wallets={wallet.sources.length}
      onImport={() => shell.open('addWallet')}
      onSend={() => shell.go('send')}
      onReceive={() => shell.go('receive')}
      onRefresh={() => void readAgain()}
      onHistory={() => shell.go('activity')}
      activitySourceIds={focus === null ? null : [focus]}
      activityKey={balancesKey(wallet.balances)}
      notes={<PlacedScreen at="sitesIdentity" shell={shell} quiet />}
      tokensView={<PlacedScreen at="homeTokens" shell={shell} />}
      assets={SCREENS.homeAssets && <PlacedScreen at="homeAssets" shell={shell} />}
      assetCount={shown.ordinals.length + shown.sigils.length + moreOrdinals}
    />
  )
}
