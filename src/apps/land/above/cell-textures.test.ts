import { expect, test } from 'vitest'
import { cellDistrict, districtCell } from '#games/land/cells.ts'
import { type District, DistrictShape } from '#games/land/district.ts'
import { DistrictStore } from '#games/land/district-store.ts'
import { CellTextures } from './cell-textures.ts'
import { COUNTRY_SIDE } from './country.ts'

/** Returns the biome, flags, town and state of a district, a byte each. */
function texelOf({ cells, side, middle }: CellTextures, x: number, y: number): number[] {
  return [...new Uint8Array(cells.buffer, 4 * ((y + middle) * side + x + middle), 4)]
}

const storeWith = (...districts: object[]): DistrictStore => {
  const store = new DistrictStore()
  store.put(districts.map((fields) => DistrictShape(fields) as District))
  return store
}

test.each([
  [0, 256],
  [1, 256],
  [70_000, 512],
])('with room for district %d, the map is %d cells wide', (height, side) => {
  const land = new CellTextures()
  land.size(height)
  expect(land.side).toBe(side)
})

test('districts stay in their place when the map grows', () => {
  const height = cellDistrict(-3, 2)
  const store = storeWith(
    { height, biome: 'frozen sea', underwater: true, settlementTier: 5 },
    { height: 0, biome: 'Glacier' },
  )
  const land = new CellTextures()
  land.size(100)
  land.put(store, 0, height + 1)
  land.size(70_000)
  expect(texelOf(land, -3, 2)).toEqual([3, 5, 160, 255])
  expect(texelOf(land, 0, 0)).toEqual([0, 4, 0, 255])
})

test('clouds cover the districts that were not read yet, and nothing else', () => {
  const land = new CellTextures()
  land.size(100)
  land.put(storeWith({ height: 4, biome: 'bog' }), 4, 5)
  land.world(10)
  const states = [0, 4, 8, 9, 10, 11].map((height) => {
    const cells = [...Array(49)].map((_, at) => [(at % 7) - 3, Math.floor(at / 7) - 3] as const)
    const [x, y] = cells.find(([cx, cy]) => cellDistrict(cx, cy) === height) ?? [0, 0]
    return texelOf(land, x, y)[3]
  })
  expect(states).toEqual([128, 255, 128, 128, 128, 0])
})

test('from high up, water shows where there is more of it', () => {
  const land = new CellTextures()
  land.size(10_000)
  const heights = Array.from({ length: 10_000 }, (_, height) => height)
  const isWet = (height: number) => districtCell(height).x < 0 && height % 3 === 0
  const store = storeWith(...heights.map((height) => ({ height, biome: 'taiga', underwater: isWet(height) })))
  land.put(store, 0, 10_000)
  const texels = land.country.texels()
  const waterAt = (x: number, y: number) => {
    const square = land.side / COUNTRY_SIDE
    return texels?.[
      4 * (Math.floor((y + land.middle) / square) * COUNTRY_SIDE + Math.floor((x + land.middle) / square))
    ]
  }
  expect(waterAt(-25, 5)).toBeGreaterThan(140)
  expect(waterAt(25, 5)).toBeLessThan(116)
  land.put(store, 0, 10_000)
  expect(land.country.texels()).toBeNull()
})
