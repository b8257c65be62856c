/*
 * Checks what stays stored after a transaction is handed on, and how the visible list grows and
 * makes room. The fake wallet's answer decides the first; the second needs no wallet, because
 * withHeard works on the list alone.
 */
import '../../../test/page-in-node.ts'
import { beforeEach, expect, test } from 'vitest'
import { fromHex } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { type Heard, handOn, keep, keptHeard, withHeard } from './heard.ts'

/** A transaction with one output of this many satoshis, at most 255. */
const payment = (satoshis: number) =>
  fromHex(
    `0100000001${'ab'.repeat(32)}0000000000ffffffff01${satoshis.toString(16).padStart(2, '0')}${'00'.repeat(7)}015100000000`,
  )

beforeEach(() => localStorage.clear())

// The last value is how many transactions remain stored: only a missing answer keeps the one
// there.
test.each([
  ['is kept while no network answers', new Failure('busy', 'No line.'), 1],
  ['is forgotten when the miners refuse it', new Failure('refused', 'Spent.'), 0],
  ['is forgotten when the miners have it', 'cd'.repeat(32), 0],
])('a payment that was heard by radio %s', async (_, radioBroadcast, left) => {
  fakeFacade({ wallet: { radioBroadcast } })
  const [one] = withHeard([], payment(5)) as [Heard]
  keep(one)
  await handOn(one)
  expect(keptHeard()).toHaveLength(left)
})

test('each payment that was heard is listed once, and only pushes out those that are done, never those that wait', () => {
  let list: readonly Heard[] = withHeard([], payment(99))
  for (let satoshis = 1; satoshis <= 25; satoshis++) {
    const [newest, ...others] = withHeard(list, payment(satoshis)) as [Heard]
    list = [{ ...newest, state: 'sent' }, ...others]
  }
  expect(withHeard(list, payment(25))).toBe(list)
  // From the 20th payment on, each new one pushes out the oldest sent one, so 1 to 6 are gone. The
  // 99 is older still but waits, so it stays last.
  expect([list[0]?.tx.total, list.at(-1)?.tx.total, list.length]).toEqual([25, 99, 20])
  const waiting = list.map((one) => ({ ...one, state: 'late' as const }))
  expect(withHeard(waiting, payment(26))).toHaveLength(21)
  // Repeats the 20 waiting ones up to the limit of 200; payment 26 isn't among them.
  const most = Array.from({ length: 200 }, () => waiting)
    .flat()
    .slice(0, 200)
  expect(() => withHeard(most, payment(26))).toThrow('Hand on the ones waiting here first')
})
