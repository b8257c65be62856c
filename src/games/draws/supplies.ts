// The supplies in a block's district, drawn from the block's hash like the other loot.
import { hashUnit } from '#common/seeded.ts'
import { BOOST_IDS, BOOSTS, type SupplyId, type SupplyItem } from '../arms/supplies.ts'
import { weaponById } from '../arms/weapons.ts'
import { type BlockRef, pickByWeight, wholeFrom } from './loot.ts'

const BACKPACK_DEBUT = 15

const WEIGHED = BOOST_IDS.map((id) => ({ id, ...BOOSTS[id] })).filter(({ weight }) => weight > 0)

const pickBoost = (height: number, draw: number): SupplyId | null =>
  pickByWeight(
    WEIGHED.filter(({ from }) => from <= height),
    draw,
  )?.id ?? null

/** Whether ammunition for the weapon can turn up in this block: only after the weapon's first block. */
const isAfter = (height: number, weapon: string): boolean =>
  weaponById(weapon).from >= 0 && height > weaponById(weapon).from

/**
 * What a random number finds: the first row whose number is higher. Nothing is found if there is no such row, or if the
 * row has nothing for this block yet.
 */
const FINDS: readonly (readonly [number, (height: number, draw: (name: string) => number) => SupplyId | null])[] = [
  [0.1, (height) => (height >= 2 ? 'stimpack' : null)],
  [0.16, (height, draw) => pickBoost(height, draw('boost'))],
  [0.19, (height) => (isAfter(height, 'rpg') ? 'rockets' : null)],
  [0.2, (height) => (height > BACKPACK_DEBUT ? 'backpack' : null)],
  [0.215, (height) => (height > BOOSTS.goggles.from ? 'goggles' : null)],
  [0.23, (height) => (height > BOOSTS.hazmat.from ? 'hazmat' : null)],
  [0.26, (height) => (isAfter(height, 'crossbow') ? 'bolts' : null)],
  [0.29, (height) => (isAfter(height, 'chainsaw') ? 'fuel' : null)],
]

/**
 * Boosts and the backpack always lie in the block where they first appear. Up to two more supplies are drawn by chance.
 */
export function blockSupplies({ hash, height: given, txCount }: BlockRef): SupplyItem[] {
  if (!hash) return []
  const height = wholeFrom(0, given)
  const draw = (name: string) => hashUnit(hash, `supplies-1/${name}`)
  const lay = (supply: SupplyId, tag: string): SupplyItem => ({
    id: `${height}:s:${tag}`,
    kind: 'supply',
    supply,
    u: draw(`${tag}/u`),
    v: draw(`${tag}/v`),
  })
  const debuts: SupplyId[] = BOOST_IDS.filter((id) => BOOSTS[id].from === height)
  if (height === BACKPACK_DEBUT) debuts.push('backpack')
  const tags = wholeFrom(0, txCount) >= 8 ? ['0', '1'] : ['0']
  const drawn = tags.flatMap((tag) => {
    const what = draw(`${tag}/what`)
    const find = FINDS.find(([below]) => what < below)?.[1]
    const supply = find?.(height, (name) => draw(`${tag}/${name}`))
    return supply ? [lay(supply, tag)] : []
  })
  return [...debuts.map((supply) => lay(supply, `debut-${supply}`)), ...drawn]
}
