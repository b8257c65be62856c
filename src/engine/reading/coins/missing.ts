// Where else to look when the lists of an address hold less than its balance.
import type { TxoRow } from '#chain/indexer/rows.ts'
import { txosForAddress } from '#chain/indexer/unspent.ts'
import { outpointOf } from '#chain/payments/spendable.ts'
import { p2pkhScript } from '#chain/scripts/p2pkh.ts'
import { outputAt } from '#chain/tx/read.ts'
import { toHex } from '#common/bytes.ts'
import { BALANCE_SLACK_SATS } from '../../limits.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import type { CoinReadNote, ScriptReadNote } from '../../records.ts'
import { itemsAt } from '../assets/holdings.ts'
import { expectedOf, heldSats, isShort, type Tally, takeRows } from './tally.ts'

const SCRIPTS_MAX = 8

/**
 * Looks for coins under the scripts that the explorer counts towards the address, such as bare keys and locks shared
 * with others. Returns what the coins should add up to, which is corrected if the balance proves to be out of date.
 */
export async function searchScripts(
  wallet: MasterWallet,
  tally: Tally,
  note: CoinReadNote,
  expected: number | null,
): Promise<number | null> {
  const { address } = tally.key
  try {
    const { scripts, confirmed, unconfirmed } = await wallet.woc.balanceNow(address, 'soon')
    note.balanceNow = { confirmed, unconfirmed }
    note.scripts = scripts.slice(0, SCRIPTS_MAX).map(({ type }) => type || '?')

    const bareKeys = scripts.filter(({ type }) => type.toLowerCase() === 'pubkey')
    for (const { script } of bareKeys) {
      const rows = await wallet.woc.scriptUnspent(script, 'later')
      note.toKey = (note.toKey ?? 0) + takeRows(tally, rows, 'p2pk')
    }
    const short = () => isShort(tally, expectedOf(tally, wallet.reported.get(address)))
    for (const entry of scripts.filter((one) => !bareKeys.includes(one)).slice(0, SCRIPTS_MAX)) {
      if (!short()) break
      note.byScript = [...(note.byScript ?? []), await readScript(wallet, tally, entry)]
    }

    const total = confirmed + unconfirmed
    const isOld = short() && Math.abs(total - tally.found - heldSats(tally)) <= BALANCE_SLACK_SATS
    if (!isOld || expected === null) return expected
    note.olderSaid = expected
    wallet.reported.set(address, { confirmed, unconfirmed })
    return total
  } catch {
    // The coins that were found so far count; the indexer may know the rest.
    return expected
  }
}

async function readScript(
  wallet: MasterWallet,
  tally: Tally,
  { script, type }: { script: string; type: string },
): Promise<ScriptReadNote> {
  const rows = await wallet.woc.scriptUnspent(script, 'later')
  const sats = rows.reduce((sum, { value }) => sum + value, 0)
  const note: ScriptReadNote = { type: type || 'unknown', coins: rows.length, sats }
  if (type.toLowerCase() === 'pubkeyhash') {
    takeRows(tally, rows)
    return { ...note, taken: true }
  }
  const [row] = rows
  if (!row) return note
  const lock = await wallet.lockOf(script, row.tx_hash, row.tx_pos)
  if (!lock) {
    const shape = wallet.lockShapes.get(script)
    return shape === undefined ? note : { ...note, shape }
  }
  const held = rows.filter((one) => !one.isSpentInMempoolTx)
  const heldHere = held.reduce((sum, { value }) => sum + value, 0)
  const { address, sourceId } = tally.key
  if (held.length > 0) tally.held.push({ address, sourceId, sats: heldHere, coins: held.length, ...lock })
  const { m, n, mine } = lock
  return { ...note, m, n, mine }
}

const INDEXED_MAX = 2_000
/**
 * How many outputs to read from the indexer if the explorer's list is too long to be read whole. Thousands of outputs
 * from strangers may be listed before the missing money.
 */
const INDEXED_MAX_CUT = 20_000
const INDEXED_READ_MAX = 40

/** Adds coins that the ordinals indexer knows at the address. Checks each coin's transaction first. */
export async function searchIndexer(
  wallet: MasterWallet,
  tally: Tally,
  note: CoinReadNote,
  expected: number | null,
): Promise<void> {
  const { address } = tally.key
  const found = { seen: 0, coins: 0, sats: 0 }
  try {
    const { txos } = await txosForAddress(address, { maxPerAddress: note.capped ? INDEXED_MAX_CUT : INDEXED_MAX })
    const isMoney = ({ satoshis, origin, outpoint }: TxoRow) => satoshis > 1 && !origin && !tally.seen.has(outpoint)
    found.seen = txos.length
    note.fromIndex = found
    const script = toHex(p2pkhScript(address))
    // Look at the largest outputs first, so that a stranger's thousand tiny coins don't hide one of value. Coins that
    // the wallet knows come last, as it keeps them anyway.
    const known = new Set(itemsAt(wallet.utxos, address).map(outpointOf))
    const worth = ({ outpoint, satoshis }: TxoRow) => (known.has(outpoint) ? 0 : satoshis)
    const largestFirst = txos.filter(isMoney).toSorted((a, b) => worth(b) - worth(a))
    for (const { txid, vout, height } of largestFirst.slice(0, INDEXED_READ_MAX)) {
      if (!isShort(tally, expected)) return
      const output = outputAt(await wallet.woc.rawTx(txid, 'later'), vout)
      if (output?.script !== script) continue
      found.sats += takeRows(tally, [{ tx_hash: txid, tx_pos: vout, value: output.sats, height: height ?? 0 }])
      found.coins++
    }
  } catch {
    // Some money stays missing, and the report says so.
  }
}
