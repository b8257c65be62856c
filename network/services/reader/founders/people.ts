// Who belongs to the network, as far as the ledger and the rooms can tell. Nobody owns Brevhold here.
import type { World } from '../../../world.ts'
import { lastDays } from './days.ts'
import { signersSince, type Use } from './usage.ts'

const none = { all: 0, week: 0, month: 0, quarter: 0 }

export function peopleNumbers({ numbers, reader, apps }: World, uses: readonly Use[], tz: string | undefined) {
  const days = lastDays(tz)
  // One zero for each day, so that the empty series are as long as `days`.
  const nothing = days.map(() => 0)
  // The windows overlap: somebody who signed two days ago is in all three numbers, so they must
  // not be added up.
  const [week, month, quarter] = [7, 30, 90].map((span) => signersSince(uses, span).size)
  // Adds up room by room without looking for the same member twice, so the sum can exceed the
  // sessions. With 5 present and 3 sessions, the visitors below stay at 0 instead of -2.
  const present = [...apps.worlds.rooms.values()].reduce((sum, room) => sum + room.members.size, 0)
  return {
    users: {
      numbers: { ...none, all: [...numbers.values()].flat().length },
      signers: { all: new Set(uses.flatMap(({ by }) => by ?? [])).size },
      accounts: none,
      linked: 0,
      active: { week, month, quarter },
    },
    brevhold: { owners: none, how: { card: 0, coin: 0, gift: 0, given: 0 }, gifts: 0, tovenra: 0 },
    towns: {
      main: { citizens: present, visitors: Math.max(0, reader.sessions.size - present) },
      others: 0,
      all: 1,
      open: 1,
      invite: 0,
      week: 0,
      month: 0,
      hidden: 0,
    },
    series: { days, numbers: nothing, accounts: nothing, owners: nothing },
  }
}
