import { useEffect } from 'react'
import type { AppEntry } from '#apps/app.ts'
import { APPS } from '#apps/apps.ts'
import { useRequest as answerRequests } from '#common/request.ts'
import type { LookSettings } from '#common/types/look.ts'
import { ZORTA_APP_ID } from '#ui/icons/districts.ts'
import { applyLook } from '#ui/look/apply-look.ts'
import { DEFAULT_LOOK } from '#ui/look/look.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { changeWindows, newId, useWindows } from '../windows/open-windows.ts'
import type { Opener } from '../windows/window.ts'
import { closed, opened, raised } from '../windows/window-list.ts'
import { DesktopHome } from './desktop-home.tsx'
import { arrange, openFolder, openLauncher, showRecents } from './home.ts'

fakeFacade({ wallet: { identityAddress: { pub: '', address: '1Mira' } } })
answerRequests(async (url) =>
  Response.json(
    url.includes('/names/owned/')
      ? { names: [{ name: 'marlow.vyk' }] }
      : url.endsWith('/price')
        ? { usd: 49.02, at: Date.now() / 1000, source: 'the stage' }
        : {},
  ),
)

const query = new URLSearchParams(location.search)
const swap: AppEntry = {
  id: ZORTA_APP_ID,
  name: 'Zorta',
  glyph: '⇄',
  note: 'swap to BSV',
  group: 'site',
  window: 'frame',
}
/** All apps. On this stage, each of them can be opened. */
const ALL: AppEntry[] = [...APPS, swap]
const LOOK: LookSettings = { ...DEFAULT_LOOK, wall: { kind: 'live', id: 'aurora' }, clock: '24' }

const opener: Opener = {
  launchEntry: ({ id, name, folder }) => {
    if (id === 'launcher') openLauncher('')
    else if (folder) openFolder(id)
    else opener.openWindow(id, name)
  },
  launchId: (id) => {
    const entry = ALL.find((one) => one.id === id)
    if (entry) opener.launchEntry(entry)
    return entry !== undefined
  },
  openWindow: (kind, title) =>
    changeWindows((all) => opened(all, { kind, title }, newId(), { width: 1280, height: 760, phone: false })),
  openBrowserTab: () => {},
  closeWindow: (id) => changeWindows((all) => closed(all, id)),
  raiseWindow: (id) => changeWindows((all) => raised(all, id)),
}

const WIDE: LookSettings = { ...LOOK, wall: DEFAULT_LOOK.wall }

/**
 * A home that works, with windows that only show their names. ?at= opens one part: launcher, search, folder, edit,
 * arranging or recents.
 */
function useStage(look: LookSettings) {
  useEffect(() => {
    applyLook(look)
    const at = query.get('at')
    if (at === 'launcher') openLauncher('')
    if (at === 'search') openLauncher('mar')
    if (at === 'folder' || at === 'edit') openFolder('folder:talk', at === 'edit')
    if (at === 'arranging') arrange('folder:talk')
    if (at === 'recents') showRecents(0)
  }, [look])
  return {
    look,
    opener,
    apps: ALL,
    money: 123_456_789,
    isFeaturer: query.has('founder'),
    onWallet: () => {},
    shown: true,
  }
}

const Windows = () =>
  useWindows()
    .filter(({ min }) => !min)
    .map(({ id, title, x, y, w, h, z }) => (
      <section
        key={id}
        aria-label={title}
        style={{ position: 'absolute', left: x, top: y, width: w, height: h, zIndex: z, background: 'var(--panel)' }}
      >
        {title}
      </section>
    ))

const style = { position: 'fixed', inset: 0, zIndex: 0 } as const

export function HomeOnPhone() {
  return (
    <main style={{ ...style, bottom: 59 }}>
      <h1 style={{ position: 'absolute', top: 16, left: 16, zIndex: 1 }}>Mira</h1>
      <DesktopHome {...useStage(LOOK)} phone>
        <Windows />
      </DesktopHome>
    </main>
  )
}

export function HomeOnDesk() {
  return (
    <main style={style}>
      <DesktopHome {...useStage(WIDE)} phone={false}>
        <Windows />
      </DesktopHome>
    </main>
  )
}
