// Connects the rules of the game with the screen: the phases of a run, its frames, and what keys and fingers do.
import { later, now } from '#common/clock.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import { DISTRICT, districtAt } from '#games/ski/course.ts'
import { CourseCells, type FeaturesAt } from '#games/ski/course-cells.ts'
import { groundName } from '#games/ski/ground.ts'
import { canHop, canTrick, newSkier, pressJump, type Skier } from '#games/ski/skier.ts'
import { leashOf, stepSkier, TURN, turned } from '#games/ski/step.ts'
import { whoLabel } from '#games/trail/who.ts'
import { drawCourse, skierInView, viewAround } from './draw/draw-course.ts'
import type { Pen } from './draw/pen.ts'
import { Pennants } from './pennants.ts'
import { RunBook, type Runs } from './runs/run-book.ts'
import { Slope } from './slope.ts'

type Phase = 'ready' | 'run' | 'paused' | 'over'

export interface Hud {
  readonly district: number
  /** The kind of land in the district, as a word to show; "Genesis" for the first district. */
  readonly name: string
  readonly seconds: number
  readonly crashes: number
  /** How near the avalanche is: from 0, as far behind as it can be, to 1, at the skier. Null before it starts. */
  readonly near: number | null
  /** Whether a press of Jump starts a jump or a trick now. */
  readonly canJump: boolean
}

export interface GameState extends Runs {
  readonly phase: Phase
  readonly hud: Hud
  readonly note: string | null
}

export const FIRST: GameState = {
  phase: 'ready',
  note: null,
  board: null,
  result: null,
  noWallet: false,
  hud: { district: 0, name: 'Genesis', seconds: 0, crashes: 0, near: null, canJump: true },
}

const LONGEST_STEP = 0.05
const TELL_MS = 200
const REPORT_SECONDS = 15
const NOTE_MS = 2_600

const LEAST_SIDE = 240
const LEAST_VIEW = 120

/**
 * Returns the size of the canvas for a box on the page. The canvas has fewer pixels than the box, so that the game
 * looks pixelated.
 */
function viewSize(width: number, height: number): { width: number; height: number } {
  const wide = Math.max(LEAST_SIDE, width)
  const high = Math.max(LEAST_SIDE, height)
  const scale = Math.max(2, Math.min(5, Math.round(Math.min(wide / 320, high / 220))))
  return {
    width: Math.max(LEAST_VIEW, Math.floor(wide / scale)),
    height: Math.max(LEAST_VIEW, Math.floor(high / scale)),
  }
}

/**
 * Returns the skier's direction towards a point that is `dx` pixels to the right and `dy` pixels below. For a point
 * beside or above the skier, this is the sharpest turn to that side.
 */
function directionTo(dx: number, dy: number): number {
  if (dy < 6) return dx < 0 ? -3 : 3
  return turned(Math.round(Math.atan2(dx, dy) / TURN), 0)
}

export class SkiGame {
  /** The user's address; null while the wallet is locked. */
  me: string | null = null
  #state = FIRST
  #skier = newSkier(now())
  #size = viewSize(640, 420)
  #canvas: HTMLCanvasElement | null = null
  #pen: Pen | null = null
  #frame = 0
  #lastFrame = 0
  #toldAt = 0
  #reportedAt = 0
  #stopNote = () => {}
  readonly #slope = new Slope()
  readonly #cells = new CourseCells(this.#slope.landAt)
  readonly #pennants = new Pennants()
  readonly #runs = new RunBook((runs) => this.#tell(runs))

  constructor(private readonly onState: (state: GameState) => void) {
    this.#slope.ensure(0)
    void this.#runs.loadBoard()
  }

  /** Starts to draw into a canvas. The returned function stops the drawing and pauses the run. */
  play(canvas: HTMLCanvasElement): () => void {
    this.#canvas = canvas
    this.#pen = canvas.getContext('2d')
    this.#lastFrame = performance.now()
    this.#frame = requestAnimationFrame(this.#onFrame)
    return () => {
      cancelAnimationFrame(this.#frame)
      this.pause()
    }
  }

  /**
   * Call this when the canvas's box on the page changes its size. A width of 0 means that the window is hidden, and
   * pauses the run.
   */
  measure(width: number, height: number): void {
    if (width === 0) this.pause()
    else this.#size = viewSize(width, height)
  }

  start(): void {
    this.#skier = newSkier(now())
    this.#reportedAt = 0
    this.#cells.clear()
    this.#pennants.clear()
    this.#runs.begin()
    this.#stopNote()
    this.#tell({ phase: 'run', note: null })
    this.#canvas?.focus()
  }

  pause(): void {
    if (this.#state.phase === 'run') this.#tell({ phase: 'paused' })
  }

  goOn(): void {
    if (this.#state.phase !== 'paused') return
    this.#tell({ phase: 'run' })
    this.#canvas?.focus()
  }

  jump(): void {
    if (this.#state.phase === 'run') pressJump(this.#skier)
  }

  /** Handles a key that went down or up; returns whether the game uses this key now. */
  key({ key, repeat }: Pick<KeyboardEvent, 'key' | 'repeat'>, pressed: boolean): boolean {
    const name = key.length === 1 ? key.toLowerCase() : key
    const { phase } = this.#state
    if (pressed && phase !== 'run' && name === 'Enter') {
      this.start()
      return true
    }
    if (pressed && (name === 'p' || name === 'Escape')) {
      if (phase === 'run') this.pause()
      else if (phase === 'paused') this.goOn()
      else return false
      return true
    }
    const act = phase === 'run' ? KEYS[name] : undefined
    act?.(this.#skier, pressed, repeat)
    return act !== undefined
  }

  /** Releases the keys for tucking and braking. Call this when the canvas loses the keyboard. */
  letGo(): void {
    this.#skier.tuck = false
    this.#skier.brake = false
  }

  /** Steers towards a point of the canvas. `x` and `y` are shares of its width and height, from 0 to 1. */
  steerTo(x: number, y: number): void {
    if (this.#state.phase !== 'run') return
    const at = skierInView(this.#size)
    this.#skier.dir = directionTo(x * this.#size.width - this.#size.width / 2, y * this.#size.height - at.y)
  }

  close(): void {
    this.#stopNote()
  }

  readonly #onFrame = (time: number): void => {
    const dt = Math.max(0, Math.min(LONGEST_STEP, (time - this.#lastFrame) / 1_000))
    this.#lastFrame = time
    const isTime = time - this.#toldAt > TELL_MS
    if (this.#state.phase === 'run') this.#step(dt)
    // Outside a run, drawing a few times per second is enough to show land that was read in the meantime.
    if (this.#state.phase === 'run' || isTime) this.#draw(time)
    if (isTime) {
      this.#toldAt = time
      this.#refresh()
    }
    this.#frame = requestAnimationFrame(this.#onFrame)
  }

  #step(dt: number): void {
    const skier = this.#skier
    stepSkier(skier, dt, this.#featuresAt(), this.#size.height)
    this.#slope.ensure(districtAt(Math.max(0, skier.y)) + 2)
    if (skier.over) {
      this.#tell({ phase: 'over' })
      void this.#runs.finish(skier)
    } else if (skier.t - this.#reportedAt >= REPORT_SECONDS) {
      this.#reportedAt = skier.t
      void this.#runs.report(skier, false)
    }
  }

  #featuresAt(): FeaturesAt {
    const { top, height } = viewAround(this.#skier, this.#size.width, this.#size.height)
    return (district, column) => this.#cells.at(district, column, top, height)
  }

  #draw(time: number): void {
    const canvas = this.#canvas
    const pen = this.#pen
    if (!canvas || !pen) return
    const { width, height } = this.#size
    if (canvas.width !== width) canvas.width = width
    if (canvas.height !== height) canvas.height = height
    const skier = this.#skier
    const view = viewAround(skier, width, height)
    const pennants = this.#pennants.inView(this.#runs.board, view, skier.x, this.me)
    drawCourse(pen, { skier, view, pennants, landAt: this.#slope.landAt, featuresAt: this.#featuresAt() }, time)
  }

  #refresh(): void {
    const { phase, hud } = this.#state
    if (this.#canvas) Object.assign(this.#canvas.dataset, tracesOf(this.#skier), { phase })
    const next = this.#hud()
    if (Object.entries(next).some(([name, value]) => hud[name as keyof Hud] !== value)) this.#tell({ hud: next })
    if (phase === 'run') this.#notePassed()
  }

  #hud(): Hud {
    const { y, t, crashes, av } = this.#skier
    const district = Math.max(0, districtAt(y))
    const leash = leashOf(this.#size.height)
    return {
      district,
      seconds: Math.floor(t),
      crashes,
      name: district === 0 ? 'Genesis' : groundName(this.#slope.landAt(district)),
      near: av.on ? Math.round(100 * Math.max(0, Math.min(1, 1 - (y - av.y) / leash))) / 100 : null,
      canJump: canHop(this.#skier) || canTrick(this.#skier),
    }
  }

  /** Shows a note when the skier passes the spot where somebody's best run ended. */
  #notePassed(): void {
    const { y, speed } = this.#skier
    for (const skier of this.#pennants.shown(this.#runs.board)) {
      const beyond = y - (skier.best * DISTRICT + DISTRICT / 2)
      if (beyond < 0 || beyond >= speed * 0.25 + 4) continue
      const whose = skier.addr === this.me ? 'your' : `${whoLabel(skier)}'s`
      this.#stopNote()
      this.#stopNote = later(NOTE_MS, () => this.#tell({ note: null }))
      this.#tell({ note: `Past ${whose} best: district ${groupDigits(skier.best)}` })
    }
  }

  #tell(change: Partial<GameState>): void {
    this.#state = { ...this.#state, ...change }
    this.onState(this.#state)
  }
}

type KeyAction = (skier: Skier, pressed: boolean, repeat: boolean) => void

const turn =
  (by: number): KeyAction =>
  (skier, pressed) => {
    if (pressed) skier.dir = turned(skier.dir, by)
  }
const straight: KeyAction = (skier, pressed) => {
  if (pressed) skier.dir = 0
}
const brake: KeyAction = (skier, pressed) => {
  skier.brake = pressed
}

const KEYS: Readonly<Record<string, KeyAction>> = {
  ArrowLeft: turn(-1),
  a: turn(-1),
  ArrowRight: turn(1),
  d: turn(1),
  ArrowDown: straight,
  s: straight,
  ArrowUp: brake,
  w: brake,
  ' ': (skier, pressed, repeat) => {
    if (pressed && !repeat) pressJump(skier)
  },
  Shift: (skier, pressed) => {
    skier.tuck = pressed
  },
}

/** Returns the state of the run for the canvas's data attributes, where tests in a browser can read it. */
function tracesOf(skier: Skier): Record<string, string> {
  const { crashes, hops, gates, tricks, x, y, down } = skier
  const counts = { falls: crashes, hops, gates, tricks, x: Math.round(x), y: Math.round(y), down: down > 0 ? 1 : 0 }
  return {
    ...Object.fromEntries(Object.entries(counts).map(([name, value]) => [name, String(value)])),
    pose: poseOf(skier),
  }
}

function poseOf({ down, hole, trick, air, high, dir }: Skier): string {
  if (down > 0) return hole ? 'hole' : 'fallen'
  if (trick) return trick.kind
  if (air > 0) return high ? 'high' : 'air'
  return String(dir)
}
