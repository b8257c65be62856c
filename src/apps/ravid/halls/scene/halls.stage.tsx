// A hall without the buttons on the screen. ?from=wall looks at a wall, ?things=41 sets the number of entries.
import { useEffect, useRef } from 'react'
import { openView, type View3d } from '#games/world3d/view.ts'
import type { SumarisNode } from '../../data/level.ts'
import { loadOasisPicture } from '../../data/reader.ts'
import { buildHall } from '../hall.ts'
import { buildHallScene, lightHall } from './hall-scene.ts'

const asked = new URLSearchParams(location.search)

const door = (label: string, n: number): SumarisNode => ({ id: label, label, kind: 'cluster', at: label, n })
const thing = (label: string, img?: string): SumarisNode => ({
  id: label,
  label,
  kind: 'item',
  open: 'https://a.example',
  ...(img && { img: `/land/${img}.jpg` }),
})

const THINGS = [
  door('General', 1204),
  thing('Boreal forest', 'boreal-forest'),
  door('Ridge walkers', 86),
  thing('Who left a ladder on parcel 88? It has been leaning there since Tuesday.'),
  thing('The frozen sea', 'frozen-sea'),
  door('Market talk', 412),
  thing('The net is the people who answer.'),
  door('Night shift', 37),
  door('Builders', 230),
  thing('Acacia', 'savanna'),
  thing('Mangrove at noon', 'mangrove'),
  thing('A dune, walked twice', 'dune-sea'),
]

export const sampleHall = (many = THINGS.length) => {
  const nodes = Array.from({ length: many }, (_, at) => THINGS[at % THINGS.length] ?? thing('Nothing'))
  const links = [
    [0, 5],
    [1, 4],
    [2, 7],
  ]
  const level = { at: 'varnok', title: 'Varnok', trail: [], more: 3, nodes, links }
  return buildHall(level, 1, { back: 'Out to the city', lobby: 'Varnok' })
}

export function HallOfDoors() {
  const place = useRef<HTMLDivElement>(null)
  useEffect(() => {
    if (!place.current) return
    const hall = sampleHall(Number(asked.get('things') ?? THINGS.length))
    const scene = buildHallScene(hall, 205, { of: ({ node }) => node.img ?? null, load: loadOasisPicture })
    const view = openView(place.current, (_, time) => scene.tick(time), { fov: 72 })
    if (view) {
      lightHall(view.scene, 205)
      view.scene.add(scene.group)
      const end = hall.length / 2
      const atWall = asked.get('from') === 'wall'
      view.camera.position.set(atWall ? -1 : 0, 1.65, atWall ? end - 8.4 : end - 2)
      view.camera.lookAt(atWall ? 6 : 0, 1.8, atWall ? end - 10 : 0)
      Object.assign(window, { ready: true, told: () => view.renderer.info.render })
    }
    return () => {
      scene.dispose()
      view?.end()
    }
  }, [])
  return (
    <div ref={place} style={{ position: 'fixed', inset: 0 }}>
      <style>{'.view-3d { display: block; width: 100%; height: 100% }'}</style>
    </div>
  )
}

/** Returns how much the graphics card holds after the first hall and after the last one, to find leaks. */
export function walkThroughHalls({ scene, camera, renderer }: View3d, many: number) {
  const left = Array.from({ length: many }, (_, at) => {
    const hall = buildHallScene(sampleHall(2 + (at % 40)), 7 * at)
    scene.add(hall.group)
    renderer.render(scene, camera)
    hall.dispose()
    return { ...renderer.info.memory }
  })
  return { first: left[0], last: left.at(-1) }
}
