import type { ReactNode } from 'react'
import type { ShellTab } from '#common/events.ts'
import { AppErrorBoundary } from '#ui/frame/app-error-boundary.tsx'
import { TaskPage } from '#ui/frame/task-page.tsx'
import { useOnline } from '#ui/page/use-online.ts'
import { holdingsKey } from '#wallet-screens/activity/pages.ts'
import { useAllPieces } from '#wallet-screens/assets/items/use-all-pieces.ts'
import { WalletHome } from '#wallet-screens/home/wallet-home.tsx'
import { Balance } from './balance.tsx'
import styles from './open-shell.module.css'
import { PlacedScreen } from './placed-screen.tsx'
import { SCREENS } from './screens.ts'
import { SettingsTab } from './settings-tab.tsx'
import type { Shell } from './shell.ts'

const TITLES: Readonly<Record<Exclude<ShellTab, 'apps' | 'assets' | 'pieces'>, string>> = {
  activity: 'Activity',
  tokens: 'Tokens on BSV',
  send: 'Send',
  receive: 'Receive',
  settings: 'Settings',
}

interface TabScreenProps {
  shell: Shell
  tab: Exclude<ShellTab, 'apps'>
  /** Hides the balance. Undefined if it is hidden already. */
  onFold: (() => void) | undefined
  onQuestionPlace: (place: HTMLElement | null) => void
}

/** Shows the wallet's home screen, or the tab that was opened instead. */
export function TabScreen({ shell, tab, onFold, onQuestionPlace }: TabScreenProps) {
  const question = <div ref={onQuestionPlace} className={styles.question} />
  if (tab === 'assets') {
    return (
      <main className={styles.home}>
        <AppErrorBoundary name="Quenrix">
          <Home shell={shell} onFold={onFold} question={question} />
        </AppErrorBoundary>
      </main>
    )
  }
  // This screen brings its own header, because it needs a button there.
  if (tab === 'pieces') return <PlacedScreen at="pieces" shell={shell} />
  return (
    <TaskPage title={TITLES[tab]} back="Wallet" onBack={() => shell.go('assets')}>
      {tab === 'settings' ? <SettingsTab shell={shell} /> : <PlacedScreen at={tab} shell={shell} />}
      {question}
    </TaskPage>
  )
}

function Home({ shell, onFold, question }: Pick<TabScreenProps, 'shell' | 'onFold'> & { question: ReactNode }) {
  const { wallet, shown, shownSourceIds, focus } = shell
  const online = useOnline()
  // `ordinalsMore` counts for all wallets together. To count one wallet's pieces, they have to be read.
  const ordinals = useAllPieces(shown.ordinals, focus === null ? undefined : wallet.ordinalsMore, shownSourceIds)
  const left = focus === null ? Object.values(wallet.ordinalsMore ?? {}) : []
  const moreOrdinals = left.reduce((sum, count) => sum + count, 0)
  const readAgain = async () => shell.onState(await window.quenrix.wallet.state())
  return (
    <WalletHome
      wallets={wallet.sources.length}
      canSend={online}
      balance={onFold && <Balance satoshis={wallet.lastRefresh ? shown.total : null} onFold={onFold} />}
      onImport={() => shell.open('addWallet')}
      onSend={() => shell.go('send')}
      onReceive={() => shell.go('receive')}
      onRefresh={() => void readAgain()}
      onHistory={() => shell.go('activity')}
      activitySourceIds={focus === null ? null : [focus]}
      activityKey={holdingsKey(wallet)}
      notes={
        <>
          {onFold && <PlacedScreen at="balanceNotes" shell={shell} quiet />}
          {question}
        </>
      }
      tokensView={<PlacedScreen at="homeTokens" shell={shell} />}
      assets={SCREENS.homeAssets && <PlacedScreen at="homeAssets" shell={shell} />}
      assetCount={ordinals.length + shown.sigils.length + moreOrdinals}
      hasMoreAssets={wallet.collectiblesCut === true}
    />
  )
}
