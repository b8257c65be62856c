import '../../../test/page-in-node.ts'
import { expect, test, vi } from 'vitest'
import { phone } from '#phone/phone.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { IDENTITY } from '../../../test/samples.ts'
import { payNetwork } from './pay-network.ts'

test('the network is only paid at a new address once the user has agreed to it', async () => {
  const facade = fakeFacade({
    wallet: { identityAddress: IDENTITY, send: { txid: 'ab'.repeat(32) } as never },
  })
  const pay = (house: string, price = 1_000) =>
    payNetwork({ network: { one: '1One', two: '1Two', house } }, price, {
      kind: 'board',
      of: house,
      by: IDENTITY.address,
    })
  const said = vi.spyOn(phone.dialogs, 'confirm').mockResolvedValue(false)
  // The first price is too small for a share, so only the second payment pays the house. Its address is already known
  // from the first answer.
  await pay('1House', 50)
  await pay('1House')
  for (const _ of ['once', 'again']) await expect(pay('1Thief')).rejects.toThrow('Nothing was paid')
  expect([said.mock.calls.length, facade.argsOf('wallet.send').length]).toEqual([2, 2])
  said.mockResolvedValue(true)
  await pay('1Thief')
  expect(facade.argsOf('wallet.send')).toHaveLength(3)
})
