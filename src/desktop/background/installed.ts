// Lists the small apps and the sites on chain that the user installed, as icons for the home.
import { useEffect, useMemo, useState } from 'react'
import type { AppEntry } from '#apps/app.ts'
import { listen } from '#common/events.ts'
import { type InstalledSite, listInstalledSites } from '#people/sites/installed-sites.ts'
import { readRetiredTods } from '#people/sites/tod-registry.ts'
import { type InstalledTod, listInstalledTods, uninstallTod } from '#people/sites/tods.ts'

const todEntry = ({ name, title, glyph, about, installedAt }: InstalledTod): AppEntry => ({
  id: `tod:${name}`,
  name: title || name,
  glyph: glyph || '◈',
  note: about || `installed ${new Date(installedAt * 1000).toLocaleDateString()}`,
  group: 'app',
  window: 'tod',
  url: name,
})

const siteEntry = ({ address, name, icon }: InstalledSite): AppEntry => ({
  id: `chain:${address}`,
  name,
  glyph: icon ? `img:${icon}` : '⛓',
  note: `${name}: a site on chain, always its newest version`,
  group: 'app',
  window: 'chainsite',
  url: `chain:${address}`,
})

const plain = (name: string) => name.toLowerCase().replace(/[^a-z0-9]/g, '')

/** Removes small apps that the network has withdrawn. */
async function removeRetired(): Promise<void> {
  // Leave out names without Latin letters or digits: `plain` makes them all empty, so they would match each other.
  const retired = new Set((await readRetiredTods()).map(plain).filter(Boolean))
  for (const { name, title } of listInstalledTods())
    if (retired.has(plain(name)) || retired.has(plain(title))) uninstallTod(name)
}

export function useInstalled(): readonly AppEntry[] {
  const [tods, setTods] = useState(listInstalledTods)
  const [sites, setSites] = useState(listInstalledSites)
  useEffect(() => {
    const stops = [
      listen('quenrix:tods-changed', () => setTods(listInstalledTods())),
      listen('quenrix:sites-installed', () => setSites(listInstalledSites())),
    ]
    // If the network does not answer, nothing is removed.
    removeRetired().catch(() => {})
    return () => {
      for (const stop of stops) stop()
    }
  }, [])
  return useMemo(() => [...tods.map(todEntry), ...sites.map(siteEntry)], [tods, sites])
}
