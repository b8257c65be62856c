// Somebody with a wallet on the local network: real signatures and seals; the faucet pays what they spend.
import { p2pkhScript } from '#chain/scripts/p2pkh.ts'
import { fromHex, toHex, utf8 } from '#common/bytes.ts'
import { sha256 } from '#common/hashes.ts'
import { type AccountSigner, accountSigner } from '#people/web-account/account-signer.ts'
import type { Payment } from '../network/ledger/records.ts'
import type { Network } from '../network/open.ts'
import type { FacadeAnswers } from './fake-facade.ts'
import { sampleSent } from './samples.ts'

export const personKey = (name: string): Uint8Array => sha256(utf8(`test person ${name}`))

/** The same name is always the same person. */
export const person = (name: string): AccountSigner => accountSigner(personKey(name))

/** For `fakeFacade({ wallet: walletOf(network, person('ann')) })`. */
export function walletOf(network: Pick<Network, 'main'>, own: AccountSigner): NonNullable<FacadeAnswers['wallet']> {
  const pay = (payments: Payment[]) => {
    const { txid, raw } = network.main.pay(payments)
    return { txid, fee: 1, rawTx: toHex(raw) }
  }
  const paymentOf = (output: { satoshis?: number; to?: string; lockingScriptHex?: string }): Payment => ({
    script: output.lockingScriptHex ? fromHex(output.lockingScriptHex) : p2pkhScript(output.to ?? ''),
    satoshis: output.satoshis ?? 0,
  })
  const { pub, address, send: _, ...members } = own
  return {
    ...members,
    signer: { pub, address, via: 'quenrix' },
    payScripts: (outputs) => pay(outputs.map((o) => ({ script: fromHex(o.lockingScript), satoshis: o.satoshis }))),
    send: ({ extraOutputs = [], ...main }) =>
      sampleSent({ ...pay([main, ...extraOutputs].map(paymentOf)), satoshisSent: main.satoshis ?? 0 }),
  }
}
