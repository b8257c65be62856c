// Finds the colour in which to show one of Twetch's Eggs. Their pictures are all green, whatever the colour of the Egg.
import type { Attribute } from '#common/types/wallet.ts'

/** Red, green, blue, from 0 to 255. */
export type Tint = readonly [red: number, green: number, blue: number]

/** The collection's id at Twetch's market. */
export const EGG_MARKET_COLLECTION = '101a6ea2c69e51dfbe096a8ecdde220b88b52034f623d5345de3378c1ded877f'

const EGG_COLOURS: ReadonlyMap<string, Tint> = new Map([
  ['pink', [216, 21, 255]],
  ['blue', [0, 230, 255]],
])

interface Tintable {
  marketCollection?: string | null
  collectionName?: string | null
  seriesName?: string | null
  attributes?: readonly Attribute[]
}

export function eggTintOf({ marketCollection, collectionName, seriesName, attributes }: Tintable): Tint | null {
  const isEgg = marketCollection === EGG_MARKET_COLLECTION || collectionName === 'Egg' || seriesName === 'Egg'
  if (!isEgg) return null
  const colour = attributes?.find(({ name }) => /^colou?r$/i.test(name))?.value
  return EGG_COLOURS.get(colour?.trim().toLowerCase() ?? '') ?? null
}
