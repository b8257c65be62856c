// Reads the coins of one address, and asks elsewhere when they fall short of its balance.
import type { FewUnspent, UnspentList } from '#chain/explorer/unspent.ts'
import { outpointOf } from '#chain/payments/spendable.ts'
import { Failure, messageOf } from '#common/errors.ts'
import { mapLimited } from '#common/map-limited.ts'
import type { Coin } from '#common/types/wallet.ts'
import { showLocks } from '../../holdings/learn.ts'
import { COINS_BY_CHANGE_MIN } from '../../limits.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import type { CoinReadNote, CoinScan } from '../../records.ts'
import { nextReadStamp } from '../coin-holds.ts'
import type { Listing, ReadPass } from '../pass.ts'
import { coinsByChange } from './by-change.ts'
import { searchIndexer, searchScripts } from './missing.ts'
import { expectedOf, heldSats, isShort, isSmall, newTally, type Tally, takeKnown, takeRows } from './tally.ts'

/** What the reads of many addresses share, and what comes of them. */
export interface AddressReads {
  pass: ReadPass
  /** Their coins are listed in doubt only: a difference is no surprise. */
  extras: ReadonlySet<string>
  /** Busy addresses whose list may follow from their latest transactions. */
  byChange: ReadonlySet<string>
  /** One answer for all addresses with few coins. */
  few: Promise<ReadonlyMap<string, FewUnspent> | null> | null
  /** Hears the coins found so far, and which part of the address that is. */
  onProgress: (address: string, coins: number, part: number) => void
  /** The outpoints that the wallet knew before. */
  known: ReadonlySet<string>

  listings: Map<string, Listing>
  /** The balances at which the coins matched. */
  matched: Map<string, Omit<CoinScan, 'at' | 'assetsAt'>>
  failed: Set<string>
}

const ERROR_MAX = 160
/** A list is not read to its end before its last page came. */
const MOST_OF_A_LIST = 0.99

/** The coins of one address. It never fails: `reads.failed` tells that a list could not be read. */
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

/** Its list could not be read: what the wallet knows of it stays, and the next pass asks again. */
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
  // Money that came after the balance was told makes up for what is missing.
  const isBareMissing = wallet.utxos.some(
    (coin) => coin.form === 'p2pk' && coin.address === address && !tally.seen.has(outpointOf(coin)),
  )
  if (isBareMissing || isShort(tally, expected)) expected = await searchScripts(wallet, tally, note, expected)
  if (isShort(tally, expected)) await searchIndexer(wallet, tally, note, expected)
  await refuseGaps(wallet, tally)

  const { seen, spent, held } = tally
  note.spentInMempoolCoins = spent.size
  note.spentInMempoolSats = tally.spentSats
  if (held.length > 0) note.held = heldSats(tally)
  showLocks(wallet, address, held)
  wallet.coinReads.set(address, note)
  if (!list.capped && !list.error) reads.listings.set(address, { seen, spent })
  compare(wallet, tally, reads, { expected, capped: list.capped, byChange: first.from === 'change' })
}

/**
 * Fails when the lists leave out a coin that the wallet knows there, and that nothing has spent: they have holes, or come from a
 * machine that lags behind, and are no news of the address. Where it is too little to be searched for, the wallet keeps it.
 */
async function refuseGaps(wallet: MasterWallet, tally: Tally): Promise<void> {
  const { key, seen } = tally
  // Own change and the waiting coins that a read has seen are held for a while by themselves.
  const isHeld = (coin: Coin) => coin.pendingChange || wallet.waiting.has(outpointOf(coin))
  // A piece that was handed in and carries more than its lock is on no list of the explorer.
  const isListless = (coin: Coin) => coin.holds && !coin.standard
  const isLeftOut = (coin: Coin) =>
    coin.address === key.address && !seen.has(outpointOf(coin)) && !isHeld(coin) && !isListless(coin)
  const leftOut = wallet.leaveOutSpent(wallet.utxos.filter(isLeftOut)).toSorted((a, b) => b.satoshis - a.satoshis)
  const [largest] = leftOut
  if (!largest || (await isSpent(wallet, largest))) return
  // Another branch of the chain may have made it vanish, too.
  if ((await wallet.woc.txKnown(largest.txid, 'soon')) === false) return
  if (isSmall(leftOut)) return takeKnown(tally, leftOut)
  throw new Failure('damaged', `the explorer ${seen.size === 0 ? 'lists none' : 'leaves out some'} of them`)
}

/** The explorer may know for hours that a coin is gone, and not yet what spent it: then the indexer does. */
async function isSpent(wallet: MasterWallet, { txid, vout }: Coin): Promise<boolean> {
  const spend = await wallet.woc.spentBy(txid, vout, 'soon').catch(() => null)
  if (spend !== null) return true
  const outpoint = outpointOf({ txid, vout })
  const said = await wallet.indexSaid([outpoint]).catch(() => null)
  return said?.get(outpoint)?.spent === true
}

/** The first list that answers: from the latest transactions, from the request for many addresses, or page by page. */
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

/** Notes whether the coins add up to the balance, so that the next pass may spare the address. */
function compare(
  wallet: MasterWallet,
  tally: Tally,
  { pass, extras, matched }: AddressReads,
  { expected, capped, byChange }: { expected: number | null; capped: boolean; byChange: boolean },
): void {
  const { address } = tally.key
  const asOf = wallet.coinsAsOf.get(address)
  wallet.coinsAsOf.delete(address)
  if (expected !== null && tally.found + heldSats(tally) !== expected) {
    if (!extras.has(address)) wallet.mismatched.add(address)
    return
  }
  const balance = wallet.reported.get(address)
  if (!balance || capped) return
  const pending = wallet.pendingOf(address)
  matched.set(address, { ...balance, ...(pending && { pending }) })
  if (tally.coins.length >= COINS_BY_CHANGE_MIN && pass.tip != null)
    wallet.coinsAsOf.set(address, { height: pass.tip, whole: (byChange && asOf?.whole) || pass.started })
}

/**
 * An address that came up short before: new coins there are kept only while the explorer says that nothing spends them.
 * Where it cannot be asked, those go whose address paid lately.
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
