// Reads a public building's kind and era from the name of its picture.
import type { CityBuilding } from '../../sim/state.ts'

/** "c-police-e2" → police of the 1950s. What the name does not say is taken from the building itself. */
export function civicArt({ art, kind, era }: Pick<CityBuilding, 'art' | 'kind' | 'era'>): {
  kind: string
  era: number
} {
  const [, civic, drawn, landmark] = /^(?:c-([a-z]+)-e(\d)|l-([a-z]+))$/.exec(art) ?? []
  return { kind: civic ?? landmark ?? kind, era: drawn === undefined ? era : Number(drawn) }
}
