// The hair, eyes, shirt and trousers of a person's pixel hero. They depend only on the person's id, so everybody sees
// the same hero.
import { hashUtf8, mulberry32 } from '#common/seeded.ts'

/**
 * Hue in degrees, then saturation and brightness from 0 to 1. Eyes glow if their brightness is above 0.5, and otherwise
 * stay as bright as on the sheet. Null keeps the sheet's own colour.
 */
export type Paint = readonly [number, number, number] | null

interface HeroColour {
  readonly name: string
  readonly paint: Paint
}
export interface HeroLook {
  readonly hair: HeroColour
  readonly eyes: HeroColour
  readonly shirt: HeroColour
  readonly legs: HeroColour
}

type Row = readonly [name: string, weight: number, paint: Paint]

const HERO_HAIR: readonly Row[] = [
  ['brown', 4, null],
  ['black', 3, [30, 0.3, 0.1]],
  ['dark brown', 2, [22, 0.65, 0.17]],
  ['auburn', 2, [8, 0.8, 0.36]],
  ['ginger', 1.5, [20, 0.85, 0.62]],
  ['blonde', 2, [44, 0.68, 0.66]],
  ['platinum', 0.8, [48, 0.18, 0.92]],
  ['gray', 0.8, [220, 0.05, 0.58]],
  ['blue', 0.4, [215, 0.7, 0.62]],
  ['pink', 0.4, [330, 0.5, 0.88]],
  ['green', 0.3, [140, 0.6, 0.5]],
  ['violet', 0.4, [275, 0.55, 0.62]],
]

const HERO_EYES: readonly Row[] = [
  ['blue', 3, null],
  ['brown', 3, [28, 0.7, 0]],
  ['green', 2, [125, 0.6, 0]],
  ['hazel', 1.5, [50, 0.55, 0]],
  ['gray', 1, [210, 0.04, 0]],
  ['violet', 0.5, [275, 0.5, 0]],
  ['glowing gold', 0.4, [45, 0, 1]],
]

const HERO_SHIRTS: readonly Row[] = [
  ['red', 4, null],
  ['blue', 2, [218, 0.85, 0.75]],
  ['green', 1.5, [135, 0.75, 0.62]],
  ['yellow', 1.2, [50, 0.9, 0.85]],
  ['orange', 1.2, [26, 0.95, 0.8]],
  ['purple', 1.5, [275, 0.7, 0.68]],
  ['pink', 1, [330, 0.6, 0.95]],
  ['teal', 1.5, [178, 0.8, 0.65]],
  ['white', 1, [220, 0.04, 0.97]],
  ['black', 1, [230, 0.15, 0.2]],
  ['gray', 0.8, [220, 0.06, 0.55]],
  ['navy', 1, [225, 0.75, 0.42]],
  ['maroon', 1, [350, 0.85, 0.42]],
  ['olive', 0.8, [70, 0.6, 0.45]],
]

const HERO_TROUSERS: readonly Row[] = [
  ['black', 4, null],
  ['navy', 2, [222, 0.6, 0.3]],
  ['denim', 2, [212, 0.55, 0.48]],
  ['brown', 1.5, [25, 0.6, 0.3]],
  ['olive', 1, [80, 0.45, 0.3]],
  ['khaki', 1, [38, 0.4, 0.62]],
  ['gray', 1, [220, 0.06, 0.42]],
]

/** Picks a row with a random number from 0 to 1. A row with more weight is picked more often. */
function weightedPick(rows: readonly Row[], random: number): HeroColour {
  let left = random * rows.reduce((sum, [, weight]) => sum + weight, 0)
  for (const [name, weight, paint] of rows) {
    if (weight > left) return { name, paint }
    left -= weight
  }
  const [name, , paint] = rows.at(-1) ?? ['', 0, null]
  return { name, paint }
}

export function heroLookFor(id: string): HeroLook {
  const random = mulberry32(hashUtf8(`hero-1/${id}`))
  return {
    hair: weightedPick(HERO_HAIR, random()),
    eyes: weightedPick(HERO_EYES, random()),
    shirt: weightedPick(HERO_SHIRTS, random()),
    legs: weightedPick(HERO_TROUSERS, random()),
  }
}

/** "black hair, hazel eyes, a purple shirt and black trousers" */
export const describeHeroLook = ({ hair, eyes, shirt, legs }: HeroLook): string =>
  `${hair.name} hair, ${eyes.name} eyes, ${/^[aeiou]/.test(shirt.name) ? 'an' : 'a'} ${shirt.name} shirt and ${legs.name} trousers`
