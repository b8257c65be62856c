// One tab at a time touches the wallet file, and an open wallet keeps it: two tabs that each save their own wallet would
// overwrite one another.
import { later } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'

const LOCK = 'quenrix.wallet-file'
/** Other tabs use the file for moments only, and a page that reloads lets go of it soon. Whoever keeps it longer has a wallet open. */
const PATIENCE_MS = 1_500

let keeping: Promise<void> | null = null
let letGo: (() => void) | null = null
let wasLeft = false

// Safari takes the lock from a page that its user left, and "Back" brings the page back as it was, with its open wallet. Another
// tab may have changed the file since: nothing of this page is saved any more, and it begins anew.
globalThis.addEventListener?.('pageshow', ({ persisted }) => {
  if (!persisted) return
  wasLeft = true
  location.reload()
})
const running = new Set<Promise<unknown>>()

/** Runs the task while no other tab touches the wallet file; a "busy" failure when a wallet is open in another tab. */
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

/** Keeps the wallet file for this tab until `releaseWalletFile`; a "busy" failure when a wallet is open in another tab. */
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

/** Lets other tabs open the wallet again, as soon as a save that still runs is done. */
export function releaseWalletFile(): void {
  const release = letGo
  letGo = null
  if (release) void Promise.allSettled(running).then(() => release())
}

async function whenFree<Result>(task: () => Promise<Result>): Promise<Result> {
  // Only pages of secure origins have locks, and only those can open a wallet.
  const locks = globalThis.navigator?.locks
  if (!locks) return task()
  const patience = new AbortController()
  // A busy machine may take longer to hand over a lock that nobody has: only one that is kept is worth giving up for.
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
