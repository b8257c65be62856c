/*
 * Plays one raid twice through the real hook and battle screen, with the map mocked and a small
 * host in place of the game. Both visits use the same noted raid and fake clock, so the second
 * finds the ticket with less time left. The list of unfiled raids tells whether closing the screen
 * counted as calling the battle off.
 */
import { act, render, renderHook } from '@testing-library/react'
import { type ReactNode, StrictMode } from 'react'
import { expect, test, vi } from 'vitest'
import { grownTown } from '../map/town.testing.ts'
import type { CityGame } from '../play/game.ts'
import type { CityInPlay } from '../saves/city-in-play.ts'
import { noteRaidOut } from './raids-out.ts'
import { unfiledRaids } from './unfiled.ts'
import { useRaids } from './use-raids.tsx'

// This test does not need the map that a battle is shown on.
const map = new Proxy({}, { get: () => () => () => {} })
vi.mock('../map/city-view.ts', () => ({ createCityView: () => map }))

const { city: sim, plot } = grownTown(1)
const army = { militia: 20, archer: 12, brute: 6 }
const ticket = { id: 'a'.repeat(32), edge: 's', seed: 'a', army, issued: 0, expires: 700 } as const
const battle = { target: { name: 'Tamar Bay', sim, plot }, army, era: 1, edge: 's', seed: 'a', ticket } as const
const target = { parcel: '2.0', name: 'Tamar Bay', dx: 0, dy: 1, here: false, stakes: true }

/** Sends the army out from the city's screen, and shows the battle for this many milliseconds. */
async function raidFor(ms: number) {
  const said: string[] = []
  let over: ReactNode = null
  const host = {
    city: { parcel: '1.0', sim } as CityInPlay,
    act: () => true,
    tell: () => {},
    save: async () => null,
    show: (text: string) => said.push(text),
    open: (draw: ((game: CityGame) => ReactNode) | null) => {
      // Every call overwrites the last drawing, so the marching text gives way to the battle once
      // the hook has set out.
      over = draw?.({ phone: false } as CityGame)
    },
  }
  const { result, unmount } = renderHook(() => useRaids(host))
  await act(() => result.current(target))
  // StrictMode mounts, cleans up and mounts again, so a cleanup that took this for a closed battle
  // would show here.
  const screen = render(<StrictMode>{over}</StrictMode>)
  await act(() => vi.advanceTimersByTimeAsync(ms))
  // The text must be read before unmounting, which removes it from the page.
  const stakes = screen.getByText(/^For stakes/).textContent
  screen.unmount()
  unmount()
  return { said, stakes }
}

test('a battle that is closed before it begins can still be fought, and one that has begun is filed as called off', async () => {
  vi.useFakeTimers()
  // The test DOM does no layout, so widths would otherwise read as 0.
  vi.spyOn(HTMLElement.prototype, 'clientWidth', 'get').mockReturnValue(400)
  noteRaidOut('1.0', target, { ...battle, until: Date.now() + 700_000 })
  expect(await raidFor(0)).toMatchObject({ said: [], stakes: expect.not.stringContaining('ticket') })
  expect(unfiledRaids.all()).toEqual([])
  // The ticket's time runs on, even while the battle is closed.
  vi.advanceTimersByTime(500_000)
  // Of the 700 seconds, 500 have passed, which leaves 200, or 3:20.
  expect(await raidFor(500)).toMatchObject({ said: [], stakes: expect.stringMatching(/ticket 3:20$/) })
  expect(unfiledRaids.all()).toMatchObject([
    { ticket: ticket.id, fought: { result: { calledOff: expect.any(Number) } } },
  ])
  vi.useRealTimers()
})
