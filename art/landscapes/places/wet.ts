// Marshes and shores, low and high.

import type { Vec } from '../../solid/place.ts'
import { birds, boat, cairns, cranes, shoal, stars } from '../life.ts'
import { massif } from '../massif.ts'
import { fbm, noise, ramp, ridged } from '../noise.ts'
import { grass, single, wood } from '../plants.ts'
import { type Scene, times } from '../scene.ts'
import { boulders, far, ground, hours } from '../shapes.ts'

/**
 * Each key holds a function, so a scene and its closures are built when it is called and not on
 * import. Within an entry everything hangs on land, which gives the ground height for x and z.
 * Where an entry has water its level is 0, so a negative height lies under water. The where
 * functions of the covers turn position and that height, passed as y, into a density. Curves such
 * as a lane or a vein feed both land and where, so moving one shifts terrain and plants together.
 */
export const wet: Readonly<Record<string, () => Scene>> = {
  /** Black pools and cotton grass while the fog lifts. */
  bog: () => {
    // The broad noise, weighted 0.75, shapes pools and banks, and the fine one, weighted 0.12,
    // breaks up their edges. The constant 0.1 shifts everything against the water at 0: lowering
    // it floods more of the bog.
    const land = (x: number, z: number) =>
      0.75 * fbm(x / 15 + 2, z / 11, 4) + 0.1 + 0.12 * fbm(x / 2, z / 2, 2) + far(x, z, 300, 1200, 40, 500, 2)
    return {
      hour: {
        ...hours.mist,
        sun: [-16, 13],
        sky: ['#7c9cb4', '#b8c4c4', '#f0dcc0'],
        glow: '#ffdca8',
        light: '#ffe4c4',
        bright: 3.4,
      },
      land,
      eye: 2.2,
      horizon: 0.46,
      lens: 0.92,
      ground: ground({
        flat: '#6f5a34',
        patch: '#74743c',
        steep: 0.2,
        size: 7,
        shore: { level: 0, high: 0.12, colour: '#3a2c20' },
      }),
      water: { level: 0, deep: '#0c0a0a', shallow: '#2c2014', clear: 0.2, wave: 0.003 },
      haze: { far: 260, top: 40, colour: '#d4ccbc' },
      covers: [
        single('spruce', { x: -8.5, z: 26, size: 6.5, leaf: '#46583a', variant: 1, options: { width: 0.2 } }),
        wood('spruce', {
          size: [2, 6.5],
          apart: 8,
          from: 30,
          to: 420,
          leaf: ['#46583a', '#54643c'],
          // ramp(a, b, v) climbs from 0 at a to 1 at b, so no spruce grows below a height of 0.15
          // and the density stops at 0.5 from 0.35 upwards.
          where: (_x: number, _z: number, y: number) => ramp(0.15, 0.35, y) * 0.5,
          options: { width: 0.2 },
        }),
        grass({
          tall: 0.42,
          leaf: ['#5f5c3a', '#70683e', '#525838', '#644a36'],
          count: 150000,
          to: 180,
          // Grass starts at 0.02, almost at the waterline, and is full at 0.16, just where the
          // spruces begin. That leaves a treeless belt round the pools.
          where: (_x: number, _z: number, y: number) => ramp(0.02, 0.16, y),
        }),
        grass({
          tall: 0.62,
          wide: 0.008,
          leaf: ['#8a8448'],
          tips: ['#ffffff', '#f8f4ec'],
          head: [0.03, 0.05],
          count: 36000,
          to: 120,
          // The three factors are multiplied, so a single 0 clears a spot: too near the viewer (z
          // under 5), too wet (y under 0.04), or between the noise patches.
          where: (x: number, z: number, y: number) =>
            ramp(5, 10, z) * ramp(0.04, 0.2, y) * ramp(-0.02, 0.2, fbm(x / 5 + 8, z / 7, 2)),
        }),
      ],
    }
  },

  /** Reeds in the evening; cranes stand in the shallows, others come home. */
  wetland: () => {
    // Distance along x from the edge of the open water, negative inside it. The centre line winds
    // and drifts by 0.05 per unit of z, and the half width of 5 grows at the same rate. At z = 0
    // the centre is x = 3, so x = 3 gives -5 and x = 10 gives 2.
    const lane = (x: number, z: number) => Math.abs(x - 3 - 11 * Math.sin(z / 34) - 0.05 * z) - 5 - 0.05 * z
    // The bed lies at -0.55 and the bank adds up to 0.75, so the plain settles near 0.2, barely
    // above the water. The noise added to lane inside the ramp frays the shoreline; without it the
    // edge would follow the smooth sine.
    const land = (x: number, z: number) =>
      -0.55 +
      0.75 * ramp(0, 5, lane(x, z) + 5 * fbm(x / 13, z / 13, 3)) +
      0.2 * fbm(x / 5, z / 5, 2) +
      far(x, z, 700, 2600, 70, 900, 8)
    return {
      hour: {
        ...hours.dusk,
        sun: [-11, 6],
        sky: ['#3a62a4', '#e0a48c', '#ffc470'],
        glow: '#ffa448',
        disc: 5,
        shade: '#8c94c0',
        cloud: '#a07c90',
      },
      land,
      eye: 2.4,
      horizon: 0.5,
      lens: 0.95,
      ground: ground({ flat: '#5a5a30', patch: '#6a6434', steep: 0.2, size: 8 }),
      water: { level: 0, deep: '#1c2c34', shallow: '#4a4a38', clear: 0.3, wave: 0.008 },
      clouds: { base: 2600, thick: 500, size: 6000, cover: 0.42, seed: 12 },
      haze: { far: 2600, top: 200 },
      covers: [
        wood('leafy', {
          size: [6, 12],
          apart: 9,
          from: 130,
          to: 900,
          leaf: ['#5f6a34', '#4c5c30'],
          // The height test keeps trees off wet ground, and noise stretched over 80 units gathers
          // them into groves instead of an even cover.
          where: (x: number, z: number, y: number) => ramp(0.1, 0.2, y) * ramp(0.05, 0.2, fbm(x / 80, z / 80, 2)),
        }),
        grass({
          tall: 1.9,
          wide: 0.016,
          lean: 0.25,
          leaf: ['#8a8440', '#74783a', '#a09048', '#5f6834'],
          tips: ['#5a3c24', '#8a6440'],
          share: 0.35,
          head: [0.009, 0.09],
          count: 170000,
          to: 320,
          // The ramp starts at -0.05, below the water level, so that reeds also stand in the
          // shallows and hide the hard waterline.
          where: (x: number, z: number, y: number) => ramp(-0.05, 0.12, y) * ramp(-0.25, 0.05, fbm(x / 7, z / 9, 3)),
        }),
        cranes([
          [4.6, 25, 1],
          [6.6, 27, -1],
          [3, 30, 0.95],
        ]),
        birds([
          [9, 11, 70, 2.3, 0.4],
          [12.4, 12, 73, 2.3, -0.1],
          [15.8, 13.2, 76, 2.3, 0.5],
          [6, 12.4, 74, 2.3, 0.1],
          [3, 14, 79, 2.3, 0.45],
          [19.4, 14.6, 80, 2.3, 0.2],
        ]),
      ],
    }
  },

  /** A high moor with cairns that show the way. */
  'highland-bog': () => {
    // massif returns a height function. It is made once here because land calls it for each point.
    const hills = massif('highland-bog', 12000, 900, { sharp: 0.7 })
    // The x values change sides from one entry to the next while z roughly doubles (21, 52, 105,
    // 190), so the marks stay spread out in perspective instead of bunching towards the horizon.
    const way: readonly Vec[] = [
      [-6.5, 21, 2.3],
      [3, 52, 2.2],
      [-9, 105, 2.4],
      [10, 190, 2.6],
    ]
    // Relief is kept away from the foreground: the hills of height 10 fade in between z = 80 and
    // 700, and the steady slope starts at z = 100, adding 10 by z = 1100. Subtracting 7200 from z
    // moves the massif that far out.
    const land = (x: number, z: number) =>
      1.5 * fbm(x / 26 + 1, z / 18, 4) +
      0.25 +
      10 * ramp(80, 700, z) * fbm(x / 260, z / 260, 3) +
      hills(x, z - 7200) +
      0.01 * Math.max(0, z - 100) +
      0.4 * boulders(x, z, 5, 0.1)
    return {
      hour: {
        ...hours.mist,
        sun: [-58, 14],
        sky: ['#4a6c94', '#94a8bc', '#e4d8cc'],
        light: '#ffe4c8',
        bright: 4.6,
        shade: '#8ca4c8',
      },
      land,
      eye: 2.4,
      horizon: 0.5,
      lens: 0.95,
      patches: 0.5,
      ground: ground({
        flat: '#5f5440',
        patch: '#545c3c',
        rock: '#8a8680',
        steep: 0.62,
        size: 14,
        shore: { level: 0, high: 0.2, colour: '#33271e' },
      }),
      water: { level: 0, deep: '#10161c', shallow: '#3a3024', clear: 0.25, wave: 0.008 },
      clouds: { base: 1500, thick: 700, size: 4200, cover: 0.56, seed: 3 },
      haze: { far: 5200, top: 500 },
      covers: [
        grass({
          tall: 0.4,
          leaf: ['#6c6a44', '#7a7450', '#586040', '#4e5a40'],
          count: 150000,
          to: 320,
          where: (_x: number, _z: number, y: number) => ramp(0.05, 0.25, y),
        }),
        cairns(way),
        grass({
          tall: 0.42,
          wide: 0.016,
          leaf: ['#6a5a3c'],
          tips: ['#a8588c', '#b8689c', '#94487c'],
          count: 150000,
          to: 320,
          // This second grass needs both firmer ground than the first (from 0.15 instead of 0.05)
          // and a noise patch, so it colours the hummocks in drifts and leaves the first grass
          // visible between them.
          where: (x: number, z: number, y: number) =>
            ramp(0.15, 0.35, y) * ramp(-0.15, 0.1, fbm(x / 12 + 5, z / 16, 3)),
        }),
      ],
    }
  },

  /** A mirror on the high plateau: white cones and a line of flamingos. */
  'highland-wetland': () => {
    // Height of one volcano at a point, with its centre at cx, cz. It returns 0 beyond 4.2 times
    // wide, so a cone does not lift the plain far away from it.
    const cone = (x: number, z: number, cx: number, cz: number, high: number, wide: number) => {
      const d = Math.hypot(x - cx, z - cz)
      // Noise read over the angle round the centre gives furrows that run downhill. Adding cx
      // gives each cone its own pattern, and the ramp removes the furrows within 150 of the
      // centre, where all angles crowd together and would make spikes.
      const gully = Math.abs(noise(Math.atan2(z - cz, x - cx) * 4 + cx, d / 2600)) * ramp(150, 1500, d)
      // The exponential alone would end in a needle, so min cuts it at 90 percent. For high 2500
      // and wide 2100 the top is level at 2250 out to a distance of about 221. Gullies then take
      // away at most a quarter if noise stays within 1.
      return Math.min(high * Math.exp(-d / wide), high * 0.9) * ramp(wide * 4.2, wide * 1.4, d) * (1 - 0.25 * gully)
    }
    // Max and not a sum joins the cones, so overlapping flanks don't pile up, and the test on z
    // skips them for nearer points. From z = 60 to 1500 the other terms are all 0 and the bed is
    // an even -0.4, which makes the wide shallow mirror. Nearer than 5 the last term lifts the
    // bank to 0.15 before noise, and past 2600 the far shore stands at 1.8 before hills.
    const land = (x: number, z: number) =>
      (z > 2600
        ? Math.max(
            cone(x, z, -1900, 11000, 2500, 2100),
            cone(x, z, 2400, 13500, 2300, 2300),
            cone(x, z, 5400, 12000, 1500, 1800),
          ) +
          70 * ramp(2600, 5000, z) * (0.6 + fbm(x / 700, z / 700, 4))
        : 0) +
      2.2 * ramp(1500, 2600, z) -
      0.4 +
      1.1 * fbm(x / 30 + 2, z / 12, 3) * ramp(60, 10, z) +
      0.55 * ramp(11, 5, z)
    // The seventeen birds below are placed by formula, not by chance, so they stand the same in
    // each build. Steps of 1.3 run from x = -9 to 11.8, and two sines of unrelated speed push them
    // out of line in x and z.
    return {
      hour: {
        ...hours.morning,
        sun: [-60, 14],
        sky: ['#2c5cac', '#a4b4d8', '#fcd4bc'],
        glow: '#ffc09c',
        light: '#ffccac',
        shade: '#94a4dc',
      },
      land,
      eye: 2.3,
      horizon: 0.52,
      lens: 1.15,
      ground: ground({
        flat: '#a08a5c',
        patch: '#8c8450',
        rock: '#7a6468',
        steep: 0.5,
        snow: 1180,
        size: 60,
        shore: { level: 0, high: 0.3, colour: '#d8d0c4' },
      }),
      water: { level: 0, deep: '#3a6484', shallow: '#a8a890', clear: 0.3, wave: 0.0035 },
      clouds: { base: 3600, thick: 500, size: 7000, cover: 0.36, seed: 15 },
      haze: { far: 26000, top: 900 },
      covers: [
        grass({
          tall: 0.6,
          leaf: ['#b09a50', '#94883c', '#c8ac60'],
          count: 70000,
          to: 60,
          // Grass needs dry ground and a noise patch, and ends at 60, which is also where the
          // uneven near shore has faded out.
          where: (x: number, z: number, y: number) => ramp(0, 0.15, y) * ramp(-0.1, 0.1, fbm(x / 3, z / 3, 2)),
        }),
        cranes(
          Array.from({ length: 17 }, (_, i) => [
            -9 + i * 1.3 + 0.9 * Math.sin(i * 4.1),
            31 + 5 * Math.sin(i * 2.3),
            i % 3 ? 1.2 : -1.15,
          ]),
          '#ffb4b0',
        ),
      ],
    }
  },

  /** Drowned trees on a high moor in the blue hour; someone rows with a lantern. */
  'highland-swamp': () => {
    const hills = massif('highland-swamp', 9000, 900, { sharp: 0.8 })
    // A base of -0.9 leaves most of the foreground to the water, with islands where the broad
    // noise is high. From z = 120 to 420 the ramp adds 1.4, raising the base to 0.5, so the swamp
    // closes with a shore before the massif.
    const land = (x: number, z: number) =>
      -0.9 + 1.5 * fbm(x / 24 + 5, z / 20, 3) + 1.4 * ramp(120, 420, z) + hills(x - 600, z - 5200)
    // This hour spreads no preset, so a change to the shared hours does not reach it and each
    // field it needs must be given here.
    return {
      hour: {
        sun: [64, 14],
        sky: ['#16284c', '#3c6488', '#b8b4b8'],
        glow: '#ffd0b0',
        glowing: 0.5,
        light: '#e8c8c0',
        bright: 2,
        shade: '#6a9ab8',
        soft: 0.95,
      },
      land,
      eye: 2.2,
      horizon: 0.5,
      lens: 0.95,
      expose: 0.8,
      ground: ground({ flat: '#4a5234', patch: '#5a5a38', steep: 0.5, size: 8 }),
      water: { level: 0, deep: '#0c1c24', shallow: '#2c3830', clear: 0.4, wave: 0.003 },
      heaven: stars,
      haze: { far: 620, top: 90, colour: '#7c98ac' },
      covers: [
        single('dead', { x: -6.8, z: 17, size: 11, leaf: '#ffffff', bark: '#6a6460', variant: 1 }),
        single('dead', { x: 11, z: 27, size: 12, leaf: '#ffffff', bark: '#6a6460', variant: 2 }),
        wood('dead', {
          wades: true,
          size: [5, 12],
          apart: 9,
          from: 28,
          to: 320,
          leaf: ['#ffffff'],
          bark: '#6a6460',
          // Height is ignored since these trees may wade. The density depends on the distance to a
          // winding line instead: nothing within 3, up to 0.55 from 8 outwards, which keeps an
          // open lane of water.
          where: (x: number, z: number) => 0.55 * ramp(3, 8, Math.abs(x - 2 - 5 * Math.sin(z / 25))),
        }),
        grass({
          tall: 1.1,
          leaf: ['#6a6a3c', '#7c7844', '#545c34'],
          count: 90000,
          to: 160,
          where: (x: number, z: number, y: number) => ramp(-0.08, 0.2, y) * ramp(-0.1, 0.15, fbm(x / 5, z / 5, 2)),
        }),
        boat(2.6, 31, 3.6),
        (pen) => pen.stroke(1.1, 0.95, 31, 1.1, 1, 31, 0.13, 0.13, [4, 1.7, 0.35], null, pen.SOLID, 1, 1, false),
      ],
    }
  },

  /** From the hills you see how the water finds its way through the mangroves to the sea. */
  'highland-mangrove': () => {
    // Distance to the nearest water's edge in rough units, negative in the water. Both land and
    // the tree cover rely on its sign and scale.
    const vein = (x: number, z: number) => {
      // The main river: its centre line swings by 150, and its half width is 24 at z = 0 and 54 at
      // z = 1000.
      const a = Math.abs(x + 20 - 150 * Math.sin(z / 210) - 0.1 * z) - 24 - 0.03 * z
      // Side creeks: the absolute value of noise is near 0 along the lines where the noise changes
      // sign, so b is negative in thin, wandering strips where it is under about 0.087 (4.5 / 52).
      const b = 52 * Math.abs(noise(x / 150 + 3, z / 190)) - 4.5
      // Taking the smaller value unites river and creeks, so a point is wet if either one covers
      // it.
      return Math.min(a, b)
    }
    // Mud flats end at 0.5 and channels at -0.9. Where sea reaches 1 the flats vanish and the bed
    // is -0.9 too, and islands win the max once they exceed that. The last term is the viewer's
    // hill, centred at x = 26, z = -10: at the origin it still adds about 104 of its 118, which
    // gives the view from above.
    const land = (x: number, z: number) => {
      // The second noise argument is fixed, so the coast is shifted by an amount that depends on x
      // alone and bends without breaking into loose pieces.
      const sea = ramp(1500, 1750, z + 200 * noise(x / 600, 3))
      // Both ramps must be above 0: islands appear where the noise passes 0.12, and not before z =
      // 2600, well beyond the coast.
      const isles = 190 * ramp(0.12, 0.4, fbm(x / 1500 + 4, z / 1100, 4)) * ramp(2600, 3600, z)
      return (
        Math.max(isles - 3, (1 - sea) * 1.4 * ramp(-1, 4, vein(x, z)) - 0.9) +
        118 * Math.exp(-(((x - 26) / 80) ** 2) - ((z + 10) / 70) ** 2)
      )
    }
    return {
      hour: { ...hours.golden, sun: [26, 13], sky: ['#2f74b8', '#a4c4d0', '#ffd89c'], glow: '#ffc878' },
      land,
      eye: 7,
      horizon: 0.3,
      lens: 0.95,
      ground: ground({ flat: '#6a6a3c', patch: '#7a7048', rock: '#8a7c64', steep: 0.5, size: 20 }),
      water: { level: 0, deep: '#14606c', shallow: '#6aa08c', clear: 0.8, wave: 0.008 },
      clouds: { base: 1800, thick: 700, size: 4600, cover: 0.42, seed: 2 },
      haze: { far: 9000, top: 400 },
      covers: [
        single('palm', {
          x: 13,
          z: 25,
          size: 11,
          leaf: '#6a8a38',
          bark: '#6a5a48',
          variant: 1,
          options: { long: 0.4, fronds: 22 },
        }),
        wood('leafy', {
          size: [5, 9.5],
          apart: 5.4,
          from: 90,
          to: 1900,
          leaf: ['#4a7a34', '#5c8a38', '#3c6a30', '#7a9440'],
          // vein knows nothing of the coast, so the height test is needed as well to keep trees
          // out of the open sea.
          where: (x: number, z: number, y: number) => (vein(x, z) > 3 && y > 0.2 ? 0.96 : 0),
          options: { trunk: 0.2, count: 260 },
        }),
        wood('bush', {
          size: [0.7, 2],
          apart: 2.2,
          from: 5,
          to: 90,
          leaf: ['#5f8038', '#7a9040', '#4c7034'],
          // No height test here, since this close the ground is the viewer's hill: at x = 26, z =
          // 90 it still adds about 15.
          where: () => 0.6,
        }),
        grass({ tall: 0.7, leaf: ['#7a9440', '#94a048', '#5f8038'], count: 60000, to: 90 }),
        birds(
          [
            [-12, -9, 60, 1.7, 0.4],
            [-8, -10, 64, 1.7, 0.1],
            [-15, -11, 66, 1.7, 0.5],
            [-5, -8, 69, 1.7, -0.1],
          ],
          '#fbf6ec',
        ),
      ],
    }
  },

  // The winding line x = 4 * sin(z / 13) is written out both in land and in the cypress cover.
  // Change both together, or trees will stand in the open lane.
  swamp: () => {
    // Away from the lane the base rises from -0.75 to -0.25, still under water, so dry spots come
    // from the noise alone.
    const land = (x: number, z: number) =>
      -0.75 + 1.5 * fbm(x / 16 + 4, z / 16, 3) + 0.5 * ramp(5, 14, Math.abs(x - 4 * Math.sin(z / 13)))
    return {
      hour: {
        ...hours.mist,
        sun: [12, 13],
        sky: ['#6f8a78', '#a8b490', '#e0dcae'],
        glow: '#ffe49a',
        glowing: 1,
        light: '#ffe3a0',
        bright: 4.2,
        shade: '#7f9c88',
        soft: 0.9,
      },
      land,
      eye: 1.9,
      horizon: 0.56,
      lens: 0.9,
      rays: 0.6,
      ground: ground({ flat: '#4a5a2c', patch: '#5c6a34', steep: 0.2, size: 8 }),
      water: { level: 0, deep: '#1c2414', shallow: '#4a4a26', clear: 0.5, wave: 0.006 },
      haze: { far: 190, top: 60, colour: '#c0c898' },
      covers: [
        single('cypress', { x: -5.4, z: 15, size: 17, leaf: '#5f7038', bark: '#5a5044', variant: 1 }),
        single('cypress', { x: 8.5, z: 22, size: 18, leaf: '#66743c', bark: '#5a5044', variant: 2 }),
        wood('cypress', {
          wades: true,
          size: [13, 21],
          apart: 7,
          from: 28,
          to: 240,
          leaf: ['#5f7038', '#6f7c40', '#4f6434'],
          bark: '#5a5044',
          // The trunks may wade, so the test is on distance to the lane and not on height. It is a
          // hard edge at 4.2, giving a clear avenue.
          where: (x: number, z: number) => (Math.abs(x - 4 * Math.sin(z / 13)) > 4.2 ? 0.8 : 0),
        }),
        grass({
          tall: 1,
          leaf: ['#6a7a34', '#808a40', '#54682c'],
          count: 60000,
          to: 90,
          where: (x: number, z: number, y: number) => ramp(-0.05, 0.25, y) * ramp(0, 0.2, fbm(x / 5, z / 5, 2)),
        }),
      ],
    }
  },

  mangrove: () => {
    // Negative in the channel. The noise varies with z alone, so it widens and narrows both banks
    // alike round a half width of 6.5.
    const channel = (x: number, z: number) => Math.abs(x - 7 * Math.sin(z / 26)) - 6.5 - 3 * noise(z / 11, 4)
    // The banks reach -0.85 + 0.75 = -0.1, still just under water. Mud breaks the surface where
    // the fine noise adds more than 0.1, which is why the mangroves are allowed to wade.
    const land = (x: number, z: number) => -0.85 + 0.75 * ramp(0, 9, channel(x, z)) + 0.12 * fbm(x / 4, z / 4, 3)
    return {
      hour: { ...hours.morning, sun: [-28, 26], sky: ['#1f78b8', '#78bedc', '#e4ecd0'], light: '#ffe9ba', bright: 5 },
      land,
      eye: 1.7,
      horizon: 0.5,
      lens: 0.9,
      rays: 0.3,
      ground: ground({ flat: '#6a5c40', patch: '#7a6a48', steep: 0.2 }),
      water: { level: 0, deep: '#135a60', shallow: '#7f9a70', clear: 0.5, wave: 0.016 },
      clouds: { base: 1400, thick: 700, size: 3600, cover: 0.5 },
      haze: { far: 2600, top: 300 },
      covers: [
        wood('bush', {
          size: [2.5, 4.5],
          apart: 4,
          from: 26,
          to: 420,
          leaf: ['#3c5c2c', '#4a6a30'],
          // Bushes wait until 5 from the channel while mangroves start at 1.2, so the trees form
          // the visible edge and the bushes fill in behind them.
          where: (x: number, z: number) => (channel(x, z) > 5 ? 0.9 : 0),
        }),
        wood('mangrove', {
          wades: true,
          size: [6, 10.5],
          apart: 5.2,
          from: 9,
          to: 420,
          leaf: ['#4a7a2c', '#5c8a32', '#3c6a2c'],
          bark: '#5c4e42',
          where: (x: number, z: number) => (channel(x, z) > 1.2 ? 0.95 : 0),
        }),
        cranes([[3.1, 11, 1]]),
      ],
    }
  },

  // The viewer is under water here, so there is no water entry. The surface is painted by heaven
  // and its moving light is imitated in ground.
  seabed: () => {
    // The sine makes sand ripples about 1.26 apart, bent by noise. Boulders fade in from z = 4 to
    // 9 so that none blocks the view, and beyond 7 to either side the floor climbs, adding 1.6 at
    // x = 17.
    const land = (x: number, z: number) =>
      0.9 * fbm(x / 14, z / 14, 3) +
      0.05 * Math.sin(z * 5 + 3 * noise(x / 2, z / 2)) +
      0.8 * boulders(x, z, 4.5, 0.3) * ramp(4, 9, z) +
      0.16 * Math.max(0, Math.abs(x) - 7)
    const sand = ground({ flat: '#b8ab86', patch: '#a89c7c', rock: '#5f6a6a', steep: 0.75, size: 9 })
    return {
      hour: {
        sun: [14, 62],
        sky: ['#a8f4f0', '#2f94b4', '#135a84'],
        glow: '#a4f4f0',
        glowing: 0.8,
        light: '#c8fff0',
        bright: 3.6,
        shade: '#3f9cc0',
        soft: 1.1,
      },
      land,
      eye: 2.2,
      horizon: 0.7,
      lens: 0.8,
      rays: 0.6,
      // Wraps the plain sand colour instead of replacing it, so slope and patches still show
      // beneath the light pattern.
      ground(x, y, z, up, side) {
        // The fifth power crushes middling values and leaves thin bright lines. A ridge of 1 gives
        // a net of 3 and a factor of 3.75, while 0.5 gives about 0.09 and a factor of 0.84, close
        // to the floor of 0.75.
        const net = ridged(x * 0.55 + 0.4 * noise(x, z), z * 0.55, 2) ** 5 * 3
        return times(sand(x, y, z, up, side), 0.75 + net)
      },
      // Adds to c in place and returns nothing, so the sky colour already in it stays as the base.
      heaven(c, dx, dy, dz) {
        // Dividing by dy projects the direction onto a flat surface overhead, so the pattern
        // shrinks towards the horizon. The 0.12 keeps the divisor from reaching 0 for level
        // directions, and the ramp fades the shine out low down, where it would be too fine.
        const shine = ridged((dx / (dy + 0.12)) * 3, (dz / (dy + 0.12)) * 3, 3) ** 3 * ramp(0.12, 0.6, dy)
        c[0] += shine * 0.5
        c[1] += shine * 1.1
        c[2] += shine * 1.05
      },
      haze: { far: 34, top: 1e5 },
      covers: [
        wood('kelp', {
          size: [9, 17],
          apart: 2.6,
          from: 6,
          to: 90,
          leaf: ['#7a7a2c', '#8c8a34', '#5f7030'],
          bark: '#6a6a30',
          // The swimming lane widens with distance: at z = 40 there is no kelp within 4 of the
          // winding line, and the full 0.8 is reached at 9.
          where: (x: number, z: number) => ramp(2, 7, Math.abs(x - 3 * Math.sin(z / 9)) - z * 0.05) * 0.8,
        }),
        wood('dead', {
          size: [0.5, 1.5],
          apart: 1.5,
          from: 3.5,
          to: 40,
          leaf: ['#d86a6a'],
          bark: '#d8706c',
          where: (_x: number, _z: number) => 0.16,
        }),
        wood('bush', {
          size: [0.4, 1.1],
          apart: 1.7,
          from: 3.5,
          to: 40,
          leaf: ['#c8603c', '#d8a03c', '#a8588c'],
          where: () => 0.16,
        }),
        grass({
          tall: 0.45,
          leaf: ['#4a8a50', '#5f9a4c'],
          count: 30000,
          to: 40,
          // The second ramp has its bounds reversed: full up to a height of 0.4 and none from 1,
          // so grass keeps to the hollows and off the boulders.
          where: (x: number, z: number, y: number) => ramp(0.05, 0.25, fbm(x / 5, z / 5, 2)) * ramp(1, 0.4, y),
        }),
        shoal,
      ],
    }
  },
}
