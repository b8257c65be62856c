// Runs before each test file. A worker goes on to the next file with the packages that it has loaded, which cost most of a
// test; everything else begins anew, so no test needs to tidy up for another file.
import { configure } from '@testing-library/dom'
import { configureGlobal } from 'fast-check'
import { afterAll, afterEach, vi } from 'vitest'

// A busy machine takes its time, and a test that passes loses nothing by waiting longer. `expect.poll` has its own in the
// configuration.
const PATIENCE_MS = 100_000
configure({ asyncUtilTimeout: PATIENCE_MS })
const { waitFor, waitUntil } = vi
vi.waitFor = (check, options = PATIENCE_MS) => waitFor(check, options)
vi.waitUntil = (check, options = PATIENCE_MS) => waitUntil(check, options)

// What is drawn by chance is drawn the same each time: nobody's change fails for what was there before.
configureGlobal({ seed: 1 })

// The modules of this project hold what tests set: hosts, random numbers, the open session.
vi.resetModules()

// What stands in for the browser's database keeps the files of the wallet that ran before.
if ('indexedDB' in globalThis) globalThis.indexedDB = new IDBFactory()

if ('document' in globalThis) {
  const { cleanup, getConfig } = await import('@testing-library/react')
  afterEach(cleanup)

  // What is drawn hears of changes a moment later: whoever waited for it presses it only then.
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
  // What `page-in-node.ts` puts there.
  for (const name of ['window', 'localStorage']) Reflect.deleteProperty(globalThis, name)
}

// What a file left to do later would be done in the middle of another one.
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
