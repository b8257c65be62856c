import '../../../test/page-in-node.ts'
import { expect, test, vi } from 'vitest'
import { useRequest } from '#common/request.ts'
import { phone, usePhone } from '#phone/phone.ts'
import { person, personKey } from '../../../test/person.ts'
import { notePayees } from '../payments/known-payees.ts'
import { signerOf } from '../scripts/signed-record.ts'
import { foundParcels } from './found-parcels.ts'

test('one yes for plots in several payments covers nobody whom only the smallest of them would pay', async () => {
  const [one = '', two = '', house = '', stranger = ''] = ['one', 'two', 'house', 'x'].map(
    (name) => person(name).address,
  )
  notePayees('house land', [one, two, house])
  const quote = {
    district: 1,
    priceSats: 1_000,
    network: { one, two, house },
    pays: [{ address: stranger, sats: 1_000 }],
  }
  useRequest(async (url) => Response.json(url.includes('/founded/') ? { deeds: [] } : quote))
  const confirm = vi.fn(async () => false)
  usePhone({ dialogs: { ...phone.dialogs, confirm } })
  const payMany = vi.fn()
  const payer = { receiveAddress: async () => one, refresh: async () => {}, payScripts: vi.fn(), payMany }

  const parcels = Array.from({ length: 1_001 }, (_, at) => `1.${at}`)
  const founding = foundParcels('https://reader.example', signerOf(personKey('ann')), payer, parcels, () => {}, false)
  await expect(founding).rejects.toThrow('Nothing was paid')
  expect(confirm).toHaveBeenCalledOnce()
  expect(payMany).not.toHaveBeenCalled()
})
