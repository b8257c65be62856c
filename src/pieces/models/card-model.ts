// Builds a trading card in 3D: a thin slab with rounded corners. The 3D viewer takes its lengths as metres.
import { type Colour, gltfUrl, type Mesh, type Vertex } from './gltf.ts'

export const CARD_WIDTH = 2.5
export const CARD_HEIGHT = 3.5
/** Half the card's thickness. */
const DEPTH = 0.03
const RADIUS = 0.11
const STEPS = 8

interface CardModel {
  /** The addresses of the pictures on the two sides. */
  frontImage: string
  backImage: string
  width?: number
  height?: number
  foil?: boolean
  edgeColour?: Colour
}

/** Returns the object address of the card's glTF document. Release it when you no longer need it. */
export function buildCardModel({ frontImage, backImage, foil, ...rest }: CardModel): string {
  const { width = CARD_WIDTH, height = CARD_HEIGHT, edgeColour = [0.72, 0.5, 0.95] } = rest
  return gltfUrl(cardMesh(width, height), { front: frontImage, back: backImage, edgeColour, foil: foil ?? false })
}

type Point = readonly [x: number, y: number]

/** The points around the card, counter-clockwise as seen from the front, from the right end of the lower side. */
function outline(width: number, height: number): Point[] {
  const x = width / 2 - RADIUS
  const y = height / 2 - RADIUS
  const corners = [
    [x, -y, -90],
    [x, y, 0],
    [-x, y, 90],
    [-x, -y, 180],
  ] as const
  return corners.flatMap(([cx, cy, start]) =>
    Array.from({ length: STEPS + 1 }, (_, step): Point => {
      const angle = ((start + (90 * step) / STEPS) * Math.PI) / 180
      return [cx + RADIUS * Math.cos(angle), cy + RADIUS * Math.sin(angle)]
    }),
  )
}

export function cardMesh(width: number, height: number): Mesh {
  const points = outline(width, height)
  const count = points.length
  const next = (index: number) => (index + 1) % count

  const face = (z: number): Vertex[] => {
    const normal = [0, 0, Math.sign(z)] as const
    const across = (x: number) => (x + width / 2) / width
    return [
      { at: [0, 0, z], normal, uv: [0.5, 0.5] },
      ...points.map(
        ([x, y]): Vertex => ({
          at: [x, y, z],
          normal,
          // Mirrored on the back, so that its picture reads the right way from behind.
          uv: [z > 0 ? across(x) : 1 - across(x), 1 - (y + height / 2) / height],
        }),
      ),
    ]
  }
  const edge = ([px, py]: Point, index: number): Vertex[] => {
    const [qx, qy] = points[next(index)] ?? [px, py]
    const length = Math.hypot(qx - px, qy - py) || 1
    const normal = [(qy - py) / length, -(qx - px) / length, 0] as const
    const from = index / count
    const to = (index + 1) / count
    return [
      { at: [px, py, DEPTH], normal, uv: [from, 0] },
      { at: [qx, qy, DEPTH], normal, uv: [to, 0] },
      { at: [qx, qy, -DEPTH], normal, uv: [to, 1] },
      { at: [px, py, -DEPTH], normal, uv: [from, 1] },
    ]
  }

  const backAt = count + 1
  const rimAt = 2 * backAt
  return {
    vertices: [...face(DEPTH), ...face(-DEPTH), ...points.flatMap(edge)],
    front: points.flatMap((_, index) => [0, 1 + index, 1 + next(index)]),
    back: points.flatMap((_, index) => [backAt, backAt + 1 + next(index), backAt + 1 + index]),
    rim: points.flatMap((_, index) => [0, 3, 2, 0, 2, 1].map((corner) => rimAt + 4 * index + corner)),
  }
}
