// Books minutes in an ad slot. A signed booking is kept until its outcome is known. While its price and start are still
// right, another try sends the same booking again, so that the user pays only once.

import { recordScript } from '#chain/scripts/records/write.ts'
import { networkNow, now, timeSince, unixNow } from '#common/clock.ts'
import { Failure, messageOf } from '#common/errors.ts'
import { pick } from '#common/json.ts'
import { ordersOf, signedAt } from '#common/paying/orders.ts'
import { mayBeOnItsWay } from '#common/paying/same-wish.ts'
import { allOf, anything, count, record, text } from '#common/shape.ts'
import { onePurchase, orderId } from '#people/paying/one-purchase.ts'
import { paymentTo } from '#people/paying/pay-network.ts'
import { type PaidOnce, payOnce } from '#people/paying/pay-once.ts'
import { hashOfFile } from '#people/pictures/once-per-file.ts'
import { isWrittenIn } from '#people/reader/chain-records.ts'
import { isSponsorFree } from '#people/reader/sponsor.ts'
import { checkStillInFront } from '#people/signer.ts'
import { jsonPost, readAnswer, readerAnswer, refusalOf } from '#reader/answer.ts'
import { checkClock } from '#reader/network-time.ts'
import { readerFetchOnce } from '#reader/reader.ts'
import { readOwnAds } from './booked.ts'
import { putAdPictureOnChain } from './picture.ts'
import {
  agreeToBooking,
  bookingOutputs,
  costOf,
  type Rates,
  readRates,
  type Site,
  type SlotShape,
  WHOLE_NETWORK,
} from './rates.ts'

const PROTOCOL_ID = 'ad1f0e5c8b2d47a9e3c6b1d84f2a70b95'

export interface BookingForm {
  shape: SlotShape
  /** Where the ad runs: "" for every board of this site, `WHOLE_NETWORK`, or the slug of one board. */
  where: string
  url: string
  alt: string
  html: string
  minutes: number
}

/** What is still missing, in one sentence; null if the ad can be booked. */
export function missingIn({ url, html, minutes }: BookingForm, picture: Blob | null): string | null {
  if (!picture) return 'Choose the picture first.'
  if (!/^https:\/\/\S+$/i.test(url.trim())) return 'Where a click goes needs a full https:// link.'
  if (html.trim() && !/^[0-9a-f]{64}_\d+$/i.test(html.trim()))
    return 'An interactive piece is named by its outpoint: the txid, _, and the output.'
  if (minutes < 1) return 'Say for how many minutes.'
  return null
}

/**
 * How long a signed booking may still be sent. Its minutes begin when it is signed: if it were paid for later, too many
 * of them would already be over.
 */
const ON_TIME_MS = 600_000

const bookings = ordersOf(
  'ads',
  'your booking',
  record({ price: count, image: text, signed: anything, outputs: allOf(record({ address: text, sats: count })) }),
)
type Booking = ReturnType<typeof bookings.open>[number]

type Booked = PaidOnce | { changed: Rates }

/** Returns the booking's payment, or the new rates if the price is no longer the one that the user saw. */
export async function book(
  form: BookingForm,
  picture: Blob,
  ...rest: [seen: Rates, sites: readonly Site[], onStep: (step: string) => void]
): Promise<Booked> {
  // Note the identity first: the user may switch to another wallet while the booking is under way.
  const { address } = await window.quenrix.wallet.identityAddress()
  return bookOnce(form, await hashOfFile(picture), address, picture, ...rest)
}

const bookOnce = onePurchase(bookPicture, ([form, hash]) => [form, hash])

async function bookPicture(
  form: BookingForm,
  hash: string,
  address: string,
  picture: Blob,
  seen: Rates,
  sites: readonly Site[],
  onStep: (step: string) => void,
): Promise<Booked> {
  const free = await isSponsorFree(address)
  const id = orderId(address, [form, hash])
  // With a wrong clock, the booking could begin in the past: the user would pay for minutes that are never shown.
  const [rates] = await Promise.all([readRates(), checkClock()])
  await checkStillInFront(address, 'no ad was booked')
  const price = costOf(rates, form.shape, form.minutes)
  const [open] = bookings.open(id)
  if (open) {
    const isOnTime = open.said.price === price && timeSince(open.at) < ON_TIME_MS
    if (isOnTime && !free) return send(open, address, free, onStep)
    // The price or the start is out of date, or the network pays. Before anything is sent, check whether the network
    // already has this booking. Otherwise, there could be two ads.
    const txid = await wentOut(open, address)
    if (txid) {
      bookings.drop(open)
      return { txid, isFromBefore: true }
    }
    if (isOnTime) return send(open, address, free, onStep)
  }
  if (price !== costOf(seen, form.shape, form.minutes)) return { changed: rates }
  if (open && mayBeOnItsWay(signedAt(open)))
    throw new Failure(
      'busy',
      'Your earlier booking may still be on its way, so nothing was paid now. Try again in a few minutes.',
    )
  const outputs = bookingOutputs(rates, price, form.where, sites)
  if (outputs.length === 0 && !free)
    throw new Failure('refused', 'The network did not say where to pay. Nothing was spent.')
  // Check the payees even if the network offers to pay: it may still leave the payment to the wallet.
  await agreeToBooking(rates, price, form.where, sites)
  const [file] = (await putAdPictureOnChain(picture, address, onStep)).split('_')
  await checkStillInFront(address, 'no ad was booked')
  const image = `b://${file}`
  onStep('Booking…')
  const { where, html, alt, url, minutes, shape } = form
  const signed = await window.quenrix.wallet.signRecord({
    p: 'openad',
    v: 1,
    op: 'book',
    id: PROTOCOL_ID,
    slot: shape,
    image,
    url: url.trim(),
    alt: alt.trim() || null,
    ...(html.trim() && { html: html.trim().toLowerCase() }),
    minutes,
    start: Math.floor(networkNow() / 60_000),
    price,
    publisher: rates.payTo,
    ...(where === WHOLE_NETWORK ? { sites } : where && { board: where }),
    t: unixNow(),
  })
  // Keep the earlier booking until the new one is signed. If anything above fails, the next try has to check again
  // whether the earlier one went out.
  if (open) bookings.drop(open)
  return send({ id, at: now(), said: { price, image, signed, outputs } }, address, free, onStep)
}

/**
 * Returns the txid of a booking that the network already has, else null. Compares the signature, because another ad may
 * show the same picture.
 */
async function wentOut({ said: { image, signed } }: Booking, address: string): Promise<string | null> {
  const sig = String(pick(signed, 'sig'))
  for (const ad of await readOwnAds(address))
    if (ad.image === image && (await isWrittenIn(ad.txid, sig))) return ad.txid
  return null
}

async function send(
  booking: Booking,
  address: string,
  free: boolean,
  onStep: (step: string) => void,
): Promise<PaidOnce> {
  const { signed, outputs } = booking.said
  onStep('Booking…')
  const isFirst = bookings.open(booking.id).length === 0
  const payUnlessFree = async () => {
    const booked = free ? await bookFree(signed as object, isFirst) : null
    if (booked) return { txid: booked, isFromBefore: false }
    await checkStillInFront(address, 'no ad was booked').catch((error) => {
      // An earlier try may have gone out, so keep the booking.
      throw isFirst ? error : new Failure('outcome-unknown', messageOf(error))
    })
    return pay(signed as object, outputs)
  }
  // Note the time of this try, because the network may need a while to list the ad.
  return bookings.pay({ ...booking, signed: now() }, payUnlessFree)
}

/**
 * Asks the network to put the ad on chain at its own cost. Returns the ad's txid, or null if the network wants the
 * wallet to pay. Throws if the network refuses the ad, or doesn't say what became of it.
 */
async function bookFree(signed: object, isFirst: boolean): Promise<string | null> {
  const answer = await readAnswer(await readerFetchOnce('/api/sponsor/ad', jsonPost(signed)))
  const { txid, fallback } = answer.body
  if (answer.ok && typeof txid === 'string' && txid) return txid
  if (fallback === true) return null
  const refusal = refusalOf(answer, `The network answered ${answer.status}.`)
  // The ad may have gone on chain all the same, now or at an earlier try. The next try must send the same booking, or
  // there could be two ads.
  throw !isFirst || answer.ok || answer.status >= 500 ? new Failure('outcome-unknown', refusal.message) : refusal
}

async function pay(signed: object, outputs: Booking['said']['outputs']): Promise<PaidOnce> {
  const ad = { lockingScriptHex: recordScript('OPENAD1', signed), satoshis: 0 }
  const paid = await payOnce({ ...paymentTo(outputs, [ad]), called: 'an ad' })
  // Tell the network about the ad. It would find the ad on the chain anyway, but later.
  readerAnswer(`/api/index/${paid.txid}`, { method: 'POST' }).catch(() => {})
  return paid
}
