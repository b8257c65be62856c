/*
 * Follows two entries of web storage that `leaveBehind` takes out and `comeHome` brings back,
 * while one of them finds no room. The one that is home must not be restored again over a newer
 * value.
 */
import 'fake-indexeddb/auto'
import '../../../test/page-in-node.ts'
import { expect, test, vi } from 'vitest'
import type { MasterWallet } from '#engine/master-wallet.ts'
import { dataFiles } from '#phone/phone.ts'
import { comeHome, leaveBehind } from './left-behind.ts'

const TIPS = 'quenrix.paid.tips.v1'
const TEA = 'quenrix.tod.tea'

test('the note of a payment does not come home a second time while other things wait for room', async () => {
  const ann = { identities: () => [{ identityAddress: '1Ann' }] } as unknown as MasterWallet
  await comeHome(ann)
  localStorage.setItem(TIPS, '["to Bob"]')
  localStorage.setItem(TEA, '{"cups":3}')
  await leaveBehind()
  expect(localStorage.getItem(TIPS)).toBeNull()

  // Only TEA is refused, so TIPS gets home while TEA has to wait for a later try.
  const { setItem } = localStorage
  localStorage.setItem = (key, text) => {
    if (key === TEA) throw new DOMException('full', 'QuotaExceededError')
    setItem.call(localStorage, key, text)
  }
  await comeHome(ann)
  expect(localStorage.getItem(TIPS)).toBe('["to Bob"]')
  // That payment is over, and another one begins.
  localStorage.setItem(TIPS, '["to Cleo"]')
  const write = vi.spyOn(dataFiles, 'write')
  await comeHome(ann)
  // Still no room for TEA: what waits is unchanged, so nothing needs writing.
  expect(write).not.toHaveBeenCalled()
  localStorage.setItem = setItem
  await comeHome(ann)
  expect([localStorage.getItem(TIPS), localStorage.getItem(TEA)]).toEqual(['["to Cleo"]', '{"cups":3}'])
  // Once both are home, no file may stay behind to bring them back again.
  expect(await dataFiles.list()).toEqual([])
})
