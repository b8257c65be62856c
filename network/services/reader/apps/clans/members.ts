// Who is in which clan. All signed clan records are worked through in order; those whose writer may not do what they
// say are skipped.
import {
  CLAN_COLORS,
  CLAN_MAX_PEOPLE,
  type ClanRole,
  isClanTag,
  mayRemove,
} from '../../../../../src/apps/city/realm/clan/clan.ts'
import type { World } from '../../../../world.ts'
import { type Fields, genuineRecords } from '../../records/index.ts'

/**
 * A clan exists only in memory, rebuilt from the records. Its `id` is the transaction of the
 * record that founded it, and `people`, `asks` and `invited` hold addresses.
 */
export interface Clan {
  readonly id: string
  name: string
  tag: string
  color: string
  motto: string
  open: boolean
  /** In the order in which they came. */
  readonly people: Map<string, ClanRole>
  /**
   * Addresses waiting for a leader or officer. An ask ends when it is accepted, dismissed by
   * `kick` or withdrawn by `leave`, or when its writer enters or founds a clan.
   */
  readonly asks: Set<string>
  /**
   * Addresses that may enter a closed clan without being accepted first.
   */
  readonly invited: Set<string>
}

type Clans = Map<string, Clan>

/**
 * `enter` and `found` both turn away an address that is in a clan already, so at most one clan can
 * match.
 */
export const clanOf = (clans: Clans, address: string): Clan | null =>
  [...clans.values()].find(({ people }) => people.has(address)) ?? null

interface Step {
  clans: Clans
  author: string
  said: Fields
  /** The record's transaction, whose id names a new clan. */
  txid: string
}

/** Does what a record asks for, or returns why that is not possible. */
type Operation = (step: Step & { clan: Clan; role: ClanRole | undefined; who: string }) => string | undefined

const NOT_YOURS = 'Only its leader may do that.'

/** Sets a clan's name, tag, colour and the like, or returns what is wrong with them. */
function describe(clans: Clans, clan: Clan, said: Fields): string | undefined {
  // A field that the record leaves out keeps the clan's present value, so an edit may carry just
  // what changes.
  const { name = clan.name, tag = clan.tag, color = clan.color, open = clan.open, motto = clan.motto } = said
  const called = String(name).trim()
  if (called.length < 2 || called.length > 24) return 'A clan has a name of 2 to 24 letters.'
  if (!isClanTag(String(tag))) return 'A tag has two to five letters or numbers.'
  // The clan itself is left out of the comparison, or an edit that keeps its tag would be refused.
  if ([...clans.values()].some((one) => one !== clan && one.tag === tag)) return 'Another clan has that tag.'
  if (!CLAN_COLORS.some((one) => one === color)) return 'That is none of the colors.'
  const words = { name: called, tag: String(tag), color: String(color), motto: String(motto).trim().slice(0, 80) }
  // Assigned only after every check has passed, so a refused edit changes nothing. A motto over 80
  // characters is cut, not refused.
  Object.assign(clan, words, { open: open === true })
  return undefined
}

/**
 * The one way into an existing clan, for `join` and `accept` alike, so the limits on membership
 * and size hold for both.
 */
function enter(clans: Clans, clan: Clan, who: string): string | undefined {
  if (clanOf(clans, who)) return 'One clan at a time.'
  if (clan.people.size >= CLAN_MAX_PEOPLE) return 'That clan is full.'
  clan.people.set(who, 'member')
  // Clears the newcomer's asks and invitations in all clans, this one included. Otherwise another
  // clan could still try to accept somebody who is taken.
  for (const { asks, invited } of clans.values()) {
    asks.delete(who)
    invited.delete(who)
  }
  return undefined
}

/**
 * Keyed by the record's `op`. Founding is not among them, because each of these needs a clan that
 * exists.
 */
const OPERATIONS: Readonly<Record<string, Operation>> = {
  edit: ({ clans, clan, role, said }) => (role === 'leader' ? describe(clans, clan, said) : NOT_YOURS),
  invite({ clan, role, who }) {
    if (role !== 'leader' && role !== 'officer') return NOT_YOURS
    clan.invited.add(who)
    return undefined
  },
  // An open clan or an invitation lets the author in at once. Otherwise the record only leaves an
  // ask, which `accept` can turn into membership.
  join({ clans, clan, author }) {
    if (clan.open || clan.invited.has(author)) return enter(clans, clan, author)
    if (clanOf(clans, author)) return 'One clan at a time.'
    clan.asks.add(author)
    return undefined
  },
  // Also withdraws an ask, for an author who is not a member. A leader can go only as the last
  // one, and the emptied clan then goes too.
  leave({ clans, clan, author, role }) {
    if (role === 'leader' && clan.people.size > 1) return 'Hand the clan over first, or disband it.'
    if (!clan.people.delete(author) && !clan.asks.delete(author)) return 'You are not in that clan.'
    if (clan.people.size === 0) clans.delete(clan.id)
    return undefined
  },
  accept({ clans, clan, role, who }) {
    if (role !== 'leader' && role !== 'officer') return NOT_YOURS
    return clan.asks.has(who) ? enter(clans, clan, who) : 'They ask no more.'
  },
  // Also turns down an ask. Somebody who only asks has no role, so `mayRemove` is put to use just
  // for members.
  kick({ clan, role, who }) {
    const theirs = clan.people.get(who)
    if (role !== 'leader' && role !== 'officer') return NOT_YOURS
    if (theirs && !mayRemove(role, theirs)) return NOT_YOURS
    return clan.asks.delete(who) || clan.people.delete(who) ? undefined : 'They are not in that clan.'
  },
  role({ clan, role, who, author, said }) {
    const given = said.role
    if (role !== 'leader' || who === author || !clan.people.has(who)) return NOT_YOURS
    if (given !== 'leader' && given !== 'officer' && given !== 'member') return 'There is no such role.'
    clan.people.set(who, given)
    // Handing over makes the old leader an officer in the same step, which keeps the clan at one
    // leader.
    if (given === 'leader') clan.people.set(author, 'officer')
    return undefined
  },
  disband({ clans, clan, role }) {
    if (role !== 'leader') return NOT_YOURS
    clans.delete(clan.id)
    return undefined
  },
}

/**
 * The new clan joins the map only after `describe` accepts it, so a refused founding leaves no
 * half-made clan behind.
 */
function found({ clans, author, said, txid }: Step): string | undefined {
  if (clanOf(clans, author)) return 'One clan at a time.'
  const lists = { people: new Map([[author, 'leader' as const]]), asks: new Set<string>(), invited: new Set<string>() }
  const clan: Clan = { id: txid, name: '', tag: '', color: '', motto: '', open: false, ...lists }
  const why = describe(clans, clan, said)
  if (why) return why
  for (const { asks } of clans.values()) asks.delete(author)
  clans.set(txid, clan)
  return undefined
}

function take(step: Step): string | undefined {
  const { clans, author, said } = step
  if (said.op === 'found') return found(step)
  const clan = clans.get(String(said.clan))
  // `hasOwn` keeps an `op` such as "toString" from finding a method that every object inherits.
  const operation = Object.hasOwn(OPERATIONS, String(said.op)) ? OPERATIONS[String(said.op)] : undefined
  if (!clan || !operation) return 'There is no such clan.'
  return operation({ ...step, clan, role: clan.people.get(author), who: String(said.who) })
}

/**
 * The type of null is also "object", so a null payload comes back as null and callers skip it.
 */
const payloadOf = ({ type, payload }: Fields): Fields | null =>
  type === 'clan' && typeof payload === 'object' ? (payload as Fields | null) : null

/** All clans as they are now, by their id. */
export function clansOf({ main }: World): Clans {
  // Built anew on each call. Order matters: a record is judged by the clans as the records before
  // it left them.
  const clans: Clans = new Map()
  for (const { record, author, txid } of genuineRecords(main, 'morvik-assert')) {
    const said = payloadOf(record)
    if (said) take({ clans, author, said, txid })
  }
  return clans
}

/** Why the house refuses a clan record; null if it does not. */
export function refuseClanRecord(world: World, author: string, record: Fields): string | null {
  // A trial run on a freshly built map that is then dropped. The empty id therefore names a new
  // clan only within this call.
  const said = record.p === 'morvik-assert' ? payloadOf(record) : null
  return said ? (take({ clans: clansOf(world), author, said, txid: '' }) ?? null) : null
}
