// The house's part in the raids: it gives out tickets, files the raids that were fought, and lists them.
import { recordScript } from '#chain/scripts/records/write.ts'
import { fromHex, toHex, utf8 } from '#common/bytes.ts'
import { unixNow } from '#common/clock.ts'
import { sha256 } from '#common/hashes.ts'
import { count, type Read, readAs, record, text } from '#common/shape.ts'
import type { SignedRecord } from '#common/types/facade.ts'
import { districtCell } from '#games/land/cells.ts'
import { EMPTY_ARMY, raidEdge } from '../../../../../src/apps/city/sim/army/army.ts'
import { type Call, Refused, recordIn } from '../../../../service.ts'
import type { World } from '../../../../world.ts'
import { deedsOf } from '../../land.ts'
import { knownSigner, type Signer } from '../../signed.ts'
import { clanSigns } from '../clans/clans.ts'
import { type CitySave, citySaves } from './saves.ts'

/**
 * 32 hex digits are the first 16 bytes of the hash.
 */
const ID_DIGITS = 32

const Army = record({ militia: count, archer: count, brute: count })
/**
 * What the attacker signs. `attacker` and `defender` are parcels; `save` and `target` are the
 * txids of the last saves of the two cities, as the attacker knew them.
 */
const Ask = record({ attacker: text, defender: text, save: text, target: text, army: Army })

/**
 * `ask` and `ticket` are fixed when the ticket is given. `filed` goes from null to a raid once and
 * is not replaced after that.
 */
interface Ticket {
  readonly ask: Read<typeof Ask>
  readonly ticket: {
    id: string
    edge: string
    seed: string
    army: Read<typeof Army>
    issued: number
    expires: number
  }
  /** The raid as it was fought, and the txid of its record; null until it is filed. */
  filed: { record: SignedRecord & Readonly<Record<string, unknown>>; txid: string } | null
}

/** What tests look at and set. */
export interface RaidDesk {
  /** By id. */
  readonly tickets: Map<string, Ticket>
  /** Seconds that a ticket lasts. */
  ticketSeconds: number
  /** How many filed raids the house is still fighting again, to check them. */
  stillChecking: number
}

/**
 * Only the part before the dot counts: plot 120.4 lies in the cell of district 120.
 */
export const cellOf = (parcel: string) => districtCell(Number(parcel.split('.')[0]))

/**
 * Makes the refusal but does not throw it, so callers have to write `throw no(...)`.
 */
const no = (error: string, status = 409) => new Refused(status, { error })

/**
 * Takes one signed record out of a request's body and finds its signer. The test for null is
 * needed because its typeof is 'object' too.
 */
async function signedIn(world: World, call: Call, field: string): Promise<Signer> {
  const given = (await recordIn(call))[field]
  if (typeof given !== 'object' || given === null) throw no('There is no record in it.', 400)
  return knownSigner(world, given)
}

/**
 * The last second still counts: a ticket issued at 1000 for 900 seconds can be used at 1900 and is
 * over at 1901.
 */
const isOver = ({ ticket }: Ticket) => unixNow() > ticket.expires

/** Whether the saves of a city have a raid in their log. */
const hasTakenIn = (saves: readonly CitySave[], id: string): boolean =>
  saves.some(({ payload }) =>
    payload.log.some((entry) => Array.isArray(entry) && 'LR'.includes(entry[1]) && entry[2] === id),
  )

export async function giveTicket(world: World, { tickets, ticketSeconds }: RaidDesk, call: Call) {
  // Nothing after this line awaits, so looking for an earlier ticket and storing the new one
  // cannot be interrupted. An await in between would let two copies of one ask get tickets with
  // different seeds.
  const { address, record: said } = await signedIn(world, call, 'ask')
  const ask = readAs(Ask, said)
  if (said.p !== 'vivevizu-raid-ask' || !ask) throw no('That asks for no raid.', 400)
  // The id comes from the signature, so the same signed ask leads to the same ticket.
  const id = toHex(sha256(utf8(said.sig))).slice(0, ID_DIGITS)
  const before = tickets.get(id)
  // Answers a repeated ask before the checks below, which might fail by now because a city has
  // saved since. The seed and the deadline stay as first given, so asking again neither rolls new
  // dice nor wins time.
  if (before) return { ticket: before.ticket }
  if (deedsOf(world).get(ask.attacker)?.founder !== address) throw no('That city is not yours.', 403)

  const saves = citySaves(world)
  const own = saves.get(ask.attacker) ?? []
  const theirs = saves.get(ask.defender) ?? []
  // The raid starts from the attacker's last save on chain, so the ask must name exactly that one.
  if (!own.length || own.at(-1)?.txid !== ask.save) throw no('Please save your city on chain first.')
  // Collects each raid that this city has to have in its log: all tickets it was given, filed or
  // not, and those against it that were filed. An open ticket against it does not hold it up.
  const mine = [...tickets.values()].filter(
    (one) => one.ask.attacker === ask.attacker || (one.ask.defender === ask.attacker && one.filed),
  )
  // One ticket that is in none of the city's saves is enough to refuse. After ticket A, the city
  // must save with A in its log before it can get ticket B.
  if (mine.some(({ ticket }) => !hasTakenIn(own, ticket.id))) throw no('That city has not taken in its last raid.')
  const [ours, clan] = [address, deedsOf(world).get(ask.defender)?.founder ?? ''].map(clanSigns(world))
  // The test for `ours` matters: without it, two people without a clan would have equal, undefined
  // ids and could not raid each other.
  if (ours && ours.id === clan?.id) throw no('People of one clan never raid each other.')
  // The army was sent against one particular save of the defender; if there is a newer one, the
  // attacker has to look again.
  if ((theirs.at(-1)?.txid ?? '') !== ask.target) throw no('That city has saved again since your army looked.')

  const from = cellOf(ask.attacker)
  const to = cellOf(ask.defender)
  const issued = unixNow()
  const ticket = {
    id,
    edge: raidEdge(to.x - from.x, to.y - from.y),
    seed: `${id}/${issued}`,
    army: ask.army,
    issued,
    expires: issued + ticketSeconds,
  }
  tickets.set(id, { ask, ticket, filed: null })
  return { ticket }
}

export async function takeRaid(world: World, { tickets }: RaidDesk, call: Call) {
  const { address, record: raid } = await signedIn(world, call, 'raid')
  const known = tickets.get(String(raid.ticket))
  if (raid.p !== 'vivevizu-raid' || !known) throw no('No such ticket was given.', 404)
  // The deed is looked up again here, so the signer must hold the attacking city at the time of
  // filing too.
  if (deedsOf(world).get(known.ask.attacker)?.founder !== address) throw no('That raid is not yours.', 403)
  // Sending the same signed raid again is fine and gets the same txid; a second, different raid on
  // one ticket is refused.
  if (known.filed && known.filed.record.sig !== raid.sig) throw no('That raid is filed already.')
  if (!known.filed) {
    // The deadline is for the first filing only. An app that missed the answer can send its raid
    // again after the ticket ran out.
    if (isOver(known)) throw no('The ticket has run out.', 410)
    const script = fromHex(recordScript(raid.p, raid))
    // The record goes on chain in an output without value, and its txid is kept for repeated
    // requests.
    known.filed = { record: raid, txid: world.main.pay([{ script, satoshis: 0 }]).txid }
  }
  return { filed: true, txid: known.filed.txid }
}

/**
 * A raid as lists show it: as it was filed or, if its ticket ran out, as lost with the whole army. Open ones are left
 * out.
 */
function listed(one: Ticket) {
  const { ask, ticket, filed } = one
  const { attacker, defender, save: attackerSave, target: defenderSave } = ask
  const cities = { ticket: ticket.id, attacker, defender, attackerSave, defenderSave }
  const given = { ...cities, edge: ticket.edge, seed: ticket.seed }
  if (filed) {
    // Drops the fields of the signed envelope, and the ticket id, which `given` brings along.
    // `given` is spread last, so the ticket's own edge, seed and cities win over fields of the
    // same name in the record.
    const { p: _p, pub: _pub, sig: _sig, t: _t, ticket: _ticket, ...body } = filed.record
    return [{ ...body, ...given }]
  }
  // The result is a list so that flatMap can drop an open raid by getting an empty one.
  if (!isOver(one)) return []
  const lost = { raiders: ticket.army, defenders: EMPTY_ARMY }
  // `ranOut` tells this made-up result from a raid that was really fought.
  const result = { winner: 'defender', ticks: 0, hash: '', ranOut: true }
  return [{ ...given, army: ticket.army, commands: [], result, loot: 0, lost }]
}

/**
 * Both lists follow the order in which the tickets were given, as the map keeps it.
 */
export const raidsOf = ({ tickets }: RaidDesk, parcel: string) => ({
  against: [...tickets.values()].filter(({ ask }) => ask.defender === parcel).flatMap(listed),
  by: [...tickets.values()].filter(({ ask }) => ask.attacker === parcel).flatMap(listed),
})

interface Tally {
  won: number
  lost: number
  took: number
}

/** How many raids each raider has won and lost, and how much they took, by address. */
export function raidersOf(world: World, { tickets }: RaidDesk): Map<string, Tally> {
  const deeds = deedsOf(world)
  const raiders = new Map<string, Tally>()
  for (const { ask, filed } of tickets.values()) {
    // A raid counts for whoever the deeds name now as founder of the attacking city, so several
    // cities of one founder share a tally.
    const addr = deeds.get(ask.attacker)?.founder
    // Tickets without a filed raid add nothing to the tally.
    if (!filed || !addr) continue
    const { won, lost, took } = raiders.get(addr) ?? { won: 0, lost: 0, took: 0 }
    // The record is only cast, not checked, so each field may be missing: no winner counts as
    // lost, and loot that is no number as 0.
    const { result, loot } = filed.record as { result?: { winner?: string }; loot?: number }
    const isWon = result?.winner === 'raider'
    // From 2 won, 1 lost and 500 taken, a won raid with a loot of 120 leads to 3, 1 and 620.
    raiders.set(addr, { won: won + Number(isWon), lost: lost + Number(!isWon), took: took + (Number(loot) || 0) })
  }
  return raiders
}
