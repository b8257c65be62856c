// A shop on the web. It was written for whatever wallet the BSV library finds in its customer's browser.
import { P2PKH, Utils, WalletClient } from '@bsv/sdk'
import { button } from './button.ts'

const TILL = '1BoatSLRHtKNngkdXEeobR76b53LETtpyT'
const wallet = new WalletClient()

button('Connect', async () => {
  await wallet.waitForAuthentication()
  const { network } = await wallet.getNetwork()
  const { publicKey } = await wallet.getPublicKey({ identityKey: true })
  return `${network} ${publicKey}`
})

button('Buy tea', async () => {
  const { txid, tx } = await wallet.createAction({
    description: 'A pot of green tea',
    outputs: [{ lockingScript: new P2PKH().lock(TILL).toHex(), satoshis: 5_000, outputDescription: 'Green tea' }],
  })
  return `${txid} ${Utils.toHex(tx ?? [])}`
})

button('Sign the receipt', async () => {
  const key = { protocolID: [1, 'tea receipts'] as [1, string], keyID: '1' }
  const data = Utils.toArray('One pot', 'utf8')
  const { signature } = await wallet.createSignature({ ...key, data })
  const { valid } = await wallet.verifySignature({ ...key, data, signature, forSelf: true, counterparty: 'anyone' })
  return String(valid)
})
