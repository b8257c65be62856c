import 'fake-indexeddb/auto'
import '../../../test/page-in-node.ts'
import { expect, test, vi } from 'vitest'

/** The app on a page that was just loaded. */
async function load() {
  vi.resetModules()
  const [storage, disk] = await Promise.all([import('./storage.ts'), import('./on-disk.ts')])
  return { ...storage, ...disk }
}

test('a browser that died gets back what it lost, and nothing that is newer', async () => {
  const before = await load()
  before.writeStored('chips', '5')
  before.writeStored('bet', '1')
  await before.keepOnDisk()
  await before.storedOnDisk()
  const written = before.allStored()
  before.writeStored('chips', '9')
  before.writeStored('bet', null)
  before.writeStored('look', 'dark')
  await before.storedOnDisk()

  localStorage.clear()
  for (const [key, text] of Object.entries(written)) localStorage.setItem(key, text)
  const after = await load()
  after.writeStored('look', 'light')
  await after.keepOnDisk()
  expect(after.allStored((key) => !key.startsWith('quenrix.'))).toEqual({ chips: '9', look: 'light' })

  // Nothing was lost now, though the disk is a moment behind.
  after.writeStored('chips', '12')
  const next = await load()
  await next.keepOnDisk()
  expect(next.readStored('chips')).toBe('12')
})

test('what a full disk refused is written with the next change', async () => {
  const page = await load()
  await page.keepOnDisk()
  await page.storedOnDisk()
  const written = page.allStored()
  page.writeStored('draft', 'long')
  const full = vi.spyOn(indexedDB, 'open').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError')
  })
  await expect(page.storedOnDisk()).rejects.toThrow('full')
  full.mockRestore()
  page.writeStored('look', 'dark')
  await page.storedOnDisk()

  localStorage.clear()
  for (const [key, text] of Object.entries(written)) localStorage.setItem(key, text)
  const after = await load()
  await after.keepOnDisk()
  expect(after.readStored('draft')).toBe('long')
})
