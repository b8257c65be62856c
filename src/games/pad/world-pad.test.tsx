/*
 * Renders the pad and presses its buttons as a finger and as a keyboard would, counting the calls
 * and reading the labels. The steps build on each other, since one rendered pad is used
 * throughout.
 */
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { readStored } from '#common/storage/storage.ts'
import { WorldPad } from './world-pad.tsx'

test('a button of the pad acts once, whether it is pressed by a finger or a key', () => {
  const onJump = vi.fn()
  const onUse = vi.fn()
  const props = { onJump, onUse, crouched: false, onCrouch: vi.fn(), onEmote: vi.fn() }
  const { rerender } = render(<WorldPad {...props} canUse={false} />)
  const button = (name: string) => screen.getByRole<HTMLButtonElement>('button', { name })
  fireEvent.pointerDown(button('Jump'))
  expect(onJump).toHaveBeenCalledTimes(1)
  // After a finger's press, the browser also sends a click. On iPhones before iOS 18.2, the click is a plain
  // `MouseEvent`, as here.
  fireEvent.click(button('Jump'), { detail: 1 })
  expect(onJump).toHaveBeenCalledTimes(1)
  // This click has a `detail` of 0, like one from a key, so it counts as a press.
  fireEvent.click(button('Jump'))
  expect(onJump).toHaveBeenCalledTimes(2)

  fireEvent.pointerDown(button('Use'))
  // The six are Jump, Crouch, Use, Emote, Sound and Music; Board is absent without `onBoard`.
  expect([onUse.mock.calls.length, button('Use').disabled, screen.getAllByRole('button').length]).toEqual([0, true, 6])
  rerender(<WorldPad {...props} onBoard={vi.fn()} board />)
  expect(screen.getAllByRole('button', { pressed: true }).map((one) => one.textContent)).toEqual(['Board'])

  fireEvent.pointerDown(button('Music'))
  fireEvent.pointerDown(button('Sound'))
  // The sound button is now found as "Muted", because its text changes with its state.
  expect([readStored('world.music'), button('Music').title, button('Muted').title]).toEqual([
    'on',
    'Music on (N)',
    'Sound off: press for sound',
  ])
})
