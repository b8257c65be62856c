// Names like example.vyk: the network inscribes a card of the name, and the wallet pays the price together with a
// record that announces the name.
import { isName } from '#common/addresses/chain-name.ts'
import { fromHex, utf8 } from '#common/bytes.ts'
import { deadline, unixNow } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { parseJson, pick } from '#common/json.ts'
import { request } from '#common/request.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import type { OnSigned, ScriptOutput } from '#common/types/payments.ts'
import { addressOf } from '../keys/address.ts'
import { agreeToNetwork } from '../payments/known-payees.ts'
import type { PriceAnswer } from '../payments/network-split.ts'
import { priceOutputs } from '../payments/price-outputs.ts'
import { orderInscription, sendInscriptionOrder } from '../scripts/inscriptions/sponsored.ts'
import { recordScript } from '../scripts/records/write.ts'
import { type RecordSigner, signRecord } from '../scripts/signed-record.ts'
import { nameCardSvg } from './name-card.ts'
import { paidBefore, payYear } from './renewals.ts'

/** The wallet that pays for a name and receives its card. */
export interface NamePayer {
  receiveAddress(): Promise<string>
  payScripts(outputs: readonly ScriptOutput[], options?: { onSigned?: OnSigned }): Promise<{ txid: string }>
  /** Reads the wallet's coins before a payment. If that fails, the payment is made all the same. */
  refresh?(): Promise<unknown>
}

const APP = 'quenrix-wallet'
const ASK_MS = 20_000

interface NameAnswer extends PriceAnswer {
  registered?: boolean
  /** Whether the name costs this identity nothing. */
  free?: boolean
  priceSats?: number
}

async function askName(reader: string, name: string, identityKey: string): Promise<NameAnswer> {
  const address = addressOf(fromHex(identityKey))
  const path = `/api/name/resolve/${encodeURIComponent(name)}?for=${encodeURIComponent(address)}`
  const answer = await request(reader + path, { signal: deadline(ASK_MS) })
  const body = parseJson(await answer.text())
  // Don't take an error for an answer. We might pay for a name that is taken, or register one without paying its price.
  if (!answer.ok || pick(body, 'registered') === undefined) {
    const said = pick(body, 'error')
    throw new Failure('busy', typeof said === 'string' && said ? said : `the network answered ${answer.status}`)
  }
  return body as NameAnswer
}

const totalOf = (price: readonly ScriptOutput[]): number => price.reduce((sum, { satoshis }) => sum + satoshis, 0)

/** The outputs that pay the price. Throws if the answer does not say what is due, and to whom. */
function priceIn(answer: NameAnswer): ScriptOutput[] {
  if (answer.free) return []
  // Don't take a missing price for 0: a name that is registered without paying for it may not count.
  const sats = Math.floor(Number(answer.priceSats ?? Number.NaN))
  if (!(sats >= 0)) throw new Failure('busy', 'The network did not say what that name costs. Try again in a moment.')
  const price = priceOutputs(answer, sats)
  if (sats > 0 && price.length === 0)
    throw new Failure('busy', 'The network did not say where to pay. Nothing was spent.')
  return price
}

/**
 * The outputs that pay the price. Throws if the price is more than `most`, which the user agreed to: the network may
 * have raised it since then. If the network names other payees than before, asks the user.
 */
async function agreedPrice(answer: NameAnswer, most: number): Promise<ScriptOutput[]> {
  const price = priceIn(answer)
  const total = totalOf(price)
  if (total > most)
    throw new Failure('refused', `The network now asks ${groupDigits(total)} sats for that name, so nothing was paid.`)
  if (total > 0) await agreeToNetwork('name', answer, total)
  return price
}

/** Pays the price and the record in one transaction, then tells the reader about it. Returns the txid. */
async function payForName(
  reader: string,
  payer: NamePayer,
  price: readonly ScriptOutput[],
  record: { p: string; name: string; inscription?: string },
): Promise<string> {
  const note = { lockingScript: recordScript(record.p, record), satoshis: 0 }
  return payYear(record.name, { card: record.inscription }, async (onSigned) => {
    const paid = await payer.payScripts([...price, note], { onSigned })
    await request(`${reader}/api/index/${paid.txid}`, { method: 'POST', signal: deadline(ASK_MS) }).catch(() => null)
    return paid
  })
}

/** Asks the network to inscribe the card of a name; returns the card's txid. */
async function inscribeCard(
  reader: string,
  signer: RecordSigner,
  toAddress: string,
  name: string,
  target: string,
): Promise<string> {
  const map = {
    app: 'morvik',
    type: 'ord',
    p: 'morvik-domain',
    name,
    target,
    collection: 'Quenrix Names',
    subType: 'collectionItem',
  }
  const order = await orderInscription(signer, { toAddress, svg: utf8(nameCardSvg(name, target)), map })
  return sendInscriptionOrder(reader, order, 'the house did not inscribe the name')
}

interface RegisteredName {
  /** The txid of the card. */
  inscription: string
  /** The txid of the record. */
  record: string
  name: string
  /** The price paid this time, in satoshis; 0 if the name cost nothing or had been paid for before. */
  paid: number
}

/** Registers a name that nobody has. `target` is where it leads, `most` the price that the user agreed to. */
export async function registerName(
  reader: string,
  signer: RecordSigner,
  payer: NamePayer,
  typed: string,
  target = '',
  most = Number.POSITIVE_INFINITY,
): Promise<RegisteredName> {
  const name = typed.toLowerCase().trim()
  if (!isName(name)) throw new Failure('invalid', 'a name looks like example.vyk')
  const before = await paidBefore(name, 'first')
  if (before) return { inscription: before.said.card ?? '', record: before.txid, name, paid: 0 }
  const toAddress = await payer.receiveAddress()
  // Read the coins before asking whether the name is taken: reading takes a while, and somebody may register the name
  // in the meantime.
  await payer.refresh?.().catch(() => null)
  const answer = await askName(reader, name, await signer.identityPublicKey())
  if (answer.registered) throw new Failure('refused', `${name} is taken`)
  const price = await agreedPrice(answer, most)
  const inscription = await inscribeCard(reader, signer, toAddress, name, target)
  const domain = { p: 'morvik-domain', name, target, inscription, app: APP, t: unixNow() }
  const registration = await signRecord(signer, domain)
  const txid = await payForName(reader, payer, price, registration)
  return { inscription, record: txid, name, paid: totalOf(price) }
}

/** Pays for another year of a name; `most` is the price that the user agreed to. */
export async function renewName(
  reader: string,
  signer: RecordSigner,
  payer: NamePayer,
  typed: string,
  most = Number.POSITIVE_INFINITY,
): Promise<{ record: string; name: string }> {
  const name = typed.toLowerCase().trim()
  const before = await paidBefore(name, 'later')
  if (before) return { record: before.txid, name }
  const price = await agreedPrice(await askName(reader, name, await signer.identityPublicKey()), most)
  await payer.refresh?.().catch(() => null)
  const renewal = await signRecord(signer, { p: 'morvik-renew', name, app: APP, t: unixNow() })
  return { record: await payForName(reader, payer, price, renewal), name }
}
