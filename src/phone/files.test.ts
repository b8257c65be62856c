/*
 * Runs the same tests on the browser, memory and phone versions of `Files`, so that all three
 * treat missing, replaced and moved files alike. IndexedDB comes from a fake, and the phone
 * version talks to a mocked plugin that keeps its texts in a map. Two further tests cover one
 * version each: opening a lost database again, and failures planned for a chosen step.
 */
import 'fake-indexeddb/auto'
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { browserFiles } from './browser-files.ts'
import { memoryFiles } from './memory-files.testing.ts'
import { nativeFiles } from './native-files.ts'

/** Stands in for the files plugin. As on some phones, it refuses to replace a file by moving another one there. */
vi.mock('@capacitor/filesystem', () => {
  const texts = new Map<string, string>()
  const stored = (path: string): string => {
    const text = texts.get(path)
    // `nativeFiles` knows a missing file by words such as "does not exist" in the message. With
    // other words, its reads would throw instead of giving null.
    if (text === undefined) throw new Error(`'readFile' failed because file at '/data/${path}' does not exist.`)
    return text
  }
  const Filesystem = {
    readFile: async ({ path }: { path: string }) => ({ data: stored(path) }),
    stat: async ({ path }: { path: string }) => ({ size: Buffer.byteLength(stored(path)) }),
    writeFile: async ({ path, data }: { path: string; data: string }) => void texts.set(path, data),
    async deleteFile({ path }: { path: string }) {
      // Called only for its error, which a missing file must cause here too.
      stored(path)
      texts.delete(path)
    },
    readdir: async () => ({ files: [...texts.keys()].map((name) => ({ name, type: 'file' })) }),
    async rename({ from, to }: { from: string; to: string }) {
      const text = stored(from)
      // This error sends `nativeFiles.rename` down its longer path, where the old file is moved
      // aside first.
      if (texts.has(to)) throw new Error('The file already exists.')
      texts.set(to, text)
      texts.delete(from)
    },
  }
  return { Filesystem, Directory: { Data: 'DATA' }, Encoding: { UTF8: 'utf8' } }
})

const folders = [
  ['browser', () => browserFiles()],
  ['memory', () => memoryFiles()],
  ['phone', () => nativeFiles()],
] as const

describe.each(folders)('files in the %s', (_, open) => {
  // Opened once for the whole group, so the tests share a folder and each must start by emptying
  // it.
  const files = open()
  beforeEach(async () => {
    for (const name of await files.list()) await files.remove(name)
  })

  test('a file is written, measured, replaced and removed', async () => {
    await files.write('a.json', 'one')
    await files.write('a.json', 'zwölf €')
    expect(await files.read('a.json')).toBe('zwölf €')
    // The text has 7 characters but 10 bytes in UTF-8, so a version that mixed the two units would
    // fail here.
    expect(await files.size('a.json')).toBe(files.measure('zwölf €'))
    await files.remove('a.json')
    await files.remove('a.json')
    expect([await files.read('a.json'), await files.size('a.json'), await files.list()]).toEqual([null, null, []])
  })

  test('a move replaces the file under the new name', async () => {
    await files.write('next', 'new')
    await files.write('vault', 'old')
    // On the mocked phone, "vault" goes to "vault.replaced", "next" becomes "vault", and the file
    // put aside is removed. The list below would show one left behind.
    await files.rename('next', 'vault')
    expect([await files.read('vault'), await files.list()]).toEqual(['new', ['vault']])
    // In the browser version, going on with equal names would store the text and then delete it.
    await files.rename('vault', 'vault')
    expect(await files.read('vault')).toBe('new')
  })

  test('a move of a missing file fails, and the file under the new name stays', async () => {
    await files.write('vault', 'old')
    await expect(files.rename('next', 'vault')).rejects.toThrow('does not exist')
    expect(await files.read('vault')).toBe('old')
  })
})

test('files can still be written after the browser has closed its database', async () => {
  const files = browserFiles()
  await files.write('a', '1')
  // Deleting the database closes our connection, just as a newer version of the app in another tab would.
  await new Promise((resolve) => {
    // Success comes only once the open connection has closed, so the promise would hang if
    // `browserFiles` kept it.
    indexedDB.deleteDatabase('quenrix.files').onsuccess = resolve
  })
  expect(await files.read('a')).toBe(null)
  await files.write('a', '2')
  expect(await files.read('a')).toBe('2')
})

test('files in memory can act out a full disk or a power cut at a chosen step', async () => {
  const files = memoryFiles({ a: 'text' })
  files.failAt(2)
  await files.write('b', '1')
  await expect(files.write('c', '2')).rejects.toThrow('The disk is full.')
  // Two changes have been counted, so the cut falls on the third. Half of 11 characters is 5.5,
  // which `slice` rounds down to 5: "longe".
  files.cutAt(1, 'half-written')
  await expect(files.write('a', 'longer text')).rejects.toThrow('power')
  await expect(files.read('a')).rejects.toThrow('power')
  files.powerOn()
  expect(await files.read('a')).toBe('longe')
})
