// Moves what one wallet holds into the wallet the user is on, or its pieces onto its own identity address.
import { chunk } from '#chain/explorer/apart.ts'
import { spendable } from '#chain/payments/spendable.ts'
import { Failure } from '#common/errors.ts'
import type { PiecesMoved } from '#common/types/facade-wallet.ts'
import type { WalletSource } from '#common/types/wallet.ts'
import { saveLists } from '../holdings/lists.ts'
import type { MasterWallet } from '../master-wallet.ts'
import { askedNow } from '../payments/with-coins.ts'
import { findSource } from '../sources/list.ts'
import { movablePieces, moveToAddress } from './moving/own-pieces.ts'

const PER_TRANSACTION = 40

/**
 * Returns the wallet that the user is on, to move things into it. Throws if there is none, or if `source` is that
 * wallet or another Quenrix wallet.
 */
function destinationFor(wallet: MasterWallet, source: WalletSource): WalletSource {
  if (source.role === 'native') throw new Failure('refused', 'That is already your Quenrix wallet.')
  const identity = wallet.identitySource()
  if (!identity) throw new Failure('not-found', 'Create a Quenrix identity first.')
  if (identity.id === source.id)
    throw new Failure(
      'refused',
      'That is the active wallet. Make the wallet you want things moved into the active one first.',
    )
  return identity
}

const counted = (count: number, one: string): string[] =>
  count === 0 ? [] : [`${count} ${one}${count === 1 ? '' : 's'}`]

/**
 * Moves a wallet's coins to the wallet that the user is on. Its pieces and Sigils stay behind, and `leftBehind` says
 * how many.
 */
export async function migrateSource(
  wallet: MasterWallet,
  sourceId: string,
): Promise<{ txid: string | null; satoshisMoved: number; leftBehind: string[] }> {
  const identity = destinationFor(wallet, findSource(wallet, sourceId))
  const isOf = (item: { sourceId: string }) => item.sourceId === sourceId
  const leftBehind = [
    ...counted(wallet.ordinals.filter(isOf).length, 'ordinal'),
    ...counted(wallet.sigils.filter(isOf).length, 'Sigil asset'),
  ]
  if (spendable(wallet.utxos.filter(isOf), wallet.protectedSet).length === 0)
    return { txid: null, satoshisMoved: 0, leftBehind }
  const { address } = await wallet.receiveAddress(identity.id)
  const sweep = { to: address, satoshis: 0, sweep: true, fromSourceIds: [sourceId] }
  const { txid, satoshisSent } = await wallet.send(sweep)
  return { txid, satoshisMoved: satoshisSent, leftBehind }
}

type OnMoved = (moved: number, total: number) => void

/**
 * Moves a wallet's pieces to the wallet that the user is on. With `gather`, moves them to the identity address of their
 * own wallet instead. One transaction takes up to 40 pieces.
 */
export async function migrateAssets(
  wallet: MasterWallet,
  sourceId: string,
  onProgress?: OnMoved,
  { gather = false }: { gather?: boolean } = {},
): Promise<PiecesMoved> {
  const source = findSource(wallet, sourceId)
  const asked = askedNow(wallet)
  const address = gather
    ? wallet.identityAddressOf(sourceId)
    : (await wallet.receiveAddress(destinationFor(wallet, source).id)).address
  if (!address) throw new Failure('not-found', 'That wallet has no identity address to gather to.')
  const pieces = wallet.ordinals.filter(
    (piece) => piece.sourceId === sourceId && !(gather && piece.address === address),
  )
  const { movable, staying } = await movablePieces(wallet, source, pieces)
  const leftBehind = staying.map(
    ({ piece, why }) => `${piece.name || piece.outpoint}: ${why ?? 'could not fetch its transaction'}`,
  )
  const result: PiecesMoved = { txids: [], moved: 0, leftBehind, fee: 0 }
  if (movable.length === 0) return result
  if (!wallet.material.has(sourceId)) throw new Failure('not-found', 'No key material for that wallet.')

  try {
    for (const batch of chunk(movable, PER_TRANSACTION)) {
      const { txid, fee } = await moveToAddress(wallet, batch, address, address, asked)
      result.txids.push(txid)
      result.fee += fee
      result.moved += batch.length
      onProgress?.(result.moved, movable.length)
    }
  } finally {
    // Save what went out before a failure, too.
    if (result.moved > 0) saveLists(wallet)
  }
  return result
}

export const gather = (wallet: MasterWallet, sourceId: string, onProgress?: OnMoved): Promise<PiecesMoved> =>
  wallet.migrateAssets(sourceId, onProgress, { gather: true })

/** How many of a wallet's pieces are not at its identity address. `gather` tries to move these. */
export function gatherable(wallet: MasterWallet, sourceId: string): number {
  const home = wallet.identityAddressOf(sourceId)
  return home === null
    ? 0
    : wallet.ordinals.filter((piece) => piece.sourceId === sourceId && piece.address !== home).length
}
