// The world rooms: presence, talk, fights, ranks, the arena's rounds and the hunt. The files next to this one do the
// work; here are their paths.
import { toHex } from '#common/bytes.ts'
import { every, now } from '#common/clock.ts'
import { randomBytes } from '#common/random.ts'
import { flag, listOf, maybe, number, or, readAs, record, text } from '#common/shape.ts'
import { WorldFx } from '#games/rooms/events.ts'
import { eventStream } from '../../../../event-stream.ts'
import { type Call, Refused, type Routes, recordIn } from '../../../../service.ts'
import type { World } from '../../../../world.ts'
import { people } from '../../people/directory.ts'
import { callerOf } from '../../sessions.ts'
import type { AppService } from '../apps.ts'
import { Arena } from './arena.ts'
import { CardCompany } from './cards/card-company.ts'
import { CARD_ROOM, CardRoom } from './cards/card-room.ts'
import type { CardsDesk } from './cards/table.ts'
import { Careers, shownCareer } from './careers.ts'
import { CasinoCompany } from './casino-company.ts'
import { Company } from './company.ts'
import { Hunt } from './hunt.ts'
import type { Identity, Member } from './members.ts'
import { Room, type WorldTimes } from './room.ts'
import { Tournaments } from './tournaments.ts'

/**
 * Milliseconds between two ticks, so the rooms move five times a second while somebody is in them.
 */
const TICK_MS = 200

interface WorldsDesk {
  /** How many of the network's own players keep people company in each room. */
  company: number
  readonly times: WorldTimes
  readonly careers: Careers
  /** `hunt.hide({ place: 'oasis', x: 3, y: 0, z: 0, clue: '…' })`. */
  readonly hunt: Hunt
  readonly tournaments: Tournaments
  /** The casino's card table. */
  readonly cards: CardsDesk
  readonly rooms: Map<string, Room>
  /** Cuts everybody's line to the rooms, as a tunnel does to a phone. */
  cut: () => void
}

const Pose = record({
  x: number,
  y: number,
  z: number,
  yaw: number,
  anim: text,
  fight: or(flag, false),
  weapon: or(text, ''),
})
const Hit = record({
  to: text,
  w: text,
  n: maybe(number),
  b: maybe(text),
  at: maybe(record({ x: number, z: number })),
})
/**
 * Every part has to fit, or the act is refused as a whole. The empty id stands before the spread,
 * so an effect that brings its own id keeps it; Object() turns null or undefined into an empty
 * object, which leaves the judging to WorldFx.
 */
const Act = record({
  hand: or(text, ''),
  hits: listOf(Hit),
  fx: listOf((value) => WorldFx({ id: '', ...Object(value) })),
})

/**
 * These are names of number fields in the rows that leaders() builds, which it reads as row[by]. A
 * new board therefore needs a field of the same name in shownCareer.
 */
const BOARDS = ['xp', 'kills', 'wins', 'kd', 'accuracy', 'hits', 'rounds'] as const
/** How many tries somebody needs before their ratio says anything. */
const LEAST = { kd: 10, accuracy: 50 }

export const worlds: AppService<WorldsDesk> = {
  desk: ({ main }) => {
    const careers = new Careers()
    return {
      company: 0,
      times: { back: 3500, countdown: 10_000, round: 120_000, results: 12_000 },
      careers,
      hunt: new Hunt(),
      tournaments: new Tournaments(main, careers),
      cards: { times: { betting: 12_000, turn: 20_000, over: 6000 }, seed: null, retell: (round) => round },
      rooms: new Map(),
      cut: () => {},
    }
  },

  // Rooms, careers, hunt and tournaments come from the desk, so whoever holds the desk sees the
  // same state as the routes. Companies, the clock and the open lines belong to this call alone.
  routes: (world, desk, closed) => {
    const { rooms, careers, hunt, tournaments } = desk
    const company = new Map<string, Company>()
    let lines = new AbortController()
    // The old controller is aborted before a new one takes its place. Streams opened earlier end,
    // and those opened afterwards get a fresh signal; without the exchange every later stream
    // would begin already aborted.
    desk.cut = () => {
      lines.abort()
      lines = new AbortController()
    }
    closed.addEventListener('abort', desk.cut, { once: true })

    // A room comes into being when its name is first asked for and then stays in the map, so
    // everybody who uses that name meets in the same one.
    function roomOf(name: string): Room {
      const room = rooms.get(name) ?? newRoom(name, desk)
      rooms.set(name, room)
      return room
    }

    // The rooms stand still while nobody is in them.
    let stopTicking: (() => void) | null = null
    // One step of all rooms. It ends its own clock once the last member has left, and the next
    // stream that opens starts it again.
    async function tick(): Promise<void> {
      const all = [...rooms.values()]
      // One member anywhere keeps every room going, the empty ones too.
      if (!all.some(({ members }) => members.size > 0)) {
        stopTicking?.()
        stopTicking = null
        return
      }
      for (const room of all) {
        // Company is made at a room's first tick and kept by name, so the same object steps
        // through all later ticks.
        const own = company.get(room.name) ?? companyOf(room)
        company.set(room.name, own)
        // The number is read from the desk at each tick, so a change such as the one in enliven()
        // counts from the next tick on.
        own.step(desk.company)
        room.tick()
        hunt.look(room)
      }
      // Rooms hear of the tournament only when the turn reports something. A room made while this
      // waits is not in the list, but its first visitor is told on joining.
      if (await tournaments.turn()) for (const room of all) tournaments.tell(room)
    }

    /** The caller, and the room that the path names. */
    function memberOf(call: Call, { id }: Record<string, unknown>): { room: Room; member: Member } {
      // A signed-in caller is found by the address of the session, whatever id the body names.
      // Visitors have no session and are found by the id they send.
      const room = roomOf(call.part('room'))
      const caller = callerOf(world, call)
      const member = room.members.get(caller ?? String(id))
      // Both sides must agree on being signed in. A visitor who sends somebody's address as id
      // finds a member with signed true while caller is null, and is refused. The same answer goes
      // to people who have no open stream in this room.
      if (!member || member.signed !== (caller !== null))
        throw new Refused(409, { error: 'Please open the room first.' })
      // Every action that gets this far counts as a sign of life, even one that is refused
      // afterwards.
      member.heardAt = now()
      return { room, member }
    }

    // What an action returns becomes the answer of the POST route; one that returns nothing is
    // answered with an empty object.
    const actions: Readonly<Record<string, (room: Room, member: Member, body: Record<string, unknown>) => unknown>> = {
      look: (room, member, { look }) => room.setLook(member, look ?? null),
      move: (room, member, body) => {
        const pose = readAs(Pose, body)
        if (!pose) throw new Refused(400, { error: 'That is no place.' })
        room.move(member, pose)
      },
      act: (room, member, body) => {
        const act = readAs(Act, body)
        if (!act || !member.signed) throw new Refused(403, { error: 'Sign in to fight.' })
        // One call counts for at most 12 hits and 16 effects. Whatever goes beyond that is dropped
        // without an error, and the rest still counts.
        return { hits: room.act(member, { ...act, hits: act.hits.slice(0, 12), fx: act.fx.slice(0, 16) }) }
      },
      claim: (_, member, { prize }) => hunt.claim(world, rooms.values(), member, prize),
      say: (room, member, { text: words }) => {
        if (!member.signed) throw new Refused(403, { error: 'Sign in to talk; visitors are seen, not heard.' })
        room.say(member, String(words))
      },
      // The id only serves to find the member, so it is taken out before the piece goes on. Unlike
      // talk, the voice of a visitor is dropped silently instead of being refused.
      voice: (room, member, { id: _, ...piece }) => {
        if (member.signed) room.speak(member, piece)
      },
      table: (room, member, request) => room.table(member, request),
    }

    return {
      'GET /api/chat/stream/world': (call) => {
        const room = roomOf(call.query.get('room') ?? '')
        const identity = identityOf(world, callerOf(world, call))
        // The clock starts with the first stream. While it runs, ??= leaves it alone, so a second
        // visitor does not make the rooms run twice as fast.
        stopTicking ??= every(TICK_MS, () => void tick())
        return eventStream((line) => {
          // Joining comes first, so the newcomer already belongs to the room when the tournament
          // is told to it. The function that join gives back is handed to the stream for its end.
          const leave = room.join(identity, line)
          tournaments.tell(room)
          return leave
        }, lines.signal)
      },
      'POST /api/world/:room/:action': async (call) => {
        // Only the table's own keys count. A plain lookup would also find inherited names such as
        // "constructor" and call them as actions.
        const act = Object.hasOwn(actions, call.part('action')) ? actions[call.part('action')] : undefined
        if (!act) return undefined
        // The body has to be read before the member is looked up, because a visitor's id is in it.
        const body = await recordIn(call)
        const { room, member } = memberOf(call, body)
        return act(room, member, body) ?? {}
      },
      'GET /api/world/stats/:address': ({ part }) => ({
        addr: part('address'),
        ...shownCareer(careers.of(part('address'))),
      }),
      'GET /api/world/leaders': ({ query }) => leaders(world, desk, query),
      'GET /api/world/tournament': ({ query }) => tournaments.view(Number(query.get('block')) || null),
      'GET /api/world/chain/:address': ({ part }) => tournaments.chainOf(part('address')),
      'GET /api/world/chain': () => tournaments.latest(),
      ...hunt.routes(world),
    } satisfies Routes
  },
}

function companyOf(room: Room): Company {
  // The class is asked before the name, so a card room gets card players even if its name begins
  // with "casino-".
  if (room instanceof CardRoom) return new CardCompany(room)
  return room.name.startsWith('casino-') ? new CasinoCompany(room) : new Company(room)
}

function newRoom(name: string, { careers, times, tournaments, cards }: WorldsDesk): Room {
  if (name === 'arena') return new Arena(name, careers, times, tournaments)
  return name === CARD_ROOM ? new CardRoom(name, careers, times, cards) : new Room(name, careers, times)
}

function identityOf(world: World, address: string | null): Identity {
  const visitor = { signed: false, name: null, number: null, pfp: null }
  // A visitor gets 8 random bytes as id, 16 hex digits, anew for each stream. Opening the room
  // again therefore makes somebody else of them.
  if (!address) return { id: toHex(randomBytes(8)), ...visitor }
  const { name = null, number: its = null, pfp = null } = people(world).get(address) ?? {}
  return { id: address, signed: true, name, number: its, pfp }
}

function leaders(world: World, { careers, rooms }: WorldsDesk, query: URLSearchParams) {
  // An unknown or missing board falls back to xp.
  const by = BOARDS.find((board) => board === query.get('by')) ?? 'xp'
  const here = [...rooms.values()].flatMap(({ members }) => [...members])
  // Later entries win in a Map, so the directory's name replaces the one a member joined with.
  // Members who are not in the directory keep their own entry.
  const known = new Map<string, Pick<Identity, 'name' | 'number'>>([...here, ...people(world)])
  const rows = [...careers].map(([addr, career]) => ({ addr, ...shownCareer(career) }))
  // Ratios need enough tries: 6 kills and 3 deaths make 9, one short of the kd board, while the
  // same row may still stand on the kills board. Rows at zero are left out, and a limit that is
  // missing, 0 or not a number becomes 50.
  const ranked = rows
    .filter(
      (row) => (by !== 'kd' || row.kills + row.deaths >= LEAST.kd) && (by !== 'accuracy' || row.uses >= LEAST.accuracy),
    )
    .filter((row) => row[by] > 0)
    .sort((a, b) => b[by] - a[by])
    .slice(0, Number(query.get('limit')) || 50)
  return {
    people: ranked.map((row, at) => {
      // Ranks follow the position in the list, so two people with equal values get different
      // ranks, in the order in which their careers were listed.
      const { name = null, number: its = null } = known.get(row.addr) ?? {}
      return { ...row, rank: at + 1, name, number: its }
    }),
  }
}

/** Gives people who look around alone some company, and two prizes to find. */
export function enliven(desk: WorldsDesk): void {
  desk.company = 3
  desk.hunt.hide({ place: 'oasis', x: 6, y: 0, z: -9, clue: 'Where the sand is warm and nobody looks.' })
  desk.hunt.hide({ place: 'oasis', x: -27, y: 0, z: 15, clue: 'Not far from the beginning of everything.' })
}
