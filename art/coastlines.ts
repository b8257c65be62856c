// The coastlines of the flat world, thinned until a disc as wide as a phone shows no difference. Draw them again with:
// node scripts/run.mjs art/coastlines.ts
import { readFileSync, writeFileSync } from 'node:fs'
import { feature } from 'topojson-client'
import { polarPoint } from '#desktop/wallpapers/globe/polar-point.ts'

type Place = readonly [longitude: number, latitude: number]

const OUTLINES = 96
const POINTS = 1_724
const ICE_POINTS = 126
const FILE = 'src/common/coastlines.ts'

type Atlas = Parameters<typeof feature>[0]
const atlas = JSON.parse(readFileSync('node_modules/world-atlas/land-110m.json', 'utf8')) as Atlas
const everyLand = atlas.objects.land
if (everyLand?.type !== 'GeometryCollection') throw new Error('The atlas has no land.')
const rings: Place[][] = feature(atlas, everyLand)
  .features.flatMap(({ geometry }) => {
    if (geometry.type === 'Polygon') return geometry.coordinates
    return geometry.type === 'MultiPolygon' ? geometry.coordinates.flat() : []
  })
  .map((ring) => ring.map(([longitude = 0, latitude = 0]) => [longitude, latitude]))

const onDisc = ([longitude, latitude]: Place) => polarPoint(longitude, latitude)

/** The area that the outline would lose or gain without its corner `b`. */
function cornerArea(a: Place, b: Place, c: Place): number {
  const [ax, ay] = onDisc(a)
  const [bx, by] = onDisc(b)
  const [cx, cy] = onDisc(c)
  return Math.abs((bx - ax) * (cy - ay) - (cx - ax) * (by - ay)) / 2
}

function ringArea(ring: readonly Place[]): number {
  const points = ring.map(onDisc)
  const parts = points.map(([x, y], i) => {
    const [nextX, nextY] = points[(i + 1) % points.length] ?? [x, y]
    return x * nextY - nextX * y
  })
  return Math.abs(parts.reduce((sum, part) => sum + part, 0)) / 2
}

/** Removes the corner that shows least, again and again, until `points` are left in all rings together. */
function thin(outlines: Place[][], points: number): Place[][] {
  const left = outlines.map((ring) => [...ring])
  const areasOf = (ring: Place[]) =>
    ring.map((place, i) => cornerArea(ring.at(i - 1) ?? place, place, ring[(i + 1) % ring.length] ?? place))
  const areas = left.map(areasOf)
  const count = () => left.reduce((sum, ring) => sum + ring.length, 0)
  while (count() > points) {
    const corners = areas.flatMap((row, ring) => (row.length > 3 ? row.map((area, at) => ({ ring, at, area })) : []))
    const least = corners.reduce((least, corner) => (corner.area < least.area ? corner : least))
    const ring = left[least.ring]
    if (!ring) break
    ring.splice(least.at, 1)
    areas[least.ring] = areasOf(ring)
  }
  return left
}

const tenths = (ring: readonly Place[]): number[] => ring.flatMap(([a, b]) => [Math.round(a * 10), Math.round(b * 10)])

/** Drops the last point, which repeats the first. */
const open = (ring: Place[]): Place[] => ring.slice(0, -1)

const isSouthernIce = (ring: Place[]) => ring.every(([, latitude]) => latitude < -60) && ring.length > 300
const ice = rings.find(isSouthernIce)
if (!ice) throw new Error('The atlas has no southern ice.')
const land = rings
  .filter((ring) => ring !== ice)
  .map(open)
  .sort((a, b) => ringArea(b) - ringArea(a))
  .slice(0, OUTLINES)
const outlines = thin(land, POINTS - OUTLINES).map((ring) => tenths([...ring, ...ring.slice(0, 1)]))
// The atlas closes this outline along the edge of its map, at the pole. That part is no coast.
const [rim = []] = thin([open(ice).filter(([, latitude]) => latitude > -88)], ICE_POINTS)

writeFileSync(
  FILE,
  `// Written by art/coastlines.ts. Longitude and latitude in turn, in tenths of a degree.

/** The outlines of the land, each closed; the one that lies in another is a sea. */
export const LANDMASSES: readonly (readonly number[])[] = ${JSON.stringify(outlines)}

/** The coast of the southern ice, once round the world. */
export const ICE_RIM: readonly number[] = ${JSON.stringify(tenths(rim))}
`,
)
console.log(outlines.length, outlines.flat().length / 2, rim.length)
process.exit(0)
