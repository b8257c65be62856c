// What effects are built from: blows, throats, bubbles, splinters, and the corridor around them.
import { roomOf } from './room.ts'
import {
  dice,
  filter,
  type Layer,
  layer,
  type Mode,
  type Moving,
  noise,
  type OverTime,
  path,
  type Sound,
  saw,
  shape,
  sine,
  strike,
  struck,
} from './synth.ts'

/** Noise in a band that dies away: the base of most blows. */
export const puff = (
  seconds: number,
  kind: 'low' | 'high' | 'band',
  cutoff: Moving,
  seed: number,
  { attack = 0.001, sharpness = 0.7 } = {},
) => shape(filter(noise(seconds, seed), kind, cutoff, sharpness), (time) => strike(time, attack, seconds * 0.9))

/** A low blow whose pitch drops at once. */
export const thump = (from: number, to: number, seconds: number) =>
  shape(sine(seconds, path({ 0: from, [seconds * 0.2]: to, [seconds]: to * 0.8 })), (time) =>
    strike(time, 0.002, seconds * 0.9),
  )

/** Adds the stone corridor in which the games are played. */
export function corridor(sound: Sound, loud: number, seconds = 0.5, damping = 3500): Sound {
  const [left, right] = roomOf([sound, sound], { seconds, size: 0.45, damping })
  return layer([sound, 1], [layer([left, 0.5], [right, 0.5]), loud])
}

/** A hollow of the mouth, which lets a band of the throat's buzz through. */
export type Hollow = readonly [hertz: Moving, sharpness: number, gain: number]

/** A voice: a buzzing throat through the hollows of a mouth. */
export function voice(
  seconds: number,
  pitch: OverTime,
  mouth: readonly Hollow[],
  { breath = 0.2, rough = 0, seed = 1 } = {},
): Sound {
  const roll = dice(seed)
  let wander = 0
  const throat = saw(seconds, (time) => {
    wander = wander * 0.998 + (roll() - 0.5) * 0.002 * (1 + rough * 6)
    return pitch(time) * (1 + wander)
  })
  const air = filter(noise(seconds, seed), 'high', 500)
  const source = layer([filter(throat, 'low', 2200, 0.6), 1], [air, breath])
  const torn = shape(source, (time) => 1 - rough * (0.5 + 0.5 * Math.sin(time * pitch(time) * Math.PI)))
  return layer(
    ...mouth.map(([cutoff, sharpness, gain]): Layer => [filter(torn, 'band', cutoff, sharpness), gain / sharpness]),
  )
}

/** Bubbles: the smaller, the higher, and each one's pitch rises as it nears the surface. */
export function bubbles(count: number, seconds: number, low: number, high: number, seed: number): Sound {
  const roll = dice(seed)
  return layer(
    ...Array.from({ length: count }, (): Layer => {
      const pitch = low * (high / low) ** roll()
      const rise = 1 + roll() * 6
      const length = 12 / pitch + 0.02
      const ring = shape(
        sine(length, (time) => pitch * (1 + rise * time)),
        (time) => strike(time, 0.002, length * 0.9),
      )
      const when = roll() ** 1.4
      return [ring, (low / pitch) ** 0.4 * (0.3 + roll()) * (1 - 0.85 * when), seconds * when]
    }),
  )
}

/** Splinters, shards or sparks: many small bodies struck one after the other, ever fewer. */
export function debris(
  count: number,
  seconds: number,
  low: number,
  high: number,
  modes: readonly Mode[],
  seed: number,
): Sound {
  const roll = dice(seed)
  return layer(
    ...Array.from({ length: count }, (_, i): Layer => {
      const when = seconds * roll() ** 2
      return [
        struck(0.14, low * (high / low) ** roll(), modes, seed + i),
        (0.2 + 0.8 * roll()) * (1 - when / seconds) ** 0.7,
        when,
      ]
    }),
  )
}

export const WOOD: readonly Mode[] = [
  [1, 0.7, 0.07],
  [2.57, 0.5, 0.04],
  [4.6, 0.3, 0.025],
  [6.3, 0.15, 0.02],
]
export const HINGE: readonly Mode[] = [
  [1, 0.6, 0.05],
  [1.83, 0.5, 0.05],
  [2.9, 0.4, 0.03],
  [4.7, 0.35, 0.02],
  [7.9, 0.25, 0.015],
]
export const STEEL: readonly Mode[] = [
  [1, 0.4, 0.12],
  [2.32, 0.5, 0.09],
  [3.85, 0.4, 0.07],
  [5.1, 0.3, 0.05],
  [7.7, 0.2, 0.03],
]

/** Two pieces of iron that meet. */
export const clack = (pitch: number, seed: number) =>
  layer([struck(0.14, pitch, STEEL, seed), 0.6], [puff(0.028, 'band', pitch * 2.3, seed + 1), 1])

/** Air pushed aside by something fast. The pitches are those at the start, at the fastest moment and at the end. */
export function rush(
  seconds: number,
  [from, top, to]: readonly [number, number, number],
  seed: number,
  sharpness = 2,
): Sound {
  const arc = (time: number) => Math.sin(Math.PI * Math.min(1, time / seconds)) ** 3
  return shape(
    filter(noise(seconds, seed), 'band', path({ 0: from, [seconds * 0.55]: top, [seconds]: to }), sharpness),
    arc,
  )
}
