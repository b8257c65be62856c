// Runs before each test file. A worker goes on to the next file with the packages that it has loaded, which cost most of a
// test; everything else begins anew, so no test needs to tidy up for another file.
import { configure } from '@testing-library/dom'
import { afterAll, afterEach, vi } from 'vitest'

// Screens' tests load their modules while the machine is busy with all others: waiting longer costs a passing test nothing.
configure({ asyncUtilTimeout: 100_000 })

// The modules of this project hold what tests set: hosts, random numbers, the open session.
vi.resetModules()

// What stands in for the browser's database keeps the files of the wallet that ran before.
if ('indexedDB' in globalThis) globalThis.indexedDB = new IDBFactory()

if ('document' in globalThis) {
  const { cleanup } = await import('@testing-library/react')
  afterEach(cleanup)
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
  vi.useRealTimers()
  for (const timer of left) clearTimeout(timer)
  globalThis.setTimeout = begin
  vi.unstubAllGlobals()
  vi.unstubAllEnvs()
  globalThis.localStorage?.clear()
  globalThis.sessionStorage?.clear()
  globalThis.document?.body.replaceChildren()
})
