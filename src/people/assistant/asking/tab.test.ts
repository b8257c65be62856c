/*
 * Checks that settleTab fails before any money leaves when the payment cannot be stored. Reading
 * the faked storage finds nothing and writing throws, while the faked wallet records in "left"
 * whether it got past signing.
 */
import '../../../../test/page-in-node.ts'
import { afterEach, expect, test, vi } from 'vitest'
import { fakeFacade } from '../../../../test/fake-facade.ts'
import { IDENTITY } from '../../../../test/samples.ts'
import { reportsTaken, settleTab } from './tab.ts'

afterEach(() => vi.unstubAllGlobals())

test('a device without room to note the payment pays nothing', async () => {
  const setItem = () => {
    throw new Error('full')
  }
  vi.stubGlobal('localStorage', { getItem: () => null, setItem, removeItem: () => {} })
  const left = vi.fn()
  fakeFacade({
    wallet: {
      identityAddress: IDENTITY,
      payScripts: (_, options) => {
        const payment = { txid: 'ab'.repeat(32), rawTx: '00' }
        // An error thrown in onSigned ends payScripts here, so left() is not reached.
        options?.onSigned?.(payment)
        left()
        return payment as never
      },
    },
  })
  const due = [{ address: IDENTITY.address, sats: 500 }]
  await expect(settleTab(due, 'oramel', reportsTaken())).rejects.toThrow('no room left')
  expect(left).not.toHaveBeenCalled()
})
