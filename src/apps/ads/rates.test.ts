import '../../../test/page-in-node.ts'
import { expect, test, vi } from 'vitest'
import { phone, usePhone as putPhone } from '#phone/phone.ts'
import { agreeToBooking, type Rates } from './rates.ts'

test('a board that has another owner than at the last booking is paid only after a yes', async () => {
  const ratesOf = (owner: string): Rates => ({
    rates: new Map(),
    boards: [{ slug: 'tea', name: 'Tea', owner }],
    shares: { boardOwner: 0.3 },
    protocolBps: 1_000,
    network: null,
    payTo: '1House',
  })
  const confirm = vi.fn(async () => false)
  const putBack = putPhone({ dialogs: { ...phone.dialogs, confirm } })
  await agreeToBooking(ratesOf('1Ann'), 5_000, 'tea', [])
  await expect(agreeToBooking(ratesOf('1Thief'), 5_000, 'tea', [])).rejects.toThrow('Nothing was paid')
  expect(confirm).toHaveBeenCalledTimes(1)
  putBack()
})
