// The walk through a city's streets: light, scene, cars, and what the walker sees and points at.
import { AmbientLight, Fog, HemisphereLight, Vector3 } from 'three'
import type { Kit, World } from '#games/rooms/frame/world.ts'
import type { PicturePoint } from '#games/world3d/view.ts'
import type { Spot } from '../map/projection.ts'
import type { CityPlot } from '../sim/ground/plot.ts'
import type { CityBuilding, CityState } from '../sim/state.ts'
import { createStreetCars } from './cars.ts'
import { STREET_TILE } from './mesh/mesh-builder.ts'
import { ROAD_HEIGHT } from './scene/road.ts'
import { buildStreetScene } from './scene/scene.ts'
import { streetSky } from './sky.ts'
import { Sun } from './sun.ts'

const WALK_SPEED = 4.2
/** By era: smoke made the sky greyer, and then it cleared again. */
const SKY_COLOURS = [0xa9c8e4, 0xb4c3cc, 0xa8bccb, 0x9fc4ea] as const
const FOG_FROM = 140
/**
 * The fog is complete before the sky's dome at 640, and the dome lies within the camera's limit of
 * 700. Keep this order when changing any of the three, or the far edge of the city or the sky may
 * be cut off in plain view.
 */
const FOG_TO = 620
const REACH = 400
/** A press on a building hits the wall, so look for the building this far behind the wall. */
const BEHIND_WALL = 0.3

/** How often to write the number of frames onto the page, for measuring. */
const COUNTED_MS = 500

/**
 * Rounds down, so a place just west or north of the map gives tile -1, not 0.
 */
const tileAt = (at: number) => Math.floor(at / STREET_TILE)

interface Links {
  readonly sim: CityState
  readonly plot: CityPlot
  readonly near: Spot | null
  readonly onPlace: (place: string) => void
  readonly onPick: (building: CityBuilding | null) => void
  readonly onPlayer: (press: (what: 'jump' | 'crouch') => boolean) => void
  readonly onLeave: () => void
}

/**
 * Sets up the scene once, then returns the function that runs for each frame. `sim.era` is read
 * only during the setup for the sky and fog.
 */
export function openStreet({ root, view, walk }: Kit, links: Links): World {
  const { sim, plot, near, onPlace, onPick, onPlayer, onLeave } = links
  const city = buildStreetScene(sim, plot, near)
  const cars = createStreetCars(sim)
  const { scene } = view
  scene.fog = new Fog(SKY_COLOURS[sim.era], FOG_FROM, FOG_TO)
  // The same colour object as the fog's, so a change to one shows in both.
  scene.background = scene.fog.color
  const sun = new Sun(view)
  scene.add(new HemisphereLight(0xf4f1ea, 0xc8c0b0, 1.6), new AmbientLight(0xffffff, 0.8))
  view.rig.add(streetSky(SKY_COLOURS[sim.era]))
  scene.add(city.group, cars.mesh)
  view.canvas.role = 'img'
  view.canvas.ariaLabel = `${sim.name || 'The city'} at street level`

  const into = new Vector3()
  const pick = (point: PicturePoint) => {
    const hit = view.pick(point, [city.group], REACH)
    // Takes the direction from the hit to the camera, and goes 0.3 the other way. With the camera
    // at x = 10 and a wall hit at x = 4, the point becomes x = 3.7, inside the building's tile.
    if (hit) view.camera.getWorldPosition(into).sub(hit.point).normalize().multiplyScalar(-BEHIND_WALL).add(hit.point)
    // A press on nothing, or on a tile without a building, sends null, which closes an open card.
    onPick((hit && city.buildingOn(tileAt(into.x), tileAt(into.z))) ?? null)
    return true
  }
  const { obstacles, start } = city
  const player = walk({
    speed: WALK_SPEED,
    lift: ROAD_HEIGHT,
    takesMouse: false,
    pick,
    start: { ...obstacles.freeNear(start.x, start.z), yaw: start.yaw, pitch: 0.04 },
    move: (x, z, dx, dz) => obstacles.step(x, z, dx, dz),
    keys: { escape: onLeave },
  })
  onPlayer(player.controls.press)
  Object.assign(root.dataset, { triangles: city.triangles, parts: JSON.stringify(city.parts), cars: cars.count })

  // NaN equals no number, so the first frame reports its place, whatever the tile.
  let column = Number.NaN
  let row = Number.NaN
  let frames = 0
  let counted = 0
  return {
    frame(dt, time) {
      const { at } = player
      player.step(dt, time)
      cars.tick(dt, at)
      sun.follow(at.x, at.z)
      frames++
      // `frames` counts from the start and is not reset, so a rate needs the difference between
      // two readings.
      if (time - counted > COUNTED_MS) {
        counted = time
        Object.assign(root.dataset, { frames, calls: view.renderer.info.render.calls })
      }
      const x = tileAt(at.x)
      const y = tileAt(at.z)
      // `onPlace` sets state in React, so it is called only when the walker enters another tile,
      // not for each frame.
      if (x === column && y === row) return
      column = x
      row = y
      onPlace(city.placeAt(x, y))
    },
  }
}
