// Moves a skier on by one frame: on the ground, in the air, through gates and into things. Also moves the avalanche.
import { clamp } from '#common/numbers.ts'
import { columnAt, districtAt, GATE, nearestGate } from './course.ts'
import type { FeaturesAt } from './course-cells.ts'
import { type CourseFeature, isSameFeature, TALL, touches } from './features.ts'
import { canHop, fall, gainGround, pressJump, type Skier, takeOff } from './skier.ts'

/** One step of direction, in radians. Three steps lead almost across the slope. */
export const TURN = ((Math.PI / 2) * 0.86) / 3
const SHARPEST = 3

/**
 * The wanted speed straight down, in units a second. It begins at `base`, and grows by `perSecond` each second, up to
 * `added` more.
 */
const SPEED = { base: 150, perSecond: 0.9, added: 115 }
const TOP_SPEED = SPEED.base + SPEED.added
/** The wanted speed in each direction, from straight down to almost across, as a share of the speed straight down. */
const BY_DIRECTION = [1, 0.93, 0.72, 0.28]
const FACTORS = { tuck: 1.16, brake: 0.25, slow: 0.5 }
/**
 * How quickly the skier reaches the wanted speed when they get faster (`up`) or slower (`down`). A larger number is
 * quicker.
 */
const FOLLOWS = { up: 1.1, down: 3.5 }

const GAINS = { gate: 30, trick: 45 }
export const TRICK_SECONDS = 0.4
const CLEAR_SECONDS = 0.9
const BUMP = { flight: 0.28, from: 60 }
const SLOWED_SECONDS = 0.25
const TRAIL_MOST = 500

/** `behind` and `leash` are in heights of the view, so a skier who sees further also gets a longer lead. */
const AVALANCHE = {
  after: 12,
  behind: 2.1,
  leash: 2.6,
  base: 0.55 * SPEED.base,
  perSecond: 1.25,
  top: 1.08 * TOP_SPEED,
}
const CAUGHT = 3

/** The furthest that the avalanche can be behind the skier. */
export const leashOf = (viewHeight: number): number => AVALANCHE.leash * viewHeight

export const turned = (dir: number, by: number): number => clamp(dir + by, -SHARPEST, SHARPEST)

/** `dt` is in seconds. */
export function stepSkier(skier: Skier, dt: number, featuresAt: FeaturesAt, viewHeight: number): void {
  skier.t += dt
  const before = skier.y
  if (skier.down > 0) lie(skier, dt)
  else glide(skier, dt)
  passGate(skier, before)
  if (skier.air > 0) fly(skier, dt)
  skier.ready = Math.max(0, skier.ready - dt)
  skier.clear = Math.max(0, skier.clear - dt)
  skier.slow = Math.max(0, skier.slow - dt)
  if (skier.asked > 0) {
    skier.asked = Math.max(0, skier.asked - dt)
    if (skier.asked > 0 && canHop(skier)) pressJump(skier)
  }
  if (skier.hit && skier.down <= 0 && !touches(skier.hit, skier.x, skier.y)) skier.hit = null
  if (meetFeatures(skier, featuresAt)) return
  leaveTracks(skier)
  skier.furthest = Math.max(skier.furthest, districtAt(Math.max(0, skier.y)))
  moveAvalanche(skier, dt, viewHeight)
}

function lie(skier: Skier, dt: number): void {
  skier.speed = 0
  skier.down = Math.max(0, skier.down - dt)
  if (skier.down > 0) return
  if (skier.hole && skier.hit) skier.y = Math.max(skier.y, skier.hit.y + 2)
  skier.hole = false
  skier.clear = CLEAR_SECONDS
}

function glide(skier: Skier, dt: number): void {
  const sharp = Math.abs(skier.dir)
  let wanted = (SPEED.base + Math.min(SPEED.added, SPEED.perSecond * skier.t)) * (BY_DIRECTION[sharp] ?? 1)
  if (skier.tuck && sharp <= 1) wanted *= FACTORS.tuck
  if (skier.brake) wanted *= FACTORS.brake
  if (skier.slow > 0) wanted *= FACTORS.slow
  const follows = wanted > skier.speed ? FOLLOWS.up : FOLLOWS.down
  skier.speed += (wanted - skier.speed) * Math.min(1, dt * follows)
  const angle = skier.dir * TURN
  skier.x += Math.sin(angle) * skier.speed * dt
  skier.y += Math.cos(angle) * skier.speed * dt
}

function passGate(skier: Skier, before: number): void {
  const district = districtAt(skier.y)
  if (skier.down > 0 || district < 1 || district <= districtAt(before)) return
  if (Math.abs(skier.x - nearestGate(district, skier.x)) >= GATE.reach) return
  skier.gates++
  gainGround(skier, GAINS.gate, 'GATE')
}

function fly(skier: Skier, dt: number): void {
  const { trick } = skier
  if (trick) {
    trick.t += dt
    if (trick.t >= TRICK_SECONDS) {
      skier.up.push(trick.kind)
      skier.trick = null
    }
  }
  skier.air = Math.max(0, skier.air - dt)
  if (skier.air > 0) return
  if (skier.trick) {
    // Landing in the middle of a trick also loses the tricks that were finished.
    fall(skier, null)
    skier.said = { text: 'WIPEOUT', t: skier.t }
  } else if (skier.up.length > 0) {
    skier.tricks += skier.up.length
    gainGround(skier, GAINS.trick * skier.up.length, skier.up.join(' + ').toUpperCase())
    skier.up = []
  }
  skier.high = false
}

/** Returns whether the skier fell. */
function meetFeatures(skier: Skier, featuresAt: FeaturesAt): boolean {
  if (skier.down > 0 || (skier.air > 0 && skier.high)) return false
  const district = districtAt(skier.y)
  const column = columnAt(skier.x)
  for (let row = Math.max(0, district - 1); row <= district + 1; row++)
    for (let side = column - 1; side <= column + 1; side++)
      for (const feature of featuresAt(row, side)) {
        if (!touches(feature, skier.x, skier.y)) continue
        const met = meet(skier, feature)
        if (met !== 'on') return met === 'fell'
      }
  return false
}

/**
 * What happens when a skier touches a thing: they go on, fall, or are thrown so high that they fly over everything
 * else.
 */
function meet(skier: Skier, feature: CourseFeature): 'on' | 'fell' | 'high' {
  const isLow = skier.air > 0
  switch (feature.hit) {
    case 'crash':
    case 'hole':
      if (isLow && !TALL.has(feature.kind)) return 'on'
      if (skier.clear > 0 || isSameFeature(feature, skier.hit)) return 'on'
      fall(skier, feature)
      return 'fell'
    case 'jump': {
      if (isLow) return 'on'
      takeOff(skier, clamp(0.5 + skier.speed / 360, 0.7, 1.4), true)
      skier.trick = null
      skier.up = []
      skier.speed *= 1.06
      return 'high'
    }
    case 'hop':
      if (!isLow && skier.speed > BUMP.from) takeOff(skier, BUMP.flight)
      return 'on'
    case 'slow':
      if (!isLow) skier.slow = SLOWED_SECONDS
      return 'on'
  }
}

function leaveTracks({ trail, x, y, air, down, speed }: Skier): void {
  const glides = air <= 0 && down <= 0 && speed > 5
  if (glides) trail.push([x, y, false])
  else if (trail.length > 0 && !trail.at(-1)?.[2]) trail.push([x, y, true])
  if (trail.length > TRAIL_MOST) trail.shift()
}

function moveAvalanche(skier: Skier, dt: number, viewHeight: number): void {
  const { av, t, y } = skier
  if (!av.on) {
    if (t < AVALANCHE.after) return
    av.on = true
    av.y = y - AVALANCHE.behind * viewHeight - skier.ahead
    skier.ahead = 0
  }
  av.v = Math.min(AVALANCHE.top, AVALANCHE.base + AVALANCHE.perSecond * (t - AVALANCHE.after))
  av.y = Math.max(av.y + av.v * dt, y - leashOf(viewHeight))
  if (av.y >= y - CAUGHT) skier.over = true
}
