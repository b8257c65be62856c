// Finds out what became of listings: nobody tells the seller when one is bought.
import { OP } from '#chain/scripts/opcodes.ts'
import { isListingScript } from '#chain/scripts/records/read.ts'
import { splitOutpoint } from '#chain/tx/outpoint.ts'
import { readTxHex } from '#chain/tx/read.ts'
import { toHex } from '#common/bytes.ts'
import { timeSince } from '#common/clock.ts'
import type { SaleOver } from '#common/types/facade-assets.ts'
import { SERVICES_LAG_MS } from '../limits.ts'
import type { MasterWallet } from '../master-wallet.ts'
import { keyOf } from './moving/screen.ts'
import { rowsSaid } from './moving/spent-already.ts'

/** How many listings to ask the explorer about one by one if the requests for many at a time did not find them. */
const ASKED_MAX = 20
/** An unlocking script that buys ends with OP_0. */
const BUYS = toHex(new Uint8Array([OP.FALSE]))

/** Returns how these listings ended. Leaves out those that are still open or could not be checked. */
export async function salesOver(wallet: MasterWallet, locks: readonly string[]): Promise<SaleOver[]> {
  const said = await rowsSaid(wallet, locks)
  const known = new Set(said.map(({ outpoint }) => outpoint))
  const spent = said.filter((row) => row.spent)
  const over = await Promise.all(spent.map(({ outpoint }) => endOf(wallet, outpoint).catch(() => null)))
  const unsent = await unsentOf(
    wallet,
    locks.filter((lock) => !known.has(keyOf(lock))),
  )
  return [...over.filter((sale) => sale !== null), ...unsent]
}

/** Listings whose transaction never went out. */
async function unsentOf(wallet: MasterWallet, locks: readonly string[]): Promise<SaleOver[]> {
  const { woc, journal, ourPays } = wallet
  const txidOf = (lock: string) => splitOutpoint(lock).txid
  const mayBeOnItsWay = (txid: string) =>
    timeSince(journal.get(txid)?.at ?? ourPays.get(txid)?.at ?? 0) < SERVICES_LAG_MS
  const open = locks.filter((lock) => !woc.hasTx(txidOf(lock)) && !mayBeOnItsWay(txidOf(lock)))
  await woc.rawTxsBulk(open.map(txidOf), 'later').catch(() => {})
  const missing = open.filter((lock) => !woc.hasTx(txidOf(lock))).slice(0, ASKED_MAX)
  const isKnown = await Promise.all(missing.map((lock) => woc.txKnown(txidOf(lock)).catch(() => null)))
  return missing.flatMap((lock, at) => (isKnown[at] === false ? [{ lock, end: 'unsent', isMined: true }] : []))
}

async function endOf({ woc }: MasterWallet, lock: string): Promise<SaleOver | null> {
  const { txid, vout } = splitOutpoint(lock)
  const spend = await woc.spentBy(txid, vout, 'later')
  if (!spend) return null
  const { inputs, outputs } = readTxHex(await woc.rawTx(spend.txid))
  const input = inputs.find((one) => one.txid === txid && one.vout === vout)
  if (!input) return null
  const isMined = spend.status === 'confirmed'
  if (input.unlock.endsWith(BUYS)) return { lock, end: 'sold', isMined }
  const isOffered = outputs.some(({ script }) => isListingScript(script))
  return { lock, end: isOffered ? 'repriced' : 'back', isMined }
}
