import '../../../test/page-in-node.ts'
import { expect, test, vi } from 'vitest'
import { phone } from '#phone/phone.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { payNetwork } from './pay-network.ts'

test('another address than before is paid after a yes, and asked about until then', async () => {
  const facade = fakeFacade({ wallet: { send: { txid: 'ab'.repeat(32) } as never } })
  const pay = (house: string) =>
    payNetwork({ network: { one: '1One', two: '1Two', house } }, 1_000, { kind: 'board', of: house })
  await pay('1House')
  const said = vi.spyOn(phone.dialogs, 'confirm').mockResolvedValue(false)
  for (const _ of ['once', 'again']) await expect(pay('1Thief')).rejects.toThrow('Nothing was paid')
  expect([said.mock.calls.length, facade.argsOf('wallet.send').length]).toEqual([2, 1])
  said.mockResolvedValue(true)
  await pay('1Thief')
  expect(facade.argsOf('wallet.send')).toHaveLength(2)
})
