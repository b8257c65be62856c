// Pieces on the local chain, for tests.
import type { Piece } from '#common/types/wallet.ts'
import { inscribeMany } from '../../../network/assets.ts'
import type { Network } from '../../../network/open.ts'
import { hold, piece } from '../holdings.testing.ts'
import type { MasterWallet } from '../master-wallet.ts'

/** Inscribes pieces to an address of the wallet, and puts them into the wallet's lists, as a pass would. */
export async function holdPieces(
  network: Network,
  wallet: MasterWallet,
  count: number,
  sourceId?: string,
): Promise<string[]> {
  const to = await wallet.receiveAddress(sourceId)
  const outpoints = inscribeMany(
    network.main,
    to.address,
    Array.from({ length: count }, (_, i) => ({ body: `piece ${i}` })),
  )
  network.main.mine()
  hold(wallet, { ordinals: [...wallet.ordinals, ...outpoints.map((outpoint) => pieceAt(outpoint, to))] })
  return outpoints
}

export function pieceAt(outpoint: string, { address, sourceId }: Pick<Piece, 'address' | 'sourceId'>): Piece {
  const [txid = '', vout] = outpoint.split('_')
  return piece(0, { outpoint, txid, vout: Number(vout), origin: outpoint, address, sourceId })
}

/** Where the indexer says that the piece was first inscribed. */
export async function originAt(network: Network, outpoint: string): Promise<string | undefined> {
  const answer = await fetch(`${network.hosts.ordinals}/txos/${outpoint}`)
  const row = await answer.json()
  return row.origin?.outpoint
}
