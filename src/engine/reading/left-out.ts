// Decides what happens to outputs that the wallet holds but a service's list leaves out. Such lists have gaps, so an
// output stays until something has spent it, or until neither the indexer nor the explorer knows it any more.
import type { TxoRow } from '#chain/indexer/rows.ts'
import { outpointOf } from '#chain/payments/spendable.ts'
import { now, within } from '#common/clock.ts'
import type { Place } from '../holdings/lists.ts'
import { LEFT_OUT_ASK_MAX, LEFT_OUT_INDEX_MAX, PENDING_CHANGE_MS, PROBE_WAIT_MS, WAITING_MAX } from '../limits.ts'
import type { MasterWallet } from '../master-wallet.ts'

/**
 * Returns the outpoints of the outputs that are gone. If there are many, only asks about some of them, and about others
 * the next time. If all of those are spent, the rest count as gone, too. If the network has lost a transaction, its
 * other outputs count as gone. Neither applies to outputs that an earlier call found to be there, or for which `counts`
 * returns true.
 */
export async function trulyGone<Output extends Place>(
  wallet: MasterWallet,
  outputs: readonly Output[],
  counts: (output: Output) => boolean = () => false,
): Promise<Set<string>> {
  if (outputs.length === 0) return new Set()
  const { stillThere } = wallet
  const places = new Map(outputs.map((output) => [outpointOf(output), output]))
  const turn = (outpoint: string) => stillThere.get(outpoint) ?? 0
  const asked = [...places.keys()].toSorted((a, b) => turn(a) - turn(b)).slice(0, LEFT_OUT_INDEX_MAX)
  const said = await indexSaidInTime(wallet, asked)
  const gone = new Set(asked.filter((outpoint) => said?.get(outpoint)?.spent))
  const open = asked.filter((outpoint) => !gone.has(outpoint)).slice(0, LEFT_OUT_ASK_MAX)
  const ends = await Promise.all(
    open.map((outpoint) => endOf(wallet, places.get(outpoint) as Place, said?.has(outpoint) === false)),
  )
  for (const [place, outpoint] of open.entries()) if (ends[place]) gone.add(outpoint)
  const areSpent = ends.every((end) => end === 'spent')
  const lostTxids = new Set(
    open.filter((_, place) => ends[place] === 'lost').map((outpoint) => places.get(outpoint)?.txid),
  )

  for (const outpoint of [...gone, ...open]) stillThere.delete(outpoint)
  const there = open.filter((outpoint) => !gone.has(outpoint))
  for (const outpoint of there) stillThere.set(outpoint, now())
  for (const outpoint of [...stillThere.keys()].slice(0, -WAITING_MAX)) stillThere.delete(outpoint)
  const followsOthers = (outpoint: string, output: Output) =>
    (areSpent || lostTxids.has(output.txid)) && !stillThere.has(outpoint) && !counts(output)
  const left = [...places].filter(([outpoint, output]) => gone.has(outpoint) || followsOthers(outpoint, output))
  return new Set(left.map(([outpoint]) => outpoint))
}

/**
 * How an output ended: the explorer knows what spent it, or no service knows its transaction. Returns null if it is
 * still there, or if nobody can say.
 */
async function endOf(
  { woc, ourPays }: MasterWallet,
  { txid, vout }: Place,
  isUnindexed: boolean,
): Promise<'spent' | 'lost' | null> {
  const spend = await woc.spentBy(txid, vout, 'soon').catch(() => null)
  if (spend !== null) return 'spent'
  // Leave out the wallet's own recent payments: `pay-checks.ts` asks whether those went out.
  const isFresh = now() - (ourPays.get(txid)?.at ?? 0) <= PENDING_CHANGE_MS
  return isUnindexed && !isFresh && (await woc.txKnown(txid, 'soon')) === false ? 'lost' : null
}

/**
 * Returns what the indexer says of these outputs, or of the first ones if there are many; null if the indexer fails or
 * takes too long.
 */
export const indexSaidInTime = (
  wallet: MasterWallet,
  outpoints: readonly string[],
): Promise<ReadonlyMap<string, TxoRow> | null> =>
  within(PROBE_WAIT_MS, wallet.indexSaid(outpoints.slice(0, LEFT_OUT_INDEX_MAX)), null).catch(() => null)
