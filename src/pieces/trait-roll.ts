// Works out which traits a piece gets from its seed. The result is the same on every device, and on the network's
// server, which draws the piece.
import { utf8 } from '#common/bytes.ts'
import { sha256 } from '#common/hashes.ts'

/** One layer of the picture. The first layer is drawn first. */
interface TraitLayer {
  name: string
  variants: readonly { name: string; weight: number }[]
}

export interface Trait {
  layer: string
  value: string
  weight: number
  /** The weights of all possible variants added up. `weight` divided by this is the chance of the trait. */
  total: number
}

export function rollTraits(layers: readonly TraitLayer[], seed: string): Trait[] {
  const digest = sha256(utf8(seed))
  const byteAt = (at: number) => digest[at % digest.length] ?? 0
  return layers.flatMap(({ name, variants }, at) => {
    const possible = variants.filter(({ weight }) => weight > 0)
    const total = possible.reduce((sum, { weight }) => sum + weight, 0)
    const roll = ((byteAt(2 * at) * 256 + byteAt(2 * at + 1)) / 65_536) * total
    let sum = 0
    const picked = possible.find(({ weight }) => {
      sum += weight
      return sum > roll
    })
    const pick = picked ?? possible.at(-1)
    return pick ? [{ layer: name, value: pick.name, weight: pick.weight, total }] : []
  })
}

/** Returns how likely it is that a piece gets exactly these traits, from 0 to 1. */
export const chanceOf = (traits: readonly Trait[]): number =>
  traits.reduce((chance, { weight, total }) => chance * (weight / total), 1)
