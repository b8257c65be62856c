// Effects, each built from what makes the noise in life: a blow, the body that rings, the air, and the room around.
import { limit, louder, loudness } from './loudness.ts'
import type { Recipe } from './recipe.ts'
import { bodies } from './recipes/bodies.ts'
import { lines } from './recipes/lines.ts'
import { things } from './recipes/things.ts'
import { weapons } from './recipes/weapons.ts'
import { filter, gainOf, type Pair, RATE, type Sound, soften } from './synth.ts'

export const effects: Readonly<Record<string, Recipe>> = { ...weapons, ...bodies, ...things, ...lines }

/**
 * Makes an effect and brings it to its loudness. A short blow may stay below that, since no peak may pass the ceiling.
 */
export function makeEffect([target, make]: Recipe): Sound {
  const raw = soften(filter(make(), 'high', 35), 0.0005, 0.03)
  let sides: Pair = [raw, raw]
  for (let round = 0; round < 3; round++) sides = limit(louder(sides, target - loudness(sides).loudest), gainOf(-1.5))
  const [sound] = sides
  let end = sound.length
  while (end > RATE / 10 && Math.abs(sound[end - 1] ?? 0) < gainOf(target - 42)) end--
  return soften(sound.slice(0, end), 0.0005, 0.02)
}
