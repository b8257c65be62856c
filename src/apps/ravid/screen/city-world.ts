// The city as a world to walk in or to look at from above. Also shows new records on the network as beams of light.
import type { RefObject } from 'react'
import { Raycaster, Vector2 } from 'three'
import type { PressedBy } from '#games/first-person/controls.ts'
import type { Kit, World } from '#games/rooms/frame/world.ts'
import { hazeFrom, lightScene } from '#games/world3d/evening.ts'
import type { PicturePoint } from '#games/world3d/view.ts'
import { drawOasisMap } from '../city/map.ts'
import { buildOasisScene, type OasisScene } from '../city/scene.ts'
import { appOfRecord } from '../data/activity.ts'
import type { OasisAd } from '../data/ads.ts'
import type { NetworkRecord, OasisHost } from '../data/reader.ts'
import type { OasisLayout } from '../layout/layout.ts'
import { PLAZA_HALF } from '../layout/places.ts'
import { castOasisRay, oasisRayDistance, pickOasisTarget } from '../layout/rays.ts'
import { buildingAt, freeSpotNear, nearPlace, type OasisTarget, placeNameAt, slideMove } from '../layout/walking.ts'
import { Above } from './above.ts'
import { HouseNames } from './labels.ts'
import { recordWords } from './record-words.ts'
import { startRound } from './round.ts'
import { placeBefore, targetKey } from './targets.ts'

const START = { x: 0, z: PLAZA_HALF - 2.5, yaw: 0, pitch: 0.06 }
const SPEED = 4.2
const REACH = 900
const LOOK_EVERY_MS = 100
const MAP_EVERY_MS = 150
const ADS_TOLD_EVERY_MS = 1_000
const RECORDS_EVERY_MS = 4_000
const ADS_EVERY_MS = 60_000
/**
 * Of 20 new records, the last 8 are told and the first 12 are passed over, while `lastRecord`
 * still moves on to the newest id.
 */
const SHOWN_AT_ONCE = 8
/** How much of the flight must be over before the names of the houses appear, from 0 to 1. */
const LABELS_FROM = 0.55
const NO_APP = { name: 'The network', hue: 268 }

export interface CityNow {
  /** The city's plan; null until `useLayout` has made it. */
  readonly layout: OasisLayout | null
  readonly isAbove: boolean
}

export interface NewsLine {
  readonly text: string
  readonly hue: number
}

interface Links {
  readonly host: OasisHost
  /** `map` and `labels` are set only while they are on the page. */
  readonly map: RefObject<HTMLCanvasElement | null>
  readonly labels: RefObject<HTMLElement | null>
  readonly onStands: (stands: boolean) => void
  readonly onPlace: (name: string) => void
  /** Called with the house, gate or arena that the player stands in front of; null if there is none. */
  readonly onTarget: (target: OasisTarget | null) => void
  readonly onFar: (target: OasisTarget) => void
  readonly onOpen: (target: OasisTarget) => void
  readonly onEnter: (target: OasisTarget) => void
  readonly onAd: (ad: OasisAd) => void
  /**
   * Takes a function from the current view to the wanted one. The world only asks here; its own
   * `isAbove` changes when the answer arrives through `update`.
   */
  readonly onAbove: (change: (isAbove: boolean) => boolean) => void
  readonly onMapKey: () => void
  readonly onEscape: () => void
  readonly onNews: (line: NewsLine) => void
}

export interface CityWorld extends World<CityNow> {
  /** Puts the walker in front of a place. */
  goTo(target: OasisTarget): void
}

/**
 * Builds the world and returns its handles. `update` takes in the plan and the view from the
 * screen and starts the building, `frame` moves the player or the camera and then refreshes what
 * depends on their position, and the two rounds fetch records and ads on their own timers. They
 * share the variables below, so code that waits for an answer must check afterwards that the plan
 * or the scene is still the same one.
 */
export function openCity({ root, view, walk, company }: Kit, links: Links): CityWorld {
  const { host } = links
  const above = new Above(view)
  const ray = new Raycaster()
  const through = new Vector2()
  let layout: OasisLayout | null = null
  let city: OasisScene | null = null
  let names: HouseNames | null = null
  let raising = new AbortController()
  let isAbove = false
  let atHand: OasisTarget | null = null
  let place = ''
  // The time of the latest frame. `tell` runs between frames and needs it to start a beam on the
  // same clock that `city.tick` gets.
  let clock = 0
  let haze = 0
  let lookedAt = 0
  let mapAt = 0
  let toldAt = 0
  let lastRecord = 0
  let pulses = 0
  lightScene(view.scene)
  view.drawn = false

  const goTo = (target: OasisTarget) => {
    player.put(placeBefore(target))
    links.onAbove(() => false)
  }
  const handsUp = () => player.arms?.state.up ?? false

  // Relies on `pick` having just aimed `ray`. An ad counts only if it has a link and the ray meets
  // no part of the plan sooner: a billboard at 40 behind a wall at 30 gives null, and the press
  // then goes to the house.
  const adBefore = (plan: OasisLayout): OasisAd | null => {
    const met = city?.billboards.pick(ray, REACH)
    if (!met?.ad?.url) return null
    return met.distance < oasisRayDistance(plan, ray.ray.origin, ray.ray.direction, REACH) ? met.ad : null
  }
  const enter = (): boolean => {
    if (!atHand) return false
    // The player needs the mouse for the dialog or world that opens.
    player.controls.freeMouse()
    links.onEnter(atHand)
    return true
  }
  // Returns false if the press is left over, as with hands up on the ground or a place that is too
  // far away. An ad in front wins over a house. From above, a press on a place goes there; on the
  // ground it opens the place, but only from nearby.
  const pick = (point: PicturePoint, by: PressedBy): boolean => {
    if (!layout) return true
    if (by === 'pad') return enter()
    if (!isAbove && handsUp()) return false
    // The camera may have moved since the last drawn frame, and `setFromCamera` reads its world
    // matrix, so that matrix is brought up to date first.
    view.camera.updateWorldMatrix(true, false)
    ray.setFromCamera(through.set(point.x, point.y), view.camera)
    const ad = adBefore(layout)
    const target = pickOasisTarget(layout, ray.ray.origin, ray.ray.direction, REACH)
    if (ad) {
      player.controls.freeMouse()
      links.onAd(ad)
    } else if (isAbove) {
      if (target) goTo(target)
    } else if (target && nearPlace(target, player.at.x, player.at.z)) {
      player.controls.freeMouse()
      links.onOpen(target)
    } else {
      if (target) links.onFar(target)
      return false
    }
    return true
  }
  const player = walk({
    start: START,
    speed: SPEED,
    pick,
    move: (x, z, dx, dz) => (layout ? slideMove(layout, x, z, dx, dz) : { x, z }),
    surface: (from, way, reach) => layout && castOasisRay(layout, from, way, reach),
    showsHands: () => above.isThere && city !== null,
    respawn() {
      player.put(START)
      links.onAbove(() => false)
    },
    keys: {
      e: enter,
      enter,
      escape: links.onEscape,
      r: () => links.onAbove((now) => !now),
      m() {
        player.controls.freeMouse()
        links.onMapKey()
      },
    },
    walks: () => !isAbove,
    onDrag(dx) {
      if (isAbove) above.drag(dx)
      return isAbove
    },
    onZoom(by) {
      if (isAbove) above.zoom(by)
      return isAbove
    },
  })
  view.headset.point({
    long: 30,
    color: 0xffd08a,
    opacity: 0.6,
    onPress(pointed: Raycaster) {
      const { origin, direction } = pointed.ray
      const target = layout && pickOasisTarget(layout, origin, direction, REACH)
      if (target) goTo(target)
    },
  })

  // A record whose app has no house still gets its line of news, under `NO_APP`, but no beam.
  // `data-pulses` counts only the calls for which `pulse` returned a true value.
  const tell = ({ tag, record }: NetworkRecord, { buildings }: OasisLayout) => {
    const app = appOfRecord(tag, record)
    const house = buildings.find((one) => one.app.id === app)
    const { name, hue } = house ? { name: house.app.name, hue: house.hue } : NO_APP
    if (house && city?.pulse(house.app.id, clock)) root.dataset.pulses = String(++pulses)
    links.onNews({ text: `${name}: ${recordWords(tag, record)}`, hue })
  }
  const records = startRound(RECORDS_EVERY_MS, async () => {
    const plan = layout
    if (!plan || !city) return
    const known = lastRecord
    const page = await host.records(known)
    // The plan can change during the request. The answer is then dropped, or it would overwrite
    // the `lastRecord` that `update` has set back to 0.
    if (layout !== plan) return
    // The first request only asks for the id of the newest record.
    if (known) for (const one of page.records.slice(-SHOWN_AT_ONCE)) tell(one, plan)
    // If the first answer has 500 as its latest id, nothing is told and the next request passes
    // 500. An answer without an id keeps the old one.
    lastRecord = page.latest || known
  })
  const ads = startRound(ADS_EVERY_MS, async () => {
    const asked = city
    if (!asked) return
    const list = await host.ads()
    // A scene that was replaced during the request is already disposed. Its answer is dropped,
    // because the new scene starts a request of its own.
    if (city === asked) asked.billboards.show(list)
  })
  const rounds = [records, ads]
  let resting = true
  // The rounds run only while the world is active and a city stands. `rest(false)` runs a task at
  // once, so a new city asks for its ads without waiting a minute.
  const restRounds = () => {
    for (const round of rounds) round.rest(resting || !city)
  }

  const takeDown = () => {
    raising.abort()
    city?.dispose()
    city = null
    view.drawn = false
    restRounds()
  }
  const raise = async (plan: OasisLayout) => {
    takeDown()
    links.onStands(false)
    raising = new AbortController()
    const { signal } = raising
    names = new HouseNames(plan)
    // There may be a house now where the player stands.
    const free = freeSpotNear(plan, player.at.x, player.at.z)
    if (free.x !== player.at.x || free.z !== player.at.z) player.put({ ...free })
    try {
      city = await buildOasisScene(plan, host.picture, view, signal)
    } catch (error) {
      // The build was stopped by `takeDown`, for a newer plan or at the end, so this error is
      // expected.
      if (signal.aborted) return
      throw error
    }
    view.drawn = true
    links.onStands(true)
    restRounds()
  }

  const drawMap = (plan: OasisLayout, time: number) => {
    if (!links.map.current || time - mapAt < MAP_EVERY_MS) return
    mapAt = time
    const orbit = isAbove ? above.orbit : null
    drawOasisMap(links.map.current, plan, { ...player.at, orbit }, company?.room.lastPeople.current ?? [])
  }
  /** Writes into data attributes which ads are shown, and where an ad can be pressed, for tests. */
  const markAds = ({ billboards }: OasisScene, time: number) => {
    if (time - toldAt < ADS_TOLD_EVERY_MS) return
    toldAt = time
    const aim = billboards.aim(view.camera)
    root.dataset.ads = JSON.stringify(billboards.showing())
    // Turns a range from -1 to 1, with y upwards, into shares of the picture counted from the top
    // left: an aim of 0.5, 0.5 is written as 0.750,0.250.
    root.dataset.adAt = aim ? `${((aim.x + 1) / 2).toFixed(3)},${((1 - aim.y) / 2).toFixed(3)},${aim.key}` : ''
  }
  const nameHouses = () => {
    const labels = links.labels.current
    if (!labels) return
    if (isAbove && above.flown >= LABELS_FROM) names?.place(labels, view.camera)
    else if (!labels.hidden) labels.hidden = true
  }
  const look = (plan: OasisLayout, time: number) => {
    if (time - lookedAt < LOOK_EVERY_MS) return
    lookedAt = time
    const { x, z } = player.at
    const target = isAbove ? null : buildingAt(plan, x, z)
    if (targetKey(target) !== targetKey(atHand)) links.onTarget(target)
    atHand = target
    const name = isAbove ? 'Over the Ravid' : placeNameAt(plan, x, z)
    if (name !== place) links.onPlace(name)
    place = name
  }

  return {
    goTo,
    update(now) {
      if (now.isAbove !== isAbove) {
        isAbove = now.isAbove
        above.depart()
        if (isAbove && now.layout) above.fit(now.layout.bound)
        // Release all keys, because they have other meanings in the new view.
        player.controls.rest(false)
        if (isAbove) player.controls.freeMouse()
      }
      if (now.layout === layout) return
      layout = now.layout
      lastRecord = 0
      if (layout) void raise(layout)
    },
    frame(dt, time) {
      clock = time
      if (view.headset.on && isAbove) links.onAbove(() => false)
      if (isAbove && !view.headset.on) {
        above.look(dt)
        company?.frame(dt)
      } else player.step(dt, time)
      if (!view.headset.on) above.fly(dt)
      // `flown` is the share of the current flight, so it is turned round for the way down. With a
      // distance of 400 and a quarter flown, the haze is set for 100 on the way up and for 300 on
      // the way down.
      const away = above.distance * (isAbove ? above.flown : 1 - above.flown)
      if (away !== haze) hazeFrom(view.scene, away)
      haze = away
      if (!layout || !city) return
      look(layout, time)
      nameHouses()
      drawMap(layout, time)
      city.tick(time)
      markAds(city, time)
    },
    rest(on) {
      resting = on
      restRounds()
    },
    end: takeDown,
  }
}
