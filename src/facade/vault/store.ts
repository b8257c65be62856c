// The sealed wallet on the device. A save first writes a whole new copy next to the old file, and only then moves it
// into place. So the power can go at any moment, and there is still a whole wallet. A vault file that is damaged, or
// that makes room for another wallet, is kept under another name.
import { now } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import type { VaultFile } from '#common/types/wallet-file.ts'
import type { Files } from '#phone/files.ts'
import { type Copy, isUnread, readCopy } from './copies.ts'
import { olderCopies } from './older-copies.ts'

const VAULT = 'vault.json'
const NEXT = 'vault.next.json'
const BACKUP = 'vault.backup.json'
/** Matches the names of wallet files that were put aside, and finds the time when that happened. */
const KEPT = /^vault\.(?:old|replaced)-(.+T\d\d)-(\d\d)-(\d\d)-(\d{3}Z)\.json$/

/** Thrown if no whole copy of the wallet can be read on the device. */
export class VaultUnreadable extends Failure {
  override readonly name = 'VaultUnreadable'
  readonly why: string
  readonly size: number
  readonly backup: 'missing' | 'bad'

  constructor({ why, size }: { why: string; size: number }, backup: 'missing' | 'bad') {
    const beside = backup === 'missing' ? 'there is no copy kept before it' : 'so is the copy kept before it'
    super(
      'damaged',
      `The wallet file on this phone is damaged (${why}), and ${beside}. Restore it from a wallet file or a backup file you saved, or with your recovery phrase.`,
    )
    this.why = why
    this.size = size
    this.backup = backup
  }
}

/** The wallet file that was opened, where it was found, and what was wrong with the vault file. */
export interface Opened {
  file: VaultFile
  from: 'vault' | 'next' | 'backup'
  /** What was wrong with the vault file or, if there was none, with the new copy. Unset if nothing was. */
  why?: string
  size?: number
  mended?: boolean
  copySize?: number
}

interface VaultStore {
  /**
   * Opens the vault file or, if that is not whole, the newest whole copy. Returns null if there is no wallet, or only a
   * backup. Pass "to go on" if later saves will build on what was opened.
   */
  open(use?: 'to look' | 'to go on'): Promise<Opened | null>
  save(text: string): Promise<void>
  /**
   * Whether the vault file is still as this page last read or saved it. Always true if no other page can use the files.
   */
  isInPlace(): Promise<boolean>
  /** Replaces the vault file with the copy from before the last save. */
  restoreBackup(): Promise<void>
  /** Replaces the vault file with another wallet file. */
  replace(text: string): Promise<void>
  /** Moves all copies aside, so that a new wallet can be made. */
  setAside(): Promise<void>
  /** Moves aside a backup whose wallet file is gone, so that the saves of a new wallet don't overwrite it. */
  keepOldBackup(): Promise<void>
  hasBackup(): Promise<boolean>
  /** The times when wallet files were put aside, newest first. */
  keptSince(): Promise<number[]>
  readKept(since: number): Promise<string>
}

/** `isAlone` says that no other page can use these files. */
export function makeVaultStore(files: Files, isAlone = false): VaultStore {
  let isVaultWhole = false
  /** Set if the phone failed to read the vault file, so that the open wallet comes from its backup. */
  let isVaultUnread = false
  /** The text of the vault file as this page knows it. Empty if there was none; null if there is no need to compare. */
  let own: string | null = null
  /** The name of the file to save this wallet in if the vault file now holds another tab's wallet. */
  let beside: string | null = null

  let lastStamp = 0
  /** A time for a file name, never the same twice: a file moved aside must not replace another. */
  const stamp = () => {
    lastStamp = Math.max(now(), lastStamp + 1)
    return new Date(lastStamp).toISOString().replace(/[:.]/g, '-')
  }

  const moveAside = async (name: string, as: string) => {
    if ((await files.size(name)) !== null) await files.rename(name, as)
  }

  const kept = async () =>
    (await files.list())
      .filter((name) => KEPT.test(name))
      .map((name) => ({ name, since: Date.parse(name.replace(KEPT, '$1:$2:$3.$4')) }))
      .sort((one, other) => other.since - one.since)

  /**
   * Puts the vault file aside. If the same wallet file was put aside before, replaces that one, so that it is not kept
   * twice.
   */
  const keepVault = async (as: string) => {
    const vault = await readCopy(files, VAULT)
    if (vault.state !== 'ok') return moveAside(VAULT, as)
    for (const { name } of await kept()) {
      if ((await files.size(name)) !== files.measure(vault.text)) continue
      const other = await readCopy(files, name)
      if (other.state === 'ok' && other.text === vault.text) return files.rename(VAULT, name)
    }
    await files.rename(VAULT, as)
  }

  const older = olderCopies(files, { vault: VAULT, backup: BACKUP, stamp })

  /** Returns the copy from before the last save or, if that is not whole, an older one. */
  async function readBackup(): Promise<Copy> {
    const backup = await readCopy(files, BACKUP)
    if (backup.state === 'ok') return backup
    const before = await older.newest()
    return before.state === 'missing' ? backup : before
  }

  async function writeNext(text: string): Promise<void> {
    try {
      await files.write(NEXT, text)
      const size = await files.size(NEXT)
      const expected = files.measure(text)
      if (size !== expected) throw new Error(`the new copy came out at ${size ?? 'nothing'} of ${expected}`)
    } catch (error) {
      // Keep the unfinished file if there is no vault file. It shows that there is a wallet, so the next opening uses
      // the backup.
      const isAlone = await files.size(VAULT).then(
        (size) => size === null,
        () => true,
      )
      if (!isAlone) await files.remove(NEXT).catch(() => {})
      throw error
    }
  }

  async function moveNextIntoPlace(text: string): Promise<void> {
    // Set `own` before the move, because a browser may move the file and still report a failure. If the file did not
    // move, that does no harm: there is no vault file to compare `own` with.
    own = isAlone ? null : text
    await files.rename(NEXT, VAULT)
    isVaultWhole = true
    await older.noteWrite().catch(() => {})
  }

  /**
   * Throws if the vault file can be read after all: it may be newer than the open wallet, so nothing may be saved over
   * it.
   */
  async function keepNewer(): Promise<void> {
    if (isVaultUnread && (await readCopy(files, VAULT)).state === 'ok')
      throw new Failure(
        'busy',
        'Your newest wallet file can be read again. Lock the wallet and open it again to use it: until then nothing is saved.',
      )
    isVaultUnread = false
  }

  /**
   * If the vault file now holds another tab's wallet, saves this wallet in a separate file, and throws. That can happen
   * if users clear the app's storage while a wallet is open: Chromium then lets other tabs use the wallet file, too.
   */
  async function keepAnothers(text: string): Promise<void> {
    // Usually the file is still our own, and comparing its text is enough to see that.
    if (own === null || (await files.read(VAULT).catch(() => null)) === own) return
    const vault = await readCopy(files, VAULT)
    if (vault.state === 'missing') isVaultWhole = false
    if (vault.state !== 'ok' || vault.text === own) return
    beside ??= `vault.replaced-${stamp()}.json`
    await files.write(beside, text)
    throw new Failure(
      'busy',
      'Another tab has replaced this wallet with its own. This one is not lost: you find it under Add a wallet, Backup file.',
    )
  }

  /** Finishes a save that stopped after its new copy was whole. */
  async function mend(): Promise<void> {
    if (isVaultWhole) return
    const vault = await readCopy(files, VAULT)
    if (vault.state === 'ok') {
      isVaultWhole = true
      return
    }
    const next = await readCopy(files, NEXT)
    if (next.state !== 'ok') return
    if (vault.state === 'bad') await files.rename(VAULT, `vault.damaged-${stamp()}.json`)
    await moveNextIntoPlace(next.text)
  }

  /** Opens the wallet from its backup copy, which stays where it is. */
  async function openBackup(vault: Copy, next: Copy): Promise<Opened | null> {
    const broken = vault.state === 'bad' ? vault : next.state === 'bad' ? next : null
    if (!broken) return null
    const backup = await readBackup()
    // The first save of a first wallet was cut short: there was nothing before it.
    if (vault.state === 'missing' && backup.state === 'missing') return null
    if (backup.state !== 'ok') throw new VaultUnreadable(broken, backup.state)
    const mended = await (async () => {
      // Leave a vault file that the phone failed to read: it may be whole, and newer.
      if (isUnread(vault)) return false
      await writeNext(backup.text)
      if (vault.state === 'bad') await files.rename(VAULT, `vault.damaged-${stamp()}.json`)
      await moveNextIntoPlace(backup.text)
      return true
    })().catch(() => false)
    return {
      file: backup.file,
      from: 'backup',
      why: broken.why,
      size: broken.size,
      mended,
      copySize: backup.text.length,
    }
  }

  /**
   * Makes the last move of a save. By then there is no vault file, so the new copy is what opens next, and the save is
   * done even if a full browser has no room for this move. The next save tries it again.
   */
  const endSave = (text: string): Promise<void> => moveNextIntoPlace(text).catch(() => {})

  /**
   * Makes the last move of a save that had no room for it or was cut short. Call this before the wallet makes room for
   * another one. Otherwise, its newest copy would be lost.
   */
  async function finishLastSave(): Promise<void> {
    if ((await files.size(VAULT)) !== null) return
    isVaultWhole = false
    await mend()
  }

  async function putInPlace(text: string): Promise<void> {
    await finishLastSave()
    await writeNext(text)
    isVaultWhole = false
    isVaultUnread = false
    await keepVault(`vault.replaced-${stamp()}.json`)
    await endSave(text)
  }

  return {
    async open(use = 'to look') {
      const vault = await readCopy(files, VAULT)
      if (use === 'to go on') {
        isVaultUnread = isUnread(vault)
        own = vault.state === 'ok' && !isAlone ? vault.text : null
        beside = null
      }
      if (vault.state === 'ok') {
        isVaultWhole = true
        return { file: vault.file, from: 'vault' }
      }
      isVaultWhole = false
      const next = await readCopy(files, NEXT)
      if (next.state !== 'ok') return openBackup(vault, next)
      // A browser whose storage is full can't even move a file. The wallet opens all the same, and the next save tries
      // the move again.
      if (!isUnread(vault)) await mend().catch(() => {})
      else if (use === 'to go on') {
        // The new copy is newer than the vault file. Put the vault file aside, so that it is not opened once the phone
        // can read it again.
        isVaultUnread = false
        await files
          .rename(VAULT, `vault.replaced-${stamp()}.json`)
          .then(mend)
          .catch(() => {})
      }
      if (vault.state === 'missing') return { file: next.file, from: 'next', mended: isVaultWhole }
      const { why, size } = vault
      return { file: next.file, from: 'next', why, size, mended: isVaultWhole, copySize: next.text.length }
    },

    async save(text) {
      await keepAnothers(text)
      await keepNewer()
      await mend()
      await writeNext(text).catch(async () => {
        // The device may be full: delete the copies that are no longer needed.
        await older.forget()
        await writeNext(text)
      })
      const vault = isVaultWhole ? 'ok' : (await readCopy(files, VAULT)).state
      isVaultWhole = false
      if (vault === 'ok') {
        await older.keepBackup()
        await files.rename(VAULT, BACKUP)
      }
      if (vault === 'bad') await files.rename(VAULT, `vault.damaged-${stamp()}.json`)
      await endSave(text)
      // Old copies that cannot be deleted now are deleted after the next save, too.
      await older.forget().catch(() => {})
    },

    async isInPlace() {
      if (own === null) return true
      const vault = await readCopy(files, VAULT)
      return vault.state === 'ok' && vault.text === own
    },

    async restoreBackup() {
      const backup = await readBackup()
      if (backup.state === 'missing') throw new Failure('not-found', 'There is no backup on this phone.')
      if (backup.state === 'bad')
        throw new Failure('damaged', `The backup on this phone is damaged too (${backup.why}).`)
      await putInPlace(backup.text)
    },

    replace: putInPlace,

    async setAside() {
      await finishLastSave()
      const time = stamp()
      isVaultWhole = false
      isVaultUnread = false
      own = null
      await moveAside(NEXT, `vault.next.old-${time}.json`)
      await keepVault(`vault.old-${time}.json`)
      await moveAside(BACKUP, `vault.backup.old-${time}.json`)
      await older.setAside()
    },

    async keepOldBackup() {
      // The empty text means that there must be no vault file yet when the new wallet is saved.
      own = isAlone ? null : ''
      await moveAside(BACKUP, `vault.backup.old-${stamp()}.json`)
      await older.setAside()
    },

    hasBackup: () =>
      files.size(BACKUP).then(
        (size) => size !== null,
        () => false,
      ),

    keptSince: async () => (await kept()).map(({ since }) => since),

    async readKept(since) {
      const found = (await kept()).find((one) => one.since === since)
      const copy = found ? await readCopy(files, found.name) : null
      if (copy?.state === 'ok') return copy.text
      if (copy?.state === 'bad') throw new Failure('damaged', `That wallet file could not be read (${copy.why}).`)
      throw new Failure('not-found', 'That wallet file is no longer on this device.')
    },
  }
}
