import 'fake-indexeddb/auto'
import '../../../test/page-in-node.ts'
import { expect, test, vi } from 'vitest'

/** The app on a page that was just loaded. */
async function load() {
  vi.resetModules()
  const [storage, disk, large] = await Promise.all([
    import('./storage.ts'),
    import('./on-disk.ts'),
    import('./large-notes.ts'),
  ])
  return { ...storage, ...disk, ...large }
}

test('after a crash, the browser gets back what it lost, and what is newer stays', async () => {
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

  // The browser's store is newer than the database now, so nothing of it may be replaced.
  after.writeStored('chips', '12')
  const next = await load()
  await next.keepOnDisk()
  expect(next.readStored('chips')).toBe('12')
})

test('text that a full disk refused is written with the next change', async () => {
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

const ownKeys = (key: string): boolean => !key.startsWith('quenrix.')

/** Leaves only `written` in the browser's store, as after a crash of the browser. */
function dieWith(written: Record<string, string>): void {
  localStorage.clear()
  for (const [key, text] of Object.entries(written)) localStorage.setItem(key, text)
}

test('the older text of another tab, written to the disk later, does not replace the newer one', async () => {
  const one = await load()
  const other = await load()
  await one.keepOnDisk()
  await one.storedOnDisk()
  const written = one.allStored()
  // This tab is still at its lock screen, so it does not write to the disk yet.
  other.writeStored('look', 'dark')
  one.writeStored('look', 'light')
  await one.storedOnDisk()
  await other.keepOnDisk()
  await other.storedOnDisk()

  dieWith(written)
  const after = await load()
  await after.keepOnDisk()
  expect(after.readStored('look')).toBe('light')
})

test('after a crash, only what was stored since somebody cleared the browser store comes back', async () => {
  localStorage.clear()
  const page = await load()
  await page.keepOnDisk()
  page.writeStored('chips', '5')
  await page.storedOnDisk()
  localStorage.clear()
  page.writeStored('draft', 'short')
  await page.storedOnDisk()
  const written = page.allStored()
  page.writeStored('draft', 'long')
  await page.storedOnDisk()

  dieWith(written)
  const after = await load()
  await after.keepOnDisk()
  expect(after.allStored(ownKeys)).toEqual({ draft: 'long' })
})

test('nothing counts as on the disk while the database cannot be read, and what was lost still comes back later', async () => {
  const page = await load()
  await page.keepOnDisk()
  await page.storedOnDisk()
  const written = page.allStored()
  page.writeStored('chips', '7')
  await page.storedOnDisk()

  dieWith(written)
  const after = await load()
  const broken = vi.spyOn(indexedDB, 'open').mockImplementation(() => {
    throw new DOMException('locked', 'UnknownError')
  })
  const opening = after.keepOnDisk()
  after.writeStored('bet', '1')
  await expect(after.storedOnDisk()).rejects.toThrow('locked')
  await opening
  await expect(after.storedOnDisk()).rejects.toThrow('locked')
  broken.mockRestore()
  await after.storedOnDisk()
  expect([after.readStored('chips'), after.readStored('bet')]).toEqual(['7', '1'])
})

test('text that was stored just before the user left the app is on the disk at once', async () => {
  const page = await load()
  await page.keepOnDisk()
  await page.storedOnDisk()
  const written = page.allStored()
  page.writeStored('draft', 'the last word')
  window.dispatchEvent(new Event('visibilitychange'))
  await new Promise((done) => setTimeout(done, 200))

  dieWith(written)
  const after = await load()
  await after.keepOnDisk()
  expect(after.readStored('draft')).toBe('the last word')
})

test('a large note is there at the next start, unless it was dropped', async () => {
  const page = await load()
  for (const txid of ['ab', 'cd']) page.keepLarge(txid, { tx: txid })
  page.dropLarge((txid) => txid === 'cd')
  await page.notesOnDisk()
  const after = await load()
  await after.keepOnDisk()
  expect(['ab', 'cd'].map(after.largeNote)).toEqual([undefined, { tx: 'cd' }])
})
