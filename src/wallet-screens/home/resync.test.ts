// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import type { PublicSource } from '#common/types/wallet.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { sampleState } from '../../../test/samples.ts'
import { resyncWallet } from './resync.ts'

/**
 * Only `inStep` matters to the resync; the other values are filler.
 */
const standing = (inStep: boolean | null) => ({
  sourceId: '',
  userId: 1,
  twetchSats: 1,
  twetchCoins: 1,
  chainSats: 1,
  zevizOats: 0,
  inStep,
  checkedAt: 0,
})
const synced = (inStep: boolean) => ({
  before: standing(false),
  after: standing(inStep),
  asked: true,
  askedStatus: 200,
  looked: 0,
  told: 0,
  toldOk: 0,
})
/**
 * Counts as a failure, unlike the next error, whose text matches "not a twetch account" in any
 * letter case.
 */
const silent = new Error('Twetch did not answer.')
const unknown = new Error('That wallet is Not A Twetch Account Twetch has named.')

// Each account is in step with Twetch (true), out of step (false), or can't be read (an error).
test.each<[string, (boolean | Error)[], number, string]>([
  ['no accounts', [], 0, 'Resynced.'],
  ['all in step', [true], 2, 'Resynced. 2 NFTs Twetch lists for your account are in the wallet now.'],
  ['one mended', [false], 0, 'Resynced. Twetch is back in step.'],
  ['an unknown account', [unknown], 0, 'Resynced.'],
  ['a silent account', [silent], 0, 'Resynced. Twetch did not answer; try again in a moment.'],
  [
    'one mended, one silent',
    [false, silent],
    0,
    'Resynced, and Twetch is back in step for one account; Twetch did not answer for another. Try again in a moment.',
  ],
])('the user reads how a resync ended: %s', async (_, accounts, added, outcome) => {
  const state = sampleState()
  // The second sample source lends the fields that `mayBeTwetch` checks, such as `kind` and
  // `role`.
  const [, imported] = state.sources
  // The index becomes the id, so that `answerOf` can find the account's answer again. With a
  // `userId` already set, the resync skips `twetchLookup`.
  const sources = accounts.map(
    (__, index) => ({ ...imported, id: String(index), origin: 'twetch', twetch: { userId: 7 } }) as PublicSource,
  )
  // Must be `??`, since `||` would turn false, an account out of step, into a silent one.
  const answerOf = (id: string) => accounts[Number(id)] ?? silent
  fakeFacade({
    wallet: {
      state,
      refresh: { ...state, sources },
      // The error is returned, not thrown; the "silent" cases need it to reach the resync as a
      // rejection.
      twetchStanding: (id) => {
        const answer = answerOf(id)
        return answer instanceof Error ? answer : standing(answer)
      },
      syncTwetch: synced(true),
      twetchTokens: { added, state },
    },
  })
  expect(await resyncWallet()).toBe(outcome)
})

// The warning comes with a state that was returned normally, so it is `ensureRead` that turns it
// into a rejection, before any Twetch account is asked.
test('a resync fails if the chain could not be read', async () => {
  const refreshWarning = "Could not read this wallet's coins from the chain (no answer)."
  fakeFacade({ wallet: { refresh: { ...sampleState(), refreshWarning } } })
  await expect(resyncWallet()).rejects.toThrow(refreshWarning)
})
