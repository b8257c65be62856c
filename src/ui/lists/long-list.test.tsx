// @vitest-environment happy-dom
import { render } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { LongList } from './long-list.tsx'

function elementsOf(rows: number): number {
  const items = Array.from({ length: rows }, (_, n) => `row ${n}`)
  const { container, unmount } = render(
    <LongList label="Rows" items={items} keyOf={(item) => item} height={60}>
      {(item) => <b>{item}</b>}
    </LongList>,
  )
  const { length } = container.querySelectorAll('*')
  unmount()
  return length
}

test('5,000 rows take no more page elements than 50', () => {
  // The simulated page has no layout, so every height would be 0.
  vi.spyOn(HTMLElement.prototype, 'offsetHeight', 'get').mockReturnValue(60)
  const few = elementsOf(50)
  expect(few).toBeGreaterThan(10)
  expect(elementsOf(5_000)).toBe(few)
})
