// Works out the coins of an address with a thousand coins or more from its latest transactions, so that the whole list
// need not be read again each time.
import type { UnspentRow } from '#chain/explorer/rows.ts'
import { outpointOf } from '#chain/payments/spendable.ts'
import { p2pkhScript } from '#chain/scripts/p2pkh.ts'
import { readTxHex, type TxInput, txidOf } from '#chain/tx/read.ts'
import { toHex } from '#common/bytes.ts'
import { now } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import type { Coin } from '#common/types/wallet.ts'
import {
  COINS_BY_CHANGE_FOR_MS,
  COINS_BY_CHANGE_MIN,
  COINS_BY_CHANGE_TXS,
  COINS_HUGE,
  COINS_HUGE_FOR_MS,
} from '../../limits.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import type { Balance } from '../../records.ts'
import type { ReadPass } from '../pass.ts'

const PARENT_READS_MAX = 40

/** What happened at the address lately. */
interface Latest {
  /** Transaction → height, newest first. */
  mined: ReadonlyMap<string, number>
  unconfirmed: readonly string[]
  /** Whether there may be more transactions in blocks than `mined` has. */
  more: boolean
  /** Unconfirmed satoshis; below 0 when more leaves than arrives. */
  pending: number
}

/** The coins of a busy address; null if they could not be worked out, and have to be listed. */
export async function coinsByChange(
  wallet: MasterWallet,
  address: string,
  pass: ReadPass,
): Promise<UnspentRow[] | null> {
  const asOf = wallet.coinsAsOf.get(address)
  const balance = wallet.reported.get(address)
  const loaded = wallet.utxos.filter((coin) => coin.address === address)
  const listedFor = loaded.length >= COINS_HUGE ? COINS_HUGE_FOR_MS : COINS_BY_CHANGE_FOR_MS
  if (!asOf || !balance || balance.unconfirmed !== 0 || pass.deep || pass.tip == null) return null
  if (pass.started - asOf.whole > listedFor) return null
  if (loaded.length < COINS_BY_CHANGE_MIN || loaded.some(({ form }) => form === 'p2pk')) return null

  const latest = await latestAt(wallet, address)
  if (!latest) return null
  wallet.pendingAt.set(address, { n: latest.pending, at: now() })
  const tryFrom = (height: number) => rebuild(wallet, { address, balance, loaded, latest, height })
  // If the first try fails, start a little earlier: another block may have replaced the newest one of the earlier read.
  return (await tryFrom(asOf.height + 1)) ?? (await tryFrom(asOf.height - 1))
}

async function latestAt({ woc }: MasterWallet, address: string): Promise<Latest | null> {
  const [page, unconfirmed, [row]] = await Promise.all([
    woc.addressHistoryPage(address, null, COINS_BY_CHANGE_TXS + 1, 'soon'),
    woc.addressUnconfirmed(address, 'soon'),
    woc.pendingBalances([address], 'soon'),
  ])
  if (!row) return null
  const mined = new Map(page.result.map(({ tx_hash, height = 0 }) => [tx_hash, height]))
  return { mined, unconfirmed, more: page.result.length > COINS_BY_CHANGE_TXS, pending: row.unconfirmed }
}

interface Rebuild {
  address: string
  balance: Balance
  loaded: readonly Coin[]
  latest: Latest
  /** Only transactions from this height on can have changed the coins. */
  height: number
}

async function rebuild(
  wallet: MasterWallet,
  { address, balance, loaded, latest, height: from }: Rebuild,
): Promise<UnspentRow[] | null> {
  const { mined, unconfirmed, more, pending } = latest
  const heights = [...mined.values()].filter((height) => height > 0)
  if (more && Math.min(...heights) >= from) return null
  const recent = [...mined].filter(([, height]) => height > 0 && height >= from).map(([txid]) => txid)
  const txids = [...new Set([...recent, ...unconfirmed])]
  if (txids.length > COINS_BY_CHANGE_TXS) return null
  await wallet.woc.rawTxsBulk(txids, 'soon')
  const transactions = await Promise.all(txids.map((txid) => readTransaction(wallet, txid)))

  const waits = new Set(unconfirmed.filter((txid) => !(mined.get(txid) ?? 0)))
  const listed = new Set(txids)
  const script = toHex(p2pkhScript(address))
  const rows = new Map<string, UnspentRow>()
  for (const coin of loaded)
    if (!coin.unconfirmed || listed.has(coin.txid))
      rows.set(outpointOf(coin), rowOf(coin.txid, coin.vout, coin.satoshis, coin.unconfirmed ? 0 : 1))

  let incoming = 0
  for (const { txid, outputs } of transactions)
    for (const [vout, { sats, script: lock }] of outputs.entries()) {
      if (lock !== script) continue
      rows.set(`${txid}_${vout}`, rowOf(txid, vout, sats, waits.has(txid) ? 0 : (mined.get(txid) ?? 1)))
      if (waits.has(txid)) incoming += sats
    }

  let outgoing = 0
  let parentReads = 0
  /**
   * Returns the coin that an unconfirmed payment by this wallet spends; null if that coin lay at another address. The
   * coin has left the wallet's list, but the confirmed balance may still include it.
   */
  const spentByOwn = async ({ txid, vout }: TxInput): Promise<UnspentRow | null> => {
    if (!wallet.woc.hasTx(txid) && ++parentReads > PARENT_READS_MAX) throw new Failure('busy', 'Too many parents.')
    const output = (await readTransaction(wallet, txid)).outputs[vout]
    return output?.script === script ? rowOf(txid, vout, output.sats, waits.has(txid) ? 0 : 1) : null
  }
  for (const { txid, inputs } of transactions)
    for (const input of inputs) {
      const outpoint = outpointOf(input)
      const isOwn = waits.has(txid) && wallet.ourPays.has(txid)
      const row = rows.get(outpoint) ?? (isOwn ? await spentByOwn(input) : null)
      if (!row) continue
      if (waits.has(txid)) {
        outgoing += row.value
        rows.set(outpoint, { ...row, isSpentInMempoolTx: true })
      } else rows.delete(outpoint)
    }

  const list = [...rows.values()]
  const confirmed = list.reduce((sum, { height = 0, value }) => (height > 0 ? sum + value : sum), 0)
  return confirmed === balance.confirmed && incoming - outgoing === pending ? list : null
}

const rowOf = (txid: string, vout: number, value: number, height: number): UnspentRow => ({
  tx_hash: txid,
  tx_pos: vout,
  value,
  height,
  status: height > 0 ? 'confirmed' : 'unconfirmed',
})

async function readTransaction({ woc }: MasterWallet, txid: string) {
  const hex = await woc.rawTx(txid, 'soon')
  if (txidOf(hex) !== txid) throw new Failure('damaged', 'a transaction that is not itself')
  return { txid, ...readTxHex(hex) }
}
