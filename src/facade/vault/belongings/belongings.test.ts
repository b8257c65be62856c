import 'fake-indexeddb/auto'
import '../../../../test/page-in-node.ts'
import { expect, test, vi } from 'vitest'
import { allStored } from '#common/storage/storage.ts'
import { putDown } from './belongings.ts'

test('data that was taken from a wallet file is still there if the browser dies right after that', async () => {
  const written = allStored()
  await putDown({ belongings: new Map([['quenrix.tod.tea', '{"cups":5}']]), shelves: new Map() })

  localStorage.clear()
  for (const [key, text] of Object.entries(written)) localStorage.setItem(key, text)
  vi.resetModules()
  await (await import('#common/storage/on-disk.ts')).keepOnDisk()
  expect(localStorage.getItem('quenrix.tod.tea')).toBe('{"cups":5}')
})
