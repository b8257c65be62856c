import { useEffect, useMemo, useRef, useState } from 'react'
import type { AppEntry } from '#apps/app.ts'
import { useLook } from '#ui/look/look.ts'
import { forgetNoticeWords, setFrontApp } from '#ui/notices/notices.ts'
import { Spinner } from '#ui/spinner.tsx'
import { useAppList } from './background/app-list.ts'
import { startAppsWork } from './background/apps-work.ts'
import { watchIncomingMoney } from './background/incoming-money.ts'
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
import { useBackKey } from './use-back-key.ts'
import { useSteady } from './use-steady.ts'
import { useWindowFocus } from './use-window-focus.ts'
import { changeWindows, useWindows } from './windows/open-windows.ts'
import { useIsPhone } from './windows/room.ts'
import { WindowFrame } from './windows/window-frame.tsx'
import { topWindow } from './windows/window-list.ts'

interface DesktopProps {
  /** False while another tab is in front: nothing is drawn then, and everything goes on. */
  shown: boolean
  /** Satoshis in all wallets; null while nobody knows. */
  money: number | null
  /** What the desktop calls the user's wallet. */
  walletName?: string
  onWallet: () => void
  /** Shows a web page over the app, and tells the user when that fails. */
  onOpen: (address: string) => void
  /** Brings the desktop into sight. */
  onShow: () => void
}

/** The city of apps around the wallet: a home, and the windows that are open. It stands from unlock to lock. */
export function Desktop({ shown, money, walletName = '', onWallet, onOpen, onShow }: DesktopProps) {
  const look = useLook()
  const phone = useIsPhone()
  const apps = useAppList()
  const windows = useWindows()
  const home = useHome()
  const top = topWindow(windows)

  const calls = useSteady({
    onWallet,
    onOpen,
    onShow,
    entryOf: (id: string): AppEntry | undefined => apps.find((entry) => entry.id === id),
  })
  const [opener] = useState(() => createOpener(calls))

  useEffect(() => listenToOpenings(opener, calls.onWallet), [opener, calls])
  useEffect(watchIncomingMoney, [])
  useEffect(startAppsWork, [])
  useEffect(() => forgetDesktop, [])
  useEffect(() => (phone ? undefined : listenForPartnerWord()), [phone])
  useEffect(() => answerForClosed((id) => windows.some((one) => one.id === id)), [windows])
  // What the user looks at needs no notice.
  useEffect(() => setFrontApp(shown && top?.kind === 'mail' ? 'mail' : null), [shown, top?.kind])
  const desktop = useRef<HTMLDivElement>(null)
  useWindowFocus(top?.id, shown, desktop)

  const isCovered = home.recents !== null || top !== undefined
  const isSomethingOpen = isCovered || home.launcher || home.folder !== null || home.arranging !== null
  useBackKey(shown && isSomethingOpen, () => closeTop(opener))

  const inOrder = useMemo(() => [...windows].sort((a, b) => a.id - b.id), [windows])
  const middle = phone && home.recents !== null ? Math.min(home.recents, inOrder.length - 1) : null
  return (
    <div
      ref={desktop}
      tabIndex={-1}
      hidden={!shown}
      data-covers={(phone && isCovered) || undefined}
      className={styles.desktop}
    >
      <DesktopHome {...{ look, phone, opener, apps, money, shown }} onWallet={calls.onWallet}>
        {inOrder.map((window, at) => (
          <WindowFrame
            key={window.id}
            {...{ window, opener, walletName, phone }}
            isTop={window.id === top?.id}
            step={middle === null ? null : at - middle}
          />
        ))}
        <Waiting />
      </DesktopHome>
      {shown && <QuestionBox />}
      <RetroDisplay wins={windows} phone={phone} shown={shown} />
    </div>
  )
}

/** What was pressed and needs a moment to be found. */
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

/** The wallet locks: the next unlock begins with the home. */
function forgetDesktop(): void {
  endWait()
  answerForClosed(() => false)
  changeWindows(() => [])
  forgetHome()
  setFrontApp(null)
  forgetNoticeWords()
}
