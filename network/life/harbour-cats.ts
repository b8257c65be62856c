// A collection that somebody made, and the first people who minted from it, so that nobody starts with an empty mint.

import { addressOf } from '#chain/keys/address.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { signerOf, signRecord } from '#chain/scripts/signed-record.ts'
import { toBase64 } from '#common/bytes.ts'
import { unixNow } from '#common/clock.ts'
import { pngOf } from '../../art/solid/png.ts'
import { neighbourKey } from '../neighbours.ts'
import { type Collection, cutsOf, mint } from '../services/reader/apps/collections.ts'
import { HOUSE_ADDRESS } from '../services/reader/house.ts'
import type { World } from '../world.ts'

/**
 * Boxes count in these pixels. The sky boxes below write 24 out, so a new size has to be changed
 * there too.
 */
const SIDE = 24

const COLOURS = {
  dusk: [201, 96, 122],
  sun: [255, 214, 150],
  night: [28, 42, 79],
  star: [238, 236, 255],
  noon: [122, 178, 196],
  rain: [92, 104, 128],
  drop: [168, 190, 214],
  sea: [36, 78, 104],
  ink: [38, 32, 48],
  sand: [226, 184, 124],
  rust: [190, 92, 50],
  cloud: [236, 230, 222],
  nose: [240, 150, 150],
  white: [250, 248, 240],
  dark: [20, 16, 26],
  gold: [240, 196, 72],
  red: [200, 56, 62],
  blue: [52, 92, 168],
  silver: [176, 196, 206],
} as const
type Colour = keyof typeof COLOURS
/**
 * The one order of colours: draw takes a pixel's number from it and builds the palette from it, so
 * the two agree even when a colour is added in the middle.
 */
const NAMES = Object.keys(COLOURS) as Colour[]

/**
 * x and y are the upper left corner, counted from 0. A box has to end within the 24 columns: the
 * pixels lie in one flat array, so a wider one would run on into the next row.
 */
type Box = readonly [colour: Colour, x: number, y: number, width: number, height: number]

/**
 * The order matters: the ground covers the whole square, the extras lie on it, and the sea comes
 * last, over rows 21 to 23. The sun of Dusk starts in row 14 and is 7 high, so it ends just above
 * the water.
 */
const sky = (colour: Colour, ...more: Box[]): Box[] => [[colour, 0, 0, 24, 24], ...more, ['sea', 0, 21, 24, 3]]
/**
 * The fur comes before the nose and the inner ears, which it would otherwise paint over.
 */
const cat = (fur: Colour): Box[] => [
  ...([
    [fur, 5, 4, 3, 3],
    [fur, 16, 4, 3, 3],
    [fur, 5, 6, 14, 9],
    [fur, 7, 15, 10, 8],
  ] as const),
  ...([
    [fur, 17, 19, 4, 2],
    [fur, 20, 14, 2, 6],
    ['nose', 11, 11, 2, 1],
    ['nose', 6, 5, 1, 1],
    ['nose', 17, 5, 1, 1],
  ] as const),
]

/**
 * For each layer and variant, how many pieces in a hundred have it, and what is drawn. The first layer is at the
 * bottom.
 */
const LAYERS: Readonly<Record<string, Readonly<Record<string, readonly [weight: number, ...boxes: Box[]]>>>> = {
  Sky: {
    Dusk: [40, ...sky('dusk', ['sun', 15, 14, 6, 7])],
    Noon: [30, ...sky('noon', ['white', 1, 1, 5, 2])],
    Night: [
      20,
      ...sky('night', ['star', 3, 3, 1, 1], ['star', 20, 2, 1, 1], ['star', 12, 1, 1, 1], ['star', 2, 12, 1, 1]),
    ],
    Rain: [
      10,
      ...sky('rain', ['drop', 2, 5, 1, 3], ['drop', 21, 8, 1, 3], ['drop', 11, 1, 1, 2], ['drop', 3, 15, 1, 3]),
    ],
  },
  Fur: {
    Sand: [40, ...cat('sand')],
    Cloud: [30, ...cat('cloud')],
    Rust: [20, ...cat('rust')],
    Ink: [10, ...cat('ink')],
  },
  Eyes: {
    Awake: [60, ['white', 7, 8, 3, 3], ['white', 14, 8, 3, 3], ['dark', 8, 9, 1, 2], ['dark', 15, 9, 1, 2]],
    Sly: [30, ['gold', 7, 9, 3, 2], ['gold', 14, 9, 3, 2], ['dark', 9, 9, 1, 2], ['dark', 16, 9, 1, 2]],
    Asleep: [10, ['nose', 7, 10, 3, 1], ['nose', 14, 10, 3, 1]],
  },
  With: {
    Nothing: [50],
    Scarf: [25, ['red', 6, 15, 12, 2], ['red', 14, 17, 2, 3]],
    Cap: [15, ['blue', 7, 3, 10, 3], ['blue', 5, 6, 14, 1], ['white', 11, 4, 2, 1]],
    Herring: [10, ['silver', 6, 13, 10, 2], ['silver', 16, 12, 2, 4], ['dark', 7, 13, 1, 1]],
  },
}

function draw(boxes: readonly Box[]): string {
  // 0 is transparent.
  const px = new Uint8Array(SIDE * SIDE)
  // Later boxes overwrite earlier ones. The cat's nose at 11, 11, two wide, fills places 275 and
  // 276 with 13, since nose is the thirteenth colour. A variant without boxes, such as Nothing,
  // stays transparent throughout.
  for (const [colour, x, y, width, height] of boxes)
    for (let row = y; row < y + height; row++)
      px.fill(NAMES.indexOf(colour) + 1, row * SIDE + x, row * SIDE + x + width)
  // Entry 0 has an alpha of 0 and moves every colour up by one, which the + 1 above matches.
  return toBase64(pngOf({ w: SIDE, h: SIDE, px }, [[0, 0, 0, 0], ...NAMES.map((name) => COLOURS[name])]))
}

const addressAt = (name: string): string => addressOf(publicKeyOf(neighbourKey(name)))

/** Opens the collection, from which three neighbours have already minted. */
export async function openHarbourCats(world: World): Promise<void> {
  // Layers and pictures both come from LAYERS, so their names agree: the variant Dusk of the layer
  // Sky has its picture under Sky/Dusk.
  const cats: Collection = {
    id: 'harbourcats1',
    name: 'Harbour Cats',
    supply: 500,
    priceSats: 2_000_000,
    royaltyBps: 500,
    description: 'Five hundred cats who know when the boats come in.',
    width: SIDE,
    height: SIDE,
    mode: 'both',
    status: 'live',
    featured: true,
    creator: addressAt('Ines'),
    layers: Object.entries(LAYERS).map(([name, variants]) => ({
      name,
      variants: Object.entries(variants).map(([variant, [weight]]) => ({ name: variant, weight })),
    })),
    pictures: new Map(
      Object.entries(LAYERS).flatMap(([layer, variants]) =>
        Object.entries(variants).map(([variant, [, ...boxes]]) => [`${layer}/${variant}`, draw(boxes)] as const),
      ),
    ),
    pieces: [],
  }
  const desk = world.apps.collections
  desk.all.set(cats.id, cats)
  const { houseCutSats, creatorCutSats } = cutsOf(cats)
  const { main } = world
  for (const name of ['Emil', 'Juno', 'Kofi']) {
    // Both shares are paid in one transaction, whose id goes into the order as pay. So the payment
    // has to come before the signing.
    const { txid } = main.pay([
      { script: main.lockOf(HOUSE_ADDRESS), satoshis: houseCutSats },
      { script: main.lockOf(cats.creator), satoshis: creatorCutSats },
    ])
    const a = addressAt(name)
    // Differs by name, so no two of the three orders share a seed.
    const seed = `${name}'s cat`
    const order = { p: 'morvik-collection-mint', id: cats.id, pay: txid, seed, a, t: unixNow() }
    // Signed with the key from which the address in the order is derived, so record.pub and that
    // address belong together.
    const record = await signRecord(signerOf(neighbourKey(name)), order)
    mint(world, desk, cats, { address: a, pub: record.pub, record })
  }
}
