// The folders of the user's current identity. One copy is on this device. Another is sealed (encrypted) and stored at
// the reader, for all their devices.
import { useSyncExternalStore } from 'react'
import { toHex, utf8 } from '#common/bytes.ts'
import { later, now } from '#common/clock.ts'
import { Failure, messageOf } from '#common/errors.ts'
import { sha256 } from '#common/hashes.ts'
import { parseJson } from '#common/json.ts'
import { newListeners } from '#common/listeners.ts'
import { readStoredJson, writeStoredJson } from '#common/storage/storage.ts'
import { selfBoxRead, selfBoxWrite } from '#people/chat/self-box.ts'
import {
  cleanName,
  EMPTY_TREE,
  freeNameIn,
  joined,
  type LibraryFolder,
  type LibraryTree,
  moved,
  normalizeLibraryTree,
  pathIn,
  renamed,
  withFolder,
  withoutFolder,
  withPieceName,
  withPieces,
} from './tree.ts'

const LIBRARY_TREE_KEY_PREFIX = 'quenrix.library.order.v1.'
const SEALED_TREE_KEY_PREFIX = 'quenrix.library.sealed.v1.'
const LIBRARY_SAVE_DELAY_MS = 60_000
const LIBRARY_RETRY_MS = 75_000
/** The longest tree to seal, in characters of JSON. A longer one is only kept on this device. */
const LIBRARY_BOX_MAX_CHARS = 42_000
const BOXES_READ = 12
/**
 * Below this number, a tree's `at` is not a time but a count of its changes. A new device uses counts until it has read
 * the sealed copy, so that the copy always seems newer.
 */
const COUNTED_MAX = 1_000_000
const TOO_SOON = /once a minute|429/i

/** The state of the sealed copy. */
export interface LibrarySync {
  state: 'idle' | 'waiting' | 'saving' | 'saved' | 'local'
  note?: string
}

/** The identity address that `tree` belongs to; "" until it is known. */
let address = ''
let tree = EMPTY_TREE
/** The sealed copy that `tree` is based on. Where the two differ, the change was made on this device. */
let before = EMPTY_TREE
/** Whether the sealed copies have been read since the last switch of identities. */
let wasRead = false
let sync: LibrarySync = { state: 'idle' }
let cancelSave = () => {}
const { subscribe, tell } = newListeners()

const setSync = (next: LibrarySync) => {
  sync = next
  tell()
}

export const libraryTree = (): LibraryTree => tree
export const useLibraryTree = (): LibraryTree => useSyncExternalStore(subscribe, libraryTree)
export const librarySync = (): LibrarySync => sync
export const useLibrarySync = (): LibrarySync => useSyncExternalStore(subscribe, librarySync)

function keep(next: LibraryTree): void {
  tree = next
  if (address) writeStoredJson(LIBRARY_TREE_KEY_PREFIX + address, tree)
  tell()
}

function keepBefore(sealed: LibraryTree): void {
  before = sealed
  writeStoredJson(SEALED_TREE_KEY_PREFIX + address, sealed)
}

const isCounted = () => tree.at < COUNTED_MAX

function change(next: LibraryTree): void {
  // The new tree must count as newer than the current one, even if that came from a device whose clock is ahead.
  const time = isCounted() && !wasRead ? 0 : now()
  keep(normalizeLibraryTree({ ...next, at: Math.max(time, tree.at + 1, next.at + 1) }))
  scheduleSave(LIBRARY_SAVE_DELAY_MS)
}

function scheduleSave(delay: number, note?: string): void {
  cancelSave()
  cancelSave = later(delay, () => void save())
  setSync({ state: 'waiting', ...(note && { note }) })
}

const identity = async (): Promise<string> => {
  const known = await window.quenrix.wallet.identityAddress().catch(() => null)
  return known?.address ?? ''
}

/** The user has switched to another identity, whose keys must neither seal nor open this tree. */
class OtherIdentity extends Failure {
  constructor() {
    super('refused', 'You switched to another wallet.')
  }
}

/** Runs a task that needs the keys of `owner`. Throws if the user has switched to another identity. */
async function as<Result>(owner: string, task: () => Promise<Result>): Promise<Result> {
  const check = async () => {
    if (owner !== address || (await identity()) !== owner) throw new OtherIdentity()
  }
  await check()
  const result = await task()
  await check()
  return result
}

/** The id under which the sealed copies are stored. It does not tell anybody whose they are. */
async function boxId(): Promise<string> {
  const salt = await window.quenrix.wallet.varnokKept('salt').catch(() => '')
  if (!/^[0-9a-f]{64}$/.test(salt)) throw new Failure('busy', 'no id')
  return toHex(sha256(utf8(`quenrix library\n${salt}`))).slice(0, 40)
}

const canSeal = () => 'varnokKept' in window.quenrix.wallet

async function save(): Promise<void> {
  if (!canSeal()) return setSync({ state: 'local', note: 'kept on this device' })
  const owner = address
  try {
    // Read first, or this copy would replace what other devices have sealed.
    await loadSealed()
  } catch (error) {
    if (owner !== address) return
    // The change is kept on this device, and is sealed once the user switches back.
    if (error instanceof OtherIdentity) return setSync({ state: 'idle' })
    return scheduleSave(LIBRARY_RETRY_MS, 'not saved on chain yet: trying again')
  }
  // Cancel the save that `loadSealed` may have scheduled, because this save includes its changes.
  cancelSave()
  const saving = tree
  const json = JSON.stringify(saving)
  if (json.length > LIBRARY_BOX_MAX_CHARS)
    return setSync({ state: 'local', note: 'too many to keep on chain in one box: kept on this device' })
  setSync({ state: 'saving' })
  try {
    const [id, box] = await as(
      owner,
      async () => [await boxId(), await window.quenrix.wallet.varnokKept('seal', json)] as const,
    )
    await selfBoxWrite(id, box)
    if (owner === address) keepBefore(saving)
    // If something was changed in the meantime, its own save is already waiting, so don't say "saved" yet.
    if (sync.state === 'saving' && owner === address) setSync({ state: 'saved' })
  } catch (error) {
    if (error instanceof OtherIdentity || owner !== address) {
      if (sync.state === 'saving') setSync({ state: 'idle' })
      return
    }
    if (sync.state === 'saving')
      scheduleSave(
        LIBRARY_RETRY_MS,
        TOO_SOON.test(messageOf(error)) ? undefined : 'not saved on chain yet: trying again',
      )
  }
}

/**
 * Reads the newest sealed copy, and merges it with the changes made on this device. Schedules a save if this device has
 * anything that the copy lacks.
 */
async function loadSealed(): Promise<void> {
  if (!canSeal()) return
  const owner = address
  const sealed = await as(owner, async () => {
    const boxes = (await selfBoxRead(await boxId())).sort((a, b) => b.t - a.t).slice(0, BOXES_READ)
    const trees = await Promise.all(boxes.map(({ box }) => openBox(box)))
    return trees.reduce<LibraryTree | null>((best, one) => (one && (!best || one.at > best.at) ? one : best), null)
  })
  wasRead = true
  const isNews = sealed !== null && sealed.at > before.at
  if (tree.at > 0 && isCounted()) change(sealed ? joined(EMPTY_TREE, tree, sealed) : tree)
  else if (isNews && tree.at > before.at && tree.at !== sealed.at) change(joined(before, tree, sealed))
  else if (sealed && sealed.at > tree.at) keep(sealed)
  else if (tree.at > (sealed?.at ?? 0) && sync.state !== 'waiting' && sync.state !== 'saving')
    scheduleSave(LIBRARY_SAVE_DELAY_MS)
  if (!sealed || sealed.at >= before.at) keepBefore(sealed ?? before)
}

async function openBox(box: string): Promise<LibraryTree | null> {
  try {
    const value = parseJson(await window.quenrix.wallet.varnokKept('open', box))
    return value === undefined ? null : normalizeLibraryTree(value)
  } catch {
    return null
  }
}

/** Shows the folders of the user's current identity, and looks for newer ones from their other devices. */
export async function switchLibraryIdentity(): Promise<void> {
  const next = await identity()
  if (next !== address) {
    cancelSave()
    address = next
    wasRead = false
    tree = next ? normalizeLibraryTree(readStoredJson(LIBRARY_TREE_KEY_PREFIX + next)) : EMPTY_TREE
    // Earlier versions did not store the sealed copy. Their tree counts as unchanged, so that a newer copy replaces it.
    before = normalizeLibraryTree(readStoredJson(SEALED_TREE_KEY_PREFIX + next) ?? (isCounted() ? null : tree))
    setSync({ state: 'idle' })
  }
  // If the service does not answer, this device's copy is used.
  if (next) await loadSealed().catch(() => {})
}

/** Makes a folder and returns its id; throws if there are too many. */
export function makeFolder(name: string, parent: string | null = null): string {
  const made = withFolder(tree, name, parent)
  change(made.tree)
  return made.id
}

export function renameFolder(id: string, name: string): void {
  if (cleanName(name)) change(renamed(tree, id, name))
}

export const removeFolder = (id: string): void => change(withoutFolder(tree, id))

/** Moves a folder into another one, or to the top for null. Does nothing if that would put the folder inside itself. */
export function moveFolder(id: string, parent: string | null): void {
  if (!folderPath(parent).some((folder) => folder.id === id)) change(moved(tree, id, parent))
}

/** Puts pieces into a folder, or out of all folders for null. If the folder is gone, they stay where they are. */
export function putInFolder(pieceKeys: readonly string[], folderId: string | null): void {
  if (folderId === null || tree.folders.some(({ id }) => id === folderId)) change(withPieces(tree, pieceKeys, folderId))
}

/** Gives a piece a name of the user's own; null brings back its name on chain. */
export const namePiece = (pieceKey: string, name: string | null): void =>
  change(withPieceName(tree, pieceKey, cleanName(name ?? '')))

export const folderPath = (id: string | null): LibraryFolder[] => pathIn(tree, id)
export const freeFolderName = (parent: string | null, base?: string): string => freeNameIn(tree, parent, base)
