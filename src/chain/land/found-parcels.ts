// Founding land: a signed record says whose a parcel is, and its price goes out in the same transaction.
import { pause } from '#common/clock.ts'
import { Failure, messageOf } from '#common/errors.ts'
import { counted, groupDigits } from '#common/texts/numbers.ts'
import type { DeedCardsResult, FoundingResult } from '#common/types/facade-assets.ts'
import type { ScriptOutput } from '#common/types/payments.ts'
import { priceOutputs } from '../payments/price-outputs.ts'
import type { RecordSigner } from '../scripts/signed-record.ts'
import { drawDeedCards, inscribeDeed } from './deed-cards.ts'
import { identityAddressOf } from './identity.ts'
import { deedRecord, groupsOf, payGroups, showReader, type TellLand } from './pay-groups.ts'
import type { LandPayer } from './payer.ts'
import { foundedBy, isParcelId, type ParcelQuote, quoteOf } from './reader.ts'

const DEEDS_PER_PAYMENT = 1_000
const LISTED_AFTER_MS = 2_500

/** Founds one parcel for at most what the user agreed to; the house gives its deed card. */
export async function foundParcel(
  reader: string,
  signer: RecordSigner,
  payer: Pick<LandPayer, 'receiveAddress' | 'payScripts'>,
  asked: string,
  most = Number.POSITIVE_INFINITY,
): Promise<{ record: string; parcel: string; paid: number }> {
  const parcel = asked.trim()
  if (!isParcelId(parcel)) throw new Failure('invalid', 'a parcel is <district>.<index>')
  const toAddress = await payer.receiveAddress()
  const quote = await quoteOf(reader, parcel, await identityAddressOf(signer))
  if (quote.founded) throw new Failure('refused', `${parcel} is founded already`)
  if (!quote.mined) throw new Failure('refused', 'that district is not mined yet')
  checkAgreed(quote.price, most)
  const price = pricePaid(quote, quote.price)

  const inscription = await inscribeDeed(reader, signer, toAddress, parcel)
  const sent = await payer.payScripts([...price, await deedRecord(signer, { parcel, inscription })])
  await showReader(reader, [sent])
  return { record: sent.txid, parcel, paid: price.reduce((sum, { satoshis }) => sum + satoshis, 0) }
}

/** Founds many parcels at the price of the first, for at most `most` in all, then draws their deed cards. */
export async function foundParcels(
  reader: string,
  signer: RecordSigner,
  payer: LandPayer,
  asked: readonly string[],
  tell: TellLand,
  withCards = true,
  most = Number.POSITIVE_INFINITY,
): Promise<FoundingResult> {
  const wanted = [...new Set(asked.map((id) => id.trim()))].filter(isParcelId)
  if (wanted.length === 0) throw new Failure('invalid', 'No parcels to found.')
  const identity = await identityAddressOf(signer)
  // An earlier run may have been cut short: what it founded is not paid for again, and gets its cards.
  const before = await foundedBy(reader, identity)
  const parcels = wanted.filter((id) => !before.has(id))
  const quote = await quoteOf(reader, parcels[0] ?? wanted[0] ?? '', identity)
  const { price } = quote

  const total = parcels.length
  checkAgreed(price * total, most)
  const step = (done: number, said: string) => tell({ phase: 'land', stage: 'founding', done, total, said })
  step(0, 'Reading your coins')
  await payer.refresh()
  const many = counted(total, 'parcel')
  step(0, `Founding ${many}`)
  const groups = await Promise.all(
    groupsOf(parcels, DEEDS_PER_PAYMENT).map(async (group) => ({
      parcels: group,
      outputs: [await deedRecord(signer, { parcels: group }), ...pricePaid(quote, price * group.length)],
    })),
  )
  const { paid, ...payments } = await payGroups(
    reader,
    payer,
    groups,
    (done, said) => step(done, `Founding ${many}: ${said}`),
    (why) => shortWords(why, price, total),
  )

  const listed = await listedNow(reader, identity, paid)
  const isNew = new Set(paid.filter((id) => listed.has(id)))
  const founded = wanted.filter((id) => isNew.has(id) || before.has(id))
  step(founded.length, `${counted(founded.length, 'parcel')} founded`)
  const bare = withCards ? founded.filter((id) => !(listed.get(id) ?? before.get(id))?.hasCard) : []
  const cards = bare.length > 0 ? await cardsOf(bare, drawDeedCards(reader, signer, payer, bare, tell, false)) : null
  return {
    founded,
    skipped: paid.filter((id) => !listed.has(id)),
    ...payments,
    paid: price * isNew.size,
    fee: payments.fee + (cards?.fee ?? 0),
    cards,
  }
}

/** What the reader lists once it has read the payments. It is paid by now: a silent reader makes no failure of that. */
async function listedNow(reader: string, identity: string, paid: string[]): Promise<Map<string, { hasCard: boolean }>> {
  const list = () => foundedBy(reader, identity).catch(() => new Map(paid.map((id) => [id, { hasCard: true }])))
  const listed = await list()
  if (paid.every((id) => listed.has(id))) return listed
  await pause(LISTED_AFTER_MS)
  return list()
}

/** The reader names the price anew at each question. */
function checkAgreed(price: number, most: number): void {
  if (price > most)
    throw new Failure('refused', `The network now asks ${groupDigits(price)} sats for that land, so nothing was paid.`)
}

function pricePaid(quote: ParcelQuote, price: number): ScriptOutput[] {
  const outputs = priceOutputs(quote, price)
  if (price > 0 && outputs.length === 0)
    throw new Failure('busy', 'The reader did not say where land is paid. Try again in a moment.')
  return outputs
}

/** The land is founded: cards that could not be drawn can be drawn later. */
const cardsOf = (parcels: string[], drawing: Promise<DeedCardsResult>): Promise<DeedCardsResult> =>
  drawing.catch((error: unknown) => ({
    drawn: [],
    missing: [],
    failed: [{ parcels, why: messageOf(error) }],
    txids: [],
    fee: 0,
  }))

function shortWords(why: string, price: number, count: number): string {
  if (price === 0) return `Founding needs a little BSV for the network's fee. ${why}`
  const covered = coinsCoverCount(why, price, count)
  const cost = `${counted(count, 'parcel')} cost ${groupDigits(price * count)} sats, with a little more for the network.`
  return `${cost} ${why}${covered > 0 ? ` Your coins cover ${counted(covered, 'parcel')}.` : ''}`
}

/** How many parcels the coins would pay for, by what the wallet says it has: always fewer than were asked for. */
export function coinsCoverCount(why: string, price: number, count: number): number {
  const available = Number(/You have ([\d,]+) satoshis available/.exec(why)?.[1]?.replaceAll(',', '') ?? 0)
  return Math.max(0, Math.min(count - 1, Math.floor((available * 0.98 - 5_000) / (price + 3_100))))
}
