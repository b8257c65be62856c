// Trees: one model for each kind, placed many times. Each sixteenth of the city has its own group, so that those out of
// view are not drawn.
import { type BufferGeometry, type Group, InstancedMesh, type Material, Matrix4, Vector3 } from 'three'
import type { TreeKind } from '../../map/ground/looks.ts'
import { hexRgb } from '../../map/sprites/colours.ts'
import { TREE_KINDS } from '../../paint/palettes.ts'
import { STREET_PIXEL, StreetMeshBuilder } from '../mesh/mesh-builder.ts'
import { type Obstacles, STREET_SIZE } from './obstacles.ts'

interface Tree {
  readonly kind: TreeKind
  readonly x: number
  readonly z: number
  readonly scale: number
  /** Radians. */
  readonly turn: number
}

/** Plants a tree. The hash decides its size and how it is turned. */
export type PlantTree = (kind: TreeKind, x: number, z: number, hash: number) => void

/** Half the width of what a tree blocks, and the radius of its trunk. */
const IN_THE_WAY = 0.35
const TRUNK = 0.27

/** Returns a function that plants a tree, and makes it an obstacle for the walker. */
export const planter =
  (trees: Tree[], obstacles: Obstacles): PlantTree =>
  (kind, x, z, hash) => {
    const turn = (((hash >>> 7) % 360) / 180) * Math.PI
    trees.push({ kind, x, z, turn, scale: 0.86 + (hash % 29) / 100 })
    obstacles.addRound(x, z, IN_THE_WAY)
  }

function treeGeometry(kind: TreeKind): BufferGeometry | null {
  const look = TREE_KINDS[kind]
  const leaf = hexRgb(look.leaf)
  const dark = hexRgb(look.dark)
  const light = hexRgb(look.light)
  const trunk = hexRgb(look.trunk)
  const tall = look.tall * STREET_PIXEL * 1.6
  const builder = new StreetMeshBuilder()
  builder.surface = 'lawn'
  if (look.shape === 'bush') {
    builder.ball([0, 0.6, 0], 1.1, leaf, { segments: 6, stretch: 0.7, rings: 3 })
    return rounded(builder.geometry('solid'), 0.5)
  }
  builder.cyl([0, 0, 0], tall * 0.55, TRUNK, trunk, trunk, 5)
  if (look.shape === 'cone') {
    for (const [r, foot, top] of [
      [2.1, 0.22, 0.72],
      [1.6, 0.5, 0.96],
      [1.05, 0.76, 1.22],
    ] as const) {
      builder.cone([0, tall * foot, 0], r, tall * top, r > 1.2 ? dark : leaf, 7)
      // Snow lies on the upper half of each tier.
      if (kind === 'snowpine') builder.cone([0, tall * (foot + top) * 0.5, 0], 0.56 * r, tall * (top + 0.02), light, 7)
    }
  } else if (look.shape === 'palm') {
    for (let k = 0; k < 6; k++) {
      const at = (turn: number, far: number, high: number) =>
        [
          far * Math.cos((k / 6) * 2 * Math.PI + turn),
          tall * high,
          far * Math.sin((k / 6) * 2 * Math.PI + turn),
        ] as const
      const frond = [[0, tall * 0.58, 0], at(0, 2.4, 0.42), at(0.35, 2.2, 0.4), [0, tall * 0.56, 0]] as const
      builder.quad('solid', ...frond, k % 2 ? leaf : dark)
    }
  } else {
    const crown = tall * 0.22
    const part = { segments: 7, stretch: 0.9, rings: 3 }
    builder.ball([0, tall * 0.66, 0], crown, dark, part)
    for (const [x, y, z, size] of [
      [0.5, 0.8, -0.3, 0.72],
      [-0.62, 0.7, 0.35, 0.66],
      [0.3, 0.62, 0.68, 0.58],
    ] as const)
      builder.ball([x * crown, tall * y, z * crown], size * crown, leaf, { ...part, segments: 5, rings: 2 })
  }
  return rounded(builder.geometry('solid'), tall)
}

/** Shades the leaves as one soft, round crown, instead of showing the flat triangles that they are made of. */
function rounded(geometry: BufferGeometry | null, tall: number): BufferGeometry | null {
  const position = geometry?.getAttribute('position')
  const normal = geometry?.getAttribute('normal')
  if (!position || !normal) return null
  for (let at = 0; at < position.count; at++) {
    const x = position.getX(at)
    const y = position.getY(at) - tall * 0.6
    const z = position.getZ(at)
    const long = Math.hypot(x, y, z)
    if (Math.hypot(x, z) > TRUNK + 0.01) normal.setXYZ(at, x / long, y / long, z / long)
  }
  return geometry
}

const CELLS = 4
const cellOf = (at: number) => Math.min(CELLS - 1, Math.floor(at / (STREET_SIZE / CELLS)))

/** Groups the trees by their kind and the part of the city that they are in. */
function grovesOf(trees: readonly Tree[]): Map<string, Tree[]> {
  const groves = new Map<string, Tree[]>()
  for (const tree of trees) {
    const key = `${tree.kind} ${cellOf(tree.x)} ${cellOf(tree.z)}`
    const grove = groves.get(key)
    if (grove) grove.push(tree)
    else groves.set(key, [tree])
  }
  return groves
}

/** Plants all the trees; returns how many triangles they have. */
export function plantTrees(group: Group, trees: readonly Tree[], material: Material): number {
  const models = new Map([...new Set(trees.map(({ kind }) => kind))].map((kind) => [kind, treeGeometry(kind)]))
  const place = new Matrix4()
  const size = new Vector3()
  let triangles = 0
  for (const grove of grovesOf(trees).values()) {
    const model = grove[0] && models.get(grove[0].kind)
    if (!model) continue
    const mesh = new InstancedMesh(model, material, grove.length)
    for (const [at, { x, z, turn, scale }] of grove.entries())
      mesh.setMatrixAt(at, place.makeRotationY(turn).scale(size.setScalar(scale)).setPosition(x, 0, z))
    mesh.computeBoundingSphere()
    mesh.castShadow = mesh.receiveShadow = true
    mesh.matrixAutoUpdate = false
    group.add(mesh)
    triangles += (grove.length * model.getAttribute('position').count) / 3
  }
  return triangles
}
