// Checks whether a piece for sale is the real one. The network could be wrong or lie, so an independent index of
// inscriptions is asked, too. If the index doesn't confirm the piece, the buyer decides.
import { type KnownPiece, pieceAt } from '#chain/indexer/piece-at.ts'
import { within } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { phone } from '#phone/phone.ts'
import { numberOfPiece } from '../numbers.ts'
import { oneLine, satsText } from './texts.ts'

/** What the buyer was told about the piece. */
export interface SoldAs {
  /** The name in the question to the buyer: "Tide Owls #233". */
  name: string
  /** The name that the piece or its collection should have. If not set, any name is fine. */
  title?: string | undefined
  /** The number that the piece should have in its collection. */
  place?: number | undefined
  /** The user number that the piece should be. */
  number?: number | undefined
  /** The plot of land that the deed should be for. */
  parcel?: string
  /** The outpoint of the inscription that the piece should be. */
  origin?: string
}

const PATIENCE_MS = 10_000

const letters = (text: string): string => text.toLowerCase().replace(/[^\p{L}\p{N}]/gu, '')

/** Whether the piece or its collection has this name. Also true if one name contains the other. */
function isCalled({ name, collection }: KnownPiece, title: string): boolean {
  const told = letters(title)
  // If the title has no letters or digits, `told` is empty and would fit every name. So compare the names as they are.
  if (told === '') return [name, collection].some((text) => text?.trim() === title.trim())
  return [name, collection].some((text) => {
    const known = letters(text ?? '')
    return known !== '' && (known.includes(told) || told.includes(known))
  })
}

/** The user number of a piece in the older format; null for other pieces. */
const numberOfHandle = ({ map }: KnownPiece): number | null =>
  map?.p === 'morvik-handle' && map.number ? Number(map.number) : null

function isSoldAs(piece: KnownPiece, { title, place, number, parcel, origin }: SoldAs): boolean {
  if (number !== undefined) return (numberOfPiece(piece) ?? numberOfHandle(piece)) === number
  if (parcel !== undefined) return piece.map?.parcel === parcel
  if (origin !== undefined) return piece.origin === origin
  if (title !== undefined && !isCalled(piece, title)) return false
  return place === undefined || piece.mintNumber === null || piece.mintNumber === place
}

/** Returns why the piece may not be the real one; null if the index confirms it. */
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

/** If the index doesn't confirm the piece, asks the buyer whether to pay all the same. Throws if they decline. */
export async function agreeToPiece(outpoint: string, price: number, sold: SoldAs): Promise<void> {
  const message = await doubtAbout(outpoint, sold)
  if (!message) return
  const title = `Is this really ${oneLine(sold.name, 60)}?`
  if (!(await phone.dialogs.confirm({ title, message, yes: `Pay ${satsText(price)}`, no: 'Cancel' })))
    throw new Failure('declined', 'You cancelled it, so nothing was paid.')
}

/**
 * The plot of land whose deed is at this outpoint; null if the piece is not a deed. Throws if the index does not
 * answer, or does not know the piece.
 */
export async function plotOfDeed(outpoint: string): Promise<string | null> {
  const piece = await within(
    PATIENCE_MS,
    pieceAt(outpoint).catch(() => null),
    null,
  )
  if (!piece) throw new Failure('busy', 'Its card could not be read from the chain just now. Try again in a minute.')
  return (piece.map?.p === 'morvik-deed' && piece.map.parcel) || null
}
