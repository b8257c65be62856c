import { memo, useMemo } from 'react'
import type { Desk } from '#apps/app.ts'
import { appOfWindow } from '#apps/apps.ts'
import { AppErrorBoundary } from '#ui/frame/app-error-boundary.tsx'
import { addListings } from '../background/app-list.ts'
import { BrowserWindow } from '../browser/browser-window.tsx'
import { changeLayout, homeNow } from '../home/home.ts'
import { addToHome, isOnHome, takeOffHome } from '../home/layout/layout.ts'
import type { DesktopOpener } from '../opening/opener.ts'
import { ask } from '../opening/questions.ts'
import type { BrowserTabs } from './window.ts'

interface WindowBodyProps {
  id: number
  kind: string
  title: string
  url: string | undefined
  browser: BrowserTabs | undefined
  opener: DesktopOpener
  walletName: string
}

const HOME: Desk['home'] = {
  has: (id) => isOnHome(homeNow().layout, id),
  put: (id, there) => changeLayout((layout) => (there ? addToHome : takeOffHome)(layout, id)),
  learn: addListings,
}

/** What a window shows. It is drawn again only when that changes, however often the window moves. */
export const WindowBody = memo(({ id, kind, title, url, browser, opener, walletName }: WindowBodyProps) => {
  const desk = useMemo<Desk>(
    () => ({
      walletName,
      argument: url ?? null,
      close: () => opener.closeWindow(id),
      openApp: opener.launchId,
      openWindow: opener.openWindow,
      openNotes: opener.openNotesService,
      apps: opener.apps,
      home: HOME,
      ask: (question) => ask(id, question),
    }),
    [id, url, opener, walletName],
  )
  if (browser) return <BrowserWindow id={id} browser={browser} opener={opener} />
  return (
    <AppErrorBoundary name={appOfWindow(kind)?.name ?? title}>{appOfWindow(kind)?.screen?.show(desk)}</AppErrorBoundary>
  )
})
