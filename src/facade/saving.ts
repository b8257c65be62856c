// Saves the open wallet. Many background changes in a row cost only one save.
import { later, now, yieldToPage } from '#common/clock.ts'
import { messageOf } from '#common/errors.ts'
import { announce } from '#common/events.ts'
import type { VaultFile, WalletContents, WalletSnapshot } from '#common/types/wallet-file.ts'
import { setRunActivity } from './log/run-activity.ts'
import { pageInFront } from './page-front.ts'
import { session } from './session.ts'
import { vaultStore } from './vault/device.ts'
import { inSaveQueue } from './vault/queue.ts'
import { seal } from './vault/sealing/seal.ts'
import { trimSnapshot } from './vault/trim.ts'

const QUIET_MS = 3_000
const LONGEST_BURST_MS = 15_000
const PAGE_WAIT_MS = 5_000

/** The latest failure that was noted here. The diagnostics report shows it. */
export const background = { lastError: null as { at: number; where: string; message: string } | null }

export function noteBackgroundError(where: string, error: unknown): void {
  background.lastError = { at: now(), where, message: messageOf(error) }
  console.error(`[quenrix] ${where}:`, error)
}

/** The save that still waits for its turn. */
let next: { contents: WalletContents; written: Promise<void> } | null = null

/**
 * Saves the wallet. All calls that come before the save's turn share one save. Does nothing while the wallet is locked.
 */
export async function saveNow(): Promise<void> {
  const { engine, password } = session
  if (!engine || password === null) return
  const contents = engine.export()
  if (next?.contents !== contents) {
    const written = writeVault(contents, password).finally(() => {
      if (next?.written === written) next = null
    })
    next = { contents, written }
  }
  await next.written
}

/**
 * Saves the wallet, and never throws: a failure is kept as the last background error, and the screens tell the user.
 */
export const saveQuietly = (reason: string): Promise<void> =>
  saveNow().catch((error: unknown) => {
    const where = `save after ${reason}`
    noteBackgroundError(where, error)
    announce('quenrix:save-failed', { where, message: messageOf(error) })
  })

/** Makes the wallet file of these contents. */
export const sealWallet = (contents: WalletContents, password: string): Promise<VaultFile> =>
  seal(trimSnapshot(contents), password)

/** Snapshots of the chain that are already in the wallet file. Every change makes a new snapshot. */
const onDevice = new WeakSet<WalletSnapshot>()

/** Notes that a snapshot is already in the wallet file. Call this after opening the file. */
export function noteOpened({ snapshot }: WalletContents): void {
  if (snapshot) onDevice.add(snapshot)
}

/**
 * Whether a read of the chain left something to save. Each save has to make a key, which keeps a phone busy for a
 * second.
 */
export const hasNews = ({ snapshot }: WalletContents): boolean => !snapshot || !onDevice.has(snapshot)

/** Whether the last save failed, so that the wallet file on the device is out of date. */
let isBehind = false

async function writeVault(contents: WalletContents, password: string): Promise<void> {
  const written = inSaveQueue(async () => {
    if (next?.contents === contents) next = null
    setRunActivity('saving')
    const { snapshot } = contents
    try {
      const file = await sealWallet(contents, password)
      await yieldToPage()
      const text = JSON.stringify(file)
      await yieldToPage()
      await vaultStore.save(text)
      if (snapshot) {
        onDevice.add(snapshot)
        session.engine?.strikeSaved(snapshot)
      }
    } finally {
      setRunActivity('')
    }
  })
  try {
    await written
    isBehind = false
  } catch (error) {
    isBehind = true
    throw error
  }
}

let burst: { since: number; reason: string; cancel: () => void } | null = null

/**
 * Saves 3 seconds after the last of several changes, and at the latest 15 seconds after the first. Waits while a web
 * page is open.
 */
export function saveSoon(reason: string): void {
  const since = burst?.since ?? now()
  burst?.cancel()
  arm(since, reason, Math.min(QUIET_MS, Math.max(0, since + LONGEST_BURST_MS - now())))
}

function arm(since: number, reason: string, wait: number): void {
  const cancel = later(wait, () => {
    if (pageInFront()) return arm(since, reason, PAGE_WAIT_MS)
    burst = null
    void saveQuietly(reason)
  })
  burst = { since, reason, cancel }
}

/** Cancels a waiting background save; returns whether there was something left to save. */
export function dropWaitingSave(): boolean {
  const isLeft = burst !== null || isBehind
  burst?.cancel()
  burst = null
  isBehind = false
  return isLeft
}
