import '../../../../test/page-in-node.ts'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import type { Network } from '../../../../network/open.ts'
import { MasterWallet } from '../../master-wallet.ts'
import { openChain, twinOf, walletWith } from '../on-chain.testing.ts'

let network: Network
beforeAll(async () => {
  network = await openChain()
})
afterAll(() => network.close())

test('a large file that the phone cut short is not paid for again because the clock was set back an hour', async () => {
  const wallet = await walletWith(network, 50_000, 60_000)
  const map = { collectionId: 'songs', name: 'Song', app: 'quenrix', type: 'audio' }
  const file = { bytes: new Uint8Array(150_000).fill(5), contentType: 'audio/mpeg', map }
  const closed = twinOf(wallet)
  const { broadcastTx } = wallet
  await new Promise<void>((isOut) => {
    wallet.broadcastTx = async (tx) => {
      await broadcastTx.call(wallet, tx)
      isOut()
      return new Promise(() => {})
    }
    void wallet.inscribe(file)
  })
  const sent = [...network.main.transactions()].length
  const reopened = new MasterWallet(closed.export())
  // The explorer lists the coin as spent, but the services don't know the payment yet.
  await reopened.refresh()
  reopened.networkHas = async () => false
  vi.useFakeTimers({ toFake: ['Date'] }).setSystemTime(Date.now() - 3_600_000)
  const again = await reopened.inscribe(file).then(() => 'paid again', String)
  vi.useRealTimers()
  expect(again).toContain('may still be on its way')
  expect([...network.main.transactions()]).toHaveLength(sent)
})
