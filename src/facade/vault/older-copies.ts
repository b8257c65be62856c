// Keeps older copies of the wallet file. When a phone says that a file is written, it can still take half a minute
// until the file's bytes are on the disk. If the phone crashes in that time, the files of the last saves come back
// empty. So an older copy is kept until a newer one is certainly on the disk.
import { now } from '#common/clock.ts'
import type { Files } from '#phone/files.ts'
import { type Copy, isUnread, readCopy } from './copies.ts'

/** How long after a write the file is surely on the disk. Phones need 30 seconds, and some more when they are busy. */
const ON_DISK_AFTER_MS = 40_000
/**
 * A copy is not kept if those before and after it are closer together than this. Quick saves don't each need a copy,
 * but a crash must not lose more than a minute of changes.
 */
const APART_MS = 20_000
/** How long to remember when a file was written. Copies are needed for less time than that. */
const FORGOTTEN_MS = 600_000

const NAME = /^vault\.older-.+\.json$/

interface OlderCopies {
  /** Call this when the vault file has been written. */
  noteWrite(): Promise<void>
  /** The newest older copy that is whole. If none is, the copy's `state` says so. */
  newest(): Promise<Copy>
  /** Call this before the vault file becomes the backup. Keeps the present backup for as long as it may be needed. */
  keepBackup(): Promise<void>
  /** Deletes the copies that are no longer needed. Call this after a save, or when there is no room. */
  forget(): Promise<void>
  /** Moves the older copies aside for good. */
  setAside(): Promise<void>
}

export function olderCopies(
  files: Files,
  { vault, backup, stamp }: { vault: string; backup: string; stamp: () => string },
): OlderCopies {
  /** If a disk does not know when it wrote a file, the file counts as written at this time. */
  const startedAt = now()
  /** The user may change the clock while the app runs, so times are counted with `performance.now()` from here on. */
  const upSince = performance.now()
  /** Whether the copies from before this start were checked. After a crash, even an old copy can be empty. */
  let areOldCopiesRead = false

  const list = async () => (await files.list()).filter((name) => NAME.test(name)).sort()
  const writtenAt = async (name: string) => (await files.writtenAt(name)) ?? startedAt
  /**
   * When each file of this run was written, by `performance.now()`. The key is the time that the disk gave to the file.
   */
  const written = new Map<number, number>()
  const ageOf = async (name: string) => {
    const at = await writtenAt(name)
    const since = written.get(at)
    if (since !== undefined) return performance.now() - since
    // If the clock was set back, the file seems to come from the future. It must count as old all the same, or it would
    // be kept for ever.
    return Math.abs(startedAt - at) + performance.now() - upSince
  }
  const isOnDisk = async (name: string) => (await ageOf(name)) >= ON_DISK_AFTER_MS

  async function check(): Promise<void> {
    if (areOldCopiesRead) return
    for (const name of [backup, ...(await list())]) {
      const copy = await readCopy(files, name)
      if (copy.state === 'bad' && !isUnread(copy)) await files.rename(name, `vault.damaged-${stamp()}.json`)
    }
    areOldCopiesRead = true
  }

  return {
    async noteWrite() {
      const at = await writtenAt(vault)
      // 0 means that the file is on the disk already.
      if (at > 0) written.set(at, performance.now())
      for (const [at, since] of written) if (performance.now() - since > FORGOTTEN_MS) written.delete(at)
    },

    async newest() {
      let found: Copy = { state: 'missing' }
      for (const name of (await list()).reverse()) {
        found = await readCopy(files, name)
        if (found.state === 'ok') break
      }
      return found
    },

    async keepBackup() {
      if (await isOnDisk(vault)) return
      await check()
      if ((await files.size(backup)) === null) return
      const last = (await list()).at(-1)
      if (!last || (await ageOf(last)) - (await ageOf(vault)) >= APART_MS)
        await files.rename(backup, `vault.older-${stamp()}.json`)
    },

    async forget() {
      if ((await list()).length === 0) return
      await check()
      let isNeeded = true
      for (const name of [...(await list()), backup].reverse()) {
        if (!isNeeded) await files.remove(name)
        else if ((await files.size(name)) !== null && (await isOnDisk(name))) isNeeded = false
      }
    },

    async setAside() {
      for (const name of await list()) await files.rename(name, name.replace('older-', 'backup.old-'))
    },
  }
}
