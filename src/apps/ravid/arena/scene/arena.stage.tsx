// The arena without buttons and texts. ?view=fight and ?view=stands also show the ring.
import { useEffect, useRef } from 'react'
import { openView } from '#games/world3d/view.ts'
import { drawArenaMap } from '../map.ts'
import { ringAt } from '../ring.ts'
import { buildArenaScene, lightArena } from './arena-scene.ts'

type Spot = readonly [x: number, y: number, z: number]

const VIEWS: Record<'entry' | 'fight' | 'stands', readonly [from: Spot, to: Spot]> = {
  entry: [
    [0, 1.7, 37],
    [0, 3.4, 0],
  ],
  fight: [
    [0.3, 1.7, 12.6],
    [0.5, 2.3, -10],
  ],
  stands: [
    [-24, 7.7, 33.5],
    [6, 0, -6],
  ],
}

const asked = new URLSearchParams(location.search).get('view')
const view = asked === 'fight' || asked === 'stands' ? asked : 'entry'

const ROUND = [
  [0, -3, -2, 24, 2],
  [60_000, -6, 2, 13, 4],
] as const

export function ArenaFloor() {
  const place = useRef<HTMLDivElement>(null)
  const map = useRef<HTMLCanvasElement>(null)
  useEffect(() => {
    if (!place.current) return
    const arena = buildArenaScene()
    const ring = view === 'entry' ? null : ringAt(ROUND, 1)
    arena.ring(ring, ring?.next ?? null)
    arena.gate(view !== 'entry')
    const shown = openView(place.current, (dt, time) => arena.tick(time, dt), { fov: 72, far: 900 })
    if (shown) {
      lightArena(shown.scene)
      shown.scene.add(arena.group)
      const [from, to] = VIEWS[view]
      shown.camera.position.set(...from)
      shown.camera.lookAt(...to)
      Object.assign(window, { ready: true, told: () => shown.renderer.info.render })
      if (map.current) drawArenaMap(map.current, from[0], from[2], 0, ring)
    }
    return () => {
      arena.dispose()
      shown?.end()
    }
  }, [])
  return (
    <div ref={place} style={{ position: 'fixed', inset: 0 }}>
      <style>{'.view-3d { display: block; width: 100%; height: 100% }'}</style>
      <canvas ref={map} width={360} height={360} style={{ position: 'absolute', right: 8, top: 8, width: 180 }} />
    </div>
  )
}
