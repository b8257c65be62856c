// Moves many pieces, up to 250 in one transaction. Listing many, taking listings back and party locks are moves, too.

import { chunk } from '#chain/explorer/apart.ts'
import { assertMainnetAddress } from '#chain/payments/address-check.ts'
import { p2pkhScript } from '#chain/scripts/p2pkh.ts'
import type { Asked } from '#chain/wallet.ts'
import { toHex } from '#common/bytes.ts'
import { isUnpaid, messageOf } from '#common/errors.ts'
import { PIECES_A_TRANSACTION } from '#common/settings.ts'
import { groupWhole } from '#common/texts/numbers.ts'
import type { MoveOptions, MoveRequest, MoveResult, PieceMove } from '#common/types/payments.ts'
import type { Coin, KeyEntry } from '#common/types/wallet.ts'
import { saveLists } from '../../holdings/lists.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import { homeOf, splitCoins } from '../../payments/many/split-coins.ts'
import { askedNow } from '../../payments/with-coins.ts'
import { type Tell, teller } from '../progress.ts'
import { chooseFeeCoins, payersFor } from './fee-coins.ts'
import { type Open, openerFor, openPieces } from './open-pieces.ts'
import { withParents } from './parents.ts'
import { type Holdings, holdingsOf, nameIn, screened } from './screen.ts'
import { transfer } from './transfer.ts'

const INPUT_BYTES = 149
/**
 * Eight bytes of amount, one of script length and 25 of P2PKH script. feeEstimate counts it once,
 * for the change.
 */
const OUTPUT_BYTES = 34
const FEE_MARGIN = 1.25
const SPARE_SATS = 200

/**
 * Bytes that a script's length itself takes in a transaction: 1 up to 252, 3 up to 65,535, and 5
 * beyond.
 */
const prefixSize = (length: number): number => (length < 253 ? 1 : length <= 65_535 ? 3 : 5)

/** Satoshis set aside for the fee of one transaction, with a margin. */
export function feeEstimate(requests: readonly MoveRequest[], feePerKb: number): number {
  // Starts from the change output, then adds each piece's own output: 8 bytes of amount, the
  // length prefix and the script.
  const outputs = requests.reduce((bytes, { lockingScript }) => {
    // The script is hex, so two characters make one byte.
    const length = lockingScript.length / 2
    return bytes + 8 + prefixSize(length) + length
  }, OUTPUT_BYTES)
  // One input more than there are pieces, for the coin that pays. Three pieces to P2PKH scripts
  // give 10 + 149 × 4 + 136 = 742 bytes, which at 100 satoshis per 1,000 bytes comes to 93 with
  // the margin, and 293 with the spare.
  const bytes = 10 + INPUT_BYTES * (requests.length + 1) + outputs
  return Math.ceil((bytes / 1000) * feePerKb * FEE_MARGIN) + SPARE_SATS
}

/**
 * Moves pieces to the scripts asked for. `leftBehind` has a line for each that cannot move. A failure stops the rest,
 * and `unsure` names pieces that may have moved in spite of it.
 */
export async function moveMany(
  wallet: MasterWallet,
  requests: readonly MoveRequest[],
  options: MoveOptions = {},
): Promise<MoveResult> {
  const holdings = holdingsOf(wallet)
  const { accepted, leftBehind } = screened(requests, holdings)
  const result: MoveResult = { txids: [], moved: 0, moves: [], leftBehind, fee: 0, raws: {} }
  // Nothing is chosen, split or reported when screening leaves no piece, so the caller gets only
  // the reasons.
  if (accepted.length === 0) return result

  // Keeps the batch size a whole number from 1 up to the limit: 0 becomes 1, 2.7 becomes 2, and a
  // number above the limit becomes the limit.
  const per = Math.min(PIECES_A_TRANSACTION, Math.max(1, Math.floor(options.per ?? PIECES_A_TRANSACTION)))
  const batches = chunk(accepted, per)
  const tell = teller(options, accepted.length, batches.length)
  const payers = payersFor(wallet, ownersOf(holdings, accepted))
  const open = openerFor(wallet, accepted)
  // Taken before the first await, so that a switch to another wallet during the move doesn't
  // change who pays.
  const asked = askedNow(wallet, payers)
  const home = await homeOf(wallet, payers[0])
  // Stands outside the try below: if the split fails, no piece has been touched yet and the error
  // goes to the caller instead of into `stopped`.
  const fees = await feesApart(wallet, batches, { fromSourceIds: payers, asked }, tell)
  const run: Run = {
    wallet,
    holdings,
    payers,
    asked,
    open,
    home,
    tell,
    result,
    total: accepted.length,
    batches,
    signed: [],
  }
  const { onSigned } = options
  if (onSigned) run.onSigned = onSigned
  // The split has a fee of its own. Each batch adds its fee to this later.
  result.fee = fees.fee
  try {
    // One after another, since the batches share `run.signed` and the result. With a single batch
    // there is no coin at the index, and moveBatch chooses one itself.
    for (const [index, batch] of batches.entries()) await moveBatch(run, batch, index, fees.coins[index])
  } catch (error) {
    result.stopped = messageOf(error)
    // `signed` is filled only between signing and the end of a batch, so this names pieces of the
    // failed transaction and not those that were sent before it.
    if (run.signed.length > 0 && !isUnpaid(error)) result.unsure = run.signed
  } finally {
    fees.release()
  }
  // Needed as well as the save in moveBatch, which is not reached when a batch fails or has
  // nothing to send.
  saveLists(wallet)
  return result
}

/**
 * A piece that isn't in the holdings adds no owner. Owners repeat when several pieces share one.
 */
const ownersOf = ({ pieces }: Holdings, requests: readonly MoveRequest[]): string[] =>
  requests.flatMap(({ outpoint }) => pieces.get(outpoint)?.sourceId ?? [])

interface FeesApart {
  /** One coin for each transaction, or none if there is only one transaction. */
  coins: Coin[]
  /**
   * Fee of the splitting transaction itself, not the sum of the coins. It is 0 when there was no
   * split.
   */
  fee: number
  release: () => void
}

/** Several transactions get a coin each for their fee, so that none waits for another's change. */
async function feesApart(
  wallet: MasterWallet,
  batches: readonly MoveRequest[][],
  from: { fromSourceIds: readonly string[]; asked: Asked },
  tell: Tell,
): Promise<FeesApart> {
  if (batches.length === 1) return { coins: [], fee: 0, release: () => {} }
  tell({ done: 0, batch: 0, said: `Setting aside the fees for ${batches.length} transactions` })
  // The order of the amounts matters: output n of the split becomes the fee coin of batch n.
  const amounts = batches.map((batch) => feeEstimate(batch, wallet.feePerKb()))
  const { tx, home, fee, release } = await splitCoins(wallet, { amounts, ...from })
  const txid = tx.id('hex')
  const { address, path, sourceId, compressed = true } = home
  const coins = amounts.map((satoshis, vout) => ({ txid, vout, satoshis, address, path, sourceId, compressed }))
  // Starts every release without waiting for it to finish.
  return { coins, fee, release: () => release.forEach((free) => void free()) }
}

/**
 * What the batches of one moveMany call share. `result` is the object that moveMany returns, and
 * each batch adds to it in place.
 */
interface Run {
  wallet: MasterWallet
  holdings: Holdings
  payers: readonly string[]
  asked: Asked
  open: Open
  home: KeyEntry
  tell: Tell
  result: MoveResult
  total: number
  batches: readonly MoveRequest[][]
  onSigned?: MoveOptions['onSigned']
  /** What the current transaction moves, once it is signed. */
  signed: PieceMove[]
}

/**
 * Moves one batch in one transaction: leaves out what can't be unlocked, sends the rest, and
 * enters it in the result once transfer has returned. An error goes up to moveMany, which then
 * starts no further batch.
 */
async function moveBatch(run: Run, batch: readonly MoveRequest[], index: number, feeCoin?: Coin): Promise<void> {
  const { wallet, result, tell } = run
  const outpoints = batch.map(({ outpoint }) => outpoint)
  const say = (said: string, txid?: string) =>
    tell({ done: result.moved, batch: index + 1, said, ...(txid && { txid }) })

  say(`Reading ${batch.length} pieces from the chain`)
  const spent = await wallet.spentAlready(outpoints)
  await withParents(wallet, outpoints, async (parents) => {
    const nameOf = (outpoint: string) => nameIn(run.holdings, outpoint)
    const { pieces, leftBehind } = openPieces(batch, { parents, spent, open: run.open, nameOf })
    // Added before sending, so that these lines are reported even if the transfer fails.
    result.leftBehind.push(...leftBehind)
    if (pieces.length === 0) return

    say(`Sending transaction ${index + 1} of ${run.batches.length}`)
    // Counts the whole batch, also pieces that were just left behind, so it may be higher than
    // needed. It matters only when no fee coin was set aside.
    const target = feeEstimate(batch, wallet.feePerKb())
    const { txid, rawTx, fee } = await transfer(wallet, {
      pieces,
      // The batch's own outpoints are excluded, or a piece could be picked to pay the fee of its
      // own move.
      choose: () =>
        feeCoin
          ? { chosen: [feeCoin] }
          : chooseFeeCoins(wallet, { target, without: outpoints, fromSourceIds: run.payers, asked: run.asked }),
      changeTo: async () => run.home,
      refusal: 'Refusing to broadcast: a piece would not land in its own output.',
      onSigned: (txid, rawTx) => {
        // Piece n goes to output n, so the new outpoints are known as soon as the txid is. They
        // are noted before the outcome is, because a failure from here on may leave the pieces
        // moved all the same.
        run.signed = pieces.map(({ outpoint }, vout) => ({ from: outpoint, to: `${txid}_${vout}` }))
        run.onSigned?.(run.signed, rawTx)
      },
    })
    result.txids.push(txid)
    result.raws[txid] = rawTx
    result.fee += fee
    result.moved += pieces.length
    result.moves.push(...run.signed)
    // Emptied once the moves are in the result, so that a later error doesn't report them as
    // unsure.
    run.signed = []
    // Save now: the app may be closed before the next transaction has gone out.
    saveLists(wallet)
    say(`Sent ${groupWhole(result.moved)} of ${groupWhole(run.total)}`, txid)
  })
}

/** Moves pieces to one address. */
export async function sendAssets(
  wallet: MasterWallet,
  outpoints: readonly string[],
  address: string,
  options: MoveOptions = {},
): Promise<MoveResult> {
  assertMainnetAddress(address)
  // One script serves all pieces. The address is trimmed here because it may come with spaces
  // around it.
  const lockingScript = toHex(p2pkhScript(address.trim()))
  return wallet.moveMany(
    outpoints.map((outpoint) => ({ outpoint, lockingScript })),
    options,
  )
}
