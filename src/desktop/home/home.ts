// What the home knows while the wallet is open: its layout, and what of it is open or being arranged. One for the page, so
// that phone and wide desktop, the opener and the windows all mean the same.
import { useSyncExternalStore } from 'react'
import { announce } from '#common/events.ts'
import { newListeners } from '#common/listeners.ts'
import type { HomeLayout } from './layout/layout.ts'
import { loadHomeLayout, saveHomeLayout } from './layout/stored-layout.ts'

interface HomeState {
  readonly layout: HomeLayout
  readonly launcher: boolean
  readonly search: string
  readonly folder: { readonly id: string; readonly editing: boolean } | null
  /** The phone's home is being arranged; `choosing`: the picked app's folder. */
  readonly arranging: { readonly picked: string | null; readonly choosing: boolean } | null
  /** Which of the windows, in the order of their ids, stands in the middle of the open ones; null while they are not shown. */
  readonly recents: number | null
  /** A founder picks the featured apps. */
  readonly featuring: boolean
}

const CLOSED = { launcher: false, search: '', folder: null, arranging: null, recents: null, featuring: false } as const

let state: HomeState | null = null
const listeners = newListeners()

/** The state now; the layout is loaded, and brought up to date, when somebody first asks. */
export function homeNow(): HomeState {
  state ??= { ...CLOSED, layout: loadHomeLayout() }
  return state
}

export const useHome = (): HomeState => useSyncExternalStore(listeners.subscribe, homeNow)

/** For those who care for nothing else, such as what is being searched. */
export const useLayout = (): HomeLayout => useSyncExternalStore(listeners.subscribe, () => homeNow().layout)

function change(next: Partial<HomeState>): void {
  state = { ...homeNow(), ...next }
  listeners.tell()
}

/** The wallet locks: at the next unlock the home is read anew, with nothing open. */
export function forgetHome(): void {
  state = null
}

/** Changes the layout and keeps it, when the change gives another one. */
export function changeLayout(to: (layout: HomeLayout) => HomeLayout): void {
  const { layout } = homeNow()
  const next = to(layout)
  if (next === layout) return
  const isKept = saveHomeLayout(next)
  change({ layout: next })
  if (!isKept) announce('quenrix:not-kept')
}

/** `search`: what it begins with; by default what was typed so far. */
export const openLauncher = (search = homeNow().search): void => change({ launcher: true, search })
/** However it closes, the search is cleared. */
export const closeLauncher = (): void => change({ launcher: false, search: '' })
export const setSearch = (search: string): void => change({ search })

export const openFolder = (id: string, editing = false): void => change({ folder: { id, editing } })
export const closeFolder = (): void => change({ folder: null })

export const arrange = (picked: string | null = null): void => change({ arranging: { picked, choosing: false } })
export const chooseFolder = (choosing: boolean): void => {
  const { arranging } = homeNow()
  if (arranging) change({ arranging: { ...arranging, choosing } })
}
export const endArranging = (): void => change({ arranging: null })

export const pickFeatured = (featuring: boolean): void => change({ featuring })

export const showRecents = (index: number | null): void => change({ recents: index })
