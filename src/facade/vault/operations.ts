// Most of the `vault` group: the wallet on this device, from its first password to starting over. Each export is a
// member.

import { utf8 } from '#common/bytes.ts'
import { now, within, yieldToPage } from '#common/clock.ts'
import { codeOf, Failure } from '#common/errors.ts'
import { announce } from '#common/events.ts'
import { DEFAULT_SETTINGS, SHORTEST_PASSWORD } from '#common/settings.ts'
import { keepOnDisk } from '#common/storage/on-disk.ts'
import type { CreatedState } from '#common/types/facade.ts'
import type { WalletContents } from '#common/types/wallet-file.ts'
import type { MasterWallet } from '#engine/master-wallet.ts'
import { phone } from '#phone/phone.ts'
import { keepWalletFile, releaseWalletFile } from '#phone/wallet-lock.ts'
import { readingTracker } from '../reading/reading.ts'
import { dropWaitingSave, noteOpened, saveNow, saveQuietly, sealWallet } from '../saving.ts'
import { requireWallet, session } from '../session.ts'
import { unpack, withBelongings } from './belongings/belongings.ts'
import { leaveBehind, restoreBelongings } from './belongings/left-behind.ts'
import { noteBrought } from './brought-file.ts'
import { isVaultFile, NOT_A_QUENRIX_FILE } from './copies.ts'
import { vaultStore } from './device.ts'
import { loadEngine } from './load-engine.ts'
import { forgetNewWords, newWords, noteNewWords } from './new-words.ts'
import { forgetMended, openVaultFile } from './open-file.ts'
import { inSaveQueue, savesThrough } from './queue.ts'
import { unseal } from './sealing/seal.ts'

/**
 * How long a lock waits for payments under way. Most take a second or two, and one that hangs must not keep the wallet
 * open.
 */
const PAYMENTS_WAIT_MS = 10_000

/** Makes the first wallet of this device: a new one, or from what the user brings. */
export async function create(
  password: string,
  phrase?: string,
  yoursExport?: string,
  twetchPhrase?: string,
  backupText?: string,
): Promise<CreatedState> {
  if (typeof password !== 'string' || password.length < SHORTEST_PASSWORD)
    throw new Failure('invalid', 'Choose a password of at least 8 characters.')
  return openForGood(async () => {
    if (await openVaultFile()) throw new Failure('refused', 'This device already has a wallet.')
    const { checkBrought, makeFirstWallet, readFirstWallet, syncDevices } = await loadEngine()
    const brought = { phrase, yoursExport, twetchPhrase, backupText }
    checkBrought(brought)
    // Keep a backup whose wallet file is gone: the next saves would overwrite it.
    await inSaveQueue(vaultStore.keepOldBackup)
    // Start without a password, so that nothing can save the wallet yet: the next start of the app must not find half a
    // wallet.
    const engine = await startUnlocked({ sources: [], settings: { ...DEFAULT_SETTINGS } }, null)
    const made = await makeFirstWallet(engine, brought)
    const { newRecoveryPhrase } = made
    // Users who typed the words themselves already have them, and need not write them down.
    const isTyped = phrase?.trim().toLowerCase().split(/\s+/).join(' ') === newRecoveryPhrase
    if (newRecoveryPhrase && !isTyped) noteNewWords(engine, newRecoveryPhrase)
    session.password = password
    await saveNow()
    // A file may have been brought and then given up.
    noteBrought(false)
    await restoreBelongings(engine)
    if (phrase || yoursExport || backupText) await syncDevices(engine)
    readFirstWallet(engine, made)
    return { ...engine.state(), ...(newRecoveryPhrase && { newRecoveryPhrase }) }
  })
}

export async function unlock(password: string): Promise<CreatedState> {
  return openForGood(async () => {
    // If a wallet is open already, first save its waiting changes.
    if (session.engine && dropWaitingSave()) await saveNow()
    const file = await openVaultFile('to go on')
    if (!file) throw new Failure('not-found', 'There is no wallet on this device yet.')
    // The engine loads while a key is made from the password.
    const loading = loadEngine()
    loading.catch(() => {})
    let isFromElsewhere = false
    const engine = await unseal(file, password)
      .then(async (contents) => {
        await loading
        isFromElsewhere = Boolean(contents.belongings ?? contents.shelves)
        noteOpened(contents)
        const opened = await startUnlocked(contents, password)
        // First bring back what the owner left behind on this device: it is newer than what came with the file.
        await restoreBelongings(opened)
        await unpack(contents)
        return opened
      })
      .catch((error: unknown) => {
        if (codeOf(error) !== 'damaged') throw error
        throw new Failure('damaged', 'The wallet file is damaged. Restore a backup to continue.', { cause: error })
      })
    forgetMended()
    if (isFromElsewhere) {
      // Save at once. Otherwise, what the user deletes from now on would come back out of the file.
      void saveQuietly('taking in a wallet file')
      const { syncDevices } = await loading
      await syncDevices(engine)
    }
    engine.syncFeePolicy().catch(() => {})
    return { ...engine.state(), ...newWords(engine) }
  })
}

export async function phraseWritten(phrase: string): Promise<true> {
  await forgetNewWords(requireWallet(), phrase, saveNow)
  return true
}

/**
 * Waits for payments that are being sent, but not for long. Then saves what is not saved yet, and forgets the wallet
 * and its password.
 */
export const lock = () =>
  inTurn<true>(async () => {
    const { engine } = session
    if (engine) {
      engine.beginLocking()
      announce('quenrix:locking')
      // Lock the wallet even if this fails, for example without a connection.
      await loadEngine()
        .then(({ syncDevices }) => syncDevices(engine))
        .catch(() => {})
    }
    const paid = await lastPayments()
    if (dropWaitingSave() || paid || (engine && !(await isInPlace()))) await saveQuietly('locking')
    // Wait for the saves: users who hear that the wallet is locked may close the app, or open it in another tab.
    await savesThrough()
    closeWallet()
    return true
  })

/**
 * Whether the wallet file is still in its place. If users clear the browser's storage while the wallet is open, only
 * this page still has the wallet.
 */
const isInPlace = () => inSaveQueue(vaultStore.isInPlace).catch(() => true)

/** Lets nothing new begin, and waits for payments under way, but not for long. Returns whether there were any. */
async function lastPayments(): Promise<boolean> {
  const { engine } = session
  if (!engine) return false
  engine.close()
  const isPaying = engine.busyCoins.size > 0
  if (isPaying) await within(PAYMENTS_WAIT_MS, engine.paymentsThrough(), null)
  // Give the code that asked for these payments, or has just changed the wallet, a moment to ask for a save.
  await yieldToPage()
  return isPaying
}

/** Since the page loaded. */
let wasWalletOpen = false

/**
 * Reloads the page if a wallet was open. A screen from before the lock may still be about to pay, and would use the
 * next wallet for it.
 */
function beginAnew(): void {
  if (wasWalletOpen) globalThis.location?.reload()
}

/** Replaces the wallet file with the copy from before the last save, which opens with its own password. */
export const restoreBackup = (): Promise<true> => whileClosed(vaultStore.restoreBackup)

/**
 * Moves aside every copy of the wallet, and what else the user has on this device, such as letters and small apps, so
 * that a new wallet can be made.
 */
export const reset = (): Promise<true> => makingRoom(vaultStore.setAside)

/** Replaces the wallet on this device with the one in a file, which opens with its own password. */
export async function importFile(text: string): Promise<true> {
  if (!isVaultText(text)) throw new Failure('invalid', NOT_A_QUENRIX_FILE)
  return makingRoom(async () => {
    noteBrought(true)
    await vaultStore.replace(text)
  })
}

/** When each wallet that made room for another was put aside, newest first. */
export const keptFiles = (): Promise<number[]> => inSaveQueue(vaultStore.keptSince)

export const readKeptFile = (since: number): Promise<string> => inSaveQueue(() => vaultStore.readKept(since))

/**
 * Hands the sealed wallet file to another app or a folder. If the wallet is open, the file includes changes that a full
 * device could not save.
 */
export async function exportFile(): Promise<{ saved: true; path: string }> {
  const { engine, password } = session
  const file =
    engine && password !== null
      ? await inSaveQueue(async () => sealWallet(await withBelongings(engine.export()), password))
      : await openVaultFile()
  if (!file) throw new Failure('not-found', 'There is no wallet to export yet.')
  const name = `quenrix-wallet-${new Date(now()).toISOString().slice(0, 10)}.json`
  await phone.sharing.shareFile({
    name,
    bytes: utf8(JSON.stringify(file)),
    type: 'application/json',
    title: 'Quenrix wallet file',
  })
  return { saved: true, path: name }
}

let turn: Promise<unknown> = Promise.resolve()

/**
 * Runs openings and closings one after the other. Otherwise, an unlock could end with the old file after another one
 * has replaced it.
 */
function inTurn<Result>(step: () => Promise<Result>): Promise<Result> {
  const run = turn.then(step)
  turn = run.catch(() => {})
  return run
}

/** Opens a wallet, and starts everything that runs while it is open. */
async function startUnlocked(contents: WalletContents, password: string | null): Promise<MasterWallet> {
  const { openWallet, startWork } = await loadEngine()
  // First restore what the browser has lost, such as the notes of payments that were cut short: the wallet reads them
  // as it opens.
  await keepOnDisk()
  const engine = await openWallet(contents)
  session.endWork()
  session.password = password
  session.engine = engine
  wasWalletOpen = true
  session.endWork = startWork(engine)
  return engine
}

function closeWallet(): void {
  session.endWork()
  session.endWork = () => {}
  session.engine = null
  readingTracker.clear()
  session.password = null
  releaseWalletFile()
}

/** Opens a wallet, and keeps its file for this tab. If that fails, only a wallet that was open before stays open. */
const openForGood = <State>(open: () => Promise<State>): Promise<State> =>
  inTurn(async () => {
    if (typeof WebAssembly === 'undefined')
      throw new Failure(
        'refused',
        'This device does not let Quenrix make keys. If it is an iPhone in Lockdown Mode, exclude Quenrix from that in the settings.',
      )
    await keepWalletFile()
    const before = session.engine
    try {
      return await open()
    } catch (error) {
      // If the user types a wrong password while a wallet is open, that wallet stays open.
      if (session.engine !== before || before === null) closeWallet()
      throw error
    }
  })

/** Changes the files while no wallet is open: an open one could save itself over them later. */
const whileClosed = (change: () => Promise<void>) =>
  inTurn<true>(async () => {
    dropWaitingSave()
    closeWallet()
    await inSaveQueue(change)
    forgetMended()
    beginAnew()
    return true
  })

/**
 * Like `whileClosed`, for changes after which this device may hold somebody else's wallet. First puts aside what else
 * the old owner has here, such as letters and small apps. They come back when the old wallet is opened here again.
 */
const makingRoom = (change: () => Promise<void>) =>
  whileClosed(async () => {
    await leaveBehind()
    await change()
  })

function isVaultText(text: string): boolean {
  try {
    return isVaultFile(JSON.parse(text))
  } catch {
    return false
  }
}
