// @vitest-environment happy-dom
import { type Group, Scene, type Sprite } from 'three'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { useRequest } from '#common/request.ts'
import { defaultAvatarLook } from '../looks/default-look.ts'
import { Sheet } from '../pixels/sheet.ts'
import type { WorldPerson } from '../rooms/people.ts'
import { layOutLabel } from './label-layout.ts'
import { createPeopleLayer } from './people-layer.ts'
import { pictureOf } from './pictures.ts'

/**
 * Stands in for a canvas context. Reading a property gives a function that returns the pen again,
 * so chained calls work, and `measureText` gives every text a width of 100. The `set` trap has to
 * return true, because a falsy answer makes an assignment throw in strict mode.
 */
const pen = new Proxy(
  {},
  { get: (_, name) => (name === 'measureText' ? () => ({ width: 100 }) : () => pen), set: () => true },
)

beforeEach(() => {
  // The layer reads `performance.now()` for its own limits, so that clock must be faked together
  // with the timers.
  vi.useFakeTimers({ toFake: ['performance', 'setTimeout', 'Date'] })
  // Without a loaded sheet, `badge` returns null, and `ready` giving null means that no label is
  // drawn again halfway through a test.
  vi.spyOn(Sheet.prototype, 'picture').mockReturnValue(null)
  vi.spyOn(Sheet.prototype, 'ready').mockResolvedValue(null)
  vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockReturnValue(pen as never)
})
afterEach(() => {
  vi.useRealTimers()
})

const BOB: WorldPerson = {
  id: 'bob',
  x: 0,
  y: 0,
  z: 0,
  yaw: 0,
  anim: 'stand',
  name: 'Bob',
  number: 12,
  pfp: null,
  fight: false,
  hp: 100,
  weapon: '',
  level: null,
  look: null,
}

function open() {
  const scene = new Scene()
  const people = createPeopleLayer(scene)
  const tell = (news: Partial<WorldPerson> = {}) => people.people([{ ...BOB, ...news }])
  // Looks Bob up anew at each call, since a changed look replaces his group.
  const bob = () => scene.getObjectByName('person') as Group
  // The name's label comes first, because a frame makes it before a bubble or a health bar.
  const labels = () => bob().children.filter((one) => (one as Sprite).isSprite && one.name !== 'hero')
  return { scene, people, tell, bob, labels }
}

test('a player who is missing from the news only disappears after 2.5 seconds', () => {
  const { people, tell } = open()
  tell()
  vi.advanceTimersByTime(2000)
  // Only a new list makes the layer look for people who are gone, so an empty one is sent after
  // each wait. 2000 ms is within the limit of 2500, 2600 ms is beyond it.
  people.people([])
  expect(people.count).toBe(1)
  vi.advanceTimersByTime(600)
  people.people([])
  expect(people.count).toBe(0)
})

test('players move smoothly to a new place, but jump if it is far away', () => {
  const { people, tell, bob } = open()
  tell()
  tell({ x: 11 })
  people.tick(1 / 60)
  // One frame covers 1 - exp(-10 / 60) = 0.1535 of the way. A distance of 11 is still below the
  // jump limit of 12.
  expect(bob().position.x).toBeCloseTo(11 * 0.1535, 2)
  tell({ x: 30 })
  // From about 1.7 to 30 is more than 12, so `update` itself sets the place, before any frame.
  expect(bob().position.x).toBe(30)
})

test('players turn the shorter way round', () => {
  const { people, tell, bob } = open()
  tell({ yaw: 3.1 })
  tell({ yaw: -3.1 })
  people.tick(1 / 60)
  // The plain difference is -6.2. A full turn added to it gives 0.083, the short way across half a
  // turn.
  expect(bob().rotation.y).toBeCloseTo(3.1 + 0.083 * 0.1535, 3)
})

test('a player who changes their look stays where they are', () => {
  const { people, tell, bob } = open()
  tell()
  tell({ x: 5 })
  people.tick(1 / 60)
  const { x } = bob().position
  const before = bob()
  const look = defaultAvatarLook('bob')
  tell({ x: 5, look })
  expect([bob() === before, bob().position.x, people.count]).toEqual([false, x, 1])
  const dressed = bob()
  // The copy is another object with the same content. `wears` then compares the JSON, so the
  // figure is kept.
  tell({ x: 5, look: { ...look } })
  expect(bob()).toBe(dressed)
})

test('a speech bubble of 50 letters stays for 9 seconds', () => {
  const { people, tell, labels } = open()
  tell()
  people.say('bob', 'x'.repeat(50))
  // The time is 6000 + 60 * 50 = 9000 ms and counts from `say`, not from the frame that draws the
  // bubble. The two checks are at 8990 and 9010 ms.
  vi.advanceTimersByTime(8990)
  people.tick(0.1)
  expect(labels()).toHaveLength(2)
  vi.advanceTimersByTime(20)
  people.tick(0.1)
  expect(labels()).toHaveLength(1)
})

test('labels grow with the distance, up to five times', () => {
  const { people, tell, labels } = open()
  tell()
  const size = () => labels()[0]?.scale.y ?? 0
  // At 6 units the growth is 1, at 36 it is 36 / 12 = 3, and at 100 it would be 8.3 but stops at
  // 5.
  people.tick(0.1, { x: 6, y: 0, z: 0 })
  const near = size()
  people.tick(0.1, { x: 36, y: 0, z: 0 })
  expect(size() / near).toBeCloseTo(3)
  people.tick(0.1, { x: 100, y: 0, z: 0 })
  expect(size() / near).toBeCloseTo(5)
})

test('in a crowd, a name right behind a nearer one is hidden', () => {
  const { scene, people } = open()
  // Seen from the camera, the first two directions lie on either side of half a turn, near pi and
  // near -pi. They are only 0.009 radians apart if the difference wraps round. The third is about
  // 0.39 away.
  const at = [
    ['near', 0, -20],
    ['behind', -0.2, -22],
    ['beside', 9, -22],
  ] as const
  people.people(at.map(([id, x, z]) => ({ ...BOB, id, x, z })))
  vi.advanceTimersByTime(500)
  // A frame sets the labels' visibility before it compares the names, so a hidden name shows its
  // effect one frame later.
  for (let frame = 0; frame < 4; frame++) people.tick(0.1, { x: 0, y: 1.6, z: 0 })
  const named = (scene.getObjectByName('people') as Group).children
    .filter(({ name }) => name === 'person')
    .map(({ children }) => children.find((one) => (one as Sprite).isSprite && one.name !== 'hero')?.visible)
  expect(named).toEqual([true, false, true])
})

test('a fighter has a health bar, which is only drawn again when its number changes', () => {
  const { people, tell, labels } = open()
  const bar = () => {
    people.tick(0.1)
    return labels()[1]
  }
  // Both 57.4 and 57.2 round to 57, so the same sprite has to stay.
  tell({ fight: true, hp: 57.4 })
  const first = bar()
  tell({ fight: true, hp: 57.2 })
  expect(bar()).toBe(first)
  tell({ fight: true, hp: 30 })
  expect(bar()).not.toBe(first)
  tell()
  expect(bar()).toBeUndefined()
})

test('a shot can hit players where they are seen, and they are lower when they crouch', () => {
  const { people, tell } = open()
  // The height of 1.4 belongs to `crouch`, so the gesture must first be split from the move.
  // Somebody standing would be 1.72 tall.
  tell({ anim: 'emotecrouch', fight: true, hp: 40 })
  people.tick(0.1)
  expect(people.targets()).toEqual([
    { id: 'bob', x: 0, y: 0, z: 0, tall: 1.4, fight: true, hp: 40, down: false, name: 'Bob', number: 12 },
  ])
})

describe('a label', () => {
  const style = { size: 40, pad: 14, maxW: 900, hasPicture: false, badge: null }
  const widthOf = (text: string) => 20 * text.length

  test('breaks a very long word into lines', () => {
    const { lines, width } = layOutLabel(`hi ${'W'.repeat(200)}`, style, widthOf)
    // At 20 pixels a letter, 45 letters fill 900 pixels, and 200 = 4 * 45 + 20. The width is 900
    // plus a pad of 14 on both sides.
    expect(lines.map(({ length }) => length)).toEqual([2, 45, 45, 45, 45, 20])
    expect(width).toBe(928)
  })

  test('has room for a face and a badge', () => {
    const layout = layOutLabel('Ann', { ...style, hasPicture: true, badge: 2 }, widthOf)
    // The height is 50 + 22.4 = 72.4 before rounding up. The badge is computed from the unrounded
    // value: 72.4 - 8 = 64.4 high, twice that wide, and it begins at 75.4 + 60 + 7.
    expect(layout).toMatchObject({ height: 73, picture: 62, text: 75.4, badge: { x: 142.4, h: 64.4, w: 128.8 } })
  })
})

test('a face that could not be loaded is asked for again', async () => {
  const asked = vi.fn(async () => new Response(null, { status: 503 }))
  const putBack = useRequest(asked)
  vi.stubGlobal(
    'Image',
    class {
      decode = () => Promise.reject(new Error('no picture'))
    },
  )
  // The calls run one after the other, so the second cannot share a request that is still pending.
  // Two requests show that the failure was not kept.
  for (let i = 0; i < 2; i++) expect(await pictureOf('https://faces.example/ann')).toBeNull()
  expect(asked).toHaveBeenCalledTimes(2)
  putBack()
  vi.unstubAllGlobals()
})
