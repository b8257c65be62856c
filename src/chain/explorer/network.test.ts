// The client with the explorer of a local network: each has to understand what the other writes.
import { afterAll, beforeAll, expect, test } from 'vitest'
import { hosts, setHosts } from '#common/hosts.ts'
import { type Network, openNetwork } from '../../../network/open.ts'
import { addressOf } from '../keys/address.ts'
import { publicKeyOf } from '../keys/curve.ts'
import { outputAt, txidOf } from '../tx/read.ts'
import { WhatsOnChain } from './client.ts'

/**
 * A copy, so that the former values survive even if `setHosts` changes `hosts` in place.
 */
const before = { ...hosts }
let network: Network
beforeAll(async () => {
  network = await openNetwork()
  // The client reads `hosts` at each request, so this has to come before the first question, but
  // not before a client is made.
  setHosts(network.hosts)
})
afterAll(async () => {
  setHosts(before)
  await network.close()
})

test('a payment is seen waiting, then in a block with its proof', async () => {
  const woc = new WhatsOnChain()
  // A fixed private key, so the address is the same in each run.
  const address = addressOf(publicKeyOf(new Uint8Array(32).fill(7)))
  const { txid } = network.main.pay(address, 5000)

  expect(await woc.pendingBalances([address])).toEqual([{ address, unconfirmed: 5000 }])
  expect(await woc.addressUnconfirmed(address)).toEqual([txid])
  expect(await woc.bump(txid)).toBeNull()
  // The questions below need the payment in a block. Until then it has no proof, hence the null
  // above.
  network.main.mine()

  const [coin] = (await woc.unspentAll(address)).result
  expect(coin).toMatchObject({ tx_hash: txid, value: 5000 })
  const few = await woc.unspentFew([address])
  expect(few.get(address)).toMatchObject({ whole: true, result: [{ tx_hash: txid, status: 'confirmed' }] })
  expect((await woc.unspentSplit(address)).result).toHaveLength(1)
  expect(await woc.unspent([address])).toMatchObject([{ address, unspent: [{ tx_hash: txid }] }])
  expect(await woc.balances([address])).toMatchObject([{ address, balance: { confirmed: 5000, unconfirmed: 0 } }])
  const { confirmed, scripts } = await woc.balanceNow(address)
  expect(confirmed).toBe(5000)
  expect((await woc.scriptUnspent(scripts[0]?.script ?? ''))[0]?.tx_hash).toBe(txid)

  const raw = await woc.rawTx(txid)
  expect(txidOf(raw)).toBe(txid)
  // The position that `unspentAll` listed has to point to the same output in the raw transaction.
  expect(outputAt(raw, coin?.tx_pos ?? 0)?.sats).toBe(5000)
  expect(await woc.spentBy(txid, coin?.tx_pos ?? 0, 'now')).toBeNull()
  expect([await woc.hasTransaction(txid), await woc.hasTransaction('00'.repeat(32))]).toEqual([true, false])

  // The payment is in the block just mined, so its height is that of the newest block.
  const { blocks } = await woc.chainInfo()
  expect((await woc.addressHistoryPage(address)).result).toMatchObject([{ tx_hash: txid, height: blocks }])
  expect((await woc.history([address]))[0]?.history).toMatchObject([{ tx_hash: txid, height: blocks }])
  expect([...(await woc.blockTimesBulk([txid])).keys()]).toEqual([blocks])
  // A header has 80 bytes, which makes 160 hex digits.
  expect(await woc.blockHeader(blocks)).toHaveLength(160)
  expect(await woc.bump(txid)).toMatch(/^[0-9a-f]+$/)
  await expect(woc.blockHeader(blocks + 5)).rejects.toThrow()
  // The transaction is already in a block, so sending it again has to fail, with the explorer's
  // reason kept in the message.
  await expect(woc.broadcast(raw)).rejects.toThrow('txn-already-known')
})
