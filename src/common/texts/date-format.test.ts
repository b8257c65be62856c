import { afterEach, expect, test } from 'vitest'
import { timeOfDay } from './ages.ts'

const home = process.env.TZ

afterEach(() => {
  if (home === undefined) delete process.env.TZ
  else process.env.TZ = home
})

test('after a journey, times are shown in the new time zone', () => {
  const told = ['Europe/Berlin', 'America/New_York', 'Europe/Berlin'].map((zone) => {
    process.env.TZ = zone
    return timeOfDay(1_800_000_000)
  })
  expect(told).toEqual(['9:00 AM', '3:00 AM', '9:00 AM'])
})
