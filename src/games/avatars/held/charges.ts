// The models of charges: grenades, mines and the like. Laid charges stand on y = 0; flying ones have the origin in the
// middle of their body.
import { type BufferGeometry, CylinderGeometry } from 'three'
import { type Place, painted, solid, times } from '../solids/solids.ts'
import { BLACK, GUNMETAL, RED } from './colours.ts'

const { PI, cos, sin, sqrt } = Math

/** A cylinder whose top is `top` times as wide as its foot. */
export const taper = (
  colour: string,
  top: number,
  [x, y, z]: Place,
  [r, high]: readonly [number, number],
  sides = 22,
) => painted(new CylinderGeometry(top, 1, 1, sides).scale(r, high, r).translate(x, y, z), colour)

/**
 * The lists do not overlap: a glowing solid is left out of `parts`. Whoever needs the complete
 * charge must join both, as `whole` in held-item.ts does.
 */
interface ChargeModel {
  parts: BufferGeometry[]
  /** What shines in the dark, with its colour. */
  glowing: { part: BufferGeometry; colour: string }[]
}

const glow = (shape: 'box' | 'cone', colour: string, place: Place, size: Place) => ({
  part: solid(shape, colour, place, size),
  colour,
})

/**
 * Entries are functions, so no solid is built until `chargeModel` calls one. Each lowest solid is
 * placed at half its height: the foot of the proxmine is 0.05 high with its middle at 0.025, so it
 * starts at y = 0.
 */
const LAID: Readonly<Record<string, () => ChargeModel>> = {
  proxmine: () => ({
    parts: [
      taper('#5a5d64', 0.95, [0, 0.025, 0], [0.17, 0.05]),
      solid('rod', '#f4c430', [0, 0.03, 0], [0.172, 0.012, 0.172]),
      solid('rod', '#6d7078', [0, 0.055, 0], [0.13, 0.012, 0.13]),
      solid('ball', '#1e2a33', [0, 0.06, 0], [0.05, 0.035, 0.05]),
      ...times(3, (at) => {
        // A third of a turn apart, starting at 0.5 radians: 0.5, 2.59 and 4.69.
        const angle = (at * 2 * PI) / 3 + 0.5
        // At 0.14 from the middle the beads sit between the plate, which ends at 0.13, and the rim
        // of the top at 0.17 × 0.95 = 0.1615.
        return solid('bead', '#f4c430', [0.14 * cos(angle), 0.054, 0.14 * sin(angle)], [0.016, 0.01, 0.016])
      }),
    ],
    glowing: [],
  }),
  landmine: () => ({
    parts: [
      taper('#4a5a32', 0.88, [0, 0.03, 0], [0.19, 0.06]),
      solid('rod', '#3c4a2c', [0, 0.068, 0], [0.085, 0.018, 0.085]),
      solid('ring', '#2e3a22', [0, 0.074, 0], 0.06, [PI / 2, 0, 0]),
      ...times(8, (at) => {
        const angle = (at * PI) / 4
        return solid('bead', '#8a8f96', [0.13 * cos(angle), 0.06, 0.13 * sin(angle)], [0.012, 0.008, 0.012])
      }),
    ],
    glowing: [],
  }),
  // The thin black rod runs from y = 0.11 to 0.39. Its foot is sunk into the box, whose top is at
  // 0.1175, so no gap shows.
  remotemine: () => ({
    parts: [
      taper('#3c4a2c', 0.9, [0, 0.04, 0], [0.15, 0.08]),
      solid('rod', '#4a5a32', [0, 0.08, 0], [0.12, 0.01, 0.12]),
      solid('box', GUNMETAL, [0.02, 0.1, 0], [0.08, 0.035, 0.06]),
      solid('rod', BLACK, [0.045, 0.25, 0.01], [0.005, 0.28, 0.005]),
    ],
    glowing: [],
  }),
  // The sticks are turned to lie along x, which is why `carried` gives this charge an extra turn.
  // The third rests in the groove of the lower two: 0.063 higher and 0.037 aside puts the middles
  // 0.073 apart, just over two radii of 0.035. The glowing box reaches z = 0.038, in front of the
  // casing at 0.035, so it isn't buried.
  timebomb: () => ({
    parts: [
      ...(
        [
          [0.035, -0.037],
          [0.035, 0.037],
          [0.098, 0],
        ] as const
      ).map(([y, z]) => solid('rod', RED, [0, y, z], [0.035, 0.3, 0.035], [0, 0, PI / 2])),
      ...[-0.09, 0.09].map((x) => solid('box', BLACK, [x, 0.066, 0], [0.026, 0.14, 0.152])),
      solid('box', GUNMETAL, [0, 0.158, 0], [0.12, 0.055, 0.07]),
      ...[-0.045, 0.045].map((x) => solid('rod', '#d8dade', [x, 0.192, 0], [0.012, 0.014, 0.012])),
      solid('rod', RED, [-0.075, 0.13, 0.02], [0.006, 0.08, 0.006], [0, 0, 0.6]),
      solid('rod', '#2a6ad0', [0.075, 0.13, 0.02], [0.006, 0.08, 0.006], [0, 0, -0.6]),
    ],
    glowing: [glow('box', '#ff3a24', [0, 0.158, 0.036], [0.08, 0.028, 0.004])],
  }),
}

const FLYING: Readonly<Record<string, () => ChargeModel>> = {
  grenade: () => ({
    parts: [
      solid('ball', '#4a5a32', [0, 0, 0], [0.055, 0.07, 0.055]),
      ...[-0.035, 0, 0.035].map((y) => {
        // The radius of the egg-shaped body at height `y`, drawn in by 4%: 0.053 at y = 0 and
        // 0.046 at y = ±0.035. Heights beyond ±0.07 would give NaN.
        const r = 0.055 * sqrt(1 - (y / 0.07) ** 2) * 0.96
        return solid('ring', '#33402a', [0, y, 0], [r, r, 0.05], [PI / 2, 0, 0])
      }),
      solid('ring', '#33402a', [0, 0, 0], [0.056, 0.07, 0.05], [0, PI / 2, 0]),
      solid('rod', '#7a7d84', [0, 0.08, 0], [0.022, 0.03, 0.022]),
      solid('box', '#8a8f96', [0.03, 0.045, 0], [0.012, 0.08, 0.022], [0, 0, -0.25]),
      solid('ring', '#d8dade', [-0.03, 0.095, 0], 0.018, [0, PI / 2, 0]),
    ],
    glowing: [],
  }),
  // Each piece starts at or just below the end of the last. The shoulder narrows from 0.045 to
  // 0.018 to meet the neck of 0.016, so changing one height means moving everything above it.
  molotov: () => ({
    parts: [
      solid('rod', '#6a3a1a', [0, 0, 0], [0.045, 0.15, 0.045]),
      taper('#6a3a1a', 0.4, [0, 0.095, 0], [0.045, 0.04], 16),
      solid('rod', '#6a3a1a', [0, 0.14, 0], [0.016, 0.06, 0.016]),
      solid('box', '#f2ead8', [0.006, 0.19, 0], [0.026, 0.06, 0.02], [0, 0, 0.2]),
    ],
    glowing: [glow('cone', '#ffb12a', [0.012, 0.245, 0], [0.026, 0.07, 0.026])],
  }),
  flashbang: () => ({
    parts: [
      solid('rod', '#8e9196', [0, 0, 0], [0.035, 0.12, 0.035]),
      ...times(12, (at) => {
        // Beads 0 to 5 form the lower row and 6 to 11 the upper. Six steps make a full turn, so
        // the upper row starts over by itself, shifted by 0.5 radians.
        const row = at < 6 ? 0 : 1
        const angle = (at * PI) / 3 + 0.5 * row
        return solid('bead', GUNMETAL, [0.034 * cos(angle), -0.025 + 0.05 * row, 0.034 * sin(angle)], 0.009)
      }),
      solid('rod', GUNMETAL, [0, 0.072, 0], [0.022, 0.025, 0.022]),
      solid('box', '#7a7d84', [0.026, 0.035, 0], [0.01, 0.07, 0.018], [0, 0, -0.2]),
    ],
    glowing: [],
  }),
}

/**
 * The keys are also the type of `form` in `chargeModel`, so a table added here becomes a valid
 * form at once.
 */
const FORMS = { laid: LAID, flying: FLYING } as const

/** The solids of a charge on the ground or in the air; null if the charge has no such form. */
export function chargeModel(id: string, form: keyof typeof FORMS): ChargeModel | null {
  const charges = FORMS[form]
  // Without the check for own keys, an id such as 'constructor' would find a function inherited
  // from Object.prototype and call it.
  return Object.hasOwn(charges, id) ? (charges[id]?.() ?? null) : null
}
