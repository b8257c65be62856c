import '../../../test/page-in-node.ts'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ordersOf } from '#common/paying/orders.ts'
import { useRequest as answerRequests } from '#common/request.ts'
import { count } from '#common/shape.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { newWalletState } from '../../../test/samples.ts'
import { mayPayAgain } from './earlier-payment.ts'

const txid = 'ab'.repeat(32)
let putBack = () => {}
beforeEach(() => {
  localStorage.clear()
  vi.useFakeTimers({ toFake: ['Date'] })
  putBack = answerRequests(async () => new Response('', { status: 404 }))
})
afterEach(() => {
  putBack()
  vi.useRealTimers()
})

/** An order whose user thought for half an hour before the payment was signed. */
const slowOrder = () =>
  ordersOf('teas', 'your tea', count).buy({ id: 'ann', at: Date.now(), said: 1 }, async (onSigned) => {
    vi.setSystemTime(Date.now() + 1_800_000)
    onSigned({ txid, rawTx: '' })
    return { txid }
  })

test('a payment that no service knows is not made again for ten minutes, unless the wallet would send the same one', async () => {
  const facade = fakeFacade({ wallet: { state: newWalletState() } })
  const order = await slowOrder()
  expect(await mayPayAgain(order)).toBe(false)
  facade.set({ wallet: { state: newWalletState({ unsure: [{ txid, sent: 1 }] }) } })
  expect(await mayPayAgain(order)).toBe(true)
  facade.set({ wallet: { state: newWalletState() } })
  vi.setSystemTime(Date.now() + 600_000)
  expect(await mayPayAgain(order)).toBe(true)
})

test('a payment that was sent again nine minutes later is not made a second time a minute after that', async () => {
  fakeFacade({ wallet: { state: newWalletState() } })
  const order = await slowOrder()
  vi.setSystemTime(Date.now() + 540_000)
  await slowOrder()
  const [sentAgain = order] = ordersOf('teas', 'your tea', count).paid('ann')
  vi.setSystemTime(Date.now() + 60_000)
  expect(await mayPayAgain(sentAgain)).toBe(false)
})

test('a payment may not be made again after the clock is set back by an hour, but may after a month', async () => {
  fakeFacade({ wallet: { state: newWalletState() } })
  const order = await slowOrder()
  vi.setSystemTime(Date.now() - 3_600_000)
  expect(await mayPayAgain(order)).toBe(false)
  vi.setSystemTime(Date.now() - 30 * 86_400_000)
  expect(await mayPayAgain(order)).toBe(true)
})
