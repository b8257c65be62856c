// The wallet's client for the block explorer. The code for each question is in the file for its subject, such as
// `balances.ts`.
import { chunk } from './apart.ts'
import { balanceNow, balances, balancesEach, pendingBalances } from './balances.ts'
import { blockHeader, bump, chainInfo } from './blocks.ts'
import { Connection } from './connection.ts'
import { addressHistoryPage, addressUnconfirmed, history } from './history.ts'
import { rawTxsJungle } from './jungle-bus.ts'
import type { Lane } from './scheduler.ts'
import {
  blockTimesBulk,
  broadcast,
  hasTransaction,
  rawTx,
  rawTxsBulk,
  spentBy,
  txKnown,
  weigh,
} from './transactions.ts'
import { scriptUnspent, unspent, unspentAll, unspentFew, unspentSplit } from './unspent.ts'

type Addresses = readonly string[]
type Txids = readonly string[]

export class WhatsOnChain extends Connection {
  balances = (addresses: Addresses, lane: Lane = 'later') => balances(this, addresses, lane)
  balancesEach = (addresses: Addresses, lane: Lane = 'later') => balancesEach(this, addresses, lane)
  pendingBalances = (addresses: Addresses, lane: Lane = 'later') => pendingBalances(this, addresses, lane)
  balanceNow = (address: string, lane: Lane = 'later') => balanceNow(this, address, lane)

  unspent = (addresses: Addresses) => unspent(this, addresses)
  unspentAll = (
    address: string,
    lane: Lane = 'later',
    knownBalance?: number | null,
    onProgress?: (rows: number, satoshis: number) => void,
  ) => unspentAll(this, address, lane, knownBalance, onProgress)
  unspentFew = (addresses: Addresses, lane: Lane = 'later') => unspentFew(this, addresses, lane)
  unspentSplit = (address: string, lane: Lane = 'later', knownBalance?: number | null) =>
    unspentSplit(this, address, lane, knownBalance)
  scriptUnspent = (scriptHash: string, lane: Lane = 'later') => scriptUnspent(this, scriptHash, lane)

  history = (addresses: Addresses, lane: Lane = 'later') => history(this, addresses, lane)
  addressHistoryPage = (address: string, token: string | null = null, limit = 100, lane: Lane = 'now') =>
    addressHistoryPage(this, address, token, limit, lane)
  addressUnconfirmed = (address: string, lane: Lane = 'now') => addressUnconfirmed(this, address, lane)

  rawTx = (txid: string, lane: Lane = 'now') => rawTx(this, txid, lane)
  rawTxsBulk = (txids: Txids, lane: Lane = 'now') => rawTxsBulk(this, txids, lane)
  rawTxsJungle = (txids: Txids, atOnce?: number) => rawTxsJungle(this, txids, atOnce)
  weigh = (txids: Txids, lane: Lane = 'later') => weigh(this, txids, lane)
  blockTimesBulk = (txids: Txids, lane: Lane = 'later') => blockTimesBulk(this, txids, lane)
  txKnown = (txid: string, lane: Lane = 'later') => txKnown(this, txid, lane)
  hasTransaction = (txid: string) => hasTransaction(this, txid)
  spentBy = (txid: string, vout: number, lane: Lane = 'now') => spentBy(this, txid, vout, lane)
  broadcast = (hex: string) => broadcast(this, hex)

  bump = (txid: string) => bump(this, txid)
  blockHeader = (height: number, lane?: Lane) => blockHeader(this, height, lane)
  chainInfo = (lane?: Lane) => chainInfo(this, lane)

  // Transactions kept in memory.
  hasTx = (txid: string) => this.cache.has(txid)
  /** Returns a kept transaction without marking it as used, so that it may still be dropped as old. */
  keptTx = (txid: string) => this.cache.peek(txid)
  /** Outlines of transactions that carry large files, by txid (`tx/outline.ts`). */
  readonly outlines = new Map<string, string>()
  /** Returns the outline of a transaction or, if it has none, the whole one; undefined if neither is in memory. */
  readTx = (txid: string) => this.outlines.get(txid) ?? this.cache.read(txid)
  keepTx = (txid: string, hex: string, own = false) => this.cache.keep(txid, hex, own)
  forgetTx = (txid: string) => this.cache.drop(txid)
  forgetTxs = (txids: Txids) => txids.forEach(this.forgetTx)
  /** Keeps transactions that this wallet made or was given in full, so that it needn't ask for them. */
  primeTxCache = (pairs: Iterable<readonly [txid: string, hex: string]>) => {
    for (const [txid, hex] of pairs) this.cache.keep(txid, hex, true)
  }
  dumpTxCache = () => this.cache.dump()
  txCacheSize = () => this.cache.size()

  // Divide lists into requests. `parts` and `apartGroups` never put the addresses of a wallet that is kept apart
  // together with others.
  chunk = chunk
  parts = (items: readonly string[]) => this.groups.parts(items)
  apartGroups = <T>(items: readonly T[], keyOf: (item: T) => string) => this.groups.split(items, keyOf)
}
