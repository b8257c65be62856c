// Pravel: polls and elections, with a registrar and trustees who can be told to cheat.
import { rollRoot } from '#chain/ballots/invitations.ts'
import type { Partial } from '#chain/ballots/tally.ts'
import { Refused, recordIn, textsIn } from '../../../../service.ts'
import type { World } from '../../../../world.ts'
import { signerOf } from '../../signed.ts'
import type { AppService } from '../apps.ts'
import { PollsDesk, publicKeys } from './desk.ts'
import { PAGE, voteByCode } from './invited.ts'
import { openedBy, type PollRecord, pollRecords, pollView, statusOf } from './read-polls.ts'
import { giveToken, takeBallot } from './registrar.ts'

/**
 * The limit that the roll route hands to textsIn for the list of hashes in one upload.
 */
const INVITED_MAX = 100_000

/**
 * Searches the poll records afresh on every call and turns a missing poll into a 404, so the
 * routes can use the result without a null check.
 */
function pollOf(world: World, txid: string): PollRecord {
  const poll = pollRecords(world).find((entry) => entry.txid === txid)
  if (!poll) throw new Refused(404, { error: 'There is no such poll.' })
  return poll
}

/** What a cheating reader sends instead. */
function tricked<Ballot extends { token: unknown }>(
  { trick }: PollsDesk,
  ballots: Ballot[],
  partials: Partial[],
): { ballots: Ballot[]; partials: Partial[] } {
  // Each trick needs something to work on. Without it the lists go out unchanged, and the lists
  // passed in are never altered. For ballots [a, b], 'ballot twice' sends [a, a, b].
  const [first, ...others] = ballots
  const [part, other] = partials
  if (trick === 'ballot twice' && first) return { ballots: [first, ...ballots], partials }
  // The first ballot gets the token of the second, or a made-up one if it is the only ballot.
  if (trick === 'forged token' && first)
    return { ballots: [{ ...first, token: others[0]?.token ?? { Rp: '', s: '1' } }, ...others], partials }
  // Trustee one's entry keeps its other fields but carries the parts of trustee two, so this needs
  // two partials and does nothing while the poll is still running.
  if (trick === 'false part' && part && other)
    return { ballots, partials: [{ ...part, parts: other.parts }, ...partials.slice(1)] }
  return { ballots, partials }
}

export const polls: AppService<PollsDesk> = {
  desk: () => new PollsDesk(),
  routes: (world, desk) => ({
    'GET /pravel': () => new Response(PAGE, { headers: { 'content-type': 'text/html' } }),
    'GET /api/polls': async ({ query }) => {
      // Asking for one author also lists their polls with scope 'nobody', which the general list
      // leaves out. The list is reversed before the cut, so of 150 matches and no limit the last
      // 100 are returned, last one first. Only those that survive the cut are tallied.
      const by = query.get('by')
      const wanted = pollRecords(world)
        .filter(({ author, record }) => (by ? author === by : record.scope !== 'nobody'))
        .reverse()
        .slice(0, Number(query.get('limit') ?? 100))
      return { polls: await Promise.all(wanted.map((poll) => pollView(world, desk, poll))) }
    },
    'GET /api/poll/:txid': ({ part }) => pollView(world, desk, pollOf(world, part('txid'))),
    'GET /api/poll/:txid/ballots': async ({ part }) => {
      const poll = pollOf(world, part('txid'))
      const opened = await openedBy(world, desk, poll)
      const { tallyKey, registrarPk, trustees, options } = poll.spec
      // openedBy doesn't look at the status, so the partials have to be held back here until the
      // poll is closed.
      const partials = statusOf(poll, desk) === 'closed' ? opened.partials : []
      return { tallyKey, registrarPk, trustees, options, ...tricked(desk, opened.ballots, partials) }
    },
    'POST /api/poll/:txid/token': async (call) =>
      giveToken(world, desk, pollOf(world, call.part('txid')), await recordIn(call)),
    'POST /api/poll/:txid/ballot': async (call) =>
      takeBallot(world, desk, pollOf(world, call.part('txid')), await recordIn(call)),
    'POST /api/poll/:txid/invited': async (call) => {
      const { code, choice } = await recordIn(call)
      return voteByCode(world, desk, pollOf(world, call.part('txid')), String(code), Number(choice))
    },
    'POST /api/polls/ceremony': async (call) => {
      const { record } = signerOf(await recordIn(call))
      // The id goes back to the caller because the bind route asks for it, once a poll that names
      // these keys is on the chain.
      const { id, ceremony } = desk.hold(Number(record.trustees))
      return { ceremony: id, ...publicKeys(ceremony) }
    },
    'POST /api/polls/ceremony/bind': async (call) => {
      const { ceremony, txid } = await recordIn(call)
      const keys = desk.ceremonies.get(String(ceremony))
      const { spec } = pollOf(world, String(txid))
      // The ceremony is held before the poll has a txid, so the two are joined afterwards. The
      // tally key in the poll's spec must equal that of the ceremony, or the txid would be tied to
      // keys that its ballots were not made for.
      if (!keys || publicKeys(keys).tallyKey !== spec.tallyKey)
        throw new Refused(400, { error: 'Those are not the keys of that poll.' })
      desk.bound.set(String(txid), String(ceremony))
      return { ok: true }
    },
    'POST /api/polls/roll': async (call) => {
      const body = await recordIn(call)
      const hashes = textsIn(body, 'hashes', INVITED_MAX)
      // The signature is checked over the body without the hashes. The signed count and root then
      // vouch for the list, so a hash that is added, dropped or changed is refused.
      const { hashes: _, ...signed } = body
      const { record } = signerOf(signed)
      if (record.n !== hashes.length || record.root !== (await rollRoot(hashes)))
        throw new Refused(400, { error: 'Those hashes are not under that root.' })
      // Kept under the root because giveInvitedToken looks the roll up by the root in the poll's
      // spec.
      desk.rolls.set(String(record.root), new Set(hashes))
      return { ok: true }
    },
  }),
}
