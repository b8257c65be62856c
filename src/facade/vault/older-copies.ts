// A phone says that a file is written when its disk has yet to get the bytes: if it crashes within half a minute, the files of
// the last saves come back empty. So the backup is not overwritten before the vault file is surely on the disk: until then it,
// and what lay there before it, stays under a name of its own.
import { now } from '#common/clock.ts'
import type { Files } from '#phone/files.ts'
import { type Copy, isUnread, readCopy } from './copies.ts'

/** Phones need 30 seconds, and some more when they are busy. */
const ON_DISK_AFTER_MS = 40_000
/** Of many quick saves not every copy stays, but a crash must not take more than a minute of changes. */
const APART_MS = 20_000
/** Long after the youngest copy that is needed. */
const FORGOTTEN_MS = 600_000

const NAME = /^vault\.older-.+\.json$/

interface OlderCopies {
  /** Call it when the vault file was written. */
  noteWrite(): Promise<void>
  /** The newest of them that is whole. */
  newest(): Promise<Copy>
  /** Call it before the vault file becomes the backup: keeps the backup as long as it may be needed. */
  keepBackup(): Promise<void>
  /** Forgets those that are no longer needed: call it after that, or when there is no room. */
  forget(): Promise<void>
  /** Moves them aside for good. */
  setAside(): Promise<void>
}

export function olderCopies(
  files: Files,
  { vault, backup, stamp }: { vault: string; backup: string; stamp: () => string },
): OlderCopies {
  /** A disk that does not know when it wrote a file wrote it before this. */
  const startedAt = now()
  /** The clock may be set while the app runs: from here on time is counted by one that nobody sets. */
  const upSince = performance.now()
  /** After a crash a copy can be old and empty all the same, so those from before this start are read once. */
  let checked = false

  const list = async () => (await files.list()).filter((name) => NAME.test(name)).sort()
  const writtenAt = async (name: string) => (await files.writtenAt(name)) ?? startedAt
  /** The time that the disk gave to each file of this run → when that was. */
  const written = new Map<number, number>()
  const ageOf = async (name: string) => {
    const at = await writtenAt(name)
    const since = written.get(at)
    if (since !== undefined) return performance.now() - since
    // A clock that was set back makes no copy young for ever.
    return Math.abs(startedAt - at) + performance.now() - upSince
  }
  const isOnDisk = async (name: string) => (await ageOf(name)) >= ON_DISK_AFTER_MS

  async function check(): Promise<void> {
    if (checked) return
    for (const name of [backup, ...(await list())]) {
      const copy = await readCopy(files, name)
      if (copy.state === 'bad' && !isUnread(copy)) await files.rename(name, `vault.damaged-${stamp()}.json`)
    }
    checked = true
  }

  return {
    async noteWrite() {
      written.set(await writtenAt(vault), performance.now())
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
