import 'fake-indexeddb/auto'
import { expect, test, vi } from 'vitest'
import { readShelves } from './shelves.ts'

test('a database that never answers does not hold up whoever starts over', async () => {
  vi.useFakeTimers()
  vi.spyOn(indexedDB, 'open').mockReturnValue({} as IDBOpenDBRequest)
  const taken = readShelves()
  await vi.advanceTimersByTimeAsync(60_000)
  vi.useRealTimers()
  expect(await taken).toEqual({})
})
