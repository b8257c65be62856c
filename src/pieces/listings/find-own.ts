import { ownListings as ownTokens } from '#chain/tokens/own-listings.ts'
import { now } from '#common/clock.ts'
import { outpointKey } from '../facts/keys.ts'
import { pieceMap } from '../facts/meta.ts'
import { pieceDisplayName } from '../facts/names.ts'
import { ownListings } from './own-listings.ts'

/**
 * Finds what the user has put up for sale on other devices, and adds it to this device's lists. Without that, the user
 * could not take it back from here.
 */
export async function findOwnListings(): Promise<void> {
  // The index answers quickly; the search through the wallet's own history takes a while.
  await takeUp({})
  await takeUp({ thorough: true })
}

async function takeUp(how: { thorough?: boolean }): Promise<void> {
  const { pieces, tokens } = await window.quenrix.wallet.ownSales(how)
  const known = new Set([...ownListings.all(), ...ownTokens.all()].map(({ lock }) => outpointKey(lock)))
  const newPieces = pieces.filter(({ piece }) => !known.has(piece.outpoint))
  if (newPieces.length > 0)
    ownListings.add(
      ...newPieces.map(({ piece, price }) => ({
        lock: piece.outpoint,
        coin: piece.outpoint,
        name: pieceDisplayName(piece, pieceMap(piece)),
        price,
        ...(piece.mintNumber !== null && { number: piece.mintNumber }),
        ts: now(),
      })),
    )
  const newTokens = tokens.filter(({ lock }) => !known.has(lock))
  if (newTokens.length > 0) ownTokens.add(...newTokens)
}
