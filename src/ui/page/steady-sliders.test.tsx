import { fireEvent, render, screen } from '@testing-library/react'
import { useState } from 'react'
import { expect, test } from 'vitest'
import { steadySliders } from './steady-sliders.ts'

function Tax() {
  const [rate, setRate] = useState(9)
  return <input type="range" aria-label={`${rate}%`} value={rate} onChange={({ target }) => setRate(+target.value)} />
}

test('a slider gets its old value back if the finger on it only scrolls the page', () => {
  steadySliders()
  render(<Tax />)
  const slider = screen.getByRole('slider')
  fireEvent.pointerDown(slider)
  fireEvent.change(slider, { target: { value: 17 } })
  fireEvent.pointerUp(slider)
  expect(slider.getAttribute('aria-label')).toBe('17%')
  fireEvent.pointerDown(slider)
  fireEvent.change(slider, { target: { value: 3 } })
  fireEvent.pointerCancel(slider)
  expect(slider.getAttribute('aria-label')).toBe('17%')
})
