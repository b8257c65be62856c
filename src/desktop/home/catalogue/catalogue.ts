// Turns ids into the icons that the home shows. An id that is not known keeps its place in the layout, but is not
// shown.
import type { AppEntry } from '#apps/app.ts'
import { foldedApps, GAMES_FOLDER_ID, type HomeFolder, type HomeLayout, isFolderId } from '../layout/layout.ts'
import { LAUNCHER_ENTRY } from './entries.ts'

export interface Catalogue {
  /** All apps. Our own come first, in the order of `apps.ts`. */
  readonly apps: readonly AppEntry[]
  /** Small apps and sites that the user installed. */
  readonly installed: readonly AppEntry[]
  entryOf(id: string): AppEntry | undefined
}

export function catalogueOf(apps: readonly AppEntry[], installed: readonly AppEntry[]): Catalogue {
  const known = new Map([...installed, ...apps].map((entry) => [entry.id, entry]))
  return { apps, installed, entryOf: (id) => known.get(id) }
}

/** The entries of the apps with these ids. Folders and unknown ids are left out. */
export const inside = ({ entryOf }: Catalogue, ids: readonly string[] = []): AppEntry[] =>
  ids.flatMap((id) => (isFolderId(id) ? [] : (entryOf(id) ?? [])))

const NAMED_IN_NOTE = 6

/** A folder as an icon; undefined if it has apps, but none of them is known yet. */
export function folderEntry(folder: HomeFolder, catalogue: Catalogue): AppEntry | undefined {
  const items = inside(catalogue, folder.apps)
  if (folder.apps.length > 0 && items.length === 0) return undefined
  if (folder.id === GAMES_FOLDER_ID) {
    const games = catalogue.entryOf(GAMES_FOLDER_ID)
    return games && { ...games, name: folder.name, folder: folder.apps }
  }
  const named = items.slice(0, NAMED_IN_NOTE).map(({ name }) => name)
  const more = items.length > named.length ? ` and ${items.length - named.length} more` : ''
  return {
    id: folder.id,
    name: folder.name,
    glyph: '▣',
    note: `${folder.name}: ${named.length > 0 ? named.join(', ') + more : 'a folder'}`,
    group: 'app',
    folder: folder.apps,
  }
}

/**
 * Returns the icons of the home screen in their order: what the user put there, the launcher, then the installed small
 * apps and sites that are in no folder.
 */
export function homeIcons(layout: HomeLayout, catalogue: Catalogue): AppEntry[] {
  const folded = foldedApps(layout)
  const own = layout.shown.flatMap((id) => {
    if (folded.has(id)) return []
    const folder = isFolderId(id) && layout.folders.find((one) => one.id === id)
    return (folder ? folderEntry(folder, catalogue) : catalogue.entryOf(id)) ?? []
  })
  return [
    ...own,
    LAUNCHER_ENTRY,
    ...catalogue.installed.filter(({ id }) => !folded.has(id) && !layout.shown.includes(id)),
  ]
}
