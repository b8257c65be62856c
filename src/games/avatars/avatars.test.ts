import { Triangle, Vector3 } from 'three'
import { expect, test } from 'vitest'
import { type AvatarLook, normalizeAvatarLook } from '../looks/avatar-look.ts'
import * as choices from '../looks/choices.ts'
import { HEEL, TOE } from './body/legs.ts'
import { bodyGeometry } from './figure-geometry.ts'
import { figureFrame, makeBones, placeOf } from './frame.ts'
import { chargeModel } from './held/charges.ts'
import { HELD_IDS, heldItemModel } from './held/held-item.ts'
import { SURFACES } from './material.ts'
import { bendBones } from './pose/bend-bones.ts'
import { createMover, type PoseState } from './pose/mover.ts'
import { fewerTriangles } from './solids/fewer.ts'

/** The joints of a person, without a body. `go` plays a state for `ms` milliseconds. */
function person(look: Partial<AvatarLook> = {}) {
  const frame = figureFrame(normalizeAvatarLook(look))
  const bones = makeBones(frame)
  const mover = createMover()
  let now = 0
  const go = (state: PoseState, ms: number, each = () => {}) => {
    for (const end = now + ms; now < end; now += 10) {
      mover.move(state, now, frame)
      bendBones(bones, mover.pose, frame)
      bones.hips.updateMatrixWorld(true)
      each()
    }
  }
  return { frame, bones, mover, go, now: () => now }
}

const BODIES: readonly Partial<AvatarLook>[] = [
  { body: 'm' },
  { body: 'f' },
  { body: 'm', height: 't', build: 'broad' },
  { body: 'f', height: 's', build: 'slim' },
]

test('from some steps away a body has half the triangles, the same outline and the same face', () => {
  for (const look of BODIES) {
    const { frame, bones } = person(look)
    const whole = bodyGeometry(normalizeAvatarLook(look), frame, bones)
    const fewer = fewerTriangles(whole, 0.03, SURFACES.face)
    const measure = ({ index }: typeof whole) => {
      const place = whole.getAttribute('position')
      const surface = whole.getAttribute('surface')
      const corners = [...(index?.array ?? [])]
      const heights = corners.map((at) => place.getY(at))
      return {
        all: corners.length,
        face: corners.filter((at) => surface.getX(at) === SURFACES.face).length,
        high: heights.reduce((most, one) => Math.max(most, one)),
      }
    }
    const before = measure(whole)
    const after = measure(fewer)
    expect(after.all / before.all).toBeLessThan(0.5)
    expect(after.face).toBe(before.face)
    expect(Math.abs(after.high - before.high)).toBeLessThan(0.03)
  }
})

test('every weapon for two hands has both hands on it, also when it strikes', () => {
  const twoHanded = ['spear', 'shotgun', 'smg', 'rifle', 'sniper', 'crossbow', 'minigun', 'flamethrower', 'launcher']
  for (const weapon of [...twoHanded, 'rpg', 'chainsaw', 'pistol'])
    for (const look of BODIES) {
      const { frame, bones, mover, go, now } = person(look)
      const item = heldItemModel(weapon)
      const position = item?.getAttribute('position')
      const index = item?.getIndex()
      if (!position || !index) throw new Error(`There is no ${weapon}.`)
      const triangle = new Triangle()
      const nearest = new Vector3()
      const gap = () => {
        const hand = new Vector3(0, -frame.foreL - 0.045 * frame.k, 0.005).applyMatrix4(bones.elbowL.matrixWorld)
        bones.hand.worldToLocal(hand)
        let least = Number.POSITIVE_INFINITY
        for (let at = 0; at < index.count; at += 3) {
          triangle.setFromAttributeAndIndices(position, index.getX(at), index.getX(at + 1), index.getX(at + 2))
          least = Math.min(least, triangle.closestPointToPoint(hand, nearest).distanceTo(hand))
        }
        return least
      }
      go({ fight: true, weapon }, 1500)
      // About the radius of a hand.
      expect.soft(gap(), `${weapon}, ${JSON.stringify(look)}`).toBeLessThan(0.08)
      mover.act(now(), weapon === 'spear' ? 'swing' : 'shot')
      go({ fight: true, weapon }, 70)
      expect.soft(gap(), `${weapon} used, ${JSON.stringify(look)}`).toBeLessThan(0.11)
    }
})

test('no foot sinks into the floor', () => {
  const states = ['stand', 'walk', 'run', 'crouch', 'sit', 'jump', 'lift', 'emotewalk'].flatMap((anim) => [
    { anim },
    { anim, fight: true, weapon: 'spear' },
  ])
  for (const look of BODIES)
    for (const state of states) {
      const { frame, bones, mover, go, now } = person(look)
      const point = new Vector3()
      let lowest = 0
      const watch = () => {
        for (const knee of [bones.kneeL, bones.kneeR])
          for (const end of [HEEL, TOE]) {
            point.set(0, -frame.shinL - frame.footH, end * frame.k).applyMatrix4(knee.matrixWorld)
            lowest = Math.min(lowest, point.y)
          }
      }
      go(state, 1500, watch)
      mover.act(now(), 'swing')
      go(state, 500, watch)
      expect.soft(lowest, JSON.stringify(state)).toBeGreaterThan(-0.005)
    }
})

test.each([
  [{ fight: true, weapon: 'rifle' }, 'rifle'],
  [{ fight: true, weapon: 'fists' }, ''],
  [{ fight: true, weapon: 'rifle', anim: 'crouch' }, 'rifle'],
  [{ weapon: 'rifle' }, ''],
  [{ weapon: '@sip' }, '@sip'],
  [{ weapon: '@carry' }, ''],
  [{ fight: true, weapon: 'constructor' }, 'constructor'],
] as const)('a person in the state %j holds "%s"', (state, held) => {
  const { mover, go } = person()
  go(state, 20)
  expect(mover.held).toBe(held)
})

test('punches alternate between both fists, and the left one begins', () => {
  const { mover, go, now } = person()
  const state = { fight: true }
  go(state, 1000)
  const reach = ['left', 'right', 'left'].map(() => {
    mover.act(now(), 'swing')
    go(state, 150)
    const { elbowL, elbowR } = mover.pose
    const side = elbowL.now > elbowR.now ? 'left' : 'right'
    go(state, 1000)
    return side
  })
  expect(reach).toEqual(['left', 'right', 'left'])
})

test('only a person who was knocked down lies on the ground, and they can get up again', () => {
  const { mover, go } = person()
  const tipped = (anim: string) => {
    go({ anim }, 1500)
    return mover.pose.rootX.now < -1.5
  }
  expect(['emotedown', 'down', 'stand'].map(tipped)).toEqual([false, true, false])
})

const CHOICES = {
  hair: choices.HAIR_STYLES,
  beard: choices.BEARD_STYLES,
  glasses: choices.GLASSES_STYLES,
  hat: choices.HAT_STYLES,
  top: choices.TOP_STYLES,
  bottom: choices.BOTTOM_STYLES,
  shoes: choices.SHOE_STYLES,
}

test('every choice of hair and clothes gives a complete body, the same each time', () => {
  const build = (input: object) => {
    const look = normalizeAvatarLook(input)
    const frame = figureFrame(look)
    return bodyGeometry(look, frame, makeBones(frame)).getAttribute('position').array
  }
  for (const [field, names] of Object.entries(CHOICES))
    for (const id of Object.keys(names)) {
      const points = build({ body: 'f', hat: 'cap', [field]: id })
      expect.soft(points.every(Number.isFinite), `${field} ${id}`).toBe(true)
    }
  expect(build({ hair: 'wavy' })).toEqual(build({ hair: 'wavy' }))
})

test('everything that can be held has a model, and nothing else has one', () => {
  for (const id of HELD_IDS) expect.soft(heldItemModel(id), id).not.toBeNull()
  for (const id of ['', 'fists', '@push', 'toString']) expect.soft(heldItemModel(id), id).toBeNull()
  expect(chargeModel('timebomb', 'laid')?.glowing).toHaveLength(1)
  expect(chargeModel('timebomb', 'flying')).toBeNull()
})

test('the head of a standing body is at the right height', () => {
  const { bones } = person()
  expect(placeOf(bones.head).y).toBeCloseTo(0.89 + 0.08 + 0.43 + 0.06)
})
