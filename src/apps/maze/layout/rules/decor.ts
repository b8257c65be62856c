// The decor of a district's room: things that belong to its land, things that any room can have, and a few easter eggs.
import { hashUnit } from '#common/seeded.ts'
import { BIOME_PROPS, type BiomeProp } from '#games/draws/biome-props.ts'
import { pickByWeight } from '#games/draws/loot.ts'
import { biomeKey, isUnderwaterDistrict } from '#games/draws/variety.ts'
import type { Hang, MazeDistrict } from '../types.ts'

interface Piece {
  readonly sprite: string
  readonly hang: Hang
  /** The height in units of the world. */
  readonly tall: number
  readonly solid: boolean
}

export interface DecorItem extends Piece {
  /**
   * Unique as long as no name is used twice in a district, such as `170:d:torch-a`.
   */
  readonly id: string
  /** The position in the room, from 0 to 1 in both directions. */
  readonly u: number
  readonly v: number
  readonly corner?: true
  readonly monument?: true
}

const piece = (sprite: string, hang: Hang, tall: number, solid = false): Piece => ({ sprite, hang, tall, solid })
/**
 * Takes the parameters of `piece` after the weight, so both stay in step.
 */
const weighed = (weight: number, ...of: Parameters<typeof piece>) => ({ weight, ...piece(...of) })

/** Decor that any room can have. Don't change the order, because a random number picks a row. */
const GENERIC_DECOR = [
  weighed(3, 'deco-candelabra', 'floor', 2.6),
  weighed(2, 'deco-candle', 'floor', 1),
  weighed(2, 'deco-chandelier', 'ceiling', 2.6),
  weighed(2, 'deco-banner', 'wall', 3.4),
  weighed(2, 'deco-flag', 'wall', 3.4),
  weighed(1, 'deco-statue', 'floor', 3.6, true),
  weighed(1, 'deco-bookshelf', 'against', 3.4, true),
  weighed(2, 'deco-table', 'floor', 2, true),
  weighed(1, 'deco-cage', 'floor', 3, true),
  weighed(3, 'deco-bones', 'floor', 1.2),
  weighed(2, 'deco-chains', 'ceiling', 3.2),
  weighed(2, 'deco-lamp-on', 'ceiling', 2),
  weighed(1, 'deco-lamp-off', 'ceiling', 2),
]

const COIN = piece('egg-coin', 'floor', 1.4)
const TORCH = piece('torch-stand', 'floor', 3)

/**
 * Each draw has its own label instead of coming from one sequence, so a new piece with a new name
 * leaves the choices and positions of the others alone. Without a hash there is no decor, not even
 * at the special heights.
 */
export function districtDecor(district: MazeDistrict): DecorItem[] {
  const { hash, height, txCount = 0 } = district
  if (!hash) return []
  const draw = (name: string) => hashUnit(hash, `decor-1/${name}`)
  const items: DecorItem[] = []
  // Copies just these four properties, so the `weight` of a generic row doesn't end up in the
  // item. `more` comes last and can override the rest.
  const put = (name: string, { sprite, hang, tall, solid }: Piece, more: Partial<DecorItem> = {}) => {
    const at = { u: draw(`${name}/u`), v: draw(`${name}/v`) }
    items.push({ id: `${height}:d:${name}`, sprite, hang, tall, solid, ...at, ...more })
  }

  if (height === 0) put('genesis', piece('egg-genesis', 'wall', 3))
  if (height === 9) put('coin-9', COIN)
  if (height === 170) {
    put('tablet', piece('egg-tablet', 'floor', 4.2, true), { monument: true })
    put('torch-a', TORCH)
    put('torch-b', TORCH)
  }
  if (height === 2008) put('scroll', piece('egg-scroll', 'floor', 2))
  // The hash is hexadecimal, so about one district in 256 gets this coin.
  if (height > 21 && hash.endsWith('21')) put('coin-21', COIN)
  if (height > 50 && draw('rig') < 1 / 60) put('rig', piece('egg-rig', 'floor', 2.2, true))
  if (height > 1 && draw('vyk') < 1 / 150) put('vyk', piece('egg-vyk', 'floor', 1.9), { corner: true })
  // District 0 stops here, with nothing but its own piece.
  if (height < 1) return items

  if (isUnderwaterDistrict(district) && draw('spring') < 0.25) put('spring', piece('fx-splash', 'floor', 1.8))
  const biome = biomeKey(district)
  const props: readonly BiomeProp[] = biome ? BIOME_PROPS[biome] : []
  // From 8 transactions on, there are two rounds. Both may pick the same prop, but `k` keeps their
  // ids and positions apart.
  const times = txCount >= 8 ? [0, 1] : [0]
  for (const k of times) {
    // Without props the index is 0 and finds nothing, so the round is skipped.
    const prop = props[Math.floor(draw(`biome/${k}`) * props.length)]
    if (prop) put(`biome-${k}`, prop)
  }
  // A room whose land offers no props always gets generic decor; others get it in 35% of cases, in
  // addition to their own.
  if (props.length === 0 || draw('generic') < 0.35) {
    for (const k of times) {
      const found = pickByWeight(GENERIC_DECOR, draw(`${k}/what`))
      if (found) put(`${k}`, found)
    }
  }
  return items
}
