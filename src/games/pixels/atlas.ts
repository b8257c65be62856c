// The pictures of the first-person games, by name. The first sheet has hands, weapons, pickups, props and effects; the
// second has foes, the flamethrower, most thrown weapons, and explosions.
import { rectsOf, Sheet, type SpriteRects } from './sheet.ts'
import foes from './tables/foes.json'
import sprites from './tables/sprites.json'

export const SPRITE_SHEET_URL = './games/sprites.png'
export const SPRITE_SHEET_SIZE = { w: 2048, h: 3692 } as const

/**
 * The pixel rows at which the files of the second sheet begin. The sheet is split, because some graphics cards only
 * take pictures of up to 4,096 pixels a side.
 */
export const FOE_SHEET_CUTS = [0, 4000, 7730] as const
export const FOE_SHEET_SIZE = { w: 2048, h: 10902 } as const

export const SPRITE_RECTS: SpriteRects = rectsOf(sprites)
export const FOE_SPRITE_RECTS: SpriteRects = rectsOf(foes)
export const SPRITE_ATLAS: SpriteRects = rectsOf({ ...sprites, ...foes })

const first = new Sheet(SPRITE_RECTS, [{ url: SPRITE_SHEET_URL, from: 0 }])
const second = new Sheet(
  FOE_SPRITE_RECTS,
  FOE_SHEET_CUTS.map((from, i) => ({ url: `./games/foes-${i + 1}.png`, from })),
)
const sheetOf = (name: string) => (name in FOE_SPRITE_RECTS ? second : first)

/**
 * Returns a picture by its name; null if there is no such picture. Also returns null until the sheet has loaded, so ask
 * again with the next frame.
 */
export const spritePicture = (name: string) => sheetOf(name).picture(name)

/** Waits for the sheet, then returns the picture. Null if there is no such picture, or if the sheet can't be loaded. */
export const spriteReady = (name: string) => sheetOf(name).ready(name)
