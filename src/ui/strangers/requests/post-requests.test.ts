import '../../../../test/page-in-node.ts'
import { expect, test, vi } from 'vitest'
import { fakeFacade } from '../../../../test/fake-facade.ts'
import { postRequests } from './post-requests.ts'
import type { Asking } from './request.ts'

test('the user is asked once whether a page may know who they are, and again for each other identity', async () => {
  const facade = fakeFacade()
  const ask = vi.fn(async () => true)
  const page: Asking = { name: '"Tea"', address: 'tod:tea', ask, tell: () => {}, gone: new AbortController().signal }
  const asked: number[] = []
  for (const address of ['1Ann', '1Ann', '1Bob']) {
    facade.set({ wallet: { identityAddress: { address, pub: '' } } })
    expect(await postRequests.who.answer({}, page)).toEqual({ value: { address } })
    asked.push(ask.mock.calls.length)
  }
  expect(asked).toEqual([1, 1, 2])
})
