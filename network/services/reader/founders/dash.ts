/*
 * Gathers the parts of the founders' books into one answer for a seat. Usage is read first,
 * because the activity and the people numbers are both worked out from its `uses`. `waiting` is
 * lifted out of the money to stand beside it, and parts named in `left` are dropped at the end.
 */
import type { World } from '../../../world.ts'
import { housePayees } from '../names/names.ts'
import { peopleNumbers } from './people.ts'
import { moneyOf, splitOf } from './split.ts'
import { activity, usage } from './usage.ts'

/** Everything in the founders' books, as a seat sees it. */
export function dash(world: World, seat: number, tz: string | undefined) {
  const { left } = world.apps.founders
  const { uses, series } = usage(world, tz)
  const { waiting, ...money } = moneyOf(world, tz)
  const all = {
    seat,
    seats: { two: housePayees(world).network.two },
    waiting,
    money,
    series,
    split: splitOf(world, tz),
    activity: activity(world, uses),
    people: peopleNumbers(world, uses, tz),
  }
  return Object.fromEntries(Object.entries(all).filter(([part]) => !left.has(part)))
}
