import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { Search } from './search.tsx'

test('a recovery phrase that is pasted into a search goes nowhere', () => {
  const onChange = vi.fn()
  render(<Search label="Search the market" value="" onChange={onChange} />)
  const field = screen.getByRole('searchbox')
  const sentences = [
    'a blue bowl with white dots that holds a litre, for my soup',
    'what does the blue light near the charging port mean when flashing',
  ]
  for (const value of [`${'abandon '.repeat(11)}about`, ...sentences]) fireEvent.change(field, { target: { value } })
  expect(onChange.mock.calls.flat()).toEqual(['', ...sentences])
})
