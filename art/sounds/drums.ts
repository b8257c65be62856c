// What has no pitch: drums, rattles, wind, birds, embers.
import {
  dice,
  filter,
  type Layer,
  layer,
  level,
  type Mode,
  noise,
  path,
  type Sound,
  shape,
  sine,
  soften,
  strike,
  struck,
} from './synth.ts'

export const BOX: readonly Mode[] = [
  [1, 0.7, 0.09],
  [2.57, 0.35, 0.05],
  [4.6, 0.12, 0.03],
]
const IRON: readonly Mode[] = [
  [1, 0.35, 0.7],
  [2.76, 0.5, 0.9],
  [3.41, 0.2, 0.5],
  [5.4, 0.4, 0.5],
  [7.1, 0.15, 0.2],
  [8.93, 0.12, 0.15],
]
const SKIN: readonly Mode[] = [
  [1, 1, 0.5],
  [1.59, 0.5, 0.26],
  [2.14, 0.35, 0.2],
  [2.65, 0.22, 0.14],
  [3.16, 0.14, 0.1],
]

/** A stroke with a force from 0 to 1; the seed makes each one a little different. */
type Drum = (force: number, seed: number) => Sound

export const drums = {
  heart: (force) => shape(sine(0.5, path({ 0: 110, 0.05: 62, 0.5: 46 })), (time) => force * strike(time, 0.005, 0.42)),

  kick: (force, seed) =>
    layer(
      [shape(sine(0.42, path({ 0: 190, 0.03: 82, 0.4: 48 })), (time) => strike(time, 0.002, 0.36)), force],
      [shape(filter(noise(0.02, seed), 'low', 2200), (time) => strike(time, 0.001, 0.015)), force * 0.35],
    ),

  /** A big drum: a skin's modes with a falling pitch, and the stick. */
  taiko: (force, seed) =>
    layer(
      [
        struck(
          0.9,
          74 + (seed % 3),
          SKIN.map(([ratio, loud, fall], i): Mode => [ratio, loud * (i ? force : 1), fall * 1.5]),
          seed,
        ),
        force * 0.6,
      ],
      [shape(sine(0.2, path({ 0: 170, 0.06: 78 })), (time) => strike(time, 0.002, 0.15)), force * 0.5],
      [
        shape(filter(noise(0.08, seed), 'band', 900 + 900 * force, 0.8), (time) => strike(time, 0.001, 0.05)),
        force * 0.5,
      ],
    ),

  tom: (force, seed) =>
    layer(
      [
        struck(
          0.5,
          142 + (seed % 5),
          SKIN.map(([ratio, loud, fall]): Mode => [ratio, loud, fall * 0.8]),
          seed,
        ),
        force * 0.5,
      ],
      [shape(filter(noise(0.04, seed), 'band', 1600, 0.8), (time) => strike(time, 0.001, 0.03)), force * 0.35],
    ),

  /** A frame drum in its middle and at its rim. */
  dum: (force, seed) =>
    layer(
      [
        struck(
          0.8,
          92 + (seed % 3),
          SKIN.map(([ratio, loud, fall], i): Mode => [ratio, loud * (i ? 0.6 : 1), fall * 1.4]),
          seed,
        ),
        force * 0.6,
      ],
      [shape(filter(noise(0.05, seed), 'band', 500, 0.8), (time) => strike(time, 0.002, 0.04)), force * 0.4],
    ),
  tek: (force, seed) =>
    layer(
      [
        struck(
          0.2,
          410 + (seed % 9) * 3,
          SKIN.map(([ratio, loud, fall]): Mode => [ratio, loud, fall * 0.25]),
          seed,
        ),
        force * 0.25,
      ],
      [shape(filter(noise(0.07, seed), 'band', 2900, 1), (time) => strike(time, 0.001, 0.05)), force * 0.6],
    ),

  /** Seeds in a gourd. */
  shaker: (force, seed) =>
    shape(
      filter(filter(noise(0.12, seed), 'band', 5200, 1.2), 'high', 2500),
      (time) => force * 0.5 * strike(time, 0.018, 0.07),
    ),

  /** A finger on a wooden box. */
  wood: (force, seed) => struck(0.16, 620 + (seed % 7) * 3, BOX, seed).map((value) => value * force),

  /** Hammered iron. */
  anvil: (force, seed) => struck(1.1, 418, IRON, seed).map((value) => value * force * 0.6),

  /** A wave that comes and goes. */
  surf(force, seed) {
    const water = filter(filter(noise(7, seed), 'low', path({ 0: 180, 3: 1400, 7: 160 }), 0.6), 'high', 90)
    return level(
      shape(water, (time) => Math.sin((Math.PI * time) / 7) ** 2),
      force,
    )
  },

  /** Wind that whistles round an edge. */
  wind(force, seed) {
    const edge = path({ 0: 420, 1.7: 760 + (seed % 5) * 60, 3.1: 560, 4.4: 900, 6.5: 380 })
    const air = layer(
      [filter(noise(6.5, seed), 'band', edge, 9), 1],
      [filter(noise(6.5, seed + 1), 'band', (time) => edge(time) * 2.1, 4), 0.35],
    )
    return level(
      shape(air, (time) => Math.sin((Math.PI * time) / 6.5) ** 2),
      force,
    )
  },

  /** A small bird: two to four short whistles that bend. */
  bird(force, seed) {
    const roll = dice(seed)
    const top = 2300 + 1500 * roll()
    const calls = Array.from({ length: 2 + Math.floor(roll() * 2.5) }, (_, i): Layer => {
      const bend = path({ 0: top * (0.75 + 0.2 * roll()), 0.05: top, 0.12: top * (0.8 + 0.15 * roll()) })
      return [
        shape(sine(0.12, bend), (time) => Math.sin((Math.PI * time) / 0.12) ** 2),
        force * 0.3,
        i * (0.13 + 0.03 * roll()),
      ]
    })
    return layer(...calls)
  },

  /** Rock that moves far below. */
  rumble(force, seed) {
    const rock = filter(filter(noise(4, seed), 'low', path({ 0: 60, 1.2: 170, 4: 50 }), 1), 'high', 32)
    return level(
      shape(rock, (time) => Math.sin((Math.PI * time) / 4) ** 1.5),
      force,
    )
  },

  /** Embers that crack. */
  ember(force, seed) {
    const crack = filter(noise(0.03, seed), 'band', 1800 + (seed % 9) * 260, 2.5)
    return soften(
      shape(crack, (time) => force * strike(time, 0.0006, 0.012)),
      0.0005,
      0.004,
    )
  },
} satisfies Record<string, Drum>
