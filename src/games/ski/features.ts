// The things on the slope: how large each one is, and what happens to a skier who touches it.

/** "hop" throws a skier up a little, "jump" throws them high. */
type Effect = 'crash' | 'hop' | 'slow' | 'hole' | 'jump'

/** For each thing: the width and height of the box that a skier can touch, and what the touch does. */
const FEATURES = {
  pine: [6, 4, 'crash'],
  snowpine: [6, 4, 'crash'],
  oak: [6, 4, 'crash'],
  palm: [4, 3, 'crash'],
  dead: [4, 3, 'crash'],
  acacia: [4, 3, 'crash'],
  cactus: [4, 3, 'crash'],
  rock: [9, 3, 'crash'],
  boulder: [13, 4, 'crash'],
  stump: [5, 3, 'crash'],
  iceblock: [8, 3, 'crash'],
  iceberg: [15, 4, 'crash'],
  house: [12, 5, 'crash'],
  lodge: [20, 5, 'crash'],
  pillar: [6, 3, 'crash'],
  ruin: [12, 3, 'crash'],
  bush: [7, 2, 'hop'],
  reeds: [6, 2, 'slow'],
  snowmound: [10, 3, 'hop'],
  hole: [14, 6, 'hole'],
  crevasse: [22, 3, 'hole'],
  pool: [20, 8, 'slow'],
  dune: [26, 8, 'slow'],
  mogul: [10, 3, 'hop'],
  ramp: [14, 4, 'jump'],
  ridge: [18, 3, 'jump'],
} as const satisfies Readonly<Record<string, readonly [number, number, Effect]>>

export type FeatureKind = keyof typeof FEATURES

export interface CourseFeature {
  readonly kind: FeatureKind
  /** `x` is the middle of the thing, across the slope. `y` is the line on which it stands. */
  readonly x: number
  readonly y: number
  readonly w: number
  readonly h: number
  readonly hit: Effect
}

/** The things that are too tall to hop over. */
export const TALL: ReadonlySet<FeatureKind> = new Set<FeatureKind>([
  ...(['pine', 'snowpine', 'oak', 'palm', 'dead', 'acacia', 'cactus'] as const),
  ...(['house', 'lodge', 'pillar', 'ruin', 'iceberg', 'boulder'] as const),
])

export function featureAt(kind: FeatureKind, x: number, y: number): CourseFeature {
  const [w, h, hit] = FEATURES[kind]
  return { kind, x: Math.round(x), y: Math.round(y), w, h, hit }
}

export const touches = ({ x, y, w, h }: CourseFeature, atX: number, atY: number): boolean =>
  Math.abs(x - atX) < w / 2 + 2 && y - h <= atY && atY <= y + 1

/** Compares kind and place, because a stretch that is laid out again has the same things as new objects. */
export const isSameFeature = (one: CourseFeature, other: CourseFeature | null): boolean =>
  one === other || (other !== null && one.kind === other.kind && one.x === other.x && one.y === other.y)
