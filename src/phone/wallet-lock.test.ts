import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { withWalletFile } from './wallet-lock.ts'

const grantedAtOnce = {
  query: async () => ({ held: [] }),
  request: (_: string, __: object, task: () => unknown) => task(),
}

/** Browser locks that are granted only when the test says so. `held` lists the locks that other tabs have. */
function slowLocks(held: { name: string }[]) {
  let grant = () => {}
  const locks = {
    query: async () => ({ held }),
    request: (_: string, { signal }: { signal: AbortSignal }, task: () => unknown) =>
      new Promise((resolve, reject) => {
        signal.onabort = () => reject(signal.reason)
        grant = () => resolve(task())
      }),
  }
  vi.stubGlobal('navigator', { locks })
  return { grant: () => grant() }
}

beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test('a wallet that is open in another tab is refused after two seconds, but a lock that is only slow is waited for', async () => {
  slowLocks([{ name: 'quenrix.wallet-file' }])
  const refused = expect(withWalletFile(async () => 'read')).rejects.toThrow('open in another tab')
  await vi.advanceTimersByTimeAsync(2_000)
  await refused

  const busy = slowLocks([])
  const read = withWalletFile(async () => 'read')
  await vi.advanceTimersByTimeAsync(20_000)
  busy.grant()
  expect(await read).toBe('read')
  expect(vi.getTimerCount()).toBe(0)
})

test('a page that comes back by "Back" loads again, and does not overwrite what another tab has saved', async () => {
  const reload = vi.fn()
  let comesBack = (_: { persisted: boolean }) => {}
  vi.stubGlobal('navigator', { locks: grantedAtOnce })
  vi.stubGlobal('location', { reload })
  vi.stubGlobal('addEventListener', (_: 'pageshow', listener: typeof comesBack) => {
    comesBack = listener
  })
  vi.resetModules()
  const page = await import('./wallet-lock.ts')
  await page.keepWalletFile()
  comesBack({ persisted: false })
  expect(await page.withWalletFile(async () => 'saved')).toBe('saved')

  comesBack({ persisted: true })
  const save = vi.fn()
  await expect(page.withWalletFile(save)).rejects.toThrow('It is opening your wallet again')
  expect([save.mock.calls.length, reload.mock.calls.length]).toEqual([0, 1])
})
