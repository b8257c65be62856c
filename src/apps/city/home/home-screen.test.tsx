/*
 * Draws the home screen alone, with the deeds passed in as props and each network request failing
 * with status 503. Checks where the list of cities stands once the deeds are read, and how a typed
 * plot number is understood.
 */
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { useRequest as answerRequests } from '#common/request.ts'
import type { Read } from '#ui/use-read.ts'
import { keyOfSummary } from '../saves/device/copy.ts'
import type { CityDeed } from './deeds.ts'
import { HomeScreen } from './home-screen.tsx'

let putBack = () => {}
beforeEach(() => {
  putBack = answerRequests(async () => new Response('{}', { status: 503 }))
})
afterEach(() => {
  // Unmounts the screen first, so that it can't send requests once the made-up answers are gone.
  cleanup()
  putBack()
  localStorage.clear()
})

const LOADING: Read<CityDeed[]> = { state: 'loading', data: undefined, error: null, reading: true, again: () => {} }
const there = (count: number): Read<CityDeed[]> => ({
  ...LOADING,
  state: 'there',
  data: Array.from({ length: count }, (_, at) => ({ parcel: `${at}.1` })),
  reading: false,
})

// Three deeds are still within FEW; four are one too many.
test.each([
  ['stays in its place when a few deeds are read', 3, 'Your cities'],
  ['moves below the nation when many deeds are read', 4, 'Your nation'],
])('the list of cities %s', (_, count, firstThen) => {
  // Marks plot 0.1, the first that there() makes, as played here. Otherwise even four deeds would
  // leave the cities on top.
  localStorage.setItem(keyOfSummary('0.1'), '{"name":"Hart Field","era":0}')
  const home = (deeds: Read<CityDeed[]>) => (
    <HomeScreen me={null} deeds={deeds} noIdentity={null} error="" status={null} onOpen={() => {}} />
  )
  const first = () => screen.getAllByRole('heading', { name: /^Your (cities|nation)/ })[0]?.textContent
  const { rerender } = render(home(LOADING))
  expect(first()).toMatch('Your cities')
  const cities = screen.getByRole('heading', { name: /^Your cities/ })
  rerender(home(there(count)))
  expect(first()).toMatch(firstThen)
  // toBe compares the element itself, so this fails if the list is built anew instead of moved, as
  // it would be without its key.
  expect(screen.getByRole('heading', { name: /^Your cities/ })).toBe(cities)
})

test.each(['170,1', '١٧٠٫١'])(
  'a plot is also found by “%s”, because some number pads have no point, and some only Arabic digits',
  (typed) => {
    const onOpen = vi.fn()
    render(<HomeScreen me={null} deeds={LOADING} noIdentity={null} error="" status={null} onOpen={onOpen} />)
    fireEvent.change(screen.getByLabelText("A plot's number to visit"), { target: { value: typed } })
    fireEvent.click(screen.getByRole('button', { name: 'Visit' }))
    expect(onOpen.mock.calls[0]?.[0]).toBe('170.1')
  },
)
