// Only one tab at a time may use the wallet file, and a tab with an open wallet keeps it. Otherwise two tabs would
// overwrite each other's wallet.
import { later } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'

const LOCK = 'quenrix.wallet-file'
/**
 * How long another tab may keep the wallet file before this tab concludes that a wallet is open there. Tabs without an
 * open wallet need the file only for moments.
 */
const PATIENCE_MS = 1_500

let keeping: Promise<void> | null = null
let letGo: (() => void) | null = null
let wasLeft = false

// Safari takes the lock from a page that the user leaves, yet "Back" restores the page with its wallet still open.
// Another tab may have changed the file since, so this page saves nothing more and reloads.
globalThis.addEventListener?.('pageshow', ({ persisted }) => {
  if (!persisted) return
  wasLeft = true
  location.reload()
})
const running = new Set<Promise<unknown>>()

/**
 * Runs the task while no other tab uses the wallet file. Fails as "busy" if a wallet is open in another tab, or if this
 * page is about to reload.
 */
export async function withWalletFile<Result>(task: () => Promise<Result>): Promise<Result> {
  if (keeping) await keeping
  if (wasLeft) throw new Failure('busy', 'You left this page. It is opening your wallet again.')
  if (!letGo) return whenFree(task)
  const run = task()
  running.add(run)
  try {
    return await run
  } finally {
    running.delete(run)
  }
}

/** Keeps the wallet file for this tab until `releaseWalletFile`. Fails as "busy" if a wallet is open in another tab. */
export async function keepWalletFile(): Promise<void> {
  if (keeping) await keeping
  if (letGo) return
  keeping = new Promise<void>((kept, refused) => {
    const untilReleased = () =>
      new Promise<void>((release) => {
        letGo = release
        kept()
      })
    whenFree(untilReleased).catch(refused)
  })
  try {
    await keeping
  } finally {
    keeping = null
  }
}

/** Lets other tabs open the wallet again, once any save that is still running has finished. */
export function releaseWalletFile(): void {
  const release = letGo
  letGo = null
  if (release) void Promise.allSettled(running).then(() => release())
}

async function whenFree<Result>(task: () => Promise<Result>): Promise<Result> {
  // Browsers only offer locks on secure pages, and no wallet can be opened on any other page.
  const locks = globalThis.navigator?.locks
  if (!locks) return task()
  const patience = new AbortController()
  // A busy machine may take a while to grant even a free lock, so give up only if another tab really has it.
  let isWaiting = true
  const look = async () => {
    const { held = [] } = await locks.query()
    if (!isWaiting) return
    if (held.some(({ name }) => name === LOCK)) patience.abort()
    else cancel = later(PATIENCE_MS, look)
  }
  let cancel = later(PATIENCE_MS, look)
  const stopWaiting = () => {
    isWaiting = false
    cancel()
  }
  try {
    return await locks.request(LOCK, { signal: patience.signal }, () => {
      stopWaiting()
      return task()
    })
  } catch (error) {
    if (error !== patience.signal.reason) throw error
    throw new Failure('busy', 'Your wallet is open in another tab. Lock it there or close that tab to open it here.', {
      cause: error,
    })
  } finally {
    stopWaiting()
  }
}
