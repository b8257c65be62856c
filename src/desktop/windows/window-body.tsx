/*
 * Fills a window with either the browser or the screen of the app that its kind names. An app's
 * screen gets a desk, an object through which it reaches the opener, the home and the questions,
 * with its own window's id already filled in where needed. Layout changes come in through a hook,
 * so they redraw the body even though it is memoized.
 */
import { memo, useMemo } from 'react'
import type { AppEntry, Desk } from '#apps/app.ts'
import { appOfWindow } from '#apps/apps.ts'
import type { At } from '#common/open-app.ts'
import { AppErrorBoundary } from '#ui/frame/app-error-boundary.tsx'
import { addListings } from '../background/app-list.ts'
import { BrowserWindow } from '../browser/browser-window.tsx'
import { changeLayout, openFolder, useLayout } from '../home/home.ts'
import {
  addToHome,
  GAMES,
  GAMES_FOLDER_ID,
  type HomeLayout,
  isOnHome,
  shownFolders,
  takeOffHome,
} from '../home/layout/layout.ts'
import type { DesktopOpener } from '../opening/opener.ts'
import { ask } from '../opening/questions.ts'
import { roomNow } from './room.ts'
import type { BrowserTabs } from './window.ts'

interface WindowBodyProps {
  id: number
  kind: string
  title: string
  at: At | undefined
  browser: BrowserTabs | undefined
  opener: DesktopOpener
  walletName: string
}

/** What apps can see and change of the home. Each app gets a new object whenever the layout changes. */
function homeDesk(layout: HomeLayout, apps: () => readonly AppEntry[]): Desk['home'] {
  // Without a games folder in the layout, `games` falls back to the built-in list and `editGames`
  // is null.
  const folder = shownFolders(layout).find(({ id }) => id === GAMES_FOLDER_ID)
  return {
    name: roomNow().phone ? 'home' : 'desktop',
    has: (id) => isOnHome(layout, id),
    // Changes start from the latest layout, not from the one this object was made with, so two
    // calls in a row both count.
    put: (id, there) => changeLayout((old) => (there ? addToHome : takeOffHome)(old, id)),
    learn: addListings,
    // Ids without a matching app entry drop out, and the folder's order stays.
    games: () => (folder?.apps ?? GAMES).flatMap((id) => apps().find((entry) => entry.id === id) ?? []),
    editGames: folder ? () => openFolder(GAMES_FOLDER_ID, true) : null,
  }
}

/** What a window shows. This is not drawn again while the window moves. */
export const WindowBody = memo(({ id, kind, title, at, browser, opener, walletName }: WindowBodyProps) => {
  const layout = useLayout()
  // Keeps the same desk until one of the listed values changes, so other redraws don't hand the
  // app a new object.
  const desk = useMemo<Desk>(
    () => ({
      walletName,
      at: at ?? null,
      close: () => opener.closeWindow(id),
      openApp: opener.launchId,
      openWindow: opener.openWindow,
      openNotes: opener.openNotesService,
      apps: opener.apps,
      home: homeDesk(layout, opener.apps),
      ask: (question) => ask(id, question),
    }),
    [id, at, layout, opener, walletName],
  )
  // This must stay below the hooks, which React needs in the same order on each draw.
  if (browser) return <BrowserWindow id={id} browser={browser} opener={opener} />
  return (
    <AppErrorBoundary name={appOfWindow(kind)?.name ?? title}>{appOfWindow(kind)?.screen?.show(desk)}</AppErrorBoundary>
  )
})
