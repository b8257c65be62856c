// Proves where an ordinal comes from, and advertises the wallet's message box, both on a local network.
import { LockingScript, Transaction } from '@bsv/sdk'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { toHex, utf8 } from '#common/bytes.ts'
import { hosts, setHosts } from '#common/hosts.ts'
import type { MailboxAd } from '#common/types/wallet-file.ts'
import { type Network, openNetwork } from '../../../network/open.ts'
import { testWallet } from '../../../network/services/test-wallet.ts'
import { WhatsOnChain } from '../explorer/client.ts'
import { addressOf } from '../keys/address.ts'
import { publicKeyOf } from '../keys/curve.ts'
import { advertiseMailbox } from '../mailbox/advertise.ts'
import { unlockerFor } from '../payments/unlock.ts'
import { inscriptionScript } from '../scripts/inscriptions/write.ts'
import { p2pkhScript } from '../scripts/p2pkh.ts'
import { buildProvenance } from './build.ts'
import { headerChainTracker } from './header-chain-tracker.ts'
import { verifyProvenance } from './verify.ts'

/**
 * A fixed key, so the address is the same in every run. Both tests use it.
 */
const key = new Uint8Array(32).fill(7)
const address = addressOf(publicKeyOf(key))
/**
 * A copy, because `setHosts` changes what the other modules use and `afterAll` has to put the
 * earlier values back.
 */
const before = { ...hosts }
let network: Network
beforeAll(async () => {
  // The network has to be open before its hosts are known, and the clients in the tests need those
  // hosts.
  network = await openNetwork()
  setHosts(network.hosts)
})
afterAll(async () => {
  setHosts(before)
  await network.close()
})

test('a piece that changed hands is proven by every block it was in', async () => {
  const { main } = network
  const woc = new WhatsOnChain()
  const inscribed = main.pay([{ script: inscriptionScript(address, 'text/plain', utf8('one of one')), satoshis: 1 }])
  const coin = main.pay(address, 1_000)
  main.mine()
  const sent = new Transaction()
  // The inscribed output has to be the first input. Its satoshi then flows to the first output;
  // with the coin in front, the satoshi there would come out of the 1000.
  for (const { raw } of [inscribed, coin])
    sent.addInput({
      sourceTransaction: Transaction.fromHex(toHex(raw)),
      sourceOutputIndex: 0,
      unlockingScriptTemplate: unlockerFor(key),
    })
  // 1001 satoshis go in and 1 comes out, so the other 1000 are the fee.
  sent.addOutput({ satoshis: 1, lockingScript: LockingScript.fromBinary(p2pkhScript(address)) })
  await sent.sign()
  main.accept(sent.toUint8Array())
  const outpoint = `${sent.id('hex')}_0`
  // The transfer is accepted but in no block yet, so it has no merkle proof and the walk stops at
  // its first step.
  await expect(buildProvenance(outpoint, woc)).rejects.toThrow('is not mined yet')
  main.mine()

  const chainTracker = headerChainTracker(woc.blockHeader, async () => (await woc.chainInfo()).blocks)
  const proof = await buildProvenance(outpoint, woc)
  // The path has two outputs, the transfer and the inscription, which makes one hop.
  expect(await verifyProvenance(outpoint, proof, { chainTracker })).toEqual({
    ok: true,
    origin: `${inscribed.txid}_0`,
    hops: 1,
  })
})

test('the overlay lists a message box once it is advertised', async () => {
  const { wallet, paid } = testWallet(network, key)
  const kept: MailboxAd[] = []
  const options = { wallet, chain: new WhatsOnChain(), keep: (record: MailboxAd) => void kept.push(record) }
  const box = 'https://box.example.com'
  // While the overlay answers 503, advertising has to fail instead of reporting success. The fault
  // is lifted before the next attempt.
  network.fault('overlay', { refuse: { status: 503 } })
  await expect(advertiseMailbox(box, options)).rejects.toThrow()
  network.fault('overlay', null)
  expect(await advertiseMailbox(box, options)).toEqual({ state: 'made' })
  expect(await advertiseMailbox(box, options)).toEqual({ state: 'listed' })
  // Over all three calls, one record was kept and one payment of 1 satoshi was made. The repeated
  // call finds the box listed and adds neither.
  expect([kept.length, paid]).toEqual([1, [1]])
})
