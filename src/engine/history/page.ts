// Builds one page of the wallet's history, newest first. The page only goes back as far as all of its lists have been
// read: further back, some lines could be missing.
import { foldActivity } from '#chain/scripts/activity/fold.ts'
import { shortAddress } from '#chain/scripts/activity/texts.ts'
import { breather, unixNow, within } from '#common/clock.ts'
import type { ActivityEntry, ActivityPage } from '#common/types/activity.ts'
import { ACTIVITY_BATCH_MIN, ACTIVITY_READS_MAX, ACTIVITY_SCAN_MAX, UNMINED_HEIGHT } from '../limits.ts'
import type { MasterWallet } from '../master-wallet.ts'
import type { AddressHistory } from '../records.ts'
import {
  type ActivityCandidate,
  frontierOf,
  heightOfRecord,
  isOverdue,
  mergeActivityCandidates,
  placeAfter,
} from './candidates.ts'
import { type ActivityCursor, activityCursor, parseActivityCursor } from './cursor.ts'
import { type Chosen, clickFold, describeActivityCandidate, ownLookingInputs, untoldLine } from './describe.ts'
import { keepPage } from './kept-page.ts'
import { liveAddresses } from './live-addresses.ts'
import { readDescriptions, recordKey } from './records.ts'
import { learnTokenNames } from './token-names.ts'
import { largeAmong, readLarge, readTransactions } from './transactions.ts'

const LINES = 50
const LINES_MAX = 200
const RUN_MAX = 1_000
const OLDER_READS_MAX = 40
/** How long the first page waits for the names of tokens. */
const NAMES_SOON_MS = 500
/** How long later pages wait for the names of tokens. */
const NAMES_MS = 8_000
/** How long the first page waits for each answer of the reader. A payment can be shown without it. */
const READER_SOON_MS = 3_000
/** How long later pages wait for the reader's descriptions. */
const READER_MS = 8_000
/** How long a page waits for large files. They go on being fetched, for the next time. */
const FILES_MS = 60_000
/**
 * A payment's parents are the transactions that its money came from. The first page fetches at most this many for each
 * payment, and later pages fetch all.
 */
const PARENTS_SOON = 50
/** How many clicks on one page are checked against the chain, newest first. A user may have thousands. */
const CLICKS_READ_MAX = 100

const NOTES = {
  chain: 'The chain could not be read again just now; this is what was read before.',
  records: 'Your posts, likes and other records could not be read from the network just now.',
  older: 'Older ones could not be read just now. Try again in a moment.',
}

interface ActivityOptions {
  limit?: number
  /** The `cursor` that came with the previous page. */
  before?: string | null
  /**
   * Whether to wait until the histories of all addresses have been read. The first page then also waits as long as
   * later pages do.
   */
  settle?: boolean
}

/** Returns one page of the history of these wallets, or of all wallets if `sourceIds` is missing. */
export async function activityPage(
  wallet: MasterWallet,
  sourceIds?: readonly string[] | null,
  options: ActivityOptions = {},
): Promise<ActivityPage> {
  const chosen = choose(wallet, sourceIds)
  if (chosen.addresses.size === 0) return { entries: [], more: false, cursor: null }
  const cursor = parseActivityCursor(options.before)
  const notes = new Set<string>()
  const hasRecords = cursor !== null || (await readTop(wallet, chosen, notes, options.settle))
  if (cursor || options.settle) {
    await wallet.actSweepAll()
    if (!wallet.actSweptAll) notes.add(NOTES.older)
  }
  const limit = linesWanted(options.limit)
  return new PageInTheMaking(wallet, chosen, limit, cursor, notes, hasRecords, options.settle).finish()
}

export const activity = async (
  wallet: MasterWallet,
  sourceIds?: readonly string[] | null,
  n = 40,
): Promise<ActivityEntry[]> => (await wallet.activityPage(sourceIds, { limit: n })).entries

const linesWanted = (limit = 0): number => Math.min(LINES_MAX, Math.max(1, Math.floor(Number(limit) || LINES)))

function choose(wallet: MasterWallet, sourceIds?: readonly string[] | null): Chosen {
  const apartIds = wallet.apartSourceIds()
  const sources = wallet.sources.filter(({ id }) => !sourceIds || sourceIds.includes(id))
  const addressesOf = (some: typeof sources) => new Set(some.flatMap(({ keys }) => keys.map(({ address }) => address)))
  const identities = sources.flatMap(({ id }) => (apartIds.has(id) ? [] : (wallet.identityAddressOf(id) ?? [])))
  return {
    addresses: addressesOf(sources),
    identities: new Set(identities),
    apart: addressesOf(sources.filter(({ id }) => apartIds.has(id))),
    txids: new Set(),
    elsewhere: new Set(),
    held: new Set(wallet.utxos.map(({ txid }) => txid)),
  }
}

const readsRecords = ({ net }: MasterWallet, { identities }: Chosen): boolean => net === 'main' && identities.size > 0

/**
 * Reads the newest transactions and records. Returns false if the reader takes too long. If the reader fails, adds a
 * note and returns true.
 */
async function readTop(wallet: MasterWallet, chosen: Chosen, notes: Set<string>, settle = false): Promise<boolean> {
  const addresses = liveAddresses(wallet, chosen)
  const identities = [...chosen.identities]
  const records = readsRecords(wallet, chosen)
    ? wallet.actReadRecords(recordKey(identities), identities, true).then(
        () => true,
        () => false,
      )
    : Promise.resolve(true)
  try {
    await wallet.actReadLatest(addresses, 'now')
  } catch (error) {
    if (!addresses.some((address) => wallet.actAddrs.has(address))) throw error
    notes.add(NOTES.chain)
  }
  const inTime = settle ? await records : await within(READER_SOON_MS, records, null)
  if (inTime === false) notes.add(NOTES.records)
  void wallet.actSweepAll()
  return inTime !== null
}

/** A page that is being built. `position` is the place in `candidates` from which the next lines are made. */
class PageInTheMaking {
  private readonly lines: ActivityEntry[] = []
  private readonly heights = new Map<string, number>()
  private readonly fetched = new Set<string>()
  /** The transactions that the lines were made from. */
  private readonly used = new Set<string>()
  private candidates: ActivityCandidate[] = []
  private chainHeight: number | null = null
  private position = 0
  private reads = 0
  private clicksLeft = CLICKS_READ_MAX
  private olderReads = 0
  private cursor: ActivityCursor | null
  private hasNames = true
  private hasParents = true
  private hasFiles = true

  constructor(
    private readonly wallet: MasterWallet,
    private readonly chosen: Chosen,
    private readonly limit: number,
    private readonly start: ActivityCursor | null,
    private readonly notes: Set<string>,
    /** Whether the reader has answered in time so far. If not, this page no longer waits for it. */
    private hearsReader: boolean,
    private readonly settle = false,
  ) {
    this.cursor = start
  }

  async finish(): Promise<ActivityPage> {
    if (this.records()?.rows.some((row) => isOverdue(row, unixNow())))
      this.chainHeight = await this.wallet.chainHeight().catch(() => null)
    this.merge()
    while (this.hasRoom()) {
      const run = this.nextRun()
      if (run.length > 0) await this.place(run)
      else if (!(await this.readOlder())) break
    }
    // Only the transactions of the first page stay in memory. Any other page removes what it has fetched.
    if (this.start) this.wallet.woc.forgetTxs([...this.fetched].filter((txid) => !this.wallet.justSent.has(txid)))
    else {
      const read = [...this.used].filter((txid) => this.wallet.woc.readTx(txid) !== undefined)
      keepPage(this.wallet, new Set(read), new Set(this.heights.values()))
    }
    const { candidates, position, notes } = this
    return {
      entries: [...(this.start ? [] : this.justSentLines()), ...foldActivity(this.inOrder())],
      more: position < candidates.length || this.frontier() !== -1,
      cursor: this.cursor && activityCursor(this.cursor),
      ...(this.isUnfinished() && { sweeping: true }),
      ...(notes.size > 0 && { note: [...notes].join(' ') }),
    }
  }

  private isUnfinished(): boolean {
    const isSweeping = this.wallet.actSweeping !== null && !this.wallet.actSweptAll
    return isSweeping || !this.hasNames || !this.hasParents || !this.hasFiles || !this.hearsReader
  }

  private hasRoom(): boolean {
    return (
      foldActivity(this.lines).length < this.limit &&
      this.lines.length < ACTIVITY_SCAN_MAX &&
      this.reads < ACTIVITY_READS_MAX
    )
  }

  private histories(): [address: string, AddressHistory][] {
    return [...this.chosen.addresses].flatMap((address) => {
      const history = this.wallet.actAddrs.get(address)
      return history ? [[address, history]] : []
    })
  }

  private records() {
    return readsRecords(this.wallet, this.chosen)
      ? this.wallet.actRecs.get(recordKey(this.chosen.identities))
      : undefined
  }

  private frontier(): number {
    return frontierOf(
      this.histories().map(([, history]) => history),
      this.records(),
    )
  }

  private merge(): void {
    const seconds = unixNow()
    this.candidates = mergeActivityCandidates(this.histories(), this.records()?.rows ?? [], (row) =>
      heightOfRecord(row, seconds, this.chainHeight),
    )
    this.chosen.txids = new Set(this.candidates.flatMap(({ addrs, txid }) => (addrs.length > 0 ? txid : [])))
    const others = [...this.wallet.actAddrs].filter(([address]) => !this.chosen.addresses.has(address))
    this.chosen.elsewhere = new Set(others.flatMap(([, { rows }]) => [...rows.keys()]))
    this.position = placeAfter(this.candidates, this.cursor)
  }

  private nextRun(): ActivityCandidate[] {
    const frontier = this.frontier()
    const run = this.candidates.slice(this.position, this.position + RUN_MAX)
    const end = run.findIndex(({ height }) => height <= frontier)
    return end < 0 ? run : run.slice(0, end)
  }

  /**
   * Reads an older part of the list that keeps this page from going further back. Returns false if nothing older could
   * be read.
   */
  private async readOlder(): Promise<boolean> {
    const frontier = this.frontier()
    if (frontier === -1 || this.olderReads >= OLDER_READS_MAX) return false
    this.olderReads += 1
    const address = this.histories().find(([, { done, oldest }]) => !done && oldest === frontier)?.[0]
    const identities = [...this.chosen.identities]
    try {
      const wentOn = address
        ? await this.wallet.actOlder(address)
        : await this.wallet.actReadRecords(recordKey(identities), identities, false)
      if (!wentOn) return false
    } catch {
      this.notes.add(NOTES.older)
      return false
    }
    this.merge()
    return true
  }

  private isApart = ({ addrs }: ActivityCandidate): boolean => addrs.some((address) => this.chosen.apart.has(address))

  private foldOf = (candidate: ActivityCandidate) =>
    clickFold(candidate, this.wallet.actDesc.get(candidate.txid), this.chosen)

  private needsReading = (candidate: ActivityCandidate): boolean =>
    candidate.addrs.length > 0 && this.foldOf(candidate) === null

  /**
   * Returns as many of the next transactions as fit on the page, or a few more, so that at least `ACTIVITY_BATCH_MIN`
   * are read together.
   */
  private fitting(run: readonly ActivityCandidate[]): ActivityCandidate[] {
    let folded = foldActivity(this.lines).length
    let lastFold = this.lines.at(-1)?.fold ?? null
    let reads = this.reads
    const taken: ActivityCandidate[] = []
    for (const candidate of run) {
      const fold = this.foldOf(candidate)
      const isNewLine = fold === null || fold !== lastFold
      if (isNewLine && folded >= this.limit && taken.length >= ACTIVITY_BATCH_MIN) break
      if (this.lines.length + taken.length >= ACTIVITY_SCAN_MAX) break
      if (this.needsReading(candidate)) {
        if (reads >= ACTIVITY_READS_MAX) break
        reads += 1
      }
      if (isNewLine) folded += 1
      lastFold = fold
      taken.push(candidate)
    }
    return taken
  }

  private async place(run: readonly ActivityCandidate[]): Promise<void> {
    const { wallet, chosen } = this
    if (wallet.net === 'main') {
      const open = run.filter((candidate) => candidate.addrs.length > 0 && !this.isApart(candidate))
      const told = readDescriptions(
        wallet,
        open.map(({ txid }) => txid),
      ).then(() => true)
      const patience = this.settle || this.start ? READER_MS : READER_SOON_MS
      this.hearsReader = (await within(this.hearsReader ? patience : 0, told, false)) && this.hearsReader
    }
    const taken = this.fitting(run)
    const toRead = taken.filter(this.needsReading)
    this.reads += toRead.length
    const clicks = taken.filter((candidate) => this.foldOf(candidate) !== null).slice(0, this.clicksLeft)
    this.clicksLeft -= clicks.length
    const read = [...toRead, ...clicks]
    await this.fetch(read)
    await Promise.all([this.fetchParents(read), this.readBlockTimes(taken), this.learnNames(toRead)])

    const breathe = breather()
    for (const candidate of taken) {
      await breathe()
      this.lines.push(await describeActivityCandidate(wallet, candidate, chosen).catch(() => untoldLine(candidate)))
      this.heights.set(candidate.txid, candidate.height)
      this.cursor = { h: candidate.height, t: candidate.txid }
    }
    this.position += taken.length
  }

  private async fetch(candidates: readonly ActivityCandidate[]): Promise<void> {
    const apart = new Set(candidates.filter(this.isApart).map(({ txid }) => txid))
    for (const { txid } of candidates) this.used.add(txid)
    await this.bring(
      candidates.map(({ txid }) => txid),
      (txid) => apart.has(txid),
    )
  }

  private async bring(txids: readonly string[], isApart: (txid: string) => boolean): Promise<void> {
    for (const txid of txids) if (!this.wallet.woc.hasTx(txid)) this.fetched.add(txid)
    const large = largeAmong(this.wallet, txids)
    await readTransactions(
      this.wallet,
      txids.filter((txid) => !large.has(txid)),
      isApart,
    )
    // The app also reads the first page when nobody looks at it. Only fetch large files once somebody waits for them.
    // Once they have been too slow, this page no longer waits for any.
    const isWaiting = this.hasFiles && (this.settle || this.start !== null)
    const bringLarge = () => readLarge(this.wallet, large, isApart).then(() => true)
    if (large.size > 0) this.hasFiles = isWaiting && (await within(FILES_MS, bringLarge(), false))
  }

  private async fetchParents(candidates: readonly ActivityCandidate[]): Promise<void> {
    const apart = new Set<string>()
    const parents: string[] = []
    const breathe = breather()
    for (const candidate of candidates) {
      await breathe()
      const raw = this.wallet.woc.readTx(candidate.txid)
      if (raw === undefined) continue
      const inputs = await ownLookingInputs(raw, this.chosen)
      for (const { txid } of inputs) this.used.add(txid)
      const missing = [...new Set(inputs.map(({ txid }) => txid))].filter(
        (txid) => this.wallet.woc.readTx(txid) === undefined,
      )
      const wanted = this.settle || this.start ? missing : missing.slice(0, PARENTS_SOON)
      if (wanted.length < missing.length) this.hasParents = false
      for (const txid of wanted) {
        parents.push(txid)
        if (this.isApart(candidate)) apart.add(txid)
      }
    }
    await this.bring(parents, (txid) => apart.has(txid))
  }

  private async learnNames(candidates: readonly ActivityCandidate[]): Promise<void> {
    const patience = this.settle || this.start ? NAMES_MS : NAMES_SOON_MS
    const txids = candidates.map(({ txid }) => txid)
    // Once the names have been too slow, this page no longer waits for them.
    this.hasNames = (await learnTokenNames(this.wallet, txids, this.hasNames ? patience : 0)) && this.hasNames
  }

  /** Reads the block times that the lines will need, many at once. */
  private async readBlockTimes(candidates: readonly ActivityCandidate[]): Promise<void> {
    const { wallet } = this
    const byHeight = new Map<number, string>()
    for (const candidate of candidates) {
      const { height, txid, recs } = candidate
      const isKnown = wallet.blockTimes.has(height) || wallet.actDesc.get(txid)?.time || recs.some(({ time }) => time)
      if (height !== UNMINED_HEIGHT && !isKnown && this.needsReading(candidate)) byHeight.set(height, txid)
    }
    if (byHeight.size === 0) return
    const times = await wallet.woc.blockTimesBulk([...byHeight.values()], 'now').catch(() => new Map<number, number>())
    for (const [height, time] of times) wallet.blockTimes.set(height, time)
  }

  /**
   * Sorts the lines, newest first. The chain does not say in which order the transactions of one block were sent, so
   * the wallet's own recent payments are sorted by when they were sent.
   */
  private inOrder(): ActivityEntry[] {
    const heightOf = ({ txid }: ActivityEntry) => this.heights.get(txid) ?? 0
    const sentAt = ({ txid }: ActivityEntry) => this.wallet.justSent.get(txid)?.at ?? 0
    return this.lines.toSorted((a, b) => heightOf(b) - heightOf(a) || sentAt(b) - sentAt(a))
  }

  /**
   * Lines for payments sent a moment ago that no list shows yet. Payments in a block are left out: they belong further
   * down.
   */
  private justSentLines(): ActivityEntry[] {
    const { addresses } = this.chosen
    const { justSent, ourPays } = this.wallet
    const listed = new Set(this.candidates.map(({ txid }) => txid))
    const isListed = (txid: string) => listed.has(txid) || Boolean(ourPays.get(txid)?.mined)
    const sent = [...justSent].filter(
      ([txid, { from }]) => !isListed(txid) && (from.length === 0 || from.some((address) => addresses.has(address))),
    )
    return sent
      .sort(([, a], [, b]) => b.at - a.at)
      .map(([txid, { sent, counterparty }]) => ({
        ...untoldLine({ txid, height: UNMINED_HEIGHT, addrs: [], recs: [] }),
        delta: -sent,
        sent,
        kind: 'sent',
        counterparty,
        what: counterparty ? 'Sent' : 'Sent (waiting for the chain)',
        ...(counterparty && { detail: `to ${shortAddress(counterparty)}` }),
      }))
  }
}
