// All that the desktop can open: the apps of the table, those that people listed on the network, and the founders' own.
import { useEffect, useMemo, useState, useSyncExternalStore } from 'react'
import type { AppEntry } from '#apps/app.ts'
import { listen } from '#common/events.ts'
import { listOf, record } from '#common/shape.ts'
import { readStored, writeStored } from '#common/storage.ts'
import { askReader } from '#reader/answer.ts'
import { checkFeaturer, useFeaturedApps } from '#ui/icons/featured-apps.ts'
import { AppListing, appsThere, directoryAppEntry, foundersEntries } from '../home/catalogue/entries.ts'
import { changeLayout, useHome } from '../home/home.ts'
import { addToHome } from '../home/layout/layout.ts'
import { isWindow } from '../opening/opener.ts'

const Listings = record({ apps: listOf(AppListing) })

let listed: ReadonlyMap<string, AppEntry> = new Map()
const listeners = new Set<() => void>()

/** Apps that somebody read of the network. One that is known already stays as it is. */
export function addListings(listings: readonly AppListing[]): void {
  const fresh = listings.map(directoryAppEntry).filter(({ id }) => !listed.has(id))
  if (fresh.length === 0) return
  listed = new Map([...listed, ...fresh.map((entry) => [entry.id, entry] as const)])
  for (const listener of [...listeners]) listener()
}

const subscribe = (listener: () => void) => {
  listeners.add(listener)
  return () => listeners.delete(listener)
}

const ignore = () => {}

const LISTED = 'app:'
/** Those that were asked for once. */
const asked = new Set<string>()

/** Reads what the home or the featured strip shows and nobody has told of yet. */
function readMissing(ids: readonly string[]): void {
  for (const id of ids) {
    if (!id.startsWith(LISTED) || listed.has(id) || asked.has(id)) continue
    asked.add(id)
    askReader(`/api/app/${id.slice(LISTED.length)}`, AppListing).then((listing) => addListings([listing]), ignore)
  }
}

/** A founder's home gets these at their first start. */
const FOUNDERS_ICONS = [
  ['founders', 'quenrix.desktop.founders.v1'],
  ['houses', 'quenrix.desktop.houses.v1'],
] as const

function putFoundersIcons(): void {
  for (const [id, key] of FOUNDERS_ICONS) {
    if (readStored(key) === '1') continue
    writeStored(key, '1')
    changeLayout((layout) => addToHome(layout, id))
  }
}

/** Whether the user may pick the featured apps. */
function useIsFeaturer(): boolean {
  const [isFeaturer, setFeaturer] = useState(false)
  useEffect(() => {
    let checks = 0
    const check = async () => {
      const mine = ++checks
      const yes = await checkFeaturer()
      if (mine !== checks) return
      setFeaturer(yes)
      if (yes) putFoundersIcons()
    }
    void check()
    const stop = listen('quenrix:signer', () => void check())
    return () => {
      checks = -1
      stop()
    }
  }, [])
  return isFeaturer
}

/** The list for home, launcher and search, as it grows. */
export function useAppList(): readonly AppEntry[] {
  const isFeaturer = useIsFeaturer()
  const others = useSyncExternalStore(subscribe, () => listed)
  const { shown } = useHome().layout
  const { apps: featured } = useFeaturedApps()
  useEffect(() => {
    askReader('/api/apps', Listings).then(({ apps }) => addListings(apps), ignore)
  }, [])
  useEffect(() => readMissing([...shown, ...featured.map(({ id }) => id)]), [shown, featured])
  return useMemo(() => {
    const founders = isFeaturer ? foundersEntries().filter(({ url, window = '' }) => url || isWindow(window)) : []
    return [...appsThere(), ...others.values(), ...founders]
  }, [others, isFeaturer])
}
