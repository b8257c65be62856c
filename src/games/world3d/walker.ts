// Moves a first-person player smoothly, whether they walk, run, crouch or jump. It doesn't know of walls: the caller
// has to stop each step at them.

/** How high the eyes are while standing, in units of about a metre. */
const WALKER_EYE_HEIGHT = 1.7
const CROUCHED_EYE_HEIGHT = 1.1

const DOUBLE_TAP_MS = 320
const JUMP_SPEED = 3.85
const GRAVITY = 10.5
const CROUCH_FACTOR = 0.5
const RUN_FACTOR = 1.75

export type WalkAnim = 'stand' | 'walk' | 'run' | 'crouch' | 'jump'

interface Walker {
  /** How high the feet are above the ground. */
  h: number
  /** How fast the feet rise, in units a second; below 0 while they fall. */
  up: number
  vx: number
  vz: number
  running: boolean
  crouching: boolean
  /** When the forward key last went down, in milliseconds by the caller's clock. */
  lastFwdTap: number
  fwdHeld: boolean
  /** When the last jump ended, by the caller's clock; 0 before the first. */
  landed: number
}

export const newWalker = (): Walker => ({
  h: 0,
  up: 0,
  vx: 0,
  vz: 0,
  running: false,
  crouching: false,
  lastFwdTap: -1_000_000_000,
  fwdHeld: false,
  landed: 0,
})

/**
 * Call this whenever the forward key goes down or up. After two quick presses, the player runs until the key is let go.
 */
export function tapForward(
  walker: Pick<Walker, 'running' | 'lastFwdTap' | 'fwdHeld'>,
  held: boolean,
  now: number,
): void {
  if (held && !walker.fwdHeld) {
    walker.running = now - walker.lastFwdTap < DOUBLE_TAP_MS
    walker.lastFwdTap = now
  }
  if (!held) walker.running = false
  walker.fwdHeld = held
}

/** Begins a jump; returns false if the player is already in the air. */
export function tryJump(walker: Walker): boolean {
  if (walker.h > 0 || walker.up !== 0) return false
  walker.up = JUMP_SPEED
  return true
}

interface WalkStep {
  dx: number
  dz: number
  /** Height of the eyes. */
  eye: number
  anim: WalkAnim
}

/**
 * Returns how far the player moves in the next `dt` seconds. `direction` is where they want to go in the world; its
 * length is 1 for a key, and less for a stick that is pushed halfway. `forceRun` makes the player run even without two
 * quick presses, unless they crouch.
 */
export function stepWalker(
  walker: Walker,
  direction: { x: number; z: number },
  dt: number,
  speed: number,
  crouch: boolean,
  forceRun = false,
  now = 0,
): WalkStep {
  const length = Math.hypot(direction.x, direction.z)
  const wants = length > 0.01
  const run = (walker.running || forceRun) && !crouch && wants
  const factor = crouch ? CROUCH_FACTOR : run ? RUN_FACTOR : 1
  const reach = wants ? (speed * factor) / Math.max(1, length) : 0
  const ease = 1 - Math.exp(-10 * dt)
  walker.crouching = crouch
  walker.vx = eased(walker.vx, direction.x * reach, ease)
  walker.vz = eased(walker.vz, direction.z * reach, ease)
  if (walker.up !== 0 || walker.h > 0) fall(walker, dt, now)
  return {
    dx: walker.vx * dt,
    dz: walker.vz * dt,
    eye: (crouch ? CROUCHED_EYE_HEIGHT : WALKER_EYE_HEIGHT) + walker.h,
    anim: animOf(walker, run),
  }
}

function eased(speed: number, wanted: number, ease: number): number {
  const next = speed + (wanted - speed) * ease
  return wanted === 0 && Math.abs(next) < 0.01 ? 0 : next
}

function fall(walker: Walker, dt: number, now: number): void {
  walker.h += walker.up * dt
  walker.up -= GRAVITY * dt
  if (walker.h > 0) return
  walker.h = 0
  walker.up = 0
  walker.landed = now
}

function animOf({ h, vx, vz, crouching }: Walker, run: boolean): WalkAnim {
  if (h > 0.02) return 'jump'
  if (crouching) return 'crouch'
  if (Math.hypot(vx, vz) <= 0.2) return 'stand'
  return run ? 'run' : 'walk'
}
