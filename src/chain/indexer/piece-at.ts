// Reads from the indexer what one output holds, to check what somebody else says about it.
import type { InscriptionMap } from '#common/types/wallet.ts'
import { networkCollectionName } from '../content/collections.ts'
import { ordinalDetails } from './collections.ts'
import { keptLabels, metadataOf } from './metadata.ts'
import { txosByOutpoint } from './unspent.ts'

export interface KnownPiece {
  /** The output in which the piece was inscribed. */
  origin: string
  name: string | null
  collectionId: string | null
  /** The collection's name. If the piece only names the collection's id, the name is looked up. */
  collection: string | null
  mintNumber: number | null
  /** The labels that an app gave the piece. */
  map: InscriptionMap | null
}

/** The piece at an outpoint; null if the indexer knows none there. Throws if the indexer does not say. */
export async function pieceAt(outpoint: string): Promise<KnownPiece | null> {
  const row = (await txosByOutpoint([outpoint])).get(outpoint)
  const origin = row?.origin?.outpoint ?? (row?.data?.insc ? row.outpoint : null)
  if (!row || !origin) return null
  const data = row.origin?.data ?? (await txosByOutpoint([origin])).get(origin)?.data
  if (!data?.insc || data.bsv20 || row.data?.bsv20) return null
  const { name, collectionId, collectionName, mintNumber } = metadataOf(data.map, data.insc.json)
  const collection = collectionName ?? networkCollectionName(collectionId) ?? (await nameOfCollection(collectionId))
  return { origin, name, collectionId, collection, mintNumber, map: keptLabels(data.map) }
}

const nameOfCollection = async (id: string | null): Promise<string | null> =>
  id && /^[0-9a-f]{64}_\d+$/i.test(id) ? ((await ordinalDetails(id))?.name ?? null) : null
