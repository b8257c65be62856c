// Writes listings. If the network's answer is lost and the seller tries again, the listing still appears only once:
// otherwise, two buyers could buy the same thing.
import { now, timeSince } from '#common/clock.ts'
import { pick } from '#common/json.ts'
import { isPastWish } from '#common/paying/same-wish.ts'
import { hashOfFile } from '../../pictures/once-per-file.ts'
import { isWrittenIn, plainText } from '../../reader/chain-records.ts'
import { uploadSponsored } from '../../reader/community.ts'
import { sendSameRecord } from '../../reader/same-record.ts'
import { currentSigner } from '../../signer.ts'
import { readSales } from '../reading.ts'
import { market, type Network } from '../records.ts'

type Fields = { p: string } & Readonly<Record<string, unknown>>

interface Attempt {
  at: number
  /** When the auction ends, in Unix seconds; 0 without an auction. */
  end: number
  /** The signatures of the records that may have been written. */
  sigs: string[]
}

/** The listings whose sellers don't know yet whether they were written, by seller and content. */
const unanswered = new Map<string, Attempt>()

/** The references of pictures, by type and hash, from the moment when their upload begins. */
const pictures = new Map<string, Promise<string>>()

/**
 * Uploads a picture for a listing, and returns its reference. The same picture always gets the same reference: with
 * another one, the next try would be another listing.
 */
export async function uploadPicture(picture: Blob): Promise<string> {
  const key = `${picture.type} ${await hashOfFile(picture)}`
  const ref = pictures.get(key) ?? uploadSponsored(picture)
  pictures.set(key, ref)
  return ref.catch((error: unknown) => {
    pictures.delete(key)
    throw error
  })
}

/**
 * Whether an auction that ends at `end` may be the one of an earlier attempt. If the seller opens it again, it ends
 * later, by the time that has passed.
 */
const endsAlike = (end: number, before: Attempt): boolean =>
  Math.abs(end - before.end) <= timeSince(before.at) / 1000 + 60

/**
 * Signs a listing and has the network write it. Returns its txid. `isHeard` tells whether the seller can still see the
 * outcome: if not, they may try again, too.
 */
export async function writeListing(
  listing: Fields,
  isHeard: () => boolean,
  network: Network = market,
): Promise<string> {
  const seller = (await currentSigner())?.address ?? ''
  const end = Number(pick(listing, 'auction', 'end') ?? 0)
  const key = JSON.stringify([seller, { ...listing, auction: { ...Object(listing.auction), end: 0 } }])
  const before = unanswered.get(key)
  const isSame = before && !isPastWish(before.at) && endsAlike(end, before)
  const attempt = isSame ? before : { at: now(), end, sigs: [] }
  unanswered.set(key, attempt)
  const txid = await sendSameRecord(attempt, key, async () => {
    // An earlier record may be too old to be sent again, but the network may have it already.
    const written = await writtenBefore(seller, listing.title, attempt.sigs)
    if (written) return async () => written
    const signed = await network.sign(listing)
    attempt.sigs.push(signed.sig)
    return () => network.postSigned('post', signed)
  })
  if (isHeard()) unanswered.delete(key)
  return txid
}

/** The txid of the seller's listing that carries one of these signatures; null if the network has none. */
async function writtenBefore(seller: string, title: unknown, sigs: readonly string[]): Promise<string | null> {
  if (sigs.length === 0) return null
  const alike = (await readSales(seller)).filter((sale) => plainText(sale.title) === plainText(title))
  for (const { txid } of alike) for (const sig of sigs) if (await isWrittenIn(txid, sig)) return txid
  return null
}
