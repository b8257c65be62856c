// Hips, chest and neck, with all the details of a top or a skirt.
import type { BufferGeometry } from 'three'
import type { AvatarLook } from '../../looks/avatar-look.ts'
import type { FigureFrame } from '../frame.ts'
import { frontOf, patch, type Rings, scaled, shell } from '../solids/shells.ts'
import { both, shade, solid, times } from '../solids/solids.ts'
import { BONE_WHITE } from './clothes.ts'

const { PI } = Math

/** The trunk's outline from the hips up. Heights are shares of the trunk's length. */
const TRUNKS: Readonly<Record<AvatarLook['body'], Rings>> = {
  m: [
    [-0.11, 0.163, 0.127],
    [0, 0.157, 0.119],
    [0.22, 0.15, 0.108],
    [0.45, 0.164, 0.117],
    [0.68, 0.187, 0.127],
    [0.82, 0.203, 0.124],
    [0.9, 0.202, 0.108],
    [0.95, 0.17, 0.088],
    [0.99, 0.098, 0.068],
    [1.025, 0.05, 0.05],
  ],
  f: [
    [-0.11, 0.17, 0.132],
    [0, 0.156, 0.118],
    [0.22, 0.126, 0.094],
    [0.42, 0.134, 0.103],
    [0.6, 0.154, 0.12, 0.012],
    [0.72, 0.162, 0.122, 0.014],
    [0.83, 0.17, 0.106, 0.004],
    [0.9, 0.169, 0.095],
    [0.95, 0.14, 0.08],
    [0.99, 0.08, 0.062],
    [1.025, 0.048, 0.048],
  ],
}

const trunkOf = ({ body }: AvatarLook, { torsoL, D }: FigureFrame): Rings => scaled(TRUNKS[body], torsoL, D)

/** Half the width and half the depth of the dressed chest, on which long hair lies. */
export const trunkDepth = ({ body }: AvatarLook, { D }: FigureFrame): { chestW: number; chestD: number } =>
  body === 'f' ? { chestW: 0.16 * D, chestD: 0.109 * D + 0.02 } : { chestW: 0.19 * D, chestD: 0.118 * D + 0.02 }

const collar = (colour: string, { torsoL, D }: FigureFrame, thick = 1) =>
  solid('ring', colour, [0, torsoL - 0.004, 0.002], [0.056 * D, 0.056 * D, 0.075 * D * thick], [PI / 2 + 0.12, 0, 0])

const lapels = ({ topColor }: AvatarLook, rings: Rings, { torsoL, k, D }: FigureFrame) =>
  both((side) => {
    const x = side * 0.04 * D
    const y = torsoL - 0.034 * k
    const place = [x, y, frontOf(rings, x, y) + 0.006] as const
    return solid('box', shade(topColor, 0.8), place, [0.042 * D, 0.07 * k, 0.012], [-0.85, side * 0.3, side * 0.55])
  })

type Trimmings = (look: AvatarLook, rings: Rings, frame: FigureFrame) => BufferGeometry[]

const TRIMMINGS: Readonly<Record<AvatarLook['top'], Trimmings>> = {
  tee: ({ topColor }, _, frame) => [collar(shade(topColor, 0.82), frame)],
  dress: ({ topColor }, rings, frame) => [
    collar(BONE_WHITE, frame),
    shell(shade(topColor, 0.72), rings, { from: 0.12 * frame.torsoL, to: 0.2 * frame.torsoL, grow: 1.03, rows: 2 }),
  ],
  tank: ({ skin, topColor }, rings, { torsoL, D }) => [
    shell(skin, rings, { from: 0.83 * torsoL, grow: 1.03 }),
    ...[false, true].flatMap((back) =>
      both((side) => {
        const middle = side * 0.085 * D
        const across = [middle - 0.018, middle + 0.018] as const
        return patch(topColor, rings, across, [0.8 * torsoL, 0.965 * torsoL], { out: 0.009, back })
      }),
    ),
  ],
  stripe: ({ topColor }, rings, frame) => [
    collar(shade(topColor, 0.82), frame),
    ...times(7, (row) => {
      const y = (frame.torsoL * row) / 7.6
      return shell(BONE_WHITE, rings, { from: y - 0.013 * frame.k, to: y + 0.013 * frame.k, grow: 1.012, rows: 2 })
    }),
  ],
  hoodie: ({ topColor }, rings, { torsoL, k, D }) => {
    const hood = shade(topColor, 0.85)
    const pocket = shade(topColor, 0.8)
    const string = frontOf(rings, 0.035, 0.78 * torsoL) + 0.006
    return [
      solid('ring', hood, [0, torsoL - 0.012 * k, -0.03 * k], [0.092 * D, 0.1 * D, 0.16 * k], [PI / 2 - 0.3, 0, 0]),
      patch(pocket, rings, [-0.092 * D, 0.092 * D], [0.1 * torsoL, 0.3 * torsoL], { out: 0.007 }),
      shell(pocket, rings, { to: -0.02 * torsoL, grow: 1.03, rows: 2 }),
      ...both((side) =>
        solid('rod', BONE_WHITE, [side * 0.035, 0.78 * torsoL, string], [0.006, 0.12 * k, 0.006], [-0.1, 0, 0]),
      ),
    ]
  },
  sweater: ({ topColor }, rings, frame) => [
    collar(shade(topColor, 0.82), frame, 1.5),
    shell(shade(topColor, 0.82), rings, { to: 0, grow: 1.035, rows: 2 }),
  ],
  button: (look, rings, frame) => [
    patch(shade(look.topColor, 1.15), rings, [-0.014, 0.014], [-0.1 * frame.torsoL, 0.93 * frame.torsoL]),
    ...times(4, (row) => {
      const y = frame.torsoL * (0.1 + 0.22 * row)
      return solid('bead', BONE_WHITE, [0, y, frontOf(rings, 0, y) + 0.006], [0.009, 0.009, 0.006])
    }),
    collar(shade(look.topColor, 0.8), frame, 1.6),
    ...lapels(look, rings, frame),
  ],
  jacket: (look, rings, frame) => {
    const { D, torsoL } = frame
    return [
      patch(BONE_WHITE, rings, [-0.04 * D, 0.04 * D], [-0.11 * torsoL, 0.96 * torsoL]),
      ...both((side) => {
        const edge = side * 0.048 * D
        const along = [-0.11 * torsoL, 0.9 * torsoL] as const
        return patch(shade(look.topColor, 0.75), rings, [edge - 0.008, edge + 0.008], along, { out: 0.008 })
      }),
      collar(BONE_WHITE, frame, 1.3),
      ...lapels(look, rings, frame),
    ]
  },
}

export function chestParts(look: AvatarLook, frame: FigureFrame): BufferGeometry[] {
  const rings = trunkOf(look, frame)
  // The skirt of a dress begins at the waist, so the trunk ends there.
  const from = look.top === 'dress' ? { from: 0.05 * frame.torsoL } : {}
  const trunk = shell(look.topColor, rings, { ...from, rows: 18, tones: [0.88, 1.04] })
  return [trunk, ...TRIMMINGS[look.top](look, rings, frame)]
}

/** The hips have the colour of what is worn over them, because they show when somebody in a skirt sits. */
export function hipParts({ top, topColor, bottomColor }: AvatarLook, { k, D, female }: FigureFrame): BufferGeometry[] {
  const seat = female ? 0.162 : 0.152
  const rings: Rings = [
    [-0.095, 0.03, 0.03],
    [-0.075, 0.08, 0.058],
    [-0.035, seat * 0.95, 0.1, -0.01],
    [0, seat, 0.118, -0.006],
    [0.035, 0.86 * seat, 0.1],
    [0.1, 0.7 * seat, 0.08],
  ]
  return [shell(top === 'dress' ? topColor : bottomColor, scaled(rings, k, D), { tones: [1, 0.72] })]
}

/** A skirt, or the lower part of a dress, which moves with the legs. */
export function skirtParts({ top, topColor, bottom, bottomColor }: AvatarLook, frame: FigureFrame): BufferGeometry[] {
  const { k, D, female } = frame
  const dress = top === 'dress'
  if (!dress && bottom !== 'skirt') return []
  const [colour, long] = dress ? [topColor, 0.37] : [bottomColor, 0.26]
  const wide = female ? 0.225 : 0.208
  const rings: Rings = [
    [-long, 1.05 * wide, 1.02 * wide],
    [-0.55 * long, 0.95 * wide, 0.87 * wide],
    [-0.02, 0.78 * wide, 0.62 * wide],
    [0.08, 0.64 * wide, 0.48 * wide],
    [0.14, 0.56 * wide, 0.42 * wide],
  ]
  const cloth = scaled(rings, k, D)
  const hem = shell(shade(colour, 0.8), cloth, { to: (0.02 - long) * k, grow: 1.012, rows: 1 })
  return [shell(colour, cloth, { rows: 18, tones: [1.04, 0.86] }), hem]
}

/** The neck is darker at its top, in the shadow of the chin. */
export function neckParts({ skin }: AvatarLook, { D, neckL, k }: FigureFrame): BufferGeometry[] {
  const rings: Rings = [
    [-0.01, 0.047 * D],
    [0.5 * neckL, 0.044 * D],
    [neckL + 0.02 * k, 0.043 * D],
  ]
  return [shell(skin, rings, { tones: [0.95, 0.55] })]
}
