// Builds the arena as a 3D scene: the floor, the wall, the stands, banners, fires, and the ring that players must stay
// inside.
import {
  AmbientLight,
  CircleGeometry,
  CylinderGeometry,
  DirectionalLight,
  DoubleSide,
  Fog,
  Group,
  HemisphereLight,
  MeshLambertMaterial,
  RingGeometry,
  type Scene,
} from 'three'
import { mulberry32 } from '#common/seeded.ts'
import { skyDome } from '#games/world3d/evening.ts'
import { lying, Pieces, placeAt } from '#games/world3d/merge.ts'
import { type Pen, paintedTexture } from '#games/world3d/painting.ts'
import { belongings } from '#games/world3d/track.ts'
import { ARENA_FLOOR_RADIUS, ARENA_GATE_WIDTH, ARENA_WALL_HEIGHT } from '../floor.ts'
import type { RingCircle } from '../ring.ts'
import { banners } from './banners.ts'
import { closingRing } from './closing-ring.ts'
import { braziers } from './fires.ts'
import { gate, portcullis } from './gate.ts'
import { addObstacles, SUN, shadows } from './obstacles.ts'
import { inside, stands } from './stands.ts'
import { type PaintedStone, stone } from './stone.ts'

export function lightArena(scene: Scene): void {
  scene.fog = new Fog('#6a4a66', 90, 420)
  const sun = new DirectionalLight('#ffcf9e', 1.25)
  sun.position.set(...SUN)
  scene.add(new HemisphereLight('#ffe4c8', '#3e3250', 1.05), sun, new AmbientLight(0xffffff, 0.28))
}

interface ArenaScene {
  group: Group
  /** Shows where the ring is, and where it goes next. */
  ring(now: RingCircle | null, next: RingCircle | null): void
  gate(isShut: boolean): void
  /** Call this for each frame, with the time in milliseconds and the seconds since the last frame. */
  tick(time: number, dt: number): void
  dispose(): void
}

export function buildArenaScene(): ArenaScene {
  const { track, free } = belongings()
  const group = new Group().add(skyDome(600, track))
  const lit: PaintedStone = (size, repeat, painter, more = {}) =>
    track(
      new MeshLambertMaterial({
        map: track(paintedTexture(...size, painter, { repeat, sharp: 8 })),
        vertexColors: true,
        ...more,
      }),
    )
  const pieces = new Pieces(track)
  const sand = lit([512, 512], [12, 12], paintSand)
  pieces.add(lying(new CircleGeometry(ARENA_FLOOR_RADIUS + 0.2, 72)), sand)

  const gap = Math.asin(ARENA_GATE_WIDTH / 2 / ARENA_FLOOR_RADIUS)
  const wall = lit([256, 256], [48, 1], stone(21, 28, 0.62), { side: DoubleSide })
  const around = [gap, Math.PI * 2 - 2 * gap] as const
  pieces
    .add(
      new CylinderGeometry(ARENA_FLOOR_RADIUS, ARENA_FLOOR_RADIUS, ARENA_WALL_HEIGHT, 144, 4, true, ...around),
      { color: '#ffffff', foot: 0.5, skin: wall },
      placeAt(0, ARENA_WALL_HEIGHT / 2, 0),
    )
    .add(
      new CylinderGeometry(ARENA_FLOOR_RADIUS - 0.12, ARENA_FLOOR_RADIUS - 0.12, 0.85, 96, 1, true),
      { color: '#a98a6c', skin: track(new MeshLambertMaterial({ vertexColors: true, side: DoubleSide })) },
      placeAt(0, ARENA_WALL_HEIGHT - 0.42, 0),
    )
    .add(
      lying(new RingGeometry(ARENA_FLOOR_RADIUS - 0.12, ARENA_FLOOR_RADIUS + 3.6, 96)),
      { color: '#b39a80' },
      placeAt(0, ARENA_WALL_HEIGHT, 0),
    )
  pieces.add(new CylinderGeometry(53.6, 53.6, 18.5, 96, 1, true), { color: '#8a6a64', foot: 0.6 }, placeAt(0, 9.25, 0))
  // The inner side of the wall behind the stands, above the last row of seats.
  pieces.add(inside(53.5, 2.5), { color: '#c4a58c', foot: 0.6 }, placeAt(0, 17.25, 0))
  stands(group, track)
  gate(pieces, lit, track)
  banners(group, track)
  addObstacles(pieces, lit)
  group.add(pieces.group())
  shadows(group, track)
  const flames = braziers(group, track)
  const grille = portcullis(track)
  group.add(grille)
  const ring = closingRing(track)
  group.add(ring.group)
  /** How far the gate is shut, from 0 to 1. */
  let shut = 0
  let wanted = 0
  return {
    group,
    ring: ring.show,
    gate(isShut) {
      wanted = isShut ? 1 : 0
    },
    tick(time, dt) {
      for (const [i, flame] of flames.entries())
        flame.scale.y = 0.8 + 0.25 * Math.sin(time / 90 + 1.7 * i) + 0.1 * Math.sin(time / 37 + i)
      ring.tick(time)
      shut += (wanted - shut) * Math.min(1, 5 * dt)
      grille.position.y = 9 - 6 * shut
      grille.visible = shut > 0.02
    },
    dispose() {
      group.removeFromParent()
      free()
    },
  }
}

function paintSand(pen: Pen): void {
  const next = mulberry32(11)
  pen.fillStyle = '#ead0ac'
  pen.fillRect(0, 0, 512, 512)
  for (let speck = 0; speck < 9000; speck++) {
    pen.fillStyle = `hsl(32 ${35 + 20 * next()}% ${60 + 22 * next()}% / ${0.2 + 0.3 * next()})`
    const size = 1 + 2 * next()
    pen.fillRect(next() * 512, next() * 512, size, size)
  }
  pen.strokeStyle = 'rgb(120 84 60 / 0.07)'
  pen.lineWidth = 2
  for (let line = 0; line < 26; line++) {
    const y = (line + 0.5) * (512 / 26)
    pen.beginPath()
    for (let x = 0; x <= 512; x += 8) pen.lineTo(x, y + 5 * Math.sin((x / 512) * Math.PI * 4 + line * 2.4))
    pen.stroke()
  }
}
