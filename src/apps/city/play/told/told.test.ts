/*
 * Checks the two stages that news passes before it is shown: eventBanner picks the words and icon
 * or turns the event down, and withoutRepeats then holds back frequent kinds by time.
 */
import { expect, test } from 'vitest'
import { openCity } from '../../sim/samples.testing.ts'
import type { CityEvent } from '../../sim/state.ts'
import { eventBanner, withoutRepeats } from './event-banner.ts'

const banner = (kind: CityEvent['kind'], text: string, funds = 100) =>
  eventBanner(openCity({ funds, name: 'Harbor End', era: 2 }), { t: 0, kind, text })

test('important events get a banner, and small ones are only in the ticker', () => {
  // The text is split after its first exclamation mark, and the rest becomes the smaller line.
  expect(banner('disaster', 'Flood! The river is over its banks. Two houses are gone.')).toEqual({
    big: true,
    icon: 'flood',
    title: 'Flood!',
    sub: 'The river is over its banks. Two houses are gone.',
  })
  // Without an exclamation mark the whole text is the title, and an unknown first word gets the
  // alert icon.
  expect(banner('disaster', 'A plague of frogs')).toEqual({ big: true, icon: 'alert', title: 'A plague of frogs' })
  expect(banner('era', '')).toMatchObject({
    icon: 'airport',
    title: 'The 1950s: the airport puts Harbor End on the map',
  })
  expect(banner('army', '5 militia join the army.')?.icon).toBe('army')
  expect(banner('army', 'The base trains 5 militia.')).toBeNull()
  // Funds are 100 here, and budget news needs funds below zero.
  expect(banner('budget', 'The treasury is empty.')).toBeNull()
  expect(banner('budget', 'The treasury is empty.', -1)?.icon).toBe('alert')
  expect(banner('build', 'A school opens.')).toBeNull()
})

test('a banner about a fire is not repeated soon after the last one', () => {
  const last = new Map<string, number>()
  const [fire, fair] = [banner('fire', 'Fire!'), banner('festival', 'A parade.')].flatMap((one) => one ?? [])
  const reward = banner('reward', 'Reward unlocked: Stadium.')
  if (!fire || !fair || !reward) throw new Error('These are told.')
  expect(withoutRepeats([fire, reward], last, 0)).toEqual([fire, reward])
  // The fire was shown 60 seconds ago, less than the 90 needed. The reward has no word in `often`,
  // so it passes each time.
  expect(withoutRepeats([fire, fair, reward], last, 60_000)).toEqual([fair, reward])
  // The fire is now 100 seconds old and passes, while the festival was shown only 40 seconds ago.
  expect(withoutRepeats([fire, fair], last, 100_000)).toEqual([fire])
})
