/*
 * Swaps the global Error for a subclass that notes each instance, loads the engine module afresh,
 * and expects that none was made.
 */
import '../../../test/page-in-node.ts'
import { expect, test, vi } from 'vitest'

test('no error is created while the code of the wallet loads, because its stack takes a phone half a second', async () => {
  const made: string[] = []
  class Counted extends Error {
    constructor(...args: ConstructorParameters<typeof Error>) {
      super(...args)
      made.push(this.message)
    }
  }
  // A module that is already in the cache would not run its top-level code again, and the count
  // would prove nothing.
  vi.resetModules()
  vi.stubGlobal('Error', Counted)
  await import('./engine.ts')
  vi.unstubAllGlobals()
  expect(made).toEqual([])
})
