// Runs before each test file. A worker keeps the packages that it has loaded for the next file, because loading them is
// most of a test's work. Everything else begins again, so no test needs to tidy up for another file.
import { configure } from '@testing-library/dom'
import { configureGlobal } from 'fast-check'
import { afterAll, afterEach, vi } from 'vitest'

// A busy machine takes its time, and a test that passes loses nothing by waiting longer. `expect.poll` has its own
// limit in the configuration.
const PATIENCE_MS = 100_000
configure({ asyncUtilTimeout: PATIENCE_MS })
const { waitFor, waitUntil } = vi
vi.waitFor = (check, options = PATIENCE_MS) => waitFor(check, options)
vi.waitUntil = (check, options = PATIENCE_MS) => waitUntil(check, options)

// Draw the same random cases each time, so that nobody's change fails because of an older fault.
configureGlobal({ seed: 1 })

// Load the modules of this project again: they hold what tests set, such as hosts, random numbers and the open session.
vi.resetModules()

// The stand-in for the browser's database still has the files of the wallet that ran before.
if ('indexedDB' in globalThis) globalThis.indexedDB = new IDBFactory()

if ('document' in globalThis) {
  const { cleanup, getConfig } = await import('@testing-library/react')
  afterEach(cleanup)

  // Components hear of changes a moment later, so a test that has waited for something only goes on after that moment.
  const { asyncWrapper } = getConfig()
  const { setImmediate } = globalThis
  const drawn = async <Found>(look: () => Promise<Found>): Promise<Found> => {
    const found = await look()
    await new Promise((resolve) => setImmediate(resolve))
    return found
  }
  configure({ asyncWrapper: (look) => asyncWrapper(() => drawn(look)) })
  afterAll(() => configure({ asyncWrapper }))
} else {
  // Remove what `page-in-node.ts` has put there.
  for (const name of ['window', 'localStorage']) Reflect.deleteProperty(globalThis, name)
}

// Note all timers: what a file has left for later would be done in the middle of another one.
const { setTimeout: begin } = globalThis
const left: NodeJS.Timeout[] = []
const noted = (...args: Parameters<typeof setTimeout>): NodeJS.Timeout => {
  const timer = begin(...args)
  left.push(timer)
  return timer
}
globalThis.setTimeout = Object.assign(noted, begin)

afterAll(() => {
  Object.assign(vi, { waitFor, waitUntil })
  vi.useRealTimers()
  for (const timer of left) clearTimeout(timer)
  globalThis.setTimeout = begin
  vi.unstubAllGlobals()
  vi.unstubAllEnvs()
  globalThis.localStorage?.clear()
  globalThis.sessionStorage?.clear()
  globalThis.document?.body.replaceChildren()
})
