// Whether a piece is what it is sold as. The network says what is for sale, and it may be wrong or lie: the index of inscriptions,
// which others keep, is asked before anything is paid, and the buyer where it says something else.
import { type KnownPiece, pieceAt } from '#chain/indexer/piece-at.ts'
import { within } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { phone } from '#phone/phone.ts'
import { numberOfPiece } from '../numbers.ts'
import { oneLine, satsText } from './texts.ts'

/** What the buyer was told. */
export interface SoldAs {
  /** For the question: "Tide Owls #233". */
  name: string
  /** Of the piece or of its collection; without it any name is right. */
  title?: string | undefined
  /** Its place in its collection. */
  place?: number | undefined
  /** The user number that it is. */
  number?: number | undefined
  /** Of a deed of land. */
  parcel?: string
  /** The outpoint of its inscription. */
  origin?: string
}

const PATIENCE_MS = 10_000

const letters = (text: string): string => text.toLowerCase().replace(/[^\p{L}\p{N}]/gu, '')

/** "Tide Owls" is the title of "Tide Owls #233", too. */
function isCalled({ name, collection }: KnownPiece, title: string): boolean {
  const told = letters(title)
  return [name, collection].some((text) => {
    const known = letters(text ?? '')
    return known !== '' && (known.includes(told) || told.includes(known))
  })
}

/** Older numbers are called otherwise, and say it in a label. */
const numberOfHandle = ({ map }: KnownPiece): number | null =>
  map?.p === 'morvik-handle' && map.number ? Number(map.number) : null

function isSoldAs(piece: KnownPiece, { title, place, number, parcel, origin }: SoldAs): boolean {
  if (number !== undefined) return (numberOfPiece(piece) ?? numberOfHandle(piece)) === number
  if (parcel !== undefined) return piece.map?.parcel === parcel
  if (origin !== undefined) return piece.origin === origin
  if (title !== undefined && !isCalled(piece, title)) return false
  return place === undefined || piece.mintNumber === null || piece.mintNumber === place
}

/** Why the buyer is asked once more; null when the piece is what it is sold as. */
async function doubtAbout(outpoint: string, sold: SoldAs): Promise<string | null> {
  const piece = await within(
    PATIENCE_MS,
    pieceAt(outpoint).catch(() => undefined),
    undefined,
  )
  if (piece === undefined)
    return 'This piece could not be checked, because the index of inscriptions does not answer. Try again later, or pay on the word of the network alone.'
  if (!piece) return 'The index of inscriptions knows no such piece. You may be paying for nothing.'
  if (isSoldAs(piece, sold)) return null
  const known = piece.name ?? piece.collection
  return `The index of inscriptions says that this is something else: ${known ? `“${oneLine(known, 60)}”` : 'a piece without a name'}.`
}

/** Throws when nobody says that the piece is what it is sold as, and the buyer does not want it on these terms. */
export async function agreeToPiece(outpoint: string, price: number, sold: SoldAs): Promise<void> {
  const message = await doubtAbout(outpoint, sold)
  if (!message) return
  const title = `Is this really ${oneLine(sold.name, 60)}?`
  if (!(await phone.dialogs.confirm({ title, message, yes: `Pay ${satsText(price)}`, no: 'Cancel' })))
    throw new Failure('declined', 'You cancelled it, so nothing was paid.')
}

/** The plot that the piece at an outpoint is the deed of; null for any other piece. Fails where the index knows none yet. */
export async function plotOfDeed(outpoint: string): Promise<string | null> {
  const piece = await within(
    PATIENCE_MS,
    pieceAt(outpoint).catch(() => null),
    null,
  )
  if (!piece) throw new Failure('busy', 'Its card could not be read from the chain just now. Try again in a minute.')
  return (piece.map?.p === 'morvik-deed' && piece.map.parcel) || null
}
