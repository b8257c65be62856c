import { listIn, parseJson, printed } from '#common/json.ts'
import type { CollectionRecord } from '#common/types/wallet.ts'
import { contentUrl } from '../content/gateways.ts'
import { keptList, keptText } from '../content/kept-text.ts'
import { labelsOf } from './metadata.ts'
import { indexerGet } from './requests.ts'
import { textIn, txoRow } from './rows.ts'

/** The most characters that a collection's traits may take; if they take more, none are kept. */
const TRAITS_LONGEST = 200_000

const known = new Map<string, CollectionRecord>()

/** Reads the values of each trait. Makers write them as a list, or as the keys of an object. */
const traitsIn = (traits: unknown): [trait: string, values: string[]][] =>
  Object.entries(typeof traits === 'object' && traits !== null ? traits : {}).map(([trait, values]) => [
    trait,
    Array.isArray(values) ? values.map(printed) : Object.keys(Object(values)),
  ])

/** What a collection's inscription says about the collection; null if the inscription cannot be read. */
export async function ordinalDetails(outpoint: string): Promise<CollectionRecord | null> {
  const kept = known.get(outpoint)
  if (kept) return kept
  const row = txoRow(await indexerGet(`/txos/${outpoint}`).catch(() => null))
  if (!row) return null
  const { labels, sub } = labelsOf(row.origin?.data?.map ?? row.data?.map)
  const { royalties, quantity } = sub
  const record: CollectionRecord = {
    id: outpoint,
    name: keptText(textIn(labels.name) ?? textIn(sub.name)),
    description: keptText(textIn(sub.description) ?? textIn(labels.description)),
    app: keptText(textIn(labels.app)),
    quantity: typeof quantity === 'number' ? quantity : null,
    traits: Object.fromEntries(keptList(traitsIn(sub.traits), TRAITS_LONGEST)),
    rarityLabels: keptList(listIn(sub.rarityLabels)),
    royalties: keptList(listIn(typeof royalties === 'string' ? parseJson(royalties) : royalties)),
    imageUrl: contentUrl(outpoint),
  }
  known.set(outpoint, record)
  return record
}
