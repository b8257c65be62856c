// The layout of the home screen: which apps and folders it shows, and in which order. Functions that change the layout
// return a new one, or the same object if nothing changes, so that only real changes are stored.
import { appOfId } from '#apps/apps.ts'
import { randomBytes } from '#common/random.ts'
import { DISTRICT_APPS } from '#ui/icons/districts.ts'

export interface HomeLayout {
  /** Ids of apps and folders, in the order of the home. */
  readonly shown: readonly string[]
  /**
   * All folders. The Games folder keeps its apps while it is off the home screen. When it comes back, it leaves out
   * apps that are on the home screen already.
   */
  readonly folders: readonly HomeFolder[]
}

export interface HomeFolder {
  /** "games"; or "folder:", then random characters or the id of a district (a kind of apps, such as "money"). */
  readonly id: string
  readonly name: string
  /** Ids of apps, and of small apps and sites that the user installed. */
  readonly apps: readonly string[]
  /** The id of the district for which the folder was made. */
  readonly auto?: string
}

/** The id of the Games folder, and of the app whose window lists the games. */
export const GAMES_FOLDER_ID = 'games'
export const GAMES: readonly string[] = appOfId(GAMES_FOLDER_ID)?.folder ?? []
export const FOLDER_NAME_MAX = 40
export const NEW_FOLDER = 'New folder'

const FOLDER = 'folder:'
const ID_LETTERS = 'abcdefghijklmnopqrstuvwxyz012345'

export const newFolderId = (): string =>
  FOLDER + Array.from(randomBytes(8), (byte) => ID_LETTERS[byte % ID_LETTERS.length]).join('')

export const districtFolderId = (district: string): string => FOLDER + district

export const isFolderId = (id: string): boolean => id === GAMES_FOLDER_ID || id.startsWith(FOLDER)

/**
 * Whether this is a small app or a site that the user installed. The home shows these by itself, unless they are in a
 * folder.
 */
export const isInstalledItem = (id: string): boolean => id.startsWith('tod:') || id.startsWith('chain:')

/** Whether something with this id may go into a folder. */
export const isFoldable = (id: string): boolean => id !== '' && !isFolderId(id) && id !== 'wallet' && id !== 'launcher'

/** Whether the menu of this app or folder may offer to take it off the home screen. */
export const canTakeOff = (id: string): boolean =>
  !isInstalledItem(id) && id !== 'wallet' && id !== 'launcher' && (!isFolderId(id) || id === GAMES_FOLDER_ID)

export const shownFolders = ({ shown, folders }: HomeLayout): HomeFolder[] =>
  folders.filter(({ id }) => shown.includes(id))

export const folderHolding = (layout: HomeLayout, id: string): HomeFolder | null =>
  shownFolders(layout).find(({ apps }) => apps.includes(id)) ?? null

/** Everything that is in a folder of the home. */
export const foldedApps = (layout: HomeLayout): ReadonlySet<string> =>
  new Set(shownFolders(layout).flatMap(({ apps }) => apps))

export const isOnHome = (layout: HomeLayout, id: string): boolean =>
  layout.shown.includes(id) || folderHolding(layout, id) !== null

/** The built-in group that an app belongs to: the games, or else its district. */
export function suggestedFolderOf(id: string): { id: string; name: string } | null {
  if (GAMES.includes(id)) return { id: GAMES_FOLDER_ID, name: 'Games' }
  const district = DISTRICT_APPS.find(({ apps }) => apps.includes(id))
  return district ? { id: district.id, name: district.name } : null
}

export const cleanFolderName = (text: string, fallback: string): string =>
  text.replace(/\s+/g, ' ').trim().slice(0, FOLDER_NAME_MAX).trim() || fallback

export const unique = (ids: readonly string[]): string[] => [...new Set(ids)]

/** Reads a stored layout, and leaves out whatever in it is not valid. */
export function normalizeHomeLayout(shown: unknown, folders: unknown): HomeLayout {
  const textsIn = (list: unknown) =>
    (Array.isArray(list) ? list : []).filter((id) => typeof id === 'string' && id !== '')
  const known = new Map<string, HomeFolder>()
  for (const entry of Array.isArray(folders) ? folders : []) {
    if (typeof entry !== 'object' || entry === null) continue
    const { id, name, apps, auto }: Record<string, unknown> = entry
    if (typeof id !== 'string' || !isFolderId(id) || known.has(id)) continue
    known.set(id, {
      id,
      name: cleanFolderName(typeof name === 'string' ? name : '', id === GAMES_FOLDER_ID ? 'Games' : NEW_FOLDER),
      apps: unique(textsIn(apps)).filter(isFoldable),
      ...(typeof auto === 'string' && { auto }),
    })
  }
  return { shown: unique(textsIn(shown)), folders: [...known.values()] }
}

/** Removes these apps from the home and from the folders on it. Folders that are not shown keep theirs. */
function withoutApps({ shown, folders }: HomeLayout, ids: readonly string[]): HomeLayout {
  const stays = (id: string) => !ids.includes(id)
  return {
    shown: shown.filter(stays),
    folders: folders.map((folder) =>
      shown.includes(folder.id) && !folder.apps.every(stays) ? { ...folder, apps: folder.apps.filter(stays) } : folder,
    ),
  }
}

/** Removes empty folders, except Games. */
function dropEmptyFolders(layout: HomeLayout): HomeLayout {
  const empty = layout.folders.filter(({ id, apps }) => id !== GAMES_FOLDER_ID && apps.length === 0).map(({ id }) => id)
  if (empty.length === 0) return layout
  return {
    shown: layout.shown.filter((id) => !empty.includes(id)),
    folders: layout.folders.filter(({ id }) => !empty.includes(id)),
  }
}

const appended = (layout: HomeLayout, folderId: string, id: string): HomeLayout => ({
  ...layout,
  folders: layout.folders.map((folder) =>
    folder.id === folderId ? { ...folder, apps: [...folder.apps.filter((app) => app !== id), id] } : folder,
  ),
})

const inserted = (list: readonly string[], at: number, ...ids: string[]): string[] => list.toSpliced(at, 0, ...ids)

/**
 * Puts an app on the home: into the folder for its kind if there is one, otherwise at the end. Does nothing for an
 * installed app, which shows by itself.
 */
export function addToHome(layout: HomeLayout, id: string): HomeLayout {
  if (id === '' || isOnHome(layout, id)) return layout
  if (id === GAMES_FOLDER_ID) return withGamesBack(layout)
  const group = suggestedFolderOf(id)
  const folder = shownFolders(layout).find(({ id: folderId, auto }) =>
    group?.id === GAMES_FOLDER_ID ? folderId === GAMES_FOLDER_ID : group && auto === group.id,
  )
  if (folder) return appended(layout, folder.id, id)
  return isInstalledItem(id) ? layout : { ...layout, shown: [...layout.shown, id] }
}

function withGamesBack(layout: HomeLayout): HomeLayout {
  const old = layout.folders.find(({ id }) => id === GAMES_FOLDER_ID)
  const games = old?.apps.length ? old.apps : GAMES
  const apps = games.filter((id) => !isOnHome(layout, id))
  return {
    shown: [...layout.shown, GAMES_FOLDER_ID],
    folders: [
      ...layout.folders.filter((folder) => folder !== old),
      { ...old, id: GAMES_FOLDER_ID, name: old?.name ?? 'Games', apps },
    ],
  }
}

/**
 * Makes a folder of these apps, in the place of whichever comes first in `shown`. If none of them is there, the new
 * folder comes right after the folder that held the first app, or else last. Returns "" as the `id` if no folder was
 * made.
 */
export function newFolderWith(
  layout: HomeLayout,
  wanted: readonly string[],
  name: string,
  folderId: string,
): { home: HomeLayout; id: string } {
  const ids = unique(wanted).filter(isFoldable)
  const [first] = ids
  const isTaken = layout.folders.some(({ id }) => id === folderId) || layout.shown.includes(folderId)
  if (first === undefined || folderId === '' || isTaken) return { home: layout, id: '' }

  const rest = withoutApps(layout, ids)
  const folder: HomeFolder = { id: folderId, name: cleanFolderName(name, NEW_FOLDER), apps: ids }
  const shown = inserted(rest.shown, placeFor(layout, rest, ids, first), folderId)
  return { home: dropEmptyFolders({ shown, folders: [...rest.folders, folder] }), id: folderId }
}

function placeFor(layout: HomeLayout, rest: HomeLayout, ids: readonly string[], first: string): number {
  const stood = layout.shown.findIndex((id) => ids.includes(id))
  // The place is still right, because nothing before it was removed.
  if (stood >= 0) return stood
  const from = folderHolding(layout, first)
  const stays = from && dropEmptyFolders(rest).shown.includes(from.id)
  return stays ? rest.shown.indexOf(from.id) + 1 : rest.shown.length
}

export function takeOffHome(layout: HomeLayout, id: string): HomeLayout {
  if (isInstalledItem(id) || !isOnHome(layout, id)) return layout
  // An app in the folder may also be listed beside it. Without the folder, it would get an icon of its own.
  const inside = layout.folders.find((folder) => folder.id === id)?.apps ?? []
  const shown = layout.shown.filter((other) => other !== id && !inside.includes(other))
  if (id === GAMES_FOLDER_ID) return { ...layout, shown }
  if (isFolderId(id)) return { shown, folders: layout.folders.filter((folder) => folder.id !== id) }
  return dropEmptyFolders(withoutApps(layout, [id]))
}

export function moveIntoFolder(layout: HomeLayout, id: string, folderId: string): HomeLayout {
  const folder = shownFolders(layout).find((one) => one.id === folderId)
  if (!isFoldable(id) || !folder || folder.apps.includes(id)) return layout
  return dropEmptyFolders(appended(withoutApps(layout, [id]), folderId, id))
}

/**
 * Moves an app out of its folder, to the place right after the folder. Apps and sites that the user installed only
 * leave the folder, because the home shows them by itself.
 */
export function takeOutOfFolder(layout: HomeLayout, id: string): HomeLayout {
  const folder = folderHolding(layout, id)
  if (!folder) return layout
  const { shown, folders } = withoutApps(layout, [id])
  const after = shown.indexOf(folder.id) + 1
  return dropEmptyFolders({ shown: isInstalledItem(id) ? shown : inserted(shown, after, id), folders })
}

/** Replaces the folder with its apps. */
export function breakUpFolder(layout: HomeLayout, folderId: string): HomeLayout {
  const folder = shownFolders(layout).find(({ id }) => id === folderId)
  if (!folder) return layout
  const back = folder.apps.filter((id) => !layout.shown.includes(id) && !isInstalledItem(id))
  return {
    shown: layout.shown.flatMap((id) => (id === folderId ? back : id)),
    folders: layout.folders.filter((one) => one !== folder),
  }
}

export function renameFolder(layout: HomeLayout, folderId: string, text: string): HomeLayout {
  const folder = layout.folders.find(({ id }) => id === folderId)
  const name = folder && cleanFolderName(text, folder.name)
  if (!name || name === folder.name) return layout
  return { ...layout, folders: layout.folders.map((one) => (one === folder ? { ...folder, name } : one)) }
}

/**
 * Moves an item back (-1) or forward (1), past the next neighbour that `allowed` accepts. Returns the same list if
 * there is none.
 */
function moveInList(
  list: readonly string[],
  item: string,
  step: number,
  allowed?: (id: string) => boolean,
): readonly string[] {
  const from = list.indexOf(item)
  if (from < 0 || step === 0) return list
  let to = from + step
  for (let there = list[to]; there !== undefined && allowed && !allowed(there); there = list[to]) to += step
  if (to < 0 || to >= list.length) return list
  return inserted(list.toSpliced(from, 1), to, item)
}

export function moveOnHome(
  layout: HomeLayout,
  id: string,
  step: number,
  allowed?: (id: string) => boolean,
): HomeLayout {
  const shown = moveInList(layout.shown, id, step, allowed)
  return shown === layout.shown ? layout : { ...layout, shown }
}

export function moveInFolder(
  layout: HomeLayout,
  folderId: string,
  id: string,
  step: number,
  allowed?: (id: string) => boolean,
): HomeLayout {
  const folder = layout.folders.find((one) => one.id === folderId)
  const apps = folder && moveInList(folder.apps, id, step, allowed)
  if (!apps || apps === folder.apps) return layout
  return { ...layout, folders: layout.folders.map((one) => (one === folder ? { ...folder, apps } : one)) }
}
