/*
 * Checks the bar's measurements, its words for screen readers and the order of its faces. The
 * layout and the face are tested as plain functions, and only the words need a rendered bar. The
 * face test passes one state through successive calls, so their order matters.
 */
import { render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { type FaceState, faceOuch, hudFaceFor, newFaceState } from './face.ts'
import { barLayout, hudBarHeight } from './layout.ts'
import { StatusBar, type StatusBarState } from './status-bar.tsx'

test('the status bar fits the size of the view', () => {
  // In turn, 0.14 of the width decides (50.4), then the upper limit of 84, then the lower limit of
  // 44.
  expect([hudBarHeight(360, 640), hudBarHeight(1920, 1080), hudBarHeight(300, 300)]).toEqual([50, 84, 44])
  const none = { armor: false, boost: false }
  const wide = barLayout(800, 64, none)
  expect([wide.pieces.length, wide.scale.toFixed(3)]).toEqual([8, '0.351'])
  const narrow = barLayout(360, 50, none)
  expect([narrow.pieces, narrow.scale.toFixed(3)]).toEqual([['health', 'face', 'weapon', 'ammo'], '0.274'])
  const crowded = barLayout(360, 50, { armor: true, boost: true })
  expect(crowded.pieces).toHaveLength(6)
  // The row with both extra panels is 1382 sheet pixels wide, so it shrinks to the room of 360 -
  // 0.25 * 50 = 347.5.
  expect(crowded.scale * 1382).toBeCloseTo(347.5)
})

test('the status bar says in words what it shows', () => {
  const state: StatusBarState = {
    health: -5,
    armor: 40,
    weapon: 'pistol',
    ammo: 12,
    ammoKind: 'bullets',
    max: null,
    face: 'face-rest',
    boosts: [{ id: 'regen', left: 9 }],
    key: null,
  }
  const words = () => screen.getAllByRole('img').map((one) => one.getAttribute('aria-label'))
  const bar = (change: Partial<StatusBarState>, width: number) => (
    <StatusBar state={{ ...state, ...change }} size={50} width={width} up onWeapon={() => {}} />
  )
  const { rerender } = render(bar({}, 900))
  expect(words()).toEqual(['health -5', 'armor 40; health regen, 9 seconds left', '12 of 200 bullets'])
  // At 360 the shared panel gives way to single ones, and armour of 0 gets none.
  rerender(bar({ weapon: 'axe', ammo: null, ammoKind: null, armor: 0 }, 360))
  expect(words()).toEqual(['health -5', 'health regen, 9 seconds left', 'no ammunition needed'])
  expect(screen.getByRole('button', { name: 'Axe; next weapon' })).toBeTruthy()
})

test('the face in the status bar shows pain and death first, and looks around in peace', () => {
  const face: FaceState = newFaceState()
  // Random numbers fixed at 0.5 make each glance go right and last 0.75 seconds, and each rest
  // after it 3.05.
  const at = (dt: number, health: number, dead = false) => hudFaceFor(face, dt, { health, dead }, () => 0.5)
  faceOuch(face)
  expect([at(0.2, 60), at(0.1, 60, true), at(0.2, 60), at(9, 24)]).toEqual([
    'face-ouch',
    'face-dead',
    'face-hurt-1',
    'face-hurt-3',
  ])
  // The hurt and dead frames before this did not use up the first wait of 2 seconds, so 1.9 still
  // rests and the next 0.2 starts a glance.
  expect([1.9, 0.2, 0.7, 0.1, 3, 0.1].map((dt) => at(dt, 80))).toEqual([
    'face-rest',
    'face-glance-right',
    'face-glance-right',
    'face-rest',
    'face-rest',
    'face-glance-right',
  ])
})
