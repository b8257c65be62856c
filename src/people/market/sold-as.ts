// Checks whether a piece is what it is sold as. The network says what is for sale, but it may be wrong or lie. So before anything is paid,
// the index of inscriptions is asked, which others run. If the index doesn't confirm the piece, the buyer decides.
import { type KnownPiece, pieceAt } from '#chain/indexer/piece-at.ts'
import { within } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { phone } from '#phone/phone.ts'
import { numberOfPiece } from '../numbers.ts'
import { oneLine, satsText } from './texts.ts'

/** What the buyer was told. */
export interface SoldAs {
  /** For the question to the buyer: "Tide Owls #233". */
  name: string
  /** The name of the piece or of its collection; if missing, any name will do. */
  title?: string | undefined
  /** The piece's place in its collection. */
  place?: number | undefined
  /** The user number, if the piece is one. */
  number?: number | undefined
  /** The plot of land, if the piece is the deed of one. */
  parcel?: string
  /** The outpoint of the piece's inscription. */
  origin?: string
}

const PATIENCE_MS = 10_000

const letters = (text: string): string => text.toLowerCase().replace(/[^\p{L}\p{N}]/gu, '')

/** Whether the piece or its collection goes by this title. "Tide Owls" also fits "Tide Owls #233". */
function isCalled({ name, collection }: KnownPiece, title: string): boolean {
  const told = letters(title)
  return [name, collection].some((text) => {
    const known = letters(text ?? '')
    return known !== '' && (known.includes(told) || told.includes(known))
  })
}

/** The number of an older user number, which stands in a label instead of the name; null for any other piece. */
const numberOfHandle = ({ map }: KnownPiece): number | null =>
  map?.p === 'morvik-handle' && map.number ? Number(map.number) : null

function isSoldAs(piece: KnownPiece, { title, place, number, parcel, origin }: SoldAs): boolean {
  if (number !== undefined) return (numberOfPiece(piece) ?? numberOfHandle(piece)) === number
  if (parcel !== undefined) return piece.map?.parcel === parcel
  if (origin !== undefined) return piece.origin === origin
  if (title !== undefined && !isCalled(piece, title)) return false
  return place === undefined || piece.mintNumber === null || piece.mintNumber === place
}

/** Why the buyer has to be asked; null if the piece is what it is sold as. */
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

/** Asks the buyer if the index does not confirm that the piece is what it is sold as, and throws if they say no. */
export async function agreeToPiece(outpoint: string, price: number, sold: SoldAs): Promise<void> {
  const message = await doubtAbout(outpoint, sold)
  if (!message) return
  const title = `Is this really ${oneLine(sold.name, 60)}?`
  if (!(await phone.dialogs.confirm({ title, message, yes: `Pay ${satsText(price)}`, no: 'Cancel' })))
    throw new Failure('declined', 'You cancelled it, so nothing was paid.')
}

/** The plot whose deed lies at an outpoint; null for any other piece. Throws if the index knows no piece there, or does not answer. */
export async function plotOfDeed(outpoint: string): Promise<string | null> {
  const piece = await within(
    PATIENCE_MS,
    pieceAt(outpoint).catch(() => null),
    null,
  )
  if (!piece) throw new Failure('busy', 'Its card could not be read from the chain just now. Try again in a minute.')
  return (piece.map?.p === 'morvik-deed' && piece.map.parcel) || null
}
