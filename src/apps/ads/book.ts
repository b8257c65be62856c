// Books minutes in a slot. A signed booking is kept until its outcome is known, and sent again unchanged, so that the user
// pays only once.
import { recordScript } from '#chain/scripts/records/write.ts'
import { networkNow, now, timeSince, unixNow } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { pick } from '#common/json.ts'
import { ordersOf } from '#common/paying/orders.ts'
import { allOf, anything, count, record, text } from '#common/shape.ts'
import { onePurchase, orderId } from '#people/paying/one-purchase.ts'
import { type KeptPaid, payKept } from '#people/paying/pay-kept.ts'
import { paymentTo } from '#people/paying/pay-network.ts'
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
  /** "" for every board of this site, `WHOLE_NETWORK`, or a board's slug. */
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
 * How long a signed booking can still be sent. Its minutes begin when it is signed, so a later one would pay for minutes
 * that are never shown.
 */
const ON_TIME_MS = 600_000

const bookings = ordersOf(
  'ads',
  'your booking',
  record({ price: count, image: text, signed: anything, outputs: allOf(record({ address: text, sats: count })) }),
)
type Booking = ReturnType<typeof bookings.open>[number]

type Booked = KeptPaid | { changed: Rates }

/** Returns the booking's payment, or the new rates if the price is no longer the one that the user saw. */
export async function book(
  form: BookingForm,
  picture: Blob,
  ...rest: [seen: Rates, sites: readonly Site[], onStep: (step: string) => void]
): Promise<Booked> {
  // Remember who pressed: another wallet may come to the front from here on.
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
  // A clock that is wrong would book minutes in the past, which are paid for but never shown.
  const [rates] = await Promise.all([readRates(), checkClock()])
  await checkStillInFront(address, 'no ad was booked')
  const price = costOf(rates, form.shape, form.minutes)
  const [open] = bookings.open(id)
  if (open) {
    if (open.said.price === price && timeSince(open.at) < ON_TIME_MS) return send(open, free, onStep)
    // A booking with an old price or an old start is not sent again. It only counts if it went out the first time.
    const txid = await wentOut(open, address)
    if (txid) {
      bookings.drop(open)
      return { txid, isFromBefore: true }
    }
  }
  if (price !== costOf(seen, form.shape, form.minutes)) return { changed: rates }
  const outputs = bookingOutputs(rates, price, form.where, sites)
  if (outputs.length === 0 && !free)
    throw new Failure('refused', 'The network did not say where to pay. Nothing was spent.')
  // People who never pay are asked, too: the network may want them to pay after all.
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
  // Keep the earlier booking until here. If this try fails before, the next one has to check again whether that one went out.
  if (open) bookings.drop(open)
  return send({ id, at: now(), said: { price, image, signed, outputs } }, free, onStep)
}

/** The txid of a booking if the network has it, else null. Another ad may show the same picture, so the signature decides. */
async function wentOut({ said: { image, signed } }: Booking, address: string): Promise<string | null> {
  const sig = String(pick(signed, 'sig'))
  for (const ad of await readOwnAds(address))
    if (ad.image === image && (await isWrittenIn(ad.txid, sig))) return ad.txid
  return null
}

async function send(booking: Booking, free: boolean, onStep: (step: string) => void): Promise<KeptPaid> {
  const { signed, outputs } = booking.said
  onStep('Booking…')
  const payOnce = async () => {
    const booked = free ? await bookFree(signed as object) : null
    return booked ? { txid: booked, isFromBefore: false } : pay(signed as object, outputs)
  }
  return bookings.pay(booking, payOnce)
}

/** Has the network write the ad for people who never pay; returns null if they have to pay after all. */
async function bookFree(signed: object): Promise<string | null> {
  const answer = await readAnswer(await readerFetchOnce('/api/sponsor/ad', jsonPost(signed)))
  const { txid, fallback } = answer.body
  if (answer.ok && typeof txid === 'string' && txid) return txid
  if (fallback === true) return null
  const refusal = refusalOf(answer, `The network answered ${answer.status}.`)
  // The network may have written it all the same: trying again must send this very booking, not a second one.
  throw answer.ok || answer.status >= 500 ? new Failure('outcome-unknown', refusal.message) : refusal
}

async function pay(signed: object, outputs: Booking['said']['outputs']): Promise<KeptPaid> {
  const paid = await payKept(paymentTo(outputs, [{ lockingScriptHex: recordScript('OPENAD1', signed), satoshis: 0 }]))
  // The network would find the ad anyway, but this is quicker.
  readerAnswer(`/api/index/${paid.txid}`, { method: 'POST' }).catch(() => {})
  return paid
}
