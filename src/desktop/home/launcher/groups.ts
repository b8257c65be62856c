// What the launcher shows for a search, by what it is for.
import type { AppEntry } from '#apps/app.ts'
import { appOfId, isThere } from '#apps/apps.ts'
import { appsByDistrict, type DistrictOf } from '#ui/icons/districts.ts'
import type { Catalogue } from '../catalogue/catalogue.ts'
import type { HomeLayout } from '../layout/layout.ts'

const isListed = ({ id }: AppEntry) => id.startsWith('app:')

/** The way to the apps that people listed. */
const finder = (): AppEntry[] => {
  const app = appOfId('allapps')
  return app && isThere(app) ? [app] : []
}

/** `query`: trimmed and in lower case; "" for all. */
export function launcherGroups(
  { apps, installed }: Catalogue,
  { shown }: HomeLayout,
  query: string,
): DistrictOf<AppEntry>[] {
  const network = {
    id: 'network',
    name: 'From the network',
    about: 'apps people bring to Quenrix, and what you installed',
    items: [...apps.filter((app) => isListed(app) && shown.includes(app.id)), ...installed, ...finder()],
  }
  const fits = ({ name, note }: AppEntry) => name.toLowerCase().includes(query) || note.toLowerCase().includes(query)
  return [...appsByDistrict(apps.filter((app) => !isListed(app))), network]
    .map((group) => ({ ...group, items: group.items.filter(fits) }))
    .filter(({ items }) => items.length > 0)
}

const TERMINAL_WORDS = ['terminal', 'shell', 'prompt', 'console', 'command']

/** Whether the search asks for the terminal, which has no icon. */
export const asksForTerminal = (query: string): boolean =>
  query.length > 1 && TERMINAL_WORDS.some((word) => word.startsWith(query))
