// Reads the keys, the mouse, fingers and a headset, and tells what the player wants to do. It moves nobody.
import type { PicturePoint, View3d } from '../world3d/view.ts'
import { tapForward } from '../world3d/walker.ts'
import { watchFingers } from './fingers.ts'
import { isTaken, keyName } from './keys.ts'

/** Keys that work for as long as they are held. A world may choose other keys. */
const MOVES = {
  ahead: ['w', 'arrowup'],
  back: ['s', 'arrowdown'],
  left: ['a'],
  right: ['d'],
  turnLeft: ['arrowleft'],
  turnRight: ['arrowright'],
  jump: ['space'],
  crouch: ['shift', 'c'],
}
type Move = keyof typeof MOVES

const NUMBERS = {
  /** How fast keys turn the view, in radians a second. */
  turn: 1.9,
  /**
   * How far the view turns for each pixel of movement, in radians: `mouse` while the view has taken the mouse, `drag`
   * for a drag.
   */
  mouse: 0.0024,
  drag: 0.0042,
  /** How far up and down the player can look, in radians. */
  tilt: 1.1,
  /** The share of the view's width, from the left, where a finger steers the walk. */
  stickPart: 0.38,
}

const STICK_RUNS = 0.96
const NOTCH_MS = 110
const MIDDLE: PicturePoint = { x: 0, y: 0 }

/**
 * What something was pressed with: a finger, a free mouse, a mouse that the view has taken, or the pad's "Use". The
 * last two press what is in the middle of the view.
 */
export type PressedBy = 'tap' | 'click' | 'sight' | 'pad'

export interface ControlsOptions extends Partial<typeof NUMBERS> {
  readonly moves?: Partial<Readonly<Record<Move, readonly string[]>>>
  /** What other keys do when they are pressed: { m: showMap, escape: leave }. */
  readonly keys?: Readonly<Record<string, () => void>>
  /** Whether to leave a key to the browser now: during a pause, Tab and the arrows lead through the menu. */
  readonly leaves?: (key: string) => boolean
  /**
   * Called for a tap, a click or the pad's "Use", but not for a drag. Return false to let the press through to the
   * weapon.
   */
  readonly pick?: (point: PicturePoint, by: PressedBy) => boolean
  /**
   * Whether a click that `pick` lets through takes the mouse, so that moving it turns the view without a button held
   * down.
   */
  readonly takesMouse?: boolean
  /**
   * Uses the weapon once. Called for a tap that `pick` lets through, and for such a click if it leaves the mouse free.
   */
  readonly use?: () => void
  /** Pulls the weapon's trigger (true), or lets it go. */
  readonly hold?: (on: boolean) => void
  /** Called when the wheel turns and `onZoom` has not handled it, at most once every 110 ms. */
  readonly next?: (direction: 1 | -1) => void
  /**
   * Return true to handle a drag or a zoom yourself, as a map does. `by` is how much larger things should look: 2 is
   * twice as large.
   */
  readonly onDrag?: (dx: number, dy: number) => boolean
  readonly onZoom?: (by: number) => boolean
  /** Whether a finger can steer the walk now. In a view from above, for example, it can't. */
  readonly walks?: () => boolean
  /** Called when a key does something, when the view is pressed, and for each call of `press`. */
  readonly onInput?: () => void
}

interface Wish {
  /** 1 for a key, -1 for the opposite key, and less for a stick pushed halfway. */
  ahead: number
  side: number
  run: boolean
  crouch: boolean
  jump: boolean
}

export interface Controls {
  /** Where the player looks, in radians. A world may change it. */
  readonly look: { yaw: number; pitch: number }
  /** How far a finger pushes the stick on the screen, -1 to 1 each way; `y` grows downwards. */
  readonly stick: Readonly<{ x: number; y: number }>
  /** Call this once a frame. It always returns the same record. */
  wish(dt: number): Readonly<Wish>
  isHeld(move: Move): boolean
  /** Whether the world has set `pick`, so that `press('use')` can do something. */
  readonly canUse: boolean
  /**
   * Call this for a button on the screen. For "crouch" it returns whether the player now crouches, for "use" whether
   * there was something to use, and for "jump" always true.
   */
  press(what: 'jump' | 'crouch' | 'use'): boolean
  /** Returns false if the browser refuses, as it does when the page has only just lost the mouse. */
  takeMouse(): Promise<boolean>
  freeMouse(): void
  rest(on: boolean): void
  stop(): void
}

/**
 * Listens to keys, mouse and fingers until `stop` is called. `ownsKeys` tells whether the keyboard belongs to this
 * world now.
 */
export function takeControls(
  { canvas, headset }: Pick<View3d, 'canvas' | 'headset'>,
  ownsKeys: () => boolean,
  options: ControlsOptions = {},
): Controls {
  const { turn, mouse, drag, tilt, stickPart } = { ...NUMBERS, ...options }
  const { keys = {}, leaves, pick, takesMouse = true, use, hold, next, onDrag, onZoom, walks, onInput } = options
  const moves: Readonly<Record<Move, readonly string[]>> = { ...MOVES, ...options.moves }
  const moving = new Set(Object.values(moves).flat())
  const look = { yaw: 0, pitch: 0 }
  const wish: Wish = { ahead: 0, side: 0, run: false, crouch: false, jump: false }
  const forward = { running: false, lastFwdTap: Number.NEGATIVE_INFINITY, fwdHeld: false }
  const held = new Set<string>()
  const ended = new AbortController()
  const { signal } = ended
  let resting = false
  let crouches = false
  let jumps = false
  let lastNotch = Number.NEGATIVE_INFINITY

  const isHeld = (move: Move) => moves[move].some((key) => held.has(key))
  const between = (one: Move, other: Move) => Number(isHeld(one)) - Number(isHeld(other))
  const hasMouse = () => document.pointerLockElement === canvas
  const takeMouse = async () => {
    try {
      await canvas.requestPointerLock()
      return true
    } catch {
      return false
    }
  }
  const freeMouse = () => {
    if (hasMouse()) document.exitPointerLock()
  }
  const turnBy = (dx: number, dy: number, rate: number) => {
    if (onDrag?.(dx, dy)) return
    look.yaw -= dx * rate
    look.pitch = Math.max(-tilt, Math.min(tilt, look.pitch - dy * rate))
  }

  const fingers = watchFingers(
    canvas,
    {
      stickPart: () => (walks?.() === false ? 0 : stickPart),
      onDown() {
        if (resting) return false
        onInput?.()
        if (!hasMouse()) return true
        if (!pick?.(MIDDLE, 'sight')) hold?.(true)
        return false
      },
      onDrag: (dx, dy) => turnBy(dx, dy, drag),
      onTap(press) {
        const { left, top, width, height } = canvas.getBoundingClientRect()
        const point = { x: (2 * (press.clientX - left)) / width - 1, y: 1 - (2 * (press.clientY - top)) / height }
        const byMouse = press.pointerType === 'mouse'
        if (pick?.(point, byMouse ? 'click' : 'tap')) return
        if (byMouse && takesMouse) void takeMouse().then((has) => has || use?.())
        else use?.()
      },
      onHold: (on) => hold?.(on),
      onPinch: (by) => onZoom?.(by) ?? false,
    },
    signal,
  )
  const letGo = () => {
    held.clear()
    tapForward(forward, false, 0)
    fingers.letGo()
    hold?.(false)
  }

  const onWalkKey = (event: KeyboardEvent) => {
    // Otherwise the page would scroll, too, or a button that was pressed before would be pressed again.
    event.preventDefault()
    if (forward.fwdHeld !== isHeld('ahead')) tapForward(forward, isHeld('ahead'), event.timeStamp)
  }
  const onKeyDown = (event: KeyboardEvent) => {
    if (!ownsKeys()) {
      if (held.size > 0) letGo()
      return
    }
    if (resting || isTaken(event)) return
    const name = keyName(event)
    if (leaves?.(name)) return
    const command = keys[name]
    if (moving.has(name)) {
      held.add(name)
      onWalkKey(event)
    } else if (!command) return
    onInput?.()
    if (!command) return
    event.preventDefault()
    if (!event.repeat) command()
  }
  window.addEventListener('keydown', onKeyDown, { signal })
  window.addEventListener('keyup', (event) => held.delete(keyName(event)) && onWalkKey(event), { signal })
  // A key that is let go in another window is not heard here. Without `letGo`, the player would walk on.
  window.addEventListener('blur', letGo, { signal })
  window.addEventListener('pointerup', () => hasMouse() && hold?.(false), { signal })
  document.addEventListener('mousemove', (move) => hasMouse() && turnBy(move.movementX, move.movementY, mouse), {
    signal,
  })
  canvas.addEventListener(
    'wheel',
    (event) => {
      event.preventDefault()
      if (resting || event.deltaY === 0 || onZoom?.(1 / (1 + 0.001 * event.deltaY))) return
      if (event.timeStamp - lastNotch < NOTCH_MS) return
      lastNotch = event.timeStamp
      next?.(event.deltaY > 0 ? 1 : -1)
    },
    { signal, passive: false },
  )

  return {
    look,
    stick: fingers.stick,
    isHeld,
    freeMouse,
    canUse: pick !== undefined,
    takeMouse,
    wish(dt) {
      const { stick } = fingers
      const worn = headset.sticks()
      look.yaw += between('turnLeft', 'turnRight') * turn * dt + worn.turn
      wish.ahead = between('ahead', 'back') - stick.y + worn.ahead
      wish.side = between('right', 'left') + stick.x + worn.side
      wish.run = forward.running || worn.run || Math.hypot(stick.x, stick.y) > STICK_RUNS
      wish.crouch = crouches || isHeld('crouch')
      wish.jump = jumps || isHeld('jump')
      jumps = false
      return wish
    },
    press(what) {
      onInput?.()
      if (what === 'use') return pick?.(MIDDLE, 'pad') ?? false
      if (what === 'crouch') crouches = !crouches
      else jumps = true
      return what === 'jump' || crouches
    },
    rest(on) {
      resting = on
      letGo()
      if (on) freeMouse()
    },
    stop() {
      letGo()
      freeMouse()
      ended.abort()
    },
  }
}
