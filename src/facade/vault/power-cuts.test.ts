// A phone that crashes at any moment, and is full at times. Its disk knows the names of files at once, and gets their bytes
// up to half a minute later.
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

/** The phone's files plugin: no write waits for the disk, and a move first deletes the file that has the new name. */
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
      // After some crashes, the files had reached the disk early; after others, they would have needed all of the time.
      const inTime = draw() < 0.5 ? 1 : draw()
      for (const [name, text] of memory.texts)
        if (performance.now() - (writtenAt.get(name) ?? Number.NEGATIVE_INFINITY) < inTime * ON_DISK_AFTER_MS)
          memory.texts.set(name, draw() < 0.5 ? '' : '\0'.repeat(text.length))
      // Whatever is left after a crash was on the disk.
      writtenAt.clear()
      // The phone takes a while to start again.
      pass(draw() * MINUTE)
    },
  }
}

const pick = <Item>(draw: Draw, items: readonly Item[]): Item => items[Math.floor(draw() * items.length)] as Item

/** A phone that is used, killed and started again until it has crashed some times; each save is numbered. */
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
      // Nobody can know how the clock was set between two runs.
      if (!isOddClock && draw() < 0.1) {
        store = makeVaultStore(disk.files)
        await store.open()
      }
      // The last save is cut short at one of its steps, or the power goes some time after it.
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
      // A phone that finds a network may be told a different time.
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
