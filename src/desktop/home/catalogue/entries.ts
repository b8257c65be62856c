// What can be opened: our own apps, those that people listed on the network, and a few that the desktop adds.
import type { AppEntry } from '#apps/app.ts'
import { APPS, isThere } from '#apps/apps.ts'
import { hosts } from '#common/hosts.ts'
import { type AppListing, KIND_GLYPH, KIND_NAME } from '#people/sites/app-listings.ts'

/** The icon that opens the launcher. It is always on the home, after the apps that the user put there. */
export const LAUNCHER_ENTRY: AppEntry = {
  id: 'launcher',
  name: 'All apps',
  glyph: '⊞',
  note: 'every app, by what it is for, the featured ones first: open one, or put it on your desktop',
  group: 'app',
}

/** Opens the list of all apps that people have added to the network. */
export const ALL_APPS_ENTRY: AppEntry = {
  id: 'allapps',
  name: 'Find apps',
  glyph: '⊕',
  note: 'every app on the network: open one, add it to your home, or list your own',
  group: 'app',
  window: 'allapps',
}

/** Only people who may pick the featured apps see these. */
export const foundersEntries = (): AppEntry[] => [
  {
    id: 'houses',
    name: 'The houses',
    glyph: '🏠',
    note: 'the houses that pay for the network: their coins, their turns, what they spend (#0 and #1 change them)',
    group: 'site',
    window: 'frame',
    url: `${hosts.reader}/houses`,
  },
  {
    id: 'founders',
    name: 'Founders',
    glyph: '📊',
    note: 'what the network earns, stream by stream, what #2 is owed, and how every app is used and what fails in it',
    group: 'app',
    window: 'founders',
  },
  {
    id: 'seatkeys',
    name: 'Seat keys',
    glyph: '🔑',
    note: "the key each founders' seat publishes, which pots and pools lock to (#2's opens the founders' lock on new pools)",
    group: 'site',
    window: 'frame',
    url: `${hosts.reader}/#/launch`,
  },
]

/** Our own apps, except those that are unlisted or can't be opened here. */
export const appsThere = (): AppEntry[] => APPS.filter((app) => !app.unlisted && isThere(app))

/**
 * Returns a listed app's picture in the form in which `AppGlyph` takes it. The address may be anything that a stranger
 * wrote, so only https addresses count.
 */
export const listingPicture = ({ picture }: AppListing): string | undefined =>
  picture && /^https:\/\//i.test(picture) ? `img:${picture}` : undefined

export function directoryAppEntry(listing: AppListing): AppEntry {
  const { txid, name, url, kind, about, icon, host = '', verified } = listing
  const what = about || (kind && KIND_NAME[kind]) || 'an app'
  return {
    id: `app:${txid}`,
    name,
    glyph: listingPicture(listing) || icon || (kind && KIND_GLYPH[kind]) || '▣',
    note: `${what} · ${host}${verified ? ' · its site says it is theirs' : ''}`,
    group: kind === 'site' || kind === 'wallet' ? 'site' : 'app',
    window: 'frame',
    url,
  }
}
