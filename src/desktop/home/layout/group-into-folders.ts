// Makes the first folders of a home: one for the games, and one for each district (a kind of apps, such as "Money")
// with a few apps.
import { DISTRICT_APPS } from '#ui/icons/districts.ts'
import {
  districtFolderId,
  GAMES,
  GAMES_FOLDER_ID,
  type HomeFolder,
  type HomeLayout,
  isFolderId,
  unique,
} from './layout.ts'

/** How many apps of a district the home must have before they get a folder. */
const DISTRICT_FOLDER_MIN = 3
const NEVER_IN_FOLDERS: readonly string[] = ['wallet', 'directory', 'launcher', GAMES_FOLDER_ID]

interface Grouped {
  home: HomeLayout
  /** The app whose place each new folder took, by the folder's id. */
  at: Readonly<Record<string, string>>
}

/** Sorts the home by `order` and gathers it into folders. */
export function groupIntoFolders(layout: HomeLayout, order: (id: string) => number = () => 0): Grouped {
  const at: Record<string, string> = {}
  let shown = unique(layout.shown).sort((a, b) => order(a) - order(b))
  let folders = [...layout.folders]

  const games = shown.filter((id) => GAMES.includes(id))
  const [firstGame] = games
  if (firstGame !== undefined || shown.includes(GAMES_FOLDER_ID)) {
    const old: HomeFolder = folders.find(({ id }) => id === GAMES_FOLDER_ID) ?? {
      id: GAMES_FOLDER_ID,
      name: 'Games',
      apps: GAMES,
    }
    const gathered = { ...old, apps: unique([...old.apps, ...games]) }
    folders = folders.includes(old)
      ? folders.map((folder) => (folder === old ? gathered : folder))
      : [...folders, gathered]
    if (firstGame !== undefined && !shown.includes(GAMES_FOLDER_ID)) {
      shown = shown.toSpliced(shown.indexOf(firstGame), 0, GAMES_FOLDER_ID)
      at[GAMES_FOLDER_ID] = firstGame
    }
    shown = shown.filter((id) => !GAMES.includes(id))
  }

  for (const { id: auto, name, apps: members } of DISTRICT_APPS) {
    const folderId = districtFolderId(auto)
    if (shown.includes(folderId)) continue
    const apps = shown.filter((id) => members.includes(id) && !NEVER_IN_FOLDERS.includes(id) && !isFolderId(id))
    const [first] = apps
    if (first === undefined || apps.length < DISTRICT_FOLDER_MIN) continue
    shown = shown.flatMap((id) => (id === first ? folderId : apps.includes(id) ? [] : id))
    folders = [...folders.filter(({ id }) => id !== folderId), { id: folderId, name, apps, auto }]
    at[folderId] = first
  }
  return { home: { shown, folders }, at }
}
