import { markDirty } from '../../buildings.ts'
import type { CityBuilding, CityState } from '../../state.ts'

/** Gives a building and all its tiles power or water, or takes it from them. */
export function serve(state: CityState, building: CityBuilding, what: 'power' | 'water', served: 0 | 1): void {
  const { x, y, w, h } = building
  if (building[what] !== served) {
    building[what] = served
    markDirty(state, x, y, w, h)
  }
  const cells = what === 'power' ? state.powered : state.watered
  for (let row = y; row < y + h; row++)
    for (let cell = row * state.W + x; cell < row * state.W + x + w; cell++) cells[cell] = served
}
