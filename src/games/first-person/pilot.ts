// Moves the player and the camera as the controls say. Worlds with their own way of walking don't need this.
import type { View3d } from '../world3d/view.ts'
import { newWalker, stepWalker, tryJump, type WalkAnim } from '../world3d/walker.ts'
import type { Controls } from './controls.ts'

/** The eyes of somebody who was knocked out: their height above the ground, and how the view tilts. */
const FALLEN = { eye: 0.35, pitch: 0.2, roll: 0.6 }
/**
 * In a headset, players walk slower, and start and stop at once: seeing the ground speed up while sitting still makes
 * people sick.
 */
const HEADSET_PACE = 0.7
const HEADSET_EYE = 1.62

interface Place {
  readonly x: number
  readonly z: number
  readonly yaw?: number
  readonly pitch?: number
}

export interface WalkOptions {
  readonly start: Place
  /** Units a second. */
  readonly speed: number
  /** Where a step of (dx, dz) from (x, z) ends, given the walls. */
  readonly move: (x: number, z: number, dx: number, dz: number) => { readonly x: number; readonly z: number }
  /** How many units higher than usual the eyes are. Has no effect in a headset. */
  readonly lift?: number
  /** Height of the ground on which the player stands. */
  readonly floor?: () => number
}

export interface Pilot {
  /** Where the player's feet are, and the direction in which the player faces. */
  readonly at: { x: number; y: number; z: number; yaw: number }
  readonly body: {
    anim: WalkAnim
    /** How fast the player walks: 1 is the usual speed, 0 in the air. */
    pace: number
    crouch: boolean
    /** Height of the eyes above the ground. */
    eye: number
  }
  /** Call this once a frame. `fallen` is how far a player who was knocked out has sunk, 0 to 1. */
  step(dt: number, time: number, isDown?: boolean, fallen?: number): void
  /** Puts the player at another place, standing still. */
  put(place: Place): void
}

export function walkBy(
  { rig, camera, headset }: Pick<View3d, 'rig' | 'camera' | 'headset'>,
  controls: Controls,
  { start, speed, move, lift = 0, floor = () => 0 }: WalkOptions,
): Pilot {
  const { look } = controls
  const walker = newWalker()
  const at = { x: 0, y: 0, z: 0, yaw: 0 }
  const body: Pilot['body'] = { anim: 'stand', pace: 0, crouch: false, eye: 0 }
  const way = { x: 0, z: 0 }
  const go = (dx: number, dz: number) => {
    if (dx === 0 && dz === 0) return
    const { x, z } = move(at.x, at.z, dx, dz)
    at.x = x
    at.z = z
  }

  const wear = (dt: number) => {
    const pushed = Math.hypot(way.x, way.z)
    const pace = pushed > 0.01 ? HEADSET_PACE * Math.min(1, pushed) : 0
    const far = pace && (speed * pace * dt) / pushed
    go(way.x * far, way.z * far)
    at.y = floor()
    Object.assign(body, { anim: pace ? 'walk' : 'stand', pace, crouch: false, eye: HEADSET_EYE })
    rig.position.set(at.x, at.y, at.z)
    rig.rotation.y = look.yaw
  }
  const walk = (dt: number, time: number, crouch: boolean, run: boolean, fallen: number) => {
    const step = stepWalker(walker, way, dt, speed, crouch, run, time)
    go(step.dx, step.dz)
    const ground = floor()
    at.y = ground + walker.h
    body.anim = step.anim
    body.pace = walker.h > 0.02 ? 0 : Math.hypot(walker.vx, walker.vz) / speed
    body.crouch = crouch
    const eye = step.eye + lift
    body.eye = eye - fallen * (eye - FALLEN.eye)
    rig.position.set(at.x, ground, at.z)
    rig.rotation.y = 0
    camera.position.set(0, body.eye, 0)
    camera.rotation.set(look.pitch + fallen * (FALLEN.pitch - look.pitch), look.yaw, fallen * FALLEN.roll)
  }

  const put = ({ x, z, yaw = look.yaw, pitch = 0 }: Place) => {
    Object.assign(walker, newWalker())
    Object.assign(at, { x, y: floor(), z, yaw })
    Object.assign(look, { yaw, pitch })
  }
  put(start)
  return {
    at,
    body,
    put,
    step(dt, time, isDown = false, fallen = 0) {
      const { ahead, side, run, crouch, jump } = controls.wish(dt)
      at.yaw = look.yaw + headset.yaw
      const sin = Math.sin(at.yaw)
      const cos = Math.cos(at.yaw)
      way.x = isDown ? 0 : side * cos - ahead * sin
      way.z = isDown ? 0 : -side * sin - ahead * cos
      if (headset.on) return wear(dt)
      if (jump && !isDown) tryJump(walker)
      walk(dt, time, crouch, run, fallen)
    },
  }
}
