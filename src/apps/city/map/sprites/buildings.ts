// Which picture a building shows, standing or about to be placed.
import { civicArtKey } from '../../sim/rules/art-keys.ts'
import type { Era } from '../../sim/rules/calendar.ts'
import { CIVIC_BY_KIND } from '../../sim/rules/civic.ts'
import { SEAT_RECT } from '../../sim/rules/map.ts'
import type { CityBuilding } from '../../sim/state.ts'
import { eraSprite, isoSprite } from './atlas.ts'
import { coatedSprite } from './coats.ts'
import { cellHash } from './colours.ts'
import { grayedSprite } from './derived.ts'
import type { IsoSprite } from './sprite.ts'

/** The town hall always looks like the city's current era. */
const buildingSprite = ({ kind, art, w, h }: CityBuilding, era: Era): IsoSprite =>
  eraSprite(kind === 'seat' ? `seat-e${era}` : art, w, h)

/** The picture of a building that the player is about to place. */
export function civicSprite(kind: string, era: Era): IsoSprite {
  const [w, h] = sizeOf(kind)
  return eraSprite(civicArtKey(kind, era), w, h)
}

/** The tiles that a kind of building covers. */
export function sizeOf(kind: string): readonly [w: number, h: number] {
  return kind === 'seat' ? [SEAT_RECT.w, SEAT_RECT.h] : (CIVIC_BY_KIND.get(kind)?.size ?? [1, 1])
}

/** The picture of a building in its present state: a building site, rubble, abandoned, or in use. */
export function buildingLook(building: CityBuilding, era: Era, tick: number): IsoSprite {
  const { state, w, h, born, done } = building
  if (state === 'rubble') return isoSprite(`rubble-${w}x${h}`, w, h)
  if (state === 'up' && done > tick) {
    const progress = (tick - born) / Math.max(1, done - born)
    return isoSprite(`cons-${w}x${h}-${progress < 0.34 ? 0 : progress < 0.67 ? 1 : 2}`, w, h)
  }
  const whole = buildingSprite(building, era)
  const sprite = building.z ? coatedSprite(whole, cellHash(building.x, building.y)) : whole
  return state === 'empty' ? grayedSprite(sprite) : sprite
}
