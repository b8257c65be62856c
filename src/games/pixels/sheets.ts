// The sheets for the status bar, for rank badges, and for the Maze seen from above.
import { rectsOf, Sheet, type SpriteRects } from './sheet.ts'
import above from './tables/above.json'
import badges from './tables/badges.json'
import hud from './tables/hud.json'

export const HUD_SHEET_URL = './games/hud.png'
export const HUD_SHEET_SIZE = { w: 2048, h: 546 } as const
export const HUD_STONE_URL = './games/hud-stone.png'
export const HUD_RECTS: SpriteRects = rectsOf(hud)
export const HUD_SHEET = new Sheet(HUD_RECTS, [{ url: HUD_SHEET_URL, from: 0 }])

/** For each panel of the status bar, the boxes that are painted on it: [x0, y0, x1, y1] in pixels of the panel. */
export const PANEL_WINDOWS = {
  'frame-empty-1': [[19, 19, 117, 119]],
  'panel-ammo': [
    [27, 22, 118, 120],
    [132, 25, 346, 116],
  ],
  'panel-health': [
    [34, 22, 141, 127],
    [159, 25, 363, 116],
  ],
  'panel-quad': [
    [27, 25, 121, 116],
    [133, 25, 225, 116],
    [237, 25, 328, 116],
    [340, 25, 437, 116],
  ],
  'panel-weapon': [[23, 21, 141, 131]],
} as const satisfies Record<string, readonly (readonly [number, number, number, number])[]>

export const BADGE_SHEET_URL = './games/badges.png'
export const BADGE_SHEET_SIZE = { w: 1024, h: 807 } as const
/** Badges by metal, grade and number of pips, such as "silver-1-2". */
export const BADGE_RECTS: SpriteRects = rectsOf(badges)
export const BADGES = new Sheet(BADGE_RECTS, [{ url: BADGE_SHEET_URL, from: 0 }])

export const TOP_SPRITE_RECTS: SpriteRects = rectsOf(above)
/** The people, the ground, the walls and the things in the Maze, as seen from above. */
export const TOP_SPRITES = new Sheet(TOP_SPRITE_RECTS, [{ url: './games/above.png', from: 0 }])
