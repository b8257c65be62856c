// Reads the coins of one address, and looks elsewhere when they add up to less than its balance.
import type { FewUnspent, UnspentList } from '#chain/explorer/unspent.ts'
import { outpointOf, satoshisIn } from '#chain/payments/spendable.ts'
import { messageOf } from '#common/errors.ts'
import { mapLimited } from '#common/map-limited.ts'
import type { Coin } from '#common/types/wallet.ts'
import { isFreshChange } from '../../holdings/fresh-change.ts'
import { showLocks } from '../../holdings/learn.ts'
import { COINS_BY_CHANGE_MIN } from '../../limits.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import type { CoinReadNote, CoinScan } from '../../records.ts'
import { itemsAt } from '../assets/holdings.ts'
import { nextReadStamp } from '../coin-holds.ts'
import type { Listing, ReadPass } from '../pass.ts'
import { coinsByChange } from './by-change.ts'
import { searchIndexer, searchScripts } from './missing.ts'
import { countKept, expectedOf, heldSats, isShort, newTally, type Tally, takeRows } from './tally.ts'

/** What the reads of many addresses share, and their results. */
export interface AddressReads {
  pass: ReadPass
  /** Addresses that report no money, but are read because the wallet lists coins there. */
  extras: ReadonlySet<string>
  /** Busy addresses whose list may be worked out from their latest transactions. */
  byChange: ReadonlySet<string>
  /** One answer for all addresses that hold few coins. */
  few: Promise<ReadonlyMap<string, FewUnspent> | null> | null
  /** Called with the number of coins found so far, and with the part of the address's list that is read (0 to 1). */
  onProgress: (address: string, coins: number, part: number) => void
  /** The outpoints that the wallet knew before. Only filled if `pass.verify` names an address. */
  known: ReadonlySet<string>

  /** The addresses whose list could be read. */
  read: AddressRead[]
  listings: Map<string, Listing>
  /** The balance of each address whose coins add up to it. */
  matched: Map<string, Omit<CoinScan, 'at' | 'assetsAt'>>
  failed: Set<string>
  /** Whether coins were kept that the balance may not include. */
  inDoubt: boolean
}

interface AddressRead {
  tally: Tally
  /** What the address's coins should add up to; null if its balance is unknown. */
  expected: number | null
  list: UnspentList
  byChange: boolean
}

const ERROR_MAX = 160
/** The most progress that is reported for a list until its last page has come. */
const MOST_OF_A_LIST = 0.99

/**
 * Returns the coins of one address. Never fails: if the list could not be read, notes the address in `reads.failed`.
 */
export async function readAddressCoins(wallet: MasterWallet, address: string, reads: AddressReads): Promise<Coin[]> {
  const { pass } = reads
  const key = wallet.lookupKey(address)
  if (!key) return []
  pass.readAt.set(address, nextReadStamp())
  const tally = newTally(key)
  try {
    await listCoins(wallet, tally, reads)
  } catch (error) {
    noteUnread(wallet, address, reads)
    pass.lastError = messageOf(error)
  }
  const coins = pass.verify.has(address) ? await stillUnspent(wallet, tally.coins, reads) : tally.coins
  reads.onProgress(address, coins.length, 1)
  return coins
}

/** Notes that an address's list could not be read: what is known of it stays, and the next pass asks again. */
export function noteUnread(wallet: MasterWallet, address: string, { failed }: AddressReads): void {
  wallet.mismatched.add(address)
  wallet.coinsAsOf.delete(address)
  failed.add(address)
}

async function listCoins(wallet: MasterWallet, tally: Tally, reads: AddressReads): Promise<void> {
  const { address } = tally.key
  const expectedNow = () => expectedOf(tally, wallet.reported.get(address))
  const first = await firstList(wallet, address, reads)
  const { list } = first
  takeRows(tally, list.result)
  const note: CoinReadNote = {
    coins: list.result.length,
    pages: list.pages,
    capped: list.capped,
    few: first.from === 'few',
    spentInMempoolCoins: 0,
    spentInMempoolSats: 0,
    secondFound: null,
    ...(list.error && { listSaid: list.error.slice(0, ERROR_MAX) }),
  }

  if (isShort(tally, expectedNow()))
    try {
      const { result } = await wallet.woc.unspentSplit(address, 'soon', wallet.owedAt(address))
      note.secondFound = takeRows(tally, result)
    } catch (error) {
      note.secondFailed = messageOf(error).slice(0, ERROR_MAX)
    }
  let expected = expectedNow()
  const leftOut = leftOutAt(wallet, { tally, list })
  // If the balance is exactly the sum of the listed coins and those left out, the coins that were left out still exist.
  if (expected === tally.found + satoshisIn(leftOut)) tally.coins.push(...countKept(tally, leftOut))
  if (isShort(tally, expected)) expected = await searchScripts(wallet, tally, note, expected)
  if (isShort(tally, expected)) await searchIndexer(wallet, tally, note, expected)

  const { spent, held } = tally
  note.spentInMempoolCoins = spent.size
  note.spentInMempoolSats = tally.spentSats
  if (held.length > 0) note.held = heldSats(tally)
  wallet.coinReads.set(address, note)
  reads.read.push({ tally, expected, list, byChange: first.from === 'change' })
}

const isWhole = ({ capped, error }: UnspentList): boolean => !capped && !error

/** The coins that the wallet knows at the address, although no list named them. */
export function leftOutAt(wallet: MasterWallet, { tally, list }: Pick<AddressRead, 'tally' | 'list'>): Coin[] {
  const { key, seen } = tally
  // Leave out what is kept in any case: recent change, and unconfirmed coins that a complete list lacks.
  const isHeld = (coin: Coin) => isFreshChange(coin) || (isWhole(list) && wallet.waiting.has(outpointOf(coin)))
  // The explorer never lists coins that carry an asset and whose script holds more than a plain lock.
  const isListless = (coin: Coin) => coin.holds && !coin.standard
  const isLeftOut = (coin: Coin) => !seen.has(outpointOf(coin)) && !isHeld(coin) && !isListless(coin)
  return wallet.leaveOutSpent(itemsAt(wallet.utxos, key.address).filter(isLeftOut))
}

/**
 * The first list that can be read: from the latest transactions, from the request for many addresses, or page by page.
 */
async function firstList(
  wallet: MasterWallet,
  address: string,
  { pass, byChange, few, onProgress }: AddressReads,
): Promise<{ list: UnspentList; from: 'change' | 'few' | 'pages' }> {
  const whole = { pages: 0, capped: false, error: '' }
  if (byChange.has(address)) {
    const result = await coinsByChange(wallet, address, pass).catch(() => null)
    if (result) {
      pass.byChange++
      return { list: { ...whole, result }, from: 'change' }
    }
  }
  const answer = (await few)?.get(address)
  if (answer?.whole) return { list: { ...whole, result: answer.result }, from: 'few' }
  const total = wallet.owedAt(address)
  const list = await wallet.woc.unspentAll(address, 'soon', total, (coins, satoshis) =>
    onProgress(address, coins, total ? Math.min(MOST_OF_A_LIST, satoshis / total) : 0),
  )
  return { list, from: 'pages' }
}

/** Finishes the read of an address. `kept` are coins that stay although no list named them. */
export function endRead(wallet: MasterWallet, reads: AddressReads, read: AddressRead, kept: readonly Coin[]): void {
  const { tally, list } = read
  const { key, seen, spent, held } = tally
  // If the explorer lists nothing although coins are there, its list is wrong. Coins locked to a bare public key prove
  // nothing, because they are on no list of their address.
  if (seen.size === 0 && kept.some(({ form }) => !form)) {
    noteUnread(wallet, key.address, reads)
    reads.pass.lastError = 'the explorer lists none of them'
    return
  }
  countKept(tally, kept)
  showLocks(wallet, key.address, held)
  if (isWhole(list)) reads.listings.set(key.address, { seen, spent })
  compare(wallet, reads, read)
  if (kept.length > 0 && !reads.matched.has(key.address)) reads.inDoubt = true
}

/** Notes whether the coins add up to the balance: if they do, the next pass may skip the address. */
function compare(
  wallet: MasterWallet,
  { pass, extras, matched }: AddressReads,
  { tally, expected, list, byChange }: AddressRead,
): void {
  const { address } = tally.key
  const asOf = wallet.coinsAsOf.get(address)
  wallet.coinsAsOf.delete(address)
  if (expected !== null && tally.found + heldSats(tally) !== expected) {
    if (!extras.has(address)) wallet.mismatched.add(address)
    return
  }
  const balance = wallet.reported.get(address)
  if (!balance || list.capped) return
  const pending = wallet.pendingOf(address)
  matched.set(address, { ...balance, ...(pending && { pending }) })
  if (tally.coins.length >= COINS_BY_CHANGE_MIN && pass.tip != null)
    wallet.coinsAsOf.set(address, { height: pass.tip, whole: (byChange && asOf?.whole) || pass.started })
}

/**
 * Checks new coins at an address where coins were missing before. Drops those that the explorer calls spent. If it
 * can't say, or was asked about too many coins already, drops the coin if this wallet has paid from the address lately.
 * Coins of 1 satoshi always stay.
 */
async function stillUnspent(wallet: MasterWallet, coins: Coin[], { pass, known }: AddressReads): Promise<Coin[]> {
  const kept = await mapLimited(coins, coins.length, async (coin) => {
    if (coin.satoshis <= 1 || known.has(outpointOf(coin))) return true
    const paidLately = wallet.spentAtLately(coin.address) > 0
    if (pass.verifyLeft <= 0) return !paidLately
    pass.verifyLeft--
    const spend = wallet.woc.spentBy(coin.txid, coin.vout, 'later')
    return spend.then((by) => by === null).catch(() => !paidLately)
  })
  return coins.filter((_, i) => kept[i])
}
