// Builds the houses of all apps. Many houses share a mesh: one for their walls, and one for roofs and other parts. All
// doors are one mesh.
import { Color, Group, MeshBasicMaterial, MeshLambertMaterial } from 'three'
import type { Breathe } from '#common/clock.ts'
import { hashUtf16 } from '#common/seeded.ts'
import { TONES } from '#games/world3d/evening.ts'
import { paintedInStrips, paintedTexture } from '#games/world3d/painting.ts'
import { addMesh, Quads } from '#games/world3d/quads.ts'
import type { Track } from '#games/world3d/track.ts'
import type { OasisBuilding, OasisLayout } from '../layout/layout.ts'
import { paintDoor, paintFacade, paintLights } from './facade.ts'

/** The height of the wall texture in units. It shows four storeys. */
const FACADE_SPAN = 16
/** The lowest part of a wall, up to this height, is in the shade of the street. */
const SHADE = 5
const TOWER_FROM = 24
const MAST_FROM = 40
const SETBACK = 0.18

/**
 * The usual saturation and lightness of a wall. The colours in `block` are made for such a wall, and shift for others.
 */
const PLAIN = { strong: 0.32, light: 0.66 }
/** Hue and saturation of sand and brick, for two houses out of five. */
const EARTHS = [
  [36, 0.3],
  [14, 0.24],
] as const
/** How far an awning's colour is from its district's, in degrees of hue. */
const CLOTHS = [0, 35, 150, 205]

/**
 * Makes walls bluer, because they would look grey in the warm evening light. Walls in red, orange and sand need much
 * less of this.
 */
const AGAINST_THE_LIGHT = new Color(0.98, 1.06, 1.34)
const WITH_THE_LIGHT = new Color(1, 1, 1.06)

/** How many houses share a mesh. A larger mesh would keep the page from answering while it is made. */
const TOGETHER = 40

export async function houses(layout: OasisLayout, track: Track, breathe: Breathe): Promise<Group> {
  const look = { repeat: [1, 1], sharp: 8 } as const
  const facade = track(await paintedInStrips(1024, 1024, (pen) => paintFacade(pen, 1024, breathe), look, breathe))
  const lights = track(await paintedInStrips(1024, 1024, (pen) => paintLights(pen, 1024), look, breathe))
  const wall = track(
    new MeshLambertMaterial({
      map: facade,
      vertexColors: true,
      emissive: 0xffffff,
      emissiveIntensity: 0.85,
      emissiveMap: lights,
    }),
  )
  const trim = track(new MeshLambertMaterial({ vertexColors: true }))
  const door = track(new MeshBasicMaterial({ map: track(paintedTexture(256, 320, paintDoor)) }))
  const group = new Group()
  const doors = new Quads()
  for (let first = 0; first < layout.buildings.length; first += TOGETHER) {
    const walls = new Quads()
    const trims = new Quads()
    for (const building of layout.buildings.slice(first, first + TOGETHER)) {
      if (building.lot) emptyLot(building, trims)
      else if (!building.civic) house(building, walls, trims, doors)
      await breathe()
    }
    addMesh(group, walls, wall, track)
    await breathe()
    addMesh(group, trims, trim, track)
    await breathe()
  }
  addMesh(group, doors, door, track)
  await breathe()
  return group
}

/** Adds the post for the sign of the free lot, and stakes with a cord around the lot. */
function emptyLot({ cx, cz, hue }: OasisBuilding, trims: Quads): void {
  trims.block(cx - 0.12, 0, cz - 0.12, cx + 0.12, 3, cz + 0.12, new Color(TONES.stone))
  const wood = new Color(TONES.wood)
  const cord = new Color().setHSL(hue / 360, 0.7, 0.7)
  const reach = 8
  for (const side of [-reach, 0, reach])
    for (const other of [-reach, reach])
      for (const [x, z] of [
        [side, other],
        [other, side],
      ] as const)
        if (x || z) trims.block(cx + x - 0.06, 0, cz + z - 0.06, cx + x + 0.06, 0.75, cz + z + 0.06, wood)
  for (const side of [-reach, reach]) {
    trims.block(cx - reach, 0.6, cz + side - 0.02, cx + reach, 0.65, cz + side + 0.02, cord)
    trims.block(cx + side - 0.02, 0.6, cz - reach, cx + side + 0.02, 0.65, cz + reach, cord)
  }
}

interface Box {
  x0: number
  z0: number
  x1: number
  z1: number
}

const grown = ({ x0, z0, x1, z1 }: Box, by: number): Box => ({ x0: x0 - by, z0: z0 - by, x1: x1 + by, z1: z1 + by })

function house({ app, cx, cz, w, d, h, hue, door }: OasisBuilding, walls: Quads, trims: Quads, doors: Quads): void {
  const seed = hashUtf16(app.id)
  const u = (seed % 97) / 97
  const v = Math.round((((seed >>> 7) % 89) / 89) * 4) / 4
  // A house has about the colour of its district, with small differences. Some are sand or brick, so that the streets
  // look varied.
  const turn = ((seed >>> 11) % 31) - 15
  const light = (((seed >>> 16) % 9) - 4) / 80
  const [tone, strong] = EARTHS[(seed >>> 20) % 5] ?? [360 + hue + turn, PLAIN.strong]
  const paint = new Color().setHSL(tone / 360, strong, PLAIN.light + light)
  const roof = new Color().setHSL(hue / 360, 0.22, 0.3)
  const band = new Color().setHSL(hue / 360, 0.26, 0.8)
  const base = { x0: cx - w / 2, z0: cz - d / 2, x1: cx + w / 2, z1: cz + d / 2 }
  const top = h > TOWER_FROM ? 0.8 * h : h

  block(walls, base, 0, top, paint, u, v, door)
  crown(trims, base, top, roof, band)
  plinth(trims, base, roof, door)
  if (h > TOWER_FROM) {
    const tower = {
      x0: base.x0 + w * SETBACK,
      z0: base.z0 + d * SETBACK,
      x1: base.x1 - w * SETBACK,
      z1: base.z1 - d * SETBACK,
    }
    block(walls, tower, top, h, paint, u + 0.5, v)
    crown(trims, tower, h, roof, band)
    onRoof(trims, tower, h, seed, roof)
  } else onRoof(trims, base, top, seed, roof)
  if (h > MAST_FROM) trims.block(cx - 0.2, h, cz - 0.2, cx + 0.2, h + 7, cz + 0.2, roof)

  entrance(trims, doors, door, band)
  const cloth = CLOTHS[seed % CLOTHS.length] ?? 0
  awnings(trims, door, (door.nx ? d : w) / 2, new Color().setHSL(((hue + cloth) % 360) / 360, 0.62, 0.5))
}

/**
 * Returns how many windows fit side by side on a wall. With a door, the number is odd, because the door replaces the
 * middle window.
 */
const columnsOf = (long: number, hasDoor: boolean): number =>
  hasDoor ? (long < 16 ? 3 : 5) : Math.max(2, Math.round(long / 4))

/** Adds the four walls of a house. Their texture is shifted, so that they don't all look the same. */
function block(
  walls: Quads,
  { x0, z0, x1, z1 }: Box,
  y0: number,
  y1: number,
  paint: Color,
  u: number,
  v: number,
  door?: OasisBuilding['door'],
): void {
  const sides = [
    [[x0, z1], [x1, z1], [0, 1], 0],
    [[x1, z0], [x0, z0], [0, -1], 0.37],
    [[x1, z1], [x1, z0], [1, 0], 0.61],
    [[x0, z0], [x0, z1], [-1, 0], 0.13],
  ] as const
  const { h, s, l } = paint.getHSL({ h: 0, s: 0, l: 0 })
  const tone = (saturation: number, lightness: number) =>
    new Color()
      .setHSL(h, (saturation * s) / PLAIN.strong, lightness + l - PLAIN.light)
      .multiply(h < 0.15 ? WITH_THE_LIGHT : AGAINST_THE_LIGHT)
  // Walls are in shade at the bottom, and lit by the evening sun at the top.
  const shaded = tone(0.46, 0.56)
  const light = tone(0.6, 0.72)
  const sunny = tone(0.7, 0.84)
  const knee = Math.min(y1, y0 + SHADE)
  for (const [from, to, normal, shift] of sides) {
    const long = Math.hypot(to[0] - from[0], to[1] - from[1])
    const columns = columnsOf(long, normal[0] === door?.nx && normal[1] === door?.nz)
    const place = { scale: FACADE_SPAN, wide: (4 * long) / columns, u: Math.round((u + shift) * 4) / 4, v }
    walls.wall(from, to, [y0, knee], normal, { ...place, tones: [shaded, light] })
    if (knee < y1) walls.wall(from, to, [knee, y1], normal, { ...place, tones: [light, sunny] })
  }
}

/** Adds a ledge and a low wall round the roof, which give the house an edge against the sky. */
function crown(trims: Quads, box: Box, y: number, roof: Color, band: Color): void {
  const out = grown(box, 0.22)
  trims.flat(out.x0, out.z0, out.x1, out.z1, y - 0.45, { up: false, tone: roof })
  ring(trims, out, y - 0.45, y + 0.35, band)
  const inner = grown(box, -0.2)
  // The top of the low wall, and the roof behind it.
  for (const [x0, z0, x1, z1] of [
    [out.x0, out.z0, out.x1, inner.z0],
    [out.x0, inner.z1, out.x1, out.z1],
    [out.x0, inner.z0, inner.x0, inner.z1],
    [inner.x1, inner.z0, out.x1, inner.z1],
  ] as const)
    trims.flat(x0, z0, x1, z1, y + 0.35, { tone: band })
  trims.flat(inner.x0, inner.z0, inner.x1, inner.z1, y, { tone: roof })
}

function ring(trims: Quads, { x0, z0, x1, z1 }: Box, y0: number, y1: number, tone: Color): void {
  const tones = [tone.clone().multiplyScalar(0.8), tone] as const
  trims.wall([x0, z1], [x1, z1], [y0, y1], [0, 1], { tones })
  trims.wall([x1, z0], [x0, z0], [y0, y1], [0, -1], { tones })
  trims.wall([x1, z1], [x1, z0], [y0, y1], [1, 0], { tones })
  trims.wall([x0, z0], [x0, z1], [y0, y1], [-1, 0], { tones })
}

/**
 * Adds a dark base around a house, and shrubs in front of the walls, but not in front of the door. The shrubs are so
 * narrow that nobody can walk into them.
 */
function plinth(trims: Quads, box: Box, roof: Color, door: OasisBuilding['door']): void {
  const out = grown(box, 0.08)
  ring(trims, out, 0, 0.7, roof)
  const leaf = new Color(TONES.grass)
  const dark = new Color(TONES.grassDark).multiplyScalar(0.7)
  const deep = 0.38
  const high = 0.95
  const hedge = (x0: number, z0: number, x1: number, z1: number) => {
    const tones = [dark, leaf] as const
    trims.wall([x0, z1], [x1, z1], [0, high], [0, 1], { tones })
    trims.wall([x1, z0], [x0, z0], [0, high], [0, -1], { tones })
    trims.wall([x1, z1], [x1, z0], [0, high], [1, 0], { tones })
    trims.wall([x0, z0], [x0, z1], [0, high], [-1, 0], { tones })
    trims.flat(x0, z0, x1, z1, high, { tone: leaf.clone().multiplyScalar(1.15) })
  }
  const free = 2.6
  const sides = [
    [0, 1, box.x0, box.x1, box.z1],
    [0, -1, box.x0, box.x1, box.z0],
    [1, 0, box.z0, box.z1, box.x1],
    [-1, 0, box.z0, box.z1, box.x0],
  ] as const
  for (const [nx, nz, from, to, at] of sides) {
    const hasDoor = nx === door.nx && nz === door.nz
    const middle = nx ? door.z : door.x
    const runs = hasDoor
      ? ([
          [from + 0.5, middle - free],
          [middle + free, to - 0.5],
        ] as const)
      : ([[from + 0.5, to - 0.5]] as const)
    for (const [a, b] of runs) {
      if (b - a < 0.8) continue
      const out = at + (nx + nz) * deep
      const near = Math.min(at, out)
      const far = Math.max(at, out)
      if (nx) hedge(near, a, far, b)
      else hedge(a, near, b, far)
    }
  }
}

/** Puts things on a roof, to be seen from above: the top of the stairs, a tank, an air conditioner. */
function onRoof(trims: Quads, box: Box, y: number, seed: number, roof: Color): void {
  const wide = box.x1 - box.x0
  const deep = box.z1 - box.z0
  const pale = roof.clone().lerp(new Color(TONES.stone), 0.35)
  const put = (across: number, along: number, w: number, d: number, high: number, tone: Color) => {
    const x = box.x0 + 1 + across * (wide - 2 - w)
    const z = box.z0 + 1 + along * (deep - 2 - d)
    trims.block(x, y, z, x + w, y + high, z + d, tone, 0.7)
  }
  const unit = (shift: number) => ((seed >>> shift) % 16) / 15
  put(unit(2), unit(5), 2.6, 2.2, 2, pale)
  put(unit(9), unit(12), 1.3, 1.3, 0.9, new Color(TONES.stoneDark))
  put(unit(15), unit(18), 1.3, 1.8, 0.8, new Color(TONES.stoneDark))
  // One roof in three has a garden.
  if (seed % 3 === 0) put(unit(20), unit(23), wide * 0.34, deep * 0.3, 0.35, new Color(TONES.grass))
}

function entrance(trims: Quads, doors: Quads, { x, z, nx, nz }: OasisBuilding['door'], band: Color): void {
  doors.board([x + nx * 0.05, 1.5, z + nz * 0.05], [nx, nz], 2.4, 3)
  // A stone frame hides where the door cuts through the façade's windows.
  const piece = (from: number, to: number, low: number, high: number, out: number) => {
    const ax = x + nz * from
    const az = z + nx * from
    const bx = x + nz * to + nx * out
    const bz = z + nx * to + nz * out
    trims.block(
      Math.min(ax, bx),
      low,
      Math.min(az, bz),
      Math.max(ax, bx),
      high,
      Math.max(az, bz),
      band,
      low ? 0.9 : 0.6,
    )
  }
  piece(-1.62, -1.2, 0, 3, 0.28)
  piece(1.2, 1.62, 0, 3, 0.28)
  piece(-1.8, 1.8, 3, 3.34, 0.38)
  // The colour is brighter than white, so the lamp shines although its material needs light.
  const lamp = new Color('#ffe0b0').multiplyScalar(2.3)
  for (const side of [-1.41, 1.41]) {
    const lx = x + nz * side + nx * 0.4
    const lz = z + nx * side + nz * 0.4
    trims.block(lx - 0.12, 2.1, lz - 0.12, lx + 0.12, 2.55, lz + 0.12, lamp)
  }
}

/** Striped cloth over the shop windows beside the door, higher than anybody's head. */
function awnings(trims: Quads, { x, z, nx, nz }: OasisBuilding['door'], half: number, color: Color): void {
  const cream = new Color('#fff0d6')
  const stripes = 6
  const column = (2 * half) / columnsOf(2 * half, true)
  for (const side of [-column, column]) {
    const from = side - column * 0.38
    const to = side + column * 0.38
    const wide = (to - from) / stripes
    for (let stripe = 0; stripe < stripes; stripe++) {
      const spot = (across: number, y: number, out: number) =>
        [x + nz * across + nx * out, y, z - nx * across + nz * out] as const
      const a = from + wide * stripe
      const b = from + wide * (stripe + 1)
      const tone = stripe % 2 ? cream : color
      const deep = tone.clone().multiplyScalar(0.7)
      trims.quad(
        spot(a, 2.72, 1.1),
        spot(b, 2.72, 1.1),
        spot(b, 3.42, 0.02),
        spot(a, 3.42, 0.02),
        [nx * 0.5, 0.86, nz * 0.5],
        undefined,
        tone,
      )
      trims.quad(
        spot(a, 2.47, 1.1),
        spot(b, 2.47, 1.1),
        spot(b, 2.72, 1.1),
        spot(a, 2.72, 1.1),
        [nx, 0, nz],
        undefined,
        tone,
      )
      trims.quad(
        spot(b, 2.72, 1.1),
        spot(a, 2.72, 1.1),
        spot(a, 3.42, 0.02),
        spot(b, 3.42, 0.02),
        [0, -1, 0],
        undefined,
        deep,
      )
    }
  }
}
