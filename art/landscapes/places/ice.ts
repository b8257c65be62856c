// The frozen places.
import { birds, boat, deer, halo, northernLights, people } from '../life.ts'
import { massif } from '../massif.ts'
import { clamp, fbm, mix, noise, ramp, ridged } from '../noise.ts'
import { grass, wood } from '../plants.ts'
import { blend, lightOf, type Scene, times } from '../scene.ts'
import { boulders, far, floe, ground, hours, laid } from '../shapes.ts'

/**
 * Keeps scenes as functions under their names, so noise fields and closures are built only when a
 * scene is called for. In each, `land` turns a place (x, z) into a height and `ground` gives its
 * colour, mostly from height and slope; `covers`, where present, puts plants, animals or people on
 * that surface. Several closures can lean on one helper, as the glacier's height and colour both
 * do on its bend, so a change there moves both. Where a scene has water its level is 0, and `land`
 * must dip below 0 to show it.
 */
export const ice: Readonly<Record<string, () => Scene>> = {
  /** One needle above a sea of clouds, at dawn. */
  'barren-peak': () => {
    const peak = massif('barren-peak', 8500, 2900, { sharp: 1.7, lone: 0.42 })
    // The near ledge stands at about 1480 and drops 1500 as `z * 0.8 + 1.5 * x` goes from 6 to
    // 360, so at x = 0 the fall is complete by z = 450, noise aside. That leaves it near -20, far
    // under the mist top of 1010, and the taller massif, moved to (900, 6000), comes through
    // instead.
    const land = (x: number, z: number) =>
      Math.max(
        peak(x - 900, z - 6000),
        1480 +
          9 * ridged(x / 19, z / 24, 5) +
          7 * fbm(x / 30, z / 30, 3) -
          1500 * ramp(6, 360, z * 0.8 + 1.5 * x + 14 * noise(x / 16, z / 16)) ** 1.1 +
          12 * ramp(-14, -60, x),
      )
    // The preset is spread first so that the keys after it win; spread last, it would bring back
    // its own value for any key they share. The other scenes that start from `hours` depend on the
    // same order.
    return {
      hour: {
        ...hours.golden,
        sun: [58, 10],
        sky: ['#2f59a4', '#b4a6c4', '#ffd2a4'],
        glow: '#ffb478',
        shade: '#8496d4',
      },
      land,
      eye: 16,
      horizon: 0.6,
      lens: 0.95,
      ground: ground({ flat: '#8a776a', patch: '#7c6c64', rock: '#8f7c6e', snow: 2500, size: 40 }),
      clouds: { base: 5200, thick: 420, size: 9000, cover: 0.36 },
      haze: { far: 30000, top: 1600 },
      mist: { top: 1010, billow: 150, size: 900, thick: 130 },
      covers: [birds([[-6, 6.4, 44, 3.4, 0.2]], '#3a2c28')],
    }
  },

  /** A white pyramid; a roped party crosses the snow below it. */
  'glacial-peak': () => {
    const foothills = massif('glacial-peak', 12000, 1300)
    // Unit vectors, from angles in radians, for the way each face looks. No gap between neighbours
    // reaches half a turn, so a point off the summit is always in front of some face; a wider gap
    // would leave a level ridge running out from the top.
    const faces = [0.35, 1.9, 3.5, 5.1].map((a): readonly [number, number] => [Math.cos(a), Math.sin(a)])
    /** A horn: faces that grow steeper to the top, with ribs and gullies. */
    const horn = (x: number, z: number) => {
      // Bending the coordinates first makes the straight faces wander. The 9 in the next line
      // reads another part of the noise; without it u and v would shift by equal amounts, along
      // one diagonal only.
      const u = x + 130 * fbm(x / 700, z / 700, 4)
      const v = z + 130 * fbm(x / 700 + 9, z / 700, 4)
      // The greatest of the four distances decides, which gives a four-sided plan with sharp
      // edges. Inside the callback `far` is the running maximum and hides the imported function of
      // that name.
      const d = faces.reduce((far, [a, b]) => Math.max(far, u * a + v * b), 0)
      // The exponential is steepest at d = 0, where it gives 2900, and is down to about 1067 at d
      // = 1250. The ribs fade to nothing at the summit, so the tip keeps its height.
      return (
        2900 * Math.exp(-d / 1250) + 330 * (ridged(x / 1100, z / 1100, 6) - 0.4) * ramp(0, 900, d) * ramp(7000, 3000, d)
      )
    }
    const track = (x: number, z: number) => Math.abs(x + 5 - 0.22 * z - 4 * Math.sin(z / 19))
    // The ramp on the mountains starts from 0 at the same z = 900 as the test, so leaving them out
    // nearer by makes no step. The last term presses the track 0.22 deep, full within 0.2 of its
    // line and gone past 0.7.
    const land = (x: number, z: number) =>
      (z > 900 ? Math.max(horn(x - 350, z - 6200), foothills(x, z - 7500)) * ramp(900, 2600, z) : 0) +
      26 * fbm(x / 260, z / 200, 3) +
      0.25 * fbm(x / 7, z / 3, 3) +
      14 * ramp(10, 150, x + 0.1 * z) -
      0.05 * z * ramp(0, 600, z) -
      0.22 * ramp(0.7, 0.2, track(x, z)) * ramp(170, 100, z)
    const snow = ground({ flat: '#e4ecf4', patch: '#d8e4ee', rock: '#77706e', steep: 0.62, size: 300 })
    return {
      hour: { ...hours.noon, sun: [-66, 30], sky: ['#123f92', '#4f92d4', '#bcdaee'] },
      land,
      eye: 3,
      horizon: 0.7,
      lens: 1,
      ground: snow,
      clouds: { base: 3300, thick: 500, size: 5200, cover: 0.36, seed: 2 },
      haze: { far: 30000, top: 1500 },
      covers: [
        people([
          [5.2, 62, '#c8402c'],
          [8.4, 69, '#e0a030'],
          [12, 76, '#2f6ab0'],
        ]),
      ],
    }
  },

  /** Wind-carved ice under a halo; two travellers with a sledge. */
  'ice-field': () => {
    const peaks = massif('ice-field', 12000, 1300, { sharp: 1.5 })
    const carved = (x: number, z: number) => ridged(x / 26 + z / 90, z / 9, 4)
    // Lowering the range by 330 sinks its foot under the plain, so only the higher parts win in
    // `Math.max`. The carving is added afterwards, in patches that fade out between z = 100 and
    // 900.
    const land = (x: number, z: number) =>
      Math.max(peaks(x + 800, z - 12500) - 330, 22 * ramp(60, 900, z) * fbm(x / 420, z / 420, 3)) +
      1.5 * carved(x, z) * ramp(900, 100, z) * ramp(0, 0.3, fbm(x / 60 + 4, z / 60, 2) + 0.14)
    const snow = ground({ flat: '#dfe9f2', patch: '#d4e2ee', rock: '#5c5a62', steep: 0.62, size: 90 })
    return {
      hour: {
        ...hours.golden,
        sun: [7, 9],
        sky: ['#2a62b0', '#8fb8dc', '#f4dcc4'],
        glow: '#ffd0a0',
        disc: 5,
        shade: '#86a8e0',
      },
      land,
      eye: 3,
      horizon: 0.66,
      lens: 0.86,
      ground: laid(
        snow,
        '#5fa8cc',
        (x: number, _y: number, z: number) => 0.8 * ramp(0.02, 0.26, fbm(x / 34 + 7, z / 60, 4)) * ramp(1500, 300, z),
      ),
      rain: halo,
      haze: { far: 15000, top: 500 },
      covers: [
        people([
          [-6.4, 50, '#c84a2c'],
          [-2.6, 52, '#d89a30'],
        ]),
        (pen) => {
          // One height serves all three strokes, so the sledge stays level instead of following
          // the snow. The pulling line ends at x = -2.4, close to the traveller at x = -2.6.
          const y = pen.height(0.4, 52)
          pen.stroke(-0.7, y + 0.3, 52, 1.3, y + 0.34, 52, 0.24, 0.3, [0.09, 0.16, 0.32], null, pen.SOLID)
          pen.stroke(-1.1, y + 0.06, 52, 1.5, y + 0.06, 52, 0.07, 0.07, [0.2, 0.1, 0.05], null, pen.SOLID)
          pen.stroke(-2.4, y + 1, 52, -0.8, y + 0.3, 52, 0.03, 0.03, [0.05, 0.04, 0.04], null, pen.SOLID)
        },
      ],
    }
  },

  /** Autumn above the tree line: red shrubs, blue pools, reindeer on their way. */
  tundra: () => {
    const peaks = massif('tundra', 16000, 1500)
    // Two bell-shaped hollows cut deeper than the 1.1 the ground starts from, and they hold the
    // pools: at (22, 112) the sum is 1.1 - 4.2 = -3.1 before noise.
    const land = (x: number, z: number) =>
      3 * fbm(x / 90 + 2, z / 70, 4) +
      1.1 -
      4.2 * Math.exp(-(((x - 22) / 48) ** 2) - ((z - 112) / 34) ** 2) -
      3 * Math.exp(-(((x + 70) / 60) ** 2) - ((z - 220) / 40) ** 2) +
      40 * ramp(300, 2500, z) * fbm(x / 700, z / 700, 3) +
      0.016 * Math.max(0, z - 200) +
      peaks(x, z - 11500) +
      (z < 160 ? 0.5 * boulders(x, z, 6, 0.12) : 0)
    return {
      hour: { ...hours.morning, sun: [-70, 17], light: '#ffdcb0' },
      land,
      eye: 8,
      horizon: 0.5,
      lens: 0.95,
      patches: 0.4,
      ground: ground({
        flat: '#7c5a38',
        patch: '#6c6c3c',
        rock: '#6f6a66',
        snow: 620,
        steep: 0.8,
        size: 70,
        shore: { level: 0, high: 0.3, colour: '#6a6250' },
      }),
      water: { level: 0, deep: '#123a5c', shallow: '#4a6a6a', clear: 0.5, wave: 0.012 },
      clouds: { base: 2300, thick: 700, size: 5200, cover: 0.42, seed: 6 },
      haze: { far: 20000, top: 900 },
      covers: [
        wood('bush', {
          size: [0.4, 1.1],
          apart: 2.2,
          from: 5,
          to: 420,
          leaf: ['#a03c2a', '#b0602f', '#7c3a2e', '#a08c3c', '#5f6c3a'],
          // The first factor keeps shrubs off the water's edge. The last clears an ellipse round
          // (-6, 47) for the reindeer: the one at (-18, 47) is 12 / 2.4 = 5 from the centre, where
          // the density is still 0. If the herd moves, this must move too.
          where: (x: number, z: number, y: number) =>
            ramp(0.2, 0.8, y) *
            ramp(-0.2, 0.2, fbm(x / 20, z / 26, 3)) *
            ramp(5, 9, Math.hypot((x + 6) / 2.4, (z - 47) / 1.4)),
        }),
        grass({
          tall: 0.3,
          leaf: ['#94502f', '#a07c40', '#7a743e', '#84402e', '#6a6c3c'],
          count: 160000,
          to: 400,
          where: (_x: number, _z: number, y: number) => ramp(0.1, 0.5, y),
        }),
        deer(
          [
            [-18, 47, 1.25, 1],
            [-13.5, 52, 1.15, 1],
            [-9.5, 47, 1.2, 0],
            [-5.5, 54, 1.15, 1],
            [-1, 49, 1.25, 1],
            [3.5, 52, 0.85, 1],
          ],
          { coat: '#a08468', pale: '#ece4d4', mane: '#ece0cc', antlers: 1 },
        ),
      ],
    }
  },

  /** Rime on reeds and willows, pink dawn on the ice. */
  'frozen-marsh': () => {
    // Signed distance from the lane's edge, negative on the lane itself. The half width grows as 4
    // + 0.05 * z, so it is 9 at z = 100.
    const lane = (x: number, z: number) => Math.abs(x - 6 * Math.sin(z / 24) - 0.03 * z) - 4 - 0.05 * z
    const land = (x: number, z: number) =>
      -0.25 +
      0.5 * ramp(0, 6, lane(x, z) + 5 * fbm(x / 11, z / 11, 3)) +
      0.25 * fbm(x / 5, z / 5, 3) +
      far(x, z, 900, 3200, 60, 900, 3)
    return {
      hour: {
        ...hours.dusk,
        sun: [7, 4],
        sky: ['#5f7cbc', '#d8a8c4', '#ffccb0'],
        glow: '#ffa47c',
        light: '#ffc0a0',
        shade: '#a4a8dc',
        disc: 5,
        bright: 4.4,
      },
      land,
      eye: 2.1,
      horizon: 0.5,
      lens: 0.92,
      ground: ground({ flat: '#dcdce8', patch: '#c8ccdc', steep: 0.2, size: 6 }),
      water: { level: 0, deep: '#5a6c94', shallow: '#a8b8d0', clear: 0.25, wave: 0.0025 },
      haze: { far: 900, top: 60 },
      covers: [
        wood('dead', {
          size: [3, 7],
          apart: 9,
          from: 26,
          to: 420,
          leaf: ['#ffffff'],
          bark: '#b4a8b4',
          where: (_x: number, _z: number, y: number) => ramp(0.1, 0.3, y) * 0.55,
        }),
        grass({
          tall: 1.7,
          wide: 0.014,
          lean: 0.3,
          leaf: ['#c4a898', '#d8c4bc', '#a88c80', '#e4d8d8'],
          tips: ['#f0e8ec', '#b49484'],
          share: 0.5,
          head: [0.009, 0.1],
          count: 120000,
          to: 260,
          where: (x: number, z: number, y: number) => ramp(0, 0.2, y) * ramp(-0.1, 0.2, fbm(x / 6, z / 9, 3)),
        }),
        birds([
          [-7, 9, 60, 2.1, 0.4],
          [-4, 10.4, 63, 2.1, -0.1],
          [-0.6, 11.6, 66, 2.1, 0.5],
          [-10.4, 10, 64, 2.1, 0.1],
          [-14.4, 11, 69, 2.1, 0.45],
        ]),
      ],
    }
  },

  /** A bay from above, its ice breaking up round a ship. */
  'highland-frozen-sea': () => {
    const hills = massif('highland-frozen-sea', 9000, 900)
    const lead = (x: number, z: number) => Math.abs(x - 60 - 90 * Math.sin(z / 260) - 0.12 * z)
    const land = (x: number, z: number) => {
      // The sides and the far end each have their own ramp. These can overlap, so the sum is held
      // at 1 to keep the hills from growing past their height.
      const shore = Math.min(1, ramp(80, 900, -x - 0.12 * z) + ramp(500, 1700, x - 0.2 * z) + ramp(2600, 4800, z))
      // With neither shore nor knoll this comes to -4 and the sea ice below takes over. The knoll
      // round (-20, 0) is added apart because `shore` is 0 there.
      const coast = hills(x + 500, z - 2600) * shore + 130 * ramp(60, 10, Math.hypot(x + 20, z)) - 4
      if (coast > 1) return coast
      const gap = 0.07 + 0.42 * ramp(46, 10, lead(x, z)) + 0.1 * noise(x / 240, z / 240)
      // Positive e is ice, negative e water, and both branches give 0 at e = 0, so the surface has
      // no jump. The bed stops at -1: e = -0.05 gives -0.45, while -0.2 would give -1.8.
      const e = floe(x, z, 62) - gap
      return e < 0
        ? Math.max(-1, e * 9)
        : 0.9 * ramp(0, 0.05, e) + 1.4 * ramp(0.5, 0.85, ridged(x / 34, z / 34, 3)) * ramp(0.02, 0.2, e)
    }
    return {
      hour: {
        ...hours.golden,
        sun: [52, 9],
        sky: ['#3a62ac', '#b4a8cc', '#fcc8a8'],
        glow: '#ffac78',
        shade: '#8a9edc',
      },
      land,
      eye: 14,
      horizon: 0.3,
      lens: 0.95,
      ground: laid(
        ground({ flat: '#e4eaf2', patch: '#d8e0ec', rock: '#6a6468', steep: 0.72, size: 80 }),
        '#6f686a',
        (x: number, y: number, z: number, up: number) =>
          y > 5 ? ramp(0.12, 0.3, fbm(x / 90, z / 90, 5) + 0.8 * (0.86 - up)) : 0,
      ),
      water: { level: 0, deep: '#123a58', shallow: '#4a94ac', clear: 0.5, wave: 0.006 },
      clouds: { base: 2600, thick: 500, size: 6500, cover: 0.42, seed: 1 },
      haze: { far: 15000, top: 500 },
      covers: [boat(196, 520, 30, '#f4e4cc')],
    }
  },

  // A river of ice between rock walls, seen from high up. The offset from the middle line divided
  // by the half width is the measure used throughout: 0 in the middle, 1 at the margin.
  glacier: () => {
    const peaks = massif('glacier', 14000, 3000)
    const bend = (z: number) => 520 * Math.sin(z / 1100 + 2.4) * ramp(300, 2200, z) + 60
    const half = (z: number) => 330 + 0.05 * z
    // The smooth surface before any cracks: at z = 1000 it is 170 in the middle and 130 at the
    // margin. The colour compares y with it to tell how deep a point lies. In here the name hides
    // the exported `ice`.
    const ice = (x: number, z: number) => 0.13 * z + 40 * (1 - ((x - bend(z)) / half(z)) ** 2)
    const land = (x: number, z: number) => {
      const t = Math.abs(x - bend(z)) / half(z)
      const rock =
        peaks(x + 500, z - 7600) * ramp(0.8, 3.6, t) +
        70 * ramp(0.9, 1.7, t) +
        0.13 * z * ramp(6000, 3000, z) +
        20 * fbm(x / 110, z / 110, 5) +
        700 * ramp(4200, 7000, z)
      // The blend below is all rock from 1.12 on, so returning early skips the ice work without a
      // step. The two numbers must stay equal.
      if (t > 1.12) return rock
      // The squared offset bows the crevasses: at the margin v is 0.9 ahead, which shifts a crack
      // by 0.9 * 62, about 56, towards smaller z.
      const v = z / 62 + 0.9 * ((x - bend(z)) / half(z)) ** 2 + 0.8 * noise(x / 150, z / 150)
      const crack = ramp(0.36, 0.04, Math.abs(noise(x / 210, v))) * ramp(-0.15, 0.3, noise(x / 170 + 9, z / 260))
      return mix(
        ice(x, z) +
          12 * fbm(x / 120, z / 80, 3) +
          2.6 * fbm(x / 24, z / 15, 4) * ramp(3000, 1200, z) -
          17 * crack * ramp(5200, 3000, z),
        rock,
        ramp(0.96, 1.12, t),
      )
    }
    const stone = ground({ flat: '#6d6a66', patch: '#7a756c', rock: '#6f6962', snow: 620, steep: 0.72, size: 200 })
    const white = lightOf('#d0dfe8')
    const blue = lightOf('#4f9cc4')
    const grit = lightOf('#6a645e')
    return {
      hour: { ...hours.morning, sun: [64, 24] },
      land,
      eye: 190,
      horizon: 0.5,
      lens: 0.95,
      ground(x, y, z, up, side) {
        const t = Math.abs(x - bend(z)) / half(z)
        if (t > 1.06) return stone(x, y, z, up, side)
        // White turns to blue between 4 above the smooth surface and 14 below it, so a crevasse at
        // its full depth of 17 is blue at the bottom.
        const low = ramp(4, -14, y - ice(x, z))
        // Unlike t this keeps its sign, so the dirt stripes at 0.28 and -0.4 lie on opposite sides
        // and follow the glacier round its bends.
        const band = (x - bend(z)) / half(z) + 0.03 * fbm(x / 60, z / 200, 3)
        const dirt =
          0.9 * Math.exp(-(((band - 0.28) / 0.05) ** 2)) +
          0.8 * Math.exp(-(((band + 0.4) / 0.035) ** 2)) +
          ramp(0.85, 1, t)
        return blend(blend(white, blue, low), grit, clamp(dirt))
      },
      clouds: { base: 3900, thick: 500, size: 6000, cover: 0.36 },
      haze: { far: 24000, top: 1400 },
    }
  },

  'pack-ice': () => {
    const land = (x: number, z: number) => {
      const open =
        0.1 + 0.5 * ramp(9, 1, Math.abs(x - 5 - 9 * Math.sin(z / 40)) / (1 + z * 0.012)) + 0.12 * noise(x / 60, z / 60)
      const e = floe(x, z, 13) - open
      const berg = far(x, z, 900, 1800, 150, 800, 6)
      // Floes reach 0.45 + 0.28 + 0.55 = 1.28 at most, so a berg above 2 overtops them and can
      // simply replace them.
      if (berg > 2) return berg
      return e < 0
        ? Math.max(-1, e * 8)
        : 0.45 * ramp(-0.005, 0.04, e) +
            0.28 * ramp(0, 0.2, e) +
            0.55 * ramp(0.55, 0.9, ridged(x / 9, z / 9, 3)) * ramp(0.02, 0.15, e) * ramp(600, 200, z)
    }
    const top = lightOf('#e8eef4')
    const wall = lightOf('#6fb0cc')
    return {
      hour: { ...hours.dusk, sun: [16, 6], sky: ['#3c5aa4', '#b8a4c8', '#f8c4a0'], glow: '#ffa870', shade: '#8fa4dc' },
      land,
      eye: 5,
      horizon: 0.46,
      lens: 0.9,
      ground: (_x: number, _y: number, _z: number, up: number) => blend(wall, top, ramp(0.25, 0.75, up)),
      water: { level: 0, deep: '#0c2638', shallow: '#3f88a4', clear: 0.4, wave: 0.008 },
      clouds: { base: 2600, thick: 500, size: 6500, cover: 0.44 },
      haze: { far: 8000, top: 300 },
    }
  },

  'frozen-sea': () => {
    // Pressure ridges stand only where `floe` is under 0.09, and the fine noise breaks them into
    // blocks. They fade out from z = 200 to 500.
    const land = (x: number, z: number) =>
      0.1 * fbm(x / 30, z / 30, 3) +
      0.9 *
        ramp(0.09, 0.02, floe(x, z, 46)) *
        (1.1 - 2.2 * Math.abs(noise(x / 2.1, z / 1.3)) - Math.abs(noise(x / 0.9, z / 0.8 + 4))) *
        ramp(500, 200, z) +
      far(x, z, 2400, 5200, 900, 3200, 3)
    const ice = lightOf('#7fb0cc')
    const snow = lightOf('#e4eef6')
    return {
      hour: hours.night,
      land,
      eye: 2.6,
      horizon: 0.62,
      lens: 0.85,
      expose: 1.15,
      ground(x: number, _y: number, z: number, up: number) {
        // On the sea the snow weight stops at 0.75, so some ice shows through. Past 2400, where
        // the land begins, level ground adds up to 1 more, which is why t is clamped below.
        const t = ramp(-0.12, 0.16, fbm(x / 16, z / 26, 4)) * 0.75 + (z > 2400 ? ramp(0.5, 0.8, up) : 0)
        const crack =
          Math.max(ramp(0.05, 0.015, floe(x, z, 11)), 0.6 * ramp(0.06, 0.01, floe(x + 40, z, 3.7))) * ramp(400, 60, z)
        // Cracks are brighter than plain ice, the factor going from 0.45 to 1.25. Snow is blended
        // in last and so covers them.
        return blend(times(ice, 0.45 + 0.8 * crack), snow, clamp(t))
      },
      heaven: northernLights,
      haze: { far: 20000, top: 800, colour: '#173450' },
    }
  },
}
