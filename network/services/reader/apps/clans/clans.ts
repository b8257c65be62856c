// Clans: who is in which, what they did this week, and what they say to each other.
import { Refused, recordIn } from '../../../../service.ts'
import type { World } from '../../../../world.ts'
import { people } from '../../people/directory.ts'
import { knownSigner } from '../../signed.ts'
import type { AppService } from '../apps.ts'
import { type Clan, clanOf, clansOf, refuseClanRecord } from './members.ts'
import { weeklyPoints } from './points.ts'

/**
 * Ids count up from 1 within a clan, and readers use them to say how far they have read.
 */
interface Line {
  readonly id: number
  readonly addr: string
  readonly text: string
  /** If the same record is sent again, it is still the same line. */
  readonly sig: string
}

/**
 * Talk is held in memory only, apart from the clan records.
 */
interface ClansDesk {
  /** What was said, by clan. */
  readonly talk: Map<string, Line[]>
}

/**
 * In characters; longer lines are cut, not refused.
 */
const LINE_MAX = 300

/**
 * Members who are missing from the points count as 0, so a clan that did nothing this week has 0
 * and not NaN.
 */
const pointsOf = ({ people: members }: Clan, points: ReadonlyMap<string, number>): number =>
  [...members.keys()].reduce((sum, who) => sum + (points.get(who) ?? 0), 0)

/**
 * The short form for lists, with the number of members in place of the members themselves.
 */
function summaryOf(clan: Clan, points: ReadonlyMap<string, number>) {
  const { id, tag, color, name, open } = clan
  return { id, tag, color, name, open, members: clan.people.size, points: pointsOf(clan, points) }
}

/** Returns a function that names the clan of an address, for lists of people and cities. */
export function clanSigns(world: World): (address: string) => { id: string; tag: string; color: string } | null {
  // The clans are read once, and the returned function goes on using them. Make a new one for each
  // request, or changes in membership will not show.
  const clans = clansOf(world)
  return (address) => {
    const clan = clanOf(clans, address)
    return clan && { id: clan.id, tag: clan.tag, color: clan.color }
  }
}

function personIn(world: World) {
  // The directory is read once for a whole list of people; somebody who is not in it gets null for
  // name and number.
  const known = people(world)
  return (addr: string) => ({ addr, name: known.get(addr)?.name ?? null, number: known.get(addr)?.number ?? null })
}

function clanView(world: World, id: string) {
  const clan = clansOf(world).get(id)
  if (!clan) throw new Refused(404, { error: 'That clan is no more.' })
  // The total and the members' own points come from this one map, so the points that are shown add
  // up to the total.
  const points = weeklyPoints(world)
  const person = personIn(world)
  const members = Array.from(clan.people, ([who, role]) => ({ ...person(who), role, points: points.get(who) ?? 0 }))
  const { tag, color, name, motto, open } = clan
  return {
    id,
    tag,
    color,
    name,
    motto,
    open,
    points: pointsOf(clan, points),
    people: members,
    asks: [...clan.asks].map(person),
  }
}

export const clans: AppService<ClansDesk> = {
  desk: () => ({ talk: new Map() }),

  routes: (world, { talk }) => {
    // Lets the reader turn away clan records with the reason that members.ts gives.
    world.reader.refusals.push(({ address, record }) => refuseClanRecord(world, address, record))
    return {
      'GET /api/clans': () => {
        // Worked out once and handed to each summary, so all clans are ranked by the same points.
        const points = weeklyPoints(world)
        const all = [...clansOf(world).values()].map((clan) => summaryOf(clan, points))
        return { clans: all.sort((a, b) => b.points - a.points) }
      },
      'GET /api/clans/of/:address': ({ part }) => {
        const all = clansOf(world)
        const points = weeklyPoints(world)
        const who = part('address')
        // Finds the clans that have this address in one of their two lists, either as invited or
        // as asking to join.
        const where = (list: 'invited' | 'asks') =>
          [...all.values()].filter((clan) => clan[list].has(who)).map((clan) => summaryOf(clan, points))
        const own = clanOf(all, who)
        return { clan: own && { id: own.id }, invited: where('invited'), asked: where('asks') }
      },
      'GET /api/clans/tag/:tag': ({ part }) => {
        // The tag must match exactly, upper and lower case included.
        const holder = [...clansOf(world).values()].find(({ tag }) => tag === part('tag'))
        return holder ? { free: false, why: `${holder.name} has it.` } : { free: true }
      },
      'GET /api/clans/:id': ({ part }) => clanView(world, part('id')),
      'POST /api/clans/:id/talk': async (call) => {
        const id = call.part('id')
        const { address, record } = knownSigner(world, await recordIn(call))
        // The signed record names its clan, so a line written for one clan cannot be sent to
        // another.
        if (record.p !== 'clan-talk' || record.clan !== id) throw new Refused(400, { error: 'That is no clan talk.' })
        // This route is also how talk is read, so the check keeps the lines from outsiders as
        // well.
        if (clanOf(clansOf(world), address)?.id !== id) throw new Refused(403, { error: 'Only its people talk there.' })
        const lines = talk.get(id) ?? []
        // Stores the list at once, so that a first line pushed below lands in the map and not in a
        // loose array.
        talk.set(id, lines)
        const text = String(record.text ?? '').trim()
        // Any other `op`, a blank text or a signature seen before adds nothing, and the request
        // just reads. Lines are only ever added, so the length plus one is a free id.
        if (record.op === 'say' && text && !lines.some(({ sig }) => sig === record.sig))
          lines.push({ id: lines.length + 1, addr: address, text: text.slice(0, LINE_MAX), sig: record.sig })
        const person = personIn(world)
        const unread = lines.filter((line) => line.id > Number(record.after))
        return { lines: unread.map(({ id: at, addr, text: said }) => ({ id: at, text: said, ...person(addr) })) }
      },
    }
  },
}
