// A player of the stage: walks about the cellar by keys, mouse or fingers, with arms.
// W A S D or arrows, Space jumps, C crouches, X lowers the hands, G shows the finger, 1 to 9 and the wheel change the weapon, a
// click uses it. On a touch screen the left half walks, the right half looks and shoots.
import { newWalker, stepWalker, tapForward, tryJump, type WalkAnim } from '../world3d/walker.ts'
import type { ArmsController } from './mount-arms.ts'
import type { StageRoom } from './stage-room.ts'

/**
 * Entries of held keys are added up, so W with S cancels out and W with D goes diagonally. A
 * positive turn raises the yaw, which turns the view left.
 */
const KEYS: Readonly<Record<string, readonly [side: number, ahead: number, turn: number]>> = {
  KeyW: [0, 1, 0],
  KeyS: [0, -1, 0],
  KeyA: [-1, 0, 0],
  KeyD: [1, 0, 0],
  ArrowUp: [0, 1, 0],
  ArrowDown: [0, -1, 0],
  ArrowLeft: [0, 0, 1],
  ArrowRight: [0, 0, -1],
}

const SPEED = 3.4

export interface StageWalk {
  /** Where the player stands; a stage may put them elsewhere. */
  readonly at: { x: number; y: number; z: number; yaw: number; pitch: number }
  readonly anim: WalkAnim
  jump(): void
  /** Answers whether the player crouches now. */
  crouch(): boolean
  stop(): void
}

interface StageWalkOptions {
  /** Further keys, by their code. */
  readonly keys?: Readonly<Record<string, () => void>>
  /** After each step, before the arms and the picture. */
  readonly frame?: (dt: number, walk: StageWalk) => void
}

export function walkAbout(
  canvas: HTMLCanvasElement,
  room: StageRoom,
  arms: ArmsController,
  { keys = {}, frame: onFrame }: StageWalkOptions = {},
): StageWalk {
  const walker = newWalker()
  const at = { x: 0, y: 0, z: 2, yaw: 0, pitch: 0 }
  // Being a set, it counts a key once however often its keydown repeats.
  const held = new Set<string>()
  const stick = { x: 0, y: 0 }
  const ended = new AbortController()
  let anim: WalkAnim = 'stand'
  let crouched = false

  const jump = () => void tryJump(walker)
  const crouch = () => {
    crouched = !crouched
    return crouched
  }
  // The caller's keys are spread last, so an entry for Space, KeyC, KeyX or KeyG replaces the one
  // here.
  const commands: Readonly<Record<string, () => void>> = {
    Space: jump,
    KeyC: crouch,
    KeyX: () => arms.toggle(),
    KeyG: () => arms.emote(),
    ...keys,
  }
  const on = <Name extends keyof WindowEventMap>(name: Name, task: (event: WindowEventMap[Name]) => void) =>
    window.addEventListener(name, task, { signal: ended.signal })
  on('keydown', ({ code, repeat }) => {
    held.add(code)
    if (code === 'KeyW') tapForward(walker, true, performance.now())
    // Commands and weapon slots run on the first press only; otherwise, holding C would flip the
    // crouch over and over.
    if (repeat) return
    commands[code]?.()
    if (code.startsWith('Digit')) arms.slot(Number(code.slice(5)))
  })
  on('keyup', ({ code }) => {
    held.delete(code)
    if (code === 'KeyW') tapForward(walker, false, performance.now())
  })
  on('wheel', ({ deltaY }) => arms.next(deltaY > 0 ? 1 : -1))

  const onView = (
    name: 'pointerdown' | 'pointermove' | 'pointerup' | 'pointercancel',
    task: (event: PointerEvent) => void,
  ) => canvas.addEventListener(name, task, { signal: ended.signal })
  // Keyed by pointer id, so one finger can walk while another looks. The role is fixed at the
  // press and stays when the finger crosses the middle.
  const fingers = new Map<number, { x: number; y: number; walks: boolean }>()
  onView('pointerdown', ({ pointerId, pointerType, clientX: x, clientY: y }) => {
    const walks = pointerType === 'touch' && x < innerWidth / 2
    fingers.set(pointerId, { x, y, walks })
    canvas.setPointerCapture(pointerId)
    if (!walks) arms.hold(true)
  })
  onView('pointermove', ({ pointerId, clientX, clientY }) => {
    const finger = fingers.get(pointerId)
    if (!finger) return
    const [x, y] = [clientX - finger.x, clientY - finger.y]
    // The starting point stays put, so the stick is the distance from the press: 25 pixels to the
    // right give x = 0.5.
    if (finger.walks) Object.assign(stick, { x: x / 50, y: -y / 50 })
    else {
      at.yaw -= x * 0.005
      at.pitch = Math.max(-1, Math.min(1, at.pitch - y * 0.004))
      // Moves the reference point along, so the next event turns the view by the new distance
      // only. 100 pixels to the right lower the yaw by 0.5 radians.
      Object.assign(finger, { x: clientX, y: clientY })
    }
  })
  for (const name of ['pointerup', 'pointercancel'] as const) {
    onView(name, ({ pointerId }) => {
      if (fingers.get(pointerId)?.walks) Object.assign(stick, { x: 0, y: 0 })
      else arms.hold(false)
      fingers.delete(pointerId)
    })
  }

  let last = performance.now()
  let frame = requestAnimationFrame(function step(now) {
    // Books the next frame first, so that a stop() called from onFrame cancels it.
    frame = requestAnimationFrame(step)
    // After a long pause, such as a hidden tab, the player moves by at most a tenth of a second.
    const dt = Math.min(0.1, (now - last) / 1000)
    last = now
    const wish = { side: stick.x, ahead: stick.y }
    for (const [side, ahead, turn] of [...held].flatMap((code) => (KEYS[code] ? [KEYS[code]] : []))) {
      wish.side += side
      wish.ahead += ahead
      at.yaw += turn * 2 * dt
    }
    const [sin, cos] = [Math.sin(at.yaw), Math.cos(at.yaw)]
    // Turns the wish into world axes: at yaw 0, ahead = 1 gives (0, -1); after a quarter turn left
    // it gives (-1, 0).
    const direction = { x: wish.side * cos - wish.ahead * sin, z: -wish.side * sin - wish.ahead * cos }
    const walk = stepWalker(walker, direction, dt, SPEED, crouched, false, now)
    anim = walk.anim
    const [x, z] = room.keep(at.x + walk.dx, at.z + walk.dz)
    // Changes the object in place, because the caller holds the same one through player.at.
    Object.assign(at, { x, y: walker.h, z })
    room.camera.position.set(x, walk.eye, z)
    room.camera.rotation.set(at.pitch, at.yaw, 0)
    // The camera is already set, so a place that onFrame writes into at reaches the view one frame
    // later.
    onFrame?.(dt, player)
    arms.frame(dt, walker.h > 0 ? 0 : Math.hypot(walker.vx, walker.vz) / SPEED, crouched)
    room.draw()
  })

  const player: StageWalk = {
    at,
    // A getter, since anim is assigned anew each frame; a plain property would stay at 'stand'.
    get anim() {
      return anim
    },
    jump,
    crouch,
    stop() {
      cancelAnimationFrame(frame)
      // Removes the window and canvas listeners together, as they share this signal.
      ended.abort()
    },
  }
  return player
}
