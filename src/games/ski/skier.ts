// One run down the slope: where the skier is, and what a press does.
import type { CourseFeature } from './features.ts'

const TRICKS = ['spread', 'flip', 'spin'] as const
export type Trick = (typeof TRICKS)[number]

/** Times are in seconds, lengths in units of the course. */
export interface Skier {
  x: number
  y: number
  /** -3 to 3; 0 is straight down, and below 0 is to the left. */
  dir: number
  speed: number
  /** Whether the key for crouching low is held. */
  tuck: boolean
  /** Whether the key for braking is held. */
  brake: boolean
  /** How much longer the skier is in the air. */
  air: number
  /** How long the whole flight is. */
  airMax: number
  /** Whether the flight is a high one, from a ramp or a ridge. Only then can the skier do tricks. */
  high: boolean
  /** How much longer the skier lies in the snow. */
  down: number
  /** Whether the skier lies in a hole. */
  hole: boolean
  /** The thing that the skier fell over, until they have got clear of it; null if there is none. */
  hit: CourseFeature | null
  /** How much longer a skier who has just got up can't fall over anything. */
  clear: number
  /** How long until the next hop is possible. */
  ready: number
  /** How much longer to remember a press that came too early. */
  asked: number
  slow: number
  trick: { readonly kind: Trick; t: number } | null
  /** Tricks that were finished in this flight. */
  up: Trick[]
  t: number
  /** Unix seconds. */
  readonly started: number
  crashes: number
  hops: number
  gates: number
  tricks: number
  /** The furthest district that the skier has reached. */
  furthest: number
  /** How much further back the avalanche will start, thanks to gates and tricks. */
  ahead: number
  said: { readonly text: string; readonly t: number } | null
  av: { on: boolean; y: number; v: number }
  /** Whether the avalanche has caught the skier. */
  over: boolean
  /** The tracks in the snow. They are interrupted where `isBreak` is true. */
  trail: (readonly [x: number, y: number, isBreak: boolean])[]
}

/** The skier starts a little above Genesis, which begins at 0. */
const START_Y = -70

export const newSkier = (now: number): Skier => ({
  x: 0,
  y: START_Y,
  dir: 0,
  speed: 0,
  tuck: false,
  brake: false,
  air: 0,
  airMax: 1,
  high: false,
  down: 0,
  hole: false,
  hit: null,
  clear: 0,
  ready: 0,
  asked: 0,
  slow: 0,
  trick: null,
  up: [],
  t: 0,
  started: Math.floor(now / 1_000),
  crashes: 0,
  hops: 0,
  gates: 0,
  tricks: 0,
  furthest: 0,
  ahead: 0,
  said: null,
  av: { on: false, y: -9_999, v: 0 },
  over: false,
  trail: [],
})

export function takeOff(skier: Skier, seconds: number, high = false): void {
  skier.air = seconds
  skier.airMax = seconds
  skier.high = high
}

const HOP = { flight: 0.5, again: 1.2 }
const REMEMBERED = 0.25

export const canHop = ({ over, down, air, ready }: Skier): boolean => !over && down <= 0 && air <= 0 && ready <= 0

export const canTrick = ({ over, down, air, high, trick }: Skier): boolean =>
  !over && down <= 0 && air > 0 && high && trick === null

/**
 * Begins a trick during a high flight, or a hop on the ground. Returns false if neither is possible now. A press that
 * comes a little too early for a hop is remembered.
 */
export function pressJump(skier: Skier): boolean {
  if (canTrick(skier)) {
    const kind = TRICKS[(skier.tricks + skier.up.length) % TRICKS.length] ?? 'spread'
    skier.trick = { kind, t: 0 }
    return true
  }
  if (canHop(skier)) {
    takeOff(skier, HOP.flight)
    skier.ready = HOP.again
    skier.asked = 0
    skier.hops++
    return true
  }
  if (!skier.over && skier.down <= 0 && !(skier.air > 0 && skier.high)) skier.asked = REMEMBERED
  return false
}

const LYING = { fall: 1.3, hole: 2.2 }

/** Makes the skier fall. They lie still for a while, and the avalanche comes closer. */
export function fall(skier: Skier, against: CourseFeature | null): void {
  skier.crashes++
  skier.hit = against
  skier.hole = against?.hit === 'hole'
  skier.down = skier.hole ? LYING.hole : LYING.fall
  skier.speed = 0
  skier.asked = 0
  skier.air = 0
  skier.high = false
  skier.trick = null
  skier.up = []
  if (against) skier.y -= 2
}

/** Moves the avalanche back. Before it has started, the distance is saved for its start. */
export function gainGround(skier: Skier, units: number, word: string): void {
  if (skier.av.on) skier.av.y -= units
  else skier.ahead += units
  skier.said = { text: word, t: skier.t }
}
