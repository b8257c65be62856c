import '../../../test/page-in-node.ts'
import { afterEach, expect, test, vi } from 'vitest'
import { keepRoom, readStored, writeNote, writeStored } from './storage.ts'

const PIECES = 'quenrix.piecemeta.v1'

afterEach(() => {
  vi.restoreAllMocks()
  localStorage.clear()
})

/** Makes the browser's store take at most this many characters. */
function limitStore(most: number): void {
  const put = localStorage.setItem
  vi.spyOn(localStorage, 'setItem').mockImplementation((key, text) => {
    const others = Array.from({ length: localStorage.length }, (_, at) => localStorage.key(at) ?? '')
    const taken = others
      .filter((other) => other !== key)
      .reduce((sum, other) => sum + (readStored(other) ?? '').length, 0)
    if (taken + text.length > most) throw new DOMException('full', 'QuotaExceededError')
    put(key, text)
  })
}

test('a full store makes room for a payment by dropping only what can be read again', () => {
  limitStore(1_000)
  expect(writeStored('letters', 'l'.repeat(600))).toBe(true)
  expect(writeStored(PIECES, 'p'.repeat(390))).toBe(true)
  expect(writeStored(PIECES, 'p'.repeat(500))).toBe(false)
  expect(readStored(PIECES)).toHaveLength(390)

  expect(writeStored('payment', 'x'.repeat(100))).toBe(true)
  expect(readStored(PIECES)).toBeNull()
  expect(writeStored('payment', 'x'.repeat(500))).toBe(false)
  expect([readStored('payment'), readStored('letters')?.length]).toEqual(['x'.repeat(100), 600])
})

test('the note of a payment uses the room that is kept for it, and leaves the names of pieces alone', () => {
  limitStore(20_400)
  keepRoom()
  writeStored(PIECES, 'p'.repeat(4_000))
  expect(writeNote('payment', 'x'.repeat(3_000))).toBe(true)
  expect(readStored(PIECES)).toHaveLength(4_000)
})

test('a cache that fills the store gets none of the room that is kept for payments', () => {
  limitStore(40_000)
  keepRoom()
  const fillUp = () => {
    for (let size = 4_096; size >= 1; size /= 2)
      while (writeStored('cache', (readStored('cache') ?? '') + 'c'.repeat(size))) {}
  }
  fillUp()
  const kept = readStored('cache')?.length
  for (let payments = 0; payments < 20; payments++) {
    expect(writeNote('payment', 'x'.repeat(2_700))).toBe(true)
    fillUp()
    writeNote('payment', '[]')
    fillUp()
  }
  expect(readStored('cache')).toHaveLength(kept ?? 0)
})
