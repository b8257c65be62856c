// A coin in 3D: two pictured faces inside a raised rim.
import { type Colour, gltfUrl, type Mesh, type Vertex } from './gltf.ts'

const STEPS = 96
const FACE_RADIUS = 1.46
const FACE_DEPTH = 0.07
/**
 * The profile of the rim, from the front face over the edge to the back face. Each point has its distance from the
 * coin's centre, and its height above the middle of the coin.
 */
const RIM = [
  [FACE_RADIUS, FACE_DEPTH],
  [1.5, 0.115],
  [1.6, 0.115],
  [1.64, 0.08],
  [1.64, -0.08],
  [1.6, -0.115],
  [1.5, -0.115],
  [FACE_RADIUS, -FACE_DEPTH],
] as const

/**
 * The part of a card's back that the back of a coin shows: the area around the logo. `x` and `y` are its middle;
 * `across` and `down` are half its width and height. All are fractions of the whole picture.
 */
const BACK = { x: 250 / 500, y: 340 / 700, across: 180 / 500, down: 180 / 700 }

interface CoinModel {
  /** The address of the picture on the front, which is square. */
  faceImage: string
  /** The address of the picture of a whole card's back. */
  backImage: string
  edgeColour?: Colour
}

/** Returns the object address of the coin's glTF document. Release it when you no longer need it. */
export const buildCoinModel = ({ faceImage, backImage, edgeColour = [0.83, 0.62, 0.2] }: CoinModel): string =>
  gltfUrl(coinMesh(), { front: faceImage, back: backImage, edgeColour })

const angles = Array.from({ length: STEPS + 1 }, (_, step) => (2 * Math.PI * step) / STEPS)

export function coinMesh(): Mesh {
  const face = (z: number, uv: (x: number, y: number) => Vertex['uv']): Vertex[] => {
    const normal = [0, 0, Math.sign(z)] as const
    return [
      { at: [0, 0, z], normal, uv: uv(0, 0) },
      ...angles.map((angle): Vertex => {
        const x = Math.cos(angle)
        const y = Math.sin(angle)
        return { at: [FACE_RADIUS * x, FACE_RADIUS * y, z], normal, uv: uv(x, y) }
      }),
    ]
  }
  const front = face(FACE_DEPTH, (x, y) => [(1 + x) / 2, (1 - y) / 2])
  const back = face(-FACE_DEPTH, (x, y) => [BACK.x - x * BACK.across, BACK.y - y * BACK.down])
  const vertices = [...front, ...back]
  const rim: number[] = []
  for (const [index, [radius, depth]] of RIM.slice(0, -1).entries()) {
    const [nextRadius, nextDepth] = RIM[index + 1] ?? [radius, depth]
    const first = vertices.length
    vertices.push(...band([radius, depth], [nextRadius, nextDepth]))
    for (let step = 0; step < STEPS; step++) rim.push(...[0, 1, 3, 0, 3, 2].map((corner) => first + 2 * step + corner))
  }
  const steps = angles.slice(0, -1).map((_, step) => step)
  const backAt = front.length
  return {
    vertices,
    front: steps.flatMap((step) => [0, 1 + step, 2 + step]),
    back: steps.flatMap((step) => [backAt, backAt + 2 + step, backAt + 1 + step]),
    rim,
  }
}

type Ring = readonly [radius: number, depth: number]

/**
 * Returns the surface between two rings around the coin's axis. It looks smooth all the way round, but has a visible
 * edge where the next surface begins.
 */
function band([r0, z0]: Ring, [r1, z1]: Ring): Vertex[] {
  const length = Math.hypot(r1 - r0, z1 - z0)
  const outward = (z0 - z1) / length
  const forward = (r1 - r0) / length
  return angles.flatMap((angle, step) => {
    const x = Math.cos(angle)
    const y = Math.sin(angle)
    const normal = [outward * x, outward * y, forward] as const
    return [
      { at: [r0 * x, r0 * y, z0], normal, uv: [step / STEPS, 0] },
      { at: [r1 * x, r1 * y, z1], normal, uv: [step / STEPS, 1] },
    ] as const
  })
}
