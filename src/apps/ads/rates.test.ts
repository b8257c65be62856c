import '../../../test/page-in-node.ts'
import { expect, test, vi } from 'vitest'
import { phone, usePhone as putPhone } from '#phone/phone.ts'
import { agreeToBooking, bookingOutputs, type Rates, WHOLE_NETWORK } from './rates.ts'

const ratesOf = (owner: string): Rates => ({
  rates: new Map(),
  boards: [{ slug: 'tea', name: 'Tea', owner }],
  shares: { boardOwner: 0.3 },
  protocolBps: 1_000,
  network: null,
  payTo: '1House',
})

test('nobody gets a share of the price while the address of the network itself is unknown', () => {
  const rates = ratesOf('1Ann')
  const sites = [{ publisher: '1Site', weight: 1 }]
  const paid = (known: Rates) =>
    ['tea', WHOLE_NETWORK].map((where) => bookingOutputs(known, 6_000, where, sites).map(({ sats }) => sats))
  expect(paid(rates)).toEqual([
    [1_800, 4_200],
    [600, 5_400],
  ])
  expect(paid({ ...rates, payTo: null })).toEqual([[], []])
})

test('if a board has a new owner, an ad on it is paid for only after the user agrees', async () => {
  const confirm = vi.fn(async () => false)
  const putBack = putPhone({ dialogs: { ...phone.dialogs, confirm } })
  await agreeToBooking(ratesOf('1Ann'), 5_000, 'tea', [])
  await expect(agreeToBooking(ratesOf('1Thief'), 5_000, 'tea', [])).rejects.toThrow('Nothing was paid')
  expect(confirm).toHaveBeenCalledTimes(1)
  putBack()
})
