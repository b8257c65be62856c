// Reads the name, collection and traits of an inscription from its labels and its own JSON.
import { parseJson, pick, printed } from '#common/json.ts'
import type { Attribute, InscriptionMap, Piece } from '#common/types/wallet.ts'
import { keptList, keptText } from '../content/kept-text.ts'
import { textIn } from './rows.ts'

/**
 * The label names that `keptLabels` lets through. Their order here is also the order in which they
 * are put into the result.
 */
const KEPT = [
  'p op app type name collectionId collection libraryId scope use tags parcel master image',
  'subType series number code slug gorplet artist album',
]
  .join(' ')
  .split(' ')
/**
 * A longer text is passed over as a whole, not cut.
 */
const LABEL_MAX = 200

type Labels = Readonly<Record<string, unknown>>

const NONE: Labels = {}

/**
 * Lists are objects too, so they are ruled out by name; otherwise their indexes would be read as
 * labels.
 */
const isLabels = (value: unknown): value is Labels =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

/** Labels come as a record or as its JSON text; anything else counts as none. */
const readLabels = (value: unknown): Labels => {
  const labels = typeof value === 'string' ? parseJson(value) : value
  return isLabels(labels) ? labels : NONE
}

/** The labels of a piece, and those inside its `subTypeData`. */
export function labelsOf(map: unknown): { labels: Labels; sub: Labels } {
  // `subTypeData` may be JSON text inside labels that were JSON text themselves, so it goes
  // through the same reader. If the map is unreadable, both results are empty records and callers
  // need no null checks.
  const labels = readLabels(map)
  return { labels, sub: readLabels(labels.subTypeData) }
}

const isPresent = (value: unknown): boolean => value !== undefined && value !== null

/**
 * Only undefined and null are passed over: a 0, false or empty text ends the search.
 */
const firstOf = (from: Labels, names: readonly string[]): unknown => names.map((name) => from[name]).find(isPresent)

/**
 * Unlike `firstOf`, this goes on to the next value when one is present but yields no text.
 */
const firstText = (...values: unknown[]): string | null =>
  keptText(values.map(textIn).find((text) => text !== null) ?? null)

const numberIn = (value: unknown): number | null => {
  // `Number('')` is 0, so blank text is left as it is and ends up as null. The text `12` gives 12.
  const number = typeof value === 'string' && value.trim() !== '' ? Number(value) : value
  return typeof number === 'number' && Number.isFinite(number) ? number : null
}

const isScalar = (value: unknown): boolean => ['string', 'number', 'boolean'].includes(typeof value)

/** The labels that the wallet's own apps use, as short texts; null if there are none. */
export function keptLabels(map: unknown): InscriptionMap | null {
  const { labels, sub } = labelsOf(map)
  // For each key the outer label is tried before the one in `subTypeData`, which steps in if the
  // outer one is empty, too long or not a plain value.
  const kept = KEPT.flatMap((key) => {
    const value = [labels[key], sub[key]]
      .filter(isScalar)
      .map(String)
      .find((text) => text !== '' && text.length <= LABEL_MAX)
    return value === undefined ? [] : [[key, value] as const]
  })
  return kept.length > 0 ? Object.fromEntries(kept) : null
}

/**
 * Returns a list of one or none, so that `flatMap` drops incomplete traits. `Hat: { value: 5,
 * rarityLabel: 'epic' }` gives the value `5` with the rarity `epic`, and `Empty: {}` gives
 * nothing.
 */
function attribute(name: unknown, value: unknown, rarity: unknown): Attribute[] {
  const inner = isLabels(value) ? value : null
  const shown = inner ? inner.value : value
  if (!isPresent(name) || !isPresent(shown)) return []
  // A rarity inside the value counts before the one beside it.
  const rare = (inner && firstOf(inner, ['rarity', 'rarityLabel'])) ?? rarity
  return [{ name: printed(name), value: printed(shown), ...(isPresent(rare) && { rarity: printed(rare) }) }]
}

function attributesIn(given: unknown): Attribute[] {
  // Only text that starts like a list or a record is parsed; other text falls through to the empty
  // list.
  const traits = typeof given === 'string' && /^[[{]/.test(given) ? parseJson(given) : given
  if (isLabels(traits)) return Object.entries(traits).flatMap(([name, value]) => attribute(name, value, null))
  if (!Array.isArray(traits)) return []
  return traits
    .filter(isLabels)
    .flatMap((trait) =>
      attribute(
        firstOf(trait, ['trait_type', 'name', 'type', 'layer', 'key']),
        firstOf(trait, ['value', 'trait_value', 'name_value']),
        firstOf(trait, ['rarity', 'rarityLabel', 'rarity_label']),
      ),
    )
}

type Metadata = Pick<
  Piece,
  'name' | 'collectionId' | 'collectionName' | 'mintNumber' | 'rank' | 'description' | 'attributes'
>

/** What the labels and the inscription's own JSON say about a piece. */
export function metadataOf(map: unknown, json: unknown): Metadata {
  const { labels, sub } = labelsOf(map)
  const inscribed = readLabels(json)
  // The first source that has traits is used alone, and sources are not merged. Even an empty list
  // counts as having them, and hides those of the later sources.
  const traits = [sub, labels, inscribed].map((from) => firstOf(from, ['traits', 'attributes', 'properties']))
  return {
    name: firstText(labels.name, sub.name, pick(inscribed, 'name')),
    collectionId: firstText(sub.collectionId, labels.collectionId),
    collectionName: firstText(sub.collectionName, labels.collection),
    description: firstText(sub.description, labels.description),
    mintNumber: numberIn(sub.mintNumber ?? sub.number),
    rank: numberIn(sub.rank),
    attributes: keptList(attributesIn(traits.find(isPresent))),
  }
}
