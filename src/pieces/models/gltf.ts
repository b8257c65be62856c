// Writes the 3D model of a card or coin as a glTF 2.0 document, which is JSON that contains the whole shape.
import { toBase64 } from '#common/bytes.ts'

type Point = readonly [x: number, y: number, z: number]

export interface Vertex {
  at: Point
  /** The direction in which the surface faces at this point, as a vector of length 1. */
  normal: Point
  /** The place on the picture that is shown here, from 0 to 1 in each direction, starting at the top left. */
  uv: readonly [u: number, v: number]
}

/** Each triangle is three indexes of vertices, counter-clockwise as seen from outside. */
export interface Mesh {
  vertices: readonly Vertex[]
  front: readonly number[]
  back: readonly number[]
  rim: readonly number[]
}

/** Red, green, blue from 0 to 1. */
export type Colour = readonly [red: number, green: number, blue: number]

interface Skin {
  /** The addresses of the pictures on the front and the back. */
  front: string
  back: string
  edgeColour: Colour
  /** The front shines like foil. */
  foil?: boolean
}

const FLOAT = 5126
const UNSIGNED_SHORT = 5123
const VERTEX_DATA = 34962
const INDEX_DATA = 34963

/** Returns an address for the 3D model. Release it when the model is no longer shown. */
export const gltfUrl = (mesh: Mesh, skin: Skin): string =>
  URL.createObjectURL(new Blob([JSON.stringify(gltfOf(mesh, skin))], { type: 'model/gltf+json' }))

export function gltfOf({ vertices, front, back, rim }: Mesh, skin: Skin) {
  const parts = [
    floats(vertices.map(({ at }) => at)),
    floats(vertices.map(({ normal }) => normal)),
    floats(vertices.map(({ uv }) => uv)),
    shorts([...front, ...back, ...rim]),
  ]
  const { bytes, views } = joined(parts)
  const corner = (pick: typeof Math.min) => [0, 1, 2].map((axis) => pick(...vertices.map(({ at }) => at[axis] ?? 0)))
  const triangles = (count: number, before: number) => ({
    bufferView: 3,
    byteOffset: 2 * before,
    componentType: UNSIGNED_SHORT,
    count,
    type: 'SCALAR',
  })
  const attributes = { POSITION: 0, NORMAL: 1, TEXCOORD_0: 2 }
  const vectors = { componentType: FLOAT, count: vertices.length }
  return {
    asset: { version: '2.0', generator: 'Quenrix card builder' },
    scene: 0,
    scenes: [{ nodes: [0] }],
    nodes: [{ mesh: 0, name: 'Card' }],
    meshes: [
      { name: 'Card', primitives: [0, 1, 2].map((part) => ({ attributes, indices: 3 + part, material: part })) },
    ],
    materials: [
      { name: 'Front', pbrMetallicRoughness: { baseColorTexture: { index: 0 }, ...(skin.foil ? FOIL : PAPER) } },
      { name: 'Back', pbrMetallicRoughness: { baseColorTexture: { index: 1 }, ...PAPER } },
      { name: 'Rim', pbrMetallicRoughness: { baseColorFactor: [...skin.edgeColour, 1], ...METAL } },
    ],
    textures: [
      { source: 0, sampler: 0 },
      { source: 1, sampler: 0 },
    ],
    images: [{ uri: skin.front }, { uri: skin.back }],
    // These numbers mean: enlarge and reduce the pictures smoothly, and don't repeat them.
    samplers: [{ magFilter: 9729, minFilter: 9987, wrapS: 33071, wrapT: 33071 }],
    accessors: [
      { bufferView: 0, ...vectors, type: 'VEC3', min: corner(Math.min), max: corner(Math.max) },
      { bufferView: 1, ...vectors, type: 'VEC3' },
      { bufferView: 2, ...vectors, type: 'VEC2' },
      triangles(front.length, 0),
      triangles(back.length, front.length),
      triangles(rim.length, front.length + back.length),
    ],
    bufferViews: views.map((view, index) => ({ buffer: 0, ...view, target: index < 3 ? VERTEX_DATA : INDEX_DATA })),
    buffers: [{ byteLength: bytes.length, uri: `data:application/octet-stream;base64,${toBase64(bytes)}` }],
  }
}

const FOIL = { metallicFactor: 0.55, roughnessFactor: 0.22 }
const PAPER = { metallicFactor: 0, roughnessFactor: 0.42 }
const METAL = { metallicFactor: 0.85, roughnessFactor: 0.28 }

function floats(rows: readonly (readonly number[])[]): Uint8Array {
  const values = rows.flat()
  const view = new DataView(new ArrayBuffer(4 * values.length))
  for (const [index, value] of values.entries()) view.setFloat32(4 * index, value, true)
  return new Uint8Array(view.buffer)
}

function shorts(values: readonly number[]): Uint8Array {
  const view = new DataView(new ArrayBuffer(2 * values.length))
  for (const [index, value] of values.entries()) view.setUint16(2 * index, value, true)
  return new Uint8Array(view.buffer)
}

/** Puts the parts one after the other, each at a multiple of four bytes. */
function joined(parts: readonly Uint8Array[]) {
  const views: { byteOffset: number; byteLength: number }[] = []
  let length = 0
  for (const part of parts) {
    const byteOffset = Math.ceil(length / 4) * 4
    views.push({ byteOffset, byteLength: part.length })
    length = byteOffset + part.length
  }
  const bytes = new Uint8Array(length)
  for (const [index, part] of parts.entries()) bytes.set(part, views[index]?.byteOffset)
  return { bytes, views }
}
