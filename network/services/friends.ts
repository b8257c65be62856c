// An outside domain, friends.example. Everybody there takes mail and paymail, except "nobody". Their keys are made from
// their names.
import { addressOf } from '#chain/keys/address.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { p2pkhScript } from '#chain/scripts/p2pkh.ts'
import { PAYMAIL_CAPABILITY_IDS } from '#chains/paymail/service.ts'
import { toHex, utf8 } from '#common/bytes.ts'
import { messageOf } from '#common/errors.ts'
import { sha256 } from '#common/hashes.ts'
import { newId } from '#common/random.ts'
import { isKnown, Refusal } from '../ledger/refusal.ts'
import { type Call, Refused, recordIn, type Service } from '../service.ts'
import type { World } from '../world.ts'

export const FRIENDS = 'friends.example'

/** The identity key (private) of somebody there, for tests that read their mail or coins. */
export const friendKey = (name: string): Uint8Array => sha256(utf8(`${name.toLowerCase()}@${FRIENDS}`))

function named(call: Call): string {
  const [name = ''] = call.part('name').split('@')
  if (name === 'nobody') throw new Refused(404, { message: 'No such paymail.' })
  return name
}

/**
 * What was asked for under one reference. The destination route makes the entry without a txid,
 * and take() fills that in once a payment is enough, which ties the reference to that transaction.
 */
interface Asked {
  /** The script to pay. */
  script: string
  /**
   * The whole amount, not the share of one output.
   */
  satoshis: number
  /** The transaction that paid it. */
  txid?: string
}

/** Takes the payment for a reference, if it pays the script and the amount that were given out with it. */
async function take({ main }: World, asked: ReadonlyMap<string, Asked>, call: Call, field: 'hex' | 'beef') {
  const given = await recordIn(call)
  const order = asked.get(String(given.reference))
  if (!order) throw new Refused(404, { message: 'That reference is not known here.' })
  // The ledger has to accept the transaction first, because the outputs that are counted below
  // come from the ledger's record of it.
  const txid = accept(main, String(given[field]))
  // The same transaction may be handed in again and gets the same answer, so a sender who lost the
  // first answer can repeat. A different one for a paid reference is a conflict.
  if (order.txid && order.txid !== txid) throw new Refused(409, { message: 'That reference was paid before.' })
  const outputs = main.tx(txid)?.outputs ?? []
  // Adds up all outputs with the script, since the payment was asked for in two parts: for 1,001
  // satoshis, 500 and 501 count together.
  const paid = outputs.reduce((sum, { script, satoshis }) => sum + (toHex(script) === order.script ? satoshis : 0), 0)
  if (paid < order.satoshis) throw new Refused(400, { message: `It pays ${paid} of ${order.satoshis} satoshis here.` })
  order.txid = txid
  return { txid, note: 'Thank you.' }
}

/**
 * Gives the txid even when the ledger refuses the transaction because it has it already, so that
 * handing it in twice is no error. Other failures become a 400 with their message.
 */
function accept(ledger: World['main'], transaction: string): string {
  try {
    return ledger.accept(transaction).txid
  } catch (error) {
    if (error instanceof Refusal && isKnown(error) && error.txid) return error.txid
    throw new Refused(400, { message: messageOf(error) })
  }
}

export const friends: Service = {
  names: ['friends'],
  hosts: (at) => ({ played: { [FRIENDS]: at('friends') } }),
  // The references live as long as these routes, and the three POST handlers share them. Calling
  // this again starts with none.
  routes: (world) => {
    /** By reference. */
    const asked = new Map<string, Asked>()
    // The parts in braces stay in the text as they are, for the client to fill in; the domain
    // alone is put in here.
    const people = `https://${FRIENDS}/{alias}@{domain.tld}`
    return {
      'GET /.well-known/vykmail': () => ({ lookup: `https://${FRIENDS}/people/{local}` }),
      'GET /people/:name': (call) => ({
        identityKey: toHex(publicKeyOf(friendKey(named(call)))),
        messageBox: new URL('/mail-2', call.request.url).href,
        name: call.part('name'),
      }),
      'GET /.well-known/bsvalias': () => ({
        bsvalias: '1.0',
        capabilities: {
          [PAYMAIL_CAPABILITY_IDS.destination]: `${people}/destination`,
          [PAYMAIL_CAPABILITY_IDS.receive]: `${people}/raw`,
          [PAYMAIL_CAPABILITY_IDS.beef]: `${people}/beef`,
        },
      }),
      'POST /:name/destination': async (call) => {
        const satoshis = Number((await recordIn(call)).satoshis)
        const script = toHex(p2pkhScript(addressOf(publicKeyOf(friendKey(named(call))))))
        const reference = newId()
        asked.set(reference, { script, satoshis })
        // Asks for two outputs to the same script where it can. An odd satoshi goes to the second:
        // 1,001 gives 500 and 501. For 1 satoshi half is 0, so a single output is asked for
        // instead of an empty one.
        const half = Math.floor(satoshis / 2)
        const amounts = half > 0 ? [half, satoshis - half] : [satoshis]
        return { reference, outputs: amounts.map((amount) => ({ script, satoshis: amount })) }
      },
      'POST /:name/raw': (call) => take(world, asked, call, 'hex'),
      'POST /:name/beef': (call) => take(world, asked, call, 'beef'),
    }
  },
}
