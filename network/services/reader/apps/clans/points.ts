// What somebody's raids of this week are worth to their clan. A week starts on Monday.
import { unixNow } from '#common/clock.ts'
import type { World } from '../../../../world.ts'
import { deedsOf } from '../../land.ts'

const RAID_WON = 25
const CITY_HELD = 10
const A_DAY_MOST = 300
const DAY = 86_400
/** Unix time began on a Thursday, so day 4 was a Monday. */
const MONDAY = 4

export function weeklyPoints(world: World): Map<string, number> {
  const today = Math.floor(unixNow() / DAY)
  const monday = today - ((today - MONDAY + 7) % 7)
  const deeds = deedsOf(world)
  const days = new Map<string, Map<number, number>>()
  for (const { ask, ticket, filed } of world.apps.city.tickets.values()) {
    const day = Math.floor(ticket.issued / DAY)
    if (!filed || day < monday) continue
    const { result } = filed.record as { result?: { winner?: string } }
    const isWon = result?.winner === 'raider'
    const who = deeds.get(isWon ? ask.attacker : ask.defender)?.founder
    if (!who) continue
    const own = days.get(who) ?? new Map<number, number>()
    days.set(who, own.set(day, Math.min(A_DAY_MOST, (own.get(day) ?? 0) + (isWon ? RAID_WON : CITY_HELD))))
  }
  return new Map(Array.from(days, ([who, own]) => [who, [...own.values()].reduce((sum, one) => sum + one, 0)]))
}
