// The plants of the lowland, with mountains behind them.

import type { Vec } from '../../solid/place.ts'
import { birds, boat, deer, herd, house, people, tents } from '../life.ts'
import { massif } from '../massif.ts'
import { clamp, fbm, mix, noise, ramp, ridged } from '../noise.ts'
import { grass, single, wood } from '../plants.ts'
import type { Light, Scene } from '../scene.ts'
import { boulders, ground, hours, laid, towers } from '../shapes.ts'

/**
 * A place on the ground without its height, which is asked for later through pen.height(...from).
 * That spread needs a tuple of fixed length; a plain number[] would not fit the two parameters.
 */
type Spot = readonly [x: number, z: number]

/**
 * Each entry is a function, so its massif, land and covers are built only when that scene is asked
 * for. Within an entry, helpers such as lane, lake or brook feed the land as well as the plants or
 * colours, so a change to one moves the terrain and what grows on it together. PLACES spreads this
 * record last, so a key repeated here replaces one from the other groups.
 */
export const alpine: Readonly<Record<string, () => Scene>> = {
  /** A lone massif over the steppe, tents at its foot. */
  'alpine-steppe': () => {
    // The massif is made once, outside land, since land is sampled point by point. The offsets in
    // the call below put its own origin at x = -700, z = 9500.
    const peak = massif('alpine-steppe', 13000, 2900, { sharp: 0.9, lone: 0.46 })
    // The broad swells fade in between z 30 and 400, which leaves only the 0.6 ripple under the
    // near grass, tents and deer. The 0.02 slope starts at z = 1500, so at z = 6500 it has lifted
    // the plain by 100.
    const land = (x: number, z: number) =>
      3 * ramp(30, 400, z) * fbm(x / 160 + 3, z / 160, 3) +
      0.6 * fbm(x / 40, z / 40, 3) +
      0.02 * Math.max(0, z - 1500) +
      peak(x + 700, z - 9500)
    return {
      hour: { ...hours.golden, sun: [-68, 17] },
      land,
      eye: 2.8,
      horizon: 0.7,
      lens: 0.98,
      patches: 0.4,
      ground: ground({ flat: '#a3995a', patch: '#8f9050', rock: '#7c6c66', steep: 0.7, snow: 950, size: 70 }),
      clouds: { base: 2300, thick: 600, size: 5600, cover: 0.38, seed: 11 },
      haze: { far: 22000, top: 900 },
      covers: [
        grass({
          tall: 0.5,
          lean: 0.7,
          leaf: ['#948844', '#7f7c3e', '#a49254', '#6c723a'],
          tips: ['#d8c88c', '#c4b070'],
          share: 0.07,
          count: 220000,
          to: 420,
          // The 0.35 floor keeps some grass between the thick patches. Dividing x by 18 but z by
          // 30 draws the patches out in depth.
          where: (x: number, z: number) => 0.35 + ramp(-0.25, 0.15, fbm(x / 18, z / 30, 3)),
        }),
        tents,
        deer(
          [
            [8, 62, 1.1, 0],
            [13, 66, 1.1, 1],
            [18, 61, -1.1, 0],
            [24, 72, 1.1, 0],
          ],
          { coat: '#5a4636', pale: '#7a6450' },
        ),
      ],
    }
  },

  /** A flower slope with two huts; the path leads on towards the peaks. */
  'alpine-grassland': () => {
    const peaks = massif('alpine-grassland', 14000, 3000, { sharp: 1.2 })
    // Sideways distance from the middle of the path, measured along x and not square to the path.
    // At z = 0 the middle is x = -0.5; at z = 100 the sine is close to -1 and the drift is 8, so
    // it lies near x = -14.5. The ramp keeps the first few steps straight.
    const lane = (x: number, z: number) => Math.abs(x + 0.5 - 6 * Math.sin(z / 21) * ramp(4, 50, z) + z * 0.08)
    // The near slope climbs by 0.09 z and then fades out between z 90 and 260, while the -120 term
    // drops the ground from z 130 to 700. The drop opens a valley between the meadow and the
    // peaks, whose origin is at x = -900, z = 8600. The sideways tilt of 0.12 x is gone by z =
    // 200, or it would grow without limit across the wide distance.
    const land = (x: number, z: number) =>
      0.7 * fbm(x / 26, z / 26, 3) +
      0.09 * z * ramp(0, 60, z) * ramp(260, 90, z) +
      0.12 * x * ramp(200, 100, z) -
      120 * ramp(130, 700, z) +
      60 * fbm(x / 420, z / 420, 4) * ramp(300, 900, z) +
      peaks(x + 900, z - 8600)
    return {
      hour: { ...hours.morning, sun: [-104, 26], bright: 4.6 },
      land,
      eye: 2.8,
      horizon: 0.62,
      lens: 0.95,
      ground: laid(
        ground({ flat: '#6f9040', patch: '#83994a', rock: '#7d7670', steep: 0.72, snow: 1050, size: 90 }),
        '#a08a66',
        (x: number, _y: number, z: number) => (z < 130 ? ramp(0.9, 0.5, lane(x, z) + 0.25 * noise(x, z)) : 0),
      ),
      clouds: { base: 2500, thick: 800, size: 4600, cover: 0.4, seed: 4 },
      haze: { far: 22000, top: 1100 },
      covers: [
        wood('spruce', {
          size: [9, 20],
          apart: 11,
          from: 260,
          to: 4200,
          leaf: ['#35553a', '#42643c'],
          // Woods thin out between heights 400 and 700, well under the snow at 1050, and the noise
          // leaves clearings. Mind the order of arguments: here it is x, z, height, while the
          // colour functions handed to laid take x, height, z.
          where: (x: number, z: number, y: number) => ramp(700, 400, y) * ramp(-0.05, 0.12, fbm(x / 240, z / 240, 3)),
        }),
        house(11, 84, 7, { wall: '#a87c54', roof: '#7a746c' }),
        house(23, 96, 6.4, { wall: '#b08860', roof: '#847c74' }),
        grass({
          tall: 0.36,
          leaf: ['#456a2c', '#557834', '#66803c'],
          count: 170000,
          to: 260,
          // Grass is absent within 0.6 of the middle of the path and full from 1.1. The path
          // colour fades over 0.9 to 0.5, so the two edges overlap and no hard line shows.
          where: (x: number, z: number) => ramp(0.6, 1.1, lane(x, z)),
        }),
        grass({
          tall: 0.46,
          leaf: ['#527a32'],
          tips: ['#5a5cc8', '#7a6cd8'],
          count: 60000,
          to: 190,
          // Flowers begin farther from the path than the plain grass, at 1 to 2, which leaves a
          // green verge. The noise must exceed 0.04 before any grow, so they stand in drifts.
          where: (x: number, z: number) => ramp(1, 2, lane(x, z)) * ramp(0.04, 0.2, fbm(x / 9, z / 15, 3)),
        }),
        grass({
          tall: 0.44,
          leaf: ['#5c8034'],
          tips: ['#f4d040', '#f8f4e8', '#e8609c'],
          count: 70000,
          to: 190,
          // The shift of 40 samples another part of the same noise, so these flowers form drifts
          // of their own and do not copy those of the blue ones above.
          where: (x: number, z: number) => ramp(1, 2, lane(x, z)) * ramp(0, 0.2, fbm(x / 11 + 40, z / 15, 3)),
        }),
      ],
    }
  },

  /** Larches in gold, the first snow above them. */
  'alpine-woodland': () => {
    const peaks = massif('alpine-woodland', 13000, 2300, { sharp: 1.1 })
    // Distance from the lake's centre at (26, 95) in parts of its radii, 60 across and 52 deep:
    // the point (86, 95) gives 1 before the noise bends the shore. The limits in land are
    // therefore shares of the lake's size, not lengths.
    const lake = (x: number, z: number) => Math.hypot((x - 26) / 60, (z - 95) / 52) + 0.16 * fbm(x / 30, z / 30, 3)
    // The bed lies at -1.6 and the first ramp adds 3.2, so the ground crosses the water level of 0
    // where that ramp is one half. The hills start only at 1.1, past that crossing, and so do not
    // lift the bed. Changing -1.6 or 3.2 moves the shoreline.
    const land = (x: number, z: number) =>
      -1.6 +
      3.2 * ramp(0.85, 1.25, lake(x, z)) +
      26 * ramp(1.1, 4, lake(x, z)) * (0.7 + fbm(x / 130, z / 130, 4)) +
      0.05 * Math.max(0, z - 160) * ramp(3000, 1200, z) +
      peaks(x - 400, z - 8600)
    // The larch is the spruce shape with these options and a gold leaf. The near tree and the
    // whole wood share them, so the green trees in the wood's palette get this shape as well; the
    // single green spruce keeps the defaults.
    const larch = { width: 0.15, from: 0.1, droop: 0.2 }
    return {
      hour: { ...hours.golden, sun: [64, 19], sky: ['#1f5ab0', '#7cb0d8', '#f0e0c4'] },
      land,
      eye: 7,
      horizon: 0.58,
      lens: 0.92,
      ground: ground({
        flat: '#6a7040',
        patch: '#80783f',
        rock: '#7c7672',
        steep: 0.72,
        snow: 620,
        size: 60,
        shore: { level: 0, high: 0.7, colour: '#7f7664' },
      }),
      water: { level: 0, deep: '#0f3a4c', shallow: '#4a8078', clear: 1, wave: 0.006 },
      clouds: { base: 2900, thick: 600, size: 5200, cover: 0.34, seed: 7 },
      haze: { far: 22000, top: 1100 },
      covers: [
        single('spruce', { x: -14, z: 34, size: 17, leaf: '#c08a34', bark: '#6a5444', variant: 1, options: larch }),
        single('spruce', { x: -19, z: 42, size: 14, leaf: '#3f5c3a', variant: 2 }),
        wood('spruce', {
          size: [6, 21],
          apart: 9,
          from: 42,
          to: 4200,
          leaf: ['#c08a34', '#a8762f', '#c89c48', '#94803c', '#44603a', '#3c5838'],
          bark: '#6a5444',
          // The first ramp keeps trunks out of the water at level 0, and the second ends the wood
          // at 560, under the snow at 620. The last factor runs from 0.25 to 0.95, so lone trees
          // still stand between the groves.
          where: (x: number, z: number, y: number) =>
            ramp(0.5, 2, y) * ramp(560, 330, y) * (0.25 + 0.7 * ramp(-0.15, 0.15, fbm(x / 90, z / 90, 3))),
          options: larch,
        }),
        wood('bush', {
          size: [0.4, 1.1],
          apart: 2.4,
          from: 6,
          to: 130,
          leaf: ['#a8502c', '#b8843c', '#7a7a3c'],
          where: (_x: number, _z: number, y: number) => ramp(0.5, 1.4, y) * 0.5,
        }),
        grass({
          tall: 0.4,
          leaf: ['#8a8444', '#747a40', '#98884a'],
          count: 130000,
          to: 200,
          // Grass comes closest to the water, from height 0.3; bushes and trees wait until 0.5.
          where: (_x: number, _z: number, y: number) => ramp(0.3, 0.8, y),
        }),
      ],
    }
  },

  /** A round valley with a fall at its head. */
  'alpine-boreal-forest': () => {
    const rough = (x: number, z: number) => ridged(x / 1100 + 2, z / 1100, 5)
    // Sideways distance from the falling water, whose line passes near x = 60 at z = 1500. It only
    // places the white colour on the cliff and does not carve the land. The noise is read along z
    // alone, so the line wavers as a whole.
    const fall = (x: number, z: number) => Math.abs(x - 60 - 0.012 * (z - 1500) - 5 * noise(z / 40, 1))
    // The brook winds up to 18 to either side, and its middle moves over to x = 60 between z 300
    // and 1300. That brings it under the fall and the notch, which are both set around x = 60;
    // move one and the others must follow.
    const brook = (x: number, z: number) => Math.abs(x - 18 * Math.sin(z / 75) - 60 * ramp(300, 1300, z))
    const land = (x: number, z: number) => {
      // An oval distance from the valley's middle at x = 48, z = 300. Since z is scaled by 0.82,
      // the wall's range of 880 to 1220 lies ahead at about z 1373 to 1788, before noise shifts
      // it.
      const rim = Math.hypot(x * 1.25 - 60, (z - 300) * 0.82)
      // A dip in the rim that is strongest at x = 60 and down to about 0.37 of that 90 to either
      // side. The ramp limits it to the head of the valley.
      const notch = Math.exp(-(((x - 60) / 90) ** 2)) * ramp(900, 1400, z)
      // In the middle of the notch the wall loses 0.3 of its height, 400 becoming 280, so the
      // water has a low lip to come over.
      const wall = 400 * ramp(880, 1220, rim + 170 * fbm(x / 260, z / 260, 4)) * (1 - 0.3 * notch)
      // The high ground starts at 1500, past the top of the wall at 1220, which leaves a shelf
      // between them. The notch takes away up to 0.85 of it, opening a gap behind the fall.
      const above = 900 * ramp(1500, 4200, rim) * (0.35 + 0.9 * rough(x, z)) * (1 - 0.85 * notch)
      // Within 3 of the brook's middle both brook ramps are zero, so the bed stays at -0.8, just
      // under the water at 0. The noise waits until 10 away, or it would dam the stream. The slope
      // that starts at z = 800 brings the bed up to 0 at z = 816, where the level water ends.
      return (
        wall +
        above +
        14 * fbm(x / 110, z / 110, 4) * ramp(10, 60, brook(x, z)) +
        0.05 * Math.max(0, z - 800) +
        11 * ramp(3, 60, brook(x, z)) -
        0.8
      )
    }
    // The base colour under two layers. The white of the fall applies only past z = 900 and the
    // stony bed colour only before it, so the order of the two laid calls does not decide a clash.
    const soil = ground({ flat: '#5f7038', patch: '#74783f', rock: '#77726c', steep: 0.7, snow: 1000, size: 60 })
    return {
      hour: { ...hours.morning, sun: [-62, 32], sky: ['#2460b4', '#88b8dc', '#e4ece4'] },
      land,
      eye: 9,
      horizon: 0.66,
      lens: 0.92,
      ground: laid(
        laid(soil, '#ffffff', (x: number, y: number, z: number, up: number) =>
          z > 900 && y > 40 && up < 0.93 ? ramp(15, 8, fall(x, z) + 4 * noise(x / 4, y / 60)) : 0,
        ),
        '#8f897c',
        (x: number, y: number, z: number) => (z < 900 ? ramp(1, 0.4, y + 0.4 * noise(x / 3, z / 3)) : 0),
      ),
      water: { level: 0, deep: '#1f4c54', shallow: '#7a9c94', clear: 0.6, wave: 0.03 },
      clouds: { base: 1500, thick: 600, size: 4200, cover: 0.44, seed: 3 },
      haze: { far: 9000, top: 700 },
      covers: [
        single('spruce', { x: -11, z: 24, size: 17, leaf: '#35533a', variant: 1 }),
        single('leafy', {
          x: 12.5,
          z: 27,
          size: 11,
          leaf: '#7f9438',
          bark: '#dcd8cc',
          variant: 2,
          options: { trunk: 0.36, spread: 0.4, puffs: 0.11 },
        }),
        wood('spruce', {
          size: [9, 22],
          apart: 8,
          from: 36,
          to: 2600,
          leaf: ['#2f4c36', '#3c5c3a', '#28422f'],
          // The plants step back from the brook by size: grass is full at 7, leafy trees at 12 and
          // spruces at 16. That keeps the water in sight.
          where: (x: number, z: number, y: number) => ramp(9, 16, brook(x, z)) * ramp(330, 200, y) * 0.85,
        }),
        wood('leafy', {
          size: [7, 12],
          apart: 15,
          from: 40,
          to: 900,
          leaf: ['#84983a', '#a09a3c', '#74903a'],
          bark: '#dcd8cc',
          // The leafy trees stop at height 200, while the spruces go on to 330, so the upper
          // slopes are dark conifers alone.
          where: (x: number, z: number, y: number) => ramp(7, 12, brook(x, z)) * ramp(200, 100, y) * 0.6,
          options: { trunk: 0.36, spread: 0.4, puffs: 0.11, count: 300 },
        }),
        grass({
          tall: 0.5,
          leaf: ['#6f8a3c', '#88984a', '#5c7434'],
          count: 130000,
          to: 200,
          where: (x: number, z: number) => ramp(4, 7, brook(x, z)),
        }),
      ],
    }
  },

  /** A valley in its red weeks, a river between the trees. */
  'alpine-deciduous-forest': () => {
    const peaks = massif('alpine-deciduous-forest', 13000, 2500, { sharp: 1.1 })
    // The x of the river's middle at a given depth. At z = 0 it is about 45, so the stream passes
    // to the right of the near ground.
    const bend = (z: number) => 55 * Math.sin(z / 170 + 0.6) + 14 + 0.05 * z
    // Distance from the water's edge: negative in the river, zero at the edge, positive on land.
    // Half the width is 15 and grows by 0.01 z, so at z = 1000 it is 25.
    const bank = (x: number, z: number) => Math.abs(x - bend(z)) - 15 - z * 0.01
    // The clamp gives a flat bed at -2 and a low bank that tops out at 1.5, five away from the
    // edge. The ramp from 0 to 420 is zero in the river, so the hills do not fill it. The last
    // term is a knoll of 32 around x = -26, z = 0, and the peaks are held back until z 2500 so
    // that their feet stay out of the valley.
    const land = (x: number, z: number) =>
      clamp(bank(x, z) * 0.3, -2, 1.5) +
      ramp(0, 420, bank(x, z)) * (60 + 90 * fbm(x / 320, z / 320, 4)) +
      420 * ramp(300, 1900, Math.abs(x - 0.05 * z)) * (0.7 + fbm(x / 700, z / 700, 4)) +
      peaks(x + 300, z - 9600) * ramp(2500, 5000, z) +
      32 * Math.exp(-(((x + 26) / 42) ** 2) - (z / 40) ** 2)
    return {
      hour: { ...hours.golden, sun: [-62, 22], sky: ['#1f5cb0', '#84b4d8', '#f0e4cc'] },
      land,
      eye: 7,
      horizon: 0.46,
      lens: 0.95,
      ground: ground({
        flat: '#8a6a3c',
        patch: '#9a7c44',
        rock: '#7c726c',
        steep: 0.66,
        snow: 1350,
        size: 40,
        shore: { level: 0, high: 1, colour: '#a89c88' },
      }),
      water: { level: 0, deep: '#1a4450', shallow: '#6a9088', clear: 0.9, wave: 0.012 },
      clouds: { base: 2700, thick: 600, size: 5200, cover: 0.38, seed: 8 },
      haze: { far: 15000, top: 900 },
      covers: [
        wood('leafy', {
          size: [10, 19],
          apart: 8.5,
          from: 46,
          to: 4600,
          leaf: ['#c8502c', '#d8842c', '#b03c2c', '#d8a83c', '#8a8a3c'],
          bark: '#6a5c50',
          // Trees start 3 from the water's edge, and bank widens with the river, so the opening
          // grows with depth too.
          where: (x: number, z: number, y: number) => ramp(3, 8, bank(x, z)) * ramp(900, 600, y) * 0.95,
        }),
        wood('spruce', {
          size: [12, 22],
          apart: 24,
          from: 50,
          to: 3600,
          leaf: ['#35553c', '#42603c'],
          // The spruces thin out 200 higher than the leafy trees, which makes a belt of conifers
          // alone between 900 and 1100. Their wide spacing, 24 against 8.5, keeps them as dark
          // accents lower down.
          where: (x: number, z: number, y: number) => ramp(5, 10, bank(x, z)) * ramp(1100, 800, y) * 0.6,
        }),
        single('leafy', { x: -12, z: 25, size: 11, leaf: '#c8442c', bark: '#5f5044', variant: 1 }),
        wood('bush', {
          size: [0.6, 1.6],
          apart: 2.6,
          from: 6,
          to: 60,
          leaf: ['#b8502c', '#c88a34', '#8a7a3c'],
          where: () => 0.45,
        }),
        grass({ tall: 0.4, leaf: ['#b08a44', '#a07a3c', '#8a8440'], count: 60000, to: 80 }),
      ],
    }
  },

  /** A gorge in high summer, with a rope bridge from edge to edge. */
  'alpine-broadleaf-forest': () => {
    const peaks = massif('alpine-broadleaf-forest', 12000, 2300)
    // The middle of the gorge. The ramp removes the winding at z = 0, where the middle is x = 3,
    // the same x as the knoll added to the land below.
    const bend = (z: number) => 16 * Math.sin(z / 90) * ramp(0, 160, z) + 0.06 * z + 3
    const land = (x: number, z: number) => {
      // Distance from the middle of the gorge; the noise is added here, before the ramps, so both
      // edges come out jagged.
      const side = Math.abs(x - bend(z)) + 7 * fbm(x / 22, z / 22, 4)
      // The plateau as it would be with no gorge in it. The hills wait until side reaches 80 or
      // more, so the brink stays fairly level.
      const high =
        12 +
        0.045 * z * ramp(2600, 800, z) +
        30 * fbm(x / 190, z / 190, 4) * ramp(80, 300, side) +
        330 * ramp(120, 1500, side) * ramp(100, 900, z) +
        peaks(x - 300, z - 8600) * ramp(2000, 4200, z)
      // The weight pulls the plateau down to -64 in two stages: a gentle shoulder from side 64,
      // then the steep drop from 32 to 15. Within 15 the weight is 1 and the floor lies 6 under
      // the water at -58. The last ramp closes the gorge between z 1000 and 1500.
      return mix(high, -64, (0.72 * ramp(32, 15, side) + 0.28 * ramp(64, 22, side)) * ramp(1500, 1000, z))
    }
    const from: Spot = [-36, 112]
    // The bridge ends face each other at the same z, 86 apart. The helper at repeats that 112 as a
    // plain number, so all three must change together.
    const to: Spot = [50, 112]
    return {
      hour: { ...hours.morning, sun: [-48, 36], sky: ['#2464b4', '#8cbcdc', '#e4ece0'] },
      // Adds a knoll in the gorge's near end for the foreground. At the origin the floor of -64
      // gains about 60 and comes to roughly -4. By the bridge at z = 112 the knoll has faded to
      // nothing.
      land: (x: number, z: number) => land(x, z) + 62 * Math.exp(-(((x - 3) / 26) ** 2) - ((z + 4) / 26) ** 2),
      eye: 6,
      horizon: 0.42,
      lens: 0.92,
      ground: ground({ flat: '#5c7a38', patch: '#6f8440', rock: '#7c7a64', steep: 0.5, snow: 1500, size: 30 }),
      water: { level: -58, deep: '#1c5c60', shallow: '#8cb8a8', clear: 1.4, wave: 0.03 },
      clouds: { base: 2100, thick: 700, size: 4600, cover: 0.42, seed: 2 },
      haze: { far: 9000, top: 800 },
      covers: [
        wood('leafy', {
          size: [9, 18],
          apart: 8,
          from: 40,
          to: 4000,
          leaf: ['#5c8c34', '#74a03c', '#4c7a30', '#88a844'],
          // Compares the ground 2 to the side with the tree's own height: under 3 of difference
          // counts as level and gets 0.95, a cliff only 0.06. Below -50 nothing grows, which keeps
          // the river at -58 open.
          where: (x, z, y, pen) =>
            y < -50 ? 0 : ramp(900, 600, y) * (Math.abs(pen.height(x + 2, z) - y) < 3 ? 0.95 : 0.06),
        }),
        wood('bush', {
          size: [0.6, 1.8],
          apart: 2.8,
          from: 6,
          to: 160,
          leaf: ['#5f8c38', '#7a9c44'],
          where: () => 0.5,
        }),
        grass({ tall: 0.5, leaf: ['#6f9a3c', '#88a84a'], count: 60000, to: 100 }),
        (pen) => {
          const rope: Light = [0.12, 0.07, 0.04]
          const a = pen.height(...from)
          const b = pen.height(...to)
          // A point on the rope for t from 0 to 1. The term 26 t (1 - t) is zero at both ends and
          // 6.5 at the middle, which gives the sag, so the ropes still meet their edges. The 1
          // lifts them off the ground, and up selects the deck or the handrail.
          const at = (t: number, up: number): Vec => [
            mix(from[0], to[0], t),
            mix(a, b, t) + 1 - 26 * t * (1 - t) + up,
            112,
          ]
          // Sixty short straight pieces make up the curve; each starts where the last one ended,
          // so no gaps show.
          for (let i = 0; i < 60; i++) {
            // Here up serves as height and as a switch: 0 is the deck, 0.28 thick, and 1.4 the
            // handrail, 0.1 thick.
            for (const up of [0, 1.4])
              pen.stroke(
                ...at(i / 60, up),
                ...at((i + 1) / 60, up),
                up ? 0.1 : 0.28,
                up ? 0.1 : 0.28,
                rope,
                null,
                pen.SOLID,
              )
            // A hanger joins deck and handrail at every third piece, about 4.3 apart in x. The
            // last is at i = 57, so none stands at the far end.
            if (i % 3 === 0) pen.stroke(...at(i / 60, 0), ...at(i / 60, 1.4), 0.06, 0.06, rope, null, pen.SOLID)
          }
        },
      ],
    }
  },

  /** A fjord under low cloud, a red boat on its way out. */
  'alpine-temperate-rainforest': () => {
    const walls = massif('alpine-temperate-rainforest', 12000, 1700, { sharp: 1.4 })
    // The middle of the fjord runs straight at x = 0 until z = 200 and only then swings, by up to
    // 240, so the far walls overlap.
    const bend = (z: number) => 240 * Math.sin(z / 1500 + 0.4) * ramp(200, 1500, z)
    const land = (x: number, z: number) => {
      // Distance from the shore, negative over the water. The half width is 210 plus 0.03 z, so
      // 240 at z = 1000, and the noise makes coves and headlands.
      const side = Math.abs(x - bend(z)) - 210 - 0.03 * z + 60 * fbm(x / 190, z / 190, 4)
      // The shore climbs at half its distance and levels off at 6, while under water it keeps
      // falling with no limit. The mountains start from side 0 and 40, so they leave the channel
      // alone. The 500 past z 6500 is what closes the fjord at its far end.
      return (
        Math.min(side * 0.5, 6) +
        330 * ramp(0, 520, side) * (1 + 0.6 * fbm(x / 330, z / 330, 5)) +
        walls(x, z - 5200) * ramp(40, 1100, side) * 0.9 +
        500 * ramp(6500, 9500, z) +
        9 * Math.exp(-(((x + 20) / 22) ** 2) - ((z - 6) / 34) ** 2) * 8
      )
    }
    return {
      hour: { ...hours.mist, sun: [-52, 24], sky: ['#5480a4', '#a0bcc8', '#e4e4d8'], bright: 4.6 },
      land,
      eye: 4,
      horizon: 0.56,
      lens: 0.92,
      ground: ground({
        flat: '#47603a',
        patch: '#566c3e',
        rock: '#66686a',
        steep: 0.56,
        snow: 1150,
        size: 60,
        shore: { level: 0, high: 2, colour: '#6a6a60' },
      }),
      water: { level: 0, deep: '#0c2f38', shallow: '#3c6a64', clear: 1.5, wave: 0.011 },
      clouds: { base: 900, thick: 500, size: 3000, cover: 0.6, seed: 5 },
      haze: { far: 6500, top: 600 },
      covers: [
        single('spruce', { x: -14, z: 26, size: 20, leaf: '#35523a', variant: 1 }),
        wood('spruce', {
          size: [14, 30],
          apart: 10,
          from: 60,
          to: 5200,
          leaf: ['#2f4f38', '#3c603e', '#284632'],
          // Even steep slopes keep 0.15 of the trees, so the walls stay wooded. The limit of 5
          // over a step of 3 lets the dense wood climb steeper ground than in a gentler valley.
          where: (x, z, y, pen) =>
            ramp(2, 6, y) * ramp(760, 500, y) * (Math.abs(pen.height(x + 3, z) - y) < 5 ? 0.95 : 0.15),
        }),
        wood('palm', {
          size: [0.8, 1.5],
          apart: 1.9,
          from: 5,
          to: 50,
          leaf: ['#5f9040', '#74a048'],
          // At a size of 0.8 to 1.5, with a short stem, the palm serves as low undergrowth. It
          // starts 1 to 2 above the water.
          where: (_x: number, _z: number, y: number) => ramp(1, 2, y) * 0.6,
          options: { stem: 0.3, fronds: 13, long: 0.8, lean: 0.02, blade: 0.016 },
        }),
        grass({
          tall: 0.5,
          leaf: ['#6a8c40', '#5a7a3a'],
          count: 70000,
          to: 80,
          where: (_x: number, _z: number, y: number) => ramp(0.6, 1.6, y),
        }),
        boat(24, 190, 16),
      ],
    }
  },

  /** Needles of karst rise out of the morning mist. */
  'alpine-rainforest': () => {
    // The towers are held back until z 380 so that none blocks the foreground. The base of 130 and
    // the knoll give about 251 at the origin, before noise, which is over the mist's top at 205.
    // Lowering either could sink the near ground into the mist.
    const land = (x: number, z: number) =>
      towers(x + 60, z, 330, 430, 0.7) * ramp(380, 800, z) +
      14 * fbm(x / 90, z / 90, 4) +
      190 * Math.exp(-(((x - 60) / 90) ** 2) - ((z + 5) / 75) ** 2) +
      130
    return {
      hour: { ...hours.golden, sun: [-40, 13], sky: ['#4a7cb4', '#b8c4c4', '#ffdcac'], glow: '#ffcc8c' },
      land,
      eye: 9,
      horizon: 0.48,
      lens: 0.95,
      ground: ground({ flat: '#40602f', patch: '#50703a', rock: '#8a8474', steep: 0.4, size: 30 }),
      clouds: { base: 3600, thick: 500, size: 7000, cover: 0.36, seed: 2 },
      haze: { far: 4200, top: 500 },
      mist: { top: 205, billow: 40, size: 190, thick: 60 },
      covers: [
        wood('leafy', {
          size: [10, 20],
          apart: 9,
          from: 46,
          to: 3600,
          leaf: ['#40682f', '#54803a', '#345a2c', '#74883c'],
          // The walls of the towers face all ways, so the slope is tested along x and along z and
          // the two differences are added. One test alone would take a wall falling along the
          // other axis for level ground.
          where: (x, z, y, pen) =>
            Math.abs(pen.height(x + 2, z) - y) + Math.abs(pen.height(x, z + 2) - y) < 5 ? 0.95 : 0.12,
        }),
        wood('bush', {
          size: [0.8, 2.2],
          apart: 2.1,
          from: 5,
          to: 110,
          leaf: ['#4c7438', '#648440'],
          where: () => 0.75,
        }),
        single('palm', {
          x: 9,
          z: 21,
          size: 9,
          leaf: '#4f7034',
          variant: 1,
          options: { stem: 0.6, fronds: 24, long: 0.44 },
        }),
        birds(
          [
            [-9, 5, 60, 2, 0.4],
            [-5, 6.4, 64, 2, 0.1],
            [-13, 7, 68, 2, 0.5],
          ],
          '#fbf4e4',
        ),
      ],
    }
  },

  /** Warm light on a cliff where people once lived. */
  'alpine-dry-jungle': () => {
    const land = (x: number, z: number) => {
      // Distance past the foot of the cliff, negative in front of it. The foot lies near z = 330,
      // slants with x and is bent by the noise into bays and spurs.
      const d = z - 330 - 0.18 * x + 85 * fbm(x / 150 + 2, z / 150, 5)
      // The cliff is a stack of steps: 95 within the first 17, a slope of 18 up to 44, a level
      // ledge until 52, then 62 more by 68. The last 40 rise slowly on top, for 215 in all.
      const wall = 95 * ramp(0, 17, d) + 18 * ramp(17, 44, d) + 62 * ramp(52, 68, d) + 40 * ramp(120, 420, d)
      // The ground swells by 30 before the cliff; the power 1.5 makes it start gently, about 10.6
      // where the ramp is one half. The ramp must not go below zero, since a negative number to
      // that power is NaN.
      return 1.2 * fbm(x / 20, z / 20, 3) + 30 * ramp(-170, 0, d) ** 1.5 + wall * (1 + 0.25 * noise(x / 210, 6))
    }
    return {
      hour: { ...hours.golden, sun: [-112, 22] },
      land,
      eye: 6,
      horizon: 0.74,
      lens: 0.95,
      ground: laid(
        ground({ flat: '#a8683c', patch: '#94703f', rock: '#c88a58', steep: 0.6, size: 16 }),
        '#94583c',
        (x: number, y: number, z: number, up: number) =>
          0.7 * ramp(0.8, 0.5, up) * ramp(-0.05, 0.25, noise(x / 300 + z / 300, (y + 5 * noise(x / 60, z / 60)) / 8)),
      ),
      clouds: { base: 2000, thick: 700, size: 4200, cover: 0.36, seed: 9 },
      haze: { far: 5200, top: 400 },
      covers: [
        single('dead', { x: -11, z: 25, size: 12, leaf: '#ffffff', bark: '#8f7a66', variant: 2 }),
        wood('dead', {
          size: [6, 12],
          apart: 9,
          from: 34,
          to: 330,
          leaf: ['#ffffff'],
          bark: '#94806c',
          // The ground reaches about 30 at the foot of the cliff, so fading out from 20 to 30
          // keeps these trees in front of it.
          where: (_x: number, _z: number, y: number) => ramp(30, 20, y) * 0.5,
        }),
        wood('leafy', {
          size: [6, 12],
          apart: 9,
          from: 50,
          to: 1200,
          leaf: ['#8f9440', '#a89a40', '#c8842c', '#748438'],
          bark: '#8a7460',
          // The probe goes along z because that is the way the cliff rises. Trees thus take the
          // ledges and the flat ground, and stay off the faces.
          where: (x, z, y, pen) => (Math.abs(pen.height(x, z + 2) - y) < 1.6 ? 0.6 : 0),
        }),
        wood('bush', {
          size: [0.5, 1.6],
          apart: 3,
          from: 6,
          to: 260,
          leaf: ['#a89048', '#8a8440', '#b87838'],
          where: () => 0.4,
        }),
        grass({ tall: 0.5, leaf: ['#c89c50', '#b08840'], count: 100000, to: 160 }),
        (pen) => {
          // Each window takes two draws, first for x and then for its row. Another draw between
          // them, or a new order, moves the windows that follow.
          const r = pen.rnd
          for (let i = 0; i < 26; i++) {
            const x = -70 + 150 * r()
            let z = 200
            // Puts the window in one of four rows, at 52, 61, 70 or 79. These lie on the first
            // sheer step, which rises from about 30 to 125.
            const y = 52 + 9 * Math.floor(r() * 4)
            // Walks back from z = 200 in steps of 0.5 until the ground is as high as the window,
            // which finds the cliff face for any x. The stop at 600 ends the search if the ground
            // never gets that high.
            while (pen.height(x, z) < y && z < 600) z += 0.5
            // A short upright stroke, set 2.5 in front of the face found so that the rock does not
            // cover it. Where i divides by 6 (0, 6, 12, 18, 24) the window glows warm; the other
            // 21 are dark.
            pen.stroke(
              x,
              y - 1,
              z - 2.5,
              x,
              y + 1.2,
              z - 2.5,
              1.5,
              1.3,
              i % 6 ? [0.02, 0.012, 0.01] : [1.5, 0.8, 0.2],
              [0, 0, -1],
              pen.SOLID,
              1,
              1,
              false,
            )
          }
        },
      ],
    }
  },

  /** Terraces with dry walls run along the valley to white peaks. */
  'alpine-scrubland': () => {
    const peaks = massif('alpine-scrubland', 14000, 2300)
    // The height of the valley side before terracing: 130 on the left, falling to 0 at along =
    // 190, level until 250, then up to 40 on the right. The winding of along bends the contours,
    // and with them the terrace walls.
    const slope = (x: number, z: number) => {
      const along = x + 26 * Math.sin(z / 85) + 30 * noise(x / 120, z / 120)
      return 130 * ramp(190, -210, along) + 40 * ramp(250, 700, along)
    }
    const land = (x: number, z: number) => {
      const h = slope(x, z)
      const k = h / 2.5
      // Cuts the height into steps of 2.5: flat for the first 0.7 of a step, then a wall up to the
      // next. A height of 6 gives k = 2.4 and drops to 5; 7.4 gives k = 2.96 and goes up to 7.5.
      // It counts on h not being negative, as % keeps the sign.
      const terrace = (Math.floor(k) + ramp(0.7, 0.95, k % 1)) * 2.5
      // Full terraces near by, blended back into the smooth slope between z 400 and 900.
      return (
        mix(h, terrace, ramp(900, 400, z)) +
        30 * ramp(500, 1500, z) * fbm(x / 400, z / 400, 4) +
        peaks(x - 900, z - 9000)
      )
    }
    const olive = { count: 420, trunk: 0.16, spread: 0.85, puffs: 0.15, leafSize: 0.02 }
    return {
      hour: { ...hours.golden, sun: [68, 24], bright: 4.6, sky: ['#2464b4', '#88b8d8', '#f4e4c4'] },
      land,
      eye: 4.5,
      horizon: 0.6,
      lens: 0.95,
      rough: 0.6,
      ground: ground({ flat: '#7c8044', patch: '#9a8c50', rock: '#8f8570', steep: 0.84, snow: 1250, size: 24 }),
      clouds: { base: 2600, thick: 600, size: 5000, cover: 0.36, seed: 6 },
      haze: { far: 13000, top: 900 },
      covers: [
        wood('leafy', {
          size: [3, 5.6],
          apart: 6.5,
          from: 20,
          to: 1100,
          leaf: ['#8a9868', '#7a8c58', '#98a070'],
          bark: '#6f6250',
          // The limit of 0.35 over a step of 1 is tight on purpose. The hillside averages 0.325,
          // but a terrace wall takes 2.5 in about 2, so the trees stand on the flats and not in
          // the walls.
          where: (x, z, y, pen) => (Math.abs(pen.height(x + 1, z) - y) < 0.35 ? 0.5 : 0),
          options: olive,
        }),
        wood('bush', {
          size: [0.4, 1.2],
          apart: 2.6,
          from: 5,
          to: 300,
          leaf: ['#7f8448', '#9a9454', '#8c70a0'],
          where: () => 0.3,
        }),
        grass({
          tall: 0.4,
          leaf: ['#9c9050', '#848a46', '#78843f'],
          count: 130000,
          to: 220,
          where: (x: number, z: number) => ramp(-0.2, 0.1, fbm(x / 5, z / 8, 2)),
        }),
        house(9, 158, 10, { wall: '#e8dcc4', roof: '#a8603f' }),
        people([[0.5, 40, '#b8402c']]),
      ],
    }
  },

  'alpine-taiga': () => {
    const peaks = massif('alpine-taiga', 15000, 2900)
    const land = (x: number, z: number) => {
      // About 1 at the shore of an oval lake around (95, 350). The last term raises the value near
      // (-22, 34) and so pushes a spit of land into the water for the single spruces. At (-20, 40)
      // the oval alone gives 1.02, which would be under water; the spit adds 0.27 and makes it dry
      // ground.
      const lake =
        Math.hypot((x - 95) / 320, (z - 350) / 325) +
        0.05 * fbm(x / 40, z / 40, 3) +
        0.3 * Math.exp(-(((x + 22) / 12) ** 2) - ((z - 34) / 20) ** 2)
      // The first ramp brings the shore up by 5; with the 3 taken off below, the bed lies at -3
      // and dry land begins where that ramp passes 0.6, or sooner where the second one helps.
      const bank = ramp(0.92, 1.25, lake) * 5 + ramp(1, 1.8, lake) * (9 + 18 * fbm(x / 260, z / 260, 5))
      // Boulders are worked out only before z = 500, and their ramp fades them away from the lake,
      // so they lie in the shallows and along the shore.
      return (
        peaks(x + 600, z - 9000) +
        bank +
        60 * ramp(900, 3000, z) -
        3 +
        (z < 500 ? boulders(x, z, 6, 0.3) * ramp(1.25, 1, lake) * 0.9 : 0)
      )
    }
    return {
      hour: hours.morning,
      land,
      eye: 3.4,
      horizon: 0.62,
      lens: 0.86,
      ground: ground({
        flat: '#5c6e3a',
        patch: '#7b7c46',
        rock: '#7d756c',
        snow: 950,
        steep: 0.74,
        shore: { level: 0, high: 1.2, colour: '#7d7665' },
      }),
      water: { level: 0, deep: '#0b2a33', shallow: '#3a7468', clear: 1.6, wave: 0.014 },
      clouds: { base: 2900, thick: 800, size: 5200, cover: 0.4 },
      haze: { far: 26000, top: 1100 },
      covers: [
        single('spruce', { x: -12.5, z: 27, size: 15, leaf: '#3a563c', variant: 1 }),
        single('spruce', { x: -20, z: 40, size: 24, leaf: '#3a563c', variant: 2 }),
        single('spruce', { x: -16, z: 47, size: 16, leaf: '#40603e', variant: 3 }),
        wood('spruce', {
          size: [9, 24],
          apart: 8.5,
          from: 60,
          to: 5200,
          leaf: ['#2f4a33', '#3a5a38', '#27402f'],
          // Trees end between 500 and 900, just under the snow at 950. The 0.04 tips the noise
          // slightly towards forest, so the gaps stay small.
          where: (x: number, z: number, y: number) =>
            ramp(900, 500, y) * ramp(-0.25, 0.1, fbm(x / 190, z / 190, 3) + 0.04),
        }),
        grass({
          tall: 0.45,
          leaf: ['#5f7236', '#76823f', '#959050'],
          count: 130000,
          to: 200,
          where: (_x: number, _z: number, y: number) => ramp(0.5, 1.2, y),
        }),
      ],
    }
  },

  /** The plain's own plants under a lone, snow-capped cone. */
  'alpine-savanna': () => {
    // The cone's profile by distance from its axis: 2500 at the centre and about 920 at 2500 out,
    // so it steepens towards the top. The ramp brings the long foot down to nothing at 9000.
    const slope = (d: number) => 2500 * Math.exp(-d / 2500) * ramp(9000, 3000, d)
    const land = (x: number, z: number) => {
      // The plain in front needs only its low swells, so it skips the cone's sums.
      if (z < 3000) return 3 * fbm(x / 160, z / 160, 4)
      const d = Math.hypot(x - 700, (z - 11500) * 0.9)
      // Noise read by angle and distance instead of x and z, so the ridges run down the cone from
      // its top.
      const gully = ridged((Math.atan2(z - 11500, x - 700) * 6) / 3, d / 9000, 4)
      // The cap near 2050 cuts the tip off at about 496 from the axis and leaves a broad, uneven
      // summit. The gullies start at 500, just outside it, so the top stays whole, and they take
      // at most 0.3 of the height where gully is 1.
      return (
        Math.min(slope(d), 2050 + 60 * fbm(x / 300, z / 300, 3)) * (1 - 0.3 * gully * ramp(500, 2600, d)) +
        40 * fbm(x / 700, z / 700, 5)
      )
    }
    return {
      hour: { ...hours.morning, sun: [-82, 20] },
      land,
      eye: 3,
      horizon: 0.74,
      lens: 1.15,
      ground: ground({ flat: '#8c8a4c', patch: '#7a7a44', rock: '#6f6a70', steep: 0.6, snow: 1560, size: 50 }),
      clouds: { base: 1150, thick: 420, size: 5200, cover: 0.4, seed: 8 },
      haze: { far: 13000, top: 420 },
      covers: [
        single('acacia', { x: 15, z: 46, size: 12, leaf: '#6a7a38', bark: '#5a4634', variant: 2 }),
        wood('acacia', {
          size: [6, 11],
          apart: 42,
          from: 80,
          to: 2500,
          leaf: ['#66743a', '#5a6a34'],
          bark: '#5a4634',
          // The trees end at 2500, before the land changes over to the cone at z = 3000.
          where: (x: number, z: number) => 0.9 * ramp(-0.2, 0.4, fbm(x / 300, z / 300, 2)),
        }),
        wood('bush', {
          size: [0.8, 2.2],
          apart: 15,
          from: 34,
          to: 900,
          leaf: ['#76783c', '#66703a'],
          where: () => 0.3,
        }),
        grass({
          tall: 0.7,
          leaf: ['#8f8a4a', '#7c7c40', '#a09654', '#6c723a'],
          count: 190000,
          to: 400,
          // The floor of 0.3 keeps thin grass between the tufts, so the soil never shows as wholly
          // bare patches by this rule.
          where: (x: number, z: number) => 0.3 + ramp(-0.25, 0.1, fbm(x / 14, z / 20, 3)),
        }),
        herd(-14, 105),
      ],
    }
  },
}
