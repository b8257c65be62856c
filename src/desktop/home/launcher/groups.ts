// Groups the launcher's apps by what they are for, and finds the app that a search means.
import type { AppEntry } from '#apps/app.ts'
import { appOfWindow } from '#apps/apps.ts'
import { appsByDistrict, type DistrictOf } from '#ui/icons/districts.ts'
import type { Catalogue } from '../catalogue/catalogue.ts'
import { ALL_APPS_ENTRY } from '../catalogue/entries.ts'
import { type HomeLayout, isOnHome } from '../layout/layout.ts'

/** Whether somebody listed the app on the network. */
export const isListedApp = ({ id }: AppEntry): boolean => id.startsWith('app:')

/**
 * The entry for the list of apps that people have added to the network. Empty if this version of the wallet has no such
 * screen.
 */
const finder = (): AppEntry[] => (appOfWindow('allapps')?.screen ? [ALL_APPS_ENTRY] : [])

/**
 * Groups the apps that a search finds. `query` must be trimmed and in lower case; "" leaves nothing out. Apps that
 * people listed on the network are only found while they are on the home, or in a folder on it.
 */
export function launcherGroups(
  { apps, installed }: Catalogue,
  layout: HomeLayout,
  query: string,
): DistrictOf<AppEntry>[] {
  const network = {
    id: 'network',
    name: 'From the network',
    about: 'apps people bring to Quenrix, and what you installed',
    items: [...apps.filter((app) => isListedApp(app) && isOnHome(layout, app.id)), ...installed, ...finder()],
  }
  const fits = ({ name, note, words }: AppEntry) =>
    [name, note].some((text) => text.toLowerCase().includes(query)) ||
    (words?.split(', ').some((word) => word.startsWith(query)) ?? false)
  return [...appsByDistrict(apps.filter((app) => !isListedApp(app))), network]
    .map((group) => ({ ...group, items: group.items.filter(fits) }))
    .filter(({ items }) => items.length > 0)
}

/**
 * Returns the app that a search means: the one whose name is the query, or else the first whose name begins with the
 * query, or else the first one found.
 */
export function meantBy(query: string, groups: readonly DistrictOf<AppEntry>[]): AppEntry | undefined {
  const found = groups.flatMap(({ items }) => items)
  const named = (fits: (name: string) => boolean) => found.find(({ name }) => fits(name.toLowerCase()))
  return named((name) => name === query) ?? named((name) => name.startsWith(query)) ?? found[0]
}

const TERMINAL_WORDS = ['terminal', 'shell', 'prompt', 'console', 'command']

/** Whether the search asks for the terminal, which has no icon. */
export const asksForTerminal = (query: string): boolean =>
  query.length > 1 && TERMINAL_WORDS.some((word) => word.startsWith(query))
