// Servers and groups: who is in them, their channels, how others come in.
import { toHex } from '#common/bytes.ts'
import { unixNow } from '#common/clock.ts'
import { hosts } from '#common/hosts.ts'
import { randomBytes } from '#common/random.ts'
import { type Call, Refused, type Routes, recordIn } from '../../../service.ts'
import type { World } from '../../../world.ts'
import { findPerson, type Person, people } from '../people/directory.ts'
import { callerOf, signedInCaller } from '../sessions.ts'
import { newServer, type Server, settingsOf } from './desk.ts'
import { signedCall } from './records.ts'
import { isMember, isMod, membersOf, ownServerIn, roomOf, serverIn } from './rooms.ts'

const DAY_SECONDS = 86_400

/**
 * Tells whether a public key is known for the person, without passing on the key itself.
 */
const shownPerson = ({ addr, name, handle, number, pfp, pub }: Person) => ({
  addr,
  name,
  handle,
  number,
  pfp,
  signedIn: pub !== null,
})

/**
 * Each byte gives two characters, 0 to 9 or A to F: 5 bytes make a code of 10, 3 bytes make 6. The
 * capitals matter for the slugs of groups, because serverIn tries a path's slug in capitals when
 * it does not find it as written.
 */
const lettersOf = (bytes: number): string => toHex(randomBytes(bytes)).toUpperCase()

/**
 * Two kinds of checks guard the changes here. Orders of moderators go through moderating, which
 * wants a signed record that names the server; joining, leaving and invites need only the session.
 * Membership is kept twice, in the server's sets and in each person's joined list, so change it
 * through join and leave, which update both.
 */
export function serverRoutes(world: World): Routes {
  const { chat } = world.reader
  /** Signature → the group, so that a request that comes twice makes only one. */
  const groups = new Map<string, object>()

  const personAt = (address: string) => {
    const nobody = { name: null, handle: null, number: null, pfp: null, pub: null }
    // An address that the directory does not know still gets a row, with nulls for what is
    // missing. The empty numbers and profile only complete the type; shownPerson drops them.
    return shownPerson({ ...(people(world).get(address) ?? { ...nobody, addr: address, numbers: [], profile: null }) })
  }

  /** Reads a record that only the server's owner and moderators may sign. */
  async function moderating(call: Call, kind: string) {
    // The server is looked up before the body is read, so an unknown one is a 404 whatever was
    // signed.
    const server = serverIn(world, call)
    const given = await signedCall(world, call, kind)
    // Compared with the server's own slug and not with the path: for the server "TEA" the path may
    // say "tea", but the signed record must say "TEA". A record signed for one server is thus
    // refused on the path of another.
    if (given.record.slug !== server.slug) throw new Refused(400, { error: 'That was signed for another server.' })
    if (!isMod(server, given.caller)) throw new Refused(403, { error: 'Only its owner and moderators may do that.' })
    return { server, ...given }
  }

  // Joining twice changes nothing: the set ignores repeats, and the list is checked before the
  // push.
  function join(server: Server, address: string): void {
    server.members.add(address)
    const own = settingsOf(chat, address)
    if (!own.joined.includes(server.slug)) own.joined.push(server.slug)
  }

  // Takes away a moderator's role too, but leaves the owner field alone: an owner who leaves still
  // passes isMod and isMember.
  function leave(server: Server, address: string): void {
    server.members.delete(address)
    server.mods.delete(address)
    const own = settingsOf(chat, address)
    own.joined = own.joined.filter((slug) => slug !== server.slug)
  }

  // Both are in the invite as it is stored: until in unix seconds, uses as the number still left.
  // At the very second of until it is already over.
  const isGood = ({ until, uses }: { until: number; uses: number }) => until > unixNow() && uses > 0

  /** For orders that change nothing here: only checks that the signer may give them. */
  const passedOn = (kind: string) => async (call: Call) => {
    await moderating(call, kind)
    return { ok: true }
  }

  return {
    'GET /api/boards': (call) => {
      const caller = callerOf(world, call)
      // Private servers are left out for everybody but their members, so their names do not show
      // either.
      const seen = [...chat.servers.values()].filter((server) => !server.private || isMember(server, caller))
      return {
        boards: seen.map((server) => {
          const { slug, name, description, owner, private: isPrivate } = server
          const own = caller !== null && owner === caller
          return {
            slug,
            name,
            description,
            owner,
            private: isPrivate,
            ...(caller && { mine: own, own, member: isMember(server, caller) }),
          }
        }),
      }
    },
    'GET /api/boards/:slug/channels': (call) => {
      const server = ownServerIn(world, call)
      const channels = [...server.channels].map(([name, channel]) => ({ room: roomOf(server, name), ...channel }))
      return { board: { slug: server.slug, private: server.private }, channels }
    },
    'GET /api/boards/:slug/roles': (call) => {
      const { owner, mods } = ownServerIn(world, call)
      return { owner, mods: [...mods] }
    },
    'GET /api/boards/:slug/members': (call) => ({ members: membersOf(ownServerIn(world, call)).map(personAt) }),
    'GET /api/boards/:slug/channels/:channel/members': (call) => ({
      members: membersOf(ownServerIn(world, call)).map(personAt),
    }),
    'POST /api/boards/:slug/settings': async (call) => {
      const { server, record, body } = await moderating(call, 'morvik-board-settings')
      // An empty or absent value leaves the server as it is. Otherwise true and '1' make it
      // private, and other values, such as false or '0', make it public.
      if (body.private !== '' && body.private !== undefined)
        server.private = body.private === true || body.private === '1'
      // Adding comes before removing, so an address given in both fields ends up outside.
      if (record.add) join(server, String(record.add))
      if (record.remove) leave(server, String(record.remove))
      return { ok: true, private: server.private }
    },
    'POST /api/boards/:slug/channels': async (call) => {
      const { server, record } = await moderating(call, 'varnok-channel')
      const name = String(record.name ?? record.channel)
      // Keeps slashes, colons and spaces out of the names, which become the last part of a room's
      // name.
      if (!/^[A-Za-z0-9_-]{1,40}$/.test(name)) throw new Refused(400, { error: 'That is no name for a channel.' })
      // A channel that exists is kept, so a repeated request does not set its epoch and encryption
      // back.
      if (!server.channels.has(name)) server.channels.set(name, { epoch: 0, encrypted: false })
      return { ok: true, room: roomOf(server, name) }
    },
    'POST /api/boards/:slug/edit': async (call) => {
      const { server, record } = await moderating(call, 'morvik-board-edit')
      // Empty or missing fields keep the old text, so this route can replace a text but not clear
      // it.
      if (record.name) server.name = String(record.name)
      if (record.description) server.description = String(record.description)
      return { ok: true }
    },
    'POST /api/boards/:slug/icon': passedOn('varnok-icon'),
    'POST /api/boards/:slug/channels/access': passedOn('varnok-channel-access'),
    'POST /api/boards/:slug/moderate': passedOn('varnok-mod'),
    'POST /api/boards/:slug/roster': passedOn('varnok-roster'),
    'POST /api/boards/:slug/flag': passedOn('morvik-board-flag'),
    'POST /api/boards/:slug/flag/give': passedOn('morvik-board-flag-give'),
    'POST /api/boards/:slug/nick': async (call) => {
      await signedCall(world, call, 'varnok-nick')
      return { ok: true }
    },
    'GET /api/boards/:slug/invites': (call) => {
      const server = serverIn(world, call)
      if (!isMod(server, signedInCaller(world, call))) throw new Refused(403, { error: 'Only its owner sees that.' })
      return { invites: [...server.invites].map(([code, invite]) => ({ code, ...invite })) }
    },
    'POST /api/boards/:slug/invites': async (call) => {
      const server = serverIn(world, call)
      if (!isMod(server, signedInCaller(world, call)))
        throw new Refused(403, { error: 'Only its owner and moderators may do that.' })
      const { days, uses, revoke } = await recordIn(call)
      // A revoke ends the request here and makes no new code; the answer is false when there was
      // no such code.
      if (revoke) return { revoked: server.invites.delete(String(revoke)) }
      const code = lettersOf(5)
      // Zero days means no end, and 7 days adds 604800 seconds to now. Uses that are zero, missing
      // or no number mean that the count is practically unlimited.
      server.invites.set(code, {
        until: days === 0 ? Number.MAX_SAFE_INTEGER : unixNow() + Number(days) * DAY_SECONDS,
        uses: Number(uses) || Number.MAX_SAFE_INTEGER,
      })
      return { code, link: `${new URL(hosts.chatSite).origin}/join/${server.slug}/${code}` }
    },
    'GET /api/varnok/invite/:slug': (call) => {
      const { slug, name, private: isPrivate, invites } = serverIn(world, call)
      const invite = invites.get(call.query.get('code') ?? '')
      // A public server answers good for any code, even none, since joining it needs no invite.
      return { slug, name, private: isPrivate, good: !isPrivate || (invite !== undefined && isGood(invite)) }
    },
    'POST /api/varnok/join/:slug': async (call) => {
      const server = serverIn(world, call)
      const caller = signedInCaller(world, call)
      // The body is awaited before the invite is looked up. From there to the countdown nothing
      // waits, so two requests at once cannot both take the last use.
      const invite = server.invites.get(String((await recordIn(call)).code))
      // Only a newcomer to a private server uses up an invite. Members who come again, and those
      // who join a public server, cost it nothing.
      if (server.private && !isMember(server, caller)) {
        if (!invite || !isGood(invite)) throw new Refused(403, { error: 'That invite is no longer good.' })
        invite.uses--
      }
      join(server, caller)
      return { ok: true, slug: server.slug, room: roomOf(server, 'general') }
    },
    'POST /api/varnok/groups': async (call) => {
      const { caller, record } = await signedCall(world, call, 'varnok-group')
      // The answer is remembered even after the group has ended, so the same signed record never
      // makes a second group. Nothing is awaited between this lookup and the set below, so two
      // copies arriving together make one group as well.
      const before = groups.get(String(record.sig))
      if (before) return before
      // Empty pieces are dropped: "a,,b" gives two members, and no text gives none.
      const members = String(record.members ?? '')
        .split(',')
        .filter(Boolean)
      const slug = `G${lettersOf(3)}`
      const named = { slug, name: String(record.name), owner: caller }
      const group = newServer({ ...named, private: true, group: true })
      chat.servers.set(slug, group)
      for (const address of [caller, ...members]) join(group, address)
      const made = { room: roomOf(group, 'general'), slug, name: group.name }
      groups.set(String(record.sig), made)
      return made
    },
    'POST /api/varnok/groups/:slug/end': async (call) => {
      const { server } = await moderating(call, 'varnok-group-end')
      // membersOf returns a new array, so leave may delete from the sets during the loop. It runs
      // before the server is deleted so that the slug also goes from the members' joined lists.
      for (const address of membersOf(server)) leave(server, address)
      return { ended: chat.servers.delete(server.slug) }
    },
    'POST /api/varnok/groups/:slug/leave': (call) => {
      leave(serverIn(world, call), signedInCaller(world, call))
      return {}
    },
    'GET /api/varnok/who/:who': (call) => {
      signedInCaller(world, call)
      const person = findPerson(world, call.part('who'))
      if (!person) throw new Refused(404, { error: 'no such person' })
      return shownPerson(person)
    },
    'GET /api/varnok/pubkey/:address': (call) => {
      signedInCaller(world, call)
      const addr = call.part('address')
      // Comes from the reader's keys and not from the directory; without a key the answer holds
      // only the address.
      const pub = world.reader.keys.get(addr)
      return { addr, ...(pub && { pub }) }
    },
  }
}
