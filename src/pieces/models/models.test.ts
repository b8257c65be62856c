/*
 * Checks the glTF documents made from card and coin meshes, and the store that keeps built cards.
 * The meshes go through three kinds of test: exact numbers in the document, the direction of each
 * triangle in the mesh itself, and the verdict of gltf-validator on the document as JSON. The same
 * `card` mesh serves all three, which works because `gltfOf` only reads it. The last tests need no
 * mesh: they fill the store with made-up names, and compare one hash.
 */
import { validateBytes } from 'gltf-validator'
import { expect, test, vi } from 'vitest'
import { utf8 } from '#common/bytes.ts'
import { faceHash } from './build-card.ts'
import { BUILT_CARDS_MAX, builtModel, keepBuilt } from './built-cards.ts'
import { cardMesh } from './card-model.ts'
import { coinMesh } from './coin-model.ts'
import { gltfOf, type Mesh } from './gltf.ts'

/**
 * `as const` keeps `edgeColour` a tuple of three numbers, which `Colour` demands; a plain
 * `number[]` would not fit.
 */
const SKIN = { front: 'data:,front', back: 'data:,back', edgeColour: [0.7, 0.5, 0.9] } as const
const card = cardMesh(2.5, 3.5)

test('the 3D model of a card has the layout that viewers expect', () => {
  const { accessors, bufferViews, buffers, materials } = gltfOf(card, { ...SKIN, foil: true })
  // Offsets of the indexes count from the start of their shared view, at two bytes each: the back
  // starts at 2 × 108 = 216, and the rim at 2 × (108 + 108) = 432.
  expect(accessors).toMatchObject([
    { count: 218, min: [-1.25, -1.75, -0.03], max: [1.25, 1.75, 0.03] },
    { count: 218 },
    { count: 218 },
    { count: 108, byteOffset: 0 },
    { count: 108, byteOffset: 216 },
    { count: 216, byteOffset: 432 },
  ])
  // The 218 vertices take 12 bytes for the position, 12 for the normal and 8 for the place on the
  // picture: 218 × 32 = 6976. The 432 indexes add 864 bytes, which makes 7840 in all.
  expect(bufferViews[3]).toMatchObject({ byteOffset: 6976, byteLength: 864 })
  expect(buffers[0]?.byteLength).toBe(7840)
  expect(materials[0]?.pbrMetallicRoughness).toMatchObject({ metallicFactor: 0.55, roughnessFactor: 0.22 })
  expect(card.vertices[9]?.uv[1]).toBeCloseTo(0.969, 3)
})

const minus = (a: readonly number[], b: readonly number[]) => a.map((value, axis) => value - (b[axis] ?? 0))
const dot = (a: readonly number[], b: readonly number[]) =>
  a.reduce((sum, value, axis) => sum + value * (b[axis] ?? 0), 0)
/**
 * The result is perpendicular to both vectors, and its sign depends on their order: [1, 0, 0] and
 * [0, 1, 0] give [0, 0, 1], but swapped they give [0, 0, -1].
 */
const cross = ([a = 0, b = 0, c = 0]: readonly number[], [x = 0, y = 0, z = 0]: readonly number[]) => [
  b * z - c * y,
  c * x - a * z,
  a * y - b * x,
]

test.each<[string, Mesh]>([
  ['card', card],
  ['wide card', cardMesh(3.5, 2.1)],
  ['coin', coinMesh()],
])('every triangle of a %s faces outwards', (_, { vertices, front, back, rim }) => {
  const corners = [...front, ...back, ...rim].map((index) => vertices[index])
  let inward = 0
  for (let at = 0; at < corners.length; at += 3) {
    const [a, b, c] = corners.slice(at, at + 3)
    // An index beyond the last vertex gives undefined here, so a broken mesh ends the test instead
    // of being counted.
    if (!a || !b || !c) throw new Error('A triangle has no corner.')
    const facing = cross(minus(b.at, a.at), minus(c.at, a.at))
    // Counter-clockwise corners make `facing` point the same way as the normal. The negated test
    // also counts triangles without any area, whose product is 0, and those with NaN, which `<= 0`
    // would let through.
    if (!(dot(facing, a.normal) > 0)) inward += 1
  }
  expect(inward).toBe(0)
})

/**
 * The addresses in `SKIN` hold plain text, so the validator gets a real PNG instead.
 */
const PIXEL =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg=='

test.each<[string, Mesh, boolean]>([
  ['card', card, false],
  ['foil card of another shape', cardMesh(3.5, 2.1), true],
  ['coin', coinMesh(), false],
])('the public validator finds nothing wrong with a %s', async (_, mesh, foil) => {
  const file = utf8(JSON.stringify(gltfOf(mesh, { ...SKIN, front: PIXEL, back: PIXEL, foil })))
  const { issues } = await validateBytes(file, { format: 'gltf' })
  // Ignore mere hints, which have a severity of 2 or more. The validator mentions that the rim has texture coordinates,
  // but no texture.
  expect(issues.messages.filter(({ severity }) => severity < 2)).toEqual([])
})

test('when a seventeenth card is built, the first one is released with its pictures', () => {
  const released = vi.spyOn(URL, 'revokeObjectURL').mockReturnValue()
  // `<=` keeps one card more than the limit, so just the last round pushes a card out.
  for (let card = 0; card <= BUILT_CARDS_MAX; card++) {
    // Looking at the first card again does not make it any newer.
    builtModel('card 0')
    keepBuilt(`card ${card}`, { model: `model ${card}`, parts: [`front ${card}`], isWhole: card !== 2 })
  }
  // The model's address is released first, then those of its parts. No other card may appear here.
  expect(released.mock.calls.flat()).toEqual(['model 0', 'front 0'])
  expect([builtModel('card 0'), builtModel('card 1')]).toEqual([null, 'model 1'])
  // Card 2 was built without its picture, so it has to be built again.
  expect(builtModel('card 2')).toBeNull()
})

test('the mark on a card is identified by its hash and its length', () => expect(faceHash('abc')).toBe('7aigaz:3'))
