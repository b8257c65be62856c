// The frames of the sheet with the pixel hero, and which frame to show for a person who walks, fights, burns or falls.
import table from '../tables/hero.json'

export const HERO_SHEET_SIZE = { w: 2048, h: 1076 } as const

/** A rectangle of the sheet, the point in it where the person stands, and the size of a pixel in the scene's units. */
interface HeroFrame {
  readonly x: number
  readonly y: number
  readonly w: number
  readonly h: number
  readonly anchorX: number
  readonly anchorY: number
  readonly scale: number
}

const UNITS_A_PIXEL = 0.006667

/** The feet are always at the lower edge of the frame. */
export const HERO_FRAMES: ReadonlyMap<string, HeroFrame> = new Map(
  Object.entries(table).map(([name, [x = 0, y = 0, w = 0, h = 0, anchorX = 0]]) => [
    name,
    { x, y, w, h, anchorX, anchorY: h, scale: UNITS_A_PIXEL },
  ]),
)

type HeroFacing = 'up' | 'down' | 'left' | 'right'

/** All times are in milliseconds of the same steady clock. */
interface HeroFrameState {
  dir: HeroFacing | null
  hitUntil: number
  burnUntil: number
  actAt: number
  actKind: HeroAct | null
  actFor: number
  /** Which hand acts. It changes with every action. */
  fist: boolean
  /** When the person was knocked down; 0 while they are up. */
  downAt: number
  downFlip: boolean
  downByFire: boolean
  /** Different for each person, so that a crowd does not walk in step. */
  phase: number
}

export const newHeroFrameState = (phase: number): HeroFrameState => ({
  dir: null,
  hitUntil: 0,
  burnUntil: 0,
  actAt: 0,
  actKind: null,
  actFor: 0,
  fist: false,
  downAt: 0,
  downFlip: false,
  downByFire: false,
  phase,
})

/** How long each action is shown, in milliseconds. */
const HERO_ACT_MS = { swing: 360, throw: 380, flame: 300, shot: 260 } as const
type HeroAct = keyof typeof HERO_ACT_MS

const HERO_DOWN_BURNT = ['burn-3', 'char-0', 'char-1', 'char-2', 'char-3', 'char-4', 'char-5'] as const
const HERO_DOWN_HIT = ['hit-0', 'hit-2', 'fall-0', 'fall-1', 'fall-2'] as const
const DOWN_STEP_MS = 160

/** Weapons that are held like a gun. */
const HERO_GUNS: ReadonlySet<string> = new Set([
  'pistol',
  'shotgun',
  'smg',
  'rifle',
  'sniper',
  'minigun',
  'crossbow',
  'laser',
  'launcher',
  'rpg',
  'flamethrower',
])
const BURNING: ReadonlySet<string> = new Set(['molotov', 'flamethrower', 'fire'])

export function heroHurt(state: HeroFrameState, now: number, weapon: string) {
  if (BURNING.has(weapon)) state.burnUntil = now + 1100
  else state.hitUntil = now + 420
}

const isAct = (kind: string): kind is HeroAct => Object.hasOwn(HERO_ACT_MS, kind)

/** Begins an action. Returns false if there are no frames for this kind of action. */
export function heroAct(state: HeroFrameState, now: number, kind: string): boolean {
  if (!isAct(kind)) return false
  state.actAt = now
  state.actKind = kind
  state.actFor = HERO_ACT_MS[kind]
  state.fist = !state.fist
  return true
}

/**
 * How much stronger the new direction has to be before a person changes between a side view and a view from the front
 * or back.
 */
const LEAD = 1.3

/**
 * Returns which way a person faces on the screen; "down" is towards the camera. `previous` keeps the picture from
 * flickering when they face diagonally.
 */
export function heroFacing(
  yaw: number,
  x: number,
  z: number,
  cameraX: number,
  cameraZ: number,
  previous: HeroFacing | null,
): HeroFacing {
  const far = Math.hypot(x - cameraX, z - cameraZ) || 1
  const ux = (x - cameraX) / far
  const uz = (z - cameraZ) / far
  const fx = -Math.sin(yaw)
  const fz = -Math.cos(yaw)
  const side = fz * ux - fx * uz
  const toward = -(fx * ux + fz * uz)
  const sideways = Math.abs(side) > Math.abs(toward)
  const facing = sideways ? (side > 0 ? 'right' : 'left') : toward > 0 ? 'down' : 'up'
  if (!previous || facing === previous) return facing
  const wasSideways = previous === 'left' || previous === 'right'
  if (sideways === wasSideways) return facing
  const [won, lost] = sideways ? [Math.abs(side), Math.abs(toward)] : [Math.abs(toward), Math.abs(side)]
  return won < LEAD * lost ? previous : facing
}

/** How a person moves, whether they fight, and with which weapon. */
interface HeroPose {
  readonly anim: string
  readonly fight?: boolean
  readonly weapon?: string
}
export interface HeroShown {
  frame: string
  mirror: boolean
  stretch: number
}

/** Fills in `shown` and returns it. Pass the same record each time, so that no new records are made. */
export function heroFrameFor(
  state: HeroFrameState,
  person: HeroPose,
  now: number,
  shown: HeroShown = { frame: '', mirror: false, stretch: 1 },
): HeroShown {
  const left = state.dir === 'left'
  if (person.anim === 'down') {
    if (!state.downAt) {
      state.downAt = now
      state.downFlip = left
      state.downByFire = now < state.burnUntil + 400
    }
    const frames = state.downByFire ? HERO_DOWN_BURNT : HERO_DOWN_HIT
    const step = Math.min(frames.length - 1, Math.floor((now - state.downAt) / DOWN_STEP_MS))
    shown.frame = frames[step] ?? frames[0]
    shown.mirror = state.downFlip
    return shown
  }
  state.downAt = 0
  shown.frame = standingFrame(state, person, now)
  shown.mirror = left
  return shown
}

const CYCLES = {
  burn: ['burn-0', 'burn-1', 'burn-2', 'burn-3', 'burn-4', 'burn-5'],
  hit: ['hit-0', 'hit-1'],
  jump: ['jump-2', 'jump-1'],
  run: ['run-0', 'run-1', 'run-2'],
  walk: ['walk-0', 'walk-1', 'walk-2', 'walk-1'],
} as const

/** Returns the frame of a repeating movement to show now. Each frame lasts `period` milliseconds. */
function turnOf(cycle: keyof typeof CYCLES, period: number, time: number): string {
  const frames = CYCLES[cycle]
  return frames[Math.floor(time / period) % frames.length] ?? frames[0]
}

function standingFrame(state: HeroFrameState, { anim, fight, weapon = '' }: HeroPose, now: number): string {
  const time = now + state.phase
  if (now < state.burnUntil) return turnOf('burn', 110, time)
  if (now < state.hitUntil) return turnOf('hit', 140, time)
  const acted = now - state.actAt
  if (state.actKind && acted < state.actFor) return actFrame(state.actKind, acted / state.actFor, state.fist)
  if (anim === 'jump') return turnOf('jump', 160, time)
  if (anim === 'crouch') return 'crouch'
  if (anim === 'run') return turnOf('run', 110, time)
  if (anim === 'walk') return turnOf('walk', 150, time)
  if (!fight) return 'idle'
  return HERO_GUNS.has(weapon) ? 'gun-0' : 'guard'
}

/** Returns the frame for the moment at which `part` of an action (0 to 1) is over. */
function actFrame(kind: HeroAct, part: number, fist: boolean): string {
  if (kind === 'throw') return part < 0.4 ? 'punch-0' : 'punch-2'
  if (kind === 'swing') {
    if (part < 0.2) return 'punch-0'
    if (part < 0.75) return fist ? 'punch-1' : 'punch-3'
    return 'guard-1'
  }
  if (part < 0.3) return 'gun-1'
  if (part < 0.65) return fist ? 'gun-4' : 'gun-2'
  return 'gun-3'
}
