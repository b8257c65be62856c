import { joinedToPower } from '../passes/utilities/power.ts'
import { ZONE_LANDFILL } from '../rules/zones.ts'
import type { CityState } from '../state.ts'

/** 1 on empty tiles that are zoned for buildings, but not joined to a working power plant. Nothing grows there. */
export function darkGround(state: CityState): Uint8Array {
  const { zone, bld } = state
  const joined = joinedToPower(state)
  return zone.map((code, cell) => (code > 0 && code < ZONE_LANDFILL && !bld[cell] && !joined[cell] ? 1 : 0))
}
