// What the name of a building's picture says about how it is built.
import type { CityBuilding } from '../../sim/state.ts'

/** "c-police-e2" → police of the 1950s. For other names, returns the building's own kind and era. */
export function civicArt({ art, kind, era }: Pick<CityBuilding, 'art' | 'kind' | 'era'>): {
  kind: string
  era: number
} {
  const [, civic, drawn, landmark] = /^(?:c-([a-z]+)-e(\d)|l-([a-z]+))$/.exec(art) ?? []
  return { kind: civic ?? landmark ?? kind, era: drawn === undefined ? era : Number(drawn) }
}
