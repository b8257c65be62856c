// What happens in front of a house, a gate or the arena: where people stand, what the panel says, and what the panel's
// buttons open.
import type { OasisBuilding, OasisLayout } from '../layout/layout.ts'
import { CIVIC_PLACES, type CivicKey } from '../layout/places.ts'
import type { OasisTarget } from '../layout/walking.ts'

export const ARENA_HUE = 276
export const GATE_HUE = 42

export function targetKey(target: OasisTarget | null): string | null {
  if (!target) return null
  return target.building?.app.id ?? target.gate?.id ?? 'arena'
}

const GATE_AWAY = 10.5

/** Returns where somebody stands to face a house, a gate or the arena. */
export function placeBefore({ building, gate, arena }: OasisTarget) {
  if (gate) {
    const { x, z, nx, nz } = gate
    return { x: x + GATE_AWAY * nx, z: z + GATE_AWAY * nz, yaw: Math.atan2(nx, nz), pitch: 0.18 }
  }
  const { stand, door } = building ?? arena
  const pitch = arena ? 0.22 : building.lot ? 0.1 : 0.24
  return { ...stand, yaw: Math.atan2(door.nx, door.nz), pitch }
}

/** Where a press leads: another app, a world or a dialog over the city, or the halls inside a house. */
export type Way = { app: string } | { world: 'arena' | 'maze' } | { civic: CivicKey } | { inside: OasisBuilding }

const MAZE = 'maze'

/**
 * Returns what the "Open" button opens. In a city with other players (`together`), the arena and the maze's house open
 * over the city instead of in a window of their own.
 */
export function wayOpen({ building, gate }: OasisTarget, together: boolean): Way {
  if (gate) return { app: gate.to }
  if (!building) return together ? { world: 'arena' } : { app: 'arena' }
  if (building.app.id === MAZE && together) return { world: 'maze' }
  const civic = CIVIC_PLACES.find(({ key }) => key === building.civic)
  return { app: building.lot ? 'allapps' : (civic?.opens ?? building.app.id) }
}

/** Returns what the panel's main button opens. */
export function wayIn(target: OasisTarget, together: boolean): Way {
  const { building } = target
  if (building?.civic) return { civic: building.civic }
  const opens = wayOpen(target, together)
  return building && !building.lot && !('world' in opens) ? { inside: building } : opens
}

interface DoorWords {
  readonly title: string
  readonly line: string
  /** The text on the main button. */
  readonly enter: string
  /** Whether the app itself can be opened from here, too. */
  readonly opens: boolean
}

export function doorWords({ building, gate }: OasisTarget, { buildings }: OasisLayout): DoorWords {
  if (gate) {
    const line = buildings.find(({ app }) => app.id === gate.to)?.app.note ?? 'another world'
    return { title: gate.label, line, enter: 'Go through', opens: false }
  }
  if (!building) {
    const line = 'Rounds between everyone inside: a ring that closes, last one standing wins'
    return { title: 'The Arena', line, enter: 'Go in', opens: false }
  }
  const { lot, app } = building
  return { title: app.name, line: app.note, enter: lot ? 'List one' : 'Go in', opens: !lot }
}

/** What to tell somebody who points at a place from too far away. */
export function farNote({ building, gate }: OasisTarget): string {
  const name = building?.lot ? 'the empty lot' : (building?.app.name ?? gate?.label ?? 'the Arena')
  return `Walk up to ${name.replace(/^The /, 'the ')} to open it`
}

const MAP_REACH = 18

/** Returns the place that was pressed on the map; null if there is nothing near. */
export function targetOnMap({ buildings, gates, arena }: OasisLayout, x: number, z: number): OasisTarget | null {
  if (Math.hypot(x - arena.x, z - arena.z) <= arena.r + 6) return { arena }
  const places = [
    ...buildings.map((building) => ({ target: { building }, far: Math.hypot(x - building.cx, z - building.cz) })),
    ...gates.map((gate) => ({ target: { gate }, far: Math.hypot(x - gate.x, z - gate.z) })),
  ]
  const nearest = places.reduce((best, one) => (one.far < best.far ? one : best))
  return nearest.far <= MAP_REACH ? nearest.target : null
}
