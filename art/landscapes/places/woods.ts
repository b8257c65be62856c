// The forests of the lowland.
import { birds, deer, moose } from '../life.ts'
import { massif } from '../massif.ts'
import { clamp, fbm, noise, ramp, ridged } from '../noise.ts'
import { grass, single, wood } from '../plants.ts'
import { blend, lightOf, type Scene } from '../scene.ts'
import { boulders, far, ground, hours, laid } from '../shapes.ts'

/**
 * Options that turn a small 'palm' into a fern. Two of the forests share this object, so a change
 * here shows in both.
 */
const fern = { stem: 0.3, fronds: 13, long: 0.8, lean: 0.02, blade: 0.016 }

/**
 * Each entry builds its scene when called. The pattern is a distance function (a river bank, a
 * glade, a lane or a creek) that land uses to shape the ground and the covers use to keep plants
 * at set distances. Their thresholds are therefore in the units of that function, and reshaping it
 * moves all of them at once.
 */
export const woods: Readonly<Record<string, () => Scene>> = {
  /** A river bends through endless spruces; the first snow has fallen on an old burn. */
  taiga: () => {
    // The x of the river's centre at a given z. The wide second swing fades in from z = 200 to
    // 900, so the near course can be tuned without the far one. At z = 0 the centre is at about x
    // = 68.5, to the side of the viewer.
    const bend = (z: number) => 60 * Math.sin(z / 150 + 2.2) + 150 * Math.sin(z / 520) * ramp(200, 900, z) + 20
    // Distance along x from the waterline, negative in the river. The half width is 22 at the
    // start and 36 at z = 1000.
    const bank = (x: number, z: number) => Math.abs(x - bend(z)) - 22 - z * 0.014
    // The clamp cuts the river bed: a slope of one in four, down to -2 at 8 inside the bank and up
    // to 1.2 at 4.8 outside it. The relief is multiplied by a ramp that is 0 in the river, so
    // hills cannot dam it. The last term is a knoll centred at x = -24 that lifts the origin by
    // about 29 for the view.
    const land = (x: number, z: number) =>
      clamp(bank(x, z) * 0.25, -2, 1.2) +
      ramp(0, 300, bank(x, z)) * (8 + 40 * fbm(x / 420, z / 420, 4)) +
      far(x, z, 2500, 7000, 520, 3000, 5) +
      38 * Math.exp(-(((x + 24) / 46) ** 2) - (z / 42) ** 2)
    return {
      hour: { ...hours.morning, sun: [62, 16], sky: ['#2f66b0', '#94b8d4', '#f0dcc4'], light: '#ffd8ac' },
      land,
      eye: 5,
      horizon: 0.4,
      lens: 0.95,
      ground: ground({ flat: '#ccd4de', patch: '#8c8468', rock: '#77706a', steep: 0.5, size: 110 }),
      water: { level: 0, deep: '#16303c', shallow: '#4a5c58', clear: 0.8, wave: 0.006 },
      clouds: { base: 2300, thick: 500, size: 5600, cover: 0.42, seed: 5 },
      haze: { far: 9000, top: 500 },
      covers: [
        single('dead', { x: -13, z: 26, size: 15, leaf: '#ffffff', bark: '#3c3634', variant: 1 }),
        single('dead', { x: 10.5, z: 31, size: 11, leaf: '#ffffff', bark: '#443c38', variant: 2 }),
        wood('spruce', {
          size: [9, 21],
          apart: 7.5,
          from: 52,
          to: 5000,
          leaf: ['#2f4c40', '#38583f', '#2a443c', '#47603f'],
          frost: 0.28,
          // Trees start 4 from the water and are dense at 12. The noise only thins them, down to
          // three quarters at the lowest, so the forest has no real gaps.
          where: (x: number, z: number) =>
            ramp(4, 12, bank(x, z)) * (0.75 + 0.25 * ramp(-0.2, 0, fbm(x / 120, z / 120, 2))),
        }),
        wood('bush', {
          size: [0.3, 0.9],
          apart: 2.2,
          from: 6,
          to: 70,
          leaf: ['#8a5a34', '#7a6a3c', '#5f6a3c'],
          where: () => 0.35,
        }),
        grass({
          tall: 0.5,
          leaf: ['#8a7448', '#a08a5c', '#6f6440'],
          count: 26000,
          to: 60,
          where: (x: number, z: number) => ramp(-0.1, 0.2, fbm(x / 3, z / 3, 2)),
        }),
      ],
    }
  },

  /** Birches and spruces round a mossy glade; a moose has come out to look. */
  'boreal-forest': () => {
    // Scaled distance from the middle of the clearing: 1 is the rim of an ellipse reaching 8 to
    // each side and 22 in depth. The point (10, 26) lies on the rim with 1, and the moose at (4.4,
    // 26) has 0.3, well inside.
    const glade = (x: number, z: number) => Math.hypot((x - 2) / 8, (z - 26) / 22)
    // Boulders fade in from z = 5 to 9, so none rises in front of the eye. The slight slope of
    // 0.012 lifts the ground behind the glade and helps to show it.
    const land = (x: number, z: number) =>
      0.7 * fbm(x / 8, z / 8, 3) + 0.3 * boulders(x, z, 4, 0.2) * ramp(5, 9, z) + z * 0.012
    // Shared by the two placed trees and the wood, so that the hand-set ones in front match those
    // behind.
    const birch = { trunk: 0.34, spread: 0.42, puffs: 0.13, count: 620, girth: 0.014 }
    return {
      hour: { ...hours.morning, sun: [40, 26], light: '#ffe6b4', bright: 4.8, soft: 0.9 },
      land,
      eye: 1.8,
      horizon: 0.54,
      lens: 0.9,
      rays: 0.5,
      ground: ground({ flat: '#4f642c', patch: '#647236', rock: '#6f746a', steep: 0.6, size: 5 }),
      clouds: { base: 1500, thick: 600, size: 3000, cover: 0.4 },
      haze: { far: 380, top: 300, colour: '#c8dcc0' },
      covers: [
        single('leafy', { x: -6.6, z: 13, size: 15, leaf: '#8aa644', bark: '#dcd8cc', variant: 1, options: birch }),
        single('leafy', { x: 7.6, z: 16, size: 16, leaf: '#94aa40', bark: '#e0dcd0', variant: 3, options: birch }),
        wood('leafy', {
          size: [11, 17],
          apart: 5.4,
          from: 19,
          to: 200,
          leaf: ['#7f9c3c', '#98aa44', '#6f8f3a'],
          bark: '#dcd8cc',
          // Birches begin right at the rim, and the spruces a little further out at 1.1, so light
          // trunks stand before dark trees.
          where: (x: number, z: number) => ramp(1, 1.3, glade(x, z)) * 0.6,
          options: birch,
        }),
        wood('spruce', {
          size: [7, 19],
          apart: 6,
          from: 22,
          to: 240,
          leaf: ['#345238', '#3f5f3a', '#2c4834'],
          // Full density comes at 1.5 and not 1.3 as for the birches, which makes the wall behind
          // the glade close gradually.
          where: (x: number, z: number) => ramp(1.1, 1.5, glade(x, z)) * 0.75,
        }),
        wood('bush', {
          size: [0.25, 0.7],
          apart: 1.1,
          from: 4,
          to: 60,
          leaf: ['#4f6c30', '#64783a', '#7c4a34'],
          where: (x: number, z: number) => 0.7 * ramp(-0.1, 0.15, fbm(x / 5, z / 5, 2)),
        }),
        grass({ tall: 0.2, lean: 0.6, leaf: ['#4c6632', '#5f7438', '#3f582c', '#74703c'], count: 150000, to: 120 }),
        wood('palm', {
          size: [0.5, 0.9],
          apart: 1.3,
          from: 5,
          to: 60,
          leaf: ['#5c8038', '#4c7032'],
          // The noise is shifted by 4 and scaled differently from the one for the bushes, so ferns
          // and bushes form patches of their own instead of sharing the same spots.
          where: (x: number, z: number) => 0.7 * ramp(0, 0.15, fbm(x / 6 + 4, z / 6, 2)),
          options: fern,
        }),
        moose(4.4, 26),
      ],
    }
  },

  /** Old oaks stand far apart in dry grass; deer and long shadows. */
  woodland: () => {
    // The rolling relief grows from nothing at z = 30 to its full weight of 12 at 500, so the
    // ground near the placed trees stays almost level.
    const land = (x: number, z: number) =>
      12 * ramp(30, 500, z) * fbm(x / 190 + 3, z / 190, 3) +
      0.8 * fbm(x / 24, z / 24, 3) +
      far(x, z, 1500, 5000, 260, 2200, 4)
    // Base options for all the oaks. The wood spreads them and then sets count to 320, and that
    // order matters: the later key wins, so distant trees get about half the detail of the two
    // placed ones.
    const oak = { count: 620, leafSize: 0.014, trunk: 0.17, spread: 0.8, puffs: 0.125, flat: 0.85, depth: 4 }
    return {
      hour: { ...hours.golden, sun: [66, 13] },
      land,
      eye: 2.4,
      horizon: 0.64,
      lens: 0.95,
      ground: ground({ flat: '#a4904c', patch: '#848444', steep: 0.3, size: 40 }),
      clouds: { base: 2400, thick: 600, size: 5200, cover: 0.4, seed: 9 },
      haze: { far: 3800, top: 400 },
      covers: [
        single('leafy', { x: -13, z: 34, size: 16, leaf: '#66803a', bark: '#5f5044', variant: 2, options: oak }),
        single('leafy', { x: 21, z: 58, size: 17, leaf: '#5c7838', bark: '#5f5044', variant: 0, options: oak }),
        wood('leafy', {
          size: [10, 17],
          apart: 23,
          from: 80,
          to: 2600,
          leaf: ['#5f7a38', '#728640', '#4f6c34'],
          bark: '#5f5044',
          // The added 0.15 keeps a scattering of trees even where the noise gives 0, and in the
          // groves the value rises to 0.95.
          where: (x: number, z: number) => 0.15 + 0.8 * ramp(-0.15, 0.2, fbm(x / 150, z / 150, 2)),
          options: { ...oak, count: 320 },
        }),
        grass({
          tall: 0.42,
          leaf: ['#98823f', '#84783a', '#a8904e', '#6f743a'],
          count: 200000,
          to: 380,
          // The added 0.4 means that the meadow never goes bare; the noise thickens it in drifts
          // longer in z than in x.
          where: (x: number, z: number) => 0.4 + ramp(-0.2, 0.15, fbm(x / 14, z / 20, 3)),
        }),
        wood('bush', {
          size: [0.5, 1.7],
          apart: 7,
          from: 14,
          to: 420,
          leaf: ['#64743a', '#7a7c40', '#8a7a44'],
          where: (x: number, z: number) => 0.5 * ramp(0, 0.2, fbm(x / 30, z / 30, 2)),
        }),
        deer(
          [
            [1, 42, 1, 1],
            [5.4, 46, 0.9, 1],
            [9.2, 43, -0.9, 1],
            [-3, 50, 0.85, 1],
          ],
          { coat: '#8c5a36', pale: '#e0ccac', antlers: 0.5 },
        ),
      ],
    }
  },

  /** A beech hall in May, bluebells on both sides of the path. */
  'broadleaf-forest': () => {
    // Distance to the middle of the path, never negative. The bend fades in over the first 30
    // units, so the path starts straight at x = -1, near the viewer's feet, before it winds.
    const lane = (x: number, z: number) => Math.abs(x + 1 - 4 * Math.sin(z / 17) * ramp(0, 30, z))
    // The path lies in a shallow trough: level within 2 of its middle, then rising by 1.2 until
    // 16, with the whole floor climbing 0.02 per unit of z.
    const land = (x: number, z: number) => 0.3 * fbm(x / 9, z / 9, 3) + 1.2 * ramp(2, 16, lane(x, z)) + 0.02 * z
    // The function given to laid sets how much path colour shows. Its bounds are reversed, so it
    // is full up to 0.7 from the middle and gone at 1.2, with noise to make the rim uneven.
    return {
      hour: {
        ...hours.morning,
        sun: [-24, 32],
        glow: '#fff0b8',
        light: '#fff0c0',
        bright: 6.2,
        shade: '#94bca4',
        soft: 1,
      },
      land,
      eye: 1.8,
      horizon: 0.54,
      lens: 0.86,
      rays: 0.7,
      ground: laid(
        ground({ flat: '#5a6a34', patch: '#6a5a3c', steep: 0.2, size: 5 }),
        '#a08a64',
        (x: number, _y: number, z: number) => ramp(1.2, 0.7, lane(x, z) + 0.4 * noise(x, z)),
      ),
      haze: { far: 300, top: 400, colour: '#d4e8a8' },
      covers: [
        wood('leafy', {
          size: [12, 19],
          apart: 6,
          from: 10,
          to: 240,
          leaf: ['#a4d04c', '#b8dc5c', '#90c044'],
          bark: '#7f7c70',
          // A hard limit at 3.6 keeps trunks off the path and leaves a strip on both sides for the
          // flowers.
          where: (x: number, z: number) => (lane(x, z) > 3.6 ? 0.85 : 0),
          options: { trunk: 0.3, spread: 0.5, puffs: 0.15, count: 620, girth: 0.02 },
        }),
        grass({
          tall: 0.3,
          leaf: ['#5f8a38', '#4f7a34'],
          count: 60000,
          to: 110,
          // Plain grass begins at 0.8, inside the worn rim of the path, which hides the change of
          // colour.
          where: (x: number, z: number) => ramp(0.8, 1.5, lane(x, z)),
        }),
        grass({
          tall: 0.36,
          wide: 0.014,
          leaf: ['#4f7a3c', '#5a8440'],
          tips: ['#5a5cd0', '#7470dc', '#4a54bc'],
          count: 170000,
          to: 150,
          // Flowers start further out than the grass, at 1.1, and the noise breaks them into
          // drifts. Since the grass does not depend on that noise, the gaps stay green.
          where: (x: number, z: number) => ramp(1.1, 2.2, lane(x, z)) * ramp(-0.16, 0.06, fbm(x / 9, z / 14, 3)),
        }),
      ],
    }
  },

  /** Giants with moss on their feet, ferns along a creek. */
  'temperate-rainforest': () => {
    // Distance to the middle of the creek. The thresholds of the covers step outwards from it:
    // ferns from 2, bushes from 3, giants from 3.5.
    const creek = (x: number, z: number) => Math.abs(x - 2.6 * Math.sin(z / 9) - 1.5)
    // The bed is at -0.4 and the bank rises by 1.1 to 0.7, with noise moving its foot. Boulders
    // are strongest near the water and gone at 6, while the uneven forest floor takes over between
    // 2 and 7. Beyond 5 the sides climb steadily, adding 1 at a distance of 15.
    const land = (x: number, z: number) =>
      -0.4 +
      1.1 * ramp(1, 4.5, creek(x, z) + noise(x / 3, z / 3)) +
      0.9 * boulders(x, z, 3, 0.3) * ramp(6, 2, creek(x, z)) +
      0.9 * fbm(x / 10, z / 10, 3) * ramp(2, 7, creek(x, z)) +
      0.1 * Math.max(0, creek(x, z) - 5)
    return {
      hour: {
        ...hours.mist,
        sun: [-14, 34],
        light: '#fff0c4',
        bright: 5.6,
        shade: '#7fb0a0',
        soft: 1.05,
        sky: ['#8fb4a8', '#c0d8bc', '#e8f0cc'],
      },
      land,
      eye: 2.1,
      horizon: 0.52,
      lens: 0.84,
      rays: 0.9,
      ground: ground({ flat: '#40582a', patch: '#566a34', rock: '#5f6a54', steep: 0.45, size: 5 }),
      water: { level: 0, deep: '#1c3430', shallow: '#5a6a50', clear: 0.35, wave: 0.02 },
      haze: { far: 150, top: 200, colour: '#b4d0a8' },
      covers: [
        single('spruce', {
          x: -6.2,
          z: 13,
          size: 52,
          leaf: '#4c6c38',
          bark: '#6a5a40',
          variant: 0,
          options: { trunk: 0.03, from: 0.3, width: 0.1 },
        }),
        single('spruce', {
          x: 9,
          z: 18,
          size: 56,
          leaf: '#4c6c38',
          bark: '#64563e',
          variant: 2,
          options: { trunk: 0.03, from: 0.3, width: 0.1 },
        }),
        wood('spruce', {
          size: [34, 56],
          apart: 9,
          from: 22,
          to: 170,
          leaf: ['#4c7038', '#5c7c3c'],
          bark: '#5f523c',
          // The big trunks keep 3.5 away and reach their density at 5, so the creek stays open as
          // a line of sight between them.
          where: (x: number, z: number) => ramp(3.5, 5, creek(x, z)) * 0.8,
          options: { trunk: 0.024, from: 0.16, width: 0.12 },
        }),
        wood('palm', {
          size: [0.8, 1.5],
          apart: 1.15,
          from: 4.5,
          to: 60,
          leaf: ['#5f9438', '#74a440', '#4c8034'],
          where: (x: number, z: number) => ramp(2, 3.2, creek(x, z)) * 0.85,
          options: fern,
        }),
        grass({
          tall: 0.12,
          lean: 0.9,
          leaf: ['#4c6c30', '#5f7c38', '#3f5c2c', '#6f6440'],
          count: 150000,
          to: 90,
          // Moss follows height instead of distance, so it also covers raised spots and stones
          // beside the creek but stays out of the water.
          where: (_x: number, _z: number, y: number) => ramp(0.05, 0.3, y),
        }),
        wood('bush', {
          size: [0.6, 1.6],
          apart: 2.8,
          from: 9,
          to: 90,
          leaf: ['#557a30', '#6c8c38'],
          where: (x: number, z: number) => ramp(3, 4, creek(x, z)) * 0.5,
        }),
      ],
    }
  },

  /** The dry months: bare crowns, a few in flower, and stones that remember a city. */
  'dry-jungle': () => {
    // Distance to the path, whose middle winds between x = -1 and 7.
    const lane = (x: number, z: number) => Math.abs(x - 3 - 4 * Math.sin(z / 30))
    // Soil plus a stepped pyramid centred at x = 5, z = 118. That centre is repeated in the ground
    // colour and the tree covers below, so moving the ruin means changing them all.
    const land = (x: number, z: number) => {
      // The ramp flattens the bumps within 2 of the path so that it can be walked.
      const soil = 0.8 * fbm(x / 16, z / 16, 3) * ramp(2, 9, lane(x, z)) + far(x, z, 500, 2400, 160, 1100, 6)
      // The larger of the two offsets gives square outlines, where a true distance would give
      // round ones. The noise crumbles the edges.
      const d = Math.max(Math.abs(x - 5), Math.abs(z - 118)) + 0.5 * noise(x / 3, z / 3)
      // One level for each 3.9 inwards from the foot at 34. The clamp stops at 7, which is reached
      // at 34 - 27.3 = 6.7 from the centre and leaves a flat top.
      const level = clamp((34 - d) / 3.9, 0, 7)
      // The stairway is a strip 8 wide on the side facing the viewer. It starts 2 further out than
      // the foot, so it sticks out from the steps, and it is a plain slope because its level is
      // not rounded.
      const stairs = Math.abs(x - 5) < 4 && z < 118 ? clamp((36 - d) / 3.9, 0, 7) * 3.4 : 0
      // Each step rises within the first fifth of its depth and is flat after that: level 2.5
      // gives (2 + 1) * 3.4 = 10.2, and the top is 7 * 3.4 = 23.8. Max lets the stairs show where
      // they stand higher than the steps, instead of adding to them.
      return soil + Math.max((Math.floor(level) + ramp(0, 0.2, level % 1)) * 3.4 * (level > 0 ? 1 : 0), stairs)
    }
    // A colour function, not to be confused with the height named soil inside land. Stone colour
    // is laid over it inside a square of 38, and there only from a height of 0.9, so low ground
    // keeps its red earth.
    const soil = ground({ flat: '#a85c34', patch: '#8f5230', steep: 0.2, size: 12 })
    return {
      hour: { ...hours.golden, sun: [-58, 20], sky: ['#2f74b8', '#94c0cc', '#fce0b0'] },
      land,
      eye: 2.6,
      horizon: 0.64,
      lens: 1,
      ground: laid(soil, '#b4a07c', (x: number, y: number, z: number) =>
        Math.max(Math.abs(x - 5), Math.abs(z - 118)) < 38 ? ramp(0.9, 1.6, y) : 0,
      ),
      clouds: { base: 2000, thick: 700, size: 4200, cover: 0.36, seed: 7 },
      haze: { far: 1700, top: 200 },
      covers: [
        single('dead', { x: -10, z: 24, size: 13, leaf: '#ffffff', bark: '#8a7460', variant: 0 }),
        single('dead', { x: 15, z: 32, size: 14, leaf: '#ffffff', bark: '#8a7460', variant: 3 }),
        wood('dead', {
          size: [7, 13],
          apart: 7,
          from: 36,
          to: 420,
          leaf: ['#ffffff'],
          bark: '#8f7a66',
          // The square of 42 leaves a margin round the foot at 34 and the stairs at 36, so no
          // trunk grows out of the ruin.
          where: (x: number, z: number) =>
            lane(x, z) > 9 && Math.max(Math.abs(x - 5), Math.abs(z - 118)) > 42 ? 0.75 : 0,
        }),
        wood('leafy', {
          size: [8, 14],
          apart: 13,
          from: 40,
          to: 1600,
          leaf: ['#d8a02c', '#c8743c', '#8f8a40', '#a89a48', '#7f8440'],
          bark: '#8a7460',
          // Crowned trees stay 12 from the path, further than the bare ones at 9, so their foliage
          // does not close the view to the pyramid.
          where: (x: number, z: number) =>
            lane(x, z) > 12 && Math.max(Math.abs(x - 5), Math.abs(z - 118)) > 42 ? 0.8 : 0,
        }),
        wood('bush', {
          size: [0.5, 1.6],
          apart: 3.4,
          from: 7,
          to: 200,
          leaf: ['#a88a44', '#8a8440', '#b86a34'],
          // Height does the work of the square here: the first step is 3.4 high, so the limit of
          // 1.6 keeps bushes off it yet lets them grow up to its foot.
          where: (x: number, z: number, y: number) => (lane(x, z) > 2.5 && y < 1.6 ? 0.4 : 0),
        }),
        grass({
          tall: 0.45,
          leaf: ['#c0984c', '#a87c3c', '#b08a48'],
          count: 90000,
          to: 160,
          // The same limit of 1.6 as for the bushes; above it the ramps are skipped and the
          // terraces stay bare.
          where: (x: number, z: number, y: number) =>
            y < 1.6 ? ramp(1.6, 3, lane(x, z)) * ramp(-0.1, 0.2, fbm(x / 8, z / 8, 2)) : 0,
        }),
        birds(
          [
            [-16, 22, 90, 1.6, 0.4],
            [-12, 24, 94, 1.6, -0.1],
            [-20, 25, 97, 1.6, 0.5],
          ],
          '#c8402c',
        ),
      ],
    }
  },

  'deciduous-forest': () => {
    // Distance to the winding path; the colour of the ground and all three covers are measured
    // from it.
    const lane = (x: number, z: number) => Math.abs(x - 5 * Math.sin(z / 22))
    // The path lies lowest: the sides rise by 1.6 between 2 and 14 from it, and the ground climbs
    // 0.02 per unit of z, so more of the floor faces the viewer.
    const land = (x: number, z: number) => 0.5 * fbm(x / 9, z / 9, 3) + 1.6 * ramp(2, 14, lane(x, z)) + z * 0.02
    const floor = ground({ flat: '#a8602c', patch: '#8a5430', steep: 0.2, size: 5 })
    // Converted once here, since ground needs it for each point it colours.
    const earth = lightOf('#a88a64')
    return {
      hour: { ...hours.golden, sun: [16, 25], glow: '#ffd088', bright: 6, soft: 0.9 },
      land,
      eye: 1.8,
      horizon: 0.56,
      lens: 0.85,
      rays: 0.8,
      // Earth is mixed in to 0.8 at most, so fallen leaves still tint the path. The reversed ramp
      // gives full earth up to 1 from the middle and none from 1.7, and the noise roughens that
      // border.
      ground: (x: number, y: number, z: number, up: number, side: number) =>
        blend(floor(x, y, z, up, side), earth, 0.8 * ramp(1.7, 1, lane(x, z) + 0.6 * noise(x, z))),
      haze: { far: 330, top: 400, colour: '#f0d09a' },
      covers: [
        wood('leafy', {
          size: [10, 17],
          apart: 5.2,
          from: 9,
          to: 260,
          leaf: ['#c8702c', '#d89a34', '#b8502c', '#d8b040', '#a8883c'],
          bark: '#6a5c50',
          where: (x: number, z: number) => (lane(x, z) > 3.4 ? 0.85 : 0),
          options: { trunk: 0.27, spread: 0.5, count: 620 },
        }),
        grass({
          tall: 0.1,
          wide: 0.022,
          lean: 1.4,
          leaf: ['#b0662c', '#c48a38', '#93482a', '#7a5230', '#a87a3c'],
          count: 190000,
          to: 90,
          // Rescaled to run from 0.03 to 1, so a few leaves lie on the path itself. Noise of the
          // same shape as in ground makes the litter thin out roughly where the earth shows.
          where: (x: number, z: number) => ramp(0.9, 1.7, lane(x, z) + 0.5 * noise(x, z)) * 0.97 + 0.03,
        }),
        wood('bush', {
          size: [0.5, 1.3],
          apart: 3,
          from: 6,
          to: 90,
          leaf: ['#6a7a3c', '#8a8440'],
          where: (x: number, z: number) => (lane(x, z) > 2.6 ? 0.3 : 0),
        }),
      ],
    }
  },

  rainforest: () => {
    // The x of the river's centre. At z = 0 it is about 8, so the river passes almost beneath the
    // viewer and then swings by 95 to each side.
    const bend = (z: number) => 95 * Math.sin(z / 250 + 0.3) - 20 + 0.05 * z
    // Three layers that each start further from the water: the bank reaches its full 2 at 5 from
    // the waterline, hills grow from 0 to 240, and the ridges of up to 900 need both a distance of
    // 40 from the river and z over 700. The valley therefore stays open to the horizon.
    const land = (x: number, z: number) => {
      // Negative in the river, whose half width is 26 and grows by 0.012 per unit of z. The covers
      // repeat that growth rate in their own limits, so the two must be kept in step.
      const bank = Math.abs(x - bend(z)) - 26 - z * 0.012
      return (
        clamp(bank * 0.4, -2, 2) +
        ramp(0, 240, bank) * (14 + 50 * fbm(x / 360, z / 360, 4)) +
        900 * ramp(700, 6500, z) * ramp(40, 1500, bank) * ridged(x / 3000 + 3, z / 3000, 5)
      )
    }
    // The hour is the shared preset object itself, not a copy as in the entries that spread one,
    // so changing it through this scene would change it for the others too.
    return {
      hour: hours.mist,
      land,
      eye: 78,
      horizon: 0.36,
      lens: 1.05,
      rays: 0.35,
      ground: ground({ flat: '#2a4420', patch: '#35522a', rock: '#2f4a28', steep: 0.3 }),
      water: { level: 0, deep: '#2a3f2c', shallow: '#6a6a3c', clear: 1.5, wave: 0.006 },
      clouds: { base: 1500, thick: 700, size: 4200, cover: 0.5 },
      haze: { far: 9000, top: 500 },
      mist: { top: 12, billow: 26, size: 420, thick: 500 },
      covers: [
        wood('leafy', {
          size: [16, 34],
          apart: 10,
          from: 60,
          to: 4600,
          leaf: ['#3c6a26', '#4a7a2c', '#2f5a28', '#6a8a34'],
          // The limit is the river's half width plus 4, at any distance, so the canopy follows
          // both banks closely without standing in the water.
          where: (x: number, z: number) => (Math.abs(x - bend(z)) > 30 + z * 0.012 ? 1 : 0),
          options: { trunk: 0.3 },
        }),
        wood('leafy', {
          size: [30, 40],
          apart: 75,
          from: 110,
          to: 2200,
          leaf: ['#d8a83c', '#c86a8c', '#8fa040', '#d88a3c'],
          // Taller, flowering trees on a grid of 75 with half density, so single crowns stand out
          // above the canopy. They keep 19 from the waterline.
          where: (x: number, z: number) => (Math.abs(x - bend(z)) > 45 + z * 0.012 ? 0.5 : 0),
          options: { trunk: 0.34 },
        }),
        wood('palm', {
          size: [14, 24],
          apart: 15,
          from: 60,
          to: 900,
          leaf: ['#5f8a34', '#4f7a30'],
          // The outer absolute value picks a band on both banks, from 25 to 43 from the centre
          // line, so palms fringe the river and do not enter the forest.
          where: (x: number, z: number) => (Math.abs(Math.abs(x - bend(z)) - 34) < 9 ? 0.9 : 0),
        }),
      ],
    }
  },

  'cloud-forest': () => {
    const hills = massif('cloud-forest', 9000, 1500, { sharp: 0.8 })
    // The valley floor is sunk by 260, and a ridge centred at x = 90, z = 0 brings the near ground
    // back up: at the origin it adds about 270, so the viewer stands near height 10 with a deep
    // drop ahead. Lowering the 260 alone would lift the floor out of the mist, whose top is at
    // -120.
    const land = (x: number, z: number) =>
      hills(x - 300, z - 5600) * 1.1 -
      260 +
      330 * Math.exp(-(((x - 90) / 200) ** 2) - (z / 330) ** 2) +
      12 * fbm(x / 60, z / 60, 3)
    const slope = ground({ flat: '#3a5530', patch: '#4a6438', rock: '#4a5c3c', steep: 0.4 })
    return {
      hour: { ...hours.morning, sun: [-52, 17], light: '#ffd9ac' },
      land,
      eye: 14,
      horizon: 0.44,
      lens: 0.95,
      ground: slope,
      clouds: { base: 4200, thick: 400, size: 7000, cover: 0.36 },
      haze: { far: 13000, top: 900 },
      mist: { top: -120, billow: 60, size: 330, thick: 50 },
      covers: [
        single('palm', {
          x: -11,
          z: 22,
          size: 13,
          leaf: '#5a7a38',
          bark: '#4a4034',
          options: { stem: 0.6, fronds: 24, long: 0.42 },
        }),
        single('palm', {
          x: 13,
          z: 27,
          size: 9,
          leaf: '#52723a',
          bark: '#4a4034',
          variant: 2,
          options: { stem: 0.5, fronds: 24, long: 0.46 },
        }),
        wood('leafy', {
          size: [9, 18],
          apart: 9,
          from: 36,
          to: 5200,
          leaf: ['#3f6030', '#4f6e34', '#345430', '#66783c'],
          // Trees stop at -120, the same height as the top of the mist, since those below would be
          // hidden. Nearer than 200 the density is halved to keep the view across the valley open.
          where: (_x: number, z: number, y: number) => (y > -120 ? (z < 200 ? 0.5 : 0.95) : 0),
        }),
        wood('bush', {
          size: [0.9, 2.4],
          apart: 2,
          from: 5,
          to: 110,
          leaf: ['#46643a', '#5a7040', '#365434'],
          // A constant value works because this cover ends at 110, where the near ridge still
          // holds the ground up.
          where: () => 0.8,
        }),
        grass({ tall: 0.7, lean: 0.7, leaf: ['#486a34', '#5c7a3c', '#37552e'], count: 160000, to: 160 }),
      ],
    }
  },
}
