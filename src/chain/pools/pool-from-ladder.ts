// A launch sells a coin in steps with rising prices. This takes back the most expensive unsold steps, and puts their
// coins into the launch's pot. From there, the network opens the coin's pool.
import { refused } from '#common/errors.ts'
import { listIn, pick } from '#common/json.ts'
import { textIn, wholeNumber } from '../indexer/rows.ts'
import { heldScript } from '../markets/launch/launch-scripts.ts'
import { lockKeyOf } from '../scripts/listings/lock-key.ts'
import { decodeV2 } from '../scripts/listings/ordlock-v2.ts'
import { payWithTokens, tokenFundAddressOf, tokenOutput } from '../tokens/pay-tokens.ts'
import { isTokenId } from '../tokens/read-token.ts'
import { isOutpoint, splitOutpoint } from '../tx/outpoint.ts'
import type { TokenWallet } from '../wallet.ts'
import { indexingOutput, poolRecord } from './pool-outputs.ts'
import { askReaderAt, parentOf } from './read-pool.ts'
import { type LaunchStep, stepsToHold } from './shares.ts'

/**
 * What readLaunch lets through: txid and pot are not empty, and token has the form of a token id.
 * The steps may be fewer than the reader listed.
 */
interface CheckedLaunch {
  txid: string
  token: string
  pot: string
  steps: LaunchStep[]
}

/**
 * Gives a list of one step, or an empty one for a row that cannot be read, so that flatMap drops
 * bad rows without failing the launch.
 */
function stepIn(row: unknown): LaunchStep[] {
  const outpoint = pick(row, 'outpoint')
  const amt = wholeNumber(pick(row, 'amt'))
  const v = Number(pick(row, 'v'))
  const price = Number(pick(row, 'price'))
  // Text that is no number became NaN above, which isInteger turns down here.
  if (!isOutpoint(outpoint) || amt === null || !Number.isInteger(v) || !Number.isInteger(price)) return []
  const relisted = pick(row, 'relisted') === true
  return [{ v, amt: String(amt), price, kind: String(pick(row, 'kind')), relisted, outpoint }]
}

/**
 * Asks the reader about a launch and throws at the first reason against it. The reader's own error
 * text comes first, as it says more than the general refusals below.
 */
async function readLaunch(reader: string, launch: string): Promise<CheckedLaunch> {
  // Accepts both ways to write an outpoint: "AB.0" becomes "ab_0".
  const id = launch.toLowerCase().replace('.', '_')
  const answer = await askReaderAt(reader, `/api/launch/${encodeURIComponent(id)}`).catch(() => null)
  const said = textIn(pick(answer, 'error'))
  if (said) throw refused(said)
  if (pick(answer, 'ok') !== true) {
    const problems = listIn(pick(answer, 'problems')).map(String)
    throw refused(`That launch does not check out${problems.length > 0 ? `: ${problems.join('; ')}` : ''}.`)
  }
  if (pick(answer, 'held')) throw refused('This coin already holds coins back for its pool.')
  if (pick(answer, 'graduated'))
    throw refused('This coin has sold every step already: open its pool from your own BSV and coins instead.')
  if (!pick(answer, 'desk'))
    throw refused("This coin's pot is not on the house desk, so the house could not open it as a pool.")
  // A missing name becomes empty text, so the single check below covers all three.
  const [txid, token, pot] = ['txid', 'token', 'pot'].map((name) => textIn(pick(answer, name)) ?? '')
  if (!txid || !pot || !isTokenId(token)) throw refused('That launch does not check out.')
  return { txid, token, pot, steps: listIn(pick(answer, 'steps')).flatMap(stepIn) }
}

/**
 * Reads the launch, picks the steps, checks them against the chain and only then pays. Every
 * refusal in this function comes before payWithTokens, so it moves nothing.
 */
export async function poolFromLadderFor(
  wallet: TokenWallet,
  { reader, launch, app }: { reader: string; launch: string; app?: string },
): Promise<{ txid: string; rawTx: string; amt: string; steps: number }> {
  const { txid, token, pot, steps } = await readLaunch(reader, launch)
  const total = steps.reduce((sum, { amt }) => sum + BigInt(amt), 0n)
  const chosen = stepsToHold(steps, total)
  if (!chosen) throw refused('Too little of its ladder is left to hold a fifth of its coins for a pool.')
  // Only one parent is fetched for all steps. A step from another transaction would have its
  // output number looked up in the wrong one.
  if (chosen.steps.some(({ outpoint }) => splitOutpoint(outpoint).txid !== txid))
    throw refused("Those steps are not all on the coin's own ladder.")

  const fundAddress = await tokenFundAddressOf(token, { tries: 3, waitMs: 2_000 })
  // parentOf returns a transaction only if its id matches, so the scripts checked below are those
  // on chain, whatever the reader says.
  const parent = await parentOf(wallet, reader, txid)
  // The reader names the pot that the coins go into. Check that the steps pay into the same pot.
  const paysPot = ({ outpoint }: LaunchStep) => {
    // An output number that the parent lacks gives undefined, which counts as a step that does not
    // pay the pot.
    const step = parent.outputs[splitOutpoint(outpoint).vout]?.lockingScript
    return step && decodeV2(step.toUint8Array())?.payoutScript === pot.toLowerCase()
  }
  if (!chosen.steps.every(paysPot)) throw refused("That is not the coin's own pot, so nothing was moved.")
  const amt = String(chosen.amt)
  const payload = { launch: txid, steps: chosen.steps.map(({ v }) => v), v: 0, amt }
  const cancelKey = lockKeyOf(wallet)
  // The coins of all the chosen steps go into one output under the pot's lock. That is one coin
  // output for the indexer, so it gets 1 × 1,000 satoshis. Each step is an input with the same
  // parent and the wallet's key.
  const payment = await payWithTokens(
    wallet,
    [
      tokenOutput(heldScript(token, amt, pot)),
      indexingOutput(fundAddress, 1),
      await poolRecord(wallet, 'launch-pool', payload, app),
    ],
    chosen.steps.map(({ outpoint }) => ({ outpoint, parent, cancelKey })),
  )
  return { txid: payment.txid, rawTx: payment.rawTx, amt, steps: chosen.steps.length }
}
