// What things sound like: doors, finds, fire below.

import { instruments } from '../instruments.ts'
import { bubbles, clack, corridor, debris, HINGE, puff, rush, STEEL, thump, WOOD } from '../noises.ts'
import type { Recipe } from '../recipe.ts'
import {
  dice,
  drive,
  filter,
  type Layer,
  layer,
  type Mode,
  noise,
  path,
  RATE,
  saw,
  shape,
  sine,
  soften,
  struck,
} from '../synth.ts'

export const things = {
  /** A latch, a heavy leaf on dry hinges, the stop. */
  door: [
    -18,
    () => {
      const roll = dice(51)
      const tension = (time: number) => Math.sin((time - 0.12) * 4.3)
      const creaks: Layer[] = []
      for (let time = 0.12; time < 0.85; time += (0.03 - 0.016 * tension(time)) * (0.85 + 0.3 * roll())) {
        creaks.push([struck(0.09, 310 + 90 * tension(time), HINGE, 52), 0.3 + 0.2 * roll(), time])
        creaks.push([puff(0.012, 'band', 2300 + 900 * roll(), 60 + creaks.length), 0.35 + 0.3 * roll(), time])
      }
      const slide = shape(filter(noise(0.8, 53), 'low', 260, 1), (time) => Math.sin((Math.PI * time) / 0.8) ** 0.6)
      return corridor(
        layer(
          [struck(0.1, 820, STEEL, 54), 0.4],
          [puff(0.03, 'band', 1300, 55), 0.7],
          ...creaks,
          [slide, 0.5, 0.08],
          [thump(130, 58, 0.3), 0.8, 0.86],
          [puff(0.1, 'band', 700, 56), 1.8, 0.86],
          [struck(0.16, 340, WOOD, 57), 0.8, 0.865],
        ),
        0.45,
        0.9,
        2600,
      )
    },
  ],

  /** The latch holds: twice against the iron, once against the wood. */
  locked: [
    -19,
    () =>
      corridor(
        layer(
          [clack(660, 281), 0.8],
          [thump(190, 110, 0.05), 0.4],
          [clack(720, 283), 0.9, 0.095],
          [clack(610, 285), 1, 0.2],
          [thump(150, 72, 0.14), 0.9, 0.2],
          [struck(0.16, 210, WOOD, 287), 0.8, 0.2],
          [struck(0.14, 1900, HINGE, 288), 0.12, 0.26],
        ),
        0.35,
        0.6,
        2800,
      ),
  ],

  /** A lever that falls into its notch. */
  switch: [
    -20,
    () =>
      corridor(
        layer(
          [clack(1150, 291), 0.45],
          [rush(0.06, [1200, 2600, 1600], 292), 0.3, 0.01],
          [clack(560, 293), 1, 0.062],
          [thump(230, 105, 0.07), 0.7, 0.062],
        ),
        0.25,
        0.4,
      ),
  ],

  /** A clutch bites, then a winch takes up the load and its teeth run ever faster. */
  lift: [
    -18,
    () => {
      const load = (time: number) => Math.min(1, time / 0.35) * Math.min(1, (1.9 - time) / 0.7)
      const turns = (time: number) => 5 * time + 4.5 * time * time
      const teeth: Layer[] = []
      for (let time = 0.2; time < 1.75; time += 0.001)
        if (Math.floor(turns(time)) > Math.floor(turns(time - 0.001)))
          teeth.push([clack(430 + (teeth.length % 3) * 35, 301 + teeth.length), 0.55 * load(time), time])
      const hum = path({ 0: 38, 0.9: 62, 1.9: 66 })
      const motor = layer(
        [filter(saw(1.9, hum), 'low', 420, 1.2), 0.6],
        [
          filter(
            saw(1.9, (time) => hum(time) * 3.02),
            'band',
            620,
            2,
          ),
          0.8,
        ],
        [filter(noise(1.9, 298), 'band', 900, 1), 0.25],
      )
      return corridor(
        layer([clack(380, 299), 1.5], [thump(140, 52, 0.3), 0.6], [shape(motor, load), 0.8], ...teeth),
        0.4,
        0.9,
        2400,
      )
    },
  ],

  crate: [
    -15,
    () =>
      corridor(
        drive(
          layer(
            [thump(170, 78, 0.2), 0.9],
            [puff(0.05, 'band', 950, 91), 1.6],
            [puff(0.015, 'high', 2000, 92), 0.6],
            [debris(34, 0.42, 260, 1500, WOOD, 93), 0.75, 0.008],
            [
              shape(puff(0.3, 'band', 1400, 94), (time) => (dice(Math.floor(time * 160))() > 0.55 ? 1 : 0.15)),
              0.5,
              0.01,
            ],
          ),
          1.5,
        ),
        0.28,
        0.5,
      ),
  ],

  /** Cloth, then a bolt drawn and let go. */
  weapon: [
    -20,
    () =>
      corridor(
        layer(
          [shape(filter(noise(0.12, 61), 'band', 1700, 0.8), (time) => Math.sin((Math.PI * time) / 0.12) ** 2), 0.22],
          [struck(0.12, 940, STEEL, 62), 0.5, 0.1],
          [puff(0.025, 'band', 2300, 63), 0.9, 0.1],
          [shape(filter(noise(0.08, 64), 'band', path({ 0: 1500, 0.08: 3200 }), 2), (time) => time * 12), 0.35, 0.125],
          [struck(0.16, 640, STEEL, 65), 0.8, 0.215],
          [puff(0.03, 'band', 1500, 66), 1.4, 0.215],
          [thump(260, 140, 0.05), 0.5, 0.215],
        ),
        0.2,
        0.35,
      ),
  ],

  pickup: [
    -21,
    () => {
      const notes = layer([instruments.bell(587.33, 0, 0.8, 1), 0.8], [instruments.bell(880, 0, 0.9, 2), 1, 0.07])
      return corridor(
        shape(notes.slice(0, 0.6 * RATE), (time) => Math.cos((time / 0.6) * (Math.PI / 2))),
        0.25,
        0.4,
      )
    },
  ],

  /** Iron on a ring, then the two notes of a pickup, a fifth higher. */
  key: [
    -20,
    () => {
      const iron = STEEL.map(([ratio, gain, fall]): Mode => [ratio, gain, fall * 2.4])
      const ring = [
        [2350, 0],
        [3120, 0.05],
        [2780, 0.11],
        [3900, 0.15],
      ].map(([pitch = 0, at], i): Layer => [struck(0.4, pitch, iron, 311 + i), 0.14, at])
      const notes = layer(
        [instruments.bell(880, 0, 0.75, 1), 0.8, 0.08],
        [instruments.bell(1318.51, 0, 0.85, 2), 0.9, 0.17],
      ).slice(0, 0.95 * RATE)
      return corridor(
        layer(...ring, [shape(notes, (time) => Math.cos((time / 0.95) * (Math.PI / 2))), 1]),
        0.35,
        0.7,
        6000,
      )
    },
  ],

  /** The first notes of the genesis theme, run up to its strangest tone. */
  secret: [
    -18,
    () => {
      const notes = [440, 587.33, 659.26, 830.61, 1174.66]
      const run = notes.map((pitch, i): Layer => [instruments.bell(pitch, 0, 0.75 + i * 0.05, i), 0.8, i * 0.085])
      return corridor(layer(...run).slice(0, 1.7 * RATE), 0.7, 1.4, 6000)
    },
  ],

  /** Strength that comes up from the ground: the music's motif once more, in three octaves. */
  booster: [
    -17,
    () => {
      const lift = path({ 0: 73.4, 0.5: 293.7, 1: 293.7 })
      const power = filter(
        layer([saw(1, lift), 0.5], [saw(1, (time) => lift(time) * 1.503), 0.4]),
        'low',
        path({ 0: 200, 0.5: 3400, 1: 500 }),
        1.6,
      )
      const swell = (time: number) => Math.min(1, time / 0.45) ** 1.5 * Math.min(1, (1 - time) / 0.45)
      const sign = [440, 587.33, 659.26, 880, 1174.66, 1318.51]
      const notes = sign.map((pitch, i): Layer => [instruments.bell(pitch, 0, 0.6 + i * 0.05, i), 0.42, i * 0.08])
      return corridor(
        layer([shape(drive(power, 1.5), swell), 0.5], [thump(160, 55, 0.3), 0.5, 0.48], ...notes).slice(0, 1.5 * RATE),
        0.5,
        1,
        5500,
      )
    },
  ],

  /** Air drawn together, a flash, and glass that rings after. */
  teleport: [
    -16,
    () => {
      const glides = [1, 1.5, 2.01, 2.99, 4.02, 6.03].map(
        (ratio, i): Layer => [
          shape(
            sine(0.62, path({ 0: 110 * ratio, 0.62: 440 * ratio })),
            (time) => (time / 0.62) ** (1.5 + i * 0.3) * (0.8 + 0.2 * Math.sin(time * (40 + i * 9))),
          ),
          0.5 / (1 + i * 0.5),
        ],
      )
      const air = shape(
        filter(noise(0.62, 81), 'band', path({ 0: 300, 0.62: 3600 }), 1.8),
        (time) => (time / 0.62) ** 3,
      )
      const glass = [880, 1318.5, 1760, 2637].map(
        (pitch, i): Layer => [instruments.bell(pitch, 0, 0.6, i + 1), 0.34, 0.62 + i * 0.03],
      )
      const flash: Layer[] = [
        [thump(240, 62, 0.3), 0.9, 0.615],
        [puff(0.2, 'band', 2400, 82), 0.6, 0.615],
      ]
      const whole = layer(...glides, [air, 0.8], ...flash, ...glass).slice(0, 1.6 * RATE)
      return corridor(soften(whole, 0.005, 0.3), 0.6, 1.2, 6000)
    },
  ],

  /** Played again every 1.9 seconds: it fades in and out, so that the pool never goes quiet. */
  lava: [
    -22,
    () => {
      const boils = Array.from({ length: 7 }, (_, i): Layer => [bubbles(6, 0.4, 70, 380, 321 + i), 0.45, i * 0.33])
      // A phone's loudspeaker can't play the deep ones.
      const small = Array.from(
        { length: 7 },
        (_, i): Layer => [bubbles(7, 0.4, 320, 1200, 341 + i), 0.5, 0.1 + i * 0.33],
      )
      const deep = filter(filter(noise(2.8, 331), 'low', 140, 0.9), 'high', 45)
      const skin = shape(
        filter(noise(2.8, 332), 'band', 620, 0.8),
        (time) => 0.5 + 0.5 * Math.sin(time * 9 + 2 * Math.sin(time * 5)),
      )
      const whole = layer([deep, 0.8], [skin, 0.55], ...boils, ...small, [
        debris(12, 2, 500, 1800, HINGE, 333),
        0.05,
        0.3,
      ])
      return shape(whole, (time) => Math.min(1, time / 0.6) * Math.min(1, (2.8 - time) / 0.9))
    },
  ],
} satisfies Record<string, Recipe>
