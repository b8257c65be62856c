// Stores the home, and brings homes from older versions up to date. Apps are added only once on each device, so what
// the user has changed since stays changed.
import { APPS } from '#apps/apps.ts'
import { readStored, readStoredJson, writeStored, writeStoredJson } from '#common/storage/storage.ts'
import { DEFAULT_FEATURED_APPS, ZORTA_APP_ID } from '#ui/icons/districts.ts'
import { readPlaces, writePlaces } from '../wide/places.ts'
import { groupIntoFolders } from './group-into-folders.ts'
import {
  foldedApps,
  GAMES,
  GAMES_FOLDER_ID,
  type HomeLayout,
  isOnHome,
  normalizeHomeLayout,
  shownFolders,
  unique,
} from './layout.ts'

const SHOWN_KEY = 'quenrix.desktop.shown'
const FOLDERS_KEY = 'quenrix.desktop.folders'
const flagKey = (name: string) => `quenrix.desktop.${name}.v1`
const isDone = (flag: string) => readStored(flagKey(flag)) === '1'
const setDone = (flag: string) => writeStored(flagKey(flag), '1')

/**
 * The apps of a new home; `firstShownApps` adds a few more. This list also replaces a stored one that can't be read.
 */
const DEFAULT_SHOWN_APPS: readonly string[] = [
  'directory',
  'morvik',
  'varnok',
  'mail',
  'profile',
  'wallet',
  'coins',
  'market',
  'mint',
  'ads',
  'den',
  'void',
  'personalize',
  'crask',
  'player',
  'pictures',
  'games',
  'headwear',
]

/**
 * A change that brings a home from an older version up to date: it adds newer apps, replaces old ids, or gathers the
 * games.
 */
interface Step {
  /**
   * The name under which the device notes that this change was made. A change without a name is made at every start.
   */
  flag?: string
  /** Don't note the change as made before it has really changed something. */
  untilNeeded?: true
  change: (ids: readonly string[]) => readonly string[]
}

const having =
  (...apps: string[]) =>
  (ids: readonly string[]) =>
    apps.every((id) => ids.includes(id)) ? ids : unique([...ids, ...apps])
/** Apps that left the home together with their folder. */
const takenOff = (ids: readonly string[]): string[] =>
  normalizeHomeLayout([], readStoredJson(FOLDERS_KEY)).folders.flatMap(({ id, apps }) => (ids.includes(id) ? [] : apps))
const added = (flag: string, ...apps: string[]): Step => ({
  flag,
  change: (ids) => {
    const away = takenOff(ids)
    return having(...(apps.length > 0 ? apps : [flag]).filter((id) => !away.includes(id)))(ids)
  },
})
const renamed = (old: string, id: string): Step => ({
  change: (ids) => (ids.includes(old) ? unique(ids.map((one) => (one === old ? id : one))) : ids),
})

const STEPS: readonly Step[] = [
  added('market', 'market', 'mint'),
  added('ads'),
  added('vyksites', 'pictures', 'headwear'),
  { ...added('coins'), untilNeeded: true },
  { ...added('sites', 'void'), untilNeeded: true },
  added('personalize'),
  added('crask'),
  added('sumaris'),
  added('netmap'),
  added('conquest'),
  added('player'),
  added('zevizo'),
  added('halls'),
  renamed('fireworks', 'clicker'),
  renamed('chat', 'varnok'),
  added('twetch'),
  added('clicker'),
  added('kit'),
  added('pet-game'),
  added('oasis'),
  { flag: 'games', change: groupGames },
  renamed('zorta', ZORTA_APP_ID),
  {
    change: (ids) =>
      ids.includes('launchpad') || ids.includes('swap')
        ? having('coins')(ids.filter((id) => id !== 'launchpad' && id !== 'swap'))
        : ids,
  },
]

/** The names of changes that a new home does not need, because it already has these apps, or does without them. */
const SETTLED_AT_FIRST = STEPS.flatMap(({ flag }) => flag ?? []).filter(
  (flag) => flag !== 'pet-game' && flag !== 'games',
)

/**
 * Replaces the games in the list with the Games folder. If the folder is new, it takes the place of the first game, or
 * comes last if there is none.
 */
export function groupGames(ids: readonly string[]): string[] {
  const rest = ids.filter((id) => !GAMES.includes(id))
  if (rest.includes(GAMES_FOLDER_ID)) return rest
  const first = ids.findIndex((id) => GAMES.includes(id))
  return rest.toSpliced(first < 0 ? rest.length : Math.min(first, rest.length), 0, GAMES_FOLDER_ID)
}

function firstShownApps(): readonly string[] {
  const ids = unique([...DEFAULT_SHOWN_APPS, 'twetch', 'oasis', ...DEFAULT_FEATURED_APPS])
  // If the browser cannot store anything, use the plain list.
  if (!writeStoredJson(SHOWN_KEY, ids)) return DEFAULT_SHOWN_APPS
  setDone('clean')
  writePlaces(null)
  SETTLED_AT_FIRST.forEach(setDone)
  return ids
}

function loadShownApps(): readonly string[] {
  if (!isDone('clean')) return firstShownApps()
  const stored = readStoredJson(SHOWN_KEY)
  if (!Array.isArray(stored)) return DEFAULT_SHOWN_APPS
  let ids: readonly string[] = stored
  for (const { flag, untilNeeded, change } of STEPS) {
    if (flag && isDone(flag)) continue
    const next = change(ids)
    if (next !== ids) writeStoredJson(SHOWN_KEY, next)
    if (flag && (next !== ids || !untilNeeded)) setDone(flag)
    ids = next
  }
  return ids
}

/** Stores the home, and returns whether this device had room for all of it. */
export const saveHomeLayout = ({ shown, folders }: HomeLayout): boolean =>
  [writeStoredJson(SHOWN_KEY, shown), writeStoredJson(FOLDERS_KEY, folders)].every(Boolean)

/**
 * Adds the town game if the home doesn't have it yet. It comes first in the Games folder or, without such a folder,
 * first on the home.
 */
function withTownGame(layout: HomeLayout): HomeLayout {
  if (isOnHome(layout, 'brevhold')) return layout
  const games = shownFolders(layout).find(({ id }) => id === GAMES_FOLDER_ID)
  if (!games) return { ...layout, shown: ['brevhold', ...layout.shown] }
  const apps = unique(['brevhold', ...games.apps])
  return { ...layout, folders: layout.folders.map((folder) => (folder === games ? { ...games, apps } : folder)) }
}

/** Apps that only founders have. They come after those in `APPS`. */
const FOUNDERS_IDS = ['houses', 'founders', 'seatkeys']
const RANKS = new Map([...APPS.map(({ id }) => id), ...FOUNDERS_IDS].map((id, rank) => [id, rank]))
const LAST = 10_000

/**
 * Gathers the home into its first folders. On the wide desktop, each of them also gets the place of the app that it
 * replaced.
 */
function grouped(layout: HomeLayout): HomeLayout {
  const { home, at } = groupIntoFolders(layout, (id) => RANKS.get(id) ?? LAST)
  const places = new Map(Object.entries(readPlaces()))
  for (const [folder, app] of Object.entries(at)) {
    const place = places.get(app)
    if (place && !places.has(folder)) places.set(folder, place)
  }
  for (const id of foldedApps(home)) places.delete(id)
  writePlaces(Object.fromEntries(places))
  return home
}

/** Loads the home, and brings it up to date. */
export function loadHomeLayout(): HomeLayout {
  let layout = normalizeHomeLayout(loadShownApps(), readStoredJson(FOLDERS_KEY))
  if (!isDone('brevhold')) {
    layout = withTownGame(layout)
    saveHomeLayout(layout)
    setDone('brevhold')
  }
  if (!isDone('folders')) {
    layout = grouped(layout)
    saveHomeLayout(layout)
    setDone('folders')
    setDone('games')
  }
  return layout
}
