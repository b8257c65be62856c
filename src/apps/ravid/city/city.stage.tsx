// The city without buttons and texts. ?view=plaza picks one of VIEWS, &apps=60 sets the number of apps, &map adds the
// small map, and ?x=0&y=1.7&z=23&yaw=0&pitch=0 puts the camera anywhere.
import { useEffect, useRef } from 'react'
import { APPS } from '#apps/apps.ts'
import { hashUnit } from '#common/seeded.ts'
import { hazeFrom, lightScene } from '#games/world3d/evening.ts'
import { openView, type View3d } from '#games/world3d/view.ts'
import { oasisApps } from '../data/apps.ts'
import { loadOasisPicture } from '../data/reader.ts'
import { layOutOasis, type OasisLayout } from '../layout/layout.ts'
import type { OasisApp } from '../layout/places.ts'
import { drawOasisMap } from './map.ts'
import { buildOasisScene } from './scene.ts'

const asked = new URLSearchParams(location.search)

const SITES =
  'Cedar notes,Tide tables,Lantern,Salt road,Kiln & Tide,Moss,Harbour radio,Ninefold,Paper boats,Late sun,Ridge walkers,Field guide'

/** Returns `many` apps: those of the desktop, and made-up sites for the rest. */
export function sampleApps(many: number): OasisApp[] {
  const known = oasisApps(APPS).slice(0, many)
  const names = SITES.split(',')
  const sites = Array.from({ length: many - known.length }, (_, at) => {
    const round = Math.floor(at / names.length)
    const name = `${names[at % names.length]}${round ? ` ${round + 1}` : ''}`
    return { id: `chain:${at}`, name, glyph: '⛓', note: 'a site on chain', district: 'network' }
  })
  return [...known, ...sites]
}

/** A few apps are busy, most are not. */
export const sampleActivity = (apps: readonly OasisApp[]): Record<string, number> =>
  Object.fromEntries(apps.map(({ id }) => [id, Math.floor(10 ** (hashUnit(id, 'busy') ** 2 * 5.4) - 1)]))

const SAMPLE_ADS = [
  ['Velmora Downhill: new snow tonight', 'alpine-taiga'],
  ['Kiln & Tide, stoneware by hand', 'frozen-sea'],
  ['Walk the salt road', 'desert'],
  ['Lanterns on the water, Friday', 'mangrove'],
].map(([alt = '', land]) => ({ key: alt, alt, image: `/land/${land}.jpg`, url: null, booked: false }))

type Spot = readonly [x: number, y: number, z: number]
const EYE = 1.7

type Look = (layout: OasisLayout) => readonly [from: Spot, to: Spot]

const plaza: Look = () => [
  [0, EYE, 23.5],
  [0, EYE + 1.6, 0],
]

const VIEWS: Readonly<Record<string, Look>> = {
  plaza,
  street: () => [
    [30, EYE, 44],
    [30, 6, -20],
  ],
  west: () => [
    [14, EYE, 0],
    [-60, 8, -9],
  ],
  hall: () => [
    [-7, EYE, -16],
    [-16, 7.5, -40],
  ],
  library: () => [
    [8, EYE, -16],
    [16, 6.5, -40],
  ],
  market: () => [
    [-8, EYE, 18],
    [-16, 4.6, 38],
  ],
  cafe: () => [
    [8, EYE, 18],
    [15, 4, 38],
  ],
  gate: ({ edge }) => [
    [4, EYE, 17 - edge],
    [0, 6, -edge],
  ],
  arena: ({ arena: { door } }) => [
    [door.x + 24 * door.nx + 6, EYE, door.z + 24 * door.nz],
    [door.x, 6, door.z],
  ],
  door: ({ buildings }) => {
    const { stand, door } = buildings.find(({ app }) => app.id === 'varnok') ?? {
      stand: { x: 0, z: 0 },
      door: { x: 0, z: 0 },
    }
    return [
      [stand.x, EYE, stand.z],
      [door.x, EYE + 1.7, door.z],
    ]
  },
  above: ({ bound }) => [
    [0.69 * bound, 0.74 * bound, 1.13 * bound],
    [0, 9, 0],
  ],
}

export function RavidCity() {
  const place = useRef<HTMLDivElement>(null)
  const map = useRef<HTMLCanvasElement>(null)
  useEffect(() => {
    if (!place.current) return
    const closed = new AbortController()
    let raised: Awaited<ReturnType<typeof raiseSampleCity>> | undefined
    const view = openCityView(place.current, (_, time) => raised?.city.tick(time))
    raiseSampleCity(view, Number(asked.get('apps') ?? 60), closed.signal).then(
      (stands) => {
        raised = stands
        look(stands)
        if (map.current)
          drawOasisMap(map.current, stands.layout, { x: 0, z: 23.5, yaw: 0, orbit: null }, [{ x: 12, z: -20 }])
      },
      (error) => closed.signal.aborted || console.error(error),
    )
    return () => {
      closed.abort()
      raised?.city.dispose()
      view.end()
    }
  }, [])
  return (
    <div ref={place} style={{ position: 'fixed', inset: 0 }}>
      {asked.has('map') && (
        <canvas ref={map} width={540} height={540} style={{ position: 'absolute', right: 8, top: 8, width: 180 }} />
      )}
      <style>{'.view-3d { display: block; width: 100%; height: 100% }'}</style>
    </div>
  )
}

/** Opens an empty view with the city's light. Throws if there is no 3D. */
export function openCityView(place: HTMLElement, frame: (dt: number, time: number) => void = () => {}): View3d {
  const view = openView(place, frame, { near: 0.1, far: 1800 })
  if (!view) throw new Error('There is no 3D here.')
  lightScene(view.scene)
  return view
}

/** Builds a made-up city in a view. Aborting `closed` stops the work. */
export async function raiseSampleCity(view: View3d, many: number, closed?: AbortSignal) {
  const apps = sampleApps(many)
  const layout = layOutOasis(apps, sampleActivity(apps))
  const city = await buildOasisScene(layout, loadOasisPicture, view, closed)
  city.billboards.show(SAMPLE_ADS)
  return { view, city, layout }
}

function look({ view, city, layout }: Awaited<ReturnType<typeof raiseSampleCity>>): void {
  const number = (name: string) => Number(asked.get(name) ?? 0)
  if (asked.has('x')) {
    view.camera.position.set(number('x'), Number(asked.get('y') ?? EYE), number('z'))
    view.camera.rotation.set(number('pitch'), number('yaw'), 0)
  } else {
    const name = asked.get('view') ?? 'plaza'
    const [from, to] = (VIEWS[name] ?? plaza)(layout)
    view.camera.position.set(...from)
    view.camera.lookAt(...to)
    if (name === 'above') hazeFrom(view.scene, Math.hypot(...from))
  }
  const ids = ['morvik', 'coins', 'varnok', 'ploove', 'mint', 'map', 'library', 'dravo', 'games']
  const now = performance.now()
  for (const [at, id] of ids.entries()) city.pulse(id, now + 900 - 260 * at)
  Object.assign(window, { ready: true, told: () => view.renderer.info.render })
}
