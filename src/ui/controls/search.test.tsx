import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { Search } from './search.tsx'

test('a recovery phrase that is pasted into a search goes nowhere', () => {
  const onChange = vi.fn()
  render(<Search label="Search the market" value="" onChange={onChange} />)
  const field = screen.getByRole('searchbox')
  for (const value of [`${'abandon '.repeat(11)}about`, 'a blue bowl with white dots that holds a litre, for my soup'])
    fireEvent.change(field, { target: { value } })
  expect(onChange.mock.calls).toEqual([[''], ['a blue bowl with white dots that holds a litre, for my soup']])
})
