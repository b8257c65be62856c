// What bodies sound like: feet, throats and water.

import { bubbles, clack, corridor, type Hollow, puff, thump, voice } from '../noises.ts'
import type { Recipe } from '../recipe.ts'
import { drive, filter, layer, level, noise, type OverTime, path, shape, strike } from '../synth.ts'

/** The hollows of a mouth that opens and closes as `jaw` says, in hertz. */
const mouthOf = (jaw: OverTime, narrow = 0.45): readonly Hollow[] => [
  [jaw, 5, 1],
  [(time) => 900 + jaw(time) * narrow, 7, 1],
  [2500, 8, 0.7],
  [3500, 8, 0.35],
]

/** A cry that starts in `attack` seconds and fades from `fading` seconds before its end. */
const cry = (seconds: number, attack: number, fading: number) => (time: number) =>
  Math.min(1, time / attack) * Math.min(1, (seconds - time) / fading) ** 1.3

export const bodies = {
  step: [
    -27,
    () =>
      corridor(
        layer(
          [thump(160, 95, 0.09), 0.32],
          [puff(0.09, 'band', 430, 3, { attack: 0.006, sharpness: 1 }), 1.3],
          [puff(0.05, 'band', 1500, 4, { attack: 0.008 }), 0.32, 0.004],
          [puff(0.08, 'band', 720, 5, { attack: 0.014 }), 0.75, 0.06],
        ),
        0.3,
        0.3,
      ),
  ],

  /** Both boots at once, the knees, and what hangs on the belt. */
  land: [
    -19,
    () =>
      corridor(
        layer(
          [thump(170, 56, 0.3), 0.7],
          [puff(0.17, 'band', 480, 221, { attack: 0.004 }), 2.8],
          [puff(0.06, 'band', 1300, 222), 2],
          [thump(140, 62, 0.16), 0.6, 0.045],
          [puff(0.16, 'band', 900, 223, { attack: 0.03 }), 1.5, 0.05],
          [clack(1100, 224), 0.1, 0.07],
          [clack(1450, 225), 0.06, 0.13],
        ),
        0.3,
        0.45,
      ),
  ],

  wade: [
    -24,
    () =>
      layer(
        [
          shape(filter(noise(0.5, 101), 'band', path({ 0: 700, 0.12: 1500, 0.5: 600 }), 0.8), (time) =>
            strike(time, 0.035, 0.42),
          ),
          0.5,
        ],
        [shape(filter(noise(0.2, 102), 'low', 350), (time) => strike(time, 0.01, 0.18)), 0.7],
        [bubbles(34, 0.42, 380, 2100, 103), 0.22, 0.03],
      ),
  ],

  splash: [
    -17,
    () => {
      const rise = path({ 0: 600, 0.12: 1500, 0.9: 600 })
      return corridor(
        layer(
          [thump(150, 70, 0.16), 0.7],
          [puff(0.3, 'low', 700, 231, { attack: 0.004 }), 1.5],
          [
            shape(filter(filter(noise(0.9, 232), 'band', rise, 0.8), 'low', 3200), (time) => strike(time, 0.03, 0.75)),
            0.9,
          ],
          [bubbles(30, 0.6, 240, 1300, 233), 0.3, 0.05],
          [bubbles(26, 0.7, 900, 3200, 234), 0.16, 0.25],
        ),
        0.25,
        0.5,
      )
    },
  ],

  hurt: [
    -16,
    () => {
      const pitch = path({ 0: 150, 0.09: 208, 0.42: 112 })
      const jaw = path({ 0: 420, 0.08: 740, 0.42: 520 })
      const grunt = voice(0.42, pitch, mouthOf(jaw), { breath: 0.9, rough: 0.35, seed: 41 })
      return corridor(shape(drive(level(grunt), 2), cry(0.42, 0.05, 0.25)), 0.2, 0.35)
    },
  ],

  /** Somebody else's pain: deeper, shorter, through the teeth. */
  pain: [
    -17,
    () => {
      const pitch = path({ 0: 118, 0.06: 162, 0.32: 84 })
      const jaw = path({ 0: 380, 0.07: 590, 0.32: 400 })
      const grunt = voice(0.32, pitch, mouthOf(jaw, 0.25), { breath: 0.9, rough: 0.5, seed: 241 })
      return corridor(shape(drive(level(grunt), 2.2), cry(0.32, 0.03, 0.2)), 0.25, 0.4)
    },
  ],

  /** The breath goes out, the knees give, the body lies. */
  death: [
    -15,
    () => {
      const pitch = path({ 0: 168, 0.1: 236, 0.5: 150, 0.95: 78 })
      const jaw = path({ 0: 450, 0.12: 800, 0.6: 640, 0.95: 400 })
      const groan = voice(0.95, pitch, mouthOf(jaw), { breath: 0.9, rough: 0.5, seed: 251 })
      const fall = layer(
        [thump(150, 54, 0.25), 1],
        [puff(0.12, 'band', 420, 252, { attack: 0.005 }), 1.8],
        [puff(0.14, 'band', 900, 253, { attack: 0.02 }), 0.7, 0.09],
      )
      return corridor(
        layer([shape(drive(level(groan), 2), cry(0.95, 0.04, 0.7)), 1], [fall, 0.55, 0.82]),
        0.3,
        0.7,
        3000,
      )
    },
  ],

  growl: [
    -17,
    () => {
      const pitch = path({ 0: 52, 0.35: 78, 0.8: 66, 1.3: 44 })
      const open = path({ 0: 320, 0.45: 760, 1.3: 300 })
      const mouth: Hollow[] = [
        [open, 4, 1.6],
        [(time) => open(time) * 2.3, 5, 1.6],
        [2500, 5, 0.7],
        [130, 1.2, 0.1],
      ]
      const throat = voice(1.3, pitch, mouth, { breath: 0.5, rough: 0.7, seed: 43 })
      const flutter = (time: number) => 0.7 + 0.3 * Math.sin(2 * Math.PI * (23 * time + 4 * time * time))
      const swell = (time: number) => Math.sin(Math.PI * Math.min(1, time / 1.3) ** 0.7) ** 1.5
      return corridor(
        shape(drive(level(throat), 2.4), (time) => swell(time) * flutter(time)),
        0.35,
        0.9,
        2500,
      )
    },
  ],

  /** The growl breaks, gurgles and drops. */
  'death-foe': [
    -15,
    () => {
      const pitch = path({ 0: 88, 0.12: 132, 0.6: 70, 1.15: 36 })
      const jaw = path({ 0: 380, 0.15: 820, 0.7: 520, 1.15: 300 })
      const mouth: Hollow[] = [
        [jaw, 4, 1.5],
        [(time) => jaw(time) * 2.1, 5, 1.4],
        [2500, 5, 0.7],
        [140, 1.2, 0.1],
      ]
      const throat = voice(1.15, pitch, mouth, { breath: 0.6, rough: 0.6, seed: 261 })
      const flutter = (time: number) => 0.72 + 0.28 * Math.sin(2 * Math.PI * (27 * time - 6 * time * time))
      const fall = layer([thump(120, 46, 0.32), 1], [puff(0.16, 'band', 330, 262, { attack: 0.005 }), 1.8])
      return corridor(
        layer(
          [shape(drive(level(throat), 2.6), (time) => cry(1.15, 0.03, 0.8)(time) * flutter(time)), 1],
          [bubbles(14, 0.5, 170, 520, 263), 0.16, 0.55],
          [fall, 0.6, 0.98],
        ),
        0.35,
        0.9,
        2500,
      )
    },
  ],

  /** Over the edge: the wind takes the cry along. */
  fall: [
    -17,
    () => {
      const wind = filter(noise(1.4, 271), 'band', path({ 0: 260, 0.9: 1250, 1.4: 900 }), 0.9)
      const cloth = (time: number) => 0.75 + 0.25 * Math.sin(2 * Math.PI * (11 * time + 5 * time * time))
      const jaw = path({ 0: 600, 0.2: 820, 1.2: 600 })
      const away = voice(1.2, path({ 0: 250, 0.15: 330, 1.2: 165 }), mouthOf(jaw), {
        breath: 0.5,
        rough: 0.15,
        seed: 272,
      })
      return corridor(
        layer(
          [shape(wind, (time) => Math.sin(Math.PI * Math.min(1, time / 1.4) ** 1.4) ** 1.3 * cloth(time)), 1.2],
          [
            shape(
              filter(level(away), 'low', path({ 0: 5000, 1.2: 700 })),
              (time) => Math.min(1, time / 0.06) * Math.exp(-time * 3.2),
            ),
            0.55,
          ],
        ),
        0.5,
        1.2,
        3000,
      )
    },
  ],
} satisfies Record<string, Recipe>
