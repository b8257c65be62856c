import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { Told } from './told.tsx'

test.each([
  ['good', 1],
  ['bad', 0],
] as const)('the next press clears %s news %i times', (tone, cleared) => {
  const onClear = vi.fn()
  render(
    <>
      <button type="button">Elsewhere</button>
      <Told tone={tone} text="Listed." onClear={onClear} />
    </>,
  )
  fireEvent.click(screen.getByRole('button', { name: 'Elsewhere' }))
  expect(onClear).toHaveBeenCalledTimes(cleared)
})
