// What weapons sound like. The guns repeat as fast as they fire.

import { clack, corridor, debris, puff, rush, STEEL, thump, WOOD } from '../noises.ts'
import type { Recipe } from '../recipe.ts'
import {
  drive,
  filter,
  type Layer,
  layer,
  noise,
  path,
  pluck,
  RATE,
  type Sound,
  saw,
  shape,
  sine,
  strike,
  struck,
} from '../synth.ts'

interface Shot {
  /** How fast the blast dies. */
  fall: number
  blow: readonly [from: number, to: number, seconds: number]
  crack?: number
  seed: number
}

/** A shot: a blast that darkens as it dies, the blow in the chest, the crack at the muzzle. */
function shot(seconds: number, { fall, blow, crack = 1, seed }: Shot): Sound {
  const dull = path({ 0: 9000, [seconds * 0.06]: 4200, [seconds * 0.24]: 1100, [seconds]: 300 })
  return layer(
    [
      shape(
        filter(noise(seconds, seed), 'low', dull),
        (time) => 0.8 * Math.exp(-time * 50) + 0.5 * Math.exp(-time * fall),
      ),
      1.7,
    ],
    [thump(...blow), 1.2],
    [puff(0.012, 'high', 1800, seed + 1, { attack: 0.0003 }), crack],
  )
}

export const weapons = {
  pistol: [
    -12,
    () => {
      const bang = shot(0.5, { fall: 9, blow: [260, 88, 0.2], seed: 21 })
      return corridor(drive(layer([bang, 1], [struck(0.1, 1450, STEEL, 23), 0.1, 0.05]), 3), 0.5, 0.8, 4200)
    },
  ],

  /** Dry and short: it fires up to twenty times a second. */
  rifle: [
    -13,
    () => {
      const bang = shot(0.26, { fall: 16, blow: [310, 100, 0.14], crack: 1.5, seed: 111 })
      return corridor(drive(layer([bang, 1], [clack(1250, 113), 0.16, 0.035]), 3.2), 0.22, 0.3, 4800)
    },
  ],

  /** The slide goes back and forth while the echo still rolls. */
  shotgun: [
    -11,
    () => {
      const bang = drive(
        layer([shot(0.9, { fall: 4.2, blow: [215, 58, 0.42], seed: 121 }), 1.2], [puff(0.55, 'band', 380, 123), 2.4]),
        3.6,
      )
      const slide = layer(
        [clack(700, 124), 1],
        [rush(0.1, [900, 2400, 1500], 125), 0.5, 0.03],
        [clack(520, 126), 1.2, 0.15],
        [thump(220, 130, 0.05), 0.5, 0.15],
      )
      return layer([corridor(bang, 0.55, 1, 3400), 1], [corridor(slide, 0.2, 0.3), 0.13, 0.42])
    },
  ],

  /** A crack, and the valley gives it back three times. */
  sniper: [
    -11,
    () => {
      const bang = drive(shot(0.7, { fall: 6.5, blow: [270, 70, 0.34], crack: 2.2, seed: 131 }), 3.8)
      const far = [0.17, 0.36, 0.62].map(
        (when, i): Layer => [filter(bang, 'low', 1900 - i * 550), 0.3 * 0.55 ** i, when],
      )
      const bolt = layer([clack(980, 133), 1], [clack(760, 134), 1.1, 0.13])
      return layer([corridor(layer([bang, 1], ...far), 0.6, 1.5, 2600), 1], [bolt, 0.07, 0.78])
    },
  ],

  /** A cork out of an iron bottle. */
  launcher: [
    -14,
    () => {
      const tube = layer(
        [thump(340, 92, 0.3), 1],
        [puff(0.34, 'band', 290, 141, { sharpness: 4 }), 3],
        [puff(0.3, 'band', 800, 142), 2],
      )
      return corridor(
        layer([drive(tube, 2), 1], [rush(0.4, [500, 1300, 400], 143), 0.45, 0.05], [clack(840, 144), 0.22, 0.3]),
        0.4,
        0.7,
        2800,
      )
    },
  ],

  /** It lights, tears away and is gone. */
  rocket: [
    -12,
    () => {
      const flame = filter(noise(1.5, 151), 'band', path({ 0: 300, 0.12: 950, 0.5: 620, 1.5: 210 }), 0.8)
      const away = (time: number) => Math.min(1, time / 0.03) * Math.exp(-time * 3) * (0.8 + 0.2 * Math.sin(time * 190))
      const roar = shape(
        filter(noise(1.5, 152), 'low', path({ 0: 420, 1.5: 130 })),
        (time) => Math.min(1, time / 0.05) * Math.exp(-time * 2.6),
      )
      const start = shot(0.3, { fall: 14, blow: [180, 66, 0.26], crack: 0.5, seed: 153 })
      return corridor(
        drive(layer([shape(filter(flame, 'low', 2600), away), 2], [roar, 3], [start, 0.7]), 2.2),
        0.45,
        1.1,
        2600,
      )
    },
  ],

  /** The cord, the stock, the bolt in the air, and the ratchet that draws it again. */
  crossbow: [
    -16,
    () => {
      const cord = shape(pluck(0.3, 92, { bright: 0.7, ring: 0.35, seed: 161 }), (time) => Math.exp(-time * 12))
      const teeth = Array.from({ length: 6 }, (_, i): Layer => [clack(1500 + i * 40, 165 + i), 0.07, 0.5 + i * 0.062])
      return corridor(
        layer(
          [cord, 0.9],
          [thump(240, 95, 0.1), 0.8],
          [struck(0.16, 330, WOOD, 162), 0.7],
          [puff(0.03, 'band', 1900, 163), 1],
          [rush(0.3, [3200, 2300, 800], 164), 0.5, 0.01],
          ...teeth,
        ),
        0.25,
        0.45,
      )
    },
  ],

  laser: [
    -15,
    () => {
      const fall = path({ 0: 2300, 0.05: 1250, 0.34: 190 })
      const beam = layer(
        [saw(0.36, fall), 0.5],
        [saw(0.36, (time) => fall(time) * 1.507), 0.3],
        [sine(0.36, (time) => fall(time) / 2), 0.6],
      )
      const bright = filter(beam, 'low', (time) => fall(time) * 3.2, 1.6)
      const bolt = shape(drive(bright, 1.7), (time) => strike(time, 0.002, 0.36))
      return corridor(
        layer([bolt, 1], [puff(0.03, 'high', 2500, 71), 0.4], [thump(190, 70, 0.12), 0.5]),
        0.4,
        0.6,
        5000,
      )
    },
  ],

  /** Played ten times a second while it burns: soft at both ends, so that the puffs run into each other. */
  fire: [
    -19,
    () => {
      const lick = filter(noise(0.5, 171), 'band', path({ 0: 260, 0.15: 620, 0.5: 300 }), 0.7)
      const hiss = filter(noise(0.5, 172), 'band', 3400, 0.8)
      const flutter = filter(noise(0.5, 173), 'low', 24, 1)
      const swell = (time: number) => Math.min(1, time / 0.07) * Math.cos((Math.PI / 2) * (time / 0.5)) ** 1.5
      const flame = layer([filter(lick, 'low', 2200), 1.4], [hiss, 0.12], [filter(noise(0.5, 174), 'low', 190), 2.2])
      return flame.map((value, i) => value * swell(i / RATE) * (1 + 9 * (flutter[i] ?? 0)))
    },
  ],

  /** Played ten times a second. The engine turns eleven times in that time, so the overlapping strokes stay in step. */
  chainsaw: [
    -19,
    () => {
      const engine = saw(0.32, 110)
      const pot = layer(
        [filter(engine, 'band', 230, 2), 0.55],
        [filter(engine, 'band', 720, 3), 1.3],
        [filter(engine, 'band', 1350, 4), 1.3],
      )
      const teeth = shape(filter(noise(0.32, 181), 'band', 3300, 1.4), (time) => ((time * 110) % 1) ** 3)
      return shape(
        drive(layer([pot, 1.6], [teeth, 0.8]), 2.4),
        (time) => Math.min(1, time / 0.025) * Math.cos((Math.PI / 2) * (time / 0.32)) ** 1.4,
      )
    },
  ],

  swing: [-24, () => layer([rush(0.3, [260, 1150, 380], 7, 2.2), 1], [rush(0.3, [700, 2900, 900], 8, 1.5), 0.35])],

  /** The air of a swing, with a blade's ring in it. */
  slash: [
    -21,
    () => {
      const edge = [2950, 4730, 7100].map(
        (pitch, i): Layer => [sine(0.34, (time) => pitch * (1 + 0.012 * Math.sin(time * 60))), 0.05 / (i + 1)],
      )
      const ring = shape(layer(...edge), (time) => Math.sin(Math.PI * Math.min(1, time / 0.34)) ** 2)
      const air = layer([rush(0.26, [420, 2100, 600], 191), 1], [rush(0.24, [1500, 5200, 2200], 192, 1.4), 0.5, 0.01])
      return corridor(layer([air, 1], [ring, 1, 0.03]), 0.15, 0.3, 6000)
    },
  ],

  throw: [
    -23,
    () =>
      layer(
        [puff(0.07, 'band', 620, 201, { attack: 0.02 }), 0.7],
        [rush(0.24, [300, 1500, 900], 202), 1, 0.03],
        [rush(0.16, [900, 2600, 1500], 203), 0.3, 0.08],
      ),
  ],

  punch: [
    -15,
    () =>
      corridor(
        drive(
          layer(
            [thump(230, 84, 0.15), 0.75],
            [puff(0.09, 'band', 820, 11, { attack: 0.002 }), 3.2],
            [puff(0.12, 'band', 330, 12, { attack: 0.004 }), 2.6],
            [puff(0.03, 'band', 2400, 13), 1.1],
          ),
          1.8,
        ),
        0.25,
        0.35,
      ),
  ],

  /** Short and close: the sign that a shot went home. */
  hit: [
    -16,
    () =>
      drive(
        layer(
          [thump(300, 115, 0.13), 0.8],
          [puff(0.12, 'band', 1050, 211), 2.2],
          [puff(0.018, 'band', 3400, 212), 1.4],
          [puff(0.16, 'band', 420, 213, { attack: 0.003 }), 1.8],
        ),
        1.8,
      ),
  ],

  explosion: [
    -9,
    () => {
      const blast = filter(noise(2.4, 31), 'low', path({ 0: 5200, 0.08: 1700, 0.5: 420, 2.4: 70 }), 0.8)
      const fall = (time: number) => Math.min(1, time / 0.004) * (Math.exp(-time * 9) + 0.75 * Math.exp(-time * 2.4))
      const roar = shape(blast, (time) => fall(time) * (0.85 + 0.15 * Math.sin(time * 61)))
      const deep = shape(sine(1.6, path({ 0: 120, 0.12: 56, 1.6: 31 })), (time) => strike(time, 0.004, 1.5))
      const chest = shape(filter(noise(1.5, 32), 'band', path({ 0: 320, 1.5: 130 }), 0.9), (time) =>
        strike(time, 0.01, 1.3),
      )
      const burst = drive(layer([roar, 2.6], [deep, 0.7], [chest, 3]), 2.2)
      return corridor(layer([burst, 1], [debris(46, 1.5, 300, 2600, WOOD, 33), 0.22, 0.22]), 0.35, 1.3, 1800)
    },
  ],
} satisfies Record<string, Recipe>
