// Plans a grown town of one era: a hall in the middle, streets around blocks, a lake with a river.
import { CIVIC, ZONES } from '../../../../art/city/names.ts'
import { CITY_W as SIDE } from '../sim/rules/map.ts'
import { cellHash } from './sprites/colours.ts'

interface Thing {
  name: string
  x: number
  y: number
  w: number
  h: number
}
interface Town {
  /** One byte for each tile, row by row. */
  water: Uint8Array
  road: Uint8Array
  wire: Uint8Array
  trees: Uint8Array
  rock: Uint8Array
  buildings: Thing[]
}

/** Random numbers that are always the same for the same seed. */
function dice(seed: number) {
  // The whole state is one 32-bit integer. `Math.imul` and `| 0` keep it within 32 bits, and the
  // unsigned shift before the division puts the result from 0 up to, but not including, 1.
  let state = seed
  return () => {
    state = (Math.imul(state ^ (state >>> 15), 2246822507) + 0x9e3779b9) | 0
    let t = Math.imul(state ^ (state >>> 13), 3266489909)
    t ^= t >>> 16
    return (t >>> 0) / 4294967296
  }
}

/** Buildings that don't belong in the middle of a town. */
const OUTSIDE = [
  'beach',
  'marina',
  'coal',
  'oil',
  'nuclear',
  'wind',
  'solar',
  'gas',
  'incinerator',
  'recycling',
  'base',
]
const at = (x: number, y: number) => y * SIDE + x
const inside = (x: number, y: number) => x >= 0 && y >= 0 && x < SIDE && y < SIDE

export function planTown(era: number, seed: number): Town {
  // Each choice below draws from this one sequence, so adding, removing or moving a single draw
  // changes the rest of the town for the same seed.
  const chance = dice(seed * 7919 + era * 31)
  const pick = <T>(list: readonly T[]): T => list[Math.floor(chance() * list.length)] as T
  const grid = () => new Uint8Array(SIDE * SIDE)
  const water = grid()
  const road = grid()
  const taken = grid()
  const wire = grid()
  const trees = grid()
  const rock = grid()
  const buildings: Thing[] = []

  for (let y = 0; y < SIDE; y++)
    for (let x = 0; x < SIDE; x++) {
      // Two sine waves of different length make the river wind. In row 0 the bed is 47 and the
      // width 4, so the tiles 48 to 50 are water. The lake is an ellipse around (48, 24).
      const bed = 47 + 3.2 * Math.sin(y / 6) + 1.6 * Math.sin(y / 2.7)
      const river = x > bed && x < bed + 4 + 2 * Math.sin(y / 5)
      if (river || Math.hypot((x - 48) / 1.3, y - 24) < 5.5) water[at(x, y)] = 1
    }

  // The footprint may not leave the map or touch a building, street or water. The bounds are
  // tested first, because `at` would turn a column beyond the edge into a tile of another row.
  const free = (x: number, y: number, w: number, h: number) => {
    for (let b = y; b < y + h; b++)
      for (let a = x; a < x + w; a++)
        if (!inside(a, b) || taken[at(a, b)] || road[at(a, b)] || water[at(a, b)]) return false
    return true
  }
  const place = (name: string, x: number, y: number, w: number, h: number) => {
    buildings.push({ name, x, y, w, h })
    for (let b = y; b < y + h; b++) for (let a = x; a < x + w; a++) taken[at(a, b)] = 1
  }

  // Streets around blocks of three, four and six tiles; the town hall stands in the middle.
  const low = 14
  const end = 47
  // Both loops start at fixed places, 29 and 34, which leaves exactly the four tiles 30 to 33 for
  // the town hall. A step of 4, 5 or 7 leaves a block of 3, 4 or 6 tiles between two streets.
  const lines = (): number[] => {
    const out: number[] = []
    for (let p = 29; p >= low; p -= pick([4, 5, 5, 7])) out.push(p)
    for (let p = 34; p <= end; p += pick([4, 5, 5, 7])) out.push(p)
    return out
  }
  for (const x of lines()) for (let y = low; y <= end; y++) if (!water[at(x, y)]) road[at(x, y)] = 1
  // Only row 29 is also laid over water, so that a bridge joins the two banks.
  for (const y of lines()) for (let x = low; x <= 53; x++) if (!water[at(x, y)] || y === 29) road[at(x, y)] = 1
  for (let x = 0; x < SIDE; x++) if (!water[at(x, 34)]) road[at(x, 34)] = 1
  place(`seat-e${era}`, 30, 30, 4, 4)

  // A beach and a harbour where the water lies to the lower left.
  for (const kind of ['beach', 'marina']) {
    // Takes the first free spot, row by row, whose three tiles just below are all water. The first
    // building marks its tiles as taken, so the second finds another spot. A town without such a
    // shore goes without.
    const shore = places(SIDE).find(
      ([x, y]) => x > 34 && y > 12 && y < 44 && free(x, y, 3, 3) && [0, 1, 2].every((i) => water[at(x + i, y + 3)]),
    )
    if (shore) place(`c-${kind}-e${era < 2 ? 0 : 2}`, ...shore, 3, 3)
  }

  // A building may start at most two tiles from a street, measured straight along a row or column.
  const near = (x: number, y: number) =>
    [1, 2].some((d) => road[at(x + d, y)] || road[at(x - d, y)] || road[at(x, y + d)] || road[at(x, y - d)])
  const wanted = CIVIC.filter(([kind, , , eras]) => eras.includes(String(era)) && !OUTSIDE.includes(kind)).sort(
    () => chance() - 0.5,
  )
  const seen = new Map<string, number>()
  const fromHall = ([x, y]: readonly [number, number]) => Math.hypot(x - 31, y - 31)
  // The town fills from the hall outwards, with up to two tiles of chance to roughen the edge. The
  // distance is drawn once per spot before sorting, so that comparisons of the same spot agree.
  const spots = places(SIDE)
    .filter(([x, y]) => x >= low && y >= low && x < 56 && y < end + 4)
    .map((spot) => ({ spot, far: fromHall(spot) + chance() * 2 }))
    .sort((a, b) => a.far - b.far)
  for (const {
    spot: [x, y],
  } of spots) {
    if (!free(x, y, 1, 1) || !near(x, y)) continue
    const far = fromHall([x, y])
    // A spot has a 14 percent chance of a civic building, and those four or more tiles wide keep
    // over 9 tiles from the hall. If none fits, the index is -1 and the spot gets a zone building
    // instead.
    const i = chance() < 0.14 ? wanted.findIndex(([, w, h]) => free(x, y, w, h) && (w < 4 || far > 9)) : -1
    const civic = wanted[i]
    if (civic) {
      place(`c-${civic[0]}-e${era}`, x, y, civic[1], civic[2])
      wanted.splice(i, 1)
      continue
    }
    // Keep the houses in front of the town hall lower, so that the hall can be seen.
    const before = x > 27 && y > 27 && x < 40 && y < 40 && x + y > 62
    // In era 0 the density is 3 within 7.5 tiles of the hall, 2 within 12 and 1 beyond. Each later
    // era pushes both limits out by one tile.
    const dense = far < 7.5 + era && !before ? 3 : far < 12 + era ? (before && far < 6 ? 1 : 2) : 1
    const kind = x < 24 && y > 36 ? 'I' : chance() < (far < 9 ? 0.5 : 0.2) ? 'C' : 'R'
    const fits = (most: (density: number) => boolean) =>
      ZONES.filter(([zone, size]) => zone[0] === kind && most(Number(zone[1])) && free(x, y, size, size))
    const exact = fits((density) => density === dense)
    // Where no building of the wanted density fits, a less dense one may fill the gap. An empty
    // list must be skipped before `reduce`, which throws on one without a starting value.
    const open = exact.length ? exact : fits((density) => density <= dense)
    if (!open.length || chance() < 0.04) continue
    const [zone, size, looks] = chance() < 0.8 ? open.reduce((a, b) => (b[1] > a[1] ? b : a)) : pick(open)
    // The first building of a type and size starts at a random look and each later one takes the
    // next, so repeats are spread out. With 4 looks, 3 is followed by 0.
    const look = ((seen.get(zone + size) ?? Math.floor(chance() * looks)) + 1) % looks
    seen.set(zone + size, look)
    // Leave some houses from the era before.
    const then = era && chance() < 0.22 ? era - 1 : era
    place(`b-${zone}-e${then}-${size}x${size}-${look}`, x, y, size, size)
  }

  for (const [x, y] of places(SIDE)) {
    if (water[at(x, y)] || road[at(x, y)] || taken[at(x, y)]) continue
    const far = fromHall([x, y])
    const h = cellHash(x, y, 9) % 100
    // Far from the hall, shifting by 2 gives each group of 4 by 4 tiles one shared hash, so trees
    // gather in woods with clearings between them. Nearer, each tile decides for itself.
    if (far > 15 ? cellHash(x >> 2, y >> 2, 4) % 100 < 55 && h < 70 : h < 30) trees[at(x, y)] = 1
    else if (far > 20 && h > 96) rock[at(x, y)] = 1
    if (y === 35 && x > 1 && x < 30) wire[at(x, y)] = 1
  }
  return { water, road, wire, trees, rock, buildings }
}

/** Every tile of a square, row by row. */
const places = (side: number) =>
  Array.from({ length: side * side }, (_, i): [number, number] => [i % side, Math.floor(i / side)])
