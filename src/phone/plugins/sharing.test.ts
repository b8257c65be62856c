import { expect, test, vi } from 'vitest'
import { nativeSharing } from './sharing.ts'

const HOUR = 3_600_000
/** The files in the phone's cache folder, by path. */
const files = vi.hoisted(() => new Map<string, string>())

vi.mock('@capacitor/filesystem', () => ({
  Directory: { Cache: 'CACHE' },
  Filesystem: {
    writeFile: async ({ path, data }: { path: string; data: string }) => {
      files.set(path, data)
      return { uri: path }
    },
    rmdir: async ({ path }: { path: string }) => {
      for (const name of files.keys()) if (name.startsWith(`${path}/`)) files.delete(name)
    },
    readdir: async ({ path }: { path: string }) => ({
      files: [...files.keys()].filter((name) => name.startsWith(path)).map((name) => ({ name: name.split('/')[1] })),
    }),
  },
}))
vi.mock('@capacitor/share', () => ({ Share: { share: async () => ({}) } }))

test('a shared file is deleted after an hour, even if more is shared or the app starts again in between', async () => {
  vi.useFakeTimers({ now: 1_800_000_000_000 })
  const share = (name: string) => nativeSharing.shareFile({ name, bytes: new Uint8Array(3), title: name })
  const left = () => [...files.keys()].map((path) => path.split('/')[2])
  await share('words.txt')
  await vi.advanceTimersByTimeAsync(HOUR / 2)
  await share('wallet.json')
  expect(left()).toEqual(['words.txt', 'wallet.json'])
  await vi.advanceTimersByTimeAsync(HOUR / 2)
  await vi.waitFor(() => expect(left()).toEqual(['wallet.json']))

  // The app ends before the hour is over, and starts again.
  vi.useFakeTimers({ now: Date.now() + HOUR / 4 })
  await nativeSharing.dropOldFiles()
  await vi.advanceTimersByTimeAsync(1)
  expect(left()).toEqual(['wallet.json'])
  await vi.advanceTimersByTimeAsync(HOUR / 4)
  await vi.waitFor(() => expect(left()).toEqual([]))
  vi.useRealTimers()
})
