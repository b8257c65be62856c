import { useEffect, useMemo, useReducer, useRef, useState } from 'react'
import type { AppEntry } from '#apps/app.ts'
import { appOfId } from '#apps/apps.ts'
import { keepDrafts } from '#ui/controls/draft.ts'
import { AppErrorBoundary } from '#ui/frame/app-error-boundary.tsx'
import { lazyScreen } from '#ui/frame/lazy-screen.ts'
import { useLook } from '#ui/look/look.ts'
import { forgetNoticeWords, setFrontApp } from '#ui/notices/notices.ts'
import { InSight } from '#ui/page/in-sight.ts'
import { useBackKey } from '#ui/page/use-back-key.ts'
import { NowPlaying } from '#ui/player/now-playing.tsx'
import { Spinner } from '#ui/spinner.tsx'
import { useSteady } from '#ui/use-steady.ts'
import { useAppList } from './background/app-list.ts'
import { startAppsWork } from './background/apps-work.ts'
import { useIsFeaturer } from './background/featurer.ts'
import { watchIncomingMoney } from './background/incoming-money.ts'
import { useInstalled } from './background/installed.ts'
import { changeChat, forgetChat, useChat } from './chat/chat.ts'
import { useIsChatInFront } from './chat/in-front.ts'
import { startListening } from './chat/listening/start.ts'
import { ChatTicker } from './chat/ticker.tsx'
import { closeTop } from './close-top.ts'
import styles from './desktop.module.css'
import { DesktopHome } from './home/desktop-home.tsx'
import { forgetHome, useHome } from './home/home.ts'
import { listenToOpenings } from './opening/listen-to-openings.ts'
import { createOpener } from './opening/opener.ts'
import { QuestionBox } from './opening/question-box.tsx'
import { answerForClosed } from './opening/questions.ts'
import { endWait, useWait } from './opening/waiting.ts'
import { listenForPartnerWord } from './retro/partner-word.ts'
import { RetroDisplay } from './retro/retro-display.tsx'
import { Screensaver } from './screensaver.tsx'
import { useWindowFocus } from './use-window-focus.ts'
import { hasLand } from './wallpapers/land/land.tsx'
import { keepModalsInSight } from './windows/modals-in-sight.ts'
import { changeWindows, useWindows } from './windows/open-windows.ts'
import { roomNow, useIsPhone } from './windows/room.ts'
import { WindowFrame } from './windows/window-frame.tsx'
import { fitted, topWindow } from './windows/window-list.ts'

const ChatBox = lazyScreen(() => import('./chat/box/box.tsx'))

interface DesktopProps {
  /**
   * Whether the desktop is shown, and not a screen of the wallet. While it is hidden, nothing is drawn, but its apps go
   * on working.
   */
  shown: boolean
  /** Whether the screen with the user's address is shown. That screen itself tells the user when money arrives. */
  receiving: boolean
  /** The satoshis in all wallets together; null while this is not known. */
  money: number | null
  /** Satoshis in all wallets when the wallet was opened. */
  moneyBefore: number
  /** The name that apps show for the user's wallet. It may be "". */
  walletName?: string
  onWallet: () => void
  /** Shows a web page over the app. If that fails, offers to open the page in a new tab. */
  onOpen: (address: string) => void
  /** Brings the desktop into sight. */
  onShow: () => void
}

/** The apps around the wallet: a home, and the windows that are open. It exists from unlock to lock. */
export function Desktop({
  shown,
  receiving,
  money,
  moneyBefore,
  walletName = '',
  onWallet,
  onOpen,
  onShow,
}: DesktopProps) {
  const look = useLook()
  const phone = useIsPhone()
  const isFeaturer = useIsFeaturer()
  const apps = useAppList(isFeaturer)
  const installed = useInstalled()
  const windows = useWindows()
  const home = useHome()
  const [unread, setUnread] = useState<Readonly<Record<string, number>>>({})
  const top = topWindow(windows)

  const calls = useSteady({
    onWallet,
    onOpen,
    onShow,
    isReceiving: () => receiving,
    apps: (): readonly AppEntry[] => [...apps, ...installed],
    entryOf: (id: string): AppEntry | undefined =>
      [...apps, ...installed].find((entry) => entry.id === id) ?? (appOfId(id)?.screen && appOfId(id)),
  })
  const [opener] = useState(() => createOpener(calls))

  useEffect(() => listenToOpenings(opener, calls.onWallet), [opener, calls])
  useEffect(() => watchIncomingMoney(moneyBefore, calls.isReceiving), [moneyBefore, calls])
  useEffect(() => startAppsWork((id, count) => setUnread((all) => ({ ...all, [id]: count }))), [])
  useEffect(startListening, [])
  useEffect(keepDrafts, [])
  useEffect(() => forgetDesktop, [])
  useEffect(() => (phone ? undefined : listenForPartnerWord()), [phone])
  useEffect(() => answerForClosed((id) => windows.some((one) => one.id === id)), [windows])
  useEffect(() => {
    const fit = () => changeWindows((all) => fitted(all, roomNow()))
    window.addEventListener('resize', fit)
    return () => window.removeEventListener('resize', fit)
  }, [])
  // While the user looks at the whole chat or at the mail, new notices from there count as read.
  const siteInFront = useIsChatInFront(top) && shown
  const front = siteInFront ? 'varnok' : shown && top?.kind === 'mail' ? 'mail' : null
  useEffect(() => setFrontApp(front), [front])
  useEffect(() => changeChat({ siteInFront }), [siteInFront])
  const desktop = useRef<HTMLElement>(null)
  useWindowFocus(top?.id, shown, desktop)
  const [asides, countAside] = useReducer((count: number) => count + 1, 0)
  useEffect(() => (desktop.current ? keepModalsInSight(desktop.current, countAside) : undefined), [])

  const isChatOpen = useChat((chat) => chat.open)

  const isCovered = home.recents !== null || top !== undefined || isChatOpen
  const isSomethingOpen =
    isCovered || (phone && home.search !== '') || home.launcher || home.folder !== null || home.arranging !== null

  const inOrder = useMemo(() => [...windows].sort((a, b) => a.id - b.id), [windows])
  const middle = phone && home.recents !== null ? Math.min(home.recents, inOrder.length - 1) : null
  return (
    <main
      ref={desktop}
      aria-label="Apps"
      tabIndex={-1}
      hidden={!shown}
      data-covers={(phone && isCovered) || undefined}
      data-vyk={(phone && !isSomethingOpen && hasLand(look.wall)) || undefined}
      className={styles.desktop}
    >
      <DesktopHome
        look={look}
        phone={phone}
        opener={opener}
        apps={apps}
        installed={installed}
        money={money}
        shown={shown}
        unread={unread}
        isFeaturer={isFeaturer}
        trays={
          <>
            <ChatTicker />
            {!phone && <NowPlaying variant="bar" />}
          </>
        }
        onWallet={calls.onWallet}
      >
        <InSight value={shown}>
          {inOrder.map((window, at) => (
            <WindowFrame
              key={window.id}
              window={window}
              opener={opener}
              walletName={walletName}
              phone={phone}
              isTop={window.id === top?.id}
              step={middle === null ? null : at - middle}
            />
          ))}
        </InSight>
        <Waiting />
        {isChatOpen && shown && (
          <AppErrorBoundary name="Varnok">
            <ChatBox phone={phone} onFull={(room) => void opener.openChatSite(room)} />
          </AppErrorBoundary>
        )}
      </DesktopHome>
      {shown && <QuestionBox />}
      {/* The React key makes a new `BackKey` whenever a dialog was hidden together with its window. Otherwise, the phone's back key
          would close that hidden dialog, and what the user typed in it would be lost. */}
      {shown && isSomethingOpen && <BackKey key={asides} onBack={() => closeTop(opener)} />}
      <RetroDisplay wins={windows} phone={phone} shown={shown} />
      <Screensaver />
    </main>
  )
}

function BackKey({ onBack }: { onBack: () => void }) {
  useBackKey(true, onBack)
  return null
}

/** Says what is about to open, while its address is still being looked up. */
function Waiting() {
  const name = useWait()
  return (
    name && (
      <div className={styles.wait}>
        <Spinner label={`Opening ${name}…`} />
      </div>
    )
  )
}

/** Clears the desktop when the wallet is locked, so that the next unlock begins with the home. */
function forgetDesktop(): void {
  endWait()
  answerForClosed(() => false)
  changeWindows(() => [])
  forgetHome()
  forgetChat()
  setFrontApp(null)
  forgetNoticeWords()
}
