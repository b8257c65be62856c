// The wallpapers that don't move, and the ways to fit a picture onto the desktop.

interface WallPreset {
  id: string
  name: string
  /** A CSS background; "" for the default one, which the stylesheet draws. */
  css: string
}

/**
 * The size is a radius, and the colour fades from the centre to the edge: `dot(1.5, '#fff', 25,
 * 35)` gives a spot at most 3 px wide, centred 25 px from the left and 35 px from the top of its
 * tile. Keep x and y below the side given to `tiled`, or the centre falls outside the tile.
 */
const dot = (size: number, color: string, x: number, y: number) =>
  `radial-gradient(${size}px ${size}px at ${x}px ${y}px, ${color}, transparent)`

/**
 * Builds one layer of a CSS background, with the position before the slash and the size after it.
 * It relies on the default repetition to cover the desktop.
 */
const tiled = (image: string, side: number) => `${image} 0 0 / ${side}px ${side}px`

/**
 * In a list of layers the first is painted on top, so the opaque one comes last; CSS also allows a
 * bare colour such as Aurora's only there. The sides of the star tiles differ (180, 240, 260 and
 * 300 px), so the whole sky repeats only every 46,800 px.
 */
export const WALL_PRESETS: readonly WallPreset[] = [
  { id: 'quenrix', name: 'Quenrix', css: '' },
  { id: 'plain', name: 'Plain', css: 'var(--desk, #100c18)' },
  {
    id: 'dusk',
    name: 'Dusk',
    css: 'linear-gradient(#110a22 0%, #26113c 38%, #521c46 64%, #9a3a2c 86%, #d8682a 100%)',
  },
  {
    id: 'aurora',
    name: 'Aurora',
    css: [
      'radial-gradient(80% 50% at 28% 18%, rgba(80, 220, 170, 0.32), transparent 62%)',
      'radial-gradient(70% 60% at 76% 34%, rgba(122, 110, 240, 0.34), transparent 66%)',
      'radial-gradient(90% 60% at 50% 104%, rgba(40, 120, 160, 0.32), transparent 72%)',
      '#060a14',
    ].join(', '),
  },
  {
    id: 'deep',
    name: 'Deep sea',
    css: 'radial-gradient(120% 80% at 50% -10%, #0e4a5e 0%, #072a3a 42%, #03121c 82%)',
  },
  {
    id: 'ember',
    name: 'Ember',
    css: 'radial-gradient(90% 70% at 50% 116%, #d8582a 0%, #741e12 30%, #280a08 60%, #0c0505 86%)',
  },
  {
    id: 'blueprint',
    name: 'Blueprint',
    css: [
      tiled('linear-gradient(rgba(120, 170, 255, 0.1) 1px, transparent 1px)', 32),
      tiled('linear-gradient(90deg, rgba(120, 170, 255, 0.1) 1px, transparent 1px)', 32),
      'radial-gradient(circle at 50% 30%, #12305a, #071526 76%)',
    ].join(', '),
  },
  {
    id: 'stars',
    name: 'Starlight',
    css: [
      tiled(dot(1.5, '#fff', 25, 35), 180),
      tiled(dot(1, '#dfe6ff', 120, 92), 180),
      tiled(dot(1, '#fff', 70, 150), 240),
      tiled(dot(1.5, '#ffe9c4', 200, 44), 260),
      tiled(dot(1, '#c9d4ff', 12, 210), 300),
      'radial-gradient(circle at 50% 120%, #1a1440, #05040c 70%)',
    ].join(', '),
  },
]

/** Position, size and repetition of a picture on the desk. */
export const WALL_FIT_RULES = {
  fill: 'center / cover no-repeat',
  fit: 'center / contain no-repeat',
  center: 'center / auto no-repeat',
  tile: 'left top / auto repeat',
  stretch: 'center / 100% 100% no-repeat',
} as const
