// The state of the home screen while the wallet is open: its layout, and what is open or being arranged. All parts of
// the page share this one state.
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
  /**
   * Set while the phone's home is being arranged. `choosing` is true while the user chooses a folder for the picked
   * app.
   */
  readonly arranging: { readonly picked: string | null; readonly choosing: boolean } | null
  /**
   * The number of the middle window while the open windows are shown side by side; otherwise null. The windows are
   * numbered from 0, in the order of their ids.
   */
  readonly recents: number | null
  /** Whether a founder is picking the featured apps. */
  readonly featuring: boolean
}

const CLOSED = { launcher: false, search: '', folder: null, arranging: null, recents: null, featuring: false } as const

let state: HomeState | null = null
const listeners = newListeners()

/** Returns the state. The first call loads the layout, and brings it up to date. */
export function homeNow(): HomeState {
  state ??= { ...CLOSED, layout: loadHomeLayout() }
  return state
}

export const useHome = (): HomeState => useSyncExternalStore(listeners.subscribe, homeNow)

/**
 * For components that only need the layout. They are not drawn again when other parts of the state change, such as the
 * text of a search.
 */
export const useLayout = (): HomeLayout => useSyncExternalStore(listeners.subscribe, () => homeNow().layout)

function change(next: Partial<HomeState>): void {
  state = { ...homeNow(), ...next }
  listeners.tell()
}

/** Call this when the wallet is locked. At the next unlock, the home is read again, with nothing open. */
export function forgetHome(): void {
  state = null
}

/** Changes the layout, and stores it if it is a different one. */
export function changeLayout(to: (layout: HomeLayout) => HomeLayout): void {
  const { layout } = homeNow()
  const next = to(layout)
  if (next === layout) return
  const isKept = saveHomeLayout(next)
  change({ layout: next })
  if (!isKept) announce('quenrix:not-kept')
}

/** Opens the launcher with `search` in its search field. By default, this is what has been typed so far. */
export const openLauncher = (search = homeNow().search): void => change({ launcher: true, search })
/** Closing the launcher always clears the search, too. */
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
