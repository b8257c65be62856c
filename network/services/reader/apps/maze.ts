// The maze's back end: what players save on chain, how far their runs are, and the treasure that they find.
import { now, timeSince, unixNow } from '#common/clock.ts'
import { count, flag, listOf, maybe, number, or, orNull, readAs, record, text, words } from '#common/shape.ts'
import { Refused, recordIn } from '../../../service.ts'
import { people } from '../people/directory.ts'
import { genuineRecords, recordsOf } from '../records/index.ts'
import { knownSigner } from '../signed.ts'
import type { AppService } from './apps.ts'

/**
 * The treasure route reads both fields at each claim, so a change takes effect with the next one.
 */
interface MazeDesk {
  /** How many pieces there are of each treasure. */
  supply: number
  /** Whether claims are put off, and have to be made again later. */
  isBusy: boolean
}

/**
 * The place is an offset from the centre of the district's room, not a position in the world.
 */
const Died = record({ district: count, dx: number, dz: number, message: text })
/**
 * A run without cheated counts as honest, and one without died is still going on.
 */
const Run = record({
  startedAt: count,
  furthest: count,
  district: count,
  kills: count,
  cheated: or(flag, false),
  died: maybe(Died),
})
const Claim = record({ district: count, egg: text })
/** The names of the treasures in the alcoves. */
const TREASURES: Readonly<Record<string, string>> = {
  'egg-coin': 'Old Coin',
  'egg-vyk': 'Sleeping Vyk',
  'egg-rig': 'First Miner',
  'egg-scroll': 'Sealed Scroll',
}
/**
 * The whole shape must fit, though the route keeps only the address, the place and the picture.
 */
const Walker = record({ addr: words, x: number, z: number, yaw: number, name: orNull(text), pfp: orNull(text) })
const Asked = record({ txids: listOf(text) })
/**
 * Applied when the list is asked for. Each report renews the time, so a player who stops reporting
 * drops out of the answer after ten seconds.
 */
const GONE_AFTER_MS = 10_000

/**
 * Treasure owners and walkers live in the closure of routes, while runners and skulls belong to
 * the land app, which the run route reaches through the world.
 */
export const maze: AppService<MazeDesk> = {
  desk: () => ({ supply: 21, isBusy: false }),

  routes(world, desk) {
    const { main } = world
    // From district and egg, such as "21 egg-coin", to the owners in the order of their claims.
    const found = new Map<string, string[]>()
    const walkers = new Map<string, { addr: string; x: number; z: number; pfp: string | null; seen: number }>()
    // The first text or body in the transaction that is a string; null if there is none or the
    // transaction is unknown.
    const writtenIn = (txid: string): string | null => {
      const tx = main.tx(txid)
      const said = (tx ? recordsOf(tx) : []).map((entry) => entry.record?.text ?? entry.record?.body)
      return said.find((one) => typeof one === 'string') ?? null
    }
    return {
      'POST /api/presence/maze': async (call) => {
        const walker = readAs(Walker, await recordIn(call))
        if (!walker) throw new Refused(400, { error: 'That is nobody.' })
        const { addr, x, z, pfp } = walker
        walkers.set(addr, { addr, x, z, pfp, seen: now() })
        return { ok: true }
      },
      'GET /api/presence/maze': () => ({
        people: [...walkers.values()].filter(({ seen }) => timeSince(seen) < GONE_AFTER_MS),
      }),
      'POST /api/velmora/messages': async (call) => {
        const { txids = [] } = readAs(Asked, await recordIn(call)) ?? {}
        const texts = txids.map((txid) => [txid, writtenIn(txid)] as const)
        // Transactions without a text are left out of the answer, not listed as null.
        return { messages: Object.fromEntries(texts.flatMap(([txid, said]) => (said ? [[txid, { text: said }]] : []))) }
      },
      'GET /api/assertions': ({ query }) => {
        const type = query.get('type')
        const author = query.get('author')
        const own = genuineRecords(main, 'morvik-assert').filter(
          (entry) => entry.record.type === type && entry.author === author,
        )
        // From a save to the one that builds on it: if B names A as its parent, A is superseded by
        // B, and B by null. First saves all land under undefined, which no txid looks up.
        const next = new Map(own.map(({ txid, record: { parent } }) => [parent, txid]))
        // Reversing changes the array in place, so it comes after the map above, where the later
        // of two children should win. A limit that is missing, zero or no number becomes 50.
        const newest = own.reverse().slice(0, Number(query.get('limit')) || 50)
        return { assertions: newest.map(({ txid }) => ({ txid, superseded_by: next.get(txid) ?? null })) }
      },
      'GET /api/assertion/:txid': ({ part }) => {
        const known = genuineRecords(main, 'morvik-assert').find(({ txid }) => txid === part('txid'))
        if (!known) throw new Refused(404, { error: 'There is no such assertion.' })
        return { assertion: { txid: known.txid, author: known.author, payload: known.record.payload } }
      },

      'POST /api/maze/run': async (call) => {
        // The address comes from the signature check, not from a field of the run.
        const { address: addr, record: said } = knownSigner(world, await recordIn(call))
        const run = readAs(Run, said)
        if (!run) throw new Refused(400, { error: 'That is no run.' })
        const { runners, skulls } = world.apps.land
        const { name, handle, number: held } = people(world).get(addr) ?? {}
        const who = { addr, ...(name && { name }), ...(handle && { handle }), ...(held && { number: held }) }
        const { furthest, district, kills, cheated, died } = run
        const at = runners.findIndex((runner) => runner.addr === addr)
        // The best never falls: after 31, a run that ends at 12 shows furthest 12 and best 31. For
        // a newcomer the index is -1, which finds nothing and counts as 0.
        const best = Math.max(runners[at]?.best ?? 0, cheated ? 0 : furthest)
        const runner = { ...who, furthest, district, kills, best, online: true }
        // Replaces the player's row where it stands, or appends one, since a splice at the end
        // removes nothing. A cheated run leaves the board as it was, but its death below still
        // leaves a skull.
        if (!cheated) runners.splice(at < 0 ? runners.length : at, 1, runner)
        if (died) skulls.push({ ...who, furthest, kills, ...died, t: unixNow() })
        return { ok: true }
      },
      'POST /api/maze/treasure': async (call) => {
        const { address, record: said } = knownSigner(world, await recordIn(call))
        const claim = readAs(Claim, said)
        if (said.p !== 'maze-treasure' || !claim) throw new Refused(400, { error: 'that is no treasure' })
        // Comes before the owners are looked at, so a claim that is put off uses up no piece and
        // can be made again. The two 409 refusals below are final.
        if (desk.isBusy) throw new Refused(503, { error: 'the Treasure Room is closed for a moment', retry: true })
        const key = `${claim.district} ${claim.egg}`
        const owners = found.get(key) ?? []
        // Asked before the supply, so that an owner hears of owning it even when all are gone.
        if (owners.includes(address)) throw new Refused(409, { error: 'you have that one already' })
        if (owners.length >= desk.supply) throw new Refused(409, { error: 'others were here before, and took it all' })
        // Nothing is awaited between reading the owners and this line, so two claims at once
        // cannot both get the last piece.
        found.set(key, [...owners, address])
        // Counted from one: the first owner gets 1 of 21. An egg without a name in the table goes
        // by its own key.
        return { name: TREASURES[claim.egg] ?? claim.egg, n: owners.length + 1, supply: desk.supply }
      },
    }
  },
}
