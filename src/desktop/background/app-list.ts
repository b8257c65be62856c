// Lists Quenrix's own apps, those that people listed on the network and, for founders, a few more. `installed.ts` lists
// what the user installed.
import { useEffect, useMemo, useSyncExternalStore } from 'react'
import type { AppEntry } from '#apps/app.ts'
import { newListeners } from '#common/listeners.ts'
import { listOf, record } from '#common/shape.ts'
import { AppListing } from '#people/sites/app-listings.ts'
import { askReader } from '#reader/answer.ts'
import { useFeaturedApps } from '#ui/icons/featured-apps.ts'
import { appsThere, directoryAppEntry, foundersEntries } from '../home/catalogue/entries.ts'
import { useHome } from '../home/home.ts'
import { foldedApps } from '../home/layout/layout.ts'
import { isWindow } from '../opening/opener.ts'

const Listings = record({ apps: listOf(AppListing) })

let listed: ReadonlyMap<string, AppEntry> = new Map()
const listeners = newListeners()

/** Adds apps that were read from the network. An app that is already known stays as it is. */
export function addListings(listings: readonly AppListing[]): void {
  const fresh = listings.map(directoryAppEntry).filter(({ id }) => !listed.has(id))
  if (fresh.length === 0) return
  listed = new Map([...listed, ...fresh.map((entry) => [entry.id, entry] as const)])
  listeners.tell()
}

const ignore = () => {}

const LISTED = 'app:'
/** The ids of listed apps that the network was already asked about. */
const asked = new Set<string>()

/** Reads the listed apps among these ids, if they are not known yet. Each is only asked for once. */
function readMissing(ids: readonly string[]): void {
  for (const id of ids) {
    if (!id.startsWith(LISTED) || listed.has(id) || asked.has(id)) continue
    asked.add(id)
    askReader(`/api/app/${id.slice(LISTED.length)}`, AppListing).then((listing) => addListings([listing]), ignore)
  }
}

/**
 * Returns the apps for the home screen, the launcher and the search. Draws the component again when more have been
 * read.
 */
export function useAppList(isFeaturer: boolean): readonly AppEntry[] {
  const others = useSyncExternalStore(listeners.subscribe, () => listed)
  const { layout } = useHome()
  const { apps: featured } = useFeaturedApps()
  useEffect(() => {
    askReader('/api/apps', Listings).then(({ apps }) => addListings(apps), ignore)
  }, [])
  useEffect(
    () => readMissing([...layout.shown, ...foldedApps(layout), ...featured.map(({ id }) => id)]),
    [layout, featured],
  )
  return useMemo(() => {
    const founders = isFeaturer ? foundersEntries().filter(({ url, window = '' }) => url || isWindow(window)) : []
    return [...appsThere(), ...others.values(), ...founders]
  }, [others, isFeaturer])
}
