// Moskel: questions, their pots and bets, read off the chain. A bet counts for the money that it put into the pot, not
// for what it says.
import { canHoldPot, potScriptHex } from '#chain/scripts/prediction-pot.ts'
import { toHex } from '#common/bytes.ts'
import { unixNow } from '#common/clock.ts'
import { pick } from '#common/json.ts'
import { Refused } from '../../../service.ts'
import type { World } from '../../../world.ts'
import { people } from '../people/directory.ts'
import { type GenuineRecord, genuineRecords } from '../records/index.ts'
import type { AppService } from './apps.ts'

interface PredictionsDesk {
  /** Whether questions come with the pot of other arbiters. */
  lies: boolean
}

/**
 * The numbers whose holders settle questions. arbiterKeys gives one key for each person, so
 * somebody who holds two of these numbers adds only one.
 */
const SEATS = [0, 1, 2]

/** The keys of the holders of #0, #1 and #2, as far as they are known. */
export const arbiterKeys = (world: World): string[] =>
  [...people(world).values()]
    .filter(({ numbers, pub }) => pub && numbers.some((number) => SEATS.includes(number)))
    .flatMap(({ pub }) => pub ?? [])

/**
 * Questions have no parent and are asked for by type alone. Bets and settlements name the txid of
 * their question as parent.
 */
const assertions = (world: World, type: string, parent?: string): GenuineRecord[] =>
  genuineRecords(world.main, 'morvik-assert').filter(
    ({ record }) => record.type === type && (!parent || record.parent === parent),
  )

function shown(world: World, { txid, record }: GenuineRecord, desk: PredictionsDesk = { lies: false }) {
  const { q, closes, fee, arbiters } = record.payload as Record<string, unknown>
  const keys = Array.isArray(arbiters) ? arbiters.map(String) : []
  // Keys that can't hold a pot give no script. No output equals null, so such a question shows no
  // bets and a total of 0.
  const potScript = canHoldPot(keys) ? potScriptHex(txid, keys) : null
  const seats = new Set(keys)
  // For each outcome, the authors who named it. As a Set, it counts an arbiter who repeats an
  // outcome once.
  const votes = new Map<string, Set<unknown>>()
  for (const settled of assertions(world, 'resolve', txid)) {
    const said = String(pick(settled.record, 'payload', 'outcome'))
    // The right to settle comes from the keys written in the question itself, not from whoever
    // holds the seats now.
    if (seats.has(String(settled.record.pub))) votes.set(said, (votes.get(said) ?? new Set()).add(settled.author))
  }
  // Takes two different authors. With yes from a and no from b and c the outcome is no, and with
  // one vote for each it stays null.
  const outcome = [...votes].find(([, voters]) => voters.size >= 2)?.[0] ?? null
  const bets = assertions(world, 'bet', txid).flatMap((bet) => {
    const outputs = world.main.tx(bet.txid)?.outputs ?? []
    // The stake is what the transaction pays to the pot script, whatever the record claims. Only
    // the first such output counts, and a bet without one is dropped.
    const sats = outputs.find(({ script }) => toHex(script) === potScript)?.satoshis ?? 0
    const ts = Number(bet.record.t)
    // A bet dated exactly at the closing time is too late.
    return sats > 0 && ts < Number(closes) ? [{ side: pick(bet.record, 'payload', 'side'), sats, ts }] : []
  })
  const sumOf = (side?: string) =>
    bets.filter((bet) => !side || bet.side === side).reduce((sum, { sats }) => sum + sats, 0)
  // The share of yes below is taken from this sum: 3,000 of 4,000 gives 75. An empty pot would
  // mean a division by zero, so it shows 50.
  const total = sumOf()
  return {
    txid,
    q,
    closes,
    fee,
    arbiters: keys,
    total,
    bets: bets.reverse(),
    outcome,
    yesPct: total > 0 ? (100 * sumOf('yes')) / total : 50,
    open: Number(closes) > unixNow() && outcome === null,
    potScript: desk.lies ? potScriptHex('0'.repeat(64), keys) : potScript,
  }
}

export function questionOf(world: World, txid: string) {
  const question = assertions(world, 'market').find((one) => one.txid === txid)
  if (!question) throw new Refused(404, { error: 'There is no such question.' })
  // Only a single question is read with the real desk, so `lies` has no effect on the list in
  // questionsOf.
  return shown(world, question, world.apps.predictions)
}

export const questionsOf = (world: World) =>
  assertions(world, 'market')
    .map((one) => shown(world, one))
    .reverse()

/** The coins' market uses the same paths, so `coins/routes.ts` answers for both. */
export const predictions: AppService<PredictionsDesk> = {
  desk: () => ({ lies: false }),
  routes: () => ({}),
}
