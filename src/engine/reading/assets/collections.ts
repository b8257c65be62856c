// Reads the names and details of the collections that the wallet's pieces belong to.
import { ordinalDetails } from '#chain/indexer/collections.ts'
import { isOutpoint } from '#chain/tx/outpoint.ts'
import { now } from '#common/clock.ts'
import { mapLimited } from '#common/map-limited.ts'
import { learn, showRead } from '../../holdings/learn.ts'
import { ASSET_CONCURRENCY } from '../../limits.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import type { ReadPass } from '../pass.ts'
import { noteUnread, unreadLately } from '../unread.ts'

/**
 * Reads the collections that the wallet does not know yet, except those that could not be read a short while ago. In a
 * deep pass, reads all collections. Adds the collection's name to pieces that lack it.
 */
export async function readCollections(wallet: MasterWallet, pass: ReadPass): Promise<void> {
  const begun = now()
  const known = new Map(wallet.collections.map((record) => [record.id, record]))
  // Only ask for ids that have the form of an outpoint, as anyone can write anything into a piece.
  const ids = [...new Set(wallet.ordinals.map(({ collectionId }) => collectionId))].filter(isOutpoint)
  const wanted = ids.filter((id) => pass.deep || (!known.has(id) && !unreadLately(wallet, id)))
  await mapLimited(wanted, ASSET_CONCURRENCY, async (id) => {
    const record = await ordinalDetails(id)
    if (record) known.set(id, record)
    else noteUnread(wallet, id)
  })
  showRead(wallet, { collections: ids.flatMap((id) => known.get(id) ?? []) })

  const nameOf = (id: string | null) => (id ? known.get(id)?.name : null)
  learn(wallet, 'ordinals', (piece) => {
    const name = piece.collectionName ? null : nameOf(piece.collectionId)
    return name ? { ...piece, collectionName: name } : piece
  })
  pass.ms.names = (pass.ms.names ?? 0) + now() - begun
  pass.ms.wanted = (pass.ms.wanted ?? 0) + wanted.length
}
