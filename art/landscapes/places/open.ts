// Dry and open land.
import { boat, caravan, herd, horses, house, people, rainbow, stars, tents } from '../life.ts'
import { massif } from '../massif.ts'
import { fbm, mix, noise, ramp } from '../noise.ts'
import { grass, single, wood } from '../plants.ts'
import { blend, lightOf, type Scene } from '../scene.ts'
import { boulders, far, ground, hours } from '../shapes.ts'

/**
 * Builds a scene when the function under its name is called, making its noise fields and closures
 * afresh and returning them together. `land` gives the height at (x, z), `ground` the colour,
 * mostly from height and slope, and a `where` tells how thickly a cover grows at a place. Paths,
 * crests and shore heights are shared between these parts, in places as repeated numbers, so they
 * have to be changed together. Water, where a scene has it, stands at 0, and `land` dips below
 * that to let it show.
 */
export const open: Readonly<Record<string, () => Scene>> = {
  /** Gravel, a salt lake and a white range behind it. */
  'cold-desert': () => {
    const peaks = massif('cold-desert', 18000, 2500)
    // The lake fills a bell-shaped hollow at (60, 420), where the sum is 1.8 - 7 = -5.2 before
    // noise. Past z = 2200 the plain climbs 0.03 per unit, or 309 by z = 12500, and so runs up to
    // the range placed there.
    const land = (x: number, z: number) =>
      2.4 * fbm(x / 90 + 6, z / 70, 4) +
      1.8 -
      7 * Math.exp(-(((x - 60) / 330) ** 2) - ((z - 420) / 190) ** 2) +
      5 * ramp(160, 20, z + 0.3 * x) +
      14 * ramp(1500, 2600, z) +
      0.03 * Math.max(0, z - 2200) +
      peaks(x - 1000, z - 12500) +
      (z < 200 ? 0.3 * boulders(x, z, 2.4, 0.16) : 0)
    return {
      hour: { ...hours.morning, sun: [-64, 20], sky: ['#1a56a8', '#7fb4dc', '#e8e4d8'] },
      land,
      eye: 9,
      horizon: 0.5,
      lens: 1.05,
      ground: ground({
        flat: '#b49a78',
        patch: '#9c8468',
        rock: '#8a7868',
        snow: 780,
        steep: 0.7,
        size: 50,
        shore: { level: 0, high: 0.8, colour: '#f0ece4' },
      }),
      water: { level: 0, deep: '#1f7a94', shallow: '#9cd0cc', clear: 0.6, wave: 0.006 },
      clouds: { base: 4200, thick: 420, size: 8000, cover: 0.38, seed: 3 },
      haze: { far: 30000, top: 1200 },
      covers: [
        caravan([
          [-13, 92],
          [-8, 96],
          [-3, 94],
          [2.4, 99],
        ]),
        grass({
          tall: 0.4,
          leaf: ['#b8a468', '#a08c58', '#c8b47c'],
          count: 60000,
          to: 220,
          // Grass starts at 0.9, just above the pale shore band that ends at 0.8, so the salt rim
          // stays bare.
          where: (x: number, z: number, y: number) => ramp(0.9, 1.6, y) * ramp(0.12, 0.3, fbm(x / 6, z / 6, 2)),
        }),
      ],
    }
  },

  /** Table mountains and cacti in the blue hour, a lit tent below the first stars. */
  desert: () => {
    // Each table is its centre x, centre z, radius and height.
    const tables: readonly (readonly [number, number, number, number])[] = [
      [-820, 2100, 330, 250],
      [-330, 2900, 120, 270],
      [420, 1750, 190, 215],
      [690, 1800, 70, 190],
      [1750, 3300, 560, 300],
      [-2300, 4200, 700, 280],
    ]
    const land = (x: number, z: number) => {
      let h = 2 * fbm(x / 70, z / 70, 4) * ramp(8, 60, z)
      // The nearest table reaches to z = 1750 - 190 - 240 = 1320, less what the edge noise adds,
      // so nothing is lost by stopping here. One placed much closer would be cut off at z = 900.
      if (z < 900) return h
      const edge = 95 * fbm(x / 260, z / 260, 5)
      for (const [cx, cz, r, high] of tables) {
        const d = Math.hypot(x - cx, z - cz) - r + edge
        // Scree gives 0.4 of the height, rising slowly from d = 240 to 20, and the cliff gives the
        // other 0.6 between 26 and 0; d is negative on the table itself. A table of 250 is thus
        // 100 of scree and 150 of cliff. Where two overlap the higher one wins.
        h = Math.max(h, high * (0.6 * ramp(26, 0, d) + 0.4 * ramp(240, 20, d) ** 1.6))
      }
      return h
    }
    const bands = ['#8a5444', '#a46a50', '#985c48', '#b07c60'].map(lightOf)
    const soil = ground({ flat: '#947058', patch: '#84604c', steep: 0.3, size: 30 })
    return {
      hour: {
        sun: [-30, 5],
        sky: ['#12224f', '#4a549c', '#f4a47c'],
        glow: '#ff9a60',
        glowing: 0.9,
        light: '#ffa878',
        bright: 3.2,
        shade: '#6a78c0',
        soft: 1.15,
      },
      land,
      eye: 2.4,
      horizon: 0.72,
      lens: 0.95,
      expose: 0.78,
      ground(x, y, z, up, side) {
        const base = soil(x, y, z, up, side)
        // Bands are 19 thick and repeat every 76. Adding 40 keeps the index from going negative
        // down to about y = -760, and as a multiple of 4 it leaves the colours in place: y = 100
        // without noise gives 45.26, so band 1.
        const band = bands[Math.floor((y + 8 * fbm(x / 300, z / 300, 2)) / 19 + 40) % 4] ?? base
        return blend(base, band, ramp(0.95, 0.85, up))
      },
      heaven: stars,
      haze: { far: 12000, top: 500 },
      covers: [
        single('cactus', { x: -9.5, z: 26, size: 8.6, leaf: '#ffffff', bark: '#5a7048', variant: 1 }),
        single('cactus', { x: 13, z: 40, size: 8, leaf: '#ffffff', bark: '#5a7048', variant: 2, turn: 2 }),
        wood('cactus', {
          size: [3, 8],
          apart: 15,
          from: 40,
          to: 700,
          leaf: ['#ffffff'],
          bark: '#56694a',
          where: () => 0.4,
        }),
        wood('bush', {
          size: [0.4, 1.2],
          apart: 4,
          from: 8,
          to: 400,
          leaf: ['#7a7a50', '#6a7048', '#8a8458'],
          // Keeps bushes out of an ellipse round (3.8, 32), reaching 4 along x and 8 along z, so
          // that the tent and both people stand clear.
          where: (x: number, z: number) => (Math.hypot(x - 3.8, (z - 32) / 2) > 4 ? 0.35 : 0),
        }),
        people([
          [1.6, 34, '#a8503c'],
          [6, 35, '#4c7094'],
        ]),
        (pen) => {
          const y = pen.height(3.8, 34)
          // The strokes fan out the tent: their feet are 0.1 apart, and their tops draw in to a
          // tenth of that spread, 1.5 up. Red falls from 1.9 in the middle to 0.9 at the sides,
          // which gives the lit look.
          for (let x = -1; x <= 1; x += 0.1)
            pen.stroke(
              3.8 + x,
              y,
              34,
              3.8 + x * 0.1,
              y + 1.5,
              34,
              0.09,
              0.07,
              [1.9 - x * x, 0.62 - 0.3 * x * x, 0.1],
              null,
              pen.SOLID,
            )
        },
      ],
    }
  },

  /** Olive hills above a blue bay, a white house and sails. */
  scrubland: () => {
    const land = (x: number, z: number) => {
      // The coast begins where x - 0.5 * z + 240 passes -40, and it is gone by z = 900. The first
      // boat, at (-70, 420), comes to exactly -40, so before noise it has no land under it.
      const coast = ramp(-40, 420, x - 0.5 * z + 240 + 60 * noise(x / 160, z / 160)) * ramp(900, 500, z)
      const cape = 330 * Math.exp(-(((x + 900) / 700) ** 2) - ((z - 2300) / 520) ** 2)
      const isle = 210 * Math.exp(-(((x - 1500) / 620) ** 2) - ((z - 4300) / 420) ** 2)
      // All land rises from a bed at -9: full coast stands at 62 - 9 = 53 before noise. The fine
      // noise is multiplied by `coast`, so it leaves the sea bed alone.
      return (
        62 * coast * (1 + 0.5 * fbm(x / 130, z / 130, 3)) +
        (cape + isle) * (1 + 0.7 * fbm(x / 330, z / 330, 4)) -
        9 +
        2.5 * fbm(x / 26, z / 26, 3) * coast
      )
    }
    // Shared by the near tree and the grove. The grove spreads it first and then sets `count` to
    // 260; the other way round, 480 would win.
    const olive = { count: 480, trunk: 0.16, spread: 0.85, puffs: 0.15, leafSize: 0.02 }
    return {
      hour: { ...hours.noon, sun: [72, 33], light: '#ffeccc' },
      land,
      eye: 8,
      horizon: 0.38,
      lens: 0.95,
      ground: ground({
        flat: '#94904e',
        patch: '#a89a64',
        rock: '#b4a68c',
        steep: 0.74,
        size: 90,
        shore: { level: 0, high: 2, colour: '#e0cfa4' },
      }),
      water: { level: 0, deep: '#0f4f8c', shallow: '#4ab4b4', clear: 3.5, wave: 0.035 },
      clouds: { base: 1900, thick: 600, size: 5000, cover: 0.34, seed: 6 },
      haze: { far: 12000, top: 500, colour: '#b4d0e4' },
      covers: [
        single('leafy', { x: 9, z: 21, size: 6.5, leaf: '#8a9868', bark: '#6f6250', variant: 1, options: olive }),
        wood('leafy', {
          size: [3, 5.6],
          apart: 9,
          from: 30,
          to: 900,
          leaf: ['#8a9868', '#7a8c5a', '#98a070'],
          bark: '#6f6250',
          // Trees begin at 2, where the sandy shore band ends; the bushes below come a little
          // lower, from 1.5.
          where: (_x: number, _z: number, y: number) => ramp(2, 6, y) * 0.7,
          options: { ...olive, count: 260 },
        }),
        wood('bush', {
          size: [0.5, 1.6],
          apart: 2.6,
          from: 5,
          to: 260,
          leaf: ['#7a8448', '#5f7340', '#a09858', '#8c6ca0'],
          where: (_x: number, _z: number, y: number) => ramp(1.5, 4, y) * 0.6,
        }),
        grass({
          tall: 0.45,
          leaf: ['#c8b070', '#b09c5c', '#a09a58'],
          count: 110000,
          to: 160,
          where: (x: number, z: number, y: number) => ramp(2, 4, y) * ramp(-0.15, 0.15, fbm(x / 6, z / 6, 2)),
        }),
        house(13, 72, 7.5, { wall: '#f4eee0', roof: '#b0684a' }),
        single('spruce', {
          x: 7.4,
          z: 74,
          size: 7,
          leaf: '#3c5538',
          variant: 1,
          options: { width: 0.08, droop: -0.6 },
        }),
        single('spruce', {
          x: 18.4,
          z: 75,
          size: 8.5,
          leaf: '#3c5538',
          variant: 2,
          options: { width: 0.08, droop: -0.6 },
        }),
        boat(-70, 420, 15, '#fbf6ea'),
        boat(30, 820, 17, '#f4dcc0'),
      ],
    }
  },

  // An open plain with a rainbow, horses and tents. Its hour is written out with no preset beneath
  // it, so a key taken out there has no fallback in that object.
  steppe: () => {
    const land = (x: number, z: number) =>
      12 * ramp(60, 900, z) * fbm(x / 420 + 3, z / 420, 3) +
      1.2 * fbm(x / 50, z / 50, 3) +
      1.3 * Math.exp(-(((x - 14) / 15) ** 2) - ((z - 55) / 14) ** 2) +
      far(x, z, 3000, 8000, 420, 3600, 9)
    return {
      hour: {
        sun: [158, 27],
        sky: ['#37455c', '#54647a', '#a0aaac'],
        glow: '#ffe0a0',
        glowing: 0.3,
        light: '#ffd894',
        bright: 3.9,
        shade: '#6f86aa',
        soft: 0.9,
        cloud: '#60708c',
      },
      land,
      eye: 2.6,
      horizon: 0.64,
      lens: 0.95,
      patches: 0.75,
      ground: ground({ flat: '#a39a58', patch: '#8c8c4c', steep: 0.4, size: 70 }),
      rain: rainbow,
      clouds: { base: 1200, thick: 900, size: 4200, cover: 0.66, seed: 4, sun: 0.3 },
      haze: { far: 13000, top: 500, colour: '#8490a0' },
      covers: [
        grass({
          tall: 0.5,
          lean: 0.8,
          leaf: ['#94883e', '#7f7a3a', '#a89c58', '#686c38'],
          tips: ['#b8aa70', '#a89a60'],
          share: 0.07,
          count: 230000,
          to: 420,
          // The 0.35 is a floor: grass thins out between the thick patches but does not stop.
          where: (x: number, z: number) => 0.35 + ramp(-0.25, 0.15, fbm(x / 18, z / 30, 3)),
        }),
        horses,
        tents,
      ],
    }
  },

  // A meadow with an earth path and a great tree on a knoll. `lane` serves the soil and all three
  // grasses, so the plants keep off the path when it is moved.
  grassland: () => {
    // The knoll of 15 is centred on (30, 135), which puts the tree at (33, 137) almost on its top.
    // The last term sinks the ground by up to 22 beyond z = 190, on the side of smaller x.
    const land = (x: number, z: number) =>
      30 * ramp(150, 700, z) * fbm(x / 330 + 5, z / 330 + 2, 3) +
      1.2 * fbm(x / 40, z / 40, 2) +
      far(x, z, 2200, 6000, 420, 2600, 7) +
      15 * Math.exp(-(((x - 30) / 55) ** 2) - ((z - 135) / 62) ** 2) -
      22 * ramp(190, 420, z) * ramp(60, -60, x)
    // Distance from the middle of the path, which is at x = -1 when z = 0. The swing fades in from
    // z = 5 to 60, so the path starts nearly straight.
    const lane = (x: number, z: number) => Math.abs(x + 1 - 9 * Math.sin(z / 24) * ramp(5, 60, z) - z * 0.2)
    const field = ground({ flat: '#6f9440', patch: '#88a34a', steep: 0.3, size: 120 })
    const earth = lightOf('#b59a6c')
    return {
      hour: hours.noon,
      land,
      eye: 2.6,
      horizon: 0.6,
      lens: 0.95,
      patches: 0.7,
      // Earth is full within 0.8 of the middle and gone at 1.2, with noise to fray the edge. It is
      // drawn only up to z = 145, a little past the knoll's centre.
      ground: (x: number, y: number, z: number, up: number, side: number) => {
        const t = z < 145 ? ramp(1.2, 0.8, lane(x, z) + 0.3 * noise(x, z)) : 0
        return blend(field(x, y, z, up, side), earth, t)
      },
      clouds: { base: 1300, thick: 1300, size: 3000, cover: 0.4, seed: 5 },
      haze: { far: 14000, top: 700 },
      covers: [
        single('leafy', {
          x: 33,
          z: 137,
          size: 23,
          leaf: '#5c8638',
          variant: 2,
          options: { count: 620, leafSize: 0.014, trunk: 0.15, spread: 0.85, puffs: 0.125, flat: 0.9, depth: 4 },
        }),
        wood('leafy', {
          size: [8, 15],
          apart: 13,
          from: 300,
          to: 3600,
          leaf: ['#48702e', '#557c34', '#3c6430'],
          where: (x: number, z: number) => ramp(0.12, 0.24, fbm(x / 240, z / 240, 3)),
        }),
        grass({
          tall: 0.42,
          leaf: ['#5f8a34', '#74983c', '#8fa84a', '#4f7a30'],
          count: 190000,
          to: 260,
          // Grass thickens from 0.8 to 1.3, over the same strip where the earth fades, so no hard
          // line shows between them.
          where: (x: number, z: number) => ramp(0.8, 1.3, lane(x, z)),
        }),
        grass({
          tall: 0.55,
          leaf: ['#5f8a34', '#4f7a30'],
          tips: ['#d8402c', '#e0523a', '#c83a30'],
          count: 60000,
          to: 200,
          where: (x: number, z: number) => ramp(1, 2, lane(x, z)) * ramp(0.08, 0.3, fbm(x / 9, z / 16, 3)),
        }),
        grass({
          tall: 0.5,
          leaf: ['#6f943c'],
          tips: ['#f4f0e4', '#f0d860'],
          count: 40000,
          to: 200,
          // The offset of 30 reads another part of the noise than the red flowers do, so the pale
          // ones form patches of their own.
          where: (x: number, z: number) => ramp(1, 2, lane(x, z)) * ramp(0.1, 0.3, fbm(x / 11 + 30, z / 16, 3)),
        }),
      ],
    }
  },

  // A nearly flat plain at dusk. The scattered acacias start at z = 100, which leaves the single
  // one at z = 44 standing alone in front.
  savanna: () => {
    const land = (x: number, z: number) => 3 * fbm(x / 160, z / 160, 4) + far(x, z, 4000, 9000, 420, 3600, 2)
    return {
      hour: {
        ...hours.dusk,
        sun: [11, 5],
        sky: ['#3d5c9c', '#dd9a86', '#ffb45c'],
        glow: '#ff9a40',
        disc: 6,
        shade: '#8c8cb8',
        cloud: '#9a7488',
      },
      land,
      eye: 2.4,
      horizon: 0.68,
      lens: 1,
      ground: ground({ flat: '#8a6a34', patch: '#735a2e', steep: 0.5, size: 40 }),
      clouds: { base: 2600, thick: 500, size: 6500, cover: 0.37, seed: 3 },
      haze: { far: 7000, top: 500 },
      covers: [
        single('acacia', { x: -12.5, z: 44, size: 13.5, leaf: '#4a5526', bark: '#4a3526', variant: 1 }),
        wood('acacia', {
          size: [6, 11],
          apart: 50,
          from: 100,
          to: 2500,
          leaf: ['#56602c', '#4a5526'],
          where: (x: number, z: number) => 0.9 * ramp(-0.2, 0.4, fbm(x / 300, z / 300, 2)),
        }),
        wood('bush', {
          size: [0.8, 2.2],
          apart: 17,
          from: 34,
          to: 900,
          leaf: ['#6b6a30', '#55602c'],
          where: () => 0.25,
        }),
        grass({
          tall: 0.9,
          leaf: ['#86743f', '#6f6236', '#a08c54', '#5f5630'],
          count: 190000,
          to: 400,
          where: (x: number, z: number) => 0.25 + ramp(-0.25, 0.1, fbm(x / 14, z / 20, 3)),
        }),
        herd(6, 118),
      ],
    }
  },

  // Hills cut into terraces and painted with rock bands. The terraces are 26 high and the bands 13
  // thick, and noise bends the bands a little, so the two do not line up exactly.
  badlands: () => {
    const hills = massif('badlands', 2600, 260, { sharp: 1.5 })
    const land = (x: number, z: number) => {
      const h = hills(x + 120, z - 1350)
      const shelf = 26
      const k = h / shelf
      // Taking off the floor gives 0 up to 1 even when k is negative, so the terraces go on
      // unbroken below zero.
      const f = k - Math.floor(k)
      // The first and last quarter of each shelf are level, with the rise between them. A height
      // of 57.2 has k = 2.2 and steps down to 52; 72.8 has k = 2.8 and steps up to 78. Mixing by
      // 0.55 softens these to 54.34 and 75.66.
      const steps = (Math.floor(k) + ramp(0.25, 0.75, f)) * shelf
      return (
        mix(h, steps, 0.55) +
        2 * fbm(x / 60, z / 60, 4) +
        far(x, z, 3000, 6000, 420, 2600, 1) +
        (z < 150 ? 0.6 * boulders(x, z, 5, 0.12) : 0)
      )
    }
    const bands = ['#8c4a30', '#b5683c', '#d9a066', '#a2553a', '#c98a58', '#cf9a68', '#8f5138'].map(lightOf)
    const flat = ground({ flat: '#a8714a', patch: '#b88a5c', rock: '#a8714a', steep: 0.2 })
    return {
      hour: { ...hours.golden, sun: [-62, 23] },
      land,
      eye: 16,
      rough: 0.1,
      horizon: 0.56,
      lens: 1,
      ground(x, y, z, up, side) {
        const base = flat(x, y, z, up, side)
        // The 400 keeps this positive down to about y = -400, as both remainders below need. A
        // negative index would find no colour and fall back to `base`.
        const at = (y + 5 * fbm(x / 300, z / 300, 3) + 400) / 13
        const a = bands[Math.floor(at) % 7] ?? base
        const b = bands[(Math.floor(at) + 1) % 7] ?? base
        // The last 35% of a band fades into the next, so colours join without a break. Without
        // noise, y = 130 gives 530 / 13 = 40.77: band 5, already turning into band 6.
        const t = ramp(0.65, 1, at % 1)
        const s = ramp(0.93, 0.8, up)
        return blend(base, blend(a, b, t), s)
      },
      clouds: { base: 2600, thick: 700, size: 5000, cover: 0.42 },
      haze: { far: 11000, top: 500 },
      covers: [
        wood('bush', {
          size: [0.6, 1.5],
          apart: 9,
          from: 12,
          to: 900,
          leaf: ['#7a7a48', '#8c8850', '#6a6a40'],
          // Under 14 is the low ground between the hills; the limit keeps bushes off the painted
          // slopes, and the grass below uses the same one.
          where: (_x: number, _z: number, y: number) => (y < 14 ? 0.35 : 0),
        }),
        grass({
          tall: 0.35,
          leaf: ['#b89a5c', '#a8884c'],
          count: 40000,
          to: 160,
          where: (x: number, z: number, y: number) => (y < 14 ? ramp(0, 0.3, fbm(x / 12, z / 12, 2)) : 0),
        }),
      ],
    }
  },

  'dune-sea': () => {
    // Each crest is its x at z = 0, the width of its swing, the length and phase of that swing,
    // and its height.
    const crests: readonly (readonly [number, number, number, number, number])[] = [
      [2, 26, 62, 0.2, 26],
      [-190, 60, 260, 2, 42],
      [230, 70, 300, 4.4, 52],
      [-520, 90, 420, 1, 70],
      [640, 120, 380, 3, 74],
      [60, 160, 520, 5.2, 60],
    ]
    const land = (x: number, z: number) => {
      let h = 3 * fbm(x / 200, z / 200, 3)
      crests.forEach(([at, swing, wave, phase, high], k) => {
        // Height varies along the crest with noise. The last crest has no height until z = 700 and
        // so belongs to the distance, while the first gets 5 extra.
        const top =
          high *
            (0.62 + 0.5 * noise(z / 330 + k * 7, k)) *
            ramp(k === 5 ? 700 : -200, k === 5 ? 1200 : 120 + k * 60, z) +
          (k ? 0 : 5)
        // Taking off `Math.sin(phase)` pins the crest to x = at when z = 0, whatever its phase.
        const d = x - at - swing * (Math.sin(z / wave + phase) - Math.sin(phase))
        // One side is gentle and the other steep: 100 before the crest the sand is 24 lower, 100
        // past it 62 lower. A slope of 0.62 is about 32 degrees, close to the steepest that dry
        // sand holds.
        const s = d < 0 ? top + d * 0.2 - 0.0004 * d * d : top - d * 0.62
        // The `h` in the exponential is still the old height. Where the two surfaces meet this
        // adds 0.6, and where they are 3 apart only about 0.08, which fills the crease between
        // dunes.
        h = Math.max(h, s) + 0.6 * Math.exp(-Math.abs(s - h) / 1.5)
      })
      // Ripples have faded out by z = 150, so the cut at 200 leaves no step.
      const ripple = z < 200 ? 0.045 * Math.sin(z * 7 + x * 2.4 + 4 * noise(x / 3, z / 3)) * ramp(150, 10, z) : 0
      return h + ripple + far(x, z, 1800, 6000, 130, 1500, 4)
    }
    return {
      hour: { ...hours.golden, sun: [-68, 15] },
      land,
      eye: 9,
      horizon: 0.4,
      lens: 0.95,
      ground: ground({ flat: '#cf8f52', patch: '#d89c5e', rock: '#cf8f52', steep: 0.2, size: 300 }),
      clouds: { base: 5600, thick: 420, size: 9000, cover: 0.36 },
      haze: { far: 9000, top: 400 },
      covers: [
        caravan(
          Array.from({ length: 6 }, (_, i) => {
            const z = 118 + i * 7
            // Repeats the first crest's swing of 26, length of 62 and phase of 0.2, so the caravan
            // follows that ridge, 1.2 to its gentle side, from z = 118 to 153. A change to the
            // crest must be made here as well.
            return [0.8 + 26 * (Math.sin(z / 62 + 0.2) - Math.sin(0.2)), z]
          }),
        ),
      ],
    }
  },
}
