// The maze as a screensaver: an endless walk with changing colours. It reads the list of districts once, sends no other
// requests, and stores nothing.
import { Color, Fog, SRGBColorSpace } from 'three'
import { belongings } from '#games/world3d/track.ts'
import { openView } from '#games/world3d/view.ts'
import { loadMaze } from '../play/load.ts'
import { placeOf } from '../runs/place.ts'
import { deviceShelf, loadRun } from '../runs/storage.ts'
import { buildDistrict } from '../scene/district-mesh.ts'
import { DistrictsInSight } from '../scene/districts-in-sight.ts'
import { Ground } from '../walk/ground.ts'
import { EYES } from '../walk/place.ts'
import { Drifter, type Drifting } from './drifter.ts'
import { DreamPaint } from './paint.ts'

/** The distances in units at which the fog begins (CLEAR), and at which it hides everything (SEEN). */
const CLEAR = 4
const SEEN = 120
/** How quickly the camera adapts to a change in the floor's height, per second. */
const RISES = 3

interface Dreamt {
  readonly at: Drifting
  readonly drifter: Drifter
  readonly ground: Ground
  readonly around: DistrictsInSight
}

/** Shows the screensaver in an element. Returns a function that ends it, or null if the device can't draw in 3D. */
export function dream(place: HTMLElement): (() => void) | null {
  const { track, free } = belongings()
  const sky = new Color()
  let dreamt: Dreamt | null = null
  let isOn = true
  const frame = (dt: number, time: number) => {
    sky.setHSL((time * 0.00003) % 1, 0.5, 0.12, SRGBColorSpace)
    if (!dreamt) return
    const { at, drifter, ground, around } = dreamt
    paint.drift(time)
    drifter.step(dt)
    around.step(dt, SEEN)
    const { position } = view.rig
    const eyes = ground.floorAt(at.x, at.z) + EYES
    position.set(at.x, position.y + (eyes - position.y) * Math.min(1, RISES * dt), at.z)
    view.camera.rotation.y = at.yaw
  }
  const opened = openView(place, frame, { fov: 72, near: 0.1, far: SEEN + 10, longestStep: 0.05, isCalm: true })
  if (!opened) return null
  const view = opened
  const paint = new DreamPaint(track)
  view.scene.background = sky
  // The fog uses the same colour object as the sky, so both change together.
  view.scene.fog = Object.assign(new Fog(sky, CLEAR, SEEN), { color: sky })

  void loadMaze(() => isOn).then((loaded) => {
    if (!loaded || !isOn) return
    const { maze } = loaded
    const run = loadRun(deviceShelf)
    const at = { ...placeOf(maze, run), yaw: run.yaw }
    const districts = new Map(maze.districts.map((district) => [district.height, district]))
    const ground = new Ground(maze, { keys: new Map(), switched: new Set(), secrets: new Set(), gone: new Set() })
    const around = new DistrictsInSight(view.scene, {
      maze,
      inSight: new Set(),
      player: at,
      // All doors are open in the dream.
      opening: () => 1,
      build(height, own, away) {
        const district = districts.get(height) ?? { height }
        return buildDistrict(maze, district, paint.surfaces(district, own), own, away)
      },
    })
    view.rig.position.y = ground.floorAt(at.x, at.z) + EYES
    dreamt = { at, ground, around, drifter: new Drifter(maze.grid, at, Math.random) }
  })

  return () => {
    isOn = false
    dreamt?.around.end()
    view.end()
    free()
  }
}
