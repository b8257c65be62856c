// The summary of a pass, and the addresses whose coins add up to less than their balance.
import { satoshisIn } from '#chain/payments/spendable.ts'
import type { RefreshReport, ShortfallEntry } from '#common/types/wallet.ts'
import { BALANCE_SLACK_SATS } from '../../limits.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import type { CoinReadNote } from '../../records.ts'
import type { ReadPass } from '../pass.ts'
import { bigCountBucket, countBucket, durationBucket } from '../rough-figures.ts'

/**
 * The report names at most this many addresses, those that miss the most.
 */
const GAPS_MAX = 3
const ERROR_MAX = 160
/** Rows on one page of the indexer. */
const INDEX_PAGE = 1_000

/** Writes the report of a pass. If no newer pass has read the money since, also notes where some of it is missing. */
export function reportPass(wallet: MasterWallet, pass: ReadPass): void {
  const notes = notesOf(wallet, pass)
  const sums = { reported: 0, correction: 0, pending: 0, held: 0, spentLately: 0 }
  const loaded = new Map<string, number>()
  // An address can hold several coins, so their satoshis are added up before they are compared
  // with its balance.
  for (const { address, satoshis } of pass.fresh) loaded.set(address, (loaded.get(address) ?? 0) + satoshis)
  const short: string[] = []
  const gaps: { address: string; missing: number }[] = []

  for (const address of pass.funded) {
    const balance = reportedAt(wallet, pass, address)
    const total = balance ? balance.confirmed + balance.unconfirmed : 0
    // A pass whose money was settled early has its pending sums in `pendingNow`; otherwise the
    // wallet's current figure is used.
    const pending = pass.pendingNow?.get(address) ?? wallet.pendingOf(address)
    // Some explorers leave everything unconfirmed out of the balance.
    const correction = balance?.unconfirmed === 0 ? Math.min(0, pending) : 0
    const held = (wallet.held.get(address) ?? []).reduce((sum, { sats }) => sum + sats, 0)
    // With 10,000 reported, none of it unconfirmed, -3,000 pending, 6,000 loaded and 500 held, the
    // gap is 10,000 - 3,000 - 6,000 - 500 = 500. It is negative if more coins were loaded than the
    // balance accounts for.
    const gap = total + correction - (loaded.get(address) ?? 0) - held
    // Own payments explain no more than the gap itself: with a gap of 3,000 and 5,000 spent
    // lately, 3,000 are explained. A negative gap needs no explanation and counts as 0 here.
    const explained = Math.min(Math.max(0, gap), wallet.spentAtLately(address))
    sums.reported += total
    sums.correction += correction
    sums.pending += pending
    sums.held += held
    sums.spentLately += explained
    // Own payments are not deducted here, so `shortAt` can name addresses that the shortfall
    // leaves out. `verifyShort` uses that list to choose where a later pass checks new coins one
    // by one.
    if (gap > BALANCE_SLACK_SATS) short.push(address)
    if (gap - explained > BALANCE_SLACK_SATS) gaps.push({ address, missing: gap - explained })
  }
  // Largest first, because the report keeps only the head of this list.
  gaps.sort((a, b) => b.missing - a.missing)

  const loadedSats = satoshisIn(pass.fresh)
  // This is the sum over the whole pass, without the slack. A surplus at one address offsets a
  // shortage at another, so the figure can differ from the sum of `gaps`, and it is cut off at 0
  // in the report.
  const missing = sums.reported + sums.correction - loadedSats - sums.held - sums.spentLately
  const { lastReceive } = wallet
  // Optional figures are spread in: spreading `false` or undefined adds no field, so a zero is
  // left out instead of being shown.
  wallet.lastRefreshReport = {
    sources: wallet.sources.length,
    addresses: pass.read.size,
    funded: pass.funded.size,
    chainFailures: pass.failures,
    lastChainError: pass.lastError.slice(0, ERROR_MAX),
    reportedSats: sums.reported,
    loadedSats,
    ...(sums.pending !== 0 && { pendingSats: sums.pending }),
    missingSats: Math.max(0, missing),
    ...(sums.held > 0 && { heldSats: sums.held }),
    ...(sums.spentLately > 0 && { spentLatelySats: sums.spentLately }),
    receiveKnown: lastReceive ? pass.read.has(lastReceive) : null,
    receiveFunded: lastReceive ? pass.funded.has(lastReceive) : null,
    partial: pass.partial,
    took: {
      shown: durationBucket(pass.ms.shown),
      coins: durationBucket(pass.ms.coins),
      all: durationBucket(pass.ms.total),
    },
    kind: kindOf(pass),
    indexer: countBucket(pass.results.size),
    where: whereTimeWent(pass, notes),
    gaps: gaps.slice(0, GAPS_MAX).map(({ address, missing }) => ({
      at: address,
      missing,
      ...reportedAt(wallet, pass, address),
      ...notes.get(address),
    })),
  }
  if (!wallet.moneyPass || wallet.moneyPass === pass) keepShortfall(wallet, pass, short, gaps)
}

/**
 * The balance that the chain reported for an address. A background pass keeps its own figures, whatever a newer pass
 * has read since.
 */
const reportedAt = (wallet: MasterWallet, { reportedNow }: ReadPass, address: string) =>
  reportedNow?.get(address) ?? wallet.reported.get(address)

/**
 * After the money was settled, the notes of that moment win over newer ones for the same address.
 * The live map only adds addresses that this pass has read since, such as those that `walkAndRead`
 * found.
 */
function notesOf(wallet: MasterWallet, { coinReadsNow, read }: ReadPass): ReadonlyMap<string, CoinReadNote> {
  if (!coinReadsNow) return wallet.coinReads
  const since = [...wallet.coinReads].filter(([address]) => read.has(address) && !coinReadsNow.has(address))
  return new Map([...since, ...coinReadsNow])
}

function keepShortfall(
  wallet: MasterWallet,
  { partial, read }: ReadPass,
  short: readonly string[],
  gaps: readonly { address: string; missing: number }[],
): void {
  const entries: ShortfallEntry[] = gaps.map(({ address, missing }) => ({
    address,
    sourceId: wallet.lookupKey(address)?.sourceId ?? '',
    missing,
  }))
  // A partial pass knows nothing about addresses it did not read, so their old entries stay. If it
  // reads only A and finds nothing short, a list of A and B becomes B. A pass over all wallets
  // replaces both lists entirely.
  const unread = <Entry>(list: readonly Entry[], addressOf: (entry: Entry) => string) =>
    partial ? list.filter((entry) => !read.has(addressOf(entry))) : []
  wallet.shortAt = [...new Set([...unread(wallet.shortAt, String), ...short])]
  wallet.shortfall = [...unread(wallet.shortfall, ({ address }) => address), ...entries]
}

/**
 * The order of the checks matters, as several flags can be set at once: a partial pass is called
 * that even if it is also deep or full.
 */
function kindOf({ partial, deep, full, coinsMoved }: ReadPass): RefreshReport['kind'] {
  if (partial) return 'one wallet'
  if (deep) return 'deep'
  if (!full) return 'by itself'
  return coinsMoved ? 'by hand' : 'read again'
}

function whereTimeWent(pass: ReadPass, notes: ReadonlyMap<string, CoinReadNote>): RefreshReport['where'] {
  const { ms, results } = pass
  const reads = [...notes.values()]
  const few = reads.filter((note) => note.few).length
  const totals = [...results.values()].filter(({ failed }) => !failed).map(({ total }) => total)
  // An empty list still counts as one page. Totals of 0, 1,000 and 1,001 give 1 + 1 + 2 = 4 pages.
  // This is worked out from the totals, not counted from requests.
  const pages = totals.reduce((sum, total) => sum + Math.max(1, Math.ceil(total / INDEX_PAGE)), 0)
  // A stage without a time is left out, while one that took 0 ms is shown as "<1s".
  const measured = (name: 'walk' | 'tokens' | 'names' | 'sigils' | 'byOutpoint' | 'wocWait') =>
    ms[name] !== undefined && { [name]: durationBucket(ms[name]) }
  const counted = (name: string, n: number) => n > 0 && { [name]: countBucket(n) }
  return {
    read: countBucket(reads.length),
    pages: countBucket(reads.reduce((sum, note) => sum + note.pages, 0)),
    ...counted('few', few),
    most: bigCountBucket(largest(reads.map(({ coins }) => coins))),
    assets: durationBucket(ms.assets),
    ...measured('walk'),
    ...measured('tokens'),
    ...measured('names'),
    ...(ms.names !== undefined && { collections: countBucket(ms.wanted ?? 0) }),
    ...measured('sigils'),
    ...(ms.sigils !== undefined && { unknown: bigCountBucket(ms.unknown ?? 0) }),
    ...measured('byOutpoint'),
    ...measured('wocWait'),
    ...(pass.noRows && { noBalances: true }),
    ...counted('checked', pass.verify.size),
    ipages: countBucket(pages),
    imost: bigCountBucket(largest(totals)),
    ...counted('cold', pass.cold.length),
    ...counted('quick', pass.quick),
    ...counted('byChange', pass.byChange),
    ...counted('deltas', pass.deltas.size),
    ...(pass.coinsBy && { coinsBy: pass.coinsBy }),
  }
}

/**
 * Starts from 0, so an empty list gives 0, where `Math.max()` without arguments would give
 * -Infinity.
 */
const largest = (counts: readonly number[]): number => counts.reduce((most, n) => Math.max(most, n), 0)
