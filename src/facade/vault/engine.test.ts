import '../../../test/page-in-node.ts'
import { expect, test, vi } from 'vitest'

test('no error is made as the code loads: for its stack a browser reads all of that code anew, half a second on a phone', async () => {
  const made: string[] = []
  class Counted extends Error {
    constructor(...args: ConstructorParameters<typeof Error>) {
      super(...args)
      made.push(this.message)
    }
  }
  vi.resetModules()
  vi.stubGlobal('Error', Counted)
  await import('./engine.ts')
  vi.unstubAllGlobals()
  expect(made).toEqual([])
})
