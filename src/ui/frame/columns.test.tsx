// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { Columns } from './columns.tsx'

afterEach(cleanup)

const letters = (opened: string | null) => (
  <Columns
    here={opened ? 'middle' : 'side'}
    opened={opened}
    side={['Tea', 'Rain'].map((name) => (
      <button key={name} type="button">
        {name}
      </button>
    ))}
    middle={<h2>About {opened ?? 'letters'}</h2>}
  />
)

test('the keyboard focus follows each item that is opened, and returns to the list at the end', () => {
  const { rerender } = render(letters(null))
  for (const name of ['Tea', 'Rain']) {
    screen.getByRole('button', { name }).focus()
    rerender(letters(name))
    expect(document.activeElement?.textContent).toBe(`About ${name}`)
  }
  rerender(letters(null))
  expect(document.activeElement?.textContent).toBe('Rain')
})
