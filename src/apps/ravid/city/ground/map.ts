// Paints the map of the ground: roads, lots and gardens, the long shadows of the evening, and the light in front of
// doors.
import type { DataTexture } from 'three'
import type { Breathe } from '#common/clock.ts'
import { SUN, TONES } from '#games/world3d/evening.ts'
import { hsl, type Pen, paintedInStrips, parkMiller } from '#games/world3d/painting.ts'
import { lotsByRing, type OasisBuilding, type OasisLayout } from '../../layout/layout.ts'
import { LOT_PITCH, LOT_SIZE, PLAZA_HALF, PLAZA_OUTER_R, ROAD_WIDTH } from '../../layout/places.ts'

const MAP_SIZE = 2048
/** How wide the pavement is between a lot's border and its grass. */
export const PAVEMENT = 1.6
/** The greatest length of a shadow. The sun is so low that real shadows would cover the whole city. */
const SHADOW_REACH = 17

/** `half` is half the side of the square that the map covers. */
export const groundMap = (layout: OasisLayout, half: number, breathe: Breathe): Promise<DataTexture> =>
  paintedInStrips(
    MAP_SIZE,
    MAP_SIZE,
    (pen, top, end) => paintGroundMap(pen, [top, end], layout, half, breathe),
    { sharp: 8 },
    breathe,
  )

/** The farthest that anything painted for a lot reaches from the lot's middle, in the city's units. */
const LOT_REACH = 60

/** Paints what can be seen between two rows. */
async function paintGroundMap(
  pen: Pen,
  [top, end]: readonly [number, number],
  layout: OasisLayout,
  half: number,
  breathe: Breathe,
): Promise<void> {
  const scale = MAP_SIZE / (2 * half)
  const isSeen = ({ cz }: { cz: number }) =>
    (cz + LOT_REACH + half) * scale > top && (cz - LOT_REACH + half) * scale < end
  const next = parkMiller(11)
  pen.fillStyle = TONES.sand
  pen.fillRect(0, 0, MAP_SIZE, MAP_SIZE)
  for (let speck = 0; speck < 9000; speck++) {
    const x = next() % MAP_SIZE
    const last = next()
    const y = last % MAP_SIZE
    pen.fillStyle = last % 3 ? 'rgb(255 226 184 / 0.14)' : 'rgb(120 70 60 / 0.12)'
    if (y + 3 > top && y < end) pen.fillRect(x, y, 3, 3)
    if (speck % 250 === 0) await breathe()
  }
  // From here on, everything is in the city's own units.
  pen.translate(half * scale, half * scale)
  pen.scale(scale, scale)
  const { edge, rings, buildings } = layout
  const box = (color: string, x: number, z: number, width: number, depth = width) => {
    pen.fillStyle = color
    pen.fillRect(x, z, width, depth)
  }

  box(TONES.asphalt, -edge, -edge, 2 * edge)
  box(TONES.road, -ROAD_WIDTH / 2, -half, ROAD_WIDTH, 2 * half)
  box(TONES.road, -half, -ROAD_WIDTH / 2, 2 * half, ROAD_WIDTH)

  const at = new Map(buildings.map((building) => [`${building.i},${building.j}`, building]))
  for (const { i, j, cx, cz } of lotsByRing(rings)) {
    const building = at.get(`${i},${j}`)
    const x = i * LOT_PITCH + 4
    const z = j * LOT_PITCH + 4
    box(TONES.pavement, x, z, LOT_SIZE)
    const inner = LOT_SIZE - 2 * PAVEMENT
    box(building?.lot ? TONES.sandLight : TONES.grass, x + PAVEMENT, z + PAVEMENT, inner)
    if (building?.lot) {
      pen.strokeStyle = 'rgb(255 248 230)'
      pen.lineWidth = 0.3
      pen.setLineDash([1.4, 1])
      pen.strokeRect(x + 3, z + 3, LOT_SIZE - 6, LOT_SIZE - 6)
      pen.setLineDash([])
    } else paintGarden(isSeen({ cz }) ? pen : null, next, cx, cz, inner / 2 - 0.4, building)
    await breathe()
  }

  box(TONES.plaza, -PLAZA_HALF, -PLAZA_HALF, 2 * PLAZA_HALF)
  disc(pen, 0, 0, PLAZA_OUTER_R + 4.5, TONES.stone)
  pen.strokeStyle = TONES.joint
  pen.lineWidth = 0.16
  for (const radius of [12, 13.5]) {
    pen.beginPath()
    pen.arc(0, 0, radius, 0, Math.PI * 2)
    pen.stroke()
  }
  const houses = buildings.filter((building) => !building.lot && isSeen(building))
  for (const house of houses) {
    paintShadow(pen, house)
    await breathe()
  }
  for (const { x, z } of layout.palms) paintPalmShadow(pen, x, z)
  for (const house of houses) {
    paintDoorLight(pen, house)
    await breathe()
  }
}

function disc(pen: Pen | null, x: number, z: number, radius: number, color: string | CanvasGradient): void {
  if (!pen) return
  pen.fillStyle = color
  pen.beginPath()
  pen.arc(x, z, radius, 0, Math.PI * 2)
  pen.fill()
}

/**
 * Paints shrubs, flowers in the house's colour, and a path to the door. A lot without a house becomes a park. Without a
 * pen, this only takes the same numbers from `next`, so that the other gardens stay as they are.
 */
function paintGarden(
  pen: Pen | null,
  next: () => number,
  cx: number,
  cz: number,
  reach: number,
  building?: OasisBuilding,
): void {
  const spot = () => (((next() % 1000) / 1000) * 2 - 1) * reach
  for (let bush = 0; bush < 26; bush++) {
    const tone = next() % 3 ? 'rgb(72 92 50 / 0.45)' : 'rgb(170 168 86 / 0.35)'
    disc(pen, cx + spot(), cz + spot(), 0.5 + (next() % 10) / 9, tone)
  }
  if (!building) {
    if (pen) paintPark(pen, cx, cz, reach)
    return
  }
  const { door, hue } = building
  const from = [door.x, door.z] as const
  const long = 11 - Math.abs((door.x - cx) * door.nx + (door.z - cz) * door.nz)
  const to = [door.x + door.nx * long, door.z + door.nz * long] as const
  const side = 1.9
  if (pen) pen.fillStyle = TONES.pavement
  pen?.fillRect(
    Math.min(from[0], to[0]) - Math.abs(door.nz) * side,
    Math.min(from[1], to[1]) - Math.abs(door.nx) * side,
    Math.abs(to[0] - from[0]) + Math.abs(door.nz) * 2 * side,
    Math.abs(to[1] - from[1]) + Math.abs(door.nx) * 2 * side,
  )
  for (let flower = 0; flower < 40; flower++) {
    const along = 0.3 + ((next() % 100) / 100) * (long - 2)
    const across = (side + 0.35 + (next() % 100) / 140) * (flower % 2 ? 1 : -1)
    const x = door.x + door.nx * along + door.nz * across
    const z = door.z + door.nz * along - door.nx * across
    disc(pen, x, z, 0.17, flower % 5 ? hsl(hue, 0.65, 0.62) : '#fff0d0')
  }
}

/** A lot that nobody has built on yet: two paths that cross, and a round bed. */
function paintPark(pen: Pen, cx: number, cz: number, reach: number): void {
  pen.fillStyle = TONES.sandLight
  pen.fillRect(cx - 0.8, cz - reach, 1.6, 2 * reach)
  pen.fillRect(cx - reach, cz - 0.8, 2 * reach, 1.6)
  disc(pen, cx, cz, 3.6, TONES.sandLight)
  disc(pen, cx, cz, 2.3, TONES.grassDark)
  for (let flower = 0; flower < 18; flower++) {
    const angle = flower * 2.4
    const out = 0.45 * Math.sqrt(flower)
    disc(pen, cx + Math.cos(angle) * out, cz + Math.sin(angle) * out, 0.24, flower % 3 ? '#ff9f9a' : '#fff0d0')
  }
}

function paintShadow(pen: Pen, { cx, cz, w, d, h }: OasisBuilding): void {
  const flat = Math.hypot(SUN[0], SUN[2])
  const sx = -SUN[0] / flat
  const sz = -SUN[2] / flat
  const reach = Math.min(h * 1.1, SHADOW_REACH)
  const x = w / 2
  const z = d / 2
  const start = Math.abs(sx) * x + Math.abs(sz) * z
  const fade = pen.createLinearGradient(cx, cz, cx + sx * (start + reach), cz + sz * (start + reach))
  fade.addColorStop(0, 'rgb(52 28 74 / 0.6)')
  fade.addColorStop(start / (start + reach), 'rgb(52 28 74 / 0.55)')
  fade.addColorStop(1, 'rgb(52 28 74 / 0)')
  pen.fillStyle = fade
  const far = sx * reach
  const wide = sz * reach
  // The shadow is the outline of the house, stretched away from the sun.
  pen.beginPath()
  pen.moveTo(cx - x, cz - z)
  pen.lineTo(cx + x, cz - z)
  pen.lineTo(cx + x + far, cz - z + wide)
  pen.lineTo(cx + x + far, cz + z + wide)
  pen.lineTo(cx - x + far, cz + z + wide)
  pen.lineTo(cx - x, cz + z)
  pen.fill()
  // The ground is darker along the walls.
  for (const [grown, alpha] of [
    [1.5, 0.08],
    [1, 0.12],
    [0.55, 0.18],
  ] as const) {
    pen.fillStyle = `rgb(46 26 60 / ${alpha})`
    pen.fillRect(cx - x - grown, cz - z - grown, w + 2 * grown, d + 2 * grown)
  }
}

function paintPalmShadow(pen: Pen, x: number, z: number): void {
  const flat = Math.hypot(SUN[0], SUN[2])
  const sx = -SUN[0] / flat
  const sz = -SUN[2] / flat
  pen.strokeStyle = 'rgb(66 36 80 / 0.32)'
  pen.lineWidth = 0.4
  pen.lineCap = 'round'
  const cx = x + sx * 8
  const cz = z + sz * 8
  pen.beginPath()
  pen.moveTo(x, z)
  pen.lineTo(cx, cz)
  for (let leaf = 0; leaf < 10; leaf++) {
    const angle = (leaf / 10) * Math.PI * 2
    pen.moveTo(cx, cz)
    pen.lineTo(cx + Math.cos(angle) * 3, cz + Math.sin(angle) * 1.7)
  }
  pen.stroke()
}

/** Paints the warm light in front of a door. */
function paintDoorLight(pen: Pen, { door, civic }: OasisBuilding): void {
  const reach = civic ? 9 : 7
  const x = door.x + door.nx * 1.5
  const z = door.z + door.nz * 1.5
  const light = pen.createRadialGradient(x, z, 0.3, x, z, reach)
  light.addColorStop(0, 'rgb(255 206 128 / 0.75)')
  light.addColorStop(0.35, 'rgb(255 180 104 / 0.32)')
  light.addColorStop(1, 'rgb(255 160 90 / 0)')
  disc(pen, x, z, reach, light)
}
