// Decides at random what a broken crate contains.
import { BOOST_IDS, BOOSTS } from '#games/arms/supplies.ts'
import { weaponById } from '#games/arms/weapons.ts'
import type { LootPlace } from '../layout/types.ts'
import type { MazeProp, MazeWorld } from '../world.ts'
import { dropItem } from './items.ts'

type Find = Omit<LootPlace['pickup'], 'id' | 'u' | 'v'>

/**
 * Expects a draw from 0 up to, but not including, 1. An empty list gives undefined.
 */
const oneOf = <Item>(items: readonly Item[], draw: number): Item | undefined => items[Math.floor(draw * items.length)]

function findIn({ kept }: MazeWorld, random: () => number): Find | null {
  // One draw picks the kind: 35% ammunition, 20% stimpack, 10% medkit, 10% armor, 8% boost, and
  // 17% nothing.
  const what = random()
  if (what < 0.35) {
    // The set counts a kind of ammunition once, even if several weapons use it. If no carried
    // weapon needs any, the crate is empty.
    const kinds = new Set(kept.carry.weapons.flatMap((id) => weaponById(id).ammo ?? []))
    const ammo = oneOf([...kinds], random())
    return ammo ? { kind: 'ammo', ammo } : null
  }
  if (what < 0.55) return { kind: 'supply', supply: 'stimpack' }
  if (what < 0.65) return { kind: 'medkit' }
  if (what < 0.75) return { kind: 'armor' }
  if (what >= 0.83) return null
  // Before any progress, `furthest` counts as 1, so boosts available from 1 can already be found.
  const known = BOOST_IDS.filter((id) => BOOSTS[id].weight > 0 && BOOSTS[id].from <= Math.max(1, kept.run.furthest))
  const supply = oneOf(known, random())
  return supply ? { kind: 'supply', supply } : null
}

/** Leaves the contents of a broken crate where it stood. Some crates are empty. */
export function emptyCrate(
  world: MazeWorld,
  { x, z }: Pick<MazeProp, 'x' | 'z'>,
  random: () => number = Math.random,
): void {
  const find = findIn(world, random)
  if (find) dropItem(world, { id: `crate:${Math.round(x)},${Math.round(z)}`, ...find, u: 0, v: 0 }, x, z)
}
