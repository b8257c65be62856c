/*
 * Checks that a payment with an unknown outcome is reported as such, even when its coin turns out
 * to be spent elsewhere. Calling it refused could lead the user to pay twice.
 */
import '../../../../test/page-in-node.ts'
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import { publicKeyOf } from '#chain/keys/curve.ts'
import type { Network } from '../../../../network/open.ts'
import { hold } from '../../holdings.testing.ts'
import { openChain, stranger, twinOf, walletWith } from '../on-chain.testing.ts'

let network: Network
beforeAll(async () => {
  network = await openChain()
})
afterAll(() => network.close())
const SILENT = ['arc', 'reader', 'fallback-reader']
afterEach(() => {
  for (const name of SILENT) network.fault(name, null)
})

test.each(['an address', 'a bare key'])(
  'a payment that may be out is not refused because another phone spends its coin at %s',
  async (lock) => {
    const wallet = await walletWith(network)
    const { address } = await wallet.receiveAddress()
    // The script pushes the 33 bytes of the public key, then checks the signature (0xac). It
    // contains no address hash, so the wallet has to recognise its own key.
    const bareKey = Uint8Array.of(33, ...publicKeyOf(wallet.identityRootKey()), 0xac)
    network.main.pay([{ script: lock === 'a bare key' ? bareKey : network.main.lockOf(address), satoshis: 50_000 }])
    network.main.mine()
    await wallet.refresh()
    await twinOf(wallet).send({ to: await stranger(), satoshis: 0, sweep: true })
    for (const name of SILENT) network.fault(name, { drop: true })
    // While the payment is on its way, a read of the chain finds the coin spent.
    const { broadcastTx } = wallet
    // The list is emptied only once the payment is built, so the wallet can recognise the coin as
    // its own only by the input's script.
    wallet.broadcastTx = (tx) => {
      hold(wallet, { utxos: [] })
      return broadcastTx.call(wallet, tx)
    }
    const request = { to: await stranger(), satoshis: 5_000 }
    await expect(wallet.send(request)).rejects.toMatchObject({ code: 'outcome-unknown' })
  },
)
