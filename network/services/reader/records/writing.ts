// Records on their way to the chain: written by the house, or prepared for their authors to pay.
import { recordScript } from '#chain/scripts/records/write.ts'
import { fromHex, toHex } from '#common/bytes.ts'
import { pick } from '#common/json.ts'
import { isKnown, Refusal } from '../../../ledger/refusal.ts'
import { type Call, Refused, type Routes, recordIn } from '../../../service.ts'
import type { World } from '../../../world.ts'
import { HOUSE_ADDRESS } from '../house.ts'
import { isFounder, knownSigner, type Signer } from '../signed.ts'
import { allRecords, recordsOf } from './index.ts'

/**
 * Puts signed records on the chain at the house's cost, or returns the outputs with which authors
 * pay for them. `payloadIn` checks the signer first; `write` then looks for an earlier copy, asks
 * the refusals and settles who pays, in that order. A page runs the same `write` for each item and
 * turns refusals into rows. Transactions that authors paid for come back through `take`, which
 * reports how many records they hold.
 */
const PAGE_MAX = 20
/** Authors pay for their own assertions, except in these games and boards. */
const ASSERTIONS_PAID = /^(vivevizu|maze|declare|clan$)/

/** Whether the house pays for everything that somebody writes. */
export const isFree = (world: World, address: string): boolean =>
  world.reader.free.has(address) || isFounder(world, address)

/**
 * Any record that is not an assertion is paid for. The pattern matches beginnings, except for
 * "clan", which must be the whole type: "maze-run" passes, "clans" does not.
 */
const paysFor = (world: World, { address, record }: Signer): boolean =>
  isFree(world, address) || record.p !== 'morvik-assert' || ASSERTIONS_PAID.test(String(record.type))

/**
 * `typeof null` is "object", hence the separate test.
 */
function payloadIn(world: World, body: unknown): Signer {
  const payload = pick(body, 'payload')
  if (typeof payload !== 'object' || payload === null) throw new Refused(400, { error: 'There is no record in it.' })
  return knownSigner(world, payload)
}

/** Writes a record once, however often it is posted. */
function write(world: World, body: unknown): { txid: string } {
  const signer = payloadIn(world, body)
  // The signature identifies the record. Looking for it first means that a repeated post gets its
  // old `txid` back, even if a refusal or the price rule would stop it now.
  const before = allRecords(world.main).find(({ record }) => record?.sig === signer.record.sig)
  if (before) return { txid: before.txid }
  // Each refusal returns the text of an error, or something falsy to let the record pass; the
  // first text ends the order.
  for (const refusal of world.reader.refusals) {
    const error = refusal(signer)
    if (error) throw new Refused(409, { error })
  }
  if (!paysFor(world, signer))
    throw new Refused(402, { error: 'The house does not pay for that record.', fallback: true })
  const script = fromHex(recordScript(signer.record.p, signer.record))
  return { txid: world.main.pay([{ script, satoshis: 0 }]).txid }
}

async function answerAlone(world: World, body: unknown): Promise<object> {
  try {
    return { ok: true, ...write(world, body) }
  } catch (error) {
    // Only a `Refused` becomes the answer for one item. Other errors go on and fail the whole
    // page.
    if (!(error instanceof Refused)) throw error
    return { ok: false, status: error.response.status, ...(await error.response.json()) }
  }
}

/** Reads a transaction's records. If the chain has not seen the transaction yet, it is sent there. */
function take({ main }: World, raw: unknown, txid: string | null) {
  try {
    // A raw transaction goes before the `txid`, which is looked up only when no raw text came.
    const tx = typeof raw === 'string' ? main.accept(raw) : txid ? main.tx(txid) : null
    if (!tx) return { ok: false, error: 'No such transaction yet.' }
    return indexed(recordsOf(tx).length)
  } catch (error) {
    if (!(error instanceof Refusal)) throw error
    // If the refusal says that the chain knows the transaction already, posting it again counts as
    // success and its records are counted as usual.
    const known = isKnown(error) && error.txid ? main.tx(error.txid) : null
    return known ? indexed(recordsOf(known).length) : { ok: false, error: error.message }
  }
}

const indexed = (records: number) => ({ ok: true, recorded: records > 0, morvikPayloads: records })

/**
 * A body that is missing or is no JSON becomes null instead of an error.
 */
const bodyIn = async (call: Call): Promise<unknown> => call.request.json().catch(() => null)

export const recordWritingRoutes = (world: World): Routes => ({
  'POST /api/sponsor/opreturn': async (call) => write(world, await recordIn(call)),
  'POST /api/sponsor/page': async (call) => {
    const { items } = await recordIn(call)
    if (!Array.isArray(items) || items.length > PAGE_MAX) throw new Refused(400, { error: 'A page holds 20 records.' })
    const answers: object[] = []
    // One after the other, so that the records are written in the order of the page and the
    // answers line up with the items.
    for (const item of items) answers.push(await answerAlone(world, item))
    return { items: answers }
  },
  'GET /api/sponsor/free/:address': ({ part }) => ({ free: isFree(world, part('address')) }),
  'POST /api/records/prepare': async (call) => {
    const signer = payloadIn(world, await recordIn(call))
    const record = { lockingScript: recordScript(signer.record.p, signer.record), satoshis: 0 }
    const price = world.reader.prices.get(signer.record.p)
    // A kind without a price, or with a price of 0, needs the record's output alone. Otherwise a
    // second output pays the price to the house.
    if (!price) return { outputs: [record] }
    return { outputs: [record, { lockingScript: toHex(world.main.lockOf(HOUSE_ADDRESS)), satoshis: price }] }
  },
  'POST /api/records/posted': async (call) => take(world, pick(await bodyIn(call), 'raw'), null),
  'POST /api/index/:txid': async (call) => take(world, pick(await bodyIn(call), 'raw'), call.part('txid')),
})
