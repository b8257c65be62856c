import { useDeferredValue, useEffect, useEffectEvent, useMemo, useState } from 'react'
import { later } from '#common/clock.ts'
import { messageOf, NO_NETWORK, plainErrorText } from '#common/errors.ts'
import { type AppEvents, listen, type ShellTab } from '#common/events.ts'
import { readStored, writeStored } from '#common/storage/storage.ts'
import { Desktop } from '#desktop/desktop.tsx'
import { NotificationToasts } from '#desktop/notices/toasts.tsx'
import { useIsPhone } from '#desktop/windows/room.ts'
import { SiteFrame } from '#ui/browser/site-frame.tsx'
import { ErrorLine, Notice } from '#ui/notice.tsx'
import { openExternalUrl } from '#ui/open-external.ts'
import { useBackKey } from '#ui/page/use-back-key.ts'
import { ReadingBanner, useReadingStatus } from '#ui/reading/reading-banner.tsx'
import { isActive, readingTitle } from '#ui/reading/reading-texts.ts'
import { stepText } from '#ui/reading/task-panel.tsx'
import { ProgressBar } from '#ui/spinner.tsx'
import { CoverRequestHost } from '#wallet-screens/cover/cover-request-host.tsx'
import { RecoveryPhraseModal } from '#wallet-screens/phrase/recovery-phrase-modal.tsx'
import { useHouse } from '../notes/house.ts'
import { useOffline } from '../notes/offline.ts'
import { SaveFailure } from './background/save-failure.tsx'
import { useBackgroundWork } from './background/use-background-work.ts'
import type { OpenWallet } from './background/use-open-wallet.ts'
import { BottomBar } from './bottom-bar.tsx'
import { OpenDialog } from './open-dialog.tsx'
import { openPage } from './open-page.ts'
import styles from './open-shell.module.css'
import { PlacedScreen } from './placed-screen.tsx'
import type { Shell, ShellDialog } from './shell.ts'
import { ShellHeader } from './shell-header.tsx'
import { TabScreen } from './tab-screen.tsx'
import { focusOf, payingSourceIds, shownSourceIds, spendableOf, summaryOf } from './wallets/shown-wallets.ts'

export { loadScreens } from './background/use-background-work.ts'

const FOLDED_KEY = 'quenrix.balance.folded'
const TOAST_SHOWN_MS = 12_000

interface OpenShellProps {
  session: OpenWallet & { wallet: NonNullable<OpenWallet['wallet']> }
  /** A recovery phrase that the user has yet to write down; null if there is none. */
  phrase: string | null
  onPhrase: (phrase: string | null) => void
}

/** The app while a wallet is open: the header, the bottom bar, messages, and the present screen between them. */
export function OpenShell({ session, phrase, onPhrase }: OpenShellProps) {
  const { wallet, busy, refreshing, progress } = session
  const focus = focusOf(wallet, session.focus)
  const [tab, setTab] = useState<ShellTab>('assets')
  const [dialog, setDialog] = useState<{ name: ShellDialog; of: string | undefined } | null>(null)
  const [folded, setFolded] = useState(() => readStored(FOLDED_KEY) === '1')
  const [unfoldedOnce, setUnfoldedOnce] = useState(false)
  const [moneyBefore] = useState(wallet.totalSatoshis)
  const [toast, setToast] = useState<string | null>(null)
  /** The address of a page that needs another tap to open. */
  const [pageToTap, setPageToTap] = useState<string | null>(null)
  const openWeb = (address: string) => {
    setPageToTap(null)
    openPage(address).catch(() => setPageToTap(address))
  }
  useEffect(() => listen('quenrix:held', setPageToTap), [])
  const reading = useReadingStatus()
  const isPhone = useIsPhone()
  const house = useHouse(wallet)
  /**
   * Whether the first drawing is done. Until then, only what is in sight is drawn, so that the balance appears sooner.
   */
  const isDrawn = useDeferredValue(true, false)
  /**
   * The element on the present screen in which to ask about the user's identity on websites; null if the screen has
   * none.
   */
  const [questionPlace, setQuestionPlace] = useState<HTMLElement | null>(null)

  const shownIds = shownSourceIds(wallet, focus)
  // Adding this up takes time in a wallet with tens of thousands of pieces, and each step of a reading draws the shell.
  const shown = useMemo(() => summaryOf(wallet, shownSourceIds(wallet, focus)), [wallet, focus])
  const payingIds = payingSourceIds(wallet, focus)
  const shell: Shell = {
    wallet,
    focus,
    shown,
    shownSourceIds: shownIds,
    payingSourceIds: payingIds,
    spendable: spendableOf(wallet, payingIds),
    busy,
    refreshing,
    progress,
    house,
    run: session.run,
    busyWith: session.busyWith,
    onState: session.onState,
    refresh: session.refresh,
    onError: session.onError,
    onNote: (text, isError = false) => (isError ? session.onError(text) : setToast(text)),
    go: (to) => {
      setTab(to)
      // The user may have pressed a button in a dialog to get here. Close that dialog.
      setDialog(null)
      setToast(null)
      window.scrollTo(0, 0)
    },
    open: (name, of) => setDialog({ name, of }),
    close: () => setDialog(null),
    showPhrase: onPhrase,
    lock: session.lock,
  }
  useBackgroundWork(shell)

  const goWhereAsked = useEffectEvent((wanted: ShellTab) => TABS.has(wanted) && shell.go(wanted))
  useEffect(() => listen('quenrix:tab', (wanted) => goWhereAsked(wanted)), [])
  const hearUnseen = useEffectEvent(({ tone, text }: AppEvents['quenrix:told']) => shell.onNote(text, tone === 'bad'))
  useEffect(() => listen('quenrix:told', (news) => hearUnseen(news)), [])
  useEffect(() => (toast ? later(TOAST_SHOWN_MS, () => setToast(null)) : undefined), [toast])

  const onWritten = (written: string) => {
    onPhrase(null)
    // If this fails, the wallet shows the words again after the next unlock.
    window.quenrix.vault.phraseWritten(written).catch((error) => session.onError(messageOf(error)))
  }

  const fold = (isFolded: boolean) => {
    setFolded(isFolded)
    setUnfoldedOnce(false)
    writeStored(FOLDED_KEY, isFolded ? '1' : '0')
  }
  const resync = async () => {
    const outcome = await session.resync()
    if (outcome) shell.onNote(outcome)
    // Show the balance now, even if the user usually hides it. After the next unlock, it is hidden again.
    setUnfoldedOnce(true)
  }
  const balanceOpen = !folded || unfoldedOnce
  const isHome = tab === 'assets'
  // On the apps' screen, a reading of the chain only shows as a thin bar at the top. A larger message would cover the
  // apps, or move them while the user wants to tap one.
  const readingUnseen = tab === 'apps' && reading && isActive(reading) ? reading : null
  useBackKey(!isHome && tab !== 'apps', () => shell.go('assets'))
  const isOffline = useOffline(session.error, wallet.refreshWarning)
  const isUnread = session.error === wallet.refreshWarning
  // Without a network, one line says so. Otherwise, the notes below the balance already show that the chain could not
  // be read. If the balance is hidden, the header shows a ⚠.
  const isSaid = isOffline
    ? isUnread || plainErrorText(session.error ?? '') === NO_NETWORK
    : isUnread && isHome && wallet.lastRefresh > 0
  const error = isSaid ? null : session.error

  return (
    <PlacedScreen at="coinsHub" shell={shell} quiet>
      <div className={styles.shell} data-tab={tab}>
        {/* No moving bar while the user writes down the recovery phrase. */}
        {(busy || refreshing || readingUnseen) && !phrase && (
          <div className={styles.working}>
            <ProgressBar
              label={(progress && stepText(progress)) || (readingUnseen && readingTitle(readingUnseen)) || 'Working'}
              value={percentOf(progress ?? readingUnseen)}
            />
          </div>
        )}
        <ShellHeader
          shell={shell}
          showTotal={!balanceOpen && isHome}
          onUnfold={() => fold(false)}
          onResync={resync}
          lastTaskFailed={session.error !== null}
          settingsOpen={tab === 'settings'}
        />
        {tab !== 'apps' && <ReadingBanner compact reading={reading} className={styles.reading} />}
        <div className={styles.errors}>
          {isOffline && tab !== 'apps' && <Notice sign="off">{NO_NETWORK}</Notice>}
          <ErrorLine text={error} onClear={() => session.onError(null)} />
          <SaveFailure hidden={error !== null} />
        </div>
        {tab !== 'apps' && (
          <TabScreen
            key={tab}
            shell={shell}
            tab={tab}
            onFold={balanceOpen ? () => fold(true) : undefined}
            onQuestionPlace={setQuestionPlace}
          />
        )}
        <PlacedScreen at="sitesIdentity" shell={{ ...shell, questionPlace }} quiet unasked />
        {isDrawn && (
          <Desktop
            shown={tab === 'apps'}
            receiving={tab === 'receive'}
            money={wallet.lastRefresh ? wallet.totalSatoshis : null}
            moneyBefore={moneyBefore}
            onWallet={() => shell.go('assets')}
            onOpen={openWeb}
            onShow={() => tab !== 'apps' && shell.go('apps')}
          />
        )}
        <BottomBar
          tab={tab}
          onTab={shell.go}
          toast={pageToTap ? 'Open the page in a new tab' : toast}
          onToast={() => {
            setPageToTap(null)
            if (pageToTap) openExternalUrl(pageToTap)
            else setToast(null)
          }}
        />
        {dialog && <OpenDialog shell={shell} session={session} {...dialog} />}
        {phrase && (
          <RecoveryPhraseModal
            phrase={phrase}
            isAnother={wallet.sources.filter(({ role }) => role === 'native').length > 1}
            onDone={() => onWritten(phrase)}
          />
        )}
        {isDrawn && (
          <>
            <NotificationToasts phone={isPhone} />
            <CoverRequestHost />
            <SiteFrame identity={identityLabel(wallet)} />
            <div className={styles.update}>
              <PlacedScreen at="updateCheck" shell={shell} quiet unasked />
            </div>
          </>
        )}
      </div>
    </PlacedScreen>
  )
}

const TABS: ReadonlySet<string> = new Set<ShellTab>([
  'assets',
  'pieces',
  'activity',
  'tokens',
  'send',
  'receive',
  'apps',
  'settings',
])

const identityLabel = ({ sources, settings }: Shell['wallet']): string | null =>
  sources.find(({ id }) => id === settings.identitySourceId)?.label ?? null

/** How far a long task is, in percent; undefined if it does not say. */
function percentOf(progress: { done?: number; total?: number } | null): number | undefined {
  const { done = 0, total = 0 } = progress ?? {}
  return total > 0 ? Math.round((done / total) * 100) : undefined
}
