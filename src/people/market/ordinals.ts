// Pieces for sale that the buyer gets in the same transaction as the payment.
import { isOutpoint, normaliseOutpoint } from '#chain/tx/outpoint.ts'
import { Failure, isUnpaid, messageOf } from '#common/errors.ts'
import { hosts } from '#common/hosts.ts'
import { as, count, either, like, listOf, maybe, number, or, type Read, record, text, words } from '#common/shape.ts'
import { askReader } from '#reader/answer.ts'
import { marketPictureUrl } from '../pictures/references.ts'
import { checkStillInFront, currentSigner } from '../signer.ts'
import { agreeToPiece, type SoldAs } from './sold-as.ts'
import { oneLine } from './texts.ts'

/** The category for ordinals in the market's menu. No listing has this category itself. */
export const ORDINALS_CATEGORY = '__ordinals'

const OrdinalForSale = record({
  /** The outpoint where the piece is locked for its sale. */
  outpoint: as(like(/^[0-9a-f]{64}[._]\d+$/i), (outpoint) => outpoint.replace('.', '_')),
  /** Satoshis. */
  price: count,
  seller: or(text, ''),
  sellerName: maybe(words),
  kind: or(text, ''),
  meme: maybe(record({ title: maybe(words), image: maybe(words) })),
  edition: maybe(as(either(number, words), String)),
  piece: maybe(record({ collection: maybe(words), number: maybe(number), image: maybe(words) })),
  /** The user number, if one is for sale. */
  number: maybe(count),
})
export type OrdinalForSale = Read<typeof OrdinalForSale>

export const readOrdinalsForSale = async (): Promise<OrdinalForSale[]> =>
  (await askReader('/api/market/listings', record({ listings: listOf(OrdinalForSale) }))).listings

/**
 * The name of a piece for sale: "Late Sun · edition 3", "Tide Owls #233", "User Number 12". It is kept on one line,
 * since strangers can choose any name.
 */
export function ordinalLabel({ kind, meme, edition, piece, number: userNumber }: OrdinalForSale): string {
  if (kind === 'meme')
    return `${oneLine(meme?.title ?? 'a meme')}${edition ? ` · edition ${oneLine(edition, 20)}` : ''}`
  if (kind !== 'piece') return `User Number ${userNumber ?? ''}`.trim()
  const name = oneLine(piece?.collection ?? 'a piece')
  const number = piece?.number === undefined ? '' : ` #${piece.number}`
  // For a piece without a collection, `collection` holds its own name, which may already end with the number.
  return name.endsWith(number) ? name : name + number
}

export function ordinalPicture({ kind, meme, piece, number: userNumber }: OrdinalForSale): string | null {
  if (kind === 'meme') return marketPictureUrl(meme?.image)
  if (kind === 'piece') return marketPictureUrl(piece?.image)
  return userNumber === undefined ? null : `${hosts.reader}/api/coin/${userNumber}.png?size=320&v=10`
}

/** What the buyer was told about the piece. A piece without a name is recognised by its picture. */
function soldAs(offer: OrdinalForSale): SoldAs {
  const { kind, meme, piece, number: userNumber } = offer
  const name = ordinalLabel(offer)
  if (kind !== 'piece' && kind !== 'meme') return { name, number: userNumber ?? Number.NaN }
  const title = kind === 'meme' ? meme?.title : piece?.collection
  const image = kind === 'meme' ? meme?.image : piece?.image
  if (!title && image && isOutpoint(image)) return { name, origin: normaliseOutpoint(image) }
  return { name, title, ...(kind === 'piece' && { place: piece?.number }) }
}

/**
 * Buys a piece, and returns the payment's txid. Asks the user first if the piece may not be the one that they saw. Pays
 * nothing if the price has changed. After the error `outcome-unknown`, the piece may have been bought.
 */
export async function buyOrdinal(
  { outpoint, price }: Pick<OrdinalForSale, 'outpoint' | 'price'>,
  sold: SoldAs,
): Promise<string> {
  const signer = await currentSigner()
  await agreeToPiece(outpoint, price, sold)
  await checkStillInFront(signer?.address)
  const { txids, skipped, stopped, unsure } = await window.quenrix.wallet.buyListings([{ outpoint, price }])
  if (txids[0]) {
    // Read the wallet again in the background, so that the new piece appears soon.
    window.quenrix.wallet.refresh().catch(() => {})
    return txids[0]
  }
  // Remove the outpoint from the message. It means nothing to the user.
  const why = skipped[0]?.replace(`${outpoint}: `, '') ?? stopped ?? 'It was not bought.'
  throw new Failure(unsure ? 'outcome-unknown' : 'refused', why)
}

/**
 * Like `buyOrdinal`, but the error names the piece if nothing was paid. `origin` is the outpoint of the inscription
 * that the buyer saw.
 */
export async function buyNamed(offer: OrdinalForSale, name = ordinalLabel(offer), origin?: string): Promise<string> {
  try {
    return await buyOrdinal(offer, { ...soldAs(offer), name, ...(origin && { origin }) })
  } catch (error) {
    if (!isUnpaid(error)) throw error
    throw new Failure('refused', `${name} was not bought: ${messageOf(error)}`)
  }
}
