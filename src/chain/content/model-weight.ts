// Works out whether a glTF model is too large to draw. Even a file of a few hundred bytes can name a billion points, or
// hold a picture that fills the memory.
import { fromBase64 } from '#common/bytes.ts'
import { pick } from '#common/json.ts'
import { unpackedSize } from './draco-points.ts'
import { pixelsIn } from './picture-size.ts'

/** A phone cannot draw more points than this. */
const POINTS_MAX = 10_000_000
/** What each part and each node costs in points, even if it is empty. */
const PART_POINTS = 1_000
/** The most pixels that all textures may have together: six large textures, which take half a gigabyte. */
const PIXELS_MAX = 6 * 4_096 ** 2

export const listIn = (json: unknown, name: string): unknown[] => {
  const list = pick(json, name)
  return Array.isArray(list) ? list : []
}

const sum = (numbers: readonly number[]): number => numbers.reduce((all, one) => all + one, 0)
const sized = (value: unknown): number => Math.max(0, Number(value) || 0)

/** `inside` is the binary chunk of a binary model, which can hold its points and pictures. */
export function isTooHeavy(json: unknown, inside?: Uint8Array): boolean {
  const bytesIn = viewsOf(json, inside)
  return (
    Math.max(madeUpPoints(json), drawnPoints(json, bytesIn)) > POINTS_MAX ||
    pixelsOfTextures(json, bytesIn) > PIXELS_MAX
  )
}

/** Finds the bytes of a buffer view by its index. */
type BytesIn = (view: unknown) => Uint8Array

function viewsOf(json: unknown, inside: Uint8Array = new Uint8Array()): BytesIn {
  const buffers = listIn(json, 'buffers').map((buffer) => {
    const uri = pick(buffer, 'uri')
    return uri === undefined ? inside : bytesAt(uri)
  })
  const views = listIn(json, 'bufferViews')
  return (place) => {
    const view = views[Number(place)]
    const from = sized(pick(view, 'byteOffset'))
    const bytes = buffers[Number(pick(view, 'buffer'))] ?? new Uint8Array()
    return bytes.subarray(from, from + sized(pick(view, 'byteLength')))
  }
}

const countsIn = (json: unknown): number[] => listIn(json, 'accessors').map((points) => sized(pick(points, 'count')))

/**
 * How many points take extra memory in the viewer: those without data in the file, and those stored as a few changes
 * (`sparse`).
 */
function madeUpPoints(json: unknown): number {
  const counts = countsIn(json)
  const isHeld = (points: unknown) => pick(points, 'bufferView') !== undefined && pick(points, 'sparse') === undefined
  return sum(listIn(json, 'accessors').map((points, at) => (isHeld(points) ? 0 : (counts[at] ?? 0))))
}

/**
 * How many points there are to draw. Each part counts once for every shape that it can take, at every place where it is
 * drawn.
 */
function drawnPoints(json: unknown, bytesIn: BytesIn): number {
  const counts = countsIn(json)
  const countOf = (accessor: unknown) => counts[Number(accessor)] ?? 0
  const ofPart = (part: unknown) => {
    const packed = unpackedSize(bytesIn(pick(part, 'extensions', 'KHR_draco_mesh_compression', 'bufferView')))
    const points = Math.max(packed.points, countOf(pick(part, 'attributes', 'POSITION')))
    const corners = Math.max(packed.corners, countOf(pick(part, 'indices')))
    return PART_POINTS + points * (1 + listIn(part, 'targets').length) + corners
  }
  const meshes = listIn(json, 'meshes').map((mesh) => sum(listIn(mesh, 'primitives').map(ofPart)))
  const placesOf = (node: unknown) =>
    Object.values(pick(node, 'extensions', 'EXT_mesh_gpu_instancing', 'attributes') ?? {})
      .map(countOf)
      .reduce((most, count) => Math.max(most, count), 1)
  return sum(
    listIn(json, 'nodes').map((node) => PART_POINTS + (meshes[Number(pick(node, 'mesh'))] ?? 0) * placesOf(node)),
  )
}

/** How many pixels the textures take. Textures with the same picture and the same sampler count once. */
function pixelsOfTextures(json: unknown, bytesIn: BytesIn): number {
  const pixels = listIn(json, 'images').map((image) => {
    const place = pick(image, 'bufferView')
    return pixelsIn(place === undefined ? bytesAt(pick(image, 'uri')) : bytesIn(place))
  })
  const ways = new Map<string, number>()
  for (const texture of listIn(json, 'textures')) {
    const others = Object.values(pick(texture, 'extensions') ?? {})
    const sources = [texture, ...others].map((one) => Number(pick(one, 'source')))
    const largest = Math.max(...sources.map((source) => pixels[source] ?? 0))
    ways.set(`${sources} ${pick(texture, 'sampler')}`, largest)
  }
  return sum([...ways.values()])
}

/** The bytes in a `data:` address; none for any other address. As in any address, what follows a "#" does not count. */
function bytesAt(uri: unknown): Uint8Array {
  const [, type = '', data = ''] = /^\s*data:([^,#]*),([^#]*)/i.exec(typeof uri === 'string' ? uri : '') ?? []
  const text = data.replace(/%([0-9a-f]{2})/gi, (_, code) => String.fromCharCode(Number.parseInt(code, 16)))
  if (!/;\s*base64\s*$/i.test(type)) return Uint8Array.from(text, (char) => char.charCodeAt(0))
  try {
    return fromBase64(text)
  } catch {
    // The viewer cannot read such an address either.
    return new Uint8Array()
  }
}
