/*
 * Renders the bar with a stubbed arms controller and a fight layer that arrives only after ten
 * seconds, all on fake timers. The stub's `listen` hands the bar's listener back to the test,
 * which then plays the part of the fight and reads health and face from the bar's data attributes.
 * The steps build on each other, so their order matters.
 */
import { act, cleanup, render } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import type { ArmsController, ArmsState } from '../../first-person/mount-arms.ts'
import type { FightLayer, TallyReason } from '../fight-layer.ts'
import { ArmsBar } from './arms-bar.tsx'
import type { FightTally } from './overlay.ts'

afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

const ARMS: ArmsState = { weapon: 'fists', name: 'Fists', up: true, ammo: null, ammoKind: null, max: null }
const TALLY: FightTally = { hp: 100, kos: 0, downs: 0, hits: 0, down: false, fights: true }

test('the status bar follows a fight that loads late, and its face shows how the player is doing', () => {
  vi.useFakeTimers()
  const root = { current: document.createElement('div') }
  const bar = vi.fn()
  const fightRef: { current: FightLayer | null } = { current: null }
  const props = { root, armsRef: { current: { bar } as unknown as ArmsController }, fightRef, on: true }
  const { container, rerender, unmount } = render(<ArmsBar {...props} arms={null} />)
  // Without arms the bar draws nothing but already reserves its room. The detached element has no
  // size, so the height comes from the fallback of 640 by 480.
  expect([container.innerHTML, root.current.className, root.current.style.getPropertyValue('--bar')]).toEqual([
    ...['', 'battle-on', '58px'],
  ])
  rerender(<ArmsBar {...props} arms={ARMS} />)
  expect(bar.mock.calls).toEqual([[true]])

  // Ten seconds are about 40 looks, short of the 120 after which the bar gives up.
  act(() => vi.advanceTimersByTime(10_000))
  let tell = (_tally: FightTally, _reason: TallyReason) => {}
  const listen = (listener: typeof tell) => {
    tell = listener
    return () => {}
  }
  fightRef.current = { status: () => ({ ...TALLY, hp: 80.4 }), listen } as unknown as FightLayer
  act(() => vi.advanceTimersByTime(250))
  const shown = () => {
    // The face changes only in an animation frame, so one has to pass before reading.
    act(() => vi.advanceTimersByTime(50))
    const { health, face } = container.querySelector<HTMLElement>('.maze-bar')?.dataset ?? {}
    return [health, face]
  }
  expect(shown()[0]).toBe('80')
  act(() => tell({ ...TALLY, hp: 60 }, 'hurt'))
  expect(shown()).toEqual(['60', 'face-ouch'])
  // No reason is given here: the dead face follows from the tally alone.
  act(() => tell({ ...TALLY, hp: 0, down: true }, null))
  expect(shown()).toEqual(['0', 'face-dead'])
  unmount()
  expect([root.current.className, bar.mock.calls.at(-1)]).toEqual(['', [false]])
})
