// Moves the player through the halls of an app's house, and handles doors and presses.
import { Vector3 } from 'three'
import type { Kit, World } from '#games/rooms/frame/world.ts'
import type { OasisHost } from '../../data/reader.ts'
import type { HallPlace, HallSlot, InsideHall } from '../hall.ts'
import { buildHallScene, type HallScene, lightHall } from '../scene/hall-scene.ts'
import { type HallTarget, hallDoorwayAt, hallFacing, hallRayHit, hallSlide, hallSpawn } from '../walking.ts'

const SPEED = 3.4
const PITCH = 0.04
/**
 * The greatest distance from which something can be pressed. It is shorter while the player's hands are up, because
 * most presses are blows then.
 */
const REACH = { up: 14, away: 40 }
/** How far from the app's door the player is put after going through it. */
const BEFORE_APP = 1.2
const LOOK_EVERY_MS = 100
const WAYS = ['ahead', 'back', 'left', 'right'] as const

export interface HallsNow {
  /** Null until the next hall has been read. */
  readonly hall: InsideHall | null
  /** The hall that the player has just left by going back; null if they came in another way. */
  readonly cameFrom: HallPlace | null
  /** Whether a press has opened a card. Walking on closes it. */
  readonly isOpened: boolean
}

interface Links {
  readonly host: Pick<OasisHost, 'picture' | 'itemPicture'>
  readonly hue: number
  readonly onAct: (target: HallTarget) => void
  readonly onFacing: (target: HallTarget | null) => void
  readonly onPicture: (slot: HallSlot, address: string) => void
  readonly onClose: () => void
}

const isSame = (one: HallTarget | null, other: HallTarget | null): boolean =>
  one?.slot === other?.slot && one?.back === other?.back && one?.app === other?.app

export function openHallsOf({ root, view, walk }: Kit, links: Links): World<HallsNow> {
  const { host, hue, onAct, onFacing, onClose } = links
  let hall: InsideHall | null = null
  let scene: HallScene | null = null
  let facing: HallTarget | null = null
  /** True while the next hall is not there yet. */
  let isLeaving = true
  let isOpened = false
  let drawn = 0
  let lookedAt = 0
  const eyes = new Vector3()
  const way = new Vector3()
  lightHall(view.scene, hue)

  const act = (target: HallTarget) => {
    // The player needs the mouse for a card or the app, but not for a door that leads out of the hall.
    if (!target.back && !target.slot?.to) player.controls.freeMouse()
    onAct(target)
  }
  const actOnFacing = () => {
    if (facing && !isLeaving) act(facing)
    return facing !== null
  }
  const reach = (): number => {
    const { clientWidth, clientHeight } = view.canvas
    // An upright phone that looks along the hall shows no doors or frames within the shorter distance, so always use
    // the longer one.
    const isUpright = clientHeight > clientWidth
    return player.arms?.state.up && !isUpright ? REACH.up : REACH.away
  }
  const player = walk({
    start: { x: 0, z: 0 },
    speed: SPEED,
    lift: -0.05,
    move: (x, z, dx, dz) => (hall ? hallSlide(hall, x, z, dx, dz) : { x, z }),
    surface: (from, way, reach) => hall && hallRayHit(hall, from, way, reach),
    respawn: () => hall && player.put({ ...hallSpawn(hall, null), pitch: PITCH }),
    keys: { e: actOnFacing, enter: actOnFacing, escape: onClose },
    pick(point, by) {
      if (by === 'pad') return actOnFacing()
      if (!scene || isLeaving) return false
      const met = view.pick(point, scene.pickables, reach())
      if (
        !met ||
        player.fights?.isBlow(view.camera.getWorldPosition(eyes), way.subVectors(met.point, eyes).normalize())
      )
        return false
      const target = scene.targetOf(met.object)
      if (target) act(target)
      return target !== null
    },
  })

  const enter = (next: InsideHall, cameFrom: HallPlace | null) => {
    scene?.dispose()
    hall = next
    facing = null
    drawn = 0
    root.dataset.pictures = '0'
    scene = buildHallScene(next, hue, {
      of: ({ node }) => host.itemPicture(node),
      load: host.picture,
      onHung(slot, address) {
        root.dataset.pictures = String(++drawn)
        links.onPicture(slot, address)
      },
    })
    view.scene.add(scene.group)
    player.put({ ...hallSpawn(next, cameFrom), pitch: PITCH })
  }

  const isPushing = () => {
    const { stick, isHeld } = player.controls
    return stick.x !== 0 || stick.y !== 0 || WAYS.some(isHeld)
  }
  const goThrough = (target: HallTarget) => {
    player.controls.rest(false)
    // The app's own door doesn't lead out of the hall, so put the player back in front of it.
    if (target.app && hall) player.put({ x: player.at.x, z: BEFORE_APP - hall.length / 2 })
    else isLeaving = true
    act(target)
  }

  return {
    update(now) {
      isOpened = now.isOpened
      isLeaving = now.hall === null
      if (now.hall && now.hall !== hall) enter(now.hall, now.cameFrom)
    },
    frame(dt, time) {
      player.step(isLeaving ? 0 : dt, time)
      scene?.tick(time)
      if (!hall || isLeaving) return
      const { x, z, yaw } = player.at
      if (isOpened && isPushing()) onClose()
      const passed = hallDoorwayAt(hall, x, z)
      if (passed) goThrough(passed)
      if (time - lookedAt < LOOK_EVERY_MS) return
      lookedAt = time
      const seen = hallFacing(hall, x, z, yaw)
      if (!isSame(seen, facing)) onFacing(seen)
      facing = seen
    },
    end: () => scene?.dispose(),
  }
}
