// A phone that crashes: its disk knows the names of files at once, and their bytes half a minute later.
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Files } from '#phone/files.ts'
import { makeVaultStore } from './store.ts'

/** More rounds: `CUTS=30000 npx vitest run src/facade/vault/power-cuts.test.ts`. */
const CUTS = Number(process.env.CUTS ?? 3000)
const ON_DISK_AFTER_MS = 30_000
const MINUTE = 60_000

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const wallet = (save: number) => JSON.stringify({ version: 1, ciphertext: String(save) })

/** The same at every run. */
function draws(seed: number): () => number {
  let state = seed
  return () => {
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0
    return state / 2 ** 32
  }
}

interface Stored {
  text: string
  at: number
}

/** The phone's files plugin: no write waits for the disk, and a move first deletes what stands under the new name. */
function phoneDisk() {
  const names = new Map<string, Stored>()
  const files: Files = {
    read: async (name) => names.get(name)?.text ?? null,
    size: async (name) => names.get(name)?.text.length ?? null,
    writtenAt: async (name) => names.get(name)?.at ?? null,
    measure: (text) => text.length,
    write: async (name, text) => void names.set(name, { text, at: Date.now() }),
    remove: async (name) => void names.delete(name),
    list: async () => [...names.keys()],
    async rename(from, to) {
      const stored = names.get(from)
      if (!stored) throw new Error('does not exist')
      names.delete(from)
      names.set(to, stored)
    },
  }
  const crash = () => {
    for (const stored of names.values()) if (Date.now() - stored.at < ON_DISK_AFTER_MS) stored.text = ''
  }
  return { files, crash }
}

test(`${CUTS} crashes at any moment: no wallet older than half a minute is lost, nor more than a minute of changes`, async () => {
  const draw = draws(7)
  const lost: number[] = []
  const missing: number[] = []
  for (let cut = 0; cut < CUTS; cut++) {
    const { files, crash } = phoneDisk()
    let store = makeVaultStore(files)
    const savedAt: number[] = []
    for (let save = 0; save < 12; save++) {
      // The app was ended and started again.
      if (draw() < 0.1) store = makeVaultStore(files)
      await store.save(wallet(save))
      savedAt.push(Date.now())
      vi.setSystemTime(Date.now() + ([200, 3_000, 20_000, 100_000][Math.floor(draw() * 4)] ?? 0))
    }
    crash()
    const opened = await makeVaultStore(files)
      .open()
      .catch(() => null)
    const [first = 0] = savedAt
    if (!opened) lost.push(Date.now() - first)
    // What was saved after the copy that opens is gone.
    else missing.push(Date.now() - (savedAt[Number(opened.file.ciphertext) + 1] ?? Date.now()))
  }
  expect(Math.max(0, ...lost)).toBeLessThan(ON_DISK_AFTER_MS)
  expect(Math.max(...missing)).toBeLessThanOrEqual(MINUTE)
})

test('a file that the phone does not give for a moment is not replaced by an older one', async () => {
  const { files } = phoneDisk()
  await makeVaultStore(files).save(wallet(1))
  vi.setSystemTime(Date.now() + MINUTE)
  await makeVaultStore(files).save(wallet(2))

  let busy = true
  const store = makeVaultStore({
    ...files,
    read: async (name) => {
      if (busy && name === 'vault.json') throw new Error('out of memory')
      return files.read(name)
    },
  })
  const opening = store.open()
  await vi.runAllTimersAsync()
  expect(await opening).toMatchObject({ from: 'backup', file: { ciphertext: '1' }, mended: false })
  busy = false
  await expect(store.save(wallet(3))).rejects.toThrow('Lock the wallet and open it again.')
  expect(await store.open()).toMatchObject({ from: 'vault', file: { ciphertext: '2' } })
  await store.save(wallet(3))
  expect(await store.open()).toMatchObject({ file: { ciphertext: '3' } })
})
