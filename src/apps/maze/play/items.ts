// Things that the player can pick up: the blocks' loot, keys, and what foes and crates leave.
import { groupDigits } from '#common/texts/numbers.ts'
import { takePickup } from '#games/arms/pickups.ts'
import {
  BOOSTS,
  isPowerBoost,
  SUPPLY_SCALE,
  SUPPLY_SPRITES,
  type SupplyItem,
  takeSupply,
} from '#games/arms/supplies.ts'
import { AMMO_KINDS } from '#games/arms/weapons.ts'
import { faceGrin } from '#games/first-person/bar/face.ts'
import { weaponIconSprite } from '#games/pixels/hands.ts'
import { addByHeight, byHeight } from '../layout/by-height.ts'
import { toCell } from '../layout/ground/grid.ts'
import type { KeyPlace, LootPlace, Maze } from '../layout/types.ts'
import type { MazeItem, MazePart, MazeWorld } from '../world.ts'

/**
 * The pickup type is taken from `LootPlace`, so the blocks' loot and dropped things pass through
 * the same code.
 */
type Pickup = LootPlace['pickup']

/**
 * How near the player must be to take something, measured on x and z only. The distance must be
 * below this; an item exactly 2.9 away stays.
 */
const REACH = 2.9
/** The height of some pictures, in units. Others have a height of 1.5, except for supplies and keys. */
const TALL: Readonly<Record<string, number>> = {
  treasure: 2.3,
  armor: 2.1,
  grenade: 1.1,
  molotov: 1.8,
  'ammo-rockets': SUPPLY_SCALE.rockets,
  'ammo-fuel': SUPPLY_SCALE.fuel,
  'ammo-bolts': SUPPLY_SCALE.bolts,
}

/**
 * Also checks that `supply` is set, so the lookups by supply below have a key. A pickup of kind
 * `supply` without one is handled like ordinary loot.
 */
const isSupply = (pickup: Pickup): pickup is SupplyItem => pickup.kind === 'supply' && pickup.supply !== undefined

/**
 * Picks picture and height together. A supply brings its own scale; for other loot, the sprite's
 * name is looked up in `TALL`. Armor is thus 2.1 high, while a medkit, which has no entry, gets
 * 1.5.
 */
function lookOf(pickup: Pickup): { sprite: string; tall: number } {
  if (isSupply(pickup)) return { sprite: SUPPLY_SPRITES[pickup.supply], tall: SUPPLY_SCALE[pickup.supply] }
  const sprite = spriteOf(pickup)
  return { sprite, tall: TALL[sprite] ?? 1.5 }
}

/**
 * Ammo without a named type counts as bullets, and an empty chest still looks like a chest. For
 * kinds other than ammo and chest, the kind itself is the sprite's name.
 */
function spriteOf({ kind, weapons = [], ammo = 'bullets' }: Pickup): string {
  if (kind === 'ammo') return AMMO_KINDS[ammo].pickup
  if (kind !== 'chest') return kind
  // A single weapon is shown as itself, several are shown as a chest.
  return weapons[0] && weapons.length === 1 ? weaponIconSprite(weapons[0]) : 'treasure'
}

const lootItem = ({ pickup, height, x, z, lift }: LootPlace): MazeItem => ({
  height,
  x,
  z,
  lift,
  pickup,
  key: null,
  taken: false,
  ...lookOf(pickup),
  floats: isSupply(pickup) && isPowerBoost(pickup.supply),
})

const keyItem = (key: KeyPlace): MazeItem => ({
  height: key.height,
  x: key.x,
  z: key.z,
  lift: key.lift,
  pickup: null,
  key,
  taken: false,
  sprite: `key-${key.color}`,
  tall: 1.6,
  floats: true,
})

/** Returns the things in the maze by district. */
export const itemsOf = ({ loot, keys }: Maze): Map<number, MazeItem[]> =>
  byHeight([...loot.map(lootItem), ...keys.map(keyItem)])

/** Places something that a foe or a crate has left. */
export function dropItem(
  { maze, items }: Pick<MazeWorld, 'maze' | 'items'>,
  pickup: Pickup,
  x: number,
  z: number,
): void {
  // Where the grid has no district, the item is filed under height 0.
  const { district, lift } = maze.grid.at(toCell(x), toCell(z))
  addByHeight(items, lootItem({ pickup, height: district?.height ?? 0, x, z, lift }))
}

/** Picks up things near the player, if they are useful now. */
export class Taking implements MazePart {
  constructor(
    private readonly world: MazeWorld,
    private readonly equip: (weapon: string) => void,
  ) {
    // Brings the items in line with `opened` before the first step, so that keys already held and
    // loot already gone can't be taken again.
    this.restart()
  }

  step(): void {
    const { player, items, inSight } = this.world
    if (player.dying > 0) return
    // Only districts in sight are searched, so an item elsewhere is not taken even if it is within
    // reach.
    for (const height of inSight) {
      for (const item of items.get(height) ?? [])
        if (!item.taken && Math.hypot(item.x - player.x, item.z - player.z) < REACH) this.take(item)
    }
  }

  /** Puts keys back in their places, unless the player has them. Loot that was taken does not come back. */
  restart(): void {
    const { items, opened } = this.world
    for (const some of items.values())
      for (const item of some) {
        // Keys are set both ways, but loot is only ever marked as taken, never reset.
        // `Harm.endRun` empties all of `opened` before the restart, so keys return while taken
        // loot keeps its mark.
        if (item.key) item.taken = opened.keys.has(item.key.opens)
        else if (item.pickup && opened.gone.has(item.pickup.id)) item.taken = true
      }
  }

  private take(item: MazeItem): void {
    if (item.key) this.takeKey(item, item.key)
    else if (item.pickup && isSupply(item.pickup)) this.supply(item, item.pickup)
    else if (item.pickup) this.pickUp(item, item.pickup)
  }

  /**
   * Unlike loot, a key is taken without asking whether it is useful.
   */
  private takeKey(item: MazeItem, { opens, color }: KeyPlace): void {
    item.taken = true
    this.world.opened.keys.set(opens, color)
    this.world.playAt('key', item.x, item.z)
    this.world.say(`The ${color} skull key. It opens the way into district ${groupDigits(opens)}.`, 3_500)
  }

  private supply(item: MazeItem, pickup: SupplyItem): void {
    const { kept, boosts } = this.world
    const taken = takeSupply(kept.carry, pickup)
    // Nothing has changed yet, so the item stays and is tried again at the next step in reach.
    if (!taken) return
    this.remove(item, pickup)
    this.carry(taken.carry)
    // Sets the time anew instead of adding to what is left of the same boost.
    if (taken.boost) boosts.set(taken.boost, BOOSTS[taken.boost].seconds)
    this.world.playAt(taken.boost ? 'booster' : 'pickup', item.x, item.z)
    this.world.say(taken.said, 2_800)
  }

  private pickUp(item: MazeItem, pickup: Pickup): void {
    const taken = takePickup(this.world.kept.carry, pickup)
    if (!taken) return
    this.remove(item, pickup)
    this.carry(taken.carry)
    this.world.playAt(taken.switchTo ? 'weapon' : 'pickup', item.x, item.z)
    this.world.say(taken.said)
    // The grin and the change of weapon only come with a pickup that names a weapon to switch to.
    if (!taken.switchTo) return
    this.equip(taken.switchTo)
    faceGrin(this.world.face)
  }

  /**
   * The flag hides this item now; the id in `gone` lets `restart` mark it again later.
   */
  private remove(item: MazeItem, { id }: Pickup): void {
    item.taken = true
    this.world.opened.gone.add(id)
  }

  /**
   * Replaces the carry and raises `isCarryNew` with it, as `Harm` does. Keep the two together.
   */
  private carry(carry: MazeWorld['kept']['carry']): void {
    this.world.kept.carry = carry
    this.world.kept.isCarryNew = true
  }
}
