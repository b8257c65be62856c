/*
 * Serves the ledger's transactions to the explorer's callers: details as JSON, raw hex, the
 * spender of an output and the proof of a place in a block, and hands new ones to the ledger. The
 * handlers look ids up when the call comes and shape the answer from the record they find, so
 * nothing is kept here between calls. A single lookup that finds nothing returns undefined, while
 * the list routes leave unknown ids out.
 */
import { toHex } from '#common/bytes.ts'
import type { Ledger } from '../../ledger/ledger.ts'
import { bumpOf } from '../../ledger/merkle.ts'
import type { Tx } from '../../ledger/records.ts'
import { Refusal } from '../../ledger/refusal.ts'
import { Refused, type Routes, recordIn, textsIn } from '../../service.ts'

const MOST_AT_ONCE = 20
/** How many bytes of a script the explorer shows in a transaction's details. */
const SCRIPT_SHOWN = 50_000
/**
 * Satoshis are divided by this for the answer, so 150,000,000 satoshis are told as 1.5.
 */
const COIN = 100_000_000

/** What the explorer tells of a transaction. */
function details(tx: Tx, ledger: Ledger) {
  const { block } = tx
  // A waiting transaction has no block, so the spread at the end adds no block fields. The tip
  // itself counts as one confirmation: with the tip at 105, a block at 103 gives 105 - 103 + 1 =
  // 3.
  return {
    txid: tx.txid,
    hash: tx.txid,
    size: tx.raw.length,
    vin: tx.spends.map((output) => ({ txid: output.tx.txid, vout: output.vout })),
    vout: tx.outputs.map(({ satoshis, vout, script }) => ({
      value: satoshis / COIN,
      n: vout,
      scriptPubKey: { hex: toHex(script.subarray(0, SCRIPT_SHOWN)), isTruncated: script.length > SCRIPT_SHOWN },
    })),
    ...(block && {
      blockhash: block.hash,
      blockheight: block.height,
      blocktime: block.time,
      time: block.time,
      confirmations: ledger.tip.height - block.height + 1,
    }),
  }
}

/** The proof that a transaction is in its block, as BUMP hex; undefined if it is in none. */
export function proofOf(tx: Tx | null | undefined): string | undefined {
  if (!tx?.block) return undefined
  const { height, txs } = tx.block
  // The position is found by object identity, so the record must be the very one that the block
  // holds, not a copy of it.
  return bumpOf(
    height,
    txs.map(({ txid }) => txid),
    txs.indexOf(tx),
  )
}

/** Transactions by id, their proofs, and the way to send new ones. */
export function transactionRoutes(ledger: Ledger): Routes {
  // Dropped ids can make the answer shorter than the question, so callers must match rows by txid
  // and not by position.
  const known = (txids: readonly string[]) => txids.flatMap((txid) => ledger.tx(txid) ?? [])

  return {
    'POST /txs': async (call) =>
      known(textsIn(await recordIn(call), 'txids', MOST_AT_ONCE)).map((tx) => details(tx, ledger)),
    'POST /txs/hex': async (call) =>
      known(textsIn(await recordIn(call), 'txids', MOST_AT_ONCE)).map(({ txid, raw }) => ({ txid, hex: toHex(raw) })),
    'GET /tx/hash/:txid': ({ part }) => {
      const tx = ledger.tx(part('txid'))
      return tx ? details(tx, ledger) : undefined
    },
    'GET /tx/:txid/hex': ({ part }) => {
      const tx = ledger.tx(part('txid'))
      return tx ? new Response(toHex(tx.raw)) : undefined
    },
    'GET /tx/:txid/:vout/spent': ({ part }) => {
      // An output number that is no number finds no output, and ends in the same 400 as an unknown
      // transaction. An unspent output is different: it gives undefined.
      const output = ledger.tx(part('txid'))?.outputs[Number(part('vout'))]
      if (!output) throw new Refused(400, 'Bad Request')
      const spender = output.spentBy
      if (!spender) return undefined
      return { txid: spender.tx.txid, vin: spender.vin, status: spender.tx.block ? 'confirmed' : 'unconfirmed' }
    },
    'GET /tx/:txid/proof/bump': ({ part }) => {
      const proof = proofOf(ledger.tx(part('txid')))
      return proof && new Response(proof)
    },
    'POST /tx/raw': async (call) => {
      const { txhex } = await recordIn(call)
      if (typeof txhex !== 'string') throw new Refused(400, '"txhex" is missing')
      try {
        return ledger.accept(txhex).txid
      } catch (error) {
        // A refusal by the ledger is the sender's matter and becomes a 400; other errors are
        // thrown on unchanged.
        if (error instanceof Refusal) throw new Refused(400, `unexpected response code 500: ${error.message}`)
        throw error
      }
    },
  }
}
