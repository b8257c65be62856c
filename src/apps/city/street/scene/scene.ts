// The city that a walker sees. It is built once, from the city's state at that moment.
import { type DataArrayTexture, DoubleSide, Group, Mesh, MeshBasicMaterial, MeshLambertMaterial } from 'three'
import type { Spot } from '../../map/projection.ts'
import type { CityPlot } from '../../sim/ground/plot.ts'
import { CITY_W, TERRAIN_WATER } from '../../sim/rules/map.ts'
import type { CityBuilding, CityState } from '../../sim/state.ts'
import { addFronts } from '../fronts/fronts.ts'
import { STREET_TILE, StreetMeshBuilder } from '../mesh/mesh-builder.ts'
import { MeshIsoPen } from '../mesh/mesh-pen.ts'
import { surfaceTexture, withSurfaces } from '../mesh/surfaces.ts'
import { streetBuilding, wallsOf } from './buildings.ts'
import { buildGround, buildingOn, buildNature, type Site } from './ground.ts'
import { Obstacles } from './obstacles.ts'
import { placeName, type StreetStart, streetStart } from './places.ts'
import { planter, plantTrees } from './trees.ts'
import { yardExtras } from './yards.ts'

interface StreetScene {
  readonly group: Group
  readonly obstacles: Obstacles
  readonly start: StreetStart
  /** Where a tile is, such as "On the road", and which building stands on it. */
  placeAt(x: number, y: number): string
  buildingOn(x: number, y: number): CityBuilding | undefined
  readonly triangles: number
  readonly parts: { readonly ground: number; readonly nature: number; readonly buildings: number }
}

/** Draws marks in front of the surface that they lie on. */
const ON_TOP = { polygonOffset: true, polygonOffsetFactor: -2, polygonOffsetUnits: -4 } as const
const LOOK = { vertexColors: true, side: DoubleSide } as const
const WATER_LEVEL = -0.45

export function buildStreetScene(state: CityState, plot: CityPlot, near: Spot | null): StreetScene {
  const builder = new StreetMeshBuilder()
  const obstacles = new Obstacles()
  const trees: Parameters<typeof planter>[0] = []
  const site: Site = { state, builder, obstacles, plant: planter(trees, obstacles) }
  const group = new Group()

  buildGround(site, plot)
  const ground = builder.count
  buildNature(site, plot)
  const nature = builder.count - ground
  for (const building of state.buildings) {
    const pen = new MeshIsoPen(builder, building.x, building.y, building.state === 'empty', wallsOf(building, state))
    streetBuilding(pen, building, state)
    for (const foot of pen.feet) obstacles.add(foot)
    addFronts(site, building, pen)
    yardExtras(site, building)
  }
  const surfaces = surfaceTexture()
  const solid = withSurfaces(new MeshLambertMaterial(LOOK), surfaces)
  const materials = {
    solid,
    decal: withSurfaces(new MeshLambertMaterial({ ...LOOK, ...ON_TOP }), surfaces),
    glow: withSurfaces(new MeshBasicMaterial({ ...LOOK, ...ON_TOP }), surfaces, false),
  }
  for (const name of ['solid', 'decal', 'glow'] as const) {
    const geometry = builder.geometry(name)
    if (!geometry) continue
    const mesh = new Mesh(geometry, materials[name])
    mesh.castShadow = name === 'solid'
    mesh.receiveShadow = name !== 'glow'
    mesh.matrixAutoUpdate = false
    group.add(mesh)
  }
  const treeTriangles = plantTrees(group, trees, solid)
  const water = waterSurface(state, surfaces)
  if (water) group.add(water)

  return {
    group,
    obstacles,
    start: streetStart(state, near),
    triangles: builder.count + treeTriangles,
    parts: { ground, nature: nature + treeTriangles, buildings: builder.count - ground - nature },
    placeAt: (x, y) => placeName(state, x, y),
    buildingOn: (x, y) => buildingOn(state, x, y),
  }
}

function waterSurface({ terrain }: CityState, surfaces: DataArrayTexture): Mesh | null {
  const builder = new StreetMeshBuilder()
  builder.surface = 'water'
  for (const [cell, ground] of terrain.entries()) {
    if (ground !== TERRAIN_WATER) continue
    const x = (cell % CITY_W) * STREET_TILE
    const z = Math.floor(cell / CITY_W) * STREET_TILE
    builder.flat('solid', [x, z, x + STREET_TILE, z + STREET_TILE], WATER_LEVEL, [46, 107, 158])
  }
  const geometry = builder.geometry('solid')
  if (!geometry) return null
  const material = new MeshLambertMaterial({ ...LOOK, transparent: true, opacity: 0.82 })
  const mesh = new Mesh(geometry, withSurfaces(material, surfaces))
  mesh.receiveShadow = true
  return mesh
}
