import 'fake-indexeddb/auto'
import '../../../../test/page-in-node.ts'
import { expect, test, vi } from 'vitest'
import { answerOf, inDatabase } from '#common/storage/indexed-db.ts'
import type { MasterWallet } from '#engine/master-wallet.ts'
import { dataFiles } from '#phone/phone.ts'
import { leaveBehind, restoreBelongings } from './left-behind.ts'

const TIPS = 'quenrix.paid.tips.v1'
const TEA = 'quenrix.tod.tea'

test('an older note of a payment does not overwrite a newer one while other data still waits for room', async () => {
  const ann = { identities: () => [{ identityAddress: '1Ann' }] } as unknown as MasterWallet
  await restoreBelongings(ann)
  localStorage.setItem(TIPS, '["to Bob"]')
  localStorage.setItem(TEA, '{"cups":3}')
  await leaveBehind()
  expect(localStorage.getItem(TIPS)).toBeNull()

  const { setItem } = localStorage
  localStorage.setItem = (key, text) => {
    if (key === TEA) throw new DOMException('full', 'QuotaExceededError')
    setItem.call(localStorage, key, text)
  }
  await restoreBelongings(ann)
  expect(localStorage.getItem(TIPS)).toBe('["to Bob"]')
  // That payment is over, and another one begins.
  localStorage.setItem(TIPS, '["to Cleo"]')
  const write = vi.spyOn(dataFiles, 'write')
  await restoreBelongings(ann)
  expect(write).not.toHaveBeenCalled()
  localStorage.setItem = setItem
  await restoreBelongings(ann)
  expect([localStorage.getItem(TIPS), localStorage.getItem(TEA)]).toEqual(['["to Cleo"]', '{"cups":3}'])
  expect(await dataFiles.list()).toEqual([])
})

test('a city that the browser had no room for is kept aside, and comes back later', async () => {
  const [name, store] = ['quenrix-vivevizu', 'cities'] as const
  const cities = () => inDatabase([name, store], 'readonly', (all) => answerOf(all.getAllKeys()))
  const ann = { identities: () => [{ identityAddress: '1Ann' }] } as unknown as MasterWallet
  await restoreBelongings(ann)
  await inDatabase([name, store], 'readwrite', (all) => answerOf(all.put({ v: 2, at: 1 }, '7.3')))
  await leaveBehind()
  expect(await cities()).toEqual([])

  const { put } = IDBObjectStore.prototype
  const full = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(function (this: IDBObjectStore, ...args) {
    const request = put.apply(this, args)
    if (this.name === store) request.addEventListener('success', () => this.transaction.abort())
    return request
  })
  await restoreBelongings(ann)
  full.mockRestore()
  expect(await cities()).toEqual([])
  await restoreBelongings(ann)
  expect(await cities()).toEqual(['7.3'])
})
