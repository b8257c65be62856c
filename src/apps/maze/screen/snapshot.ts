// The state of a run for the pause menu.
import { ammoMax, MAX_HEALTH } from '#games/arms/carry.ts'
import { BOOSTS } from '#games/arms/supplies.ts'
import { AMMO_KINDS, weaponById } from '#games/arms/weapons.ts'
import type { KeyColor } from '../layout/types.ts'
import type { MazeLife, MazeRun } from '../runs/run.ts'
import type { MazeWorld } from '../world.ts'

interface CarriedWeapon {
  readonly id: string
  readonly name: string
  /** The ammunition, for example "14 / 50 shells"; null for a weapon that needs none. */
  readonly rounds: string | null
  readonly isInHand: boolean
}

export interface PauseSnapshot {
  readonly run: MazeRun
  readonly life: MazeLife
  /** In percent. */
  readonly health: number
  readonly armor: number
  readonly keys: readonly KeyColor[]
  /** The active boosts, for example "speed (12s)". The one with the most time left comes first. */
  readonly boosts: readonly string[]
  readonly weapons: readonly CarriedWeapon[]
}

export function snapshotOf({ kept, opened, boosts }: Pick<MazeWorld, 'kept' | 'opened' | 'boosts'>): PauseSnapshot {
  const { run, life, carry } = kept
  return {
    run: { ...run },
    life: { ...life },
    armor: carry.armor,
    health: Math.max(0, Math.round((100 * carry.health) / MAX_HEALTH)),
    keys: [...new Set(opened.keys.values())],
    boosts: [...boosts].sort(([, a], [, b]) => b - a).map(([id, left]) => `${BOOSTS[id].name} (${Math.ceil(left)}s)`),
    weapons: carry.weapons.map((id) => {
      const { name, ammo } = weaponById(id)
      const rounds = ammo && `${carry.ammo[ammo] ?? 0} / ${ammoMax(carry, ammo)} ${AMMO_KINDS[ammo].name}`
      return { id, name, rounds, isInHand: id === carry.current }
    }),
  }
}

/** Formats a time in seconds: 848 becomes "14m 8s", 3725 becomes "1h 2m". */
export function formatRunTime(seconds: number): string {
  const whole = Math.floor(seconds)
  if (whole >= 3600) return `${Math.floor(whole / 3600)}h ${Math.floor((whole % 3600) / 60)}m`
  return `${Math.floor(whole / 60)}m ${whole % 60}s`
}
