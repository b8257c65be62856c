import '../../../test/page-in-node.ts'
import { expect, test } from 'vitest'
import { announce } from '#common/events.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { IDENTITY } from '../../../test/samples.ts'
import { onePurchase } from './one-purchase.ts'

test('a user who locks the wallet before a purchase begins, and presses again, pays once', async () => {
  const signer = { ...IDENTITY, via: 'quenrix' } as const
  const lock = () => {
    announce('quenrix:locking')
    return signer
  }
  const facade = fakeFacade({ wallet: { signer: lock } })
  let paid = 0
  const buy = onePurchase(async () => ({ txid: ++paid, isFromBefore: false }))
  await buy().catch(() => {})
  facade.set({ wallet: { signer } })
  await buy()
  expect(paid).toBe(1)
})
