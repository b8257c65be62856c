// The city's pictures by name. Most are cut out of three sheets, which load with the first map. Until then, and where
// the sheets have no picture, one is painted by code.
import { loadPicture } from '#common/picture.ts'
import { paintedSprite } from '../../paint/painted-sprite.ts'
import type { IsoSprite } from './sprite.ts'
import { type Has, substituteFor } from './substitutes.ts'
import { forgetAll, keptUntilAtlas } from './until-atlas.ts'

/**
 * `sprites` holds for each picture: its sheet, x, y, w and h on the sheet, and the tiles that it stands on (across and
 * down).
 */
interface IsoAtlas {
  readonly sheets: readonly string[]
  readonly sprites: Readonly<Record<string, readonly number[]>>
}

let sprites: ReadonlyMap<string, IsoSprite> = new Map()
let loading: Promise<boolean> | undefined
let stamp = 0
const counts = keptUntilAtlas<number>()

/** Loads the pictures, once for the page. Resolves to whether any of them came. */
export function loadIsoAtlas(): Promise<boolean> {
  loading ??= load().catch(() => false)
  return loading
}

async function load(): Promise<boolean> {
  const atlas: IsoAtlas = (await import('./iso.json')).default
  const sheets = await Promise.all(atlas.sheets.map(loadSheet))
  sprites = spritesOf(atlas, sheets)
  forgetAll()
  stamp++
  return sprites.size > 0
}

/** Loads a sheet as a bitmap, which stays decoded. An image would be decoded again in the middle of a drag. */
const loadSheet = (name: string): Promise<CanvasImageSource | null> =>
  loadPicture(`./city/${name}`)
    .then((image) => createImageBitmap(image))
    .catch(() => null)

/** The pictures of all sheets that have loaded. */
export function spritesOf(atlas: IsoAtlas, sheets: readonly (CanvasImageSource | null)[]): Map<string, IsoSprite> {
  const found = new Map<string, IsoSprite>()
  for (const [name, [sheet = -1, sx, sy, w, h, fw = 1, fh = 1]] of Object.entries(atlas.sprites)) {
    const src = sheets[sheet]
    if (!src || sx === undefined || sy === undefined || w === undefined || h === undefined) continue
    found.set(name, { name, src, sx, sy, w, h, fw, fh, real: true })
  }
  return found
}

/** A number that changes once the sheets have loaded. Everything drawn from the old pictures is then out of date. */
export const atlasStamp = (): number => stamp

const has: Has = (name) => sprites.has(name)

export const isoSprite = (name: string, fw = 1, fh = 1): IsoSprite => sprites.get(name) ?? paintedSprite(name, fw, fh)

/** A building's picture. If the sheets lack it, one of another era or look, or else a painted one. */
export function eraSprite(name: string, fw: number, fh: number): IsoSprite {
  const real = sprites.get(name) ?? sprites.get(substituteFor(name, has) ?? '')
  return real ?? paintedSprite(name, fw, fh)
}

/** How many variants of a picture there are: "g-grass-" → 4. Returns `without` if the sheets have none. */
export function variantCount(prefix: string, without: number): number {
  let count = counts.get(prefix)
  if (count === undefined) {
    count = 0
    while (has(`${prefix}${count}`)) count++
    counts.set(prefix, count)
  }
  return count || without
}
