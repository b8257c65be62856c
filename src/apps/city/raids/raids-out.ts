// Raids for stakes that have set out and are not over yet. Until they are over, the network doesn't let their city
// begin another.
import { now } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { storedList } from '#common/storage/stored-list.ts'
import { timeOfDay } from '#common/texts/ages.ts'
import type { CityInPlay } from '../saves/city-in-play.ts'
import { isRecord } from '../saves/device/copy.ts'
import type { RaidTicket } from '../saves/raids.ts'
import type { OpenBattle, RaidTarget } from './set-out.ts'

interface RaidOut {
  /** The city that raids. */
  parcel: string
  ticket: string
  target: string
  name: string
  /** If the raid is not filed by this time, it counts as lost. */
  until: number
}

const isRaidOut = (value: unknown): value is RaidOut =>
  isRecord(value) && typeof value.ticket === 'string' && typeof value.name === 'string' && Number(value.until) > 0

const raidsOut = storedList('vivevizu.raids.out', isRaidOut)

/**
 * Battles that have not begun yet, by ticket. A player who left the screen while the army set out can still open the
 * battle.
 */
const notBegun = new Map<string, OpenBattle>()

/** Call this as soon as the network has given the ticket. */
export function noteRaidOut(
  parcel: string,
  { parcel: target, name }: RaidTarget,
  battle: OpenBattle & { ticket: RaidTicket },
): void {
  const { ticket, until } = battle
  raidsOut.drop((one) => one.until <= now())
  raidsOut.add({ parcel, ticket: ticket.id, target, name, until })
  notBegun.set(ticket.id, battle)
}

/** Call this when the battle's first step is fought. From then on, nobody can start the battle again. */
export const noteBegun = ({ ticket }: OpenBattle): void => void (ticket && notBegun.delete(ticket.id))

export const noteFought = (id: string): void => raidsOut.drop(({ ticket }) => ticket === id)

/**
 * Returns null if the city's army is at home. If it is out on this very raid and the battle has not begun yet, returns
 * the battle. Otherwise fails, and says until when the army is out.
 */
export function battleOf({ parcel, sim }: CityInPlay, target: RaidTarget): OpenBattle | null {
  const out = raidsOut
    .all()
    .find((one) => one.parcel === parcel && one.until > now() && !sim.raids.includes(one.ticket))
  if (!out) return null
  const battle = notBegun.get(out.ticket)
  if (battle && out.target === target.parcel) return battle
  const time = timeOfDay(out.until / 1_000)
  throw new Failure(
    'taken',
    battle
      ? `your army is on its way to ${out.name}. Raid that city before ${time}, or it counts as lost.`
      : `your last raid, on ${out.name}, was never finished. It counts as lost at ${time}, and you cannot send another before then.`,
  )
}
