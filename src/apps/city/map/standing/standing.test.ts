/*
 * Checks the drawing order, tapping and smoke of what stands on the map, each with small made-up
 * inputs. The first two tests build bare items by hand, holding just a footprint and a picture
 * box, and pass their own solidity check instead of reading a picture. The smoke test places real
 * buildings in a sample city and varies copies of one.
 */
import { expect, test } from 'vitest'
import { openCity, stand } from '../../sim/samples.testing.ts'
import type { CityBuilding } from '../../sim/state.ts'
import type { IsoSprite } from '../sprites/sprite.ts'
import { reorderWideItem, type StandingItem } from './items.ts'
import { pickItem } from './pick.ts'
import { puffInterval, smokes } from './smoke.ts'

const on = (x: number, y: number, w = 1, h = 1) => ({ foot: { x, y, w, h }, left: 0, top: 0, w: 9, h: 9 })

test('an oblong building is drawn after what is behind it and before what is in front', () => {
  const behind = on(10, 9)
  const wide = on(10, 10, 4, 3)
  const front = on(11, 13)
  // Its picture spans 50 to 59 across and that of `wide` 0 to 9. They can't cover each other, so
  // their order may stay as it is.
  const far = { ...on(12, 8), left: 50 }
  const drawn = (items: (typeof wide)[]) => {
    reorderWideItem(items, wide)
    return items
  }
  expect(drawn([wide, behind, far, front])).toEqual([behind, wide, far, front])
  expect(drawn([behind, front, wide])).toEqual([behind, wide, front])
  expect(drawn([far, wide])).toEqual([far, wide])
})

test('a tap hits the frontmost building that is solid at that point', () => {
  const item = (id: number, left: number): StandingItem => {
    const b = { id } as CityBuilding
    return { ...on(0, 0), b, left, top: 0, w: 20, h: 20, depth: id, sp: {} as IsoSprite }
  }
  // Only the left half of each building is solid.
  const isSolid = (_: IsoSprite, x: number) => x >= 0 && x < 10
  const hit = (x: number, slop: number) => pickItem([item(1, 0), item(2, 4)], x, 5, slop, isSolid)?.b?.id
  // Item 1 is solid from 0 to 10 and item 2 from 4 to 14. At 8 both are, and the one later in the
  // list wins. At 16 neither is, but a slop of 3 reaches item 2 at 13.
  expect([hit(2, 0), hit(8, 0), hit(16, 0), hit(16, 3)]).toEqual([1, 2, undefined, 2])
})

test('factories and coal plants smoke, but not without power or in the last era', () => {
  const city = openCity()
  const works = stand(city, 'I2', 1, 1)
  const cases = [works, { ...works, power: 0 }, { ...works, era: 3 as const }, { ...works, z: 7, v: 1 }]
  expect(cases.map(smokes)).toEqual([true, false, false, false])
  expect([stand(city, 'coal', 10, 10), stand(city, 'school', 20, 20)].map(smokes)).toEqual([true, false])
  expect([puffInterval(1, 1), puffInterval(100, 1), puffInterval(100, 0.3)]).toEqual([0.43, 0.825, 1.65])
})
