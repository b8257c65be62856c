// The overlay that knows whose message box is where. It admits advertisements that their owners' wallets signed, and
// finds them again.
import { type LockingScript, ProtoWallet, PushDrop, Transaction, Utils } from '@bsv/sdk'
import { pick } from '#common/json.ts'
import { Refusal } from '../ledger/refusal.ts'
import { Refused, recordIn, type Service } from '../service.ts'
import type { World } from '../world.ts'

const TOPIC = 'tm_messagebox'

/**
 * One admitted output. `beef` keeps the submitted bytes, so that a lookup can hand back the
 * transaction itself.
 */
interface Advertisement {
  identityKey: string
  host: string
  txid: string
  outputIndex: number
  beef: number[]
}

/** Whose message box a script advertises, and at which host; null unless the key that it names has signed it. */
async function advertised(script: LockingScript): Promise<Pick<Advertisement, 'identityKey' | 'host'> | null> {
  try {
    const { fields, lockingPublicKey } = PushDrop.decode(script)
    const [key = [], host = [], signature = []] = fields
    const identityKey = Utils.toHex(key)
    // This wallet needs no secret of its own, so it can check what an owner signed for anyone to
    // verify.
    const anyone = new ProtoWallet('anyone')
    const made = {
      protocolID: [1, 'messagebox advertisement'] as [1, string],
      keyID: '1',
      counterparty: identityKey,
    }
    // The result is not needed: a signature that does not fit throws, and the catch below turns
    // that into null.
    await anyone.verifySignature({ ...made, data: [...key, ...host], signature })
    // The signature covers only the two fields, so the lock is checked too: its key must be the
    // one derived from the identity key.
    const { publicKey } = await anyone.getPublicKey(made)
    return publicKey === lockingPublicKey.toString() ? { identityKey, host: Utils.toUTF8(host) } : null
  } catch {
    return null // Not an advertisement, or a forged one.
  }
}

/** Refuses a transaction that the chain neither takes nor already has. */
function onChain({ main }: World, beef: Uint8Array): void {
  try {
    main.accept(beef)
  } catch (error) {
    // A refusal is let pass if the ledger already has the transaction it names, so submitting the
    // same one again works.
    if (!(error instanceof Refusal) || !error.txid || !main.tx(error.txid))
      throw new Refused(400, { message: String(error) })
  }
}

export const overlay: Service = {
  names: ['overlay'],
  hosts: (at) => ({ overlay: [at('overlay')] }),
  routes: (world) => {
    const admitted: Advertisement[] = []
    // Spending the output withdraws the advertisement. A transaction that the ledger does not have
    // gives undefined, not null, and so counts as gone too.
    const isThere = ({ txid, outputIndex }: Advertisement) =>
      world.main.tx(txid)?.outputs[outputIndex]?.spentBy === null
    return {
      'POST /submit': async ({ request }) => {
        const bytes = new Uint8Array(await request.arrayBuffer())
        // Comes before the parsing, so nothing is admitted from a transaction that the chain
        // refused.
        onChain(world, bytes)
        const beef = [...bytes]
        const tx = Transaction.fromBEEF(beef)
        const outputsToAdmit: number[] = []
        // Other outputs, such as change, are passed over without failing the submission.
        for (const [outputIndex, { lockingScript }] of tx.outputs.entries()) {
          const found = await advertised(lockingScript)
          if (!found) continue
          admitted.push({ ...found, txid: tx.id('hex'), outputIndex, beef })
          outputsToAdmit.push(outputIndex)
        }
        return { [TOPIC]: { outputsToAdmit, coinsToRetain: [] } }
      },
      'POST /lookup': async (call) => {
        const { service, query } = await recordIn(call)
        if (service !== 'ls_messagebox') throw new Refused(400, { message: 'No such lookup service.' })
        const key = pick(query, 'identityKey')
        const host = pick(query, 'host')
        // Spent entries stay in the list and are sifted out here at each lookup. Without a host,
        // all hosts of the key are found.
        const found = admitted.filter((one) => isThere(one) && one.identityKey === key && (!host || one.host === host))
        return { type: 'output-list', outputs: found.map(({ beef, outputIndex }) => ({ beef, outputIndex })) }
      },
    }
  },
}
