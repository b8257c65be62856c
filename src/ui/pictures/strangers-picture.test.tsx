import { render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { StrangersPicture } from './strangers-picture.tsx'

test('only the start of an endless name stands in for a picture that loads, because all of it would take seconds to lay out', () => {
  render(<StrangersPicture src="./tea.png" alt={'ب'.repeat(50_000)} />)
  expect(screen.getByRole('img').getAttribute('alt')).toHaveLength(1_000)
})
