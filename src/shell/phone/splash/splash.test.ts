// @vitest-environment happy-dom
import { afterEach, expect, test } from 'vitest'
import { useRequest as answerRequests } from '#common/request.ts'
import { fakeFacade } from '../../../../test/fake-facade.ts'
import { type Check, checkLine, runChecks } from './checks.ts'
import { type BootMode, isOver, STILL_SECONDS } from './timing.ts'

/**
 * Does nothing until `linesFor` stores the function that undoes its answers. `afterEach` calls it
 * through an arrow function, to get the present value and not this first one.
 */
let putBack = () => {}
afterEach(() => putBack())

/** Returns the last text of each line, once everything is checked. */
async function linesFor(answers: Record<string, unknown>, address: string | Error): Promise<string[]> {
  // A path without an answer throws a TypeError, as `fetch` does when the network fails.
  putBack = answerRequests(async (url) => {
    const body = answers[new URL(url).pathname]
    if (body === undefined) throw new TypeError('no network')
    return Response.json(body)
  })
  fakeFacade({ wallet: { identityAddress: address instanceof Error ? address : { address, pub: '02' } } })
  // A Map keeps a key at its first place when its value is replaced, so HOST stays on top although
  // it is told twice.
  const checks = new Map<string, Check>()
  await runChecks((check) => void checks.set(check.key, check))
  // The measured time differs from run to run, so it is replaced by a fixed one.
  return [...checks.values()].map(checkLine).map((line) => line.replace(/\d+ ms/, '7 ms'))
}

// The owned list mixes a plain number, an object and a text that is no number: the line must show
// the first two in rising order and leave out the third.
test('the start screen says what it found out about the network, the key and the numbers', async () => {
  expect(
    await linesFor(
      { '/api/network': { members: 12, posts: 3456 }, '/api/owned/1Abcdefghijk': { owned: [7, { number: 2 }, 'x'] } },
      '1Abcdefghijk',
    ),
  ).toEqual([
    'HOST.... answered in 7 ms [ OK ]',
    'NET..... 12 people with a number · 3,456 records on chain [ OK ]',
    'KEY..... 1Abcdefghi… open [ OK ]',
    'NUMBERS. #2 #7 [ OK ]',
  ])
})

// NET is missing because the reader gave nothing to report, and NUMBERS because the checks stop
// when there is no address.
test('the start screen goes on, and says so, if the reader is silent and no wallet is open', async () => {
  expect(await linesFor({}, new Error('unlock first'))).toEqual([
    'HOST.... no answer. keys still work; the network does not [FAIL]',
    'KEY..... no wallet open [FAIL]',
  ])
})

/**
 * Mode, seconds, checked, and whether it is over. The pairs lie on both sides of a limit: once
 * checked, "quick" ends at 2.5 s and "full" at 4.4 s, while "terminal" is over at 7 s even
 * unchecked.
 */
const endings: [BootMode, number, boolean, boolean][] = [
  ['quick', 2.4, true, false],
  ['quick', 2.5, true, true],
  ['full', 4.3, true, false],
  ['full', 4.4, true, true],
  ['full', 6.9, false, false],
  ['terminal', 7, false, true],
  ['quick', STILL_SECONDS, false, false],
  ['quick', STILL_SECONDS, true, true],
  ['full', STILL_SECONDS, true, false],
]
test.each(endings)('the start screen "%s" at %d s, checked: %s, is over: %s', (mode, seconds, checked, over) =>
  expect(isOver(mode, seconds, checked)).toBe(over),
)
