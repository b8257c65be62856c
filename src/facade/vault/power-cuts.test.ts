// Saves wallets on a phone that crashes at any moment and is sometimes full. Its disk knows the name of a file at once,
// but it can take half a minute until the file's bytes are there.
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type Draw, mulberry32 } from '#common/seeded.ts'
import type { Files } from '#phone/files.ts'
import { memoryFiles } from '#phone/memory-files.testing.ts'
import { makeVaultStore } from './store.ts'

/** How many crashes to try. To try more: `CUTS=100000 npx vitest run src/facade/vault/power-cuts.test.ts`. */
const CUTS = Number(process.env.CUTS ?? 3000)
const ON_DISK_AFTER_MS = 30_000
const MINUTE = 60_000

beforeEach(() => void vi.useFakeTimers({ toFake: ['Date', 'performance'] }))
afterEach(() => void vi.useRealTimers())

const wallet = (save: number) => JSON.stringify({ version: 1, ciphertext: String(save) })
const pass = (ms: number) => void vi.advanceTimersByTime(Math.round(ms))

const NO_ROOM = new Error('The disk is full.')

/** Files as on a phone: no write waits for the disk, and a move first deletes the file that has the new name. */
function phoneDisk(draw: Draw) {
  const memory = memoryFiles()
  const isOftenFull = draw() < 0.5
  /** When each file was written, by a clock that the user cannot set. */
  const writtenAt = new Map<string, number>()
  const files: Files = {
    ...memory,
    async write(name, text) {
      if (isOftenFull && draw() < 0.3) throw NO_ROOM
      writtenAt.set(name, performance.now())
      await memory.write(name, text)
    },
    async rename(from, to) {
      if ((await memory.size(to)) !== null) await memory.remove(to)
      await memory.rename(from, to)
      const at = writtenAt.get(from)
      if (at === undefined) writtenAt.delete(to)
      else writtenAt.set(to, at)
    },
  }
  return {
    files,
    cutAt: memory.cutAt,
    async crash() {
      memory.powerOn()
      // For half of the crashes, the disk needs the full time to write a file. For the others, it is faster.
      const inTime = draw() < 0.5 ? 1 : draw()
      for (const [name, text] of memory.texts)
        if (performance.now() - (writtenAt.get(name) ?? Number.NEGATIVE_INFINITY) < inTime * ON_DISK_AFTER_MS)
          memory.texts.set(name, draw() < 0.5 ? '' : '\0'.repeat(text.length))
      // Files that are still whole after a crash are safe on the disk.
      writtenAt.clear()
      // The phone takes a while to start again.
      pass(draw() * MINUTE)
    },
  }
}

const pick = <Item>(draw: Draw, items: readonly Item[]): Item => items[Math.floor(draw() * items.length)] as Item

/**
 * Uses a phone until it has crashed `crashes` times or lost its wallet, and returns how often it has crashed. Between
 * crashes, the app is restarted now and then. The saves are numbered.
 */
async function life(draw: Draw, crashes: number) {
  const disk = phoneDisk(draw)
  let store = makeVaultStore(disk.files)
  /** The saves whose changes the wallet should still have. */
  let saves: { save: number; at: number }[] = []
  let save = 0
  const isOddClock = draw() < 0.3
  for (let crash = 0; crash < crashes; crash++) {
    const pace = pick(draw, [[200], [3_000], [200, 3_000, 20_000], [200, 3_000, 20_000, 100_000]])
    const last = 1 + Math.floor(draw() * 40)
    for (let i = 0; i <= last; i++) {
      // Don't restart the app if the clock changes in this run: after a restart, nobody could know how old a file is.
      if (!isOddClock && draw() < 0.1) {
        store = makeVaultStore(disk.files)
        await store.open()
      }
      // Either the last save is cut short at one of its steps, or the phone crashes some time after it.
      if (i === last && draw() < 0.5) disk.cutAt(1 + Math.floor(draw() * 8), pick(draw, ['before', 'half-written']))
      save += 1
      saves.push({ save, at: performance.now() })
      const isDone = await store.save(wallet(save)).then(
        () => true,
        (error: unknown) => {
          if (error === NO_ROOM) saves.pop()
          return false
        },
      )
      if (isDone) pass(5 + draw() * pick(draw, pace))
      // The network may correct the phone's clock.
      if (isOddClock && draw() < 0.1) vi.setSystemTime(Date.now() + draw() * 120 * MINUTE)
    }
    const at = performance.now()
    await disk.crash()
    store = makeVaultStore(disk.files)
    const opened = await store.open().catch(() => null)
    const first = saves[0]?.at ?? at
    if (!opened) {
      expect(at - first, 'age of the wallet that was lost').toBeLessThan(ON_DISK_AFTER_MS)
      return crash + 1
    }
    const found = Number(opened.file.ciphertext)
    const missing = saves.find((one) => one.save > found)
    expect(at - (missing?.at ?? at), 'age of the first change that was lost').toBeLessThan(MINUTE)
    saves = saves.filter((one) => one.save <= found)
    expect(saves.at(-1)?.save).toBe(found)
  }
  return crashes
}

test(`${CUTS} crashes: no wallet older than half a minute is lost, nor more than the last minute of changes`, async () => {
  const draw = mulberry32(7)
  for (let cuts = 0; cuts < CUTS; ) cuts += await life(draw, 5)
})
