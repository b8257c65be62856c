// The hero's colours. The game recolours shirt, hair and legs for each person and looks only at a pixel's largest
// channel. So in these ramps that channel is exactly the base colour's, times a step. Only the hue leans, to violet and
// to cream.
import { INK, type Rgb, rgb } from '../light.ts'
import { Palette } from '../solid/picture.ts'

const SHADOW = rgb('#5a2f9a')
const LIGHT = rgb('#ffe9b8')

/** How bright each tone is compared with the ramp's own colour. */
const SKIN = [0.36, 0.52, 0.68, 0.84, 1, 1.15, 1.3, 1.46]
/** Bright cloth turns white at a quarter above its own brightness, so its highlights stay below that. */
const CLOTH = [0.36, 0.52, 0.68, 0.82, 0.94, 1.02, 1.1, 1.2]
/** Dark colours need steps that lie further apart, or their folds vanish. */
const HAIR = [0.42, 0.56, 0.7, 0.84, 1, 1.16, 1.32, 1.5]
const DARK = [0.42, 0.56, 0.72, 0.88, 1.08, 1.34, 1.6, 1.9]

function ramp(hex: string, steps = SKIN): Rgb[] {
  const own = rgb(hex)
  const top = Math.max(...own)
  return steps.map((step, i) => {
    const lean = i < 4 ? (4 - i) * 0.07 : (i - 4) * 0.1
    const towards = i < 4 ? SHADOW : LIGHT
    const mixed = own.map((v, k) => v + (((towards[k] ?? 0) * top) / 255 - v) * lean)
    const scale = (step * top) / Math.max(...mixed)
    const [r = 0, g = 0, b = 0] = mixed.map((v) => Math.round(Math.min(255, v * scale)))
    return [r, g, b]
  })
}

/** Coal, and the glow in its cracks. */
const CHAR = [...ramp('#2c2431', DARK).slice(0, 5), ...['#a8321c', '#ee6a1a', '#ffc048'].map(rgb)]
const FIRE = ['#7a1a20', '#b8281c', '#e04c14', '#f77d12', '#ffa81f', '#ffd040', '#ffee8a', '#fffbe0']

export const PALETTE = new Palette(INK, {
  shirt: ramp('#ac2428', CLOTH),
  hair: ramp('#442816', HAIR),
  legs: ramp('#1f2025', DARK),
  // A dull blue: the other colours of eyes come out stronger than this one.
  eyes: ramp('#56789f'),
  skin: ramp('#e0a076'),
  white: ramp(
    '#e9e2d6',
    SKIN.map((step) => Math.min(step, 1.08)),
  ),
  boot: ramp('#7a4b2c'),
  belt: ramp('#5c3a26'),
  brass: ramp('#dba032'),
  steel: ramp('#6f7b90'),
  char: CHAR,
  fire: FIRE.map(rgb),
  iron: ramp('#56607a'),
  wood: ramp('#a06a3c'),
})

/**
 * The mask's colours: red is the shirt, green the hair, blue the legs; the eyes are transparent, and all else is black.
 */
export const PARTS = ['shirt', 'hair', 'legs', 'eyes']
export const PART_COLOURS = [
  [0, 0, 0, 255],
  [255, 0, 0, 255],
  [0, 255, 0, 255],
  [0, 0, 255, 255],
  [0, 0, 0, 0],
] as const
