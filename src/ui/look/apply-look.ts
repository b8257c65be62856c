// Applies the user's look to the page: sets variables and attributes on the root element, which the stylesheets use.
import type { LookSettings } from '#common/types/look.ts'
import { setUiSoundsOn } from '../sounds/ui-sounds.ts'
import { DEFAULT_ACCENT, hexOf, legibleAccent, lighter, parseHexColor } from './colors.ts'
import { isLiveWall, liveWall } from './live-walls.ts'
import { THEME_VARS, THEMES } from './themes.ts'
import { knownWallPicture, wallPictureUrl } from './wall-picture.ts'
import { WALL_FIT_RULES, WALL_PRESETS } from './walls.ts'

const DESK = 'var(--desk, #100c18)'

/** The measures of the home screen's icons, in pixels. `cols` is how many stand side by side on a phone. */
export const ICON_SIZES = {
  small: { cell: 82, w: 76, glyph: 42, font: 21, img: 32, svg: 27, cols: 4 },
  medium: { cell: 96, w: 88, glyph: 52, font: 26, img: 40, svg: 34, cols: 3 },
  large: { cell: 114, w: 104, glyph: 64, font: 32, img: 50, svg: 42, cols: 3 },
} as const

/**
 * Returns the CSS background of a wallpaper; "" for the default one, which the stylesheet draws, and for a picture that
 * is missing. `picture` is the address of the wallpaper's picture, if it has one.
 */
export function wallpaperCss({ wall, fit, dim }: LookSettings, picture: string | null): string {
  const ground = groundOf(wall, fit, picture)
  const veil = dim > 0 ? `linear-gradient(rgba(0, 0, 0, ${dim.toFixed(2)}) 0 0), ` : ''
  return ground && veil + ground
}

function groundOf(wall: LookSettings['wall'], fit: LookSettings['fit'], picture: string | null): string {
  const laid = (url: string | null) => (url ? `url("${url}") ${WALL_FIT_RULES[fit]}, ${DESK}` : '')
  switch (wall.kind) {
    case 'preset':
      return WALL_PRESETS.find(({ id }) => id === wall.id)?.css ?? ''
    case 'live':
      return (isLiveWall(wall.id) && liveWall(wall.id)?.base) || ''
    case 'color':
      return hexOf(parseHexColor(wall.color) ?? [16, 12, 24])
    case 'picture':
    case 'held':
      return laid(picture)
  }
}

let applied = 0

/** Applies a look to the page. Its picture may load slowly, and is ignored if another look has been applied by then. */
export function applyLook(look: LookSettings): void {
  const { style, dataset } = document.documentElement
  const put = (name: string, value: string | null) =>
    value === null ? style.removeProperty(`--${name}`) : style.setProperty(`--${name}`, value)

  const theme = look.theme === 'violet' ? undefined : THEMES.find(({ id }) => id === look.theme)
  for (const name of THEME_VARS) put(name, theme?.vars[name] ?? null)

  const accent = legibleAccent(look.accent)
  const rgb = accent === DEFAULT_ACCENT ? null : parseHexColor(accent)
  put('copper', rgb && accent)
  put('copper-hi', rgb && hexOf(lighter(rgb, 0.3)))
  put('accent-rgb', rgb?.join(', ') ?? null)

  const { cols, ...sizes } = ICON_SIZES[look.icons]
  for (const [name, pixels] of Object.entries(sizes)) put(`icon-${name}`, `${pixels}px`)
  put('phone-cols', String(cols))

  dataset.corners = look.corners
  dataset.glass = look.glass ? 'on' : 'off'
  setUiSoundsOn(look.sounds)

  const mine = ++applied
  const paint = (picture: string | null) => {
    if (mine === applied) put('wall', wallpaperCss(look, picture) || null)
  }
  const { wall } = look
  const known = wall.kind === 'picture' ? knownWallPicture(wall.v) : null
  if (wall.kind === 'held') void heldPicture(wall.url).then(paint)
  else if (wall.kind !== 'picture' || known) paint(known)
  else void wallPictureUrl(wall.v).then(paint)
}

/**
 * Returns a safe address for a collectible's picture, which a stranger may have made. If the picture could harm the
 * page, the address shows nothing. Returns null if the code that checks the picture does not load. That code is only
 * loaded when it is needed, so that the lock screen loads fast.
 */
const heldPicture = (url: string): Promise<string | null> =>
  import('#common/strangers-pictures/tame-picture.ts').then(
    ({ tamePicture }) => tamePicture(url),
    () => null,
  )
