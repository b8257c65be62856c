import { parseJson } from '#common/json.ts'
import type { CollectionRecord } from '#common/types/wallet.ts'
import { contentUrl } from '../content/gateways.ts'
import { labelsOf } from './metadata.ts'
import { indexerGet } from './requests.ts'
import { listIn, textIn, txoRow } from './rows.ts'

const known = new Map<string, CollectionRecord>()

/** Trait → its values: a list of them, or the names of an object's members. */
const traitsIn = (traits: unknown): Record<string, string[]> =>
  Object.fromEntries(
    Object.entries(typeof traits === 'object' && traits !== null ? traits : {}).map(([trait, values]) => [
      trait,
      Array.isArray(values) ? values.map(String) : Object.keys(Object(values)),
    ]),
  )

/** What the inscription of a collection says of it; null when that cannot be read. */
export async function ordinalDetails(outpoint: string): Promise<CollectionRecord | null> {
  const kept = known.get(outpoint)
  if (kept) return kept
  const row = txoRow(await indexerGet(`/txos/${outpoint}`).catch(() => null))
  if (!row) return null
  const { labels, sub } = labelsOf(row.origin?.data?.map ?? row.data?.map)
  const { royalties, quantity } = sub
  const record: CollectionRecord = {
    id: outpoint,
    name: textIn(labels.name) ?? textIn(sub.name),
    description: textIn(sub.description) ?? textIn(labels.description),
    app: textIn(labels.app),
    quantity: typeof quantity === 'number' ? quantity : null,
    traits: traitsIn(sub.traits),
    rarityLabels: [...listIn(sub.rarityLabels)],
    royalties: [...listIn(typeof royalties === 'string' ? parseJson(royalties) : royalties)],
    imageUrl: contentUrl(outpoint),
  }
  known.set(outpoint, record)
  return record
}
