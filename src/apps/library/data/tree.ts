// The user's own folders for pieces: what a tree may hold, and how it changes. Plain functions; folders.ts keeps the
// tree.
import { toHex } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { pick, printed } from '#common/json.ts'
import { randomBytes } from '#common/random.ts'

export interface LibraryFolder {
  id: string
  name: string
  /** The folder that contains this one; null at the top. */
  parent: string | null
}

/**
 * The folders as they are stored and sealed. Pieces are listed by their origin, which stays the same when they are
 * sent.
 */
export interface LibraryTree {
  v: 1
  /**
   * When the tree last changed, in milliseconds; 0 if it never did. On a new device, it may be a small number that
   * counts the changes.
   */
  at: number
  folders: readonly LibraryFolder[]
  /** Piece → its folder. */
  put: Readonly<Record<string, string>>
  /** Piece → the user's own name for it. */
  names: Readonly<Record<string, string>>
}

const LIBRARY_MAX_FOLDERS = 400
const LIBRARY_NAME_MAX = 120
const FOLDER_ID = /^[0-9a-z]{6,16}$/
const PIECE_KEY = /^[0-9a-f]{64}_\d{1,6}$/

export const EMPTY_TREE: LibraryTree = { v: 1, at: 0, folders: [], put: {}, names: {} }

type Entries<Value> = ReadonlyMap<string, Value>

function joinedEntries<Value>(before: Entries<Value>, here: Entries<Value>, there: Entries<Value>): Map<string, Value> {
  const isChanged = (key: string) => JSON.stringify(here.get(key)) !== JSON.stringify(before.get(key))
  const all = new Map([...there, ...here])
  for (const key of all.keys()) {
    const value = (isChanged(key) ? here : there).get(key)
    if (value === undefined) all.delete(key)
    else all.set(key, value)
  }
  return all
}

/** Merges what this device and others have changed since `before`. If both changed the same thing, this device wins. */
export function joined(before: LibraryTree, here: LibraryTree, there: LibraryTree): LibraryTree {
  const join = <Value>(read: (tree: LibraryTree) => readonly (readonly [string, Value])[]) =>
    joinedEntries(new Map(read(before)), new Map(read(here)), new Map(read(there)))
  return {
    ...there,
    folders: [...join(({ folders }) => folders.map((folder) => [folder.id, folder])).values()],
    put: Object.fromEntries(join(({ put }) => Object.entries(put))),
    names: Object.fromEntries(join(({ names }) => Object.entries(names))),
  }
}

export const cleanName = (name: string): string => name.trim().slice(0, LIBRARY_NAME_MAX)

const entriesOf = (value: unknown): [string, unknown][] =>
  typeof value === 'object' && value !== null ? Object.entries(value) : []

/** Makes a valid tree of whatever was stored. What is wrong with it is dropped or repaired; this never throws. */
export function normalizeLibraryTree(value: unknown): LibraryTree {
  const folders = withParents(foldersIn(pick(value, 'folders')))
  const ids = new Set(folders.map(({ id }) => id))
  const of = (field: string, keep: (text: string) => boolean, clean = (text: string) => text) =>
    Object.fromEntries(
      entriesOf(pick(value, field))
        .map(([key, said]) => [key, clean(printed(said))] as const)
        .filter(([key, said]) => PIECE_KEY.test(key) && keep(said)),
    )
  const at = pick(value, 'at')
  return {
    v: 1,
    at: typeof at === 'number' && at > 0 ? at : 0,
    folders,
    put: of('put', (id) => ids.has(id)),
    names: of('names', Boolean, cleanName),
  }
}

function foldersIn(value: unknown): LibraryFolder[] {
  const kept = new Map<string, LibraryFolder>()
  for (const entry of Array.isArray(value) ? value.slice(0, LIBRARY_MAX_FOLDERS) : []) {
    const id = printed(pick(entry, 'id'))
    const name = cleanName(printed(pick(entry, 'name')))
    const parent = pick(entry, 'parent')
    if (FOLDER_ID.test(id) && name && !kept.has(id)) kept.set(id, { id, name, parent: parent ? printed(parent) : null })
  }
  return [...kept.values()]
}

/** Puts a folder at the top if its parent is missing, or if folders are inside each other in a circle. */
function withParents(folders: readonly LibraryFolder[]): LibraryFolder[] {
  const parents = new Map(folders.map(({ id, parent }) => [id, parent]))
  for (const [id, parent] of parents) if (parent !== null && !parents.has(parent)) parents.set(id, null)
  for (const { id } of folders) {
    const seen = new Set([id])
    for (let up = parents.get(id) ?? null; up !== null; up = parents.get(up) ?? null) {
      if (seen.has(up)) {
        parents.set(id, null)
        break
      }
      seen.add(up)
    }
  }
  return folders.map((folder) => ({ ...folder, parent: parents.get(folder.id) ?? null }))
}

/** The folders from the top down to this one; empty if it does not exist. */
export function pathIn({ folders }: LibraryTree, id: string | null): LibraryFolder[] {
  const path: LibraryFolder[] = []
  const find = (wanted: string | null) => folders.find((folder) => folder.id === wanted)
  for (let folder = find(id); folder && !path.includes(folder); folder = find(folder.parent)) path.unshift(folder)
  return path
}

/** A name that no folder inside `parent` has yet: "New folder", "New folder 2". */
export function freeNameIn({ folders }: LibraryTree, parent: string | null, base = 'New folder'): string {
  const taken = new Set(folders.flatMap((folder) => (folder.parent === parent ? folder.name.toLowerCase() : [])))
  let name = base
  for (let number = 2; taken.has(name.toLowerCase()); number++) name = `${base} ${number}`
  return name
}

export function withFolder(tree: LibraryTree, name: string, parent: string | null): { tree: LibraryTree; id: string } {
  if (tree.folders.length >= LIBRARY_MAX_FOLDERS)
    throw new Failure(
      'refused',
      `You have ${LIBRARY_MAX_FOLDERS} folders, which is the most there can be. Remove one first.`,
    )
  const id = toHex(randomBytes(5))
  const isThere = tree.folders.some((folder) => folder.id === parent)
  const folder = { id, name: cleanName(name) || 'New folder', parent: isThere ? parent : null }
  return { tree: { ...tree, folders: [...tree.folders, folder] }, id }
}

const changed = (tree: LibraryTree, id: string, news: Partial<LibraryFolder>): LibraryTree => ({
  ...tree,
  folders: tree.folders.map((folder) => (folder.id === id ? { ...folder, ...news } : folder)),
})

export const renamed = (tree: LibraryTree, id: string, name: string): LibraryTree => changed(tree, id, { name })

export const moved = (tree: LibraryTree, id: string, parent: string | null): LibraryTree =>
  changed(tree, id, { parent })

/**
 * Removes a folder. What was in it goes to the folder around it. If there is none, folders go to the top, and pieces
 * are in no folder.
 */
export function withoutFolder(tree: LibraryTree, id: string): LibraryTree {
  const gone = tree.folders.find((folder) => folder.id === id)
  if (!gone) return tree
  const inside = Object.keys(tree.put).filter((key) => tree.put[key] === id)
  const folders = tree.folders
    .filter((folder) => folder !== gone)
    .map((folder) => (folder.parent === id ? { ...folder, parent: gone.parent } : folder))
  return withPieces({ ...tree, folders }, inside, gone.parent)
}

/** Puts pieces into a folder, or out of all folders for null. */
export function withPieces(tree: LibraryTree, keys: readonly string[], id: string | null): LibraryTree {
  const going = new Set(keys)
  const others = Object.entries(tree.put).filter(([key]) => !going.has(key))
  return { ...tree, put: Object.fromEntries([...others, ...(id ? keys.map((key) => [key, id]) : [])]) }
}

export function withPieceName({ names, ...tree }: LibraryTree, key: string, name: string): LibraryTree {
  const { [key]: _, ...others } = names
  return { ...tree, names: name ? { ...others, [key]: name } : others }
}
