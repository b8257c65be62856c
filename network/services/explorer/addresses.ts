/*
 * Serves balances, unspent coins and histories from a ledger. Calls are turned into a Sight, a
 * ledger with a cutoff time, and the helpers of sight.ts work out what can be seen through it.
 * Routes with an address in the path go through one, and routes that take a list go through each;
 * both turn addresses into hashes first. Script routes skip that step and pass their hash straight
 * to coins.
 */
import { now } from '#common/clock.ts'
import { hashOfAddress } from '../../ledger/address.ts'
import type { Ledger } from '../../ledger/ledger.ts'
import type { Output, Tx } from '../../ledger/records.ts'
import { type Call, Refused, type Routes, recordIn, textsIn } from '../../service.ts'
import type { ExplorerRows } from '../../world.ts'
import {
  balanceOf,
  historyOf,
  isSpentByWaiting,
  mainScript,
  newestFirst,
  oldestFirst,
  pageOf,
  pagesTogether,
  type Sight,
  scriptsOf,
  unspent,
} from './sight.ts'

/** In one request. */
const ADDRESSES_MAX = 20

const isConfirmed = (output: Output) => output.tx.block !== null

/** Balances, coins and histories of addresses and scripts. */
export function addressRoutes(ledger: Ledger, most: ExplorerRows): Routes {
  // A lag fault moves the cutoff into the past, so a lag of 5000 gives the view of now() - 5000.
  // Without a fault the cutoff is the present.
  const sightOf = ({ faults }: Call): Sight => ({ ledger, until: now() - (faults.lag ?? 0) })

  // A coin that waits for a block has height 0 and the status 'unconfirmed'. The sight is passed
  // in so that the spent mark is judged at the same cutoff as the list itself.
  const rowOf = (sight: Sight) => (output: Output) => ({
    height: output.tx.block?.height ?? 0,
    tx_pos: output.vout,
    tx_hash: output.tx.txid,
    value: output.satoshis,
    isSpentInMempoolTx: isSpentByWaiting(output, sight),
    status: output.tx.block ? 'confirmed' : 'unconfirmed',
  })

  // The script is given as its hash, either from mainScript or from the path.
  const coins = (script: string, call: Call, wanted: (output: Output) => boolean = () => true) => {
    const sight = sightOf(call)
    // The filter comes before the paging, so unwanted coins take no room on a page. The token in
    // the query says where the page begins.
    const { page, nextPageToken } = pageOf(unspent(script, sight).filter(wanted), oldestFirst, call.query.get('token'))
    return { script, result: page.map(rowOf(sight)), error: '', nextPageToken }
  }

  /** Answers for the one address in the path. */
  const one = (answer: (hash: string, call: Call) => object) => (call: Call) => {
    const address = call.part('address')
    const hash = hashOfAddress(address, ledger.chain)
    // A bad address in the path fails the whole request, while in a list it only marks its own
    // entry.
    if (!hash) throw new Refused(400, 'invalid address')
    return { address, ...answer(hash, call) }
  }

  /**
   * Answers for each address of a list. `answerTo` is called once for each request, so that all its addresses can share
   * one limit.
   */
  const each = (answerTo: (call: Call) => (hash: string) => object) => async (call: Call) => {
    // This must stay outside the map: answerTo may create pagers that have to live on from one
    // address to the next.
    const answer = answerTo(call)
    return textsIn(await recordIn(call), 'addresses', ADDRESSES_MAX).map((address) => {
      const hash = hashOfAddress(address, ledger.chain)
      // The empty error comes before the spread, so an answer with an error of its own would
      // replace it. A bad address keeps its place in the list.
      return hash ? { address, error: '', ...answer(hash) } : { address, error: 'invalid address' }
    })
  }

  const isWaiting = (output: Output) => !isConfirmed(output)
  const confirmedCoins = (hash: string, call: Call) => coins(mainScript(hash), call, isConfirmed)
  const unconfirmedCoins = (hash: string, call: Call) => coins(mainScript(hash), call, isWaiting)
  // Unlike coins, this takes no page token from the query. The pager and the sight are made once
  // per request, so all addresses share the limit of most.coins and one cutoff. Made in the inner
  // function, the pager would grant each address the full limit.
  const fewCoins = (wanted: (output: Output) => boolean) => (call: Call) => {
    const sight = sightOf(call)
    const take = pagesTogether(oldestFirst, most.coins)
    return (hash: string) => {
      const script = mainScript(hash)
      const { page, nextPageToken } = take(unspent(script, sight).filter(wanted))
      return { script, result: page.map(rowOf(sight)), nextPageToken }
    }
  }
  // The kind is also the name of the field: 'confirmed' gives an answer with a confirmed sum and
  // no unconfirmed one.
  const balance = (kind: 'confirmed' | 'unconfirmed') => (hash: string, call: Call) => ({
    script: mainScript(hash),
    [kind]: balanceOf(hash, sightOf(call))[kind],
    error: '',
    associatedScripts: scriptsOf(ledger, hash),
  })
  // Only fits balance to the shape that each expects. Nothing is shared between the addresses
  // here.
  const balances = (kind: 'confirmed' | 'unconfirmed') => (call: Call) => (hash: string) => balance(kind)(hash, call)
  const minedRow = (tx: Tx) => ({ tx_hash: tx.txid, height: tx.block?.height })

  return {
    'POST /addresses/confirmed/balance': each(balances('confirmed')),
    'POST /addresses/unconfirmed/balance': each(balances('unconfirmed')),
    'POST /addresses/confirmed/unspent': each(fewCoins(isConfirmed)),
    'POST /addresses/unconfirmed/unspent': each(fewCoins(isWaiting)),
    'POST /addresses/history/all': each((call) => {
      // Mined and waiting transactions have a pager each, so many waiting ones can't use up the
      // room of the mined ones. Both are made before the inner function, to be shared by all
      // addresses.
      const takeMined = pagesTogether(newestFirst, most.history)
      const takeWaiting = pagesTogether(newestFirst, most.history)
      return (hash) => {
        const txs = historyOf(hash, sightOf(call))
        const mined = takeMined(txs.filter((tx) => tx.block))
        const waiting = takeWaiting(txs.filter((tx) => !tx.block))
        // Only the mined part carries a token for the next page, and the waiting rows have no
        // height.
        return {
          confirmed: { result: mined.page.map(minedRow), nextPageToken: mined.nextPageToken, error: '' },
          unconfirmed: { result: waiting.page.map((tx) => ({ tx_hash: tx.txid })), error: '' },
        }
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
      // The caller may ask for fewer rows than most.history but not for more. With a cap of 50, a
      // limit of 20 gives 20, and no limit, which counts as 100, gives 50.
      const size = Math.min(Number(call.query.get('limit') ?? 100), most.history)
      const { page, nextPageToken } = pageOf(mined, newestFirst, call.query.get('token'), size)
      return { result: page.map(minedRow), error: '', nextPageToken }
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
