import { fireEvent, render, screen } from '@testing-library/react'
import { useState } from 'react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Button } from '../controls/button.tsx'
import { Ask } from '../dialogs/ask.tsx'
import { guardSecondTaps } from './second-tap.ts'

const pay = vi.fn()
let end = () => {}
beforeEach(() => {
  pay.mockClear()
  end = guardSecondTaps()
})
afterEach(() => end())

/** "Pay" appears where "Buy" was: as another button, or as the same one with other words. */
function Shop({ isSame }: { isSame: boolean }) {
  const [isAsked, setAsked] = useState(false)
  const buy = () => setAsked(true)
  if (isSame)
    return (
      <Button kind="main" onClick={isAsked ? pay : buy}>
        {isAsked ? 'Pay' : 'Buy'}
      </Button>
    )
  return isAsked ? (
    <p>
      <Button onClick={pay}>Pay</Button>
    </p>
  ) : (
    <Button onClick={buy}>Buy</Button>
  )
}

const tap = (name: string, told = {}) => fireEvent.click(screen.getByText(name), { detail: 1, clientX: 200, ...told })

test.each([true, false])('a double tap on "Buy" does not pay (the same button: %s)', (isSame) => {
  render(<Shop isSame={isSame} />)
  tap('Buy')
  tap('Pay', { clientX: 210 })
  tap('Pay')
  expect(pay).not.toHaveBeenCalled()
  // A key is pressed on purpose, and so is a button at another place.
  tap('Pay', { detail: 0 })
  tap('Pay', { clientX: 20 })
  // A button that was already there at the first tap takes every further tap.
  tap('Pay', { clientX: 20 })
  expect(pay).toHaveBeenCalledTimes(3)
})

test('the second tap of a double tap on "Buy" does not close the question that the first one opened', () => {
  const close = vi.fn()
  const { rerender } = render(<Button>Buy</Button>)
  tap('Buy')
  rerender(<Ask question="Buy it?" yes="Yes" onYes={() => {}} onClose={close} />)
  const backdrop = screen.getByRole('dialog')
  const press = (told = {}) => {
    fireEvent.pointerDown(backdrop)
    fireEvent.click(backdrop, { detail: 1, clientX: 200, ...told })
  }
  press()
  expect(close).not.toHaveBeenCalled()
  press({ clientX: 20 })
  expect(close).toHaveBeenCalledOnce()
})

test('a key that is held down does not pay', () => {
  render(<Shop isSame />)
  tap('Buy', { detail: 0 })
  const hold = (repeat: boolean) => fireEvent.keyDown(screen.getByText('Pay'), { key: 'Enter', repeat })
  expect([hold(true), hold(false)]).toEqual([false, true])
})
