import type { World } from '../../../world.ts'
import { dayOf, grouped } from './days.ts'
import { earnings } from './earnings.ts'
import { peopleNumbers } from './people.ts'
import { activity, usage } from './usage.ts'

/** All that the founders' books show, as a seat asks for it. */
export function dash(world: World, seat: number, tz: string | undefined) {
  const { left } = world.apps.founders
  const { uses, series } = usage(world, tz)
  const days = grouped(earnings(world), ({ at }) => dayOf(at, tz))
  const all = {
    seat,
    money: {
      owed: { two: 0 },
      days: [...days].map(([day, of]) => ({ day, sats: of.reduce((sum, { sats }) => sum + sats, 0) })),
    },
    activity: activity(world, uses),
    series,
    people: peopleNumbers(world, uses, tz),
  }
  return Object.fromEntries(Object.entries(all).filter(([part]) => !left.has(part)))
}
