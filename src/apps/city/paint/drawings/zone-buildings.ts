// The buildings that grow on zoned land, drawn from what their name says: class, density, era, size and look.
import { hexRgb, mixRgb, type Rgb, rgbCss, shadeRgb } from '../../map/sprites/colours.ts'
import { type ByEra, clampEra, type Era } from '../../sim/rules/calendar.ts'
import type { IsoPen, LotPoint, Panes } from '../pen/iso-pen.ts'

export interface ZoneLot {
  readonly zone: 'R' | 'C' | 'I'
  readonly density: number
  readonly era: number
  readonly w: number
  readonly h: number
  readonly variant: number
}

/**
 * Reads a building's name: "b-C2-e1-2x2-0" means medium shops of the 1910s on 2 by 2 tiles. Returns null for all names
 * of another form.
 */
export function zoneLotOf(name: string): ZoneLot | null {
  // The pattern must match the whole name. "b-R3-e3-3x3-2" gives zone R, density 3, era 3, 3 by 3
  // tiles and variant 2. The era is any digit here and is clamped later, in `zoneBuildingLook`.
  const parts = /^b-([RCI])(\d)-e(\d)-(\d+)x(\d+)-(\d+)$/.exec(name)
  if (!parts) return null
  const [zone, density, era, w, h, variant] = parts.slice(1)
  const numbers = { density: Number(density), era: Number(era), w: Number(w), h: Number(h), variant: Number(variant) }
  return { zone: zone as ZoneLot['zone'], ...numbers }
}

const colours = (...texts: readonly string[]): readonly Rgb[] => texts.map(hexRgb)

const ACCENTS: Readonly<Record<ZoneLot['zone'], Rgb>> = { R: [76, 175, 80], C: [66, 135, 245], I: [235, 170, 60] }

/** How high the walls are in each era, in pixels, by class, density and size. */
const HEIGHTS: Readonly<Record<string, ByEra>> = {
  'R1-1': [11, 11, 10, 12],
  'R1-2': [13, 14, 11, 16],
  'R2-1': [24, 26, 20, 26],
  'R2-2': [26, 32, 20, 30],
  'R3-2': [44, 64, 96, 128],
  'R3-3': [52, 82, 120, 176],
  'C1-1': [14, 12, 10, 12],
  'C1-2': [14, 14, 12, 12],
  'C2-1': [28, 32, 30, 34],
  'C2-2': [30, 36, 16, 20],
  'C3-2': [72, 104, 120, 150],
  'C3-3': [80, 140, 150, 210],
  'I1-1': [12, 14, 12, 12],
  'I1-2': [16, 18, 16, 18],
  'I2-2': [22, 24, 22, 20],
  'I2-3': [26, 28, 24, 22],
  'I3-3': [30, 34, 30, 26],
}
/**
 * Used for sizes that have no row above, such as I3 on a single tile.
 */
const OTHER_HEIGHT = 16

const WALLS: Readonly<Record<ZoneLot['zone'], ByEra<readonly Rgb[]>>> = {
  R: [
    colours('#efe6d2', '#d9c9a3', '#c96f4a'),
    colours('#dccfb0', '#a8643f', '#b9c0a4'),
    colours('#f0dcc4', '#cfe2da', '#f2d2c6'),
    colours('#e6e9ec', '#c9d6df', '#b8c4cc'),
  ],
  C: [
    colours('#c98f5a', '#a8553c', '#d9cba8'),
    colours('#cdbd9a', '#b0613f', '#e2d6bd'),
    colours('#dfe6e2', '#bcd6d4', '#ecdcb8'),
    colours('#8fb4cf', '#b5cfe0', '#7aa0bc'),
  ],
  I: [
    colours('#a4927a', '#8f6a50', '#9a8a70'),
    colours('#a25d45', '#8f8578', '#b08a60'),
    colours('#b9bcb6', '#9fadb2', '#c7b99a'),
    colours('#d5dadd', '#b4c3c9', '#c9cfc4'),
  ],
}
/**
 * Towers of the first two eras take their walls from these two lists, whatever `WALLS` says for
 * that era.
 */
const HOME_BRICK = colours('#9c5a44', '#b5654a', '#8a4a3a')
const BRICK = colours('#cdbd9a', '#a85a42', '#d8c8a8')

const ROOFS: ByEra<readonly Rgb[]> = [
  colours('#6b4636', '#5a5f66', '#7a3b2c'),
  colours('#5c4a40', '#4f6a5c', '#84402f'),
  colours('#8a5a48', '#6e7780', '#a09484'),
  colours('#4a5056', '#6d7880', '#5a646c'),
]
const FLAT_TOPS: ByEra<Rgb> = [hexRgb('#5f5a54'), hexRgb('#5a5652'), hexRgb('#a3a5a7'), hexRgb('#8a9298')]
const LAWN = hexRgb('#6f9a45')
const NEW_LAWN = hexRgb('#78a64c')
const SHOP_YARD = hexRgb('#a7a39a')
const WORKS_YARD = hexRgb('#8f8a7d')
const GLASS_TOP = hexRgb('#8aa4b8')
const WORKS_TOP = hexRgb('#8b8f94')
const OLD_STACK = hexRgb('#8a4a3a')
const STACK = hexRgb('#9a9a9a')

/**
 * Shops and offices turn to glass in era 2, homes in era 3, and works never do.
 */
export const isGlassTower = ({ zone, density, era }: ZoneLot): boolean =>
  density === 3 && zone !== 'I' && (era >= 3 || (zone === 'C' && era >= 2))

interface ZoneLook {
  readonly e: Era
  readonly size: number
  /** In pixels: the wall (`tall`), the roof on it (`rise`), and from the ground to the chimney's top (`stackH`). */
  readonly tall: number
  readonly pitched: boolean
  readonly rise: number
  readonly smoky: boolean
  readonly stackH: number
  readonly yard: Rgb
}

export function zoneBuildingLook({ zone, density, era, w, h, variant }: ZoneLot): ZoneLook {
  const e = clampEra(era)
  // The longer side counts, so a lot of 1 by 2 is looked up as size 2.
  const size = Math.max(w, h)
  const high = HEIGHTS[`${zone}${density}-${size}`]?.[e] ?? OTHER_HEIGHT
  // The variant makes a building 8% lower, as listed, or 8% higher, and repeats after three. For
  // R3-3 in era 3, 176 becomes 162, 176 or 190.
  const tall = Math.round(high * (1 + ((variant % 3) - 1) * 0.08))
  // Only density 1 has pitched roofs: works in every era, homes before era 3, shops in era 0
  // alone.
  const pitched = density === 1 && (zone === 'I' || (zone === 'R' ? e < 3 : e === 0))
  // No works smoke from era 3 on. Before that, small ones smoke only if their variant is exactly
  // 0, not merely a multiple of three.
  const smoky = zone === 'I' && e < 3 && (density >= 2 || variant === 0)
  // A flat roof has `rise` 0, and a building without smoke has `stackH` 0. For I1 on one tile in
  // era 0 with variant 0, the wall is 11, the roof 6 + 3 = 9 and the chimney's top 11 + 22 + 8 =
  // 41.
  return {
    e,
    size,
    tall,
    pitched,
    smoky,
    rise: pitched ? 6 + 3 * size : 0,
    stackH: smoky ? tall + 22 + 8 * density : 0,
    yard: zone === 'C' ? SHOP_YARD : zone === 'I' ? WORKS_YARD : e < 2 ? LAWN : NEW_LAWN,
  }
}

/** Draws the building without its yard. Returns where its chimney ends, or null if it has none. */
export function drawZoneBuilding(pen: IsoPen, lot: ZoneLot, seed: number): LotPoint | null {
  const { zone, density, variant } = lot
  const look = zoneBuildingLook(lot)
  const { e, tall, smoky, stackH } = look
  const isOldTower = density === 3 && e < 2
  const palette = isOldTower ? (zone === 'R' ? HOME_BRICK : BRICK) : WALLS[zone][e]
  // A touch of the zone's colour keeps homes, shops and works apart on the map. The variant picks
  // the wall, and the fallback satisfies the type checker, as the lists hold three colours.
  const wall = mixRgb(palette[variant % 3] ?? OLD_STACK, ACCENTS[zone], 0.12)
  const body: Body = { ...bodyOf(lot), wall, seed }

  // Small works have no sawtooth roof, so they are drawn as houses with a gable.
  if (zone === 'I' && density >= 2) drawFactory(pen, lot, look, body)
  else drawHouse(pen, lot, look, body)
  if (!smoky) return null
  const u = body.right - 0.35
  const v = body.inset + 0.3
  // The chimney starts 2 pixels below the top of the wall, so no gap shows at its foot. It comes
  // after the roof, which would otherwise cover it. The returned point is the middle of its top,
  // where smoke can start.
  pen.cyl([u, v], 0.08, [tall - 2, stackH], e === 0 ? OLD_STACK : STACK)
  return [u, v, stackH]
}

/** The part of the lot that the building covers. If the lot has several tiles, small homes and shops have a yard. */
function bodyOf({ zone, density, w, h }: ZoneLot) {
  // A single tile leaves 0.14 on each side. On 2 by 2 tiles, a small home covers 0.4 to 1.6, while
  // a denser building or works covers 0.1 to 1.9.
  const inset = Math.max(w, h) === 1 ? 0.14 : density === 1 && zone !== 'I' ? 0.4 : 0.1
  return { inset, right: w - inset, front: h - inset }
}

interface Body extends ReturnType<typeof bodyOf> {
  readonly wall: Rgb
  readonly seed: number
}

/** A factory under a sawtooth roof. */
function drawFactory(pen: IsoPen, { w }: ZoneLot, { tall }: ZoneLook, { inset, right, front, wall, seed }: Body): void {
  pen.box([inset, right], [inset, front], [0, tall], wall, WORKS_TOP)
  // About two teeth to a tile, fitted exactly between the side walls. For w = 2 there are 4, each
  // 0.45 wide. Each is one slope that rises by 5 pixels, and the two greys alternate to set them
  // apart.
  const teeth = Math.round(2 * w)
  const wide = (right - inset) / teeth
  for (let tooth = 0; tooth < teeth; tooth++) {
    const from = inset + wide * tooth
    const to = inset + wide * (tooth + 1)
    const corners = [
      [from, inset, tall],
      [to, inset, tall + 5],
      [to, front, tall + 5],
      [from, front, tall],
    ] as const
    pen.fill(corners, tooth % 2 ? '#7c8187' : '#9aa4ad')
  }
  // The same colour serves lit and unlit panes, so a factory's windows stay dark.
  const dark = 'rgba(40,48,58,.75)'
  pen.windows({
    side: 'S',
    along: [inset, right],
    at: front,
    up: [0, tall],
    seed,
    lit: 0,
    dark,
    bright: dark,
    many: 3,
    step: 8,
  })
}

function drawHouse(pen: IsoPen, lot: ZoneLot, look: ZoneLook, body: Body): void {
  const { zone, density, variant } = lot
  const { e, tall, pitched, rise } = look
  const { inset, right, front, wall, seed } = body
  const isGlass = isGlassTower(lot)
  const flatTop = isGlass ? GLASS_TOP : FLAT_TOPS[e]
  // Under a pitched roof the top gets no colour of its own, as the gable covers it.
  pen.box([inset, right], [inset, front], [0, tall], wall, pitched ? undefined : flatTop)
  // Low homes and works get a painted door and window instead of rows. The final height decides,
  // variant included: an R1-2 home in era 3 is 16 with variant 1 and gets a door, but 17 with
  // variant 2 and gets rows.
  if (tall > 16 || zone === 'C') {
    const rows = { up: [0, tall], many: isGlass ? 8 : 5, step: 6 } as const
    const south: Panes = {
      ...rows,
      side: 'S',
      along: [inset, right],
      at: front,
      seed,
      lit: 30,
      dark: isGlass ? 'rgba(40,70,100,.7)' : 'rgba(42,52,64,.8)',
      bright: '#f6e7a0',
    }
    // The east side takes the next seed, so it does not repeat the south side's pattern, and it
    // has fewer lit panes and darker colours.
    const east: Panes = {
      ...rows,
      side: 'E',
      along: [inset, front],
      at: right,
      seed: seed + 1,
      lit: 22,
      dark: isGlass ? 'rgba(30,55,80,.75)' : 'rgba(34,42,52,.85)',
      bright: '#e8d890',
    }
    pen.windows(south)
    pen.windows(east)
  } else {
    const onFront = (from: number, to: number, low: number, high: number, colour: string) =>
      pen.fill(
        [
          [from, front, low],
          [to, front, low],
          [to, front, high],
          [from, front, high],
        ],
        colour,
      )
    // A door from the ground to 7, then a small window. Both are measured from the left corner, so
    // they stay there on wider houses.
    onFront(inset + 0.3, inset + 0.42, 0, 7, 'rgba(60,40,30,.85)')
    onFront(inset + 0.55, inset + 0.67, 4, 8, 'rgba(40,52,64,.8)')
  }
  if (pitched) {
    // Adding the density shifts the choice, so a wall and a roof of the same variant come from
    // different places in their lists.
    const roof = ROOFS[e][(variant + density) % 3] ?? FLAT_TOPS[e]
    const eaves = 0.03
    const [u, v] = [
      [inset - eaves, right + eaves],
      [inset - eaves, front + eaves],
    ] as const
    // Odd and even variants turn the gable different ways, and the eaves jut out 0.03 on all
    // sides.
    pen.gable(u, v, tall, rise, variant % 2 ? 'u' : 'v', roof, wall)
  } else if (tall > 40) {
    // High flat roofs carry a small block for variety. On 2 by 2 tiles `back` is 0.54, so it runs
    // from 0.64 to about 1.2 both ways, nearer the back than the front.
    const back = 0.3 * (right - inset)
    const plant = shadeRgb(FLAT_TOPS[e], 1.1)
    pen.box([inset + back, right - 1.3 * back], [inset + back, front - 1.3 * back], [tall, tall + 6], plant)
  }
}

/**
 * The awning over a small shop's window on the map. In the streets, people walk under awnings, so those are built
 * separately.
 */
export function drawAwning(pen: IsoPen, lot: ZoneLot): void {
  if (lot.zone !== 'C' || lot.density !== 1) return
  // Taking the same body as the house keeps the awning on its front wall. It hangs from 7 down to
  // 4 and juts out 0.12, which on a single tile ends at 0.98, still inside the lot.
  const { inset, right, front } = bodyOf(lot)
  const corners = [
    [inset, front, 7],
    [right, front, 7],
    [right, front + 0.12, 4],
    [inset, front + 0.12, 4],
  ] as const
  pen.fill(corners, rgbCss(ACCENTS.C))
}
