// The halls without buttons and texts. ?x=6&z=6&yaw=2.3&pitch=0.1 sets the place and the direction to look, ?seed=
// picks the halls, ?map shows the map.
import { useEffect, useRef } from 'react'
import { openView } from '#games/world3d/view.ts'
import type { HallsItem } from '../exhibits/exhibit.ts'
import { ExhibitRing } from '../exhibits/ring.ts'
import { hallsSeedHash } from '../layout.ts'
import { createHallsScene } from './halls-scene.ts'
import { drawHallsMap } from './map.ts'

const asked = new URLSearchParams(location.search)
const number = (name: string, otherwise: number) => Number(asked.get(name) ?? otherwise)

const PICTURES = 'alpine-taiga badlands boreal-forest cloud-forest desert dune-sea frozen-sea glacier mangrove savanna'
const WORDS = [
  ['Lena', 'Seven swifts over the yard tonight. Last year there were two.'],
  ['Kofi', 'Whoever left a ladder on parcel 88: it has a robin in it now. Leave it there.'],
  ['Ada', 'https://example.com/a/very/long/address/that/has/no/room/in/one/line/and/goes/on'],
] as const

const id = (at: number) => ((at * 0x9e3779b9) >>> 0).toString(16).padStart(8, '0')

export const SAMPLE_WORKS: readonly HallsItem[] = [
  ...PICTURES.split(' ').flatMap((name, at) =>
    [0, 1, 2].map(
      (copy): HallsItem => ({ id: id(3 * at + copy + 1), kind: 'picture', imageUrls: [`/land/${name}.jpg`] }),
    ),
  ),
  ...WORDS.flatMap(([author, text], at) =>
    [0, 1, 2].map(
      (copy): HallsItem => ({
        id: id(60 + 3 * at + copy),
        kind: 'post',
        text,
        author,
        number: 1204 + at,
        from: 'Morvik',
        when: 1_796_000_000_000,
      }),
    ),
  ),
]

export function Galleries() {
  const place = useRef<HTMLDivElement>(null)
  const map = useRef<HTMLCanvasElement>(null)
  useEffect(() => {
    if (!place.current) return
    const seed = hallsSeedHash(asked.get('seed') ?? '')
    const x = number('x', 6)
    const z = number('z', 6)
    const yaw = number('yaw', 0.75 * Math.PI - 0.06)
    const view = openView(place.current, (_, now) => halls?.step(x, z, now), { fov: 72, far: 90 })
    const host = { picture: async (address: string) => address }
    const halls = view && createHallsScene(view.scene, seed, host, view.touch)
    halls?.show(new ExhibitRing(SAMPLE_WORKS), new Set())
    view?.rig.position.set(x, 0, z)
    view?.camera.position.set(0, 1.62, 0)
    view?.camera.rotation.set(number('pitch', 0), yaw, 0)
    if (map.current) drawHallsMap(map.current, seed, x, z, yaw)
    return () => {
      halls?.dispose()
      view?.end()
    }
  }, [])
  return (
    <div ref={place} style={{ position: 'fixed', inset: 0 }}>
      <style>{'.view-3d { display: block; width: 100%; height: 100% }'}</style>
      {asked.has('map') && (
        <canvas ref={map} width={440} height={440} style={{ position: 'absolute', right: 8, top: 8, width: 220 }} />
      )}
    </div>
  )
}
