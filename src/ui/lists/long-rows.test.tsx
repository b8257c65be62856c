// @vitest-environment happy-dom
import { act, cleanup, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { LongRows } from './long-rows.tsx'
import { Row } from './row.tsx'

/** Tells the list that its end is near: the simulated page has no layout and can't know. */
let comeNear = () => {}
beforeEach(() => {
  vi.stubGlobal(
    'IntersectionObserver',
    class {
      constructor(tell: (seen: { isIntersecting: boolean }[]) => void) {
        comeNear = () => act(() => tell([{ isIntersecting: true }]))
      }
      observe() {}
      disconnect() {
        comeNear = () => {}
      }
    },
  )
})
afterEach(() => {
  cleanup()
  vi.unstubAllGlobals()
})

const show = (count: number, from?: number) =>
  render(
    <LongRows label="Chats" items={Array.from({ length: count }, (_, n) => `chat ${n}`)} from={from}>
      {(name) => <Row key={name} title={name} onPress={() => {}} />}
    </LongRows>,
  )
const names = () => screen.getAllByRole('button').map(({ textContent }) => textContent)

test('a list of 200 rows draws more of them as the user scrolls, in order and down to the last', () => {
  show(200)
  const first = names()
  expect(first.length).toBeLessThan(100)
  comeNear()
  expect(names().length).toBeGreaterThan(first.length)
  for (let times = 0; times < 10; times++) comeNear()
  expect(names()).toEqual(Array.from({ length: 200 }, (_, n) => `chat ${n}`))
  // Only the rows are left in the list, so a screen reader counts them right.
  expect(screen.getByRole('list').children).toHaveLength(200)
})

test('a user who comes back to a long list is at the same row again', () => {
  const scrolled = vi.spyOn(Element.prototype, 'scrollIntoView')
  show(1_000, 300)
  expect(document.activeElement?.textContent).toBe('chat 300')
  expect(scrolled.mock.contexts).toEqual([document.activeElement?.closest('li')])
})
