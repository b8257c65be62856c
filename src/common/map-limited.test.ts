import { expect, test } from 'vitest'
import { mapLimited } from './map-limited.ts'

test('mapLimited keeps the order and the limit, and stops at the first failure', async () => {
  let under = 0
  let most = 0
  const told: number[] = []
  const work = async (n: number) => {
    most = Math.max(most, ++under)
    for (let turns = n % 3; turns >= 0; turns--) await Promise.resolve()
    under--
    return n * 2
  }
  expect(await mapLimited([5, 4, 3, 2, 1], 2, work, (done) => told.push(done))).toEqual([10, 8, 6, 4, 2])
  expect([most, told]).toEqual([2, [1, 2, 3, 4, 5]])

  const begun: number[] = []
  const failing = mapLimited([1, 2, 3, 4, 5, 6], 2, async (n) => {
    begun.push(n)
    if (n === 2) throw new Error('no')
  })
  await expect(failing).rejects.toThrow('no')
  await Promise.resolve()
  expect(begun.length).toBeLessThan(5)
  expect(await mapLimited([], 3, work)).toEqual([])
})
