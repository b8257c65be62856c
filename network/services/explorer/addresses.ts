import { now } from '#common/clock.ts'
import { hashOfAddress } from '../../ledger/address.ts'
import type { Ledger } from '../../ledger/ledger.ts'
import type { Output } from '../../ledger/records.ts'
import { type Call, Refused, type Routes, recordIn, textsIn } from '../../service.ts'
import {
  balanceOf,
  historyOf,
  isSpentByWaiting,
  mainScript,
  newestFirst,
  oldestFirst,
  pageOf,
  type Sight,
  scriptsOf,
  unspent,
} from './sight.ts'

/** The explorer takes so many addresses or txids in one request. */
const MOST_AT_ONCE = 20
const LONGEST_HISTORY = 1000

const isConfirmed = (output: Output) => output.tx.block !== null

/** Balances, coins and histories of addresses and scripts. */
export function addressRoutes(ledger: Ledger): Routes {
  const sightOf = ({ faults }: Call): Sight => ({ ledger, until: now() - (faults.lag ?? 0) })

  const rowOf = (sight: Sight) => (output: Output) => ({
    height: output.tx.block?.height ?? 0,
    tx_pos: output.vout,
    tx_hash: output.tx.txid,
    value: output.satoshis,
    isSpentInMempoolTx: isSpentByWaiting(output, sight),
    status: output.tx.block ? 'confirmed' : 'unconfirmed',
  })

  const coins = (script: string, call: Call, wanted: (output: Output) => boolean = () => true) => {
    const sight = sightOf(call)
    const { page, nextPageToken } = pageOf(unspent(script, sight).filter(wanted), oldestFirst, call.query.get('token'))
    return { script, result: page.map(rowOf(sight)), error: '', nextPageToken }
  }

  /** Answers for the one address in the path. */
  const one = (answer: (hash: string, call: Call) => object) => (call: Call) => {
    const address = call.part('address')
    const hash = hashOfAddress(address, ledger.chain)
    if (!hash) throw new Refused(400, 'invalid address')
    return { address, ...answer(hash, call) }
  }

  /** Answers for each address of a list. */
  const each = (answer: (hash: string, call: Call) => object) => async (call: Call) =>
    textsIn(await recordIn(call), 'addresses', MOST_AT_ONCE).map((address) => {
      const hash = hashOfAddress(address, ledger.chain)
      return hash ? { address, error: '', ...answer(hash, call) } : { address, error: 'invalid address' }
    })

  const confirmedCoins = (hash: string, call: Call) => coins(mainScript(hash), call, isConfirmed)
  const unconfirmedCoins = (hash: string, call: Call) => coins(mainScript(hash), call, (output) => !isConfirmed(output))
  const balance = (kind: 'confirmed' | 'unconfirmed') => (hash: string, call: Call) => ({
    script: mainScript(hash),
    [kind]: balanceOf(hash, sightOf(call))[kind],
    error: '',
    associatedScripts: scriptsOf(ledger, hash),
  })

  return {
    'POST /addresses/confirmed/balance': each(balance('confirmed')),
    'POST /addresses/unconfirmed/balance': each(balance('unconfirmed')),
    'POST /addresses/confirmed/unspent': each(confirmedCoins),
    'POST /addresses/unconfirmed/unspent': each(unconfirmedCoins),
    'POST /addresses/history/all': each((hash, call) => {
      const txs = historyOf(hash, sightOf(call))
      const { page, nextPageToken } = pageOf(
        txs.filter((tx) => tx.block),
        newestFirst,
        null,
        LONGEST_HISTORY,
      )
      const waiting = txs.filter((tx) => !tx.block).slice(0, LONGEST_HISTORY)
      return {
        confirmed: {
          result: page.map((tx) => ({ tx_hash: tx.txid, height: tx.block?.height })),
          nextPageToken,
          error: '',
        },
        unconfirmed: { result: waiting.map((tx) => ({ tx_hash: tx.txid })), error: '' },
      }
    }),

    'GET /address/:address/balance': one((hash, call) => balanceOf(hash, sightOf(call))),
    'GET /address/:address/unspent/all': one((hash, call) => coins(mainScript(hash), call)),
    'GET /address/:address/confirmed/unspent': one(confirmedCoins),
    'GET /address/:address/unconfirmed/unspent': one(unconfirmedCoins),
    'GET /address/:address/confirmed/balance': one(balance('confirmed')),
    'GET /address/:address/unconfirmed/balance': one(balance('unconfirmed')),
    'GET /address/:address/confirmed/history': one((hash, call) => {
      const mined = historyOf(hash, sightOf(call)).filter((tx) => tx.block)
      const size = Math.min(Number(call.query.get('limit') ?? 100), LONGEST_HISTORY)
      const { page, nextPageToken } = pageOf(mined, newestFirst, call.query.get('token'), size)
      return { result: page.map((tx) => ({ tx_hash: tx.txid, height: tx.block?.height })), error: '', nextPageToken }
    }),
    'GET /address/:address/unconfirmed/history': one((hash, call) => ({
      result: historyOf(hash, sightOf(call)).flatMap((tx) => (tx.block ? [] : [tx.txid])),
      error: '',
    })),

    'GET /script/:hash/unspent': (call) => knownScript(ledger, call) && coins(call.part('hash'), call).result,
    'GET /script/:hash/unspent/all': (call) => knownScript(ledger, call) && coins(call.part('hash'), call),
  }
}

/** Undefined, a 404, for a script that no output ever had. */
const knownScript = (ledger: Ledger, call: Call) => (ledger.index.withScript(call.part('hash')) ? true : undefined)
