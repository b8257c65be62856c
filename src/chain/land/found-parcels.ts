// Founding land: a signed record says who owns a parcel, and its price is paid in the same transaction.
import { pause } from '#common/clock.ts'
import { Failure, isUnpaid, messageOf } from '#common/errors.ts'
import { counted, groupDigits } from '#common/texts/numbers.ts'
import type { DeedCardsResult, FoundingResult } from '#common/types/facade-assets.ts'
import type { OnSigned, ScriptOutput } from '#common/types/payments.ts'
import { agreeToNetwork } from '../payments/known-payees.ts'
import { priceOutputs } from '../payments/price-outputs.ts'
import type { RecordSigner } from '../scripts/signed-record.ts'
import { drawDeedCards, inscribeDeed, NO_CARDS } from './deed-cards.ts'
import { identityAddressOf } from './identity.ts'
import { landOffer } from './land-offer.ts'
import { landOnItsWay } from './on-its-way.ts'
import { deedRecord, groupsOf, payGroups, showReader, type TellLand } from './pay-groups.ts'
import type { LandPayer } from './payer.ts'
import { foundedBy, founderOf, isParcelId, type ParcelQuote, quoteOf } from './reader.ts'

const DEEDS_PER_PAYMENT = 1_000
const LISTED_AFTER_MS = 2_500
const FOUNDERS_ASKED_MAX = 100

/** Founds one parcel for at most `most` satoshis, which the user agreed to. The network inscribes its deed card. */
export async function foundParcel(
  reader: string,
  signer: RecordSigner,
  payer: Pick<LandPayer, 'receiveAddress' | 'payScripts' | 'isFollowed'>,
  asked: string,
  most = Number.POSITIVE_INFINITY,
): Promise<{ record: string; parcel: string; paid: number }> {
  const parcel = asked.trim()
  if (!isParcelId(parcel)) throw new Failure('invalid', 'a parcel is <district>.<index>')
  const toAddress = await payer.receiveAddress()
  const identity = await identityAddressOf(signer)
  const quote = await quoteOf(reader, parcel, identity)
  const way = landOnItsWay(identity)
  await way.settle([parcel], payer.isFollowed)
  if (quote.founded) {
    way.over([parcel])
    throw new Failure('taken', `${parcel} is founded already`)
  }
  const before = way.all().get(parcel)
  if (before === '')
    throw new Failure('refused', `Your payment for plot ${parcel} may still be on its way. Try again in a few minutes.`)
  if (before) throw new Failure('refused', `Plot ${parcel} is paid for. The network has not listed it yet.`)
  checkAgreed(quote.price, most)
  await agreeToNetwork('land', quote, quote.price)
  const price = pricePaid(quote, quote.price)

  const inscription = await inscribeDeed(reader, signer, toAddress, parcel)
  const deed = await deedRecord(signer, { parcel, inscription })
  way.leaving([parcel])
  const onSigned: OnSigned = ({ txid }) => way.signed([parcel], txid)
  const sent = await payer.payScripts([...price, deed], onSigned).catch((error: unknown) => {
    if (isUnpaid(error)) way.over([parcel])
    throw error
  })
  way.sent([parcel], sent.txid)
  await showReader(reader, [sent])
  return { record: sent.txid, parcel, paid: price.reduce((sum, { satoshis }) => sum + satoshis, 0) }
}

/** Founds many parcels for at most `most` satoshis in all, then draws their deed cards, unless `withCards` is false. */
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
  if (wanted.length === 0) throw new Failure('invalid', 'No plots to found.')
  const identity = await identityAddressOf(signer)
  const way = landOnItsWay(identity)
  // Read the coins before asking which land is not taken yet: reading takes a while, and others may found land in the
  // meantime.
  tell({ phase: 'land', stage: 'founding', done: 0, total: wanted.length, said: 'Reading your coins' })
  await payer.refresh()
  // An earlier run may have paid for some of the parcels and then been cut short. Don't pay for them again, but still
  // draw their cards.
  const before = await foundedBy(reader, identity)
  way.over([...before.keys()])
  await way.settle(wanted, payer.isFollowed)
  const paidBefore = way.all()
  const open = wanted.filter((id) => !before.has(id) && !paidBefore.has(id))
  const { parcels, priceOf, payees, held, refused } = await landOffer(reader, open, identity)

  const total = parcels.length
  const cost = priceOf(parcels)
  checkAgreed(cost, most)
  await agreeToNetwork('land', payees, cost)
  const step = (done: number, said: string) => tell({ phase: 'land', stage: 'founding', done, total, said })
  const many = counted(total, 'plot')
  step(0, `Founding ${many}`)
  const groups = await Promise.all(
    groupsOf(parcels, DEEDS_PER_PAYMENT).map(async (group) => ({
      parcels: group,
      outputs: [await deedRecord(signer, { parcels: group }), ...pricePaid(payees, priceOf(group))],
    })),
  )
  const { paid, unsure, failed, ...payments } = await payGroups(reader, payer, groups, {
    way,
    tell: (done, said) => step(done, `Founding ${many}: ${said}`),
    short: (why) => shortWords(why, cost, total),
  })

  const waitedFor = [...paid, ...unsure, ...wanted.filter((id) => paidBefore.has(id))]
  const listed = await listedNow(reader, identity, waitedFor)
  const founded = wanted.filter((id) => listed.has(id) || before.has(id))
  const unlisted = waitedFor.filter((id) => !listed.has(id))
  const taken = await takenByOthers(reader, identity, unlisted, way.all())
  way.over([...listed.keys(), ...taken])
  step(founded.length, `${counted(founded.length, 'plot')} founded`)
  const bare = withCards ? founded.filter((id) => !(listed.get(id) ?? before.get(id))?.hasCard) : []
  const cards = bare.length > 0 ? await cardsOf(bare, drawDeedCards(reader, signer, payer, bare, tell, false)) : null
  return {
    founded,
    skipped: [...held, ...taken],
    waiting: unlisted.filter((id) => !taken.has(id)),
    failed: [...refused, ...failed],
    ...payments,
    paid: priceOf(paid),
    fee: payments.fee + (cards?.fee ?? 0),
    cards,
  }
}

/**
 * The parcels that the reader lists for this identity; none if the reader does not say, or if `wanted` is empty. If
 * some of `wanted` are missing, asks once more after a moment.
 */
async function listedNow(reader: string, identity: string, wanted: readonly string[]) {
  if (wanted.length === 0) return NOTHING_LISTED
  const list = () => foundedBy(reader, identity).catch(() => NOTHING_LISTED)
  const listed = await list()
  if (wanted.every((id) => listed.has(id))) return listed
  await pause(LISTED_AFTER_MS)
  // Keep the first answer, too: the second may be lost, or come from a machine that lags behind.
  return new Map([...listed, ...(await list())])
}
const NOTHING_LISTED: ReadonlyMap<string, { hasCard: boolean }> = new Map()

/**
 * Which of the unlisted parcels somebody else founded first, as far as the reader knows by now. Asks about 100 of them
 * at most. `payments` holds the txid of our own payment for each parcel.
 */
async function takenByOthers(
  reader: string,
  identity: string,
  unlisted: readonly string[],
  payments: ReadonlyMap<string, string>,
): Promise<Set<string>> {
  const taken = new Set<string>()
  const unread = new Set<string | undefined>()
  let asked = 0
  for (const parcel of unlisted) {
    const payment = payments.get(parcel)
    if (unread.has(payment)) continue
    if (++asked > FOUNDERS_ASKED_MAX) break
    const founder = await founderOf(reader, parcel)
    // If the reader names no founder, it has not read the payment yet, or did not answer. Asking about the payment's
    // other parcels would be no use.
    if (!founder) unread.add(payment)
    else if (founder !== identity) taken.add(parcel)
  }
  return taken
}

/** Throws if the price is more than the user agreed to. The reader may have raised it since then. */
function checkAgreed(price: number, most: number): void {
  if (price > most)
    throw new Failure('refused', `The network now asks ${groupDigits(price)} sats for that land, so nothing was paid.`)
}

function pricePaid(quote: ParcelQuote | null, price: number): ScriptOutput[] {
  const outputs = quote ? priceOutputs(quote, price) : []
  if (price > 0 && outputs.length === 0)
    throw new Failure('busy', 'The reader did not say where land is paid. Try again in a moment.')
  return outputs
}

/**
 * If the cards can't be drawn, says so in the result instead of throwing. The land is founded all the same, and its
 * cards can be drawn later.
 */
const cardsOf = (parcels: string[], drawing: Promise<DeedCardsResult>): Promise<DeedCardsResult> =>
  drawing.catch((error: unknown) => ({
    ...NO_CARDS,
    failed: [{ parcels, why: messageOf(error) }],
  }))

function shortWords(why: string, cost: number, count: number): string {
  if (cost === 0) return `Founding needs a little BSV for the network's fee. ${why}`
  const covered = coinsCoverCount(why, cost / count, count)
  const needed = `${counted(count, 'plot')} cost ${groupDigits(cost)} sats, with a little more for the network.`
  return `${needed} ${why}${covered > 0 ? ` Your coins cover ${counted(covered, 'plot')}.` : ''}`
}

/**
 * Estimates how many parcels the coins would pay for, from the amount in the wallet's error message. Always fewer than
 * `count`.
 */
function coinsCoverCount(why: string, price: number, count: number): number {
  const available = Number(/You have ([\d,]+) satoshis available/.exec(why)?.[1]?.replaceAll(',', '') ?? 0)
  return Math.max(0, Math.min(count - 1, Math.floor((available * 0.98 - 5_000) / (price + 3_100))))
}
