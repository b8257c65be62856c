// Reads the balances of addresses, the first step of every read.
import type { BalanceRow } from '#chain/explorer/rows.ts'
import { timeSince } from '#common/clock.ts'
import { Failure, messageOf } from '#common/errors.ts'
import { COLD_AFTER_MIN, FULL_PEEK_MS } from '../../limits.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import { nextReadStamp } from '../coin-holds.ts'
import { notePending } from '../looks/peek.ts'
import type { ReadPass } from '../pass.ts'
import type { Seen } from './choose-addresses.ts'
import { comingBeyond, type ToCome } from './to-come.ts'

/**
 * Gets the balances of the addresses: as `given`, from memory, or from the chain. Never fails: if the chain does not
 * answer, every address is taken to hold money.
 */
export async function lookAt(
  wallet: MasterWallet,
  addresses: readonly string[],
  pass: ReadPass,
  first: boolean,
  given?: readonly BalanceRow[],
): Promise<Seen> {
  const pendingNow = () => new Map(addresses.map((address) => [address, wallet.pendingOf(address)]))
  const stamp = nextReadStamp()
  for (const address of addresses) pass.readAt.set(address, stamp)
  const funded = new Set<string>()
  // Work this out before asking: a payment may go out in the meantime.
  const comingTo = comingBeyond(wallet, wallet.utxos)
  const toCome = new Map<string, ToCome>()
  try {
    const byHand = first && pass.full && pass.coinsMoved
    const before = given ?? wallet.recentBalances(addresses, pass)
    const remembered = before ?? (byHand ? await handBalances(wallet, addresses, pass, funded) : null)
    if (remembered) pass.fromPeek = true
    const rows = remembered ?? (await balancesOrKnown(wallet, addresses, pass, funded))
    const cold = new Set(pass.cold)
    for (const row of rows) {
      const { address } = row
      const balance = balanceIn(row)
      wallet.reported.set(address, balance)
      const total = balance.confirmed + balance.unconfirmed
      if (total > 0) funded.add(address)
      // A balance from memory may date from before the latest payment.
      const isOld = wallet.touched.has(address) && (before !== null || cold.has(address))
      const coming = isOld ? null : comingTo(row)
      if (coming) toCome.set(address, coming)
    }
    pass.rows.push(...rows)
    return { addresses, funded, blind: false, pending: pendingNow(), toCome }
  } catch (error) {
    pass.noRows = true
    pass.lastError = messageOf(error)
    return { addresses, funded: new Set(addresses), blind: true, pending: pendingNow(), toCome }
  }
}

const rowOf = (address: string, confirmed = 0, unconfirmed = 0): BalanceRow => ({
  address,
  balance: { confirmed, unconfirmed },
})

/**
 * Returns the balances of the addresses. If the explorer gives none for an address, the last known one is used, and
 * checked later. If none is known, the address is added to `funded`, so that its coins are read. Only fails if there
 * was no answer at all.
 */
async function balancesOrKnown(
  wallet: MasterWallet,
  addresses: readonly string[],
  pass: ReadPass,
  funded: Set<string>,
): Promise<BalanceRow[]> {
  const { rows, failed, error } = await wallet.woc.balancesEach(addresses, 'soon')
  notePending(wallet, rows)
  if (failed.length === 0) return rows
  if (failed.length === addresses.length)
    throw new Failure('outcome-unknown', error || 'WhatsOnChain did not answer for the balances')

  const known: BalanceRow[] = []
  for (const address of failed) {
    const scan = wallet.coinScans.get(address)
    const row = wallet.peekRows.get(address) ?? (scan && rowOf(address, scan.confirmed, scan.unconfirmed))
    if (row) known.push(row)
    else funded.add(address)
  }
  pass.cold = [...new Set([...pass.cold, ...known.map(({ address }) => address)])]
  pass.fromPeek = true
  pass.failures++
  pass.lastError = error
  return [...rows, ...known]
}

/**
 * Returns balances for a user who is waiting. Only asks about addresses where something may have happened. The other
 * balances come from memory, or count as 0 until they are checked. Returns null if that would spare too few addresses.
 */
async function handBalances(
  wallet: MasterWallet,
  addresses: readonly string[],
  pass: ReadPass,
  funded: Set<string>,
): Promise<BalanceRow[] | null> {
  const hot = new Set(wallet.hotAddresses())
  const remembered =
    timeSince(wallet.lastFullPeek) < FULL_PEEK_MS && addresses.every((address) => wallet.peekRows.has(address))
  if (!remembered) {
    const cold = addresses.filter((address) => !hot.has(address))
    if (cold.length < COLD_AFTER_MIN) return null
    pass.cold = cold
  }
  const asked = addresses.filter((address) => hot.has(address))
  const rows = await balancesOrKnown(wallet, asked, pass, funded)
  for (const row of rows) wallet.peekRows.set(row.address, row)
  return addresses.map((address) => wallet.peekRows.get(address) ?? rowOf(address))
}

/** Whether the balance of an address has changed; also true if there is no earlier one. */
const differ = (a: BalanceRow, b: BalanceRow | undefined): boolean =>
  !b ||
  (a.balance?.confirmed ?? 0) !== (b.balance?.confirmed ?? 0) ||
  (a.balance?.unconfirmed ?? 0) !== (b.balance?.unconfirmed ?? 0)

/**
 * Checks the balances of the addresses in `pass.cold`, which came from memory. Reads the coins of the addresses where
 * they were wrong, and returns those addresses. Calls `openGate` as soon as the balances are in: the search for new
 * addresses waits for that.
 */
export async function checkCold(wallet: MasterWallet, pass: ReadPass, openGate: () => void): Promise<string[]> {
  const { cold } = pass
  if (cold.length === 0) {
    openGate()
    return []
  }
  const { rows } = await wallet.woc.balancesEach(cold, 'later')
  openGate()
  notePending(wallet, rows)

  const before = new Map(pass.rows.map((row) => [row.address, row]))
  for (const row of rows) {
    wallet.peekRows.set(row.address, row)
    wallet.reported.set(row.address, balanceIn(row))
  }
  pass.rows.push(...rows)
  pass.coldChecked = new Set(rows.map(({ address }) => address)).size === new Set(cold).size

  const changed = rows.filter((row) => differ(row, before.get(row.address)) && wallet.lookupKey(row.address))
  const addresses = changed.map(({ address }) => address)
  if (addresses.length > 0) await wallet.readCoins(addresses, pass, false, changed)
  return addresses
}

const balanceIn = ({ balance }: BalanceRow) => ({
  confirmed: balance?.confirmed ?? 0,
  unconfirmed: balance?.unconfirmed ?? 0,
})
