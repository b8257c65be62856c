/*
 * Checks how a foe's picture turns into the pose of its 3D figure, and which foes are picked to be
 * shown. The poses depend on the picture before as well as on the present one, so each case
 * supplies both.
 */
import { expect, test } from 'vitest'
import { pickNearest } from './figures.ts'
import { foePose } from './pose.ts'

const walked = { kind: 'walk', i: 1 }
/**
 * The two fight cases differ only in the picture before: a swing is expected after `i` 2, but none
 * after `i` 3.
 */
const cases = [
  // The name of the foe's picture, the picture before, whether the foe moves and is a soldier; then the expected pose.
  ['e-beard-walk-2', walked, true, false, { anim: 'walk', facesPlayer: false, mood: '' }],
  ['e-bald-rage-walk-2', walked, true, false, { anim: 'run', mood: 'hurt' }],
  ['e-beard-fight-3', { kind: 'fight', i: 2 }, false, false, { fight: true, act: 'swing', facesPlayer: true }],
  ['e-beard-fight-3', { kind: 'fight', i: 3 }, false, false, { fight: true }],
  ['e-gray-fire-1', { kind: 'aim', i: 1 }, false, true, { weapon: 'rifle', act: 'shot' }],
  ['e-beard-throw-2', { kind: 'throw', i: 1 }, false, false, { anim: 'lift' }],
  ['e-beard-throw-4', { kind: 'throw', i: 3 }, false, false, { anim: 'stand', fight: true, act: 'swing' }],
  ['e-gray-b-hit-8', { kind: 'hit', i: 7 }, false, false, { anim: 'down', mood: 'ko' }],
  ['e-bald-torch-4', { kind: 'torch', i: 3 }, true, false, { anim: 'run', isHurt: true }],
] as const
test.each(cases)(
  'a foe takes the right pose for the picture %s after %o',
  (frame, before, isMoving, isSoldier, does) => {
    const pose = foePose(frame, before, isMoving, isSoldier)
    expect(pose).toMatchObject(does)
    // `toMatchObject` ignores properties that a case doesn't list, so this line makes sure that no
    // act begins where none is expected.
    expect(pose.act).toBe('act' in does ? does.act : undefined)
  },
)

test('at most 24 figures are shown, and one that is already shown is preferred', () => {
  const foes = Array.from({ length: 30 }, (_, at) => ({ x: 3 * at, z: 0 }))
  expect(pickNearest(foes, () => false, { x: 0, z: 0 }).size).toBe(24)
  // Both foes are about 80 units away: too far to be newly picked (70), but near enough to stay
  // (95).
  const near = { x: 80, z: 0 }
  const far = { x: 80, z: 1 }
  expect([...pickNearest([near, far], (foe) => foe === far, { x: 0, z: 0 })]).toEqual([far])
})
