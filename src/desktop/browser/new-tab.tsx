/*
 * Feeds one tab's start page with lists read from the network, and sends what the user picks to
 * the opener, mostly for that same tab. Until a list has arrived it counts as empty, so the page
 * can be used at once.
 */
import { useEffect } from 'react'
import { listen } from '#common/events.ts'
import { readFeaturedSites } from '#people/sites/featured-sites.ts'
import { readNetworkNames } from '#people/sites/network-names.ts'
import { useRead } from '#ui/use-read.ts'
import { useSteady } from '#ui/use-steady.ts'
import type { DesktopOpener } from '../opening/opener.ts'
import { StartPage } from './start/start-page.tsx'

/** A tab without an address: the start page, with the sites and names that the network lists. */
export function NewTab({ tabId, opener }: { tabId: number; opener: DesktopOpener }) {
  const featured = useRead('featured sites', readFeaturedSites)
  const names = useRead('names', readNetworkNames)
  const { again } = useSteady({ again: featured.again })
  // Reads the featured sites again when the event fires. The result of `listen` is returned so
  // that React runs it as the clean-up.
  useEffect(() => listen('quenrix:featured', () => again()), [again])
  return (
    <StartPage
      featured={featured.data ?? []}
      names={names.data ?? []}
      onOpen={(url, title) => void opener.openInTab(tabId, url, title)}
      onApp={opener.launchId}
      onPage={(id, title) => opener.openWindow('apppage', title, id, { max: true })}
      onGo={(text) => opener.openInTab(tabId, text)}
    />
  )
}
