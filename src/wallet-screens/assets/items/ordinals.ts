/*
 * Turns the wallets' pieces into the items of the assets page, joined with what the reader knows
 * about names, deeds and user numbers. Numbers that only the reader lists are first made into
 * pieces, so that they take the same path as held ones. For each piece, gaps are filled from its
 * inscription record before the user number is worked out, because that number may be read from
 * the name. The warnings, the worth that protects a piece from burning, the shown name and the
 * pictures follow from these results. Pictures and detail rows are only built when an item is
 * asked for them.
 */
import { isPackedSite, NUMBERS_COLLECTION_ID, networkCollectionName } from '#chain/content/collections.ts'
import { hosts } from '#common/hosts.ts'
import { shortMiddle } from '#common/texts/short-text.ts'
import type { InscriptionMap, Piece } from '#common/types/wallet.ts'
import { outpointKey } from '#pieces/facts/keys.ts'
import { pieceMap } from '#pieces/facts/meta.ts'
import { isHandlePiece, pieceDisplayName } from '#pieces/facts/names.ts'
import { worthOf } from '#pieces/facts/worth.ts'
import { type AssetItem, detailRows, groupLabel, type Looks } from './item.ts'
import { isInNumbers, NO_FACTS, numberInName, type ReaderFacts } from './reader-facts.ts'

/**
 * Accepts both ways of writing an outpoint, with "." or "_" before the output's number.
 */
const OUTPOINT = /^[\da-f]{64}[._]\d+$/i
/**
 * The first half may match anywhere, so "model/gltf-binary" counts too; the second half needs the
 * ending ".gltf" or ".glb".
 */
const MODEL_TYPE = /model\/gl(tf|b)|\.gl(tf|b)$/i

/** Returns the user numbers that the reader lists for the wallet, but that are missing in `pieces`. */
function unreadNumbers(pieces: readonly Piece[], { numbers }: ReaderFacts, sourceId = 'reader'): Piece[] {
  if (numbers.size === 0) return []
  // Both sides are compared as outpoint keys, because the wallet's way of writing an outpoint may
  // differ from the keys of the reader's map.
  const held = new Set(pieces.map(({ outpoint }) => outpointKey(outpoint)))
  return [...numbers]
    .filter(([key]) => !held.has(key))
    .map(([key, { number, address }]) => {
      const contentUrl = `${hosts.reader}/api/coin/${number}.png`
      const [txid = '', vout] = key.split('_')
      return {
        outpoint: `${txid}.${vout}`,
        txid,
        vout: Number(vout),
        satoshis: 1,
        address,
        sourceId,
        origin: null,
        contentType: 'image/png',
        size: null,
        name: `User Number ${number}`,
        description: "Seen by the reader; not yet by this wallet's own scan.",
        collectionId: NUMBERS_COLLECTION_ID,
        collectionName: null,
        mintNumber: null,
        rank: null,
        attributes: [],
        map: null,
        contentUrl,
        contentUrls: [contentUrl],
      }
    })
}

/**
 * Takes a missing name or collection from the piece's inscription record. Pieces that are user numbers stay as they
 * are.
 */
function completed(piece: Piece, map: InscriptionMap | null): Pick<Piece, 'name' | 'collectionId' | 'collectionName'> {
  const { name, collectionId, collectionName } = piece
  // Nothing to fill in, or nothing to fill it from. A missing `collectionName` alone does not
  // count as a gap.
  if ((name && collectionId) || !map) return piece
  if (map.p === 'morvik-handle' || map.collectionId === NUMBERS_COLLECTION_ID) return piece
  // The piece's own values come first. `||` also replaces empty texts, which `??` would keep.
  return {
    name: name || map.name || null,
    collectionId: collectionId || map.collectionId || null,
    collectionName: collectionName || map.collection || null,
  }
}

interface KnownNumber {
  /** The user number that the piece stands for now; null if it stands for none. */
  live: number | null
  notReal?: 'old' | 'duplicate'
  /**
   * For the warnings. The number in the reader's verdict comes first, then the one in the name,
   * then the mint number.
   */
  claimed: number | null
  /**
   * Whether the piece claims a user number, but is missing in the reader's list for the wallet. False if that list is
   * empty, or if `notReal` is set.
   */
  notLive: boolean
  /**
   * Stays true for a piece that is not the real number; `worthKeeping` checks `notReal` as well
   * before it keeps a piece as a number.
   */
  looksLikeNumber: boolean
  real?: number
  realHolder?: string | null
}

const NO_NUMBER: KnownNumber = { live: null, claimed: null, notLive: false, looksLikeNumber: false }

/** What is known of the user number that a piece is, or claims to be. */
function numberOf(piece: Piece, name: string | null, key: string, { numbers, coins }: ReaderFacts): KnownNumber {
  // A wallet may hold twenty thousand pieces, and only a few of them are user numbers. Return early for the others.
  if (!numbers.has(key) && !coins.has(key) && !isInNumbers(piece) && !name?.includes('User Number')) return NO_NUMBER
  const verdict = coins.get(key)
  const notReal = verdict?.verdict === 'old' || verdict?.verdict === 'duplicate' ? verdict.verdict : undefined
  const named = numberInName(name)
  // A mint number is only a user number within the numbers collection. Elsewhere, mint number 31
  // just means the 31st piece and is shown as "#31".
  const minted = isInNumbers(piece) ? piece.mintNumber : null
  const claimed = named ?? minted
  const seen = numbers.get(key)?.number ?? null
  // An empty list is taken as "the reader has not said anything", not as "the wallet holds no
  // numbers".
  const readerKnows = numbers.size > 0
  // For a piece that claims 7: an empty list gives 7, a list that has this piece as 7 gives 7, and
  // a list with only other pieces gives null. A verdict of "old" or "duplicate" gives null
  // whatever the list says.
  const live = notReal ? null : (seen ?? (readerKnows ? null : claimed))
  return {
    live,
    notReal,
    claimed: verdict?.number ?? claimed,
    notLive: !notReal && claimed !== null && readerKnows && seen === null,
    looksLikeNumber:
      claimed !== null || live !== null || (verdict?.number !== undefined && verdict.verdict !== 'not-a-number'),
    real: verdict?.verdict === 'real' ? (verdict.number ?? claimed ?? undefined) : undefined,
    realHolder: verdict?.realHolder,
  }
}

/**
 * The first match wins: a badge's live record, then the live user number, then the piece's own
 * files. A user number is therefore drawn as its coin even if its own file is something else.
 */
function looksOf(piece: Piece, liveRecord: string | null, number: number | null): Looks {
  if (liveRecord) {
    const [record, badge] = [liveRecord, piece.origin ?? ''].map((at) => encodeURIComponent(at.replace('.', '_')))
    return { imageUrls: [`${hosts.reader}/api/world/badge/${record}?badge=${badge}`], modelUrls: [] }
  }
  if (number !== null) {
    const coin = `${hosts.reader}/api/coin/${number}`
    return { imageUrls: [`${coin}.png?size=520&v=10`], modelUrls: [`${coin}.glb`] }
  }
  // Falls back to the single address if the list is empty. An empty address is dropped, so the
  // result may be an empty list.
  const content = piece.contentUrls.length > 0 ? piece.contentUrls : [piece.contentUrl].filter(Boolean)
  return MODEL_TYPE.test(piece.contentType ?? '')
    ? { imageUrls: [], modelUrls: content }
    : { imageUrls: content, modelUrls: [] }
}

/**
 * Takes the collection's name from a piece's name: "Harbour Cats #4" → "Harbour Cats". Needed for pieces that only
 * carry the collection's id.
 */
const nameOfSeries = (name: string | null): string => /^(.*\S)\s*#\d+$/.exec(name ?? '')?.[1] ?? ''

function ordinalItem(piece: Piece, facts: ReaderFacts, walletName: (id: string) => string): AssetItem {
  const map = pieceMap(piece)
  const wallet = walletName(piece.sourceId)
  const { name, collectionId, collectionName } = completed(piece, map)
  // Compares by identity: the shared `NO_FACTS` object skips the work for each piece, while a copy
  // with some facts added gets a real key.
  const key = facts === NO_FACTS ? '' : outpointKey(piece.outpoint)
  const number = numberOf(piece, name, key, facts)
  const { live, notReal, claimed, notLive } = number
  // Needs both a known origin and a live record in the form of an outpoint, since `looksOf` builds
  // the picture's address from the two. Otherwise the piece is treated like any other.
  const badge = map?.p === 'quenrix-badge' && piece.origin && map.live && OUTPOINT.test(map.live) ? map.live : null
  const home = name && facts.names.size > 0 ? facts.names.get(name.toLowerCase()) : undefined
  // A name that the reader does not know is not stale. If "ada.vyk" is known to live at outpoint
  // c, a piece at a with that name is.
  const stale = home !== undefined && home !== key
  const deed = facts.deeds.get(key)

  // Several warnings can stand before one name, in this order. The last two exclude each other,
  // because `notLive` is false whenever `notReal` is set.
  const warnings = [
    deed === 'duplicate' && 'Duplicate card, not the deed: ',
    deed === 'orphan' && 'No land behind this card: ',
    stale && '⚠ ',
    notReal && `Not the real #${claimed ?? '?'} · `,
    notLive && `not the live #${claimed} · `,
  ]
  // `notLive` is left out on purpose: a number that is merely missing in the reader's list may
  // still be real, so it keeps its protection from burning.
  const isFalse = stale || notReal !== undefined || deed === 'duplicate' || deed === 'orphan'
  const standsFor = isFalse ? null : worthOf({ ...piece, name, collectionId }, map)
  // The verdict only overrules a worth of "number". A deed or a name keeps its worth, even if the
  // reader says that it is not a user number.
  const isNoNumber = standsFor === 'number' && facts.coins.get(key)?.verdict === 'not-a-number'
  const worth = isNoNumber ? null : standsFor
  // Tries the best name first and ends with the shortened outpoint, so there is a text to show
  // even if nothing is known. The null checks matter for numbers, because a plain truth test would
  // skip the number 0.
  const called =
    ((worth === 'deed' || worth === 'name') && pieceDisplayName({ ...piece, name }, map)) ||
    name ||
    (live !== null && `User Number ${live}`) ||
    (piece.mintNumber !== null && `#${piece.mintNumber}`) ||
    shortMiddle(piece.outpoint, 6, 4)
  const collection = badge
    ? 'Quenrix ranks'
    : groupLabel(
        collectionName ||
          networkCollectionName(collectionId) ||
          (collectionId && (nameOfSeries(name) || `Collection ${shortMiddle(collectionId, 6, 4)}`)) ||
          'Not in a collection',
      )

  // `key` stays as the wallet writes it and is not the normalised `key` from above, because
  // `sortForBurning` matches it against the chosen outpoints and those of the pieces.
  return {
    key: piece.outpoint,
    txid: piece.txid,
    name: `${warnings.filter(Boolean).join('')}${called}`,
    collection,
    collectionId,
    contentType: badge ? 'image/webp' : live !== null ? 'image/png' : isPackedSite(map) ? 'a site' : piece.contentType,
    reference: piece.origin || piece.outpoint,
    sourceId: piece.sourceId,
    wallet,
    attributes: piece.attributes,
    transferable: true,
    ...(worth && { worth }),
    ...(stale && { stale }),
    notReal,
    looksLikeNumber:
      number.looksLikeNumber || (isHandlePiece(piece, map) && facts.coins.get(key)?.verdict !== 'not-a-number'),
    claimedNumber: claimed,
    realNumber: number.real,
    realHolder: number.realHolder,
    // Uses the live number and not the claimed one, so a false or unconfirmed claim shows the
    // piece's own file instead of a coin.
    looks: () => looksOf(piece, badge, live),
    detail: () =>
      detailRows([
        ['Outpoint', piece.outpoint],
        ['Mint number', piece.mintNumber],
        ['Rank', piece.rank],
        ['Description', piece.description],
        ['Shows', badge && 'the rank its live record holds now: it grows with its holder'],
        ['Live record', badge?.replace('.', '_')],
        ['Content type', piece.contentType],
        ['Address', piece.address],
        ['Wallet', wallet],
      ]),
  }
}

/** The wallets' pieces as items, followed by the user numbers that only the reader lists. */
export const ordinalItems = (
  pieces: readonly Piece[],
  facts: ReaderFacts,
  walletName: (id: string) => string,
  sourceId?: string,
): AssetItem[] =>
  [...pieces, ...unreadNumbers(pieces, facts, sourceId)].map((piece) => ordinalItem(piece, facts, walletName))
