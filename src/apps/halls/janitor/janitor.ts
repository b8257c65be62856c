// The janitor, who mops the floor near the entrance and talks to people.
import { Group, type Object3D, type Scene } from 'three'
import { belongings } from '#games/world3d/track.ts'
import { Bubble } from './bubble.ts'
import { janitorFigure } from './figure.ts'
import { JanitorWalk } from './walk.ts'
import { WetTrail } from './wet-trail.ts'

/** How close the player has to be to talk to the janitor. */
export const JANITOR_TALK_NEAR = 2.6
/**
 * Has to equal the z of the mop in figure.ts, or the wet marks appear beside the mop.
 */
const MOP_AHEAD = 1.16

export interface Janitor {
  /** The janitor's figure, used to find out whether somebody clicked on him. */
  readonly body: Object3D
  place(): { readonly x: number; readonly z: number }
  tick(dt: number): void
  say(text: string): void
  dispose(): void
}

/**
 * Puts the janitor and his things into the scene as one group. The caller runs `tick` for each
 * drawn frame and `dispose` once at the end.
 */
export function makeJanitor(scene: Scene, seed: number, start: { x: number; z: number }): Janitor {
  const { track, free } = belongings()
  const { body, legs, torso, arms, bucket, sign } = janitorFigure(track)
  const walk = new JanitorWalk(seed, start.x, start.z)
  const trail = new WetTrail(track)
  const bubble = new Bubble(track)
  const all = new Group()
  all.add(body, bucket, sign, trail.mesh, bubble.sprite)
  scene.add(all)
  bucket.position.set(start.x + 0.6, 0, start.z - 0.75)
  sign.position.set(start.x - 1.1, 0, start.z + 1.2)
  sign.rotation.y = 0.5
  let time = 0

  const swing = (dt: number) => {
    const [first, second] = legs
    if (!first || !second) return
    // The legs move in opposite directions, with larger and faster steps while he turns. At rest
    // they lose a tenth of their angle per 1/60 second, whatever the frame rate.
    if (walk.doing === 'turn') first.rotation.x = 0.3 * Math.sin(7 * time)
    else if (walk.doing === 'walk') first.rotation.x = 0.2 * Math.sin(2.6 * time)
    else first.rotation.x *= 0.9 ** (60 * dt)
    second.rotation.x = -first.rotation.x
  }
  // Pulls the bucket after him, towards a point 0.62 to his left. It stays put while it is within
  // 0.35 of that point, so it follows in small drags.
  const draw = (dt: number) => {
    const { x, z, heading } = walk
    const toX = x + 0.62 * Math.cos(heading)
    const toZ = z - 0.62 * Math.sin(heading)
    const { position, rotation } = bucket
    if (Math.hypot(toX - position.x, toZ - position.z) <= 0.35) return
    // The limit of 1 keeps a long frame from throwing the bucket past its goal.
    const part = Math.min(1, 0.9 * dt)
    position.x += (toX - position.x) * part
    position.z += (toZ - position.z) * part
    rotation.y += (heading - rotation.y) * Math.min(1, 1.2 * dt)
  }

  return {
    body,
    // This is the walk itself, not a copy: its x and z change with later ticks.
    place: () => walk,
    say: (text) => bubble.say(text),
    tick(dt) {
      time += dt
      // The walk moves first, since the figure, bucket, marks and bubble below all use its new
      // place.
      walk.step(dt)
      body.position.set(walk.x, 0, walk.z)
      body.rotation.y = walk.heading
      arms.rotation.y = 0.46 * Math.sin(2.1 * time)
      torso.rotation.set(0.2 + 0.03 * Math.sin(4.2 * time), 0.2 * Math.sin(2.1 * time), 0)
      swing(dt)
      draw(dt)
      // The mop's direction is his heading plus the swing of the arms. An angle of 0 looks towards
      // +z, hence sine for x and cosine for z.
      const mop = walk.heading + arms.rotation.y
      trail.step(dt, walk.doing !== 'walk', walk.x + MOP_AHEAD * Math.sin(mop), walk.z + MOP_AHEAD * Math.cos(mop))
      bubble.step(dt, walk.x, walk.z)
    },
    dispose() {
      scene.remove(all)
      free()
    },
  }
}
