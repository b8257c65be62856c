// The halls as a world to walk in: handles clicks, talks with the janitor, and names the player's place.
import type { RefObject } from 'react'
import { type Object3D, type Raycaster, Vector3 } from 'three'
import type { ControlsOptions } from '#games/first-person/controls.ts'
import type { Kit, World } from '#games/rooms/frame/world.ts'
import { untilCompiled } from '#games/world3d/upload.ts'
import { castRay, hallsMove } from '../collisions.ts'
import type { HallsItem } from '../exhibits/exhibit.ts'
import type { ExhibitRing } from '../exhibits/ring.ts'
import type { HallsHost } from '../exhibits/source.ts'
import { JANITOR_TALK_NEAR, type Janitor, makeJanitor } from '../janitor/janitor.ts'
import { Talk } from '../janitor/lines.ts'
import { blockOf, HALLS_START, hallsPlaceName, hallsSeedHash, JANITOR_START } from '../layout.ts'
import { createHallsScene, type HallsScene } from '../scene/halls-scene.ts'
import { drawHallsMap } from '../scene/map.ts'
import { firstLook } from './first-look.ts'
import { ShownInHeadset } from './shown-in-headset.ts'

const REACH = 9
const MAP_EVERY_MS = 120

const FEEL: ControlsOptions = {
  turn: 1.8,
  drag: 0.005,
  tilt: 1.2,
  moves: { turnLeft: ['arrowleft', 'q'], turnRight: ['arrowright', 'e'] },
}

export interface HallsNow {
  readonly seed: string
  readonly ring: ExhibitRing<HallsItem> | null
  /** The ids of the works that were reported in this visit. */
  readonly reported: ReadonlySet<string>
  /** The lines that the janitor may say. */
  readonly lines: readonly string[]
}

interface Links {
  readonly host: HallsHost
  /** Called with false when new halls begin to be built, and with true once they are ready to be shown. */
  readonly onStands: (stands: boolean) => void
  /** The canvas for the map. It is there only while the map is shown. */
  readonly map: RefObject<HTMLCanvasElement | null>
  readonly onPlace: (name: string) => void
  readonly onPick: (item: HallsItem) => void
  readonly onJanitor: (isNear: boolean) => void
  readonly onMapKey: () => void
}

export interface HallsWorld extends World<HallsNow> {
  talkToJanitor(): boolean
}

export function openHalls({ view, walk }: Kit, links: Links): HallsWorld {
  const { host, map, onPlace, onPick, onJanitor, onMapKey, onStands } = links
  let seed = 0
  let seedText: string | null = null
  let halls: HallsScene | null = null
  let janitor: Janitor | null = null
  let place = ''
  let isNear = false
  let mapAt = 0
  const talk = new Talk((line) => janitor?.say(line))
  const shown = new ShownInHeadset(view)

  const awayFromJanitor = () => {
    const at = janitor?.place()
    return at ? Math.hypot(at.x - player.at.x, at.z - player.at.z) : Number.POSITIVE_INFINITY
  }
  const talkToJanitor = () => awayFromJanitor() <= JANITOR_TALK_NEAR && talk.answer()
  /** Talks to the janitor. Also turns the player towards him, because his answer appears above his head. */
  const turnToJanitor = () => {
    const him = janitor?.place()
    if (!him || !talkToJanitor()) return false
    Object.assign(player.controls.look, { yaw: Math.atan2(player.at.x - him.x, player.at.z - him.z), pitch: 0 })
    return true
  }

  /** Returns the work that a ray has hit; null if it hit none, or if a wall is in the way. */
  const workAt = (from: Vector3, met: { object: Object3D; point: Vector3; distance: number } | null | undefined) => {
    if (!met) return null
    const way = met.point.clone().sub(from).normalize()
    return castRay(seed, from, way, met.distance - 0.2) ? null : (halls?.pictureOf(met.object) ?? null)
  }
  const eyes = new Vector3()
  const way = new Vector3()

  const start = () => ({ ...HALLS_START, yaw: firstLook(seed) })
  const player = walk({
    ...FEEL,
    start: start(),
    respawn: () => player.put(start()),
    speed: 3.2,
    // Puts the eyes at a height of 1.62 in the halls.
    lift: -0.08,
    move: (x, z, dx, dz) => hallsMove(seed, x, z, dx, dz),
    surface: (from, way, reach) => castRay(seed, from, way, reach),
    showsHands: () => view.drawn,
    keys: { m: onMapKey, g: () => void turnToJanitor() },
    pick(point, by) {
      const picture = view.pick(point, halls?.pictures ?? [], REACH)
      const him = janitor && view.pick(point, [janitor.body], REACH)
      const met = picture ?? him
      view.camera.getWorldPosition(eyes)
      // In a fight, a press is a blow and opens no picture, except for a click with the free mouse.
      if (met && by !== 'click' && player.fights?.isBlow(eyes, way.subVectors(met.point, eyes).normalize()))
        return false
      if (him && him.distance < (picture?.distance ?? REACH) && talkToJanitor()) return true
      const work = workAt(eyes, picture)
      if (!work) return false
      player.controls.freeMouse()
      onPick(work.exhibit)
      return true
    },
  })
  view.headset.point({
    long: 6,
    color: 0xc1a6f2,
    opacity: 0.55,
    onPress(ray: Raycaster) {
      ray.far = REACH
      const [met] = ray.intersectObjects([...(halls?.pictures ?? [])])
      shown.show(workAt(ray.ray.origin, met))
    },
  })

  const leave = () => {
    halls?.dispose()
    janitor?.dispose()
    halls = null
  }
  const enter = async (text: string) => {
    leave()
    view.drawn = false
    onStands(false)
    seedText = text
    seed = hallsSeedHash(text)
    const made = createHallsScene(view.scene, seed, host, view.touch)
    halls = made
    janitor = makeJanitor(view.scene, seed, JANITOR_START)
    player.put(start())
    const raised = made.raise(player.at.x, player.at.z)
    // Lets the graphics driver compile the shaders while the other chunks are built.
    view.renderer.compile(view.scene, view.camera)
    await raised
    await untilCompiled(view.renderer)
    // The player has left, or gone on to other halls.
    if (halls !== made) return
    view.drawn = true
    onStands(true)
  }

  return {
    talkToJanitor: turnToJanitor,
    update({ seed: wanted, ring, reported, lines }) {
      if (wanted !== seedText) void enter(wanted)
      halls?.show(ring, reported)
      talk.lines = lines
    },
    frame(dt, time) {
      player.step(dt, time)
      const { x, z, yaw } = player.at
      janitor?.tick(dt)
      const away = awayFromJanitor()
      talk.step(dt, away)
      const near = away <= JANITOR_TALK_NEAR && talk.lines.length > 0
      if (near !== isNear) onJanitor(near)
      isNear = near
      if (view.drawn) halls?.step(x, z, time)
      shown.step()
      if (map.current && time - mapAt > MAP_EVERY_MS) {
        mapAt = time
        drawHallsMap(map.current, seed, x, z, yaw)
      }
      const { bx, bz } = blockOf(x, z)
      const name = hallsPlaceName(bx, bz)
      if (name !== place) onPlace(name)
      place = name
    },
    end: leave,
  }
}
