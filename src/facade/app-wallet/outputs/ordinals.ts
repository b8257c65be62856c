/*
 * Describes the wallet's ordinals for pages in two forms. Both start from the pieces in sources
 * that apps may spend from, cut out one page, and let `withScripts` add scripts and transactions
 * if they are wanted. The 1Sat form builds its tags first, because it filters by them, and hands
 * them out only on request; the other form does not filter and always includes its tags and
 * instructions.
 */
import { normaliseOutpoint } from '#chain/tx/outpoint.ts'
import type { Piece } from '#common/types/wallet.ts'
import { type PageArgs, pageOf } from '../page-args.ts'
import type { AppWalletState } from '../state.ts'
import { asked, dotted, longestPage, withScripts } from './details.ts'
import { hasTags, type ListedOutput, type Listing } from './listing.ts'

function piecesOf({ wallet }: AppWalletState): Piece[] {
  const sources = wallet.appSpendingSourceIds()
  return wallet.state().ordinals.filter(({ sourceId }) => sources.includes(sourceId))
}

/**
 * Makes both optional fields certain, so that `hasTags` can read the tags of every entry.
 */
type OneSat = ListedOutput & { tags: string[]; customInstructions: string }

/** Describes a piece that sits on a single satoshi, in the words of 1Sat wallets. */
export function oneSatOutput(
  piece: Pick<Piece, 'outpoint' | 'origin' | 'contentType' | 'collectionId' | 'collectionName' | 'name'>,
): OneSat {
  const { contentType, collectionId, collectionName, name } = piece
  // Outpoint and origin are brought to the same form, or the comparison below could miss that they
  // are equal. Tags keep this form with "_"; only the returned outpoint gets a dot.
  const outpoint = normaliseOutpoint(piece.outpoint)
  const origin = piece.origin && normaliseOutpoint(piece.origin)
  // Only an id shaped like an outpoint is normalised; any other id stays as it is.
  const collection =
    collectionId && /^[0-9a-f]{64}[._]\d+$/i.test(collectionId) ? normaliseOutpoint(collectionId) : collectionId
  const tags = ['ordinal']
  // A piece still at its origin gets the bare tag "origin"; one that has moved names the origin
  // instead.
  if (origin) tags.push(origin === outpoint ? 'origin' : `origin:${origin}`)
  // Drops the parameters: "Image/PNG; x=1" becomes "type:image/png".
  if (contentType) tags.push(`type:${(contentType.split(';')[0] ?? '').trim().toLowerCase()}`)
  if (collection) tags.push(`collection:${collection}`)
  // Empty values are left out, so a piece whose name is null has no "name" key at all.
  const instructions = {
    ...(origin && { origin }),
    ...(name && { name }),
    ...(collectionName && { collection: collectionName }),
  }
  return {
    outpoint: dotted(outpoint),
    satoshis: 1,
    spendable: false,
    tags,
    customInstructions: JSON.stringify(instructions),
  }
}

export function listOneSats(app: AppWalletState, args: PageArgs): Promise<Listing> {
  // A piece without a known amount counts as one satoshi. The tag filter runs before paging, so
  // the total counts matches only.
  const entries = piecesOf(app)
    .filter(({ satoshis }) => (satoshis ?? 1) === 1)
    .map(oneSatOutput)
    .filter(({ tags }) => hasTags(args, tags))
  // Fields are copied one by one, so tags and instructions reach the page only through `asked`.
  const outputs = pageOf(entries, args, longestPage(args)).map((entry) => ({
    outpoint: entry.outpoint,
    satoshis: entry.satoshis,
    spendable: entry.spendable,
    ...asked(args, entry),
  }))
  return withScripts(app, { totalOutputs: entries.length, outputs }, args)
}

/** Lists ordinals, however many satoshis they sit on. */
export function listOrdinals(app: AppWalletState, args: PageArgs): Promise<Listing> {
  const pieces = piecesOf(app)
  // With scripts wanted, a page has at most 200 entries, even if `limit` is higher.
  const outputs = pageOf(pieces, args, longestPage(args)).map((piece) => {
    const { origin, name, collectionId, collectionName, address, contentType } = piece
    return {
      outpoint: dotted(piece.outpoint),
      satoshis: piece.satoshis ?? 1,
      spendable: false,
      customInstructions: JSON.stringify({
        origin,
        name,
        collectionId,
        collection: collectionName,
        address,
        contentType,
      }),
      tags: ['ordinal', ...(collectionId ? [`collection:${collectionId}`] : [])],
      labels: [],
    }
  })
  return withScripts(app, { totalOutputs: pieces.length, outputs }, args)
}
